#include "backend/assistant/language/meanings.h"

#include <QSet>

namespace {

// The word that stands in patterns, and all that means the same.
constexpr char kMeanings[] = R"(
-: from this version, in this version, of this version, i didn't want that, that's not what i wanted, that's not what i meant, that was wrong, thanks, cheers, to me, anymore, any more, would be nice, would be great, would be good, my, our, right now, thanks a lot, many thanks, imo, tbh,
  btw, lol, haha, somewhere, both, great, again, between sentences, between the sentences, still, from the
  copy, in the copy, from the duplicate, in the duplicate, of the copy, out of here, out of there, from
  here, from there, not more, not less, nothing else, pls, kindly please, one more time, quick, first of
  all, ps, by the way, at the moment, oops, whoops, sorry, hmm, whole, complete, again please, please to,
  currently, old, please, just, hey, hi, hello, jorvie, thank you, thx, ok, okay, well, so, oh, um, uh, now,
  also, really, actually, simply, kindly, quickly, completely, entirely, totally, then, the, a, an, your,
  those, these, any, can you, could you, would you, will you, can we, could we, i want you to, i'd like you
  to, i would like you to, i want to, i'd like to, i would like to, i'd love to, i need to, i need you to,
  we need to, we have to, i have to, let's, let us, you can, you should, we should, i think we should, i
  think you should, don't forget to, make sure to, go ahead and, be so kind and, if you can, if possible, it
  would be great if you could, would you mind, do you mind, try to, help me, for me, for us, in the
  recording, in this recording, in the episode, in this episode, in the show, in the podcast, of the
  recording, of the episode, of this episode, of the show, from the recording, from the episode, from this
  episode, from the podcast, from the show, in the transcript, from the transcript, from now on, if that's
  ok, dear, yo, alright, cool, entire, nicely, as well, and all that, next please
joining: like, strength, amount, setting, settings, option, feature, function, mode, effect, window, dialog,
  panel, filter, fixer, tool, sound, page, button, screen, menu, control, slider, currently, right now, than
  now, back, up, over, out, only, again, the level of, overall, than, of, by, for, in, on, at, with, to,
  from, be, about, it, as
current: same, present
newpause: breathing space, a breathing space, a pause, another pause, a silence, a gap, a short pause, some
  silence, a little pause, a break, a short break, a beat, a short silence, silence, more silence
turns: turns, contributions, sentences
transcript: whole text, sentences, lines, whole transcript, text, all sentences, every sentence, all lines
numbers: statistics, stats, figures, some numbers, numbers, facts
too: as well, also, likewise, next, too
sentences: lines, phrases
there: from there, over there, that place, that spot
bothers: drive, drives, annoy, annoys, bother, get on, gets on, irritate, irritates, distract, distracts,
  kill, kills, make, makes
approving: fine, good, ok, okay, great, nice, cute, funny, important, needed, perfect, lovely
hardtohear: hard to hear, difficult to hear, hard to understand, barely audible, hardly audible, inaudible
wants: asks for, requires, demands, needs, expects
halve: cut in half, half
thissentence: this sentence, that sentence, this line, that line, selected sentence
limit: limit, cap, no more than
overall: overall, in total, altogether, everywhere
pause: gap, long pause, big gap, awkward silence, long silence, hole, silence, break, this pause
speakers: speaker levels, volumes of the speakers
uttered: said, says, say
less: fewer
containing: that starts with, that begins with, that ends with, that says, which says, that mentions, starting with, beginning with
mistakes: spelling, mistake, typo, transcript, mistake in the transcript, typo in the transcript, spelling mistake, misspelling, transcription error
um: ums, umm, umms, um's
uh: uhs, uhh, uh's, uhm, uhms
ah: ahs, ah's, ahh
er: ers, errs, er's
hmm: hmms, hm, mhm
you_know: you knows
i_mean: i means
iwant: i want, i'd like, i would like, i need, we need, we want, i'd love, i'd prefer, we'd like
dontwant: nobody wants to hear, no one wants to hear, we can lose, i don't want, don't want, we don't want,
  i don't need, we don't need, don't need, we can do without, i can do without
remove: rm, get them out, get it out, extract, delete, cut, cut out, take out, get rid of, drop, erase,
  lose, strip, strip out, eliminate, throw out, throw away, wipe, wipe out, chop, chop off, chop out, clip
  off, trim off, kill, scrap, ditch, bin, chuck, chuck out, clear out, clean out, edit out, leave out, take
  away, cut off, weed out, filter out, omit, dump, get out, zap, snip, snip out, cut away, exclude, kick
  out, toss, removing, deleting, cutting, getting rid of, taking out, take off, clean up, tidy up, purge,
  axe, trash, censor, bleep out
gone: removed, deleted, cut, cut out, taken out, out, dropped, erased, thrown out, away
go: be removed, be deleted, be cut, be cut out, be taken out, disappear, vanish, be gone, get cut, get
  removed, be dropped, go away
should: must, can, has to, have to, needs to, need to, ought to
keep: leave, leave in, retain, preserve
keeponly: trim it down to, cut it down to, trim it to, cut it to, shorten it to, bring it down to, trim everything except, trim everything but, remove all except, delete all except, keep only, only keep, leave only, just keep, keep just, keep nothing but, only leave, remove everything except, remove everything but, delete everything except, delete everything but, cut everything except, cut everything but, get rid of everything except, get rid of everything but
others: rest, the rest, everything else, all else, remainder, the others, all others
fix: clean, repair, correct, smooth out, smooth, sort out, treat, clean up, deal with, do something about,
  get rid of, remove
even: auto level, even out, level out, equalise, equalize, match, balance out, balance, level, smooth out,
  equal out, match up
shorten: close, trim off, tighten, tighten up, shrink, condense, compress, reduce, cut down, trim, trim down,
  squeeze, cap, limit, cut, speed up, close up, clip, decrease, reduce the length of, make shorter, shorter,
  tighter, make tighter, shortening
lengthen: stretch, extend, make longer, longer, prolong
insert: add, put in, put, include, give me, add in
move: shift, drag, bring, put, relocate, transfer, place, push
swap: switch, exchange, interchange, flip
replace: substitute, change, exchange, switch, swap, swap out, switch out, correct, fix, replacing, changing
into: with, by, for, to
intothat: into, to, with
instead: instead of, rather than, in place of, not, and not
say: read, be
shouldbe: should be written, should be spelled, should be spelt, it's spelled, it's written, it is spelled, should be, should say, should read, should have been, must be, is really, is actually, was meant
  to be, needs to be, should really be, is supposed to be, is supposed to say, is spelled, is written, is
  spelt
shallbe: should be, must be, has to be, needs to be, could be, can be
voice: with the voice too, with the voice, the voice too, voice too, with voice, also the voice, in speech
  too, the sound too, with the sound, in his voice, in her voice, in their voice, with his voice, with her
  voice, and speak it, in the audio, in the audio too, in the audio as well, out loud, with ai voice, with
  the ai voice, in the sound too, in the sound as well, audio too, audio as well, in the speaker's voice, in
  his own voice, in her own voice, in the same voice, and say it, in the voice of the speaker, and
  regenerate the audio
revoice: overdub, re voice, dub, respeak
textonly: in the text, in text, in the transcript, only in the text, text only, in the text only, just in
  the text, only in the transcript
fillers: filler words, filler, filler word, hesitations, hesitation sounds, verbal fillers, thinking sounds,
  filler sounds, crutch words, um words, filled pauses
profanity: swear words, swear word, swearing, swears, curse words, curse word, curses, cursing, cussing, bad
  words, offensive words, foul language, cuss words, profanities, bad language, naughty words, rude words,
  expletives, explicit words, explicit language, bad or offensive words, dirty words, swearwords
repeats: words that are said twice in a row, words said twice in a row, words that are repeated, repeated words, repetitions, stutters, stutter, stuttering, stammering, stammers, doubled words,
  double words, duplicate words, duplicated words, speech mistakes, words that are said twice, words said
  twice, word repetitions, repeated word, repetition, false starts, stumbles, doubled word, double word,
  speech errors
pauses: empty space, silent part, silent bit, blank bit, empty bit, empty part, blank part, empty bits, long pauses, silences, gaps, long silences, long gaps, awkward silences, awkward pauses, awkward gaps, dead air, silence, silent parts, quiet gaps, breaks, silent bits, silent gaps, empty spaces, holes, big gaps, silent sections, seconds of nothing
big: huge, big, giant, massive, endless, awkward, enormous, long, loud, heavy
thereis: there is, there's, there are, i hear, i can hear, i notice, you can hear
atmost: not more, at most, max, maximum, no longer than, not longer than, no more than, not more than
needs: need, could use, could do with
edges: beginning and end, start and end, end and beginning, both ends, each end, start and finish, ends
start: start only, beginning only, beginning, front, very beginning, very start, top, very top
end: end only, ending, very end, finish, very last
breaths: breathing, breath sounds, breath noises, breath, inhales, gasps, breathing sounds, breathing
  noises, breathing noise, loud breaths, inhaling, heavy breathing, breathes
plosives: popping p sounds, popping sounds of the p, p sounds, popped ps, pop, plosive, ppop, ppops, p pop, p pops, popping sounds, pops, popping ps, popping p's, popping,
  p's, ps, hard ps, mic pops, plosive sounds, popping sound, p
noise: hissing sound, hissing sound in the background, humming sound, buzzing sound, background hissing,
  noise floor, background noise, hiss, hum, buzz, background sounds, hissing, humming, buzzing, noise in the
  background, background hum, static, background hiss, room noise, fan noise, traffic noise, ambient noise,
  background noises, fan, fridge, hum in the background, hiss in the background, buzzing noise, street noise
music: tunes, tune, song, background music, soundtrack, music in the background, backing track, music bed,
  background track, bgm
master: whole mix, mix, master gain, master volume, master level, overall volume, overall level, overall
  loudness, overall gain, total volume, main volume, output level, master fader
everything: whole thing, whole recording, whole episode, recording, episode, podcast, entire recording,
  show, whole show, whole podcast, full episode, all of it, full recording, whole file, entire episode,
  entire thing, programme
player: volume of the player, player volume, playback volume, monitor volume, monitors, headphones,
  headphone volume, my volume, listening volume, player's volume, preview volume, playback level, monitor
  level, volume in my headphones
exciter: treble, high end, highs
sublift: bass, low end, sub lift, lows
dravelor: master dravelor, compressor
levelling: word levelling, word leveling, leveling
everyone: everybody, voices, all speakers, both speakers, each speaker, every speaker, all voices, both
  voices, all of us, two speakers, speaker levels, levels between the speakers, levels between speakers,
  volumes, speaker volumes, levels of the speakers, voice levels, both of us, two of us, two voices, two
  people, volume between speakers, people
raise: turn up, louder, bring up, crank up, boost, increase, pump up, push up, up, higher, make louder,
  crank, amplify, bump up, bump, turn louder, raising, boosting, turning up, add
lower: less loud, less noticeable, turn down, quieter, softer, bring down, reduce, decrease, down, tone
  down, dial down, make quieter, drop, pull down, attenuate, soften, take down, dial back, pull back, get
  quieter, lowering, turning down
little: a bit, a little, slightly, a little bit, a touch, a notch, a tad, somewhat, bit, tiny bit, little
  bit, touch, notch, tad
lot: much, a lot, way, considerably, significantly, quite a bit, drastically, massively
more: further, another, an extra, extra, additional, even more
about: around, roughly, approximately, ca
set: write, increase, decrease, extend, reset, i want, i need, i'd like, i would like, we need, put, make,
  bring, get, change, adjust, turn, have, take, move, switch
mute: muted, silence, silence completely, switch off the sound of, turn off the sound of, shut up, make
  silent, muting
gain: talking, talk, speech, speaking, level, volume, loudness, audio level, audio, voice, sound, volume
  level, mic, mic level, track
toomuch: too many, so many, loads of, lots of, a lot of, far too, way too, much too, a bit too, a little
  too, really too, too much, too, very, still too, quite, rather, pretty, super, extremely, a bit, a little,
  so
loud: noisy, blasting, deafening
quietish: soft, low, hard to hear, faint, quiet, weak, barely audible, difficult to hear, hard to understand
is: are, was, were, 's, sounds, sound, seems
normalise: normalize, normalised, normalized, master, mastering, normalizing
bring: hit, get, aim for, set, need, target, make, conform, want, take, push, put, needs to be, should be,
  must be, has to be, lower, raise, adjust, deliver at, master
lufsloud: podcast loudness, podcast level, broadcast level, podcast standard, standard loudness, broadcast
  loudness, streaming loudness, podcast volume, right loudness
velmor: voice enhancement, enhancement, effects, voice effects, effect, audio effects, fx
enhance: improve, polish, make nicer, auto enhance, make better, make clearer, sound better, sound more
  professional, sound professional, sweeten, sound nicer, sound clearer, enhancing
automatically: automatic, auto
spatial: spatial audio, spatial sound, stereo spread, 3d audio, stereo, 3d sound, surround sound
autolevel: speaker balancing, speaker balance, loudness balancing, balancing of the speakers, automatic speaker levelling, auto speaker levelling, auto level, auto levelling, auto leveling,
  automatic level, automatic levelling, automatic leveling, speaker levelling, speaker leveling, levelling
  of the speakers, auto levels
wordcorrection: correcting the volume of single words, volume of single words, word by word levelling, word
  volume correction, volume correction, word correction, word volume
repairplosives: plosive repair, plosive removal, pop filter, plosives repair, plosive fix, plosive filter
breathreduction: breath reduction, breath control, breath removal, breathing reduction
on: active, running, enabled, enable, switch on, turn on, activate, use, start, put on
off: switched off, turn of, switch of, stop, disabled, disable, switch off, turn off, deactivate, no, remove
light: lightly, gentle, gently, subtle, subtly, mild
medium: moderate, moderately, normal
heavy: strong, strongly, high, maximum, aggressive, full
separate: isolate, split, extract, split off, put on its own track, put on its own layer, split out
play: carry on playing, carry on, keep playing, play back, resume playback, listen, listen back to, start
  playing, start playback, resume, let me hear, i want to hear, hit play, continue playing, play me, listen
  to, let me listen to, hear, let's hear, start the playback, preview, press play, unpause, replay
stopplaying: pause the player, stop, pause playback, stop playing, stop playback, halt, pause the playback,
  stop the player, stop the playback, pause, pause it, stop it, pause playing, pause the audio, stop the
  audio, pause the recording, stop the recording
speed: playback speed, playing speed, tempo, pace, rate, listening speed, playback
faster: speed up, quicker, accelerate, make faster, speeding up
slower: slow down, slow, make slower, slowing down
fast: quick
goto: jump ahead to, skip forward to, rewind, work on, rewind to, skip, back, open, go to, jump to, skip to,
  move the playhead to, take me to, bring me to, go back to, get back to, switch back to, get me back to,
  scroll to, show me, show, navigate to, return to, switch to, change to, jump back to, move to, put the
  playhead at, set the playhead to, move the cursor to, back to
undo: reverse, take back, revert, undo that, undo it, undo this, roll back, go back one step, ctrl z, bring
  back, put back, restore
redo: bring back what i just undid, redo what i just undid, restore what i undid, redo what i undid, bring back what i undid, go one step forward, step forward,
  one step forward, do it again, redo that, redo it, do that again, reapply, undo the undo, put back what i
  undid, put back what i just undid
accept: apply, approve, confirm, keep, take, commit
reject: forget about, forget, discard, decline, throw away, dismiss, don't want, i don't want, drop, scrap,
  throw out, don't apply, get rid of, remove, delete, cancel
edits: changes, edit, suggestions, suggested edits, pending edits, proposed changes, proposed edits,
  suggested changes, pending changes, proposals, all edits, all changes, all suggestions
step: steps, change, changes, edit, edits, thing, things, action, actions, thing i did, thing you did, move,
  change i made, edit i made, times, time
version: that version, this one version, current composition, open version, this version, this composition,
  current version, composition, versions, compositions
original: original recording, original version, raw version, raw recording, unedited version, original one,
  original composition
create: new, make, add, start, begin, set up, i need, i want
named: called, with the name, titled, and call it, and name it, name it, call it, as, and title it, name
duplicate: branch off, branch, split off, first copy, make a copy first, copy first, fork, copy, make a copy
  of, clone, make a copy, create a copy of, duplicate of, save a copy of, dupe, save a copy, create a copy,
  copy of, backup, back up, make a backup of, make a backup, make a duplicate of, make a duplicate, keep a
  copy of, create a duplicate of
rename: name, change the name of, retitle, relabel, label, call
find: show me all places with, show all places with, find all places with, show me every place with, find every place with, show me every mention of, which sentences mention, which sentence mentions, is there, list, show where, show me where, where is,
  where are, mark, detect, scan for, search for, look for, locate, search, find me, find all, find every,
  find where, look up
where: when, at what point, at what time, in which part, at which point, in which sentence, where exactly
howoften: how often, how many times
did: do, does, have, has, is, are, was, were
mention: say, talk about, mentions, says, talks about, mentioned, said, talked about, speak about, speaks
  about, discuss, discusses, refer to, talking about, saying, used, come up, comes up, appear, appears,
  occur, occurs, spoken, use, uses
somebody: anyone, anybody, someone, i, we, they, you, he, she, people, it
howmany: how many, count, number of
howlong: how long, what's the length of, what is the length of, how many minutes, length of, duration of,
  how much time, total length, what's the duration of, running time, total duration, duration, what's the
  total length of, how many seconds
howloud: loud enough, lufs, lufs value, integrated loudness, true peak, peak level, peak, what lufs, how
  loud, what's the loudness of, what is the loudness of, loudness of, measure the loudness of, measure the
  loudness, how many lufs, check the loudness, check the loudness of, what's the loudness, what is the
  loudness
what: what's, which, what are
read: list, give me the text of, text of, show me the transcript of, read out, read me, read aloud, read
  back, show me the text of, tell me
talk: speak, speaks, talks, is talking, is speaking, speaking, talking, say something, says something
export: save, download, render, bounce, exporting, save as, mix down
get: get me, give me, i need, need, write, produce, make, create, send, convert, prepare, turn, want, i
  want, have, can i have, i'd like
mp3: mp3 file, mp3s, mp3 format
wav: wav file, wave, wave file, wav format
file: files, audio file, format
apple: apple podcasts, apple podcast, itunes
feedback: bug, problem
give: send, leave, report, write, submit
him: his, hers, him, her, he, she
it: them all, all of them, it all, that, this, them, these, those, that one, this one, they
this: marked text, marked bit, marked section, selection, selected part, selected text, highlighted text,
  highlighted part, highlighted words, selected words, this part, this bit, this section, these words, that
  part, here, that, this passage, selected section, selected bit, what i selected, what i've selected, what
  i highlighted, highlighted bit, highlighted section, this phrase, this word, these sentences, marked part,
  current selection, this segment, highlighted, selected, that bit, that section, in here
sentence: line, phrase, remark
bit: part, section, passage, segment, piece, parts, bits, story, moment, stuff, thing, joke, anecdote,
  mention, comment
word: words, phrase, expression, term
question: questions
answer: reply, response
ad: advert, advertisement, sponsor, sponsorship, commercial, sponsor message, ad read, sponsor read, promo,
  ad break, sponsor part, sponsor bit, sponsor segment, sponsor section, ad section, ad part, ad bit,
  sponsor spot, ad spot, ad segment
every: everywhere, throughout, each, every single, all occurrences of, every occurrence of, each occurrence
  of, all instances of, every instance of, all, every time, wherever, in the whole recording, all over, all
  of the, all the way through
after: behind, following, right after, just after, directly after, immediately after, past
before: ahead of, right before, just before, directly before, in front of, immediately before, prior to
between: in between
from: starting from, starting at, starting with, beginning with, beginning at
until: till, up to, through, through to, up until, to, all the way to
onwards: on, onward, forward, to the end, until the end, through to the end, till the end
in: within, during, on, inside, at, from
over: longer than, more than, above, that are longer than, that are more than, of more than, that last
  longer than, exceeding, that are over, which are longer than, greater than, bigger than, longer then
decibels: db, decibel, dbs
to: ->, down to, up to, to about, to exactly, at, to around, to just, to be
by: by about, by around, by roughly, of, about, another
except: except for, but not, apart from, excluding, other than, besides, but
only: just, nothing but, solely
same: equal, equally
highlight: clip, short clip, highlight clip, short highlight, teaser clip, snippet, soundbite, highlights,
  sound bite
half: in half, to half, by half
listversions: what's this version called, how many versions have i got, how many versions do i have, how
  many versions are there, what is this version called, where are my old versions, where are my versions,
  which version do i have open, what versions are there, which versions are there, what versions do i have,
  which versions do i have, list versions, show versions, list the versions, show the versions, what
  compositions are there, what compositions do i have, list all versions, show me the versions, which
  versions do we have, show all versions, list my versions, list compositions, show me all versions, which
  version is this, which version am i in, which version is open, what version is this, what version am i in,
  show my versions, show me my versions, show me all my versions, which compositions are there, which
  compositions do i have
whatcanyoudo: what can you do, what can i ask you, how can you help me, how can you help, what are you able
  to do, what can i ask, what can i say, what do you do, how do you work, how does this work, what commands
  are there, what can you help me with, how do i use this, how do i use you, help, what else can you do,
  show me what you can do
issaved: is my work saved, is this saved, is it saved, did you save it, do i need to save, do i have to
  save, how do i save, how do i save my work, where is the save button, where's the save button, are my
  edits saved, are my changes saved, has it been saved, is everything saved, will my work be saved, does it
  save automatically, is it saved automatically, will i lose my work, how do i save this, have my edits been
  saved, have my changes been saved, did it save, does this save automatically, do i need to save this, do i
  have to save this, do i need to save my work, will i lose my changes, will i lose my edits, is my work
  safe
startover: start over, start from scratch, start again from scratch, begin again, undo everything, reset
  everything, start again, throw everything away, revert everything, undo all my edits, undo all my changes,
  undo all edits, undo all changes, undo all, take everything back, begin from scratch, undo it all, reset
  it all
nevermind: never mind, forget it, forget about it, forget that, cancel, cancel that, leave it, no thanks, no
  thank you, don't bother, scratch that, drop it, i changed my mind, changed my mind
yes: looks right, all right, that looks right, yeah, yep, sure, yup, fine, do it, go ahead, please do,
  sounds good, looks good, that's fine, that's good, good, looks great, go for it, that works, all good,
  looks fine, look good, look fine, look great
no: nope, nah, rather not, better not
howto: how do i, how can i, how do you, how to, how would i, where can i, is there a way to, what do i have
  to do to, how do we, how can we, can you explain how to, tell me how to, show me how to, how should i
tooloud: shouting, shouts, shout, ears, blasting, painful, hurts, screaming, yelling, jumps, drowning,
  drowns, overpowers, deafening, wince, loudly, overpowering, hammer, blew, scared, scares, neighbours,
  nerves, fighting, bang, boom, booming, booms, loud
tooquiet: whispers, whispering, whisper, barely, hardly, mumbles, mumbling, far away, can't hear, cannot
  hear, strain, inaudible, swallowed, disappears, lost, lean, turn up my, quiet, faint, weak, understand,
  next room
differing: compared, compared to, next to, than, one minute, the other, knob, keep reaching, uneven,
  differently, different, up and down
unwanted: nobody needs, boring, pointless, embarrassing, rubbish, useless, irrelevant, unnecessary, not
  needed, don't like, hate, annoying, annoys, awful, terrible, bothers, bother, cringe, regret, shouldn't,
  no place, no business, skip, without, wrong place, doesn't belong, lose, private, secret, nothing for,
  don't care, rather not, stopped paying, expired, shame, sorry, sad, ancient, offensive, why do i
goodpart: love, best, favourite, wants, everybody needs, highlight, social, instagram, trailer, share, funny
lengthy: drags, dragging, endless, forever, ages, waiting, waits, asleep, slowly, snappier, drag, wait,
  truck, holes, silent, empty, nothing happens, seconds of nothing, dead, boring
hasty: rushes, rushing, rushed, hurries, too fast, breathless, catch up, follow him, follow her
breather: moment, breather, sink in, land, think, space, room to breathe, time to
hurry: hurry, haven't got all day, no time, quickly, all day, in a rush, skim
dull: muffled, muddy, thin, tinny, flat, lifeless, phone, door, professional, radio, crisp, clearer, warmer,
  richer, sparkle, dull, studio, cheap
misheard: wrong, misheard, incorrect, mistake, typo, misspelled, actually, meant, instead, isn't, wasn't,
  not, should, wish, spelled, rather
sided: same spot, middle, left, right, sides, table, apart, around me, direction, next to each other, in my
  head, room, wide
dirty: clean language, language, children, kids, grandma, mum, mom, rude, bleep, radio, station, naughty,
  church
hesitating: unsure, hesitates, thinking, um, uh, you know, er, stalls, every second word
twice: twice, double, same word, stammers, stutters, repeats, repeating, says again, two times
gasping: gasping, gasp, gasps, air, inhales, panting, sniffing, wheezing, breathe, breathing, draws breath
machine: fridge, fan, traffic, street, truck, air conditioning, computer, rain, next to, hissing, humming,
  laptop, cars, mower, kitchen, outside
piano: piano, guitar, band, jingle, melody, tune, orchestra, beat, instruments, soundtrack
popping: p, ps, blew, popping, wind, puffs, explosions, thump, b
safe: safe, scared, ruining, ruin, experiment, try out, before i, backup, mess, break
finished: ready, world, publish, upload, deadline, send, done, file, computer, producer, friends, finished,
  air
earlier: better before, before that, last thing, oops, mistake, broke, wrong button, didn't mean, back, old
again: did want, after all, changed my mind back
pleased: lose those, happy, good, like, perfect, shame to lose, great
displeased: changed my mind, not convinced, worse, regret, don't like, silly
standard: spotify, apple, youtube, station, platform, lufs, standard, broadcast, amazon
wrongname: called, name, our producer, our guest, husband, wife, friend, colleague, who on earth, actually
)";

