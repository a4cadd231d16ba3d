/*
 * Finds which known meanings the words of a request can carry. The table of phrases is plain text,
 * which the constructor takes apart once: each meaning gets a number by its position, and each
 * phrase is filed under its first word. meaningsIn then looks up every word of a request and
 * reports all phrases that begin there, with their meaning and length, without choosing between
 * them. meaning() gives the number for a name, so that code can compare it with what was found.
 * After construction the methods here just read, so one shared instance serves all callers.
 */
#include "backend/assistant/language/lexicon.h"

#include <QHash>
#include <algorithm>
#include <stdexcept>

namespace {

// A line for each meaning, with its phrases; it goes on where the next line begins with blanks.
constexpr char kMeanings[] = R"(
# Words that a request can do without.
filling: the, a, an, of, to, in, at, by, for, with, from, my, our, your, his, her, their, some, any, all,
  every, each, just, really, very, now, there, is, are, was, were, be, been, being, has, have, had, do,
  does, did, me, us, i, we, you, they, he, she, people, one, so, and, also, then, or, out, again, right,
  quickly, quick, will, would, should, can, could, want, need, like, it, that, them, those, these, make,
  get, let, a bit, a little, slightly, a lot, much, please, into, as, its, it's, i'm, we're, if, other,
  around, about, own, its own, both, same, the same, currently, audio, track, file, here's, there's, that's,
  who, which, actually, new, another, fresh, blank, together, somehow, else, here is, long, altogether,
  completely, entirely, anywhere, between words, between the words, between sentences, between the
  sentences, onto, away, in total, personally, from/in/of/throughout/across/for the/this/my
  recording/episode/transcript/podcast/audio/text, from/in/throughout/across the whole/entire
  recording/episode/podcast, different, for you, left, various
courtesy: please, pls, can you, could you, would you, will you, can we, could we, can i, could i, i want you
  to, i want to, i want, i'd like you to, i'd like to, i'd like, i would like you to, i would like to, i
  would like, i need you to, i need to, i need, let's, let us, go ahead and, just, now, then, also, and, ok,
  okay, hey, hi, hello, jorvie, thanks, thank you, thanks a lot, for me, kindly, so, well, would you mind,
  actually, maybe, if possible, if you can, next, after that, finally, first of all, hmm, alright, great,
  cool, right away, quickly, could you please, you can, but, we should, you should, i think you should, i
  think we should, i think, try to, help me, help me to, plus, again, yes, yeah, yep
closing: please, pls, thanks, thank you, thanks a lot, for me, now, right away, if possible, if you can,
  immediately, straight away, ok, okay, jorvie, too, as well, quickly, then, also, cheers, for us, would
  you, could you, can you, right now, kindly
joint: and, then, and then, also, and also, plus, after that, afterwards, but, so

# Never skipped, and never part of a text without quotation marks.
limit: don't, do not, not, never, unless, except, without, excluding, besides, other than, apart from, if,
  instead, isn't, shouldn't, won't, wouldn't, can't, cannot, doesn't, didn't, no longer, but not, only if,
  when i, avoid, until i
except: except, except for, but, apart from, other than, besides, excluding, outside, outside of, but not

# What to do.
remove: remove, delete, cut, cut out, cut away, cut off, drop, take out, take away, take off, take, get rid
  of, strip, strip out, erase, lose, kill, eliminate, edit out, scrap, chop, chop out, chop off, leave out,
  omit, clean out, ditch, axe, clear, clear out, throw out, throw away, snip, snip out, excise, trim out,
  wipe, wipe out, trash, do away with, removing, deleting, cutting, remove all, pull out, nuke, i don't want
  any, we don't want any, i don't want the, trim, trim off, trim away, gone, out, throw, make sure there are
  no, there should be no, i don't want to hear, i don't want to hear any
ban: no, no more, censor, bleep, bleep out, without
fix: fix, clean up, clean, smooth out, smooth, tidy up, tidy, correct, repair, improve, polish, sort out,
  fix up, iron out
trim: trim, trim off, trim away, top and tail, tidy up, tidy, clean up, crop, tighten, tighten up
shorten: shorten, shortened, reduce, reduced, tighten, tighten up, tightened, compress, trim, trim down,
  trimmed, cut down, cap, capped, limit, limited, shrink, squeeze, shorter, minimise, minimize, condense,
  shortening, tightening
lengthen: lengthen, extend, stretch, stretch out, prolong
halve: halve, halved, cut in half, in half, halving, cut by half, by half
insert: add, insert, put, put in, leave, place, include, give me, drop in
resize: make, set, change, shorten, extend, lengthen, resize, cut, reduce, trim, turn, adjust, stretch,
  bring, increase, shorter, longer, limit
set: set, put, make, turn, change, bring, adjust, switch, get, have, give, keep, run, apply, use, dial,
  turned, made, set up, i want, take
raise: up, turn up, raise, increase, boost, louder, higher, amplify, bump, bump up, crank, crank up, lift,
  bring up, push up, turned up, more, turn up the volume of, pump up
reduce: down, turn down, lower, decrease, reduce, quieter, softer, attenuate, bring down, less, duck, push
  down, drop, cut, soften, quiet down, tone down, tame, turned down, take down, dim, dial down, cut down,
  cut down on, minimise, minimize, dampen, quieten, quieten down, less loud, tone
louder: louder, turn up, up, higher, turn it up, increase, raise, boost, more volume, amplify
quieter: quieter, softer, turn down, down, lower, less loud, turn it down, reduce, decrease, quiet
mute: mute, silence, muted, mute out
faster: faster, speed up, quicker, accelerate, speeded up, speed
slower: slower, slow down, slow, decelerate
on: on, enable, enabled, activate, switch on, turn on, start, use, activated
off: off, disable, disabled, deactivate, switch off, turn off, stop, without, no more, deactivated
move: move, shift, put, place, bring, relocate, drag, transfer
replace: replace, replaced, change, changed, swap, swapped, swap out, substitute, correct, fix, turn, find
  and replace, replacing, changing, rewrite, respell
revoice: re voice, revoice, respeak, re speak, say, speak, dub, overdub, re record, rerecord, regenerate
say: say, says, speak, to say, should say, should be, said
become: read, be, become, into
should be: should be, should say, should read, is spelled, is spelt, is written, must be, is supposed to be,
  should last, must last, has to be, ought to be, needs to be, should take, should be at most, should be no
  longer than, should last at most, must be at most
instead of: instead of, in place of, rather than
keep: keep, leave, retain, preserve
only: only, just, nothing but
keep just: i only want, i just want, i only need, only keep, just keep, leave only, leave just, only leave
create: create, make, cut, give me, produce, generate, extract, build, start, begin, add, prepare,
  pull, turn
duplicate: duplicate, copy, clone, make a copy of, make a duplicate of, a copy of, a copy
rename: rename, call, name, label, retitle, title, relabel, tag
assign: assign, attribute, give, set, mark, label, reassign, tag
separate: separate, split, split off, isolate, extract, pull out, detach, put, separate out, split out,
  break out, unmix, pull, lift, move
find: find, search for, search, look for, locate, look up, spot, detect, scan for, show me, list, look at,
  show, where are, where's, where is, where're
play: play, play back, start playing, listen to, hear, start, let me hear, start playback, playing, replay
resume: resume, continue, continue playing, go on, carry on, unpause, press play, hit play, keep playing
pause playback: pause, pause playback, pause playing, pause it, hold on, hold, pause the playback, pause the
  player, pause the audio
stop playback: stop, stop playing, stop playback, stop the playback, stop the player, stop it, stop the
  audio, halt
go: go, go to, jump, jump to, skip, skip to, skip ahead, take me, scroll, scroll to, navigate, seek, move
  the playhead, show me, fast forward, rewind, bring me
switch: switch, switch over, switch back, go, go back, open, return, take me, take me back, show me, back,
  get back, change to
apply: apply, accept, approve, confirm, commit, keep, go ahead with, finalise, finalize, make permanent,
  agree to
save up: save, take over, take, store
apply alone: apply, accept, approve, go ahead, do it, confirm, yes apply, apply all, accept all, go for it
reject: discard, reject, forget, forget about, cancel, dismiss, decline, abandon, throw away, don't apply,
  do not apply, don't keep, do not keep
undo: undo, take back, take that back, take it back, revert, reverse, step back, roll back, go back one
  step, go back a step, undo it
redo: redo, reapply, undo the undo, redo it, do that again, do it again, put it back, bring it back
export: export, exported, download, render, bounce, save, publish, output, exporting
normalise: normalise, normalize, master
even out: even out, even up, balance, level, level out, equalise, equalize, match, align, even, smooth out,
  auto level, make even, equally loud, the same loudness, the same volume, equal, just as loud
enhance: enhance, improve, polish, sweeten, beautify, make better, make sound better, sound better, better,
  sound professional, sound more professional, more professional, sound great, sound good
automatically: automatically, auto, automatic, by itself, magically, for me automatically
reset: reset, restore, back to default, default, to default, defaults, to the defaults, back to normal
restore: restore, bring back, put back, get back, recover, undelete
read: read, read out, read aloud, show, show me, give me, print, display, tell me, let me read, see

# What to do it to.
filler: filler, fillers, filler word, filler words, filler sounds, um, ums, umm, umms, uh, uhs, uhm, uhms,
  er, ers, erm, erms, ah, ahs, hm, hmm, hmms, hesitation, hesitations, crutch words, verbal tics, um's,
  uh's, filled pauses, hesitation sounds, verbal fillers, vocal fillers, speech fillers, ehm, ehms, err,
  errs, uhh, mhm
profanity: profanity, profanities, swear word, swear words, swearing, swears, curse word, curse words,
  cursing, curses, cuss words, bad word, bad words, offensive word, offensive words, bad or offensive words,
  offensive or bad words, bad and offensive words, offensive language, bad language, foul language, explicit
  language, explicit words, expletives, f words, f bombs, f word, obscenities, naughty words, rude words,
  vulgar words, vulgar language, dirty words, strong language, profane words, explicit content, anything
  offensive, offensive stuff, offensive things, offensive parts, offensive bits
repeats: repeated word, repeated words, repeats, repetitions, repetition, double words, doubled words,
  duplicate words, duplicated words, stutters, stutter, stuttering, stammering, stammers, stammer, speech
  mistakes, speech errors, speaking mistakes, false starts, stumbles, repeated phrases, words said twice,
  words that are said twice, words that are repeated, doubles, word repetitions, speech stumbles
silence: pause, pauses, silence, silences, gap, gaps, dead air, silent part, silent parts, quiet gaps, dead
  space, awkward silences, awkward pauses, silent gaps, silent spots, long pause, long pauses, long
  silences, long gaps, long silence, longer pauses, dead spots, empty space, breaks, break
lengthy: long, too long, longer, way too long, big, large
edges: beginning and end, start and end, beginning and the end, start and the end, both ends, ends, edges,
  start, beginning, end, head, tail, head and tail, start and finish, end and beginning, end and start
breaths: breaths, breath, breathing, breath noise, breath noises, breath sounds, breathing noises, breathing
  sounds, inhales, gasps, breath reduction, breath control, breathing noise
plosives: plosive, plosives, p pop, p pops, pop, pops, popping, popping p, popping ps, popping p's, plosive
  sounds, plosive pops, mic pops, mic pop, popping sounds, popping noises, plosive noises
plosive repair: plosive repair, plosive fix, pop removal, deplosive, de plosive, plosive correction, plosive
  removal, pop repair, repair of plosives
word correction: word volume correction, word volume, volume correction, word correction, word volumes
word levelling: word levelling, word leveling, levelling of words, leveling of words, levelling, leveling,
  word level, word levelling amount, word leveling amount, level the words, level words, levelling amount,
  leveling amount
auto level: auto level, auto levelling, auto leveling, speaker auto level, speaker levelling, speaker
  leveling, automatic levelling, automatic leveling, automatic speaker levels, auto balance, autolevel
speakers: speakers, voices, people, everyone, everybody, hosts, guests, persons, speaker levels,
  participants, speaker volumes, speakers' levels, speakers' volumes, voice levels, the two of us, all
  speakers
voices: voices, voice, speech, sound, sound quality, audio, speakers, audio quality, quality, vocals, it,
  us, me, my voice, our voices, my audio, everybody, everyone
master: master, master gain, master volume, master level, master fader, overall volume, overall level,
  overall loudness, overall gain, main volume, whole episode, entire episode, whole recording, entire
  recording, whole thing, whole podcast, everything, master output, episode, recording, podcast, total
  volume, volume of the whole episode, volume of the episode, volume of the recording
music: music, background music, song, soundtrack, jingle, intro music, backing track, background track,
  music level, music volume, background music level, background music volume, musical bed, music bed,
  background song
noise: background noise, noise, hiss, hum, room noise, room tone, noise layer, background sound, background
  sounds, background hum, ambient noise, ambience, noises, background noises, noise level, background noise
  level, background hiss, white noise, static, buzz, buzzing, humming, fan noise, street noise, traffic
  noise
background: background
layer: layer, on its own layer, onto its own layer, on a separate layer, own layer, separate layer, from the
  speech, from the voice, from the voices, apart, off, out, own track, separate track, from speech, from
  voice, from voices, from the talking, onto its own track, on its own track, onto a separate track, onto a
  layer, from it, from the rest
player volume: player volume, volume of the player, player's volume, playback volume, volume of the
  playback, monitor volume, headphone volume, headphones volume, listening volume, player level, output
  volume, player
volume: volume, level, loudness, gain, fader, volume level, levels, sound level, volumes
loudness: loudness, volume, levels, level, words, word levels, word volumes, uneven volume, uneven levels,
  gain
playback: playback, player, playing, play, playback speed, audio, it
speed: speed, playback speed, tempo, pace, play speed, rate, playback rate, x speed, times speed
as fast: as fast, faster, the speed, times as fast, the tempo
velmor: velmor, effects, all effects, velmor effects, effect
exciter: exciter, exciter amount
sublift: sublift, sub lift, low end, bass, low end lift
dravelor: dravelor, master dravelor, compressor, compression
spatial: spatial audio, spatial sound, spatial mix, spatial, spatial placement, surround sound, surround, 3
  d audio, 3 d sound, 3 d
spread: spread, width, spread out, speaker spread, wide
full: full, fully, maximum, all the way, complete, max, completely, fullest
light: light, lightly, slightly, a little, a bit, a little bit, gently, gentle, subtle, subtly, soft,
  softly, a touch, only slightly, only lightly, but only lightly, but only slightly, but only a little
medium: medium, moderately, moderate, somewhat, normally, halfway
strong: strong, strongly, heavily, heavy, a lot, aggressively, aggressive, much, hard, as much as possible
custom: custom
composition: composition, compositions, version, versions, cut, edit, draft, arrangement, versions of it
this composition: this composition, this version, this cut, this edit, this draft, the composition, the
  version, current composition, current version, composition, version, active composition, open composition
original: original, raw version, raw recording, original version, original recording, original composition,
  unedited version, unedited recording, original one, original cut, raw cut
highlight: highlight, short highlight, highlight clip, short highlight clip, short clip, clip, snippet,
  excerpt, highlights, highlight reel, teaser clip, short teaser, audiogram clip, short excerpt, short
  snippet, teaser, trailer, promo
edits: edits, changes, suggestions, edit, change, proposals, cuts, pending edits, pending changes, pending,
  pending edit, pending one, pending ones, staged edits, proposed edits, suggested edits, proposed changes,
  suggested changes, staged changes, those edits, all changes, all edits
those: them, those, these, it, that, this, all of them, everything, all, both, all of those
last edit: last edit, last change, edit, change, that, it, this, last step, last one, last thing, last
  action, previous edit, previous change, that one, my last edit, my last change, last undo, last cut, last
  deletion, deletion, step
transcript: transcript, text, words, conversation, script
feedback: feedback, some feedback, a rating, a review, a complaint, a suggestion, a suggestion for you, a
  complaint for you
give: give, send, leave, share, submit, write, have, offer, provide, rate, i've got, got, i have
sentence: sentence, sentences, line, lines
word: word, words, phrase, phrases, term, terms, expression, text, bit, part, words like

# How parts of the recording are named.
selection: this, here, selection, the selection, selected part, selected bit, selected words, selected word,
  selected text, selected section, selected range, selected passage, selected audio, selected area, this
  part, this bit, this section, this word, these words, this clip, this passage, this stretch, this range,
  this selection, this piece, this text, what i selected, what i've selected, what i have selected, what's
  selected, what is selected, highlighted part, highlighted words, highlighted text, highlighted section,
  marked part, marked words, that part, that bit, that section, in here, this area, this segment, selected
  segment, selected words here, part i selected, part i've selected, bit i selected, words i selected,
  selected, did i select, i select, i selected, i've selected, have i selected
selected sentence: this sentence, selected sentence, this line, the selected line, these sentences
everything: everything, whole recording, entire recording, whole episode, entire episode, whole thing, whole
  podcast, recording, episode, podcast, all of it, the lot, entire podcast, full episode, full recording, it
  all, whole file, interview
first: first, opening, initial
last: last, final, closing
start: start, beginning, the start, the beginning, top, the top, very beginning, very start, the very
  beginning, the very start
end: end, the end, very end, the very end, finish, the finish
from: from, starting from, starting at, beginning at, beginning with, starting with, everything from, the
  part from, the bit from, part from, bit from, section from, the section from
between: between, everything between, the part between, part between, the bit between, bit between, in
  between, passage between, the passage between, section between, the section between, stretch between,
  everything in between
until: to, until, till, through, up to, up until, all the way to, down to, ending with, ending at, til
where: where, where we say, where i say, where he says, where she says, where they say, where it says, the
  part where he says, the part where she says, the part where i say, the part where we say, the part where
  they say, the part where it says, part where he says, part where she says, part where i say, part where we
  say, part where they say, bit where he says, bit where she says, bit where i say, bit where we say, bit
  where they say, where you hear, when he says, when she says, when i say, when we say, when they say, where
  he said, where she said, where i said, where we said
containing: with, with the word, with the words, about, containing, that contains, that contain, that
  mentions, that mention, mentioning, where we say, where he says, where she says, where i say, that says,
  that say, saying, that has, that have, including, that includes, starting with, that starts with,
  beginning with, that begins with, ending with, where, that ends with, which contains, which mentions,
  which says, containing the word, with the phrase
in it: in it, in them, in there, inside, inside it, therein, somewhere in it
occurrence: instance of, instances of, occurrence of, occurrences of, mention of, mentions of, time i say,
  time we say, time he says, time she says, use of, uses of, time they say
every: every, all, each, every single, all the, any, all of the, everywhere
everywhere: everywhere, each time, every time, throughout, all over, wherever it is said, always
after: after, behind, following, right after, just after, directly after, to after, to right after, to just
  after, to behind, immediately after, straight after, so that it follows
before: before, just before, right before, in front of, ahead of, directly before, to before, to just
  before, to right before, to in front of, immediately before, ahead
in: in, inside, within, on, under, underneath, during, for, of, at, from, throughout, over, below, beneath,
  across, behind, around, out of
over: over, longer than, more than, above, greater than, bigger than, exceeding, that are longer than, of
  more than, that last longer than, at least, of at least, beyond, than, that are over, that are more than,
  which are longer than, larger than, lasting longer than, lasting more than, that last more than, that
  exceed, of over, that are at least
to: to, down to, into, at, so they are, to be, up to, to about, to only, back to, at most, to at most, so
  they last, as loud as
by: by, about, around, another, by about, by another, with, of, an extra, by an extra
with: with, to, by, into, for, as, so it says, and say, so that it says, to say, to read
called: called, named, with the name, titled, is called, is named, name is, with the title, and call it, and
  name it, is actually called, is really called, 's name is, is actually named
name word: name, label, title, name tag, names
is: is, was, are, 's, equals
new name: to, as, called, named, with the name, into, with the title
voice: in his voice, in her voice, in their voice, in my voice, with voice, with his voice, with her voice,
  with their voice, with my voice, in the same voice, spoken, with audio, out loud, with the voice, and
  speak it, and say it, in the speaker's voice, and change the audio, and the audio, in the audio too, in
  the audio, with the speaker's voice, with new audio, with speech, in the original voice, and generate the
  audio, with a generated voice, with a synthetic voice, using his voice, using her voice, using my voice,
  voiced
speaking: talking, speaking, speaks, talks, who speaks, who is speaking, who's talking, who's speaking, who
  is talking, saying this, saying that, speak, talk, says something, say something, heard, spoke, talked,
  who said this, who said that, voice
says: says, said, say, is saying, speaks, talks, speaks about, ever says, has said, has to say, saying,
  talks about, is talking, is speaking, speaking, talking
by person: by, from, of
lines: lines, line, parts, part, words, turns, speech, bits, sections, sentences, voice, contributions,
  track, talking, segments
all of: everything, all, whatever, what, every part where, all parts where, the parts where, parts where,
  every time, everything that, all that, anything, anything that, every word, all words, all the parts
  where, whenever, all of, the things, things, the part where, part where
speaker word: speaker, speaker label, speaker name, speaker tag, voice, label

# Questions.
what: what, what's, whats, what is, what was, what does, what do, what did, tell me what, which words are,
  which
said: said, being said, says, say, happening, happens, talked about, they say, they talk about, going on,
  spoken, mentioned, said there, saying, saying there, talking about, talk about
how long: how long, what's the length, what is the length, how many seconds, how many minutes, duration,
  what's the duration, what is the duration, length, how long does it take, how much time
takes: take, last, takes, lasts, go on, go on for, run
how many: how many, number of, count, count the, what's the number of, how much
how loud: how loud, how quiet, loudness, measure the loudness, measure, what's the loudness, what is the
  loudness, what lufs, how many lufs, what loudness, measure the volume, loudness level, what's the volume,
  check the loudness, what is the volume
when: when, where, at what time, at which points, how long, how much, how often, tell me when, show me
  where, at what point, show me when, find where, find when
where said: where, when, how often, how many times, did, do, does, is there, find where, show me where, at
  what point, find when, which part, in which part, tell me where, have, has, is, who, are, was, were, who
  all, at what time, what time
mention: mention, say, talk about, speak about, said, mentioned, bring up, discuss, use the word,
  mentioning, talked about, says, mentions, talks about, discussed, hear, using, use, refer to, talking
  about, speaks about, utter
count of: words, word count, sentences, speakers, people, pauses, persons, voices, silences, guests, word,
  statistics, stats, some statistics
who: who, who's, who is, which speakers, which people, who are, who all
would change: places, occurrences, matches, would change, change, would be changed, spots, times, instances,
  would be replaced, would it change, would that change, would be affected
would save: would i save, save, would it save, would that save, shorter would it be, would be saved, saved,
  shorter, would we save, could i save, would get removed, would be removed, shorter would it get, would go,
  gain, would i gain
if: if, if i, if we, if you, by
are there: are there, are in it, does it have, do i have, exist, we have, have we got, do we have, are
  speaking, do we use, are in here, are there in total, in total, total, have i got, is there, are
  available, long, did we say, do we say, are said, did i say, say, are talking, are in
state: state, state of the editor, editor state, settings, current settings, status, levels, state of
  things, current state, pending edits, pending changes, pending, mixer settings, current levels, set to,
  waiting, is pending, is waiting, edits are pending, edits are waiting, my settings, effects on, effects
  are on, waiting for review, waiting for my review, to review, left to review, to be reviewed
help: help, what can you do, what do you do, what can i ask, what can i say, how does this work, what can i
  do, what can i ask for, what are you able to do, show me what you can do, commands, examples

# Remarks.
too: too, a bit too, a little too, way too, much too, far too, rather, very, so, really, quite, pretty, too
  much, so much, a lot of, lots of, much
quiet: quiet, soft, silent, low, faint, quietly, hard to hear
hard to hear: i can hardly hear, i can barely hear, i can't hear, i can't really hear, we can hardly hear,
  you can hardly hear, you can barely hear, nobody can hear
loud: loud, noisy, high, strong, loudly, intrusive
praise: looks good, sounds good, looks great, sounds great, that's good, that's great, perfect, nice, nice
  work, good job, great job, well done, awesome, excellent, wonderful, yes, yep, yeah, good, i like it, i
  like that, i like them, that looks good, that sounds good, it looks good, it sounds good, fine, that's
  fine, that's perfect, love it, great work, all good, they look good, those look good, this looks good,
  lovely, brilliant, no, nope
dislike: i don't like, i do not like, i hate, i'm not happy with, i am not happy with, i don't want

# Export.
mp3: mp3, mp 3, m p 3, an mp3, an mp3 file, mp3 file
wav: wav, wave, wav file, wave file, uncompressed
kbps: kbps, kilobits, kilobit, kbit, kb, k, kilobits per second
Spotify: spotify
Apple Podcasts: apple podcasts, apple podcast, apple, itunes podcasts
SoundCloud: soundcloud, sound cloud
Buzzsprout: buzzsprout, buzz sprout
Libsyn: libsyn, lib syn
Amazon Music: amazon music, amazon
YouTube Podcasts: youtube podcasts, youtube, you tube
Acast: acast, a cast
Podbean: podbean, pod bean

# What nobody here can do.
by meaning: off topic, off topic parts, off topic bits, off topic stuff, off topic sections, tangents,
  tangent, digressions, retakes, retake, bad takes, outtakes, mistakes, boring parts, boring bits, boring
  stuff, boring sections, repeated explanations, best parts, best bits, best part, best moment, best
  moments, most interesting part, most interesting parts, interesting parts, important parts, unimportant
  parts, small talk, irrelevant parts, funny parts, funniest part, rambling, ramblings, waffle, ads, ad,
  advert, adverts, sponsor read, sponsor message, advertising, commercials, intro, outro, introduction,
  sentences clearer, clearer and shorter, key moments, unnecessary parts, unnecessary words, redundant
  parts, jokes, the interview part, part about, parts about, bit about, bits about, section about, sections
  about, everything about, part where we talk about, part where they talk about, part where he talks about,
  part where she talks about, part where i talk about, bit where we talk about
rewriting: summarise, summarize, summary, a summary, show notes, title, titles, description, chapters,
  chapter markers, rewrite, rephrase, paraphrase, clearer, blog post, newsletter, social posts, tweet, key
  takeaways, takeaways, clearer and shorter, write, bullet points, quotes, transcribe, proofread,
  punctuation, grammar
translation: translate, translation, translate it, translated, in spanish, in german, in french, into
  spanish, into german, into french, to spanish, to german, to french, dub it
reverb: reverb, reverberation, echo, echoes, echoey, room echo, room reverb
new sounds: sound effects, sound effect, intro music, theme music, theme song, applause, laughter, laugh
  track, some music, new music, royalty free music, record, recording of me
)";

