/*
 * Turns what people may write in a request into a small set of names, so that other code can ask
 * for "remove" and needn't know "get rid of" or "zap". The table in kMeanings is spelled out once,
 * at the first call of meanings(), into a hash from each phrase to the names it may stand for.
 * meaningsOf() looks a phrase up there and, where that isn't enough, tries the verb behind an
 * "-ing" and the singular behind an "-s". The word lists answer simpler yes-or-no questions about
 * one word, and meaningsOf() asks one of them before it takes an "-s" for a plural.
 */
#include "backend/assistant/language/meanings.h"

#include <QSet>

#include "backend/assistant/language/grammar.h"

namespace {

// The word that stands in patterns, and all that means the same: words, or patterns of them. What ends in
// "-ing" or "-s" needs no phrase of its own.
constexpr char kMeanings[] = R"(
-: in the middle, would it be possible to, wait, after all, some, exactly, in a row, than (now|before|it
  is), itself, [once] [again] please [again|to|just], thanks [a lot], many thanks, thank you, thx, cheers,
  kindly, ok, okay, well, so, oh, um, uh, oops, whoops, sorry, hmm, hm, hey, hi, hello, yo, dear, jorvie,
  lol, haha, ever, btw, imo, tbh, ps, by the way, alright, cool, great, wonderful, excellent, brilliant,
  fantastic, perfect, lovely, though, (can|could) u, pls, plz, [that's|it's] [much] better, now, right now, at the moment, currently, just, also, as well, really, actually, simply,
  quickly, quick, completely, entirely, totally, nicely, again, still, somewhere, anymore, any more, whole,
  complete, entire, old, both, then, the, a, an, your, my, our, those, these, any, (can|could|would|will)
  you, can we, you can, [i think] (you|we) should, let's, let us, (i|we) (want|need|have|would like|would
  love) [you] to, i'd (like|love) [you] to, (would|do) you mind, try to, don't forget to, make sure to, go
  ahead and, be so kind and, if (you can|possible|you would be so kind|you like|you don't mind|i may ask), i
  mean, if that's ok, help me, it would be great if you could, (for|to) (me|us), would be (nice|great|good),
  first of all, one more time, from now on, and all that, (in|of|from) (the|this)
  (recording|episode|show|podcast|transcript|version), (in|of|from) (the) (copy|duplicate), between
  sentences, (from|out of) (here|there), not (more|less), i didn't want that, that's not what i
  (wanted|meant), that was wrong, next please, very, [that] is said, one more, (i|we) want that, would you,
  could we, that was the wrong one, wrong one, at present, in all, [for] a moment, i should like to, the way
  it was [before]
joining: into, like, strength, amount, setting, settings, option, feature, function, mode, effect, window,
  dialog, panel, filter, fixer, tool, sound, page, button, screen, menu, control, slider, currently, right
  now, than now, back, up, over, out, only, again, the level of, overall, than, of, by, for, in, on, at,
  with, to, from, be, about, it, as, quality
iwant: need, i want, i need, i'd like, i'd love, i'd prefer, i would like, we need, we want, we'd like
dontwant: [i|we] (don't|do not) (want|need), (i|we) can do without, we can lose, (nobody|no one) wants to
  hear
remove: rm, delete, cut, get rid of, drop, erase, lose, eliminate, kill, scrap, ditch, bin, zap, omit, dump,
  exclude, extract, purge, axe, trash, censor, [get|take] (it|them) out, do away with,
  (chop|chuck|clean|clear|clip|cut|edit|filter|get|kick|leave|snip|strip|take|throw|toss|trim|weed|wipe)
  (out|off|away), strip, wipe, chop, chuck, snip, toss, scrub [out], del, shave [off], (cut|clear) away,
  snip [off], removal, nobody (needs|wants), do without, edit out, strike [out], suppress
gone: removed, deleted, cut [out], taken out, out, dropped, erased, thrown out, away
go: [be|get] (removed|deleted|cut [out]|taken out|dropped), be gone, go away, disappear, vanish
should: (must|should) be, must, can, (has|have|needs|need|ought) to [be]
keep: leave [in], retain, preserve
keeponly: trim everything except, i only (want|need) [to keep], (everyone|everything) else can go except,
  (keep|leave) (only|nothing but), only (keep|leave), (keep just|just keep), (remove|delete|cut|get rid of)
  (everything|all) (except|but), (trim|cut|shorten|bring) it [down] to
onlyhear: i only want to hear
onlythat: nothing else, nobody else
others: rest, remainder, everything else, all else, all others
fix: clean [up], repair, correct, smooth [out], sort out, treat, deal with, do something about, get under
  control, calm down, tidy up
halve: halved, cut in half, half
shorten: more short, close [up], tighten [up], shrink, condense, compress, reduce the length of, cut [down],
  trim [down|off], squeeze, cap, limit, speed up, clip, [make] (shorter|tighter)
lengthen: stretch, extend, prolong, [make] longer
raise: more loud, turn (up|louder), [make] louder, (bring|crank|pump|push|bump) up, boost, up, higher,
  crank, amplify, bump, rise, more (strong|high|volume), max out, (go|come) up
reduce: decrease, less, fewer, cut down, tame
lower: more quiet, less (loud|noticeable), [make|get] quieter, softer, (turn|bring|tone|dial|pull|take)
  down, down, (dial|pull) back, attenuate, soften, more (low|soft|subtle), less
  (prominent|audible|noisy), fainter, decrease, low, (go|come) down
faster: speed up, quicker, accelerate, make faster, more (quick|quickly|fast), quicken, (more|up the) tempo,
  time compress
slower: slow [down], make slower, more (slow|slowly), decelerate, in slow motion
mute: muted, silence [completely], (switch|turn) off the sound of, shut up, make silent
insert: add [in], put [in], include, give me
come: go, sit, be, start
move: shift, drag, bring, put, relocate, transfer, place, push
swap: switch, exchange, interchange, flip
replace: substitute, change, exchange, switch [out], swap [out], correct, fix
even: auto level, even out, level [out], equalise, equalize, equal out, match [up], balance [out], smooth
  out, align, equal, same level, equally loud
set: write, increase, decrease, extend, reset, [i] want, [i] need, we need, i'd like, i would like, put,
  make, bring, get, change, adjust, turn, have, take, move, switch, let
give: send, report, write, submit
enhance: brighter, clearer, crisper, warmer, richer, improve, polish, sweeten, auto enhance, make
  (nicer|better|clearer), sound (better|nicer|clearer), sound [more] professional, upgrade, more
  professional, more quality, pro, like on the radio, sound pro, more
  (warm|bright|clear|crisp|rich|professional)
separate: isolate, split [off|out], extract, put on its own (track|layer)
on: active, running, enabled, enable, (switch|turn|put) on, activate, use, start
off: (switched|turn|switch) off, (turn|switch) of, disabled, disable, deactivate, remove
normalise: normalize, normalised, normalized, master
wants: asks for, requires, demands, needs, expects
needs: need, could use, could do with
into: with, by, for, to
intothat: into, to, with
to: ->, down to, up to, to (about|exactly|around|just|be), at
by: by (about|around|roughly), of, about, another
in: within, during, on, inside, at, from
over: that (last|lasts|are|is) (longer|more) than, (longer|more|greater|bigger) (than|then), above,
  exceeding, of more than, that last longer than, (that|which) are (over|longer than|more than)
from: starting (from|at|with), beginning (with|from|at), since, starting at
until: till, up (to|until) [and including], through [to], to, all the way to, til, down to, and ending (at|with)
onwards: on, onward, forward, [to|through to|until|till] the end
between: in between
after: behind, following, (right|just|directly|immediately) after, past, later than, that (follows|comes
  after), what follows
before: ahead of, (right|just|directly|immediately) before, in front of, prior to, earlier than, preceding,
  bevore
except: except for, but not, apart from, excluding, other than, besides, but, anyone but, anything but
only: just, nothing but, solely
instead: instead of, rather than, in place of, not, and not
atmost: not more, (at|the) most, max, maximum, (no|not) (longer|more) than
toomuch: to much, such, [far|way|much|a bit|a little|really|still] too [much|many], so (many|much), (loads|lots|a
  lot) of, very, quite, rather, pretty, super, extremely, a bit, a little, so
little: a [little|tiny] bit, a little, slightly, a (touch|notch|tad), somewhat, bit, touch, notch, tad
lot: much, a lot, way, considerably, significantly, quite a bit, drastically, massively
more: hear more [of], increase, further, another, [an] extra, additional, even more
about: around, roughly, approximately, ca
too: as well, also, likewise
decibels: db, decibel, dbs
same: equal, equally
highlight: [short|highlight|teaser] clip, [short|sound] highlight, snippet, soundbite, sound bite
half: in half, to half, by half, half as (long|loud|much)
loud: strong, noisy, blasting, deafening
hardlyhear: [i] [can] (hardly|barely|not) hear, [i] (can't|cannot) hear
quietish: soft, low, faint, quiet, weak
hardtohear: (hard|difficult) to (hear|understand), (barely|hardly) audible, inaudible
big: huge, giant, massive, endless, awkward, enormous, long, loud, heavy
fast: quick, quickly
limit: cap, no more than
fillers: filler [word|sound], hesitation [sound], (verbal|thinking|um|crutch) (sound|word|filler), filled
  pauses
um: umm
you_know: you knows
i_mean: i means
uh: uhh, uhm
ah: ahh
er: err
hmm: hm, mhm
profanity: (swear|curse|cuss|bad|offensive|rude|dirty|naughty) (word|language), bad or offensive words,
  swearing, swears, swearwords, curse, cursing, cussing, (foul|explicit) (language|word), profanities,
  expletives
repeats: words [that are] said two times, doubles, (repeated|doubled|double|duplicate|duplicated) word,
  [word] repetition, stutter, stuttering, stammer, stammering, speech (mistake|error), false starts,
  stumbles, words [that are] (said|repeated) [twice] [in a row], two words in a row, words twice [in a row]
pause: gap, silence, break, hole, (long|awkward|big) (silence|gap|pause), this pause, breather, moment of
  silence, beat, brake, air
pauses: [long|awkward] silence, dead air, empty space, (silent|blank|empty) (part|bit|space|section|gap),
  seconds of nothing, breaks, brakes
silent: nothing, empty, quiet
newpause: quiet, [breathing] space, another pause, [short|some|little|more] (silence|pause|gap|break|beat),
  [small|tiny|brief] (pause|silence|gap|break)
edges: (beginning|start|front) and [at] (end|finish), end and beginning, (both|each) ends, ends, top and
  tail, head and tail
start: [very] (beginning|start|top), start only, beginning only, front, head
end: end only, ending, very end, finish, very last, tail, close
breaths: [loud|heavy] breathing, breath [sound|noise], breathing (sound|noise), breath, inhales, inhaling,
  gasps
plosives: plosive [sound], (popping|popped|hard) ps, popping [p] [sound], popping sounds of the p, p sounds,
  p [pop], ppop, mic pops, pop, ps, p's, (ps|p's) are popping, [letter] p pops [in the (microphone|mic)],
  (the) popping p sounds, p sounds [are] popping, (ps|p's) [are] popping, popping p sounds, pops on the p's,
  pops on the ps
noise: (hiss|hum|buzz|hissing|humming|buzzing|static) [sound] in the background, [background]
  (hiss|hum|buzz|static|fan|fridge), hissing [sound], humming [sound], buzzing [sound|noise],
  (background|room|fan|traffic|ambient|street) noise, noise floor, background sounds, background,
  (noise|hum|hiss) in the background, hiss, hum, buzz, static, fridge, traffic, room sound, noise under the
  (voices|speech|talking|voice), (noise|hum|hiss|buzz) (of|from) the
  (fridge|fan|traffic|street|computer|room|air conditioner|projector|heating|laptop|lights)
music: music (i|we) [just] (added|imported|put in), tune, song, background music, soundtrack, music in the
  background, backing track, music bed, background track, bgm, music under the (voices|speech|talking|voice)
master: [whole] mix, master (gain|volume|level|fader), (overall|total|main) (volume|level|loudness|gain),
  output level
everything: (whole|entire|full|this) (thing|recording|episode|show|podcast|file), recording, episode,
  podcast, show, speech, all of it, programme, talking
player: [playback|listening|preview|monitor|headphone|my] (volume), volume of the player, player [volume],
  player's volume, monitors, headphones, (playback|monitor) level, volume in my headphones, the player,
  while i listen
exciter: treble, high end, highs
sublift: bass, low end, sub lift, lows
dravelor: master dravelor, compressor, compression
levelling: word (levelling|leveling), leveling, levelling of [the] words
everyone: persons, (both|two) persons, everybody, (all|both|each|every) (speakers|voices|speaker), voices,
  (both|two|all) of us, two (speakers|voices|people), people, volumes, (speaker|voice) (levels|volumes),
  (levels|volume) between [the] speakers, levels of the speakers
speakers: speaker levels, volumes of the speakers
gain: talking, talk, speech, speaking, level, volume [level], loudness, audio [level], voice, sound, mic
  [level], track
velmor: voice (enhancement|effects), enhancement, effects, effect, audio effects, fx
spatial: (spatial|3 d|surround) (audio|sound), stereo [spread], 3 d, stereo
autolevel: [automatic] speaker (balancing|balance|levelling|leveling), loudness balancing, balancing of the
  speakers, auto [speaker] (level|levelling|leveling), automatic [speaker] (level|levelling|leveling),
  levelling of the speakers
wordcorrection: [word] volume correction, word (correction|volume), [correcting the] volume of single words,
  word by word levelling
repairplosives: (plosive|plosives) (repair|removal|fix|filter|fixer), pop filter
breathreduction: breath (reduction|control|removal), breathing reduction
lufsloud: loud enough, (podcast|standard|streaming|broadcast|right) (loudness|level|standard|volume),
  (usual|normal|recommended) (loudness|level|volume) [for podcasts], as loud as podcasts [normally] are
bring: hit, get, aim for, set, need, target, make, conform, want, take, push, put, needs to be, should be,
  must be, has to be, lower, raise, adjust, deliver at, master
automatically: automatic, auto
light: lightly, gentle, gently, subtle, subtly, mild
medium: moderate, moderately, normal
heavy: strong, strongly, high, maximum, aggressive, full
say: read, be, ask, asks
talk: [is] (speaking|talking), speak, say something
mention: (talks|speaks|talked|spoke) about, (explain|explains|tell|tells|describes) [how|why|what] [to],
  [is] (say|talk about|speak about|discuss|refer to|come up|appear|occur|use), mentioned, said, talked
  about, spoken, used
containing: that (starts|begins|ends) with, (that|which) (says|mentions), starting with, beginning with
shouldbe: should [really] (be|say|read) [written|spelled|spelt], should have been, must be, is
  (really|actually), (it's|it is|is) (spelled|written|spelt), was meant to be, needs to be, is supposed to
  (be|say)
voice: [and] [with] [the] (voice|sound) too, (with|in|also) the voice, [also] in speech [too], with the
  sound, with voice, in (his|her|their) [own] voice, with his voice, and (speak|say) it, in the
  (audio|sound) [too|as well], out loud, (with|in) [the] ai voice, audio (too|as well), in the speaker's
  voice, in the same voice, in the voice of the speaker, and regenerate the audio, and have it (spoken|said)
  [that way] [too], (in|with) (his|her|their) own voice, and the voice, in the text and the voice, i want to
  hear it [too]
revoice: overdub, re voice, dub, respeak, generate
textonly: [only|just] in [the] (text|transcript), text only, in the text only, only in the transcript,
  [only|just|change] [in] the text [only], (only|just) the transcript, (don't|do not) touch the
  (sound|audio), leave the (sound|audio) [alone|as it is], [only|just] in [the] (text|transcript) [only]
transcript: [whole] text, sentences, lines, whole transcript, all (sentences|lines), every sentence
mistakes: spelling [mistake], [spelling|transcription] (mistake|typo|error) [in the transcript],
  misspelling, transcript
it: them all, all of (them|that|these|those), it all, that, this, them, these, those, that one, this one, they
allofit: them all, all of (them|it|that|these|those), it all, all (that|those|these)
him: his, her, he, she
this: (marked|selected|highlighted|this|that) (text|bit|section|part|word|words|phrase|passage|segment),
  here, that, in here, [current] selection, highlighted, selected, what (i) [have|'ve]
  (selected|highlighted), these (words|sentences), (text|bit|section|part|words|phrase|passage|what)
  (i|i've) (marked|selected|highlighted), (text|bit|section|part|words|phrase|passage) i have
  (marked|selected|highlighted), (selected|marked|highlighted) (portion|piece)
thissentence: (this|that|selected) (sentence|line)
there: from there, over there, that (place|spot)
sentence: line, phrase, remark
sentences: lines, phrases
turns: contributions, sentences
bit: stretch, part, section, passage, segment, piece, story, moment, stuff, thing, joke, anecdote, comment,
  mention, place, spot
word: words, phrase, expression, term, (individual|single) words
question: questions
answer: reply, response
ad: advert, advertisement, sponsor [message|part|bit|segment|section|spot|read|break], sponsorship,
  commercial, ad (read|break|section|part|bit|spot|segment), promo
every: everywhere, throughout, each, every (single|time), all [over|occurrences of|instances of|of the],
  (every|each) (occurrence|instance) of, wherever, in the whole recording, all the way through, any of,
  wherever (they|it) (occur|occurs|appear|appears)
overall: in total, altogether, everywhere
person: [other|male|female] (man|woman|guy|girl|lady|host|guest|interviewer|moderator|presenter), other
  (one|person|speaker|voice)
wheretostart: where (do|should) (i|we) (start|begin), what (should|can) (i|we) (do|fix) [first|next], what
  would you (do|cut|change|fix)
somebody: anyone, anybody, someone, i, we, they, you, he, she, people, it
thereis: (is|are) there, there is, there's, there are, (i|you) [can] (hear), i notice
bothers: drive, annoy, bother, get on, irritate, distract, kill, make
approving: fine, good, ok, okay, great, nice, cute, funny, important, needed, perfect, lovely
may: (can|may|could) i
play: [carry on|keep|start|continue] playing, carry on, play (back|me), (resume|start) [the] playback, start
  playing, resume, let me hear, (i want to|let's) hear, hear, hit play, press play, listen [back] [to], let
  me listen to, preview, unpause, replay, go on, continue, begin
stopplaying: you may stop it, (pause|stop) [the] [player|playback|playing|audio|recording|it], halt, stop (there|here), stop a (sec|second|moment), [that's] enough,
  interrupt, hit pause, press (pause|stop)
isplaying: still playing, (is it|are you) [still] playing
speed: (playback|playing|listening) speed, tempo, pace, rate, playback
goto: (take|bring) me to the place, (jump|skip|go|get|switch) back to,
  (jump|skip|go|switch|change|move|navigate|return|scroll) [ahead|forward] to, rewind [to], skip, back to,
  open, (take|bring|get) me [back] to, show [me], (move|put|set) the (playhead|cursor) (to|at), work on
undo: go back, like it was before, i liked it (better|more) before, [back] to (where|how|what) (it|he|she)
  was, as it was before, reverse, take back, revert, roll back, go back one step, ctrl z,
  do back, scrap that, go back to (where|how|what) it was
putback: undo (that|it|this), have (it|that|that sentence) back, have it (back|[back] how it was), (put|set|change|bring|take) [it]
  back [in], bring that back, restore
redo: (do|redo) (it|that) again, redo (it|that), (bring|put) back what i [just] undid, (redo|restore) what i
  [just] undid, reapply, undo the undo, [go] one step forward, step forward, un undo, (cancel|undo) the
  undo, ctrl y, undid, reverse the undo, reapply (what|the change) i [just] undid
accept: apply, approve, confirm, take, commit, implement, carry out, go with, agree with, i agree with
reject: leave everything as it was, forget [about], discard, decline, dismiss, [i] don't want, don't apply,
  cancel, (don't|do not) keep, leave it as it was, refuse
scrap: drop, throw (away|out), get rid of, bin
edits: [all|both|two|three|four|pending|proposed|suggested] (changes|edits|suggestions|corrections|deletions), suggestion, proposals, edit, proposal,
  proposed (cut|change), [what|everything] you (proposed|suggested), modifications
step: what (you|i) [just] (did|deleted|removed|cut|changed), change, edit, thing [i did|you did], action,
  (change|edit) i made, time
yes: yes to all, keep it like (that|this), (yes|yeah|yep|ok) [then] (do (it|that)|go ahead), [that] (looks|sounds)
  (right|good|fine|great), all (right|good), yeah, yep, sure, yup, fine, do it, go ahead, please do, that's
  (fine|good), good, i'm happy [with (it|that)], go for it, that works, look (good|fine|great) [keep it
  [like that]], (yes|yeah|yep|ok) please do (it|that)
no: nope, nah, rather not, better not
nevermind: (no|nah|nope) [please] (leave|forget|drop) it, never mind, (forget|cancel) [about] (it|that),
  cancel, leave it, no (thanks|thank you), don't bother, scratch that, drop it, [i] changed my mind
startover: start (over|from scratch|again) [from scratch], begin (again|from scratch),
  (undo|reset|revert|take back|throw away) (everything|it all|all) [my|the] [edits|changes]
version: (that|this|current|open) (one) version, [that|this|current|open] (version|composition)
original: (original|raw|unedited) (recording|version|composition|one)
create: new, make, add, start, begin, set up, i need, i want
named: called, with the name, titled, (and) (call|name|title) it, (call|name) it, as, name, by name, and
  (call|name) the copy
duplicate: branch [off], split off, fork, clone, dupe, copy [of], backup, back up, first copy,
  (make|save|create|keep) a (copy|backup|duplicate) [of|first], duplicate of, (make|save|create) me a
  (copy|backup|duplicate) [of]
rename: name, change the name of, retitle, relabel, label, call
listversions: which versions are existing, what are [all] versions [i have], (what|which)
  (versions|compositions) (are there|(do|have) (i|we) (have|got)), (how many) versions (are there|do i
  have|have i got), (what|which) version (is this|is open|am i (in|looking at)|do i have open), what is this
  version called, what's this version called, (list|show) [me] [all] [my|the] (versions|compositions), where
  are my [old] versions, (what|which) version am i (editing|working on|on)
export: save [as], download, render, bounce, mix down
get: [get|give|send] me, i need, need, write, produce, make, create, send, convert, prepare, turn, [i] want,
  have, can i have, i'd like
mp3: mp3 (file|format), mp3s
wav: wav (file|format), wave [file]
file: files, (word|text) (document|file), audio file, format, text file
apple: apple podcasts, apple podcast, itunes
feedback: comment, give you a rating,  (bug|problem|idea|suggestion) (to|for) the (developers|makers|team), (tell|contact|write to) [the] (developers|support), bug, problem, rate [the]
  (assistant|you), rate, (suggestion|idea|message|bug report) for the (developers|makers|team), bug report,
  suggestion for (the) developers, bug report for (the) developers, give you (five|5) stars,
  (tell|contact|write to) [the] (makers|developers) [something], leave feedback, report a problem [to the
  developers], (problem|bug) to report, leave some feedback
find: list, show [me] [where], where (is|are), mark, detect, scan for, search [for], look (for|up), locate,
  find (me|all|every|where), (show me|find) [all] places with, which sentences mention
where: when, at what (point|time), in which (part|sentence), at which point, where exactly, at which minute,
  (at) what time
howoften: how (often|many times)
did: do, does, have, has, is, are, was, were
is: are, was, were, 's, sounds, sound, seems
what: what's, which, what are, what all
read: list, [give me|show me] [the] text of, show me the transcript of, read (out|me|aloud|back), tell me
howmany: how many, count, number of, quantity of, nr of, how much
howlong: how (long|much time|many minutes|many seconds), [what is|what's] [the] [total] (length|duration)
  [of], running time, [what is|what's] [the] [total] (running time|runtime|length|duration), how much
  (time|minutes), [total] duration is how much
howloud: is it loud enough, [what's|what is] true peak, [what's|what is] [current] loudness [in lufs] [of],
  lufs [value], integrated loudness, true peak, peak [level], what lufs, how (loud|many lufs), [what's|what
  is|measure|check] [the] loudness [of], (what|how many) (level|db) is
numbers: statistics, stats, figures, some numbers, facts
whatwasdone: what was the last (edit|change), what (did i change|has changed) [in total|so far], (list|show
  me) [what] (you changed|[your] [last] changes), what (have|did) you [just] (done|do|changed|change|edited|edit|cut|removed|deleted) [so
  far|already|there], what was changed
whatcanyoudo: what (can|do|else can) (you do|i ask [you]|i say|you help me with), how can you help [me],
  what are you able to do, how (do|does) (you|this) work, what commands are there, how do i use (this|you),
  help, show me what you can do
issaved: (is|are|has|have|will) (my) (work|edits|changes) [been|be] (saved|safe), (is|was|has)
  (this|it|everything) [been] saved, did (you) save it, do i (need|have) to save [this|my work], how do i
  save [this|my work], will i lose my (work|changes|edits), (does) (it|this) save automatically, where
  (is|'s) the save button, where are my (changes|edits)
howto: how (do|can|would|should) (i|we|you), how to, where can i, is there a way to, [can you] (explain|tell
  me|show me) how to
slow: slowly
twice: double, same word, stammers, stutters, repeats, repeating, says again, two times
capitals: capital letters, all caps, upper case, uppercase, caps
owntrack: its own (track|layer), a separate (track|layer)
subtitles: subtitle, captions, srt [file], vtt, subtitle file, subtitles file
spelled: is (spelled|written|spelt)
wide: wider, more wide
bymistake: by (mistake|accident), accidentally
it's: it is
can: could
isenough: (is|will be|would be) (enough|fine|plenty), will do, would do
fade: [let|make] [it] fade (in|out), crossfade
thankyou: [thanks] that (was|is) all [for now|for today], that's all [for now|for today], [that
  (sounds|is)|that's|it's] [much] better [now], bye, thanks [a lot], many thanks, thank you [so much|very
  much], thx, cheers
khz: kilohertz
unmute: bring the sound back for, turn the sound back on for
usual: [back] to normal [for|level|volume], back to normal [for]
)";

/// They may limit a request, as "only" and "if".
constexpr char kLimits[] =
    " told once case soon not don't doesn't didn't isn't aren't wasn't won't shouldn't never no nor or but "
    "except unless if only when whenever while without until instead unlike every sometimes anything "
    "maybe perhaps probably although though whether than why how that's it's where please what's "
    "otherwise excluding apart anyway either neither hers mine yours theirs ";

/// They end an unquoted text, too, but limit nothing.
constexpr char kTelling[] =
    " keep should can't nobody someone something all because since who whose there's later tomorrow "
    "yesterday already yet both which somewhere nothing own ";

// Words so common that they turn up in nearly any sentence. The list is independent of the two
// above: "but" is in kLimits as well, while "except" is only there. The compiler joins the
// literals without a gap, so each has to end in a space: without it, "how " and "i " would melt
// into "howi", and both words would be lost.
constexpr char kSmall[] =
    " a an and are as at be been but by do does did for from get gets got had has have he her him his how "
    "i if in into is it its it's i'm i've me much my no not of on one or our out over really she so some "
    "something such than that that's the their them there there's they they're this those to too up us "
    "very was we were what when where which who why will with would you your can could should must about "
    "all any because bit every here just like lot make makes more most need needs never nobody now off "
    "only people please say says said see seems sounds still talk talks tell thing things think want way "
    "well whole again always anybody sound part hear listen feels feel before after other others next "
    "first second last down back away ones same these word words sentence don't doesn't isn't 's until "
    "between everything everyone else ";

// Splits at spaces alone, which is why the lists are joined literals and not a raw string as
// kMeanings is: a line break would stick to the words beside it. An entry can therefore be one
// word only, and a phrase with a space in it is in none of these sets.
QSet<QString> wordsIn(const char* list) {
  // The lists begin and end with a space, and SkipEmptyParts keeps these from putting an empty
  // word into the set, which would make an empty string count as a member.
  const QStringList words = QString::fromLatin1(list).split(u' ', Qt::SkipEmptyParts);
  // Built from the range of the list, so a word that is listed twice counts once.
  return {words.begin(), words.end()};
}

// Brings a phrase into the form that the keys of meanings() have: no article after the first word,
// and one space between words. "in the middle" becomes "in middle". Whoever looks up a phrase has
// to leave out the same articles, as the lookup itself doesn't.
QString withoutArticles(const QString& phrase) {
  // phrasesOf() leaves spaces at the ends, and two in a row where an optional part is left out.
  // Splitting without empty parts and joining again removes them; otherwise such keys would match
  // nothing that is looked up.
  QStringList words = phrase.split(u' ', Qt::SkipEmptyParts);
  // Runs from the last word to the second, so that a removal doesn't shift words still to be
  // looked at. The first word stays, because there the article matters: "a lot" has a meaning of
  // its own, and "the" alone must not become an empty key. The index is signed, so for an empty
  // phrase it starts at -1 and the loop ends at once.
  for (qsizetype i = words.size(); --i > 0;)
    if (isArticle(words[i])) words.removeAt(i);
  return words.join(u' ');
}

/// All phrases that a pattern stands for
QStringList phrasesOf(const Pattern& pattern) {
  // The pattern's own text is what its parts are appended to. It has to be in the list even if it
  // is empty: with no phrase to start from, the loops below would combine nothing and return
  // nothing. An empty text only costs a space at the front, which withoutArticles() takes away.
  QStringList phrases = {pattern.text};
  // A choice is the sum of its parts and not something they are appended to, so it starts with no
  // phrase at all. Otherwise its own text would come out as one more alternative.
  if (pattern.kind == Pattern::Kind::Either) phrases.clear();
  for (const Pattern& part : pattern.parts) {
    // Each part is spelled out completely first, including the empty phrase if it is optional, so
    // groups may be nested as deeply as the pattern needs.
    const QStringList more = phrasesOf(part);
    // Alternatives are added up, while parts that follow each other are multiplied. "(cut|clear)
    // away" has 2 phrases for its first part and 1 for its second, which makes 2 * 1 = 2: "cut
    // away" and "clear away".
    if (pattern.kind == Pattern::Kind::Either) {
      phrases << more;
      continue;
    }
    // The combinations go into a list of their own, since the phrases so far are still being read
    // while the longer ones are made.
    QStringList longer;
    // Every phrase so far is continued with every phrase of this part. "[get|take] (it|them) out"
    // grows from 3 beginnings, one of them empty, to 3 * 2 = 6 and stays at 6 with "out"; "it out"
    // is among them. Each further group multiplies the number again, so long patterns with many
    // groups make the table grow fast. as_const keeps the loop from detaching the list.
    for (const QString& phrase : std::as_const(phrases))
      for (const QString& next : more) longer << phrase + u' ' + next;
    // The shorter beginnings are dropped here, as they aren't phrases by themselves. A part that
    // stands for no phrase at all would leave the list empty, and with it the whole sequence.
    phrases = longer;
  }
  // Has to come after the loop, so that an optional group is left out as a whole and not only its
  // beginning. "cut [out]" gives "cut out" and, with the empty phrase in place of "out", "cut".
  if (pattern.isOptional) phrases << QString();
  return phrases;
}

}  // namespace

// Compares exactly, so only the lower-case forms count. Words such as "this" and "my" are no
// articles here: "in this recording" keeps all its words as a key, while "in the recording"
// becomes "in recording".
bool isArticle(const QString& word) { return word == u"the" || word == u"a" || word == u"an"; }

// From each phrase to the names of all entries that list it, in the order of the entries. "clip"
// is listed by two and gives "shorten", then "highlight". The keys have been through
// withoutArticles().
const QHash<QString, QStringList>& meanings() {
  // Spelling out the patterns is costly, so it is done once, by the first call; C++ makes other
  // threads wait until that is finished. Afterwards the table is const and stays in place until
  // the program ends, which is why a reference to it can be handed out and its iterators stay
  // valid.
  static const QHash<QString, QStringList> meanings = [] {
    QHash<QString, QStringList> meanings;
    // An entry goes on where a line begins with two spaces, and a new one has to begin in the
    // first column, or it would be taken for a part of the one before. The lines are joined before
    // anything is split, because a group may run over a line end. The space that replaces the
    // break keeps the words apart: "it" and "is" in the first entry must not become "itis".
    const QString lines = QString::fromLatin1(kMeanings).replace(QStringLiteral("\n  "), QStringLiteral(" "));
    // The raw string begins and ends with a line break. Without SkipEmptyParts, the empty lines
    // there would become entries with an empty name.
    for (const QString& line : lines.split(u'\n', Qt::SkipEmptyParts)) {
      // The name is what comes before the first colon. Commas become "|", so that the rest of the
      // entry is one big choice, with the same meaning as the bars inside a group. A comma can
      // therefore not be part of a phrase. "halve: halved, half" would give the name "halve" and
      // the pattern "halved|half".
      const QString name = line.section(u':', 0, 0), same = line.section(u':', 1).replace(u',', u'|');
      // An entry doesn't have to list its own name, so it is added here. "mute" is found as "mute"
      // only because of this. meaningsOf() relies on it as well, when it checks whether a plural
      // is a name.
      const QStringList phrases = phrasesOf(Pattern::of(same.toStdString())) + QStringList(name);
      // Different patterns of one entry can end up as the same phrase: "hum" comes from
      // "[background] (hiss|hum|...)" without its optional word, and is listed alone, too. The
      // check keeps "noise" from being there twice. The operator creates the empty list when a
      // phrase is met for the first time.
      for (const QString& phrase : phrases)
        if (QStringList& known = meanings[withoutArticles(phrase)]; !known.contains(name)) known << name;
    }
    return meanings;
  }();
  return meanings;
}

// All names that a phrase may stand for, or an empty list if it is unknown. What the table has for
// the phrase itself comes first, then what its singular adds. The phrase has to be in the form of
// the keys: lower case, single spaces, and no article after the first word. It isn't brought into
// that form here.
QStringList meaningsOf(const QString& phrase) {
  const QHash<QString, QStringList>& known = meanings();
  // A copy, so names can be added below without changing the shared table. value() returns an
  // empty list for an unknown phrase and, unlike the operator that built the table, adds no key.
  QStringList many = known.value(phrase);
  // A known phrase is done here unless it ends in "s": then its singular may have more to add, so
  // the search goes on with what was found so far.
  if (!many.isEmpty() && !phrase.endsWith(u's')) return many;
  // Only the first word is looked at for "-ing", because in phrases such as "taking out" the verb
  // stands there. Without a space the position is -1, and left() then returns the whole phrase.
  const qsizetype space = phrase.indexOf(u' ');
  // The rest keeps its leading space, so that it can be put behind another verb as it is: "take"
  // and " out" make "take out". sliced() needs a valid position, hence the case for a single word.
  const QString first = phrase.left(space), others = space < 0 ? QString() : phrase.sliced(space);
  // Three ways to get back to the verb are tried in turn, and the first one in the table wins.
  // "cutting" gives "cutt", "cutte" and then "cut", where the doubled letter goes as well;
  // "removing" gives "remov" and then "remove". A hit returns the meanings of that verb alone, and
  // the plural isn't tried any more.
  if (first.endsWith(u"ing"))  // "removing", "taking out", "cutting"
    for (const QString& verb : {first.chopped(3), first.chopped(3) + u'e', first.chopped(4)})
      if (const auto found = known.find(verb + others); found != known.end()) return *found;
  // Not every "s" at the end makes a plural. Without the test for "ss", "hiss" would be cut to
  // "his" and mean "him" besides "noise". Without isLimiting(), "that's" would lose its "'s" and
  // take on the meanings of "that", such as "it".
  if (!phrase.endsWith(u's') || phrase.endsWith(u"ss") || isLimiting(phrase)) return many;
  // "Ums", "um's", "says". Some have a word of their own for many: "gaps" are "pauses".
  for (QString one : known.value(phrase.chopped(phrase.endsWith(u"'s") ? 2 : 1))) {
    // Prefers the name for many where there is one. The table has a name "pauses", and each name
    // is a phrase of itself, so "pause" becomes "pauses" here. It isn't enough that the plural is
    // known: "words" is a phrase of the entry "word" but no name, so "word" stays as it is. "gaps"
    // thus ends up as "pauses" and "newpause", because only the first of the two names of "gap"
    // has a plural.
    if (known.value(one + u's').contains(one + u's')) one += u's';
    // "pause" alone may mean "pause", "newpause" or "stopplaying". With the last one left out,
    // "pauses" comes to "pauses" and "newpause", and nobody stops the player by speaking of them.
    const bool isOrder = one == u"stopplaying";  // "Pause", but not "the pauses"
    // Names that the phrase already has aren't repeated. "lines" is known as "transcript" and
    // "sentences"; its singular leads to "sentence", which has just become "sentences" and is
    // there already. kCourtesy isn't passed on from a singular either.
    if (one != kCourtesy && !isOrder && !many.contains(one)) many << one;
  }
  return many;
}

// Takes a single lower-case word; a phrase of several words is in no case one of them.
// meaningsOf() depends on this list, too: a word ending in "s" that is added to kLimits no longer
// gets the meanings of its singular.
bool isLimiting(const QString& word) {
  // Split at the first call and kept, as this may be asked for word after word. The sets in the
  // functions below are kept in the same way.
  static const QSet<QString> words = wordsIn(kLimits);
  return words.contains(word);
}

// Whether an unquoted text stops before this word. That holds for all words of kLimits and those
// of kTelling besides: "except" ends a text and limits, while "keep" only ends it. A new word that
// limits belongs in kLimits alone, and one that doesn't in kTelling, or isLimiting() would answer
// wrongly for it.
bool endsText(const QString& word) {
  static const QSet<QString> words = wordsIn(kTelling);
  return words.contains(word) || isLimiting(word);
}

// Asks kSmall alone, so the answer says nothing about the other two lists: "but" is small and
// limits, "cut" is neither. As there, the word has to be in lower case, and "'s" counts as a word
// of its own.
bool isSmall(const QString& word) {
  static const QSet<QString> words = wordsIn(kSmall);
  return words.contains(word);
}