constexpr char kLimits[] =
    " case soon nobody not don't doesn't didn't isn't aren't wasn't won't can't shouldn't never no nor or "
    "but except unless if only "
    "when whenever while without until instead unlike every all sometimes somewhere something anything "
    "someone "
    "maybe perhaps probably because since although though whether than which who whose why how that's it's "
    "where "
    "please what's nothing otherwise excluding apart tomorrow yesterday later yet already anyway both either "
    "neither there's ";

constexpr char kSmall[] =
    " a an and are as at be been but by do does did for from get gets got had has have he her him his how i "
    "if in into "
    "is it its it's i'm i've me much my no not of on one or our out over really she so some something such "
    "than that "
    "that's the their them there there's they they're this those to too up us very was we were what when "
    "where which "
    "who why will with would you your can could should must about all any because bit every here just like "
    "lot make "
    "makes more most need needs never nobody now off only people please say says said see seems sounds still "
    "talk "
    "talks tell thing things think want way well whole again always anybody sound part hear listen feels "
    "feel before "
    "after other others next first second last down back away ones same these word words sentence don't "
    "doesn't isn't 's until between everything everyone else ";

QSet<QString> wordsIn(const char* list) {
  const QStringList words = QString::fromLatin1(list).split(u' ', Qt::SkipEmptyParts);
  return {words.begin(), words.end()};
}