/// "the/this part" as "the part" and "this part".
QList<QStringList> spelledOut(const QString& phrase) {
  // Starts from one phrase without words, not from an empty list: the loops below extend what is
  // already there, and with nothing to extend the result would stay empty whatever the phrase
  // says. For the same reason each result has as many words as the phrase has parts between
  // blanks.
  QList<QStringList> phrases = {{}};
  // A slash separates choices for one word and does not reach across a blank: “a/b c” means “a c”
  // and “b c”, not “a” or “b c”. Two blanks in a row would give an empty word in the middle of the
  // phrase, so the blanks at both ends have to be trimmed by the caller and those within have to
  // be single.
  for (const QString& word : phrase.split(u' ')) {
    // Collected apart from phrases, as the loop below is still walking through phrases while the
    // longer ones are made.
    QList<QStringList> longer;
    // Every phrase begun so far is continued with every choice, so the numbers multiply.
    // “from/in/of/throughout/across/for the/this/my
    // recording/episode/transcript/podcast/audio/text” becomes 6 * 3 * 6 = 108 phrases, which is
    // worth knowing before adding more slashes to the table. A word without a slash is its own
    // single choice and leaves the number as it was. The sum makes a new list each time, so the
    // begun phrase stays unchanged for the next choice.
    for (const QStringList& begun : phrases)
      for (const QString& choice : word.split(u'/')) longer << begun + QStringList(choice);
    // From here on only the longer phrases count. For “a/b c/d” the list goes from one empty
    // phrase to “a”, “b” and then to “a c”, “a d”, “b c”, “b d”: choices of the first word vary
    // slowest.
    phrases = longer;
  }
  // Holds at least one phrase with at least one word, even for empty text, because split gives one
  // empty part then. The constructor relies on this when it takes the first word.
  return phrases;
}

}  // namespace