QString withoutArticles(const QString& phrase) {
  QStringList words = phrase.split(u' ', Qt::SkipEmptyParts);
  for (qsizetype i = words.size(); --i > 0;)
    if (isArticle(words[i])) words.removeAt(i);
  return words.join(u' ');
}

}  // namespace

bool isArticle(const QString& word) { return word == u"the" || word == u"a" || word == u"an"; }

const QHash<QString, QStringList>& meanings() {
  static const QHash<QString, QStringList> meanings = [] {
    QHash<QString, QStringList> meanings;
    const QString lines = QString::fromLatin1(kMeanings).replace(QStringLiteral("\n  "), QStringLiteral(" "));
    for (const QString& line : lines.split(u'\n', Qt::SkipEmptyParts)) {
      const QString name = line.section(u':', 0, 0);
      for (const QString& phrase : line.section(u':', 1).split(u','))
        if (QStringList& known = meanings[withoutArticles(phrase)]; !known.contains(name)) known << name;
    }
    return meanings;
  }();
  return meanings;
}

bool isLimiting(const QString& word) {
  static const QSet<QString> words = wordsIn(kLimits);
  return words.contains(word);
}

bool isSmall(const QString& word) {
  static const QSet<QString> words = wordsIn(kSmall);
  return words.contains(word);
}