// Gives the one lexicon that all callers share. The reference stays valid until the program shuts
// down, so callers may keep it.
const Lexicon& Lexicon::instance() {
  // Built at the first call, not at program start, so the cost of reading the table falls on
  // whoever asks first. The language makes sure that this happens once even if several threads
  // arrive together; the others wait until the lexicon is complete.
  static const Lexicon lexicon;
  return lexicon;
}

// Reads the table in one pass. Its layout is the whole format: a name, a colon and phrases with
// commas between them, wrapped onto lines that begin with blanks. Nothing is checked here, so a
// slip in the table shows up later, as a phrase that does not match or as a name that meaning()
// cannot find. A new phrase needs no change in the code; a new line adds a meaning and moves the
// numbers of all meanings below it up by one.
Lexicon::Lexicon() {
  // Joins wrapped lines before anything is split, since a wrap may fall inside a phrase: “i want
  // you” at the end of one line and “to” on the next have to become “i want you to”. The line
  // break and two blanks turn into one blank, so a wrapped line needs exactly two. With one blank
  // it would be read as a line of its own, and a third would put an empty word into a phrase that
  // runs across the wrap.
  const QString text = QString::fromLatin1(kMeanings).replace(QStringLiteral("\n  "), QStringLiteral(" "));
  // Skipping empty parts drops the line break right after the opening of the raw string and the
  // blank lines between groups. Without that, each of them would be numbered as a meaning with an
  // empty name.
  for (const QString& line : text.split(u'\n', Qt::SkipEmptyParts)) {
    // Has to come before a number is given, so that headings do not count. The mark works at the
    // very start of a line; further on it would be part of a phrase. A heading that wraps is
    // skipped whole, because its lines are joined by now.
    if (line.startsWith(u'#')) continue;
    // The first colon ends the name, so a name cannot contain one, while blanks are fine, as in
    // “pause playback”.
    const qsizetype colon = line.indexOf(u':');
    // Taken before the name is added, so it is the index that the name is about to get. Counting
    // from the top, “filling” is 0, “courtesy” 1, “closing” 2 and “remove” 6. The numbers depend
    // on the order of the lines, so code should ask meaning() for them and not write them down or
    // store them beyond one build.
    const int meaning = int(names_.size());
    // The name keeps its capitals, as in “Apple Podcasts”, and has to be asked for in the same
    // spelling. It is not a phrase by itself: “ban” is found in a request only if the line lists
    // the word too, which it does not, while “remove” lists itself.
    names_.push_back(line.left(colon).toLatin1());
    // Each phrase is filed under its first word, so that a lookup needs to compare just the
    // phrases that can begin at that word. New entries go to the end, which keeps the order of the
    // table within each word. A phrase may stand under several meanings and gets an entry for
    // each: “trim” is listed for “remove”, “trim”, “shorten” and “resize”. Trimming removes the
    // blank after the comma, which would otherwise become an empty first word and hide the phrase
    // under it.
    for (const QString& listed : line.mid(colon + 1).split(u','))
      for (const QStringList& words : spelledOut(listed.trimmed()))
        phrases_[words.first()].push_back({{words.begin(), words.end()}, meaning});
  }
}

// Turns a name from the table into the number that meaningsIn reports. The name has to match in
// full, with its capitals and blanks; phrases are not searched, so asking for “delete” fails
// although “remove” lists it.
int Lexicon::meaning(const QByteArray& name) const {
  // Walks through the names from the top, so the time grows with the table. Code that needs a
  // number again and again does better to ask once and keep it while the program runs. If two
  // lines had the same name, the first would be found, and the phrases of the second would carry a
  // number that no name leads to.
  const auto found = std::ranges::find(names_, name);
  // Names are written in code, not typed by users, so an unknown one is a mistake in the program.
  // Throwing shows it at once and says which name it was; the number past the last name would
  // quietly match nothing.
  if (found == names_.end()) throw std::logic_error("no meaning is called " + name.toStdString());
  // The distance from the start equals the number given by the constructor, as both are positions
  // in names_. That holds because names are added at the end and are not sorted or removed
  // afterwards.
  return int(found - names_.begin());
}

// Answers for each word which phrases begin there, as pairs of a meaning and a length in words.
// For “get rid of” the first word gets “filling” with length 1 for “get”, “remove” with length 3
// for the whole, and “set” with length 1, in the order of the table. No phrase begins with “rid”,
// so its list is empty, and “of” is then looked up on its own although a longer phrase already
// covers it.
std::vector<std::vector<Lexicon::Found>> Lexicon::meaningsIn(const Words& words) const {
  // Made in full size at once, so that the list at an index belongs to the word at that index and
  // words without a meaning keep an empty list. A request without words gives an empty result.
  std::vector<std::vector<Found>> found(words.size());
  // Goes on word by word and does not jump over a phrase that was found, so phrases may overlap.
  // That matters because the words inside a long phrase may mean something else to a caller that
  // does not take the long one.
  for (int at = 0; at < words.size(); ++at) {
    // The key has to be spelled exactly as in the table, as nothing is converted here. Looking up
    // with find also leaves the table as it is, where the square brackets used in the constructor
    // would add an entry for an unknown word.
    const auto phrases = phrases_.find(words[at].key);
    // Most names and topics in a request would end here: a word that begins no phrase is not an
    // error, its list just stays empty. It can still be the second or a later word of a phrase
    // that began before it.
    if (phrases == phrases_.end()) continue;
    // Short and long phrases are all tried, with no stop at the first match. For “cut out”, the
    // meaning “remove” is reported twice at “cut”, with length 1 and with length 2, since the
    // table lists both “cut” and “cut out”.
    for (const Phrase& phrase : *phrases) {
      // The length has to be tested first: std::equal gets no end for the request and reads as
      // many words as the phrase has. With 3 words in the request and a phrase of 2 at index 2, 2
      // + 2 is more than 3, so nothing is compared and nothing is read past the last word. A
      // phrase that ends with the last word still fits, hence “at most” and not “less”. std::ssize
      // gives a signed size, so the sum with the signed index stays signed.
      const bool isHere = at + std::ssize(phrase.words) <= words.size() &&
                          std::equal(phrase.words.begin(), phrase.words.end(), words.begin() + at,
                                     [](const QString& text, const Word& word) { return word.key == text; });
      // The length counts words and not letters, so at plus this length is the index of the first
      // word after the phrase. It is at least 1, so a caller that moves on by it gets ahead each
      // time.
      if (isHere) found[at].push_back({phrase.meaning, int(phrase.words.size())});
    }
  }
  // All readings are handed over, also those that contradict each other, such as “trim” as
  // removing and as shortening. Which one holds depends on the words around it, and nothing here
  // has weighed them.
  return found;
}
