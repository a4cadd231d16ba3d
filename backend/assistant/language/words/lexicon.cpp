#include "backend/assistant/language/words/lexicon.h"

#include <QHash>
#include <algorithm>
#include <map>
#include <stdexcept>

#include "backend/assistant/language/words/recent.h"

namespace {

// A line for each meaning, with its phrases; it goes on where the next line begins with blanks.
constexpr char kMeanings[] = R"(

# Words that a request can do without.
filling: in fact, as a matter of fact,
  on/in/from/along/off the timeline,
  as far/low/high/much/hard as you can,
  awkwardly, strangely, oddly, weirdly, annoyingly, uncomfortably, by accident/mistake,
  in the highs/lows/mids/treble/bass, in the high/low/top/bottom end, in the high/low frequencies,
  has become, has got now,
  fit/suitable/suited for,
  bit of a, bit of, whatsoever, overlong, overly long, lengthy, drawn out, oversized, marathon,
  massive, enormous, huge, giant, gigantic, immense, prolonged, extended, interminable, unending,
  unnaturally/ridiculously/insanely/painfully/terribly long/big/large,
  really/very/way/too/pretty/quite/rather/extremely long/large, eternal, coming in/through from, comes
  in/through from, a/the finished/final/proper/professional/serious
  programme/program/episode/podcast/show/recording/interview, off/from the/this/my/our
  reel/programme/program/record/broadcast/production, out of
  the/this/my/our tape/reel/show/programme/program/record/broadcast/production, for social media, for the
  socials, for socials, for shorts/reels, for the trailer, for the/our/my website/newsletter/homepage, for
  now, for the moment, for the time being, to flow, flow, flowing, flows,
  bleeding/leaking/seeping/drifting/spilling/creeping/blowing in/through,
  bleeds/leaks/seeps/drifts/spills/blows in/through, like everyone/everybody else's, as a/an/the/our cold
  open/opener/blooper/outtake, integrated, under/beneath/underneath the/our/my
  voices/voice/speech/talking/conversation/dialogue, between answers/questions/lines/turns, for
  my/our/his/her old ears, a bit of a, a little bit of a, underneath, for the whole/entire
  recording/episode/podcast/interview, in my/our/the ear, on the radio/web/air/internet, every/each single,
  each and every, for/to my/our/his/her taste/liking/ears, if you find/hear/see/spot/notice any, if
  there's/theres any, if any are/is left, if there are/is any left, in case there are/is any, if any exist,
  in my ears/headphones, the voice of, voice of, the sound of, when i upload/export/publish it, when it is
  uploaded/exported/published, by itself, by themselves, in the mix, already, yet, of/in/for
  this/the/my/our programme/program/broadcast, actual, exact, precise, precisely, for the/my
  phone/computer/car/laptop/tablet, for phone/computer, in background, for our/my/the
  instagram/insta/linkedin/facebook/twitter/tiktok, for instagram/insta/linkedin/facebook/twitter/tiktok,
  for a/an instagram/insta/linkedin/facebook/twitter/tiktok clip/post/reel/story/video, mr, mrs, ms, like
  from, from outside, kindly, once more, one more time, the episode/recording/podcast/transcript/audio/show
  of, instances of, occurrences of, all instances of, all occurrences of, every instance of, every
  occurrence of, as far/low/high/well as possible, as far as it goes, like other/all podcasts/shows, like
  all other podcasts/shows, like everyone else, like everybody else, must, shall, ought to, has to, have to,
  in minutes/seconds/hours, gives, exists, i'd like, i'd love, i want, i need, all these, all this, about
  all these, about, than now, than it is, than it is now, than before, than they are, than they are now,
  total, computer, assistant, software, program, app, for everybody/everyone, as a whole, at the same time,
  with you, by you, where/whenever/when
  people/someone/somebody/anybody/anyone/everybody/we/i, every time people/someone/somebody/anybody/we/i,
  places where people/someone/somebody/we/i, the places where people/someone/somebody/we/i, at all, in this
  at all, any more, anymore, any longer, in here at all, in it at all, take care of, do its
  work/job/magic/thing, work on, handle, deal with, sort out, see to, look after, moments, moment, between
  us, having, a touch, a tad, a hair, a notch, a smidge, a smidgen, a fraction, a wee bit, a tiny bit, a
  little bit, a little more, a bit more than now, at the moment, at present, at this point, at this moment,
  these days, as of now, between the two of us, between people, between speakers,
  between phrases, irksome, infuriating, maddening, dreadful, dreaded, ghastly,
  hideous, lousy, crappy, crap, shitty, rubbish, goddamn, freaking, fricking, frigging, effing, fucking,
  friggin, freakin, god awful, cringy, cringey, cringeworthy, grating, jarring, gross, disgusting, yucky,
  icky, weird, strange, odd, funny, random, meaningless, worthless, dumb, idiotic, tedious, boring, ugly
  sounding, amateurish, unbearable, intolerable, incessant, relentless, repetitive, habitual, unfortunate,
  regrettable, dull, dreary, frequent, never ending, neverending, countless, abundant, plentiful, remaining,
  leftover, lingering, existing, audible, noticeable, apparent, disruptive, intrusive, irritable, vexing,
  troublesome, bothering, ruining, pathetic, laughable, off/over/through/inside/within/out
  the/this/my/our/your tape/track/file/recording/episode/podcast/interview/audio/conversation/show,
  from/in/on my/our/this/the tape, survive, survives, survived, over the whole/entire
  episode/recording/podcast/show/interview/thing/file, over the thing, unhelpful, undesirable, undesired,
  unsightly, inelegant, for podcasts, for a podcast, for streaming, for radio, for the radio, in/from the
  background/back, in/from this, the, a, an, of, to, in, at, for, with, from, my, our, your, any, all,
  every, each, just, really, very, now, there, is, are, was, were, be, been, being, has, have, had, do,
  does, did, me, us, i, we, you, so, and, also, then, or, out, again, right, quickly, quick, will, would,
  should, can, could, want, need, like, it, that, them, those, these, make, get, let, a bit, a little,
  slightly, a lot, much, please, into, as, its, it's, i'm, we're, own, its own, both, same, the same,
  currently, audio, here's, there's, that's, which, actually, new, another, fresh, blank, together, somehow,
  altogether, completely, entirely, anywhere, between words, between sentences, onto, away, in total,
  personally, from/in/throughout/across the whole/entire
  recording/episode/podcast, different, for you, left, various, stuff, thing, things, silly, annoying,
  horrible, awful, terrible, nasty, ugly, little, tiny, small, stupid, damned, bloody, unwanted, unneeded,
  unnecessary, needless, superfluous, accidental, accidentally, extra, excess, excessive, constant,
  constantly, endless, entire, whole, whole lot, kind of, sort of, super, totally, basically, simply,
  properly, nicely, neatly, cleanly, fully, automatic, automatically, auto, myself, ourselves, yourself,
  everybody's, everyone's, ever, across, through, here and there, from start to finish, all the way through,
  from beginning to end, guys, mate, buddy, folks, ton, tons, loads, bunch, numerous, many, present,
  obvious, obviously, definitely, certainly, ideally, hopefully, basically all, overall, generally, in
  general, as much as possible, as best as you can, as well as you can, wherever possible, where possible,
  if needed, if necessary, if there are any, if any, way, pretty, quite, rather, mildly, somewhat, good,
  nice, bad, proper, big, short, brief, run, perform, execute, carry out, out of this, of this, out of this
  one, out of here, of it, out of it, launch, needs, need to, that is, that
  are, which are, which is, pass, to disappear, out there, kind, type, all sorts of, all kinds of, any kind
  of, any sort of, on there, on here, up in, individual, overly, excessively, in here, still, some, some of
  that, some of those, those other, pesky, irritating, distracting, disturbing, bothersome, tiresome,
  awkward, pointless, useless, redundant, lazy, unattractive, embarrassing, sloppy, messy, ridiculous,
  crazy, wretched, blasted, darn, darned, flipping, lovely, dear, poor, unpleasant, obnoxious,
  unprofessional, childish, nervous, unnecessary little, conversation's, recording's, episode's, podcast's,
  from now on, from here on, on, in between, in there, that i make, that we make, i make, we make, that i
  say, that we say, that you can find, you can find, that you find, you find, that you hear, you hear, you
  come across, that there are, in existence, present in it, from/in/of/throughout/across/for the/this/my/our
  thing/show/one/interview/conversation/talk/pod/clip/piece/file/session/dialogue/chat/discussion/track,
  from/in/throughout/across this/the/my whole/entire show/interview/conversation/thing/talk/file/track,
  behind the/our/my voices/voice/speech/talking/conversation/dialogue/speakers/words, behind
  us/them/me/everything/everyone/everybody, behind it all, under everything/everyone, beneath everything,
  beneath it all, under it all, below the/our/my voices/voice/speech/talking/speakers, before/after
  the/our/my/their/his/her sentences/words/answers/questions/lines, in/of/for the/this/my/our
  recording/episode/transcript/podcast/audio/text, from/throughout/across this/my/our
  recording/episode/transcript/podcast/audio/text, current, number, final cut, in/from the final
  cut/version/edit/mix/result, from/throughout/across the
  recording/episode/transcript/podcast/audio/sound, out of the
  recording/episode/transcript/podcast/interview/conversation/audio/sound, from the whole
  transcript, alone, why, how come, between
  our/the/my/their/his/her answers/questions/turns/lines/parts/sentences/words/bits
courtesy: you have my permission to, ps, fyi, accept my/our thanks/apologies/compliments, keep at it, keep up
  the good/great work,
  i'd/we'd be obliged, i/we should/would be obliged,
  my ears,
  keep it short/simple/real/brief,
  on balance,
  i/we only/just wanted, all i/we wanted is/was,
  i'm/we're in a rush/hurry, i'm not sure how to say/put/explain it/this/that, i don't know how to say/put/explain it/this/that,
  not sure how to say/put/explain it/this/that, doesn't matter, no big deal, no biggie, surely, ouch, ow,
  yikes, whoa, phew, oof, ouch my ears, my poor ears,
  we're/i'm on air, on air at/in noon/one/two/three/four/five/six/seven/eight/nine/ten/eleven/twelve,
  this/that/here is the end, that's the end, this is where it ends, here it ends,
  can/could/would you do two/three/some/several things for me/us, do two/three/some/several things for me/us,
  can/could/would you do a few/couple things for me/us, can/could/would you do me/us a favour/favor, no more
  than necessary/needed but,
  first time doing/using/trying this/it/that, my/our first time, my/our first time here, this/it is my/our
  first time, it's my/our first time, first podcast/episode ever, on reflection, thinking about it,
  come/coming to think of it, having thought about it,
  swap/change/rearrange/reorder/shuffle/switch/order
  it/this/things/everything so,
  swap/change/rearrange/reorder/shuffle/switch/order it/this/things/everything so that,
  move/swap/switch/shuffle it/things around so, move/swap/switch/shuffle it/things around so that,
  to be honest/fair/frank, frankly, for legal/copyright/technical/security/privacy/personal/time
  reasons, because of the copyright/law/lawyers, what was i gonna say, what was i going to say, what did i
  want to say, oh yeah, by the way, if/when you have/get a minute/moment/second/sec/chance, let me
  think/see, let's see, if you ask me, i wonder if/whether you might/could/can/would, it would/it'd make my
  day if, where was i, what was i saying, my english is/isn't
  good/perfect/great/bad/poor, my english is not good/perfect/great/so/very good, my english not
  good/perfect, sorry for/about my english, excuse my english,
  i'd, i would, i'd also like you to, i would also like you to, i'd also like to, i would also like to, i also
  want/need/would like you to, secondly, thirdly, let's start with, let's begin with,
  start with the boring stuff, the boring stuff,
  before we/i go on/start/begin/continue/leave/forget, two/three things, i/we want/need/have two/three
  things, k, mind if we/i, go on and, so listen, as i/we said, as i/we told you, as i/we
  mentioned/wrote/asked, as mentioned/said, if it's/that's not too much to ask, if it isn't too much to ask,
  sorry to bother/disturb you, sorry to bother/disturb you again, what i/we need/want is, what i/we need/want
  is to, long/busy/hard/rough/crazy day/week/night, long/busy/hard/rough/crazy day today, new here, i'm new
  here, haha, haha nice, hehe, like/as yesterday/always/usual, second/third/next/other/another
  thing/question/request, you're great/awesome/amazing/brilliant/wonderful, you are
  great/awesome/amazing/brilliant/wonderful, you're the best, you are the best, you're a genius/star/angel, to
  whom it may concern, dear sir/madam, i love this/the app/tool/program/software, can/could
  someone/somebody/anybody, would/do you mind if we/i, would/is it be/it ok/okay/fine if we/i/you, can/could
  one, once again, what have i done, i was wondering whether/if it might/would/could be possible to, whether
  it might/would/could be possible to, shh, sh, ssh, shhh, psst, shush, i need that, we need that, lets,
  can/could/may we/i have, forget what i said, forget what i just said, nevermind, forgive me, pardon me,
  finished, all done, i'm/we're done/finished, i'm/we're all done, i think i'm/we're done/finished, i think
  that's it, correction, one correction, small correction, bye, bye bye, goodbye, good bye, good night, see
  you, see you tomorrow/later/soon/again, see you next time/week, talk to you later, cheerio, ciao, so long,
  just testing, only testing, testing testing, this is a test, that's all, that's all for today/now, that's it
  for today/now, that will be all, go/run/work through my/this/our
  interview/conversation/talk/file/track/audio/transcript/podcast and, go/run/work through the
  interview/conversation/talk/file/track/audio/transcript and, quick/small favour/favor, if/only if
  you have/find the/some time, if it's/it is not too much trouble/work, if it isn't too much trouble/work,
  unless it's too much trouble/work, fuck, shit, bugger, crap, bloody hell, sure, do me a favour/favor,
  next/last/first/second step, step one/two/three, find/locate/detect/identify and,
  find/search/locate/detect/identify them and, i/we would be glad/grateful/happy/thankful/pleased if, i'd/we'd
  be glad/grateful/happy/thankful/pleased if, i/we would be glad/grateful/happy/thankful/pleased if you
  could/would, i'd/we'd be glad/grateful/happy/thankful/pleased if you could/would, i would like to have, i
  require, i wish to, i should like to, i should like, would it be possible to have, is it possible to have,
  please ensure that, ensure that, please make sure that, may i know, may i ask, what's up, what's up jorvie,
  i find that, i find, so, basically, honestly, simply, go/run/work through/over the whole/entire
  thing/episode/recording/show/podcast and, go through all of it and, go/run/work through/over the
  thing/show/podcast and, um/uh/er/erm can/could/would/will you, um/uh/er/erm so, um/uh/er/erm please,
  can/could/would you like, make it so that, make it so, make it that, see to it that, i want that, i would
  like that, i'd like that, i wish that, first off, for a start, for one, morning, evening, is there a/any
  chance/way/possibility you/we/i could/can, is there a/any chance/way/possibility that you/we/i could/can, is
  there a/any chance/way/possibility to, is it possible that you/we, would it be
  possible that you, any way to, any way you can/could,
  could it be that, it'd be cool if, it would be cool if, it'd be cool to, it would be cool to, it'd be
  helpful if you could, is it okay if you, what i would like is to, i'd want to, i'd want you to, i'd want, my
  wish is to, my wish, i'd ask you to, i have one wish, i have a request, i'd/i prefer, i would prefer, i'd
  rather have, i would rather have, i'd go for, i'd like to have, i want to have, i'd love to have, nah, nope,
  nah nah, now that i think of it, now that i think about it, hold on a sec/second/minute/moment, wait a
  sec/second/minute/moment, hey/hi/hello there, one sec, just a sec/second/moment, of course, yo, dude, man,
  i'm pretty/quite/very/fairly/rather sure, i'm pretty/quite/very/fairly/rather sure that, i am
  pretty/quite/very/fairly sure, i'm certain, i'm convinced, i bet, can/could/would u,
  bro, sir, boss, chief, pal, btw, ugh, argh, gosh, jeez, gee, wow, aha, lol, omg, good morning, good evening,
  check/look/listen/search and, have a look and, if it/that won't/doesn't/wouldn't/don't
  sound/get/be/feel/become/turn choppy/weird/strange/bad/odd/unnatural/wrong/broken/robotic/jumpy/abrupt,
  as a courtesy/favour/favor, as a small favour/favor, as a courtesy please,
  good afternoon, good day, greetings, hiya, howdy, oi, ahoy, excuse me, pardon, now then, so then, quick one,
  woah, blimey, good grief, good lord, my goodness, goodness me, holy moly,
  good heavens, crikey, eek,
  quick question, one small thing, one quick thing, tiny
  thing, a small request, a quick request, please to, please be so kind to, kindly please, be so nice and, be
  nice and, be a star and, be an angel and, i ask you to, i am asking you to, i'm asking you to, i beg you to,
  you may, you could, you must, you have to, you need to, i would ask you to, i wish you to, i wish that you,
  we wish to, i would need you to, i would need to, it is necessary to, it's necessary to, it is needed to, it
  would be helpful to, it'd help to, it would help to, it would help if you could, it'd help if you could,
  perhaps you could, perhaps you can, maybe you could, maybe you can, maybe we could, maybe we can, perhaps we
  could, perhaps we should, maybe we should, would you be able to, will you be able to, would you be so kind
  as to, would you be so kind to, could you be so kind and, can you be so kind and, could you maybe, could you
  perhaps, can you maybe, could you possibly, could you just, can you just, can you go ahead and, could you go
  ahead and, can you help me, could you help me, can you help me to, could you help me to, help us, let me
  have, i'd quite like to, i'd quite like you to, i'd quite like, i would
  really like to, i'd really like to, i'd really like you to, i really want to, i really want you to, i really
  need to, i really need you to, i just want to, i just want you to, i just need to, i just need you to, i
  simply want to, now i want to, now i want you to, now i'd like to, then i'd like you to, then i want you to,
  i decided to, i've decided to, we decided to, the plan is to, the idea is to, all you have to do is, all you
  need to do is, what you should do is, what you need to do is, i'd suggest to, i suggest to, i suggest we, i
  propose to, i propose we, i think it's best to, i think it would be best to, it'd be best to, it would be
  best to, it's best to, better to, never mind, forget it, forget about it, please, pls, can you,
  could you, would you, will you, can we, could we, can i, could i, i want you to, i want to, i want, i'd like
  you to, i'd like to, i'd like, i would like you to, i would like to, i would like, i need you to, i need to,
  let's, let us, go ahead and, ok, okay, hey, hi, hello, jorvie, thanks, thank you, thanks a lot, for me,
  kindly, well, would you mind, actually, maybe, if possible, if you can, next, after that, finally, first of
  all, hmm, alright, great, cool, right away, quickly, could you please, you can, we should, you should, i
  think you should, i think we should, i think, try to, help me, help me to, plus, again, yes, yeah, yep,
  whoops, oops, oh, ah no, oh no, uh oh, damn, sorry, my bad, hmm okay, ok so, right, right then, alright
  then, all right, dear jorvie, hey jorvie, hi jorvie, jorvie please, i'd love it if you could, i'd love you
  to, i'd love to, i would love to, i'd love, i'd appreciate it if you could, it would be great if you could,
  it would be nice if you could, it'd be great if you could, it'd be nice if you could, would be great if you
  could, would be nice to, it would be nice to, it'd be nice to, it would be great to, i was hoping you could,
  i was hoping to, i was wondering if you could, is it possible
  to, is it possible for you to, would it be possible to, are you able to, do you mind,
  could i get you to, can i get you to, can i ask you to, may i ask you to, i'm going to need you to, i'll
  need you to, i'd need you to, i want us to, let me, let me just, do me a favour and, do me a favor and, be
  so kind and, be a dear and, be so good as to, feel free to, make sure to, make sure you, make sure that you,
  don't forget to, do not forget to, remember to, please do, please can you, please could you, pretty please,
  why don't you, why don't we, why not, how about we, how about, what about, shall we, should be possible, my
  request is to, your job is to, your task is to, time to, it's time to, it is time to, i'd rather you, i'd
  prefer to, i'd prefer you to, we want to, we'd like to, we'd like you to, we'd like, we need to, we need you
  to, we have to, i have to, i've got to, i gotta, we gotta, gotta, wanna, i wanna, gonna, in the end, at the
  end of the day, on second thought, on second thoughts, this time, once more, one more time, one more thing,
  last thing, lastly, firstly, to begin with, to start with, for starters,
  before anything else, start by, begin by, finish by, followed by, as a last step, as a first step, as a next
  step, when you're done, when that's done, once that's done, once done, when done, after this, afterwards,
  after which, and so, if you can please, would you please, will you please,
  somebody please, someone please, anyone, i'd love it if, i would love it if, it would be great if, it'd be
  great if, it would be nice if, it'd be nice if, i'd prefer it if, i'd appreciate it if, it
  would be good if, it'd be good if, would be great if, would be nice if, i wish, if you could, if you would,
  first thing, let's start by, let's begin by, i think it's
  time to, be sure to, what i'd like is to, all i want is to, all i need is to, i'd say, so
  please, and please, then please, now please, go through the episode and, go through the recording and, go
  through it and, go through everything and, do a pass and, do a quick pass and, do a pass, do a quick pass,
  go over it and, go over the episode and, go in and, go back and, the first thing i'd like is, the first
  thing i want is, the next thing i'd like is, the next thing is to, i need, any chance you
  can, any chance you could, any chance to, typo,
  a typo, there's a typo, spelling mistake, ups, do the needful and, kindly do the needful and, please do the
  needful and
caution: don't make/let it/them/him/her/us/me/everyone/everybody sound/look/feel/seem, don't turn
  it/them/him/her/us into, not so much/far/hard/strongly/aggressively that, not so many that, not to the point
  where/that,
  without overdoing it, don't overdo it/that/things, do not overdo it/that/things, don't go too far, do not go
  too far, don't go overboard, do not go overboard, without going overboard, without exaggerating, without
  making it/everything sound/feel/seem, without letting it sound/feel/seem, without it
  sounding/feeling/seeming, it/they/he/she/everything should/must still sound/feel/seem,
  don't make/let everything sound, do not make/let it/them/us/him/her/me/everything
  sound, without sounding robotic/artificial/unnatural/fake/strange/weird/dead/processed/like, keep
  it/them/us natural, but keep it/them/us natural, keep it/them/us sounding natural,
  it/they/he/she/everything shouldn't/mustn't sound/feel/seem, it/they/he/she/everything should/must not
  sound/feel/seem, i/we don't want it to sound/feel/seem
closing: without the others/rest, without anyone/anybody else,
  until/till there's/theres none/nothing left, until/till there is none/nothing left,
  until/till there's/theres no more left, until/till none/nothing is left, until/till it's/they're gone,
  until/till it's/they're all gone, until/till it is/they are gone,
  would/can/could you show me,
  want it breathless/tight/snappy/punchy, if i/we may, if you will, if you please,
  every bit of it, every last bit/one, every last bit/one of it/them, for good,
  permanently, for good i mean, just/only the name/phrase/expression/words, not just/only while/when i/we
  listen/edit/check, not just/only for me/us, not just/only in the player, but it/they/he/she/everything
  should/must still sound/feel/seem,
  from my/our side/end, from where i sit,
  but it/they/he/she/everything should/must still sound/feel/seem
  natural/fine/good/ok/okay/right/normal/alright,
  we're/i'm/they're not using it/that, we/i/they won't use/need it/that, we/i/they don't
  use it/that, we/i/they don't use it/that anymore, but human, but still human, but
  keep/make/leave it human, but keep it sounding human, but it should sound/feel/stay human,
  without recording it/that/them/him/her/me/us again, without recording again/anything,
  without a new recording/take, without another recording/take, just/only that/the one word,
  just/only that/the word, is there a cure/remedy/fix/solution/trick,
  is there a cure/remedy/fix/solution for it/that/this, can that/it be
  fixed/cured/helped/repaired, nothing/nowhere else/more, but/and nothing/nowhere else/more,
  change/touch/do/edit/cut/delete/remove/alter nothing else/more, only/just that, no/not more than that,
  leave it at that, close the gap/hole, not
  shorter/longer/louder/quieter/slower/faster/more/less/higher/lower,
  you mixed/switched/swapped/confused them/it/that, you mixed/switched/swapped/confused
  them/it/that up, you got it/that/them wrong, only/just these/those two/three/four/five/six words, in
  reality, in truth, if you'd/you be so kind, if you would be so kind, be so kind, only/just these/those
  words,
  there's/theres a good lad/girl/boy/chap/man/dear, the usual,
  do you think, would you say,
  sorry for the trouble/hassle/bother/mess/confusion, for listening, just start right/directly/straight
  after that/it/this, and start right/directly/straight after that/it/this, start right/directly/straight
  after that/it/this, just start after that/it/this, that would save my day/life, that'd save my day/life, for
  the last time, no matter who/where/what/when, to be safe, to be on the safe side, just in case, and hurry,
  hurry, hurry up, like last
  week/month/year, if that's/it's ok/okay/fine/alright/possible with/for you, or is that too much to ask,
  but natural/naturally, but still natural, but like natural, but keep/make it natural, but keep it sounding
  natural, but not robotic, but like natural not robotic, natural not robotic, but it should sound/feel/stay
  natural, but not too tight, but it has to sound natural, like the actual/real/finished/final
  file/recording/thing, compared to the others/rest, whoever that/he/she is, compared to the others/rest/other
  one, if that/it/this
  is/would/were ok/okay/alright/fine/possible/doable, if that/it/this would be ok/okay/alright/fine/possible,
  is there something/anything you/we can do, is there something/anything you/we can do about
  it/that/this/them, anything you/we can do, anything you/we can do about it/that/this/them, like/as with the
  others, like the others/rest, same as the others/rest, no host/guest/hosts/guests, so/how/very/really
  silly/embarrassing/annoying/boring/stupid/awkward/funny, and close the gap/hole, and close it up, and close
  up the gap, nobody else, no one else, and nobody else, and no one else, cheers, as a
  hook/teaser/opener/joke/surprise, as a sort/kind of hook/teaser/opener, as the hook/opener/opening, not the
  sentence/line/rest, not the whole/entire sentence/line/thing, see you, thanks and bye, omg, is how
  we/they/people/you call/say/write/spell it, that's how we/they/people/you call/say/write/spell it, and done,
  they're the same, for
  heaven's/god's/christ's/goodness'/pete's sake, for heavens/gods/petes/fucks sake,
  and only/just those/these/them/that, and only/just those/these ones, only/just those/these ones, and not a
  thing/word more, no more no less,
  but/and no other filler/fillers/word/words, no other filler/fillers/word/words, and/but no more than that,
  change only/just what i hear, change only/just what i hear and not the file/recording/episode, only/just
  change what i hear, only/just change what i hear and not the file/recording/episode, only/just while i
  work/check/proofread/listen/edit, only/just while i check/proofread/edit it/this, only/just while i'm
  checking/proofreading/listening/working/editing, only/just while i'm checking/proofreading/editing it/this,
  the balance is good as it is, for the podcast feed, for my/the/our feed, the balance is good/fine/ok/okay,
  the rest is good/fine/ok/okay, or thereabouts, or there abouts, give or take, if that isn't too much
  work/trouble/bother, if that's not too much work/trouble/bother,
  and i'm done, and we're done, good night, goodnight, bye, but only this/that one, only this/that one, but
  just this/that one, just this/that one, but just the word, but touch
  nothing else, not the other/others, but not the other, not the other one/ones,
  but not the other one/ones, that's all, that's all for today/now, that's it for today/now, that will be all,
  that'll be all, but not too much/short/long/loud/quiet/strong/soft/fast/slow/many, not too much, tho,
  though, already, and you're my hero, while you're at it, while you are at it, while we're at it, you're my
  hero, and i'm happy, and i'll be happy, like/as last time, like/as before, like/as always, this time, for
  real, by the way, btw, for now, for the time being, as discussed, as agreed, as usual, no rush, whenever
  you're ready, at most, at the most, tops, maximum, than she/he is, than they/we are, than it was, than now,
  than it is, than it is now, than before, than they are now, than he is now, than she is now,
  lol, haha, yo, dude, man, bro, sir, boss, chief, pal, folks, my friend, my dear, dear, you know, you see, or
  so, or something, or whatever, or something like that, and so on, et cetera, etc, and all that, and such,
  and stuff, and things like that, sorry, oops, whoops, will you, won't you, can't you, couldn't you, wouldn't
  you, at the moment, at present, if that's ok, if that's okay, if that's alright, if that's
  possible, if that's fine, if it's ok, if it's okay, if it's possible, if it's not too
  much trouble, if that works, if it works, if you like, if you're able to, if you are able to, when you can,
  when you get a chance, when you have a moment, when you have time, whenever you can, as soon as possible, as
  soon as you can, if at all possible, many thanks, thank you kindly, thank you in advance, thanks in advance,
  thanks a bunch, thanks a million, thanks mate, thanks man, thanks dude, thanks again, that would be great,
  that'd be great, that would be nice, that'd be nice, that would be lovely, that'd be lovely, that would be
  perfect, that would be awesome, that'd be awesome, that would be good, that'd be good, would be nice, would
  be great, would be lovely, would be good, i think, i guess, i suppose, i believe, i'd say, please, pls,
  thanks, thank you, thanks a lot, for me, now, right away, if possible, if you can, immediately, straight
  away, ok, okay, jorvie, too, as well, quickly, then, also, for us, would you, could you, can you,
  right now, kindly, altogether, at once, asap, in one go, mate, buddy, instead, anyway, after all, at last,
  somehow, if you don't mind, if you would, if you could, ta, cheers mate, thx, thanks so much, thank you so
  much, thank you very much, much appreciated, appreciate it, good man, for me please, real quick, all right,
  alright, if possible please, and that's it, that's it, right, yeah, ya,
  and that's the end of it, that's the end of it, for once, for the first
  time, so far, more than once, at least once, when you're done, when it's done, when you are done, when
  you're finished, when that's done, not the one before, not the one after,
  but not the one before/after, but not the others/rest, but
  keep the rest, but leave the rest, but leave the rest alone, and leave the rest alone,
  voices only, speech only, just talking, only talking, just us talking, just speech, only speech, just the
  speech, only the speech, speaking only, only us talking,
  at all, none at all, not a single one, full stop, period, end of story,
  but keep the rest of it, and keep the rest, but the rest can stay, but leave the rest of it, to
  something normal/reasonable/sensible, down to something normal/reasonable/sensible, to a
  normal/reasonable/sensible length, down to a normal/reasonable/sensible length, nothing else needs/has to
  go/change, for privacy, for data protection, for safety, for
  privacy/personal/security/safety/private/copyright reasons, for reasons of privacy/safety, brand safe, brand
  safe please, that'll/that will/it'll/it will have to do/suffice/be enough, that'll/that will/it'll do
opening: i should like to know,
  i can't remember/recall, i cannot remember/recall, i don't remember/recall, i do not remember/recall, i
  forget,
  it would interest me/us, it interests me/us, i'm/we're curious, i am curious, i'd be curious, i'd be
  interested to know, i am interested to know,
  do you know, do you happen to know, do you remember, any idea, i was wondering, i'm wondering, i am
  wondering, i wonder, we were wondering, i'd like to know, i would like to know, i want to know, i need to
  know, we need to know, could you tell me, can you tell me, could you please tell me, can you please tell me,
  could you tell me please, can you tell me please, tell me please, please tell me, please say me, say me, can
  you say me, stupid question, silly question, stupid question but, quick question but, question but, just
  checking, what's up, yo, dude, man, bro, btw, ugh, argh, gosh, wow, quick question, small question, one
  question, a question, question, just curious, just wondering, out of curiosity, excuse me, say, tell me,
  remind me, so, and, or, but, then, also, well, hey, hi, hello, ok, okay, jorvie, hmm, um, please, now, by
  the way, actually, oh, wait, maybe, perhaps, honestly, just, alright, right, yes, yeah, no, whoops, oops, oh
  no, dear jorvie, sorry, uh, er, right then, all right, listen, look, first, second, next, anyway, mate
# Clauses that begin so want to know something, unless they begin like a request.
asking: can/could/may i/we still, can/could one hear/see, can/could/would we get there/under/below,
  can/could/would it get/be
  under/below/shorter, must i, must we, need i, need we, would you ever, is it ok to, is it okay to, would it
  be okay to, should, shall, is, are, was, were, am, isn't, aren't, wasn't, weren't, is it, are there, did,
  didn't, does, doesn't, do people, do any, do i, do we, do you, do they, don't you, don't we, have i, have
  we, have you, have they, have the, has, had, haven't, hasn't, why, how, what, who, whom, whose, where, when,
  which, would, will, could, can, may, might, what if, if i, what about, i wonder, i'm wondering, i was
  wondering, not sure, i'm not sure, do you know, do you think, do you mind telling, tell me if, tell me
  whether, tell me how, tell me why, tell me what, tell me when, tell me where, tell me which, tell me who,
  tell me about, explain, remind me, let me know, would you recommend, would you say, would you suggest, would
  you prefer, can you hear, can you see, could you hear, can you explain, could you explain, can you tell,
  could you tell, can you say if, can you say whether, can you remember, can you recommend, could you
  recommend, can you suggest, could you suggest, what's, who's, how's, where's, any idea, is it worth, is it
  better, any chance, could i have known, can you remind, could you remind, is the, are the, how much, how
  many, any way to know
requesting: can/could that/the sentence/line/part/bit/passage/section/word/words/phrase/question/answer/pause/gap,
  can/could his/her/their,
  can/could that/this/it run, can/could that be/go/play/sound,
  is it possible that, would it be possible that, is there a/any way that,
  can/could someone/somebody/anybody, mind if we/i, can/could one, can/could
  it/they/he/she/everything/everybody/everyone sound/be/get/talk/have/go/play, can you, could you, would you,
  will you, can we, could we, can i, could i, may i, can i get, can i have, could i get, could i have, may i
  have, would you mind, would you please, could you please, can you please, do you mind, why don't you, why
  don't we, why not, do me a favour and, do me a favor and, how about, is it possible to, is it possible for
  you to, is there a way to, are you able to, would it be possible to, can anyone, shall we, do, do the, do
  it, do that, can the, could the, can my, could my, can our, could our, can all the, could all the, can
  those, could those, can these, could these, can there be, could there be, can every, could every, can all,
  could all, could this part, can this part, can this, could this, any chance you can, any chance you could,
  can/could it/they/he/she/everything/everybody/everyone/we feel/seem/look/become/appear/come,
  any chance of, any chance to, is there any chance you could, is there any chance you can
# Suggestions, which are asked back.
tentative: you might, how about we, how about, what about, why not, why don't we, why not just, we could, we
  might, maybe we could, maybe we should, perhaps we could, perhaps we should, we might want to, we may want
  to, you might want to, you may want to, shall we, should we maybe
doubting: or is it/that/this weird/odd/silly/stupid/wrong/crazy, or is it/that/this a bad idea, or not, maybe,
  perhaps, i'm/we're not sure/certain, i am not sure/certain, not sure/certain, not sure/certain though, not
  sure/certain about/of that/it, i'm not sure/certain about/of that/it, or maybe not
# How clauses begin that only tell something, and what makes a restriction or a wish of them.
telling: what a, what an, makes, gives, helps, works better/best/well,
  every time, each time, whenever, wherever, he's, she's, can't stand, can't bear, i hate, hate,
  nothing, something, in the recording/episode/podcast/audio/show is/are/there/we, wrong, bad, terrible,
  horrible, awful, nice, lots, loads, sounds, feels, looks, seems, both, neither, many, since, due, in my
  opinion, to me, somewhere, sometimes, often, usually, always, too, way, i, we, you, it, it's, he, she, they,
  this, that, that's, there, there's, there are, my, our, the, kids, children, people, someone, somebody,
  everyone, everybody, listeners, i'm, we're, they're, i've, we've, some, most, all, nobody, no one,
  everything, each, someone's, which, those, these, a, an, his, her, their, your, mum, mom, dad, mother,
  father, some people, it'll, there'll, they'll, we'll, i'll, i'd hate, listening to, with all, apparently,
  sadly, unfortunately, somehow, its
binding: ok, alright, all right, acceptable, no problem, not a problem, intentional, on purpose, deliberate,
  keep, keeping, leave, stay, stays, remain, fine, okay, good, great, perfect, only, just, said, told, asked,
  says, wish, hope, think, first, last, rather, else, other, others, apart from, without, unless, keep the,
  keep all, must stay, should stay, has to stay, need to stay, needs to stay, want to keep, wants to keep,
  save, preserve, untouched, alone, in place, subtitles, title, except, instead
# What follows a subject: a state, a wish, what people complain about, and what else may stand behind a noun.
being: turns/turned out to be, proves/proved to be,
  is, are, was, were, am, isn't, aren't, wasn't, weren't, sounds, sound, sounded, seems, seem, seemed,
  looks, look, looked, feels, feel, felt, gets, becomes
wishing: consent, assent,
  want, wants, need, needs, should, shall, must, ought, has to, have to, wish, would like, would love,
  would prefer, would rather, prefer, shouldn't, mustn't, accept, approve, confirm, agree, reject, decline,
  discard, hope
complaining: start, starts, begin, begins, end, ends, have, has, had, got, would, wouldn't, say, says, said,
  keep, keeps, hear, hears, breathe, breathes, pop, pops, talk, talks, speak, speaks, mumble, mumbles,
  stutter, stutters, stumble, stumbles, repeat, repeats, swear, swears, like, likes, hate, hates, stand, bear,
  understand, use, uses, drown, drowns, jump, jumps, vary, varies, last, lasts, take, takes, drag, drags, go,
  goes, go on, goes on, spell, spells, belong, belongs, prefers, trip, trips
finite: pulled out, backed out, bailed out, went bust, went bankrupt, sits, stands, sat, stood, spoke, ran, runs, bought, sold, brought, sent, spent, met, lost, forgot,
  built, taught, drew,
  grew, threw, chose, wore, became, began, blew, burnt, caught, dealt, drank, ate, fell, fought, flew,
  froze, heard, held, hid, hung, knelt, laid, led, lent, lit, meant, rode, sang, shook, struck, swore,
  swung, tore, understood, won, expect, expects, hate, hates, love, insist, pay, wait, waits, laugh, laughs,
  notice, notices, charge, charges, bothers, bother, annoys, tune out, tunes out, adds, contributes,
  distracts, interrupts, serves, confuses, ruins, spoils,
  complain, rang, rings, woke, wakes, slept, sleeps, cried, cries, knocked, knocks, calls, stay,
  slips, slip, shouts, yells, screams, whispers, coughs, sneezes, sings, mumbles, bangs, falls, barks,
  coughed, laughed, yelled, screamed, whispered, startles, startled,
  stays, remain, remains, hasn't, haven't, hadn't, will, won't, can't, cannot, couldn't,
  does, doesn't, did, didn't, do, don't, went, came, comes, made, makes, took, gave, gives, thinks, thought,
  knows, knew, loves, loved, lives, works, worked, hurts, hurt, insists, asked, asks, told, tells, paid, pays,
  moved, complained, complains, slipped, cancelled, canceled, called, broke, left, listens, listened,
  started, ended, wrote, writes, drives, drove, costs, changed, happened, happens, never, always
# Behind them a subject begins no clause of its own.
connecting: where, when, who, that, which, what, whatever, how, why, if, whether, as, than, before, after,
  until, once, while, like, to, of, in, for, with, by, from, at, on, is, are, was, were, say, says, said,
  think, hope, wish, sure, know, see, hear, let, make, help, the, a, so, just, can, could, would, will,
  should, shall, do, did, does, have, has, because, whenever, wherever, every, time, about, between, or, may,
  must, instead, well, yes, no, oh, also
approving: her/his/our/my/their style/way/thing/charm, what/why/how
  people/listeners/fans/they/everybody/everyone love/like/enjoy, how we/i want/like it, the idea, the point, how she/he
  is/talks, ok, okay, alright, all right, acceptable, no problem, not a problem, intentional, on purpose,
  deliberate, keep, keeping, leave, stay, stays, remain, remains, fine, good, great, perfect, apart from,
  without, unless, save, preserve, untouched, alone, in place, except, instead, not enough, nice, lovely,
  beautiful
# "I never asked you to ..." asks for nothing.
never asked: i/we never said/asked/told/suggested/requested/ordered/mentioned, i/we never wanted/meant you, i/we
  never meant for you, i/we didn't say/ask/tell/suggest/request/order, i/we did not
  say/ask/tell/suggest/request/order, i/we didn't want/mean you, i/we didn't mean for you, i/we haven't
  said/asked/told/suggested, i'm/we're not saying/asking/telling/suggesting, i am not
  saying/asking/telling/suggesting, i wasn't saying/asking/telling/suggesting, we weren't
  saying/asking/telling/suggesting, nobody/noone said/asked/told/wanted/suggested, no one
  said/asked/told/wanted/suggested, who told/asked you, who said you, who said that you, i/we don't/can't
  remember/recall saying/asking/telling, at no point did i/we say/ask/tell, it's not
  like/that i/we said/asked/told, it is not like/that i/we said/asked/told, i/we said nothing about, i/we never
  said anything about, i/we didn't say anything about
# "Hypothetically, cut the ad": nobody wants it done.
supposing: hypothetically, theoretically, in theory, for example, for instance, e g, eg, let's say/assume/pretend
  i/we/you
# Somebody else was meant.
misdirected: wrong window/chat/tab/app/conversation, that/this/it wasn't for you, that/this/it wasn't meant for
  you, that/this/it was not for you, that/this/it was not meant for you, meant for someone/somebody else, i'm not
  talking to you, i wasn't talking to you, i am not talking to you, i was not talking to you
# "I wish I could cut the ad, but ...": it can't be.
only dreamt: i/we wish i/we could, i/we would/could love to, i'd/we'd love to, i'd/we'd like
  to, i'd/we'd happily/gladly
# "My boss finds him too loud, but ...": what others say is to be ignored.
dismissing: i'm/we're still thinking/deciding, i'm/we're still thinking about it/that, i/we haven't decided,
  i/we haven't decided yet, i'm/we're not sure yet, i'll/we'll think about it/that, let me think about it/that,
  never mind him/her/them/that/it/this/those/people, nevermind
  him/her/them/that/it/this/those/people, ignore him/her/them/that/it/this,
  forget him/her/them, forget about him/her/them, i/we don't/dont/won't care, i/we couldn't care less, who
  cares, i/we won't, i/we will not, i'm/we're not going to, i'm/we're not gonna, i'm/we're not doing it/that,
  i/we refuse, i/we refused, i/we said no, i/we like/love/prefer it/them/that, i/we don't
  think so, i/we don't see it, i/we don't hear it, i/we decided against it/that, decided against it/that, no way,
  not a chance, no chance, that's/it's nonsense/rubbish/wrong/silly/ridiculous/stupid/bullshit, that/it is
  nonsense/rubbish/wrong/silly/ridiculous/stupid/bullshit, that's/it's not true/right/so, that isn't
  true/right/so, he's/she's/they're wrong/mistaken/crazy/deaf/mad/silly,
  he/she is wrong/mistaken/crazy/deaf/mad, they are wrong/mistaken/crazy/deaf/mad, don't
  listen to him/her/them/that, don't mind him/her/them/that, don't worry about it/that/him/her/them, pay
  no attention, pay him/her/them no attention, let him/her/them talk/complain/moan/say, let's ignore
  him/her/them/that/it, let's not, i'd/we'd rather not, over my/our dead body/bodies, not on my watch, not with me/us, not my problem, he/she/they can live with it,
  he'll/she'll/they'll live, he'll/she'll/they'll get over it, you can ignore that/it/him/her/them, just
  ignore him/her/them/that/it, leave it/that/them/him/her, leave it/that/them/him/her as it/they/he/she is/are, i/we told him/her/them no, i/we told him/her/them it/that
  stays, i/we said it/that stays, he/she/it isn't, he/she/it is not, they aren't, they are not, he/she/it doesn't,
  they don't, he/she/it does not
retracting: i/we disagree, i/we don't agree, i don't think so, i doubt it/that,
  changed my/our/his/her/their mind/minds, change my/our mind, i/we changed my/our mind, i've/we've
  changed my/our mind, decided against, decided not to, rather not, scratch/forget/cancel/strike/scrap that,
  forget/cancel it, forget about it/that, never mind, nevermind, on second thought/thoughts, actually
  don't/not, let's not
reason: so i/we/one/you/people can/could
  lay/place/fade/run/bring/have/fill/dub/record/speak/talk/say/laugh/think/breathe/write/react/clap/settle/digest/remember/note/applaud/enjoy,
  so that i/we/one/you/people can/could
  lay/place/mix/fade/run/bring/have/fill/use/dub/record/speak/talk/say/laugh/think/breathe/write/react/clap/settle/digest/remember/note/applaud/enjoy,
  so the/my/our/a jingle/music/song/gong/sound/effect/laugh/applause/ad/intro/outro/theme,
  people/listeners/they want/need/have/like to, it builds/creates/makes tension/suspense/drama, for the
  laugh/laughs/applause/jingle/gong/effect/drama/tension/suspense, for dramatic effect,
  so the/my/our joke/punchline/gag, so that the/my/our joke/punchline/gag, for the joke/punchline/gag
  to,
  that you/i/we/one/nobody can't/can/cannot understand/hear/follow, that you/i/we/one can
  hardly/barely understand/hear/follow,
  so i/we/one/you/people can/could hear/understand/follow/put/add/insert/play/drop/fit,
  so that i/we/one/you/people
  can/could hear/understand/follow/put/add/insert/play/drop/fit, so there's/there is room/space,
  so the/my/our listeners/audience/visitors/viewers/kids/children/students,
  as per, per my/our/his/her/the/ms/mr/mrs/dr, pursuant to, according to, in line with, in accordance with,
  on behalf of, further to, for the sake of,
  as discussed/agreed/decided/instructed/requested/required/suggested/promised/ordered, cuz, coz, bc, tbh,
  ngl,
  idk, fr, bro, bruh, ffs, so it, so they, so he, so she, so everyone, so everybody, so you, so listeners,
  while i'm/we're on the phone, while i'm/we're on a call, while i'm/we're in a meeting/call, while i/we
  make/take a call, while i/we get a coffee/drink/tea, while i/we cook/eat/drive, while my/the/our
  wife/husband/baby/kids/children/mother/boss sleeps/sleep/is/are, while i'm/we're away/out/busy,
  i/we
  only/just want/need to check/listen/follow/read/hear/understand, i/we want/need to read along/with, i/we
  want/need to follow/understand/check, i/we can't follow/keep/take/understand/read,
  which is/sounds/gets/feels
  annoying/tiring/distracting/irritating/terrible/awful/horrible/bad/ugly/unbearable/disturbing/exhausting/unprofessional/embarrassing/confusing/wrong/weird/strange/silly/stupid/boring,
  which is/sounds/gets/feels so/very/really/quite/pretty/rather
  annoying/tiring/distracting/irritating/terrible/awful/horrible/bad/ugly/disturbing/exhausting/unprofessional/embarrassing/confusing/weird/strange,
  which is a shame/pity/nuisance/pain, which annoys/bothers/disturbs/distracts/irritates
  me/us/everyone/everybody/people/listeners, which drives me/us mad/crazy/nuts, so i/we/one/you/people
  can/could mix/edit/adjust/balance/change/control/use/treat/process,
  seeing as, seeing that, given that, considering, considering that, now that, because, cause, cos, as they
  are, as it is, as they, so that it, so that they, so that we, so that people, so that, so it sounds, so
  it's, so it is, so we, so people, otherwise, to make it, to make them, to make us, to make the, to save
  time, in order to, since it's, since they, since it, since there, to get it, to get rid of the noise, it's
  annoying, it is annoying, they're annoying, they are annoying
agreed: said, told, asked, discussed, agreed, mentioned, wanted, planned, promised, talked, decided,
  requested, suggested, did, do, always
# What a request may begin with: "The next step is to ...", "it's about time we ..."
framing: was/were told/asked to, been told/asked to, said/says/thinks/insists i/we/you have/need/ought to, told me/us i/we/you have/need/ought to,
  said/says/thinks/insists i/we/you should/must, asked me/us, told me/us, been told/asked, i, we, you, i'd,
  i'm, i've, we're, we've, it, it's, that's,
  what, what's, all, the, a, my, our, is, are, be, would, could, should, must, need, needs, want, wants, have,
  has, got, supposed, meant, forgot, remains, left, next, first, second, other, another, more, thing, step,
  task, job, plan, idea, goal, aim, wish, request, point, time, about, high, really, just, also, now, then,
  maybe, perhaps, still, only, somebody, someone, say, suggest, propose, think, guess, so, here, today, me,
  us, to, and
# Whom a recording is for, what a pause is for, what is done with it in the end, and who has no more time.
audience: two/three/some/several colleagues/mates/friends/people/listeners/testers,
  others, other people, somebody else, someone else, pupil, pupils, reviewer, reviewers, tester,
  testers, mates, guest, guests, cohosts, technician, engineer, lawyer, lawyers, legal,
  website, blog, homepage, newsletter, producer, editor, client, clients, customer, customers,
  archive, boss, cohost, teacher, professor, prof, station, school, university, class, course, church, club,
  company, office, listeners, audience, viewers, fans, subscribers, followers, people, folks, friend, friends,
  feed, podcast feed, rss feed, podcast app/apps/platform/platforms, platform, platforms, portal, intranet,
  playlist, festival, exhibition, visitors, patients, members, supporters, patrons, beginners, commuters,
  drivers, grandparents, parents,
  team, colleague, colleagues, students, kids, children, family, wife, husband, partner, mum, mom, dad,
  mother, father, sister, brother, son, daughter, grandma, grandpa, grandmother, grandfather, aunt, uncle,
  neighbour, neighbor, sponsor, sponsors, competition, contest, conference, meeting, presentation, lecture,
  wedding, funeral, birthday, anniversary, museum, library, radio
filling in: jingle, music, song, ad, advert, commercial, trailer, effect, sound effect, applause
deadline: before it's/it is published/released/online/out/broadcast, before it goes live/out/online,
  in a few minutes/hours/days, in one/two/three/four/five/ten/fifteen/twenty/thirty
  minutes/hours/days, in an hour, in a minute,
  i/we need/have/want to mail/email/send/post/submit/deliver it/this/that, need/have/want to
  mail/email/send/post/submit/deliver it/this/that, so i/we can mail/email/send/post/submit/deliver
  it/this/that,
  by/until/before noon/midnight/tonight/tomorrow/today/lunch/then, by/until/before
  monday/tuesday/wednesday/thursday/friday/saturday/sunday, by/until/before this/the
  evening/afternoon/weekend, today, tonight
handing over: send, sends, publish, publishes, upload, uploads, release, releases, export, exports, post,
  posts, share, shares, submit, submits, present, presents, air, airs, broadcast, deliver, delivers, ship,
  ships, hand, give, show, email, mail, see, sees, notice, notices, hear, hears, go live, goes live, go on
  air, goes on air, go to bed, leave, die
leaving: i/we can/could go to bed/sleep/lunch/dinner/work, i/we can/could finally go to
  bed/sleep/lunch/dinner/work, i/we can/could go home, i/we can/could finally go home,
  i/we have/need/got to leave/go/run/rush, i/we must leave/go/run/rush, i've/we've got to
  leave/go/run/rush, i/we gotta leave/go/run/rush, i'm/we're leaving
correction: oh wait, ah wait, oh hang on, oh no wait, no/wait/stop sorry, sorry/wait no, no hang/hold on, hang/hold on no, no no wait, no/sorry/wait i
  mean/meant, no wait a second/sec/minute/moment,
  nah, nah nah, scratch/forget/cancel/strike/scrap that, on second thought/thoughts, no, nope, no wait, wait,
  sorry, i mean, i meant, or rather, actually no, oh no, hang on, hold on, oops, whoops, no no, no no no, hm
  no, hmm no, um no, er no
joint: and afterwards, and after that, and later,
  therefore, hence, thus, consequently, accordingly, for that reason, because of that, oh and/also, and
  oh, when/once that/it is done, oh one more, while you're/we're at it,
  while you are at it, while you're there, on top of that,
  besides that, apart from that, as well as, in addition, additionally, furthermore, lastly, when/once
  that's/it's done, when/once you're done, when/once you've done that, after you've done that, one more thing,
  just tell me, just show me, and, then, and then, also, and also, plus, after that, afterwards, but, so

# Never skipped, and never part of a text without quotation marks.
limit: excluded, excepted, exempted, neither, none of, whichever, don't, do not, not, never, unless, except, without, excluding, besides,
  other than, apart from, if, instead, isn't, shouldn't, won't, wouldn't, can't, cannot, doesn't, didn't, no
  longer, but not, only if, when i, avoid, until i
apart from: except, excluding, besides, apart/aside from, other than
excepting: except, unless, apart from, besides, excluding, other than, aside from, only if, but only, only
  when, only where, not in, not the, leave, keep, until
except: not for, but not for, not with, but not with, that isn't, that's not, that is not, which isn't,
  who isn't, that aren't, not from, not by, not said
  by, that isn't from/by, except, except for, but, apart from, other than, besides, excluding, outside,
  outside of, but not, except the one, except for the one, but not the one, but leave the one, but keep the
  one, not the one, except the pause/silence/gap, but not the pause/silence/gap, but leave the
  pause/silence/gap, but keep the pause/silence/gap, but not at, only not, but leave, but keep

# What to do.
remove: i/we can/could happily/easily/gladly/well do/live without,
  razor, razor out, razor off, razor away, blade out, blade off, splice, splice out, splice off,
  i/we have no further use/need for,
  there's/theres no need for, there is no need for, see the back of, have/has no further use/need for,
  nobody/noone would/will miss, no one would/will miss, you need not keep/leave, you needn't keep/leave, no
  need to keep, there's/theres no need to keep, there is no need to keep, i/we
  can/could/would live/manage/cope without, i/we would do without, we can do without, i/we have no need/use for, we no longer want/need, i'd/we'd be happier/better without,
  shouldn't/mustn't be heard/audible, should/must not be heard/audible,
  shouldn't/mustn't be in there/here/it,
  i don't want to hear from/of/about, i do not want to hear from/of/about, i really don't want to hear
  from/of/about, we don't want to hear from/of/about, we do not want to hear from/of/about, we really don't
  want to hear from/of/about, i really don't want/need, we really don't want/need,
  has/have no business being in, has/have no business in, has/have nothing to do in, has/have nothing to do in
  there/here/it,
  nix, yank, yank out, boot out, eject, oust, jettison, lift out, knock off, tear out, root out, whisk away,
  bin off, sling out, heave out, turf out, prise out, sift out, winnow out, keep out, keep out of, dispense
  with, make do without, shouldn't/mustn't remain, should/must not remain, may not stay/remain, has/have to
  vanish/disappear, must/should vanish/disappear, needs/need to vanish/disappear, off it goes, off they go,
  off with it/them/that, for the bin, gets/get/deserves/deserve the
  chop/axe/boot/bin, is/are surplus to requirements,
  isn't/aren't wanted anymore, rather not hear, rather not have it/that/them in, rather not
  have it/that/them in there/here, rather lose, sooner lose,
  shouldn't/mustn't be
  heard/audible at all, should/must not be heard/audible at all, shouldn't/mustn't be/appear in the
  episode/recording/podcast/show/interview, should/must not be/appear in the
  episode/recording/podcast/show/interview, has/have no business in the
  episode/recording/podcast/show/interview, has/have no business being in the
  episode/recording/podcast/show/interview, has/have no business in there/here, has/have no business being in
  there/here,
  outta here/there, can't/cannot be in there/here/it, can't/cannot stay in, it/that/they can't/cannot/mustn't
  stay, rm,
  throw/put it in the trash/bin, is/are no longer
  needed/necessary/required/wanted/useful,
  out it goes, out they go, out with it/them/that, scratch, scratch out, might we lose, can we lose,
  del, rmv, loose the/all/my/these/those/every, i/we not need/want, took out, took away, take down to
  nothing, make it/them/that stop, has/have/must/should/can come out, has/have to come out, come out, ripple
  delete/cut, get off, get away, deleted, erased, dropped, taken out, thrown out, wipe off, eradicate,
  exclude, trim back, obliterate, rub out, blot out, withdraw, slice, slice out, slice off, hack off, hack
  out, pare, pare off, scrape off, discard, expel, get shot of, leave off, pluck out, clip out, clip off, crop
  out, edit off, cutting off, take care to remove, rip away, flush, drop out, trash, junk, trashed, dispose
  of, i don't want/need, we don't want/need, i do not want/need, i no
  longer want/need, isn't/aren't needed/necessary/required/useful, is/are not
  needed/necessary/required/useful, is/are unnecessary/superfluous/useless/unneeded,
  can/should/must/could/may go away, has/have/needs/need to go away, can/should/must/could/may be
  removed/deleted/cut/dropped/erased, has/have/needs/need to be removed/deleted/cut/dropped/erased, remove,
  pluck, detox, rid of, go/goes/belong/belongs in/into the
  bin/trash/rubbish/garbage/dustbin/wastebasket, can/should/must/may/could go/belong in/into the
  bin/trash/rubbish/garbage, spare me/us/them/him/her/everyone/everybody/people, spare the/our/my
  listener/listeners/audience/viewers/people/world/public, not wanted/needed/welcome, isn't/aren't
  wanted/welcome, is/are not wanted/welcome, is/are unwelcome/unwanted/redundant/surplus, flush out, stamp
  out, smoke out, mop up, skim off, wash out, airbrush, airbrush out,
  be made to disappear/vanish/go, be made to go away, made to disappear/vanish,
  brush away, magic away, sponge out, hoover up, vacuum out, i'd/we'd rather not hear, i/we would rather not
  hear, i/we don't want to hear, i/we do not want to hear, should not be heard
  saying, shouldn't be heard saying, mustn't be heard saying, is/are to be cut/deleted, terminate,
  annihilate, exterminate, quash, scour, scour out, drum out, be taken/thrown/cut out, throw overboard, put
  an end to, make short work of, shake off, wean off, rinse, rinse out,
  delete, cut, cut out, cut away, cut off, drop, take out, take away, take off, get rid of, strip, strip out,
  erase, lose, eliminate, edit out, scrap, chop, chop out, chop off, leave out, omit, clean out, ditch, axe,
  clear, clear out, throw out, throw away, snip, snip out, excise, trim out, wipe, wipe out, do away with,
  removing, deleting, cutting, remove all, pull out, nuke, i don't want any, we don't want any,
  trim, trim off, trim away, gone, out, throw, make sure there are no, there should be no, i don't want to
  hear any, removal, be gone, go away, disappear, vanish, to go, bin, chuck, chuck
  out, toss, toss out, dump, lop off, shave off, carve out, weed out, filter out, filter, purge, banish, cull,
  prune, subtract, expunge, edit away, zap, knock out, kick out, kick, dropping, erasing, losing, stripping,
  taking out, cutting out, getting rid of, clearing, cleaning out, tidy away, clear away, clean away, sweep
  out, do without, i could do without, we could do without, i can do without, i'm sick of, i'm tired of, i'm
  fed up with, nobody needs, no need for,
  should go, can go, must go, has to go, have to go, needs to go, need to go, to be removed, removed, be
  removed, be deleted, be cut, get out, be
  out, away, cleanse, kill, kill off, scrub, strike, strike out, begone, get lost, disappear from, scrub out,
  scrap out, rip out, rip, is to be removed, remove from, off with, clear up, do away, has
  got to go, have got to go, ought to go, needs removing, needs deleting, needs cutting,
  is to go, wants removing, nobody wants to hear, no one wants to hear,
  nobody needs to hear, should/must not be in, shouldn't/mustn't be in, don't/doesn't belong in/there/here,
  notch, notch out, eq out, roll off, gate,
  gate out, sweep away, ban from, drive out, chase away,
  have/has no place in, i don't want to hear a single, should/must not be in the final
  version/episode/cut/recording, shouldn't/mustn't be in the final version/episode/cut/recording, should/must
  not be in it/there, don't need
ban: zero ums/uhs/filler/fillers/hesitations/breaths/stutters/swearing/swearwords/repeats,
  don't let/allow, do not let/allow, no, no more, censor, without, there shouldn't be any, there should be
  no, i don't want any, we don't want any, free of, minus, enough with, enough of, i don't want to hear any
  more, stop with, no longer any, let's have no, have no, without any, leave no, should not have,
  not a single, not one single, i/we don't want a single, i/we don't want to hear a single, no room/place
  for, there's/theres no room/place for, zero tolerance for, zero of, free from, clean of, cleaned of,
  purged of, cleared of,
  shouldn't have, make sure there's/theres no, make sure there is/are no, make sure there isn't any, ensure
  there is/are no
waiting less: don't/doesn't/shouldn't/not wait/pause/hesitate so/that/as long/much/often,
  wait/pause/hesitate/waiting/pausing less, less pausing, wait less long, wait/pause shorter,
  don't/doesn't/shouldn't take so/that long
at all: a single, a single one,
  at all, whatsoever, of any kind, in the least, to be heard, anywhere, left, ever, none, not one, not
  any
unbroken: no air between us/them/words/lines/sentences, wall to wall talk/speech/talking, zero dead air/space/time, zero air/space/downtime/holes/blanks,
  glue/stitch/stick/join/pack the talking/words/voices/sentences/speech together,
  glue/stitch/stick/pack it/everything together, so there/there's/theres is no space/gap/pause/silence in
  it, so there's/theres no space/gap/pause/silence in it,
  zero pauses/gaps/silences/silence/breaks/waits/waiting, not a/one single
  pause/gap/silence/break/quiet/hole, not a single quiet/silent/empty moment/spot/bit/second/part, not one
  pause/gap/silence/break, without a single pause/gap/silence/break, without any
  pause/gap/break/pauses/gaps/silences/breaks/silence, non stop, nonstop, no stop/stops, back to
  back, jump cut/cuts, like a jump cut, jump cut style, gapless, gap free, pause free, seamless, seamlessly,
  without interruption/interruptions, nothing in between, nothing between them/words/voices, so
  there's/there is no space/gap/pause/silence left, so that there's/there is no space/gap/pause/silence
  left, wall to wall, flow without gaps/pauses, no space/gap/pause/silence in between
nobody pauses: nobody/noone/none should/may/must/can/shall/could/gets be/stay/go/fall/keep/remain/sit/become
  quiet/silent/mute/speechless, no one should/may/must/can/shall/could
  be/stay/go/fall/keep/remain/sit/become quiet/silent/mute/speechless, nobody/noone is allowed to
  be/stay/go/fall/keep/remain quiet/silent, no one is allowed to be/stay/go/fall/keep/remain quiet/silent,
  nobody/noone/none should/may/must/can/shall/could pause/wait/hesitate/stop/dawdle, no one
  should/may/must/can/shall/could pause/wait/hesitate/stop/dawdle, nobody/noone should/may/must/can/shall
  have to wait, no one should/may/must/can/shall have to wait, nobody/noone should/may/must/can/shall say
  nothing, no one should/may/must/can/shall say nothing, nobody/noone is/stays/goes/remains/falls/keeps
  silent/quiet, no one is/stays/goes/remains/falls/keeps silent/quiet, nobody/noone
  pauses/waits/hesitates/stops, no one pauses/waits/hesitates/stops, i/we never want/need
  anyone/anybody/people/listeners/us waiting/silent/quiet, i/we don't want
  anyone/anybody/people/listeners/us waiting/silent/quiet, i/we never want
  anyone/anybody/people/listeners/us to wait/pause, i/we don't want anyone/anybody/people/listeners/us to
  wait/pause, i/we never/don't want it/things to be silent/quiet, it should/must/may never be silent/quiet,
  it shouldn't/mustn't be silent/quiet, it should/must not be silent/quiet, it should/must/may never go
  silent/quiet, it shouldn't/mustn't go silent/quiet
for: for
without: without, minus, with no, that has no, that leaves out, but without, but minus, but with no, but leave
  out
fix: adjust,
  smooth/iron it/that/this/them over, straighten out, remedy, mend, rectify, touch up, put right, retouch,
  do something about, do something
  against, take action on, treat, cure, heal, tackle, address, attend to, cleanup, fix, clean up, clean,
  smooth out, smooth, tidy up, tidy, correct, repair, improve, polish, sort out, fix up, iron out, sort, deal
  with, take care of, handle, look after, help with, patch, patch up, smoothen, smooth over, clean off,
  help out, help with that, lend a hand, give a hand, help him/her/them/it, help him/her/them/it out, give
  him/her/them/it a hand,
  doing something about/against, something about/against, do anything about/against, anything to be done
  about/against, something to be done about/against, ironing out, smooth away, soothe, remedy for, a
  cure/remedy/fix for, correct for, mending, sorting out, tackling, sort it out, de noise,
  fixing, cleaning up, cleaning, tidying up, neaten, neaten up, freshen up, spruce up, do something
trim: trim, trim off, trim away, top and tail, tidy up, tidy, clean up, crop, tighten, tighten up, trim down,
  cut off, tail, clip, clip off, chop off, shave, shave off
shorten: snug up,
  shave, shave down, shave off, whittle down, wind in, reel in, rein in, pull together, draw in, draw
  together, scale down, scale back, dial back, dial down, take down, knock down, bring
  in, push together, move together, move closer together, curb, keep short, keep brief, shorten
  up, tighten/close/squeeze/cut/trim/pull up/back/in, boil down, crunch down, clamp, clamp down, clamp down
  on, pack tighter, more compact, a bit shorter, clipped, clip down, cut down to size, make smaller,
  downsize, snip, nip, prune, pare back, pinch, reduce in length, less wide, less big, less lengthy,
  more shorter, more short, less long, abridge, curtail, compact, truncate, narrow, narrow down, slash,
  pare down, tighten down, bring closer, compressing, limited, capped, cap, limit, restrict, restricted,
  shortened, trimmed, shorten, reduce, reduced, tighten, tightened, compress, trim, trim down, cut
  down, shrink, squeeze, shorter, minimise, minimize, condense, shortening, tightening, snappier, tighter,
  snug, snugger, bring, bring down, make shorter, trimming, reducing, speed up, quicken, crop, make them
  shorter, tighten it up, close, closing, contract, contracted, no longer than, reduces, cut short,
  abbreviate, clip, squash, crunch, smaller, not so long, not as long, not that long, get down
shorter: shorter, shorten, less long, not so long, cut down, cut short
tightening: pick up the rhythm/tempo/speed, pick the tempo/rhythm/speed up, brisker, more brisk, livelier,
  more lively, a brisker/faster/quicker/livelier/snappier/tighter rhythm/pace/flow,
  brisker/faster/quicker/livelier/snappier/tighter rhythm/pace/flow, less sluggish/draggy/drawn/dragging,
  zippier, more zippy, more pace/drive/momentum, more compact, up the pace/tempo, step up the pace/tempo,
  speed up the pace, tighten the edit, tighten things up, tighten the
  flow/rhythm/tempo/conversation/dialogue, keep things moving, keep it moving,
  tighten, tighten up, tighten it up, tighten this up, tighten everything up, pick up the pace,
  tighten the pace/pacing/timing, pick the pace up, make it tighter/snappier, make it more snappy, quicken the
  pace, snappier, more snappy, tighter, more dynamic, less slow
lengthen: open up, open, widen,
  bigger, wider, larger, lengthen, extend, stretch, stretch out, prolong, longer
halve: halve, halved, cut in half, in half, halving, cut by half, by half, half as long, half their length,
  half the length, half their size, by a half, to half, twice as short, to half their length, into half, down
  by half, half
halving: halve, halved, halving, cut in half, cut by half, by half, half as much/strong/high,
  in half
double: double, doubled, doubling, twice as long, twice the length, two times as long
insert: drop,
  slug in,
  pad,
  make a, make me a, stick/slip/throw/squeeze/slot/sneak/shove/pop/fit/toss in, stick, slip, slot,
  squeeze, add, insert, put, put in, place, include, drop in, hold, hold for, wait, wait for
wanted: let, give me, give it, give them/us/people, i need, i want, i'd like, i'd love, we need, we want,
  let there
  be, there should be, leave
if there is: whenever anyone/anybody/someone/somebody/people/we, whenever one of us,
  if/when/where/wherever there is/are/was/were/should/might, if/when/where/wherever there is/are
  still, if there's/theres, if there's/theres still, in case there is/are/was/were, in case there's, should
  there be, if there should/might be, if/when/wherever you/i/we/they find/hear/see/spot/notice/discover,
  if/when/wherever you/i/we/they come/comes across, if you still find/hear/see, in case you/i/we
  find/hear/see, if/in the recording/episode has/contains, if it has/contains, if/when/wherever
  anyone/anybody/someone/somebody/people/we says/say/said/uses, if/when/wherever
  anyone/anybody/someone/somebody/people/we
otherwise: otherwise, or else, else, if not, if there aren't any, if there are none, if there's none, if there
  is none, if none
some place: on air/mic/tape/camera/record, live on air, out loud, by accident/mistake, once, somewhere, there, in there, in there somewhere, at one/some point, in one/some place, at the
  beginning/start/end, near/towards the beginning/start/end
if so: if so, if yes, if there is/are, if there is/are any, if,
  if she/he/they/it/i/we/one/anybody/anyone/somebody/someone does/do/did, if that's/thats the case, if that
  is the case, in that case, if there's/there is one, if there was/were, if there was/were any, if you
  find/found one/any/it/them, if that's/thats true
once enough: only/just keep/leave/say it once, keep/leave/say it only/just once, keep/leave it once,
  once is/would/will be enough/plenty/fine, once is enough/plenty/fine, one is enough/plenty/fine,
  one time is enough/plenty/fine, once/one will do, once suffices
right there: back there, back to it, right back there, back to that, over there, back to that
  place/spot/point/moment/part, that place/spot,
  to it, right to it, straight to it, to that one,
  there, to there, right/straight there, to that place/spot/point/moment/part
hurried: it/that/this feels/sounds/seems/is/gets rushed/hurried/abrupt/hectic/breathless/cramped/sudden,
  it/that/this feels/sounds/seems/is/gets too/so/very/a bit rushed/hurried/abrupt/hectic/breathless/tight/quick/sudden,
  it/that/this comes/goes/moves on too soon/quickly/fast, it's rushed/hurried/abrupt/hectic/breathless,
  it's too/so/very/a bit rushed/hurried/abrupt/hectic/breathless/tight
rushing: rush/rushes/rushed/race/races/raced/hurry/hurries/hurried through/over
surroundings: the rest, everything else, everything around it, the others, the other sentences/lines/words,
  the talk/speech/talking/conversation/text/stuff/things around it, the rest of it, its/their
  surroundings, the surrounding words/text/talk/speech/sentences/parts, as the rest/others/talk/speech, as
  everything else, as everything around it, as the talk/speech/talking/conversation/text/words/stuff around
  it, as what's around it, as what comes before/after it, as what comes before and after it, its/their
  neighbours/neighbors, the remaining words/text/episode/recording, the other parts, the other bits, the other
  passages,
  the sentences/lines/words around it, what comes around/before/after it, what's around it
reach it: get/bring us/it there, make it fit/match/so, adjust/set it, adjust/set that,
  close the difference/distance, make up the difference, get/bring ours/mine there, get/bring
  it/this/ours/mine to that/it, get/bring the episode/recording/file/show/podcast there, get/bring the
  episode/recording/file/show/podcast to that, make that happen, make it that, do it, hit that/it, match
  that/it, set it like that, set it to that, put it there, fix it/that,
  do that
off target: we're/i'm/it's/that's far from/off/below/above/under/over, we're/i'm/it's/that's
  too/way/still/quite far from/off/below/above/under/over, we/they are far from/off/below/above/under/over,
  we/they are too/way/still/quite far from/off/below/above/under/over, it is far
  from/off/below/above/under/over, it is too/way/still/quite far from/off/below/above/under/over,
  we're/i'm/it's far away from, we're/i'm/it's too/way/still/quite far away from, we're/i'm/it's
  off/below/above/under/over, we're/i'm/it's too/way/still off/below/above/under/over, we/i/it miss/misses,
  we/i/it still miss/misses, we're/i'm/it's missing
going: goes, go, going, went, uses, used, use, yells, shouts, drops, dropped
there is: i/we/one notice/notices/detect/detects/perceive/perceives,
  there is/was one, there's still, there's one, where it's just/only, where it is just/only, where
  there's just/only/nothing, where there is just/only/nothing, it's just/only, it is just/only, there's
  just/only, there is just/only, we've got, there comes, there's, theres, there
  is/are/was/were, there're, we have, i hear, you hear, we hear, i have
resize: make, set, put, change, shorten, extend, lengthen, resize, cut, reduce, trim, turn, adjust, stretch,
  bring, increase, limit, take
set: gets,
  try,
  go to, go for, go with,
  make sure, ensure, see that, see to it that, reset, let, place, position, distribute, seat, arrange, set,
  put, make, turn, change, bring, adjust, switch, get, have, give, keep, run, apply, use, dial, turned, made,
  hit, like to have, like to hear, love to hear, want to hear, wants to hear, wanting to hear,
  set up, i want, take, pull, push, nudge, drag, move, slide
raise: harder,
  closer, be heard better, could use a bit/little more, could do with more,
  could do with a bit/little more, stand out, stand out more, stand out a bit more, more high, bigger,
  more strong, not so quiet, not as quiet, not that quiet, less quiet, less soft,
  need/needs another, need/needs more, could use another, could use more, elevate, magnify, hike up, jack,
  supply more, fade up, stronger, greater, more prominent, more present, more audible, easier to hear,
  speak up, further/more forward, more up front, dig him/her/them/it out,
  notch/nudge/kick/dial/edge/inch/step/tick up, heighten, intensify, more power/force/gain/level/loudness,
  more powerful/forceful, some more volume/level/gain/loudness, extra volume/level/gain/loudness, not
  so/as/that faint/low/soft/weak/softly/quietly/faintly, not quite so quiet/soft/low/faint/quietly/softly,
  less faint/weak/low/softly/quietly, more clearly audible, better audible, better to hear, better heard, more
  noticeable, easier to make/pick out, easier to catch, carry better/further, come/comes
  through/across/out better/louder/stronger/clearer, come forward, go up by, go harder on, go stronger on,
  come out with more volume/level, come out with more, a bit more of, up a bit/little/notch, a/one notch up,
  a/one notch higher, should/must/could/can/may be raised/lifted/boosted/increased/amplified/higher,
  needs/need to be raised/lifted/boosted/increased/amplified/higher, needs/need/wants/want
  raising/lifting/boosting, could use raising/lifting/boosting, needs/need/wants/want a boost/lift/push,
  needs/need/use more volume/level/gain, could use more volume/level/gain, could do with more
  volume/level/gain, to speak up, stands out more, some boost, bit of a boost/lift/push, upwards, upward,
  a touch more, slightly more, give more, put up, bring forward, push forward, add, plus, more loud, up, turn
  up, raise, increase, boost, louder, higher, amplify, bump, bump up, crank, crank up, lift, bring up, push
  up, turned up, more, turn up the volume of, pump up, a boost, boosting, more volume, push, push it up, turn
  it up, turn them up, strengthen, bring out, gain up, a lift, hike, jack up, ramp up, a bit more,
  more of, up the, come up, come up by, extra, additional
reduce: tuck it/them/that down/in/back/under,
  tuck/pull/sit/push under, tuck down, tuck in, tuck back, tuck,
  more subtle/discreet/gentle, subtler, less intrusive, more low, not so loud, not as loud,
  not that loud, reduced, curb, muffle, hush, alleviate, trim back,
  mellow, downplay, less strong, less intense, fade down, cut off a bit of, take some of, take a bit of, hold
  down, weaker, lesser, smaller, fainter, gentler, a touch less, slightly less, more quiet/soft/silent, down,
  turn down, lower, decrease, reduce, quieter, softer, attenuate, bring down, less, duck, push down, soften,
  quiet down, tone down, tame, turned down, take down, dim, dial down, cut down, cut down on, minimise,
  minimize, dampen, quieten, quieten down, less loud, tone, a notch down, turn it down, turn them down,
  lighten, lessen, diminish, drop down, less noticeable, less audible, less prominent, less obvious, calm,
  calm down, knock down, dial back, pull down, pull back, bring it down, back off, take the edge off, ease,
  weaken, suppress, shave off, decreasing, lowering, reducing, cut back on, cut back, keep down, scale back,
  knock back, ease off, ease up on, ease back, ease down, back down, dial it down, dial it back,
  notch/nudge/edge/inch/step/tick down, more into the background, into the background, de emphasise, de
  emphasize, simmer down, pipe down, keep it down, lower down, less loudly, less
  powerful/forceful/dominant/overpowering/present/overwhelming/volume/level/gain/loudness, less in your/my
  face, not quite so loud/loudly/strong, not so/as/that loudly/strong/strongly/powerful/dominant/hot, easier
  on, go lighter on, go gentler on, go softer on, go slower on, a bit less of, not so much of, not as
  much of, not so much, not as much, not that much, go down by, a/one notch lower, a/one notch quieter,
  should/must/could/can/may be lowered/reduced/softened/decreased/attenuated/lower, needs/need to be
  lowered/reduced/softened/decreased/lower, needs/need/wants/want lowering/softening/taming/turning
  down/toning down/calming down, water down, toned down, to tone down, take it down a notch/bit/little, bring
  it down a notch/bit/little, take the volume/level/loudness down, bring the volume/level/loudness down, less
  shouty, less shouting, downwards, downward,
  calmer, milder, tamer, meeker, softening, calming, taming, dampening, damp, damp down, sink, sink into the
  background, sink further into the background/distance, sink into the distance, fade into the
  background/distance, further away/back, further in the background, more in the background,
  move/push/put/send into/to the background, push back, pull further back, recede, play down, keep low, keep
  quiet, hold in check, rein in, less conspicuous, less disturbing, less distracting, less heavy, less
  harsh, less apparent, a shade quieter/softer/lower, take the sting out of, take the bite out
  of, discreeter, go easy/easier on/with, go a bit/little easier on/with, be gentler with,
  take the edge off of, fewer,
  almost/nearly gone/away/inaudible/silent/off,
  subdue, hold back, less of, come down, come down by, go down
louder: up to match,
  lift, lift up, bring up, bring out, pull up, push up, more loud, not so quiet, not as quiet,
  not that quiet, louder, turn up, up, higher, turn it up,
  more powerful/audible, speak up, less quiet/soft/faint, not so/as/that soft/faint/low, some/a bit/little
  more volume, bump up, crank up, crank it up, bump it up, raise it, raise the volume/level, more loudness,
  more strong, stronger, pump it up, lift it, amplify it, volume up, up the volume, boost it, pump up the
  volume, turn the volume/sound up, turn up the volume/sound,
  increase, raise, boost, more volume, amplify
podcast loud: podcast/radio/broadcast/streaming loud, podcast/radio/broadcast/streaming
  loudness/volume/level, standard/normal/usual radio/broadcast loudness/volume/level, to
  podcast/radio/broadcast/standard loudness/volume/level, as loud as other/all/most podcasts/shows, as loud as
  all/the other podcasts/shows, as loud as a podcast/show, loud enough for podcasts/spotify/streaming/radio,
  usual/standard/normal/common/general podcast standard/norm/loudness/volume/level,
  podcast/broadcast/streaming/radio standard/norm/spec/specs/requirement/requirements/target,
  podcast/broadcast/streaming/radio standards/norms, loudness
  standard/norm/spec/specs/requirements/recommendation/guidelines,
  standard/usual/normal/recommended/correct/proper/right loudness/volume/level, as loud as other people's
  podcasts/shows, as loud as other podcasts/shows are, as loud as everybody/everyone else's
  podcast/podcasts/show/shows, as loud as the big/professional/others podcasts/shows, just as loud as
  other/most/all podcasts/shows, just as loud as other people's podcasts/shows, as loud as podcasts/shows
  usually are, as loud as podcasts/shows should be, the loudness/volume/level podcasts/shows usually have, the
  loudness/volume/level podcasts/shows should have, the recommended/standard/usual/normal/correct
  loudness/volume/level,
  the right loudness/volume/level, loudness/volume right, loudness/volume normal, at the right
  loudness/volume/level
asked for: asks for, ask for, wants, want, requires, require, recommends, recommend, needs, need, expects,
  rules, requirements, guidelines, specs, norm, norms, standards, recommendation,
  recommendations, expect, demands, demand, likes, prefers, prefer, uses, use, has, accepts, suggests,
  suggest, goes by, goes for, is asking for, would like, plays at, normalises/normalizes to
quieter: not quite as loud,
  down to match,
  more quietly/softly, more quiet/soft/silent, not so loud, not as loud, not that loud, not so loudly,
  less volume, not so/as/that strong, tone it down, bring it down, take it down, volume down, turn the
  volume/sound down, turn down the volume/sound, lower it, lower the volume/level, reduce it, soften it, dial
  it down, calm it down, keep it down, not quite so loud, less loudly, more weak, weaker,
  a bit less loud, quieter, softer, turn down, down, lower, less loud, turn it down, reduce, decrease, quiet
lowest: to the/a minimum, to minimum, minimum, the minimum, to its/the lowest, as low as it goes,
  as low/quiet/soft/silent/little as possible, as low/quiet/soft as can be, down to nothing, to nothing
mute: hide, mute, silence, muted, mute out, make silent, turn off completely, shut off, shush, cut off, kill
  the sound of, silenced
unmute: un silence, unsilence, turn the sound back on for, sound back on for, bring back the sound of, stop
  silencing, take off mute, off mute, take the mute off, remove the mute from, no longer muted,
  unmute, un mute, turn back on, bring back up, make audible again, stop muting
bleeping: put/place/play/lay a/the beep/bleep/honk/tone over/on/across,
  beep/bleep over,
  bleep, bleep out, beep, beep out, censor, blank, blank out, mute, silence, mute out
turning off: turn off, switch off, turned off
faster: at/with a livelier/faster/quicker/brisker/snappier clip/pace/tempo/rhythm/speed,
  livelier/faster/quicker/brisker/snappier clip/pace/tempo/rhythm, brisker, more quickly, more briskly,
  speedier, swifter, more swiftly, hurry up, hasten, sped up, sped-up, speed-up, speeded, quicken, faster
  paced, not as slow, less slow, less slowly, not so slowly, pick up the pace, hurry along, pacier, rush,
  at a higher speed, at a higher pace, at a higher tempo, at higher speed, in fast motion, fast motion, pick
  up speed, more speed, not as slowly, not that slowly, crank up the speed, turn up the speed,
  rush through,
  not so slow, not that slow, faster, speed up, quicker, accelerate, speeded up
in the file: in the file, in the recording, in the actual
  file/recording/episode/version, baked in, for everyone/everybody, for everyone/everybody who listens, for
  the/my/our listeners/audience/viewers, for the/my/our listeners/audience/viewers too/as well, for ever,
  forever, not just when/while i listen, not only when/while i listen, not just/only for/in my ears, not
  just here, change/edit the recording/file itself, in the final/finished mix, as a permanent change, in the
  result, in the published/uploaded version/file/episode,
  not just/only for me/us, in the recording itself not just/only for me/us,
  in/for/of the finished/final/exported/real file/episode/recording/version/thing/podcast, in/for
  the finished/final/exported file/episode/recording/version/thing/podcast as well/too, in/for the
  finished/final/exported file/episode/recording/version/thing/podcast not just in the player, in the
  file too, in the file as well, not just/only in the player, not just/only the player, not just/only
  for listening, the finished/final episode/recording/file i mean, in the recording itself, also in/for the
  finished/final/exported file/episode/recording, for good, permanently, in/for the export, in/for the export
  too, in/for the export as well
slower: at/with a calmer/slower/gentler clip/pace/tempo/rhythm/speed, calmer/slower/gentler
  clip/pace/tempo/rhythm, more slowly, slow-down, slowed down, less fast, less quickly, less hasty, less
  hurried, less rushed, not as fast, calmer, more relaxed, more leisurely, ease down, drag
  out, stretch out, time stretch, take it slower, unhurried,
  at a lower/reduced speed/pace/tempo, at lower speed, in slow motion, slow motion, less speed, more
  slow, less quick, not so/as/that quickly/quick, reduce the speed, ease the pace,
  not so fast, not that fast, slower, slow down, slow, decelerate
back on: back on, on again, back up, back again
on: engage, engaged, in circuit,
  begin,
  on, enable, enabled, activate, switch on, turn on, start, use, activated, back on, going, on again, be on,
  want, active, activate the, running, start using, use the, switched on, turned on, working, put on
off: bypass, bypassed, disengage,
  cancel,
  off with,
  i don't need, i no longer need, i don't want, i no longer want, off, disable, disabled, deactivate,
  switch off, turn off, stop, without, no more, deactivated, inactive, switched off, turned off, stop using,
  off again, be off, quit, shut down, shut off, kill, stop the, not needed, to off, no
move: drop,
  paste, drag down, move down, push down, bring down, stick, shove, slide, bump, tuck, push,
  tack, tack on, append, attach, tag on,
  transplant, transpose, hoist, haul, plonk, plop, slot, slot in, squeeze,
  squeeze in, shuffle, shunt, rehouse, scoot, wheel,
  bring
  forward, bring up, move up, reposition, relocating, moving, pull, pull up, move, shift, put, place, bring,
  relocate, drag, transfer
comes: to come/go/be earlier/later/sooner/first,
  to come,
  should be asked/said/heard/told/played, must be asked/said/heard/told/played, has to be
  asked/said/heard/told/played, needs to be asked/said/heard/told/played, ought to be
  asked/said/heard/told/played, is to be asked/said/heard/told/played, should
  sit/stand/land/arrive/appear/happen, must sit/stand/land/arrive/appear/happen, has to
  sit/stand/land/arrive/appear/happen, needs to sit/stand/land/arrive/appear/happen, ought to
  sit/stand/land/arrive/appear/happen, would rather be, is better off, would be better off, would
  feel/read/flow better, wants to be/go/come, is supposed to be/come/go, is meant to be/come/go,
  should/must/may/can/could/shall come/go/be earlier/later/forward, earlier,
  should/must/may/can/could/shall come/go/be a bit/little earlier/later, a bit/little later, later,
  further down, a bit/little further down, a bit/little earlier, would/could/might be,
  would be/sound/fit/look/work better/nicer/best/great/good,
  would/should follow, fits/sounds/is/works better, belongs, belong, need/want to come/go/be,
  should/must/may/can/shall come/go/be, comes, come, goes, has/have/needs to come/go/be
replace: patch, patch in, sub in, sub out, search and replace,
  trade, swop, interchange, supersede, supplant, overwrite, retype, reword, put right, correct/fix the
  spelling/typo/word/name/text, correct the spelling and, spell, write, respell, replace, replaced, change,
  changed, swap, swapped, swap out, correct, fix, turn, find and replace, replacing, changing, rewrite,
  correct the spelling of, fix the spelling of, change the spelling of, fix the typo in, edit, modify,
  transform, alter, revise, amend, update, switch, exchange,
  spelling
clean up: clean up, clean, cleaning up, clear up, tidy up, tidy, scrub, fix, do something about, take care of,
  deal with, handle, sort out, something about
making: make, have, get, let
vague part: middle, middle part/bit/section/piece, the middle, first/second/other half
somewhere else: somewhere else, elsewhere, to another place/spot/position, to a different place/spot/position,
  somewhere different
other way round: the other way round/around, other way round/around, the wrong way round/around,
  in reverse/reversed/opposite order,
  wrong way
  round/around, in the other/opposite/reverse/wrong order, reversed
to the start: as a/an/the/our cold open/opener, as the/our opening, first, to start,
  to the start/beginning/front/top, to the very start/beginning/front/top, up front, right up
  front, to the front of it/this/the episode/recording
to the end: to end,
  last, to the end/back/bottom/finish, to the very end/back/bottom, right to the end
swap: swap, swap around, exchange, switch, switch around, switch the order of, reverse the order of,
  flip the running order of, reverse the running order of, change the running order of, switch the running
  order of, swap the running order of, exchange the running order of,
  reverse, transpose, invert, switch round/over, swap round/over, flip round/around/over, trade, trade places,
  switch places of, swap the places/positions/order of,
  change
  the order of, flip, flip the order of, interchange, swop
revoice: adr,
  dub over, voice over, voice replace/swap/change, re voice, revoice, respeak, re speak, dub, overdub,
  re record, rerecord, regenerate, synthesise, synthesize
say: say, says, speak, to say, should say, should be, said
become: became, read, be, become, into
should be: shd be, to read, to become, has/have to last/take,
  are/is not longer than, aren't/isn't longer than, not longer than, don't/doesn't exceed, do/does
  not exceed, are/is not more than, maximum, limit, shall be, shall last, shall only last, can only be, can
  only last, may only be, may only last, become, becomes, ->, should be, should say, should read, is spelled,
  is spelt, is written, must be, is supposed to be, should last, must last, has to be, ought to be, needs to
  be, should take, should be at most, should be no longer than, should last at most, must be at most, max, at
  most, no longer than, be at most, be no longer than, to last, should all last, may last at most, may be at
  most, mustn't exceed, must not exceed, shouldn't exceed, should not exceed, can be at most, no more than,
  never longer than, should never be longer than, should only last, should only be, should just be, should
  really be, is meant to be, are supposed to be, needs to last, ought to last, but it should say, but it
  should be, but it's, but it is, but should be, but should say, but it should read, and it should be, and
  should be, it should be, it should say, it should read, but it's actually, but he said, but she said, but i
  said, but they said, when it should be, when it should say, instead of what it should be, should become,
  should turn into, should turn to, should get, should come down to, should go down to, should shrink to,
  under, below, shorter than, less than, stay under, stays under, within, it must be, it has to be, it must
  say, it's supposed to be, it is supposed to be
at most: maximum, max, max of, at most, at the most, no longer/more than, not longer/more than, never
  longer/more than, none/nothing/never/not over/above, none/nothing longer/more than, none/nothing/never/no
  is/are/be/lasts/last/goes/go/takes/runs longer/more than, none/nothing/never/no
  is/are/be/lasts/last/goes/go/takes/runs over/above, so none/nothing/never is/are/be/lasts/last/goes/go
  longer/more than, so none/nothing is/are/lasts/last/goes/go over/above, so that none/nothing
  is/are/lasts/last/goes/go longer/more than, so that none/nothing is/are/lasts/last/goes/go over/above,
  none/nothing of them is/are/lasts/last/goes/go longer/more than, none of them is/are/lasts/last/goes/go
  over/above, so none of them is/are/lasts/last/goes/go longer/more than, so none of them
  is/are/lasts/last/goes/go over/above, so that none of them is/are/lasts/last/goes/go longer/more than, so
  that none of them is/are/lasts/last/goes/go over/above, so they're/they are never longer/more than, so
  they're never longer/more than, so they're never over/above, so they never exceed, so they never
  last/go/get/take longer/more than, shouldn't/mustn't/can't/won't/don't be/last/go/get/take/run longer/more
  than, should/must/may/can/do not be/last/go/get/take/run longer/more than, shouldn't/mustn't/can't/don't
  be/last/go/get/run over/above, should/must/may/can/do not be/last/go/get/run over/above, should/must/may/can
  never be/last/go/get longer/more than, should/must/may/can never be/last/go/get over/above, maximal,
  maximally, at maximum, at the maximum
lasting: leave/keep at least, but leave/keep at least,
  can/may/could be,
  to be/last/take/go/run/get longer/more than, to be/last/go/run over/above, to exceed, being/lasting
  longer/more than
instead of: where he/she/i/we/they said/says, where/wherever it says/said/reads, when he/she/i/it/we/they
  said/says, instead of, in place of, rather than
keep: conserve, maintain, salvage, keep, leave, retain, preserve, isolate, save, hold on to, hang on to,
  survive, survives, should/can/may/must survive, make/makes the cut, stay in, stays in, gets to stay, get to
  stay, is allowed to stay, are allowed to stay, be left in, be the only thing left, be all that's left,
  should remain, should stay, may stay, can stay, remain, remains, stay, stays, be kept, left
untouched: as loud as it is/was, as loud as they are/were,
  like/as he/she/it/they is/are/was/were, as she's, as he's, as they all are, the
  way she/he/it is, as he/she/it does/did, as they do/did, the way he/she/it does, the way they do, where/how
  she/he/it is, where/how they are, alone, be, in, untouched, the way they are, the way they were, in place,
  in peace,
  natural, naturally, completely natural, nice and natural, sounding natural, raw, unprocessed, original,
  unchanged, like that, like this, in there, safe
only: that/which only/just has/contains/includes, that/which has/contains/includes only/just,
  i'd/we'd only/just like, i/we would only/just like, i/we only/just want/need, only, just, nothing but,
  but only, but just, and only
only first: but only the first time/one/occurrence/instance, only the first time/one/occurrence/instance, just
  the first time/one/occurrence/instance, but just the first time/one/occurrence/instance, only once, but only
  once, only the first
only last: but only the last time/one/occurrence/instance, only the last time/one/occurrence/instance, just
  the last time/one/occurrence/instance, but just the last time/one/occurrence/instance, only the last
all i need: is/are all i/we need/want, is/are all that i/we need/want,
  is/are all that matters/counts, is/are all that should stay/remain,
  is/are the only thing/part/bit i/we
  need/want
should end: should/can/must/could/shall/may end/stop/finish, should/can/must/could/shall/may just
  end/stop/finish, should/must/can/shall be over/finished/done/the end, should/must/can/shall just be over
hear only: solo, soloed,
  i/we only/just want to hear, i'd/we'd only/just like to hear, let me only/just hear, hear
  only/just, hear nobody/nothing but, listen only/just to, listen to only/just, listen to nobody/nothing but
keep just: delete/cut/remove/drop/lose/trim everything/all outside, delete/cut/remove/drop/lose/trim
  everything/all outside of, delete/cut/remove/drop/lose/trim outside, delete/cut/remove/drop/lose/trim
  outside of,
  cut/trim/reduce/boil/pare/whittle/strip it/this/that/everything/things down to, we only/just want/need, we only/just want/need to keep, only/just need, only/just want,
  i/we want/need only/just, isolate,
  cut/delete/remove/drop/lose everything/everybody/everyone/all that/who/which isn't/aren't,
  cut/delete/remove/drop/lose everything/everybody/everyone/all that's/who's not, gimme only/just, give me
  only/just, i only want, i just want, i only need, only keep, just keep, leave only, leave just, only leave,
  i want to keep only, i'd like to keep only, i'd like only, i only want to keep, i just want to
  keep, reduce it to, reduce everything to, narrow it down to, keep nothing but, leave nothing but, nothing
  but, retain only, only retain, trim everything but, cut everything but, delete everything
  but, lose everything but, remove everything but, erase everything but, drop everything but, discard
  everything but, i just need, all i want/need is, i want/need nothing but
create: spit/kick/churn/crank/knock/pump out a/an,
  clip out, lift out, snip out, carve out,
  i'm/we're starting/creating/opening/beginning a,
  i'd like a, i'd love a, i want a, we'd like a, we want a, do a, do one, do me a, i need a,
  i'm/we're making/doing/cutting/preparing a,
  we need a, extract, pull out, cut out, open a, open up a, create,
  make, cut, give me, produce, generate, build, start, begin, add, prepare, pull, turn, want,
  compile, assemble, pull together, cut together, put together, spin up, set up, add a, make me, make us
duplicate: save/create/make/set a restore point, save/create/make/set a checkpoint, restore point,
  spin/split/branch/fork off a copy, spin/split/branch/fork off a copy of, spin off,
  give/get/hand/make me/us a copy/duplicate/clone,
  spare/backup/safety copy, spare/backup/safety copy of,
  save/store a snapshot, save/store a snapshot of,
  keep/make/save a version of,
  i/we want/need a fallback/backup, a fallback/backup, i'd/we'd like a fallback/backup,
  put/place a copy, put/place a copy of,
  keep/make/save/store/create a safe/spare/backup/second/separate/extra copy/version,
  keep/make/save/store/create a safe/spare/backup/second/separate/extra copy/version of, save a version, put
  aside, set aside, lay aside,
  store away, put away, archive, snapshot, take/make/create a snapshot, take/make/create a snapshot of,
  branch off, branch off here, make/create/open a branch, make/create/open a new branch, preserve a copy of,
  secure,
  give/make/get me a second one just/exactly like it/this/that, give/make/get me another one
  just/exactly like it/this/that, a second/spare/extra copy,
  dup, dupe, make/create/save/take/keep a backup, make/create/save a
  safety copy of, a backup/safety/second/spare copy of, back up, backup,
  make/create/save/take/produce/store/keep a/another copy/duplicate/clone of, save as a copy,
  make/create/save/take/produce/store/keep a/another copy/duplicate/clone, fork, duplicate, copy, clone, a
  copy of, a copy, save this/it as a new/separate version, save this/it as a
  copy, save a new version, save as a new/separate version, make/create/save a backup version/copy
  first, a backup version/copy first, a backup first, back up this/the
  version/cut/composition, back this/the version up
rename: rename, call, name, label, retitle, title, relabel, tag
assign: assign, attribute, give, set, mark, label, reassign, tag
separate: stem out, stem off, peel off, peel apart, peel away, demix, split away, break off,
  separation, separating, extraction, isolation,
  pull apart, split up, break up, disconnect, uncouple, decouple, segregate, tease apart, unbundle,
  strip, carve out, separate, split, split off, isolate, extract, pull out, detach, separate out, split out,
  break out, unmix, take apart, divide, disentangle, untangle, splitting, separated
layering: put, pull, lift, move, place, bring, set
find: flag, flag up, call out, single out,
  detection, detecting,
  show/list only/just, show me/us only/just, discover, determine, see where, pick out, seek, detect all,
  tell me about, find, search for, search, look for, locate, look up, spot, detect, scan for, show me, list,
  look at, show, where are, where's, where is, where're, have you spotted, did you find, scan, check for, look
  out for, identify, point out, show me where, hunt for, pinpoint, mark, reveal, see, search the transcript
  for, search the episode for, look for the word, search the word, track down, get me to, keep an eye out for,
  show me where they are, tell me where they are, show them to me, where are they, show me them
previewing: preview, preview of, a preview of, give/show me a preview of
play: take/run/pick/roll/start it from, take it again from, pick/take it up from,
  monitor at, let me/us monitor at, let me/us monitor, roll tape, start rolling,
  play me/us, could you play me/us,
  repeat, have a listen to, hear again, run, play, play back, start playing, listen to, hear, start, let
  me hear, start playback, playing, replay, listen, let's hear, let's listen to, give me a listen to, preview,
  audition, roll, roll it, roll from, spin, spin it, listen back, listen back to, listen again, listen again
  to, listen in on, play through, run through, run it, hear back, start/begin listening, start/begin listening
  to, start/begin to listen, start/begin playing back, start/begin to play, start/begin the
  playback/player/audio/recording/episode, let me listen, let me/us listen to, let us hear, can i/we hear, can
  i/we listen to, could i/we hear, could i/we listen to, may i/we hear, i/we want to hear, i/we want to listen
  to, i/we wanna hear, i'd/we'd like to hear, i'd/we'd like to listen to, i'd/we'd love to hear, give it a
  listen, give that a listen, give this a listen, have a listen, have a listen at, take a listen to, put on,
  start over, start again, begin again, begin over, proof listen, proof listening, proofhear, hit/press play
  on, press/hit/push play, press/hit/push the play button, get it playing, get it going, fire it up, let it
  roll, let it rip, play me back, sound out,
  let it play, let it run
at playhead: from here, from here on, from this point, from this point on, from the current position, from the
  current
  spot, from where it is, at the cursor/playhead, from the marker,
  from where we/i are/am/were/was, where we/i are/am/stopped/were/was, from the
  cursor/playhead, from where it/we/i stopped, from where we/i left off, where we/i left off
from there: from that place/moment/part/bit/word, starting there, starting from there, at that
  point/spot/place, from
  there on, right from there,
  from there, from that point, from that spot, the join/seam/transition
resume: carry on playing/listening, continue listening, continue playback, continue the playback, resume
  playback/playing/listening, resume the playback, keep it going, keep it rolling, keep rolling, unpause it,
  keep on playing, keep on, back to playing, go on listening, play on, on with it, on we go,
  keep going, go on playing, and on, resume, continue, continue playing, go on, carry on, unpause, press
  play, hit play, keep playing
pause playback: hit/press/push pause, hit/press/push the pause button, interrupt, interrupt the playback,
  pause, pause playback, pause playing, pause it, hold on, hold, pause the playback, pause the player, pause
  the audio, pause the recording, pause the episode, pause everything, pause for a moment, pause for a second,
  hold it, hold it there, hold it right there, freeze, put it on hold, put it on pause, halt it, stop for a
  moment/second/minute/sec, stop it for a moment/second/minute/sec,
  pause for a bit, pause now, take a break
stop playback: stop the tape,
  stop stop, stop stop stop, wait stop, stop wait,
  stop right there, stop there, stop here, stop listening, stop the playing, stop the music, stop the noise,
  cut the playback, quit playing, quit playback, that's enough listening, enough listening, i've heard enough,
  i've heard all i need, heard enough, end playback, end the playback, stop the player now, silence please, be
  quiet, shut up,
  hit/press/push stop, hit/press/push the stop button, stop, stop playing, stop playback, stop
  the playback, stop the player, stop it, stop the audio, halt, stop the recording, stop the episode, stop
  now, stop everything, stop the sound
go: scrub to, scrub over/forward/back/ahead to, cue, cue up, queue up, jog to, shuttle to,
  open the place/spot/part/bit/moment, go forward to, go on to, move forward to, jump forward to, goto,
  cursor/playhead to/at, leap to, proceed
  to, travel to, hop to, move over to, move back to, advance to,
  move/put/set/bring/drag/place the cursor/playhead/player/needle/marker to/at, move/put/set/bring/drag/place
  the cursor/playhead/player/needle/marker, go, go to, jump, jump to, skip, skip to, take me,
  hop over to, skip over to, jump over to, jump straight/right/directly to, go straight/right/directly to,
  cursor on/into/onto/in, playhead on/into/onto/in, player to/at/on, marker to/at/on, needle to/at/on, land
  on/at, take us to, take me over to, take me back to, take me right/straight to, bring us to, bring me back
  to, park/move/put/set/bring/drag/place/position/drop/stick/leave the cursor/playhead/player/needle/marker
  on/in/into/onto/before/right at, park/position/drop/stick/leave the cursor/playhead/player/needle/marker
  to/at, park/position/drop/stick/leave the cursor/playhead/player/needle/marker, park at, scroll over to, fly
  to, zip to, pop over to, spool to, wind to, wind forward/back to, move along to, position at, get us to,
  spring to, head over to, head back to, fast forward to, ff to, rewind to, wind back cue up, cue it up at,
  cue it up, cue to, let's go to, let's jump/skip to, let me see the place/spot/part/bit/moment, drop me
  at/in, beam me to, start me at, pick it up at, locate to,
  scroll, scroll to, navigate, seek, show me, fast forward, rewind, bring me, back, back
  to, return to, go back to, get to, head to, go over to, start at, begin at, move to, move on to, jump ahead
  to, skip ahead to, move ahead to, go ahead to, skip
  forward to, jump back to, skip back to
back by: shuttle/scrub/jog/nudge back,
  rewind, back, go back, jump back, skip back, move back, rewind by,
  skip/jump/go/move/wind/spool/hop back by, wind/spool/hop back, step back, backwards, backward, backwards by,
  a bit back, go/jump/skip backwards, go/jump/skip backward, rewind it, rewind it by, wind it back, take it
  back by, take me back, take us back,
  back by, back up
ahead by: wind/spool/hop/run forward, wind/spool/hop/run ahead, onwards, onward, further, further on, on by,
  forwards,
  forwards by, go/jump/skip forwards, jump/skip/move/go forward by, move ahead by, go ahead by, fast forward
  it, ff, fast forward it by, take me forward, leap ahead, leap forward,
  skip, skip ahead, skip forward, skip by, jump ahead, jump forward, move ahead, move forward, fast
  forward, go forward, go ahead, forward, forward by, fast forward by, skip ahead by, jump ahead by
switch: flip/hop/pop/swap back, flip/hop/pop/swap back to,
  open up, fire up, dive into, hop into, jump into, open me,
  over to,
  jump/hop/flip/skip/swap/head/move/change over, jump/hop/flip/skip/swap/head/move/change over to, jump
  to, hop to, flip to, let me work on/in/with, i/we want to work on/in/with, i'd/we'd like to work
  on/in/with, continue with/in, go on with, carry on with/in, get me into, bring me into, take me into, get
  me over to, bring me over to, take me over to,
  bring me, bring me to, bring me back, bring me back to, let me see, see, let me look at, look at, take
  a look at, i want to see, switch, switch over, switch back, go, go back, open, return, take me, take me
  back, show me, back, get back, change to, load, pull up, bring up, get me, get me back, go over, display,
  view, use, go into, let's go to, let's see, show, work on, let's work on
putting: put
adopt: put in, use, take, take all, make final, include, i'll take, we'll take, i take
apply: meet/meets with my approval, have/has my approval/blessing/consent,
  i/we consent/assent to, consent/assent to,
  i/we agree with, i/we agree to,
  sanction, endorse, ok, okay, carry out, execute, put into effect, put through, go through with,
  perform, enact, do all, take over, agree with, i'm fine with, i'm okay with, i'm
  ok with, apply, accept, approve, confirm, commit, keep, go ahead with, finalise, finalize, make permanent,
  agree to, yes apply, let's go with, happy with, i'm happy with, i am happy with, ok to, sign off on, green
  light, lock in, push through, implement, i accept, accepting, i approve
save up: save, take over, take, store
apply alone: yes all, all yes,
  make that/this/the/my/your change/edit/cut/changes/edits/cuts final/permanent/official,
  approved, apply, accept, approve, go ahead, do it, confirm, yes apply, apply all, accept all,
  go for it,
  accept it, approve it, apply it, apply them, accept them, approve them, yes go ahead, yes do it, do that,
  make it so, that's what i want, keep them, yes please, yes please do, yes apply them, commit, lock
  them in, keep them all, make it/them permanent/final/official
reject alone: discard, reject, discard them, reject them, throw them out, throw them away, discard it, reject
  it, discard all, reject all, drop them all
reject: were/are not made/applied/accepted, should not be made/applied/accepted,
  prefer/rather not to make/have/apply/accept/use/keep,
  brush aside, revoke, nix, veto, deny, discard, reject, forget the, forget these, forget those, forget
  all, forget about the, forget about these, forget about those, forget your, cancel, dismiss, decline,
  abandon, throw away, don't keep, do not keep, refuse, rejecting, no to, dismiss the, dismissing, let's not
  keep/apply/use, let's drop/discard
undo: the previous/former/earlier state back,
  give/hand/get me back what you deleted/cut/removed/took,
  undelete, undelete it/that/them,
  scratch/scrap/cancel/strike/forget the/that/my/your last edit/change/step/thing/one,
  undo one/1 more, undo another one/thing/step, undo one/1 more thing/step/time,
  restore/recover the last deletion/cut/edit, restore/recover/return what i/we deleted/cut/removed,
  bring/get back what i/we deleted/cut/removed, cancel/revert/reverse/undo what you did/changed,
  cancel/revert/reverse/undo what you just did/changed, get rid of/remove/delete/drop/scrap/forget
  the/that/my/your last edit/change/step/edits, revoke, take back, take that back, take it back, take those
  back, undo, revert, reverse, step back, roll back, go back one step, go back a step, undo it, go back, back
  out, put it back the way it was, put that back the way it was, back the way it was, go back to before,
  revert that, revert it, reverting, unwind, that was wrong, that was a mistake, that's wrong, that's not what
  i wanted, that was not what i wanted, that isn't what i wanted, step backwards, one step back, go one step
  back, ctrl z, control z, roll that back, roll it back, rollback, reverse it, reverse that, restore what i
  had, get back what i had, bring back what i had, bring back what you deleted, cancel that, that one wasn't
  right, not like that, undo please, undo my last change, that was a mistake go back, put it back how it was,
  put it back as it
  was, go back one, go one back, one back, back one, back one step, go back one edit, back to before
undo all: undo/revert/reset/reverse everything, undo/revert/reset/reverse it all, undo/revert/reset/reverse
  all, undo/revert/reset/reverse all edits/changes, undo/revert/reset/reverse all of it/that/them, undo/revert
  all the/my edits/changes, undo/revert the whole/entire lot/thing/episode, undo/revert the lot, start over,
  start fresh, start from scratch, undo all that, undo them all, undo both, undo everything
  i/you/we did, undo all i/you/we did, go back to how it was, go back to how it was before, back to how it
  was, go back to how it was yesterday, like it was this morning, go back to how it was this morning
redo: get/have/bring back what i/we undid, get/have/bring back what i/we just undid, is there a way to get
  back what i/we undid,
  redo one/1 more, redo another one/thing/step,
  redo one/1 more thing/step/time, forward again, go forward again, undo my undo, do it/that once more,
  do it/that one more time,
  redo what you/i undid, redo what you/i just undid, bring/put/get that/it back redo, redo, reapply, undo the
  undo, redo it, do that again, do it again, redo that, redo that one, redo please, go forward, one step
  forward, step forward, go forward one step, reapply it, reapply that, undo the last undo, do that one again,
  repeat the undone step, restore the undone edit, restore what i undid, apply it
  again, restore the last undone, restore the undone, restore what was undone, redo the last undone, redo the
  last thing
export: file for,
  make/create/produce/render/write/generate the/a/my final/finished/complete/ready audio/sound file,
  make/create/produce/render/write/generate the/a/my final/finished/complete/ready file,
  make/create/produce/render/write/generate the/a/my audio/sound file,
  open the window/dialog/screen/page where i/we save/export/download, open the
  window/dialog/screen/page where i/we can save/export/download,
  ship it, make/create/write/produce/save/render the/my file, ready to publish/upload/go, download
  the/my/this episode/recording/podcast/file, as a file, as an audio file, as one file,
  give/get/need/want/send me file, for my/the/our/his/her
  phone/computer/laptop/tablet/car, for phone/computer/laptop/tablet, the/my finished/final/audio file,
  a/the/my file for, get/give/hand/have me/us file/a file, get/give/hand/have me/us a file for,
  out of here, onto a/my usb stick/drive, on a/my usb stick/drive, onto a stick/drive/cd, onto my stick/cd,
  save it/this as a
  file, file for my/the phone/computer/laptop/car, file for phone/computer/laptop, i/we
  want/need/have the/my file/files, get/give/hand/have me/us the/my file, i/we want/need the/my
  finished/final/audio/ready file, get/give/hand me/us the/my finished/final/audio/ready file, finished/final
  file, the/my file on/onto/to my computer/laptop/desktop/phone/disk/drive, on/onto/to my
  computer/laptop/desktop/phone/disk/drive, how/where do i get the/my file, ready it, get it ready, prepare
  it, make it ready, open the export, open export, export dialog/window/sheet/menu/settings/options/screen,
  open the export dialog/window/sheet/menu/settings/options/screen, show the export
  dialog/window/sheet/menu/settings/options/screen, export, exported, download, render, bounce, save, publish,
  output, exporting, prepare, upload, put on, put up, release, post, share, save as, write out, bounce down,
  export it as, exported as, need it as, need it in, i need it as, get it onto, get ready for, ready for, send
  off, distribute, turn into a, convert, convert into, convert to, saved, produce, publishing, downloaded, mix
  down, mixdown, hand me, deliver, send it to, send to, share on, put out, upload to, publish on, publish to,
  submit to, make available on, bring to, get on, get it on, get it ready for, finish it for, prepare it for,
  save for, render for
normalise: normalisation, normalization, loudness normalisation/normalization, normalise, normalize, master,
  loudness target, loudness goal, our target, my target, make it/this/everything fit/meet/follow, comply with,
  conform to,
  match, hit, reach, aim for, target
even out: against each other, against one another, ride,
  up/down to the level/volume/loudness of the rest/others,
  to the level/volume/loudness of the rest/others, to
  the same level/volume/loudness as the rest/others, to the level/volume/loudness of everything else,
  as loud as the
  rest/others, as loud as everything else, in line with the rest/others, like the rest of it,
  equally strong/clear/clearly/audible, come/comes through equally loud/strong/well/clear/clearly,
  as loud as everybody/everyone else, at/on/to one level/volume/loudness,
  levelling, leveling, balancing, evening out, equalising, equalizing, until she/he/they
  match/matches/reaches, until she/he is like, until she/he's like, until she/he is as loud as, until she/he
  sounds like, until she's as loud as, until he's as loud as, bring into line, line up, harmonize, equate,
  gain match, gain matching, match up, equalise/equalize/even/iron/smooth/balance out, ride the
  fader/faders/volume/volumes/level/levels/gain, riding the fader/faders/volume/level/levels/gain, the same
  strength, iron out the difference/differences, smooth over the difference/differences, get rid of the
  difference/differences, at the same/equal distance/strength, from the same distance, bring to the
  same/one/an equal level/volume/loudness, put on the same/one/an equal level/volume/loudness, at an equal
  level/volume/loudness, comparable, comparably loud, similarly loud, similar in volume/loudness/level, same
  loud, equal loud, the same loudness level, sit/sits/sitting at the same volume/level/loudness,
  sit/sits/sitting at the same volume/level/loudness as, blend in with the rest, blend in, blend into the
  rest, fit in with the rest, in keeping with the rest, similar, similar volume/loudness/level, close in
  volume/loudness/level, as audible as each other, the same loudness/volume/level as each other, identical in
  volume/loudness/level, identically loud, on an even level/volume, on the same/one/equal
  level/volume/loudness, to the same/one/equal level/volume/loudness, at one and the same
  level/volume/loudness, more alike, more similar, more equal, equalised, equalized, levelled, leveled,
  balanced, levelled/leveled out, evened out, closer together, closer to each other, closer in
  volume/level/loudness, fifty fifty,
  make equal, make the same, make uniform, uniform, steady, stabilise, stabilize, normalise between, on par,
  on a par, in line, the same loud, have/has/get/gets/be/are/is the same/equal/similar
  loudness/volume/level/levels, at the same/equal loudness/volume/level, even up, balance, level,
  level out, equalise, equalize, match, align, even, auto level, make even, equally loud, the same
  loudness, the same volume, equal, just as loud, the same
  level, same level, same volume, same loudness, equal volume, equal loudness, evenly loud, consistent, more
  consistent, more even, in balance, bring into balance, level up, unify, harmonise, as loud as each other, as
  loud as the other, as loud as, to match, matching, the same, alike, no louder than
dull: dull, flat, thin, tinny, muffled, boxy, lifeless, boring, cheap, amateurish, muddy, weak,
  woolly, wooly, woollen, mushy, nasal, hollow, honky, shrill, canned, boomy, dead, metallic, plastic,
  plasticky, scratchy, papery, murky, foggy, blurry, cloudy, choked, stuffy, congested, muffled up, stifled,
  dry, cold, sterile, unnatural, poor, faded, pale, colourless, colorless, bland, bloodless, blunt,
  indistinct, unclear, not clear, not very clear, blanketed, like mush/mud, tinny and thin, thin and tinny,
  far away, far off, distant, miles away,
  cramped, squashed, squeezed, honking, veiled
enhance: broadcast/radio ready, sound broadcast/radio ready,
  eq, some eq, open up, brighten up the sound,
  round out,
  sound/sounds like real/proper/professional/true/good radio,
  more like real/proper/professional/good radio, more like on
  the radio, more like a radio show/voice/host, like proper radio,
  sound like a radio/podcast host/presenter/voice, body, more body, some body, fullness,
  depth, richness, warmth, fatter, thicker, beef up, sound/sounds like
  real/proper/professional/true radio/podcast hosts/presenters/voices/people/shows, sound like a
  real/proper/professional radio/podcast host/presenter/voice/show, like real/proper/professional
  radio/podcast hosts/presenters/people, like on real radio, like real radio, sparkle, brighter,
  brilliance, shine, presence, more presence, more warmth, some warmth, warm, more life, some life, less
  dull/flat/thin/muffled, more punch, punchier, glossy, silky, embellish, fine tune, brush up, polish
  up, spruce up, jazz up, work your magic on, do your magic on, freshen up, elevate the quality of,
  sound like professionals/pros, sound like a pro/professional, like professionals/pros, like a
  professional/pro, like on the radio, like a radio show, radio quality, broadcast quality,
  enhance, improve, polish, sweeten, beautify, make sound better, sound better, sound professional, sound more
  professional, sound great, sound good, optimise, optimize, sound nicer, sound clearer,
  sound more pro, sound pro, sound like a real podcast,
  sound like a real studio, studio quality, studio sound, sound like a studio, sound rich, sound richer,
  richer, fuller, sound fuller, warmer, sound warmer, crisper, sound crisper, sound amazing, sound fantastic,
  sound the best, upgrade, refine, master the voices, boost the quality of, raise the quality of, better
  quality, lift the quality of, sound enhancement, enhancement, enhancing,
  improvement, improving, better audio, magic, pretty up, like in a studio, like in a
  real/professional/proper studio, sound like in a real/professional/proper studio, sound like in a studio,
  brighten, brighten up, brightening, liven up, liven, enliven, perk up, warm up, warming up, thicken,
  thicken up, fatten, fatten up, enrich, deepen, deeper, rounder, more rounded, plump up, pep
  up, spice up, zest up, smoother, silkier, creamier, more
  natural/vivid/lively/open/airy/defined/pleasant/vibrant/present/alive/expensive/professional/polished/resonant/sonorous,
  livelier, fresher, airier, crisp, more/some
  clarity/crispness/definition/character/brilliance/sparkle/shine/depth/richness/fullness/air, less
  hollow/tinny/boxy/nasal/woolly/muddy/shrill/harsh/metallic/boomy,
  fuller/richer/rounder/deeper/warmer/nicer/brighter/better/clearer/crisper/fresher
  tone/timbre/sound/voice/voices/colour/color, a
  fuller/richer/rounder/deeper/warmer/nicer/brighter/better/clearer/crisper tone/timbre/sound/voice, a
  professional touch, professional/radio/broadcast/studio/hifi touch/polish/sheen/treatment, audiobook
  quality, podcast quality, hi fi quality, high fidelity, expensive, sound/sounds expensive, sound/sounds
  high end, more high end, glossier, more glossy, embellishing, make/makes pleasant/nice/pretty to listen
  to, nice/pleasant/pleasing to listen to, easier on the ear/ears,
  crisp and clear, clear and crisp, sound crisp/clear, sound crisp and clear, loud and clear, clean and
  clear, sound clean,
  clearer, more clear, cleaner, easier to understand
better: prettier, more pleasant,
  better, make better, nicer, professional
speaking voices: voices, voice, the voices, our/their/all voices, all the voices, vocals, speech,
  how we sound, how i sound, how they sound, how everyone/everybody sounds, how both of us sound, the way
  we/i/they sound, our sound, sound of our/the/my voices/voice, the speech sound, spoken voice/voices,
  dialogue, the dialogue, spoken dialogue,
  spoken sound
family friendly: family/kid/child friendly, suitable/safe/ok/appropriate for children/kids/families,
  keep it clean/pg, clean for kids/children/families/school/work, safe for work,
  suitable for the whole family, radio friendly, pg, g rated
automatically: let the program/app/computer/software, on auto, automatically, auto, automatic, by itself,
  magically,
  by yourself, on your/its own, all by yourself/itself, on autopilot, without me,
  for me automatically
reset: return to normal,
  go to unity, set to unity,
  normal again, go normal, go/be/play normal again, go back to normal,
  to unity, unity, unity gain, to unity gain, at unity, zero out, to zero db, to neutral, neutral,
  reset, restore, back to default, default, to default, defaults, to the defaults, back to normal, back
  to defaults, set back, set back to default, back to their defaults, to their defaults, to defaults, factory
  settings, to factory settings, start over, original settings, to normal, back to the defaults, to default
  settings
restore: restore, bring back, put back, get back, recover, undelete, back, put, revert, return, reinstate,
  undo
read: reading, reading me, reading out, reading to me, confirm if/whether, verify if/whether,
  show/read/tell me/us only/just, show/read only/just, show to me, give to me, check if, see if, find out
  if, check whether, see whether, find out whether, tell me if, tell me whether, aloud, to me,
  for me, read back, read me back, read out loud, read, read out, read aloud, show, show me, give me, print,
  display, tell me, let me read, see, check, measure, find out, work out, calculate, let me know, i want to
  know, i'd like to know, get me, report

# What to do it to.
filler: filler crap/garbage/rubbish/nonsense/shit/junk,
  unnecessary/needless/useless/superfluous words like,
  words without meaning, words that mean nothing, words that don't mean anything,
  um/uh/er/erm noises/sounds/sound/noise, filler, fillers, filer, filers, filer words, filler word,
  filler words, filler sounds, um, ums, umm, umms, uh, uhs, uhm, uhms, er, ers, erm, erms, ah, ahs, hm, hmms,
  hesitation, hesitations, um's, uh's, filled pauses, verbal
  fillers, vocal fillers, ehm, ehms, err, errs, uhh, mhm, umming, ahing, erming, umming and
  ahing, ums and ahs, um and ah, ah's, er's, erm's,
  stalling/thinking/hesitation/hesitating/hesitant/filling/padding/placeholder/crutch/dithering/stopgap
  word/words/sound/sounds/noise/noises/phrase/phrases/expression/expressions/syllable/syllables/stuff,
  empty/meaningless/throwaway/junk/fluff/nonsense/garbage/parasite
  word/words/sound/sounds/phrase/phrases/expression/expressions,
  verbal/vocal/speech fat/flab/waffle/noise/noises/dross/chaff, ummy bits/parts, non words, non word
  sounds,
  verbal/vocal/spoken/oral/conversational
  tic/tics/crutch/crutches/filler/clutter/fluff/padding/junk/habits/ballast/debris/litter/garbage/static,
  speech tic/tics/crutch/crutches/clutter/fluff/padding/junk/habits/ballast/debris/litter/garbage/static,
  interjection, interjections, hems and haws, hemming and hawing, hem and haw, hemmed and hawed, hems and
  hahs, hemming, hawing, pause/gap/space/time/speech filler/fillers, pause filling words/sounds/noises,
  anything/everything/whatever/words/sounds/things/stuff people/we/they say/says just/only to buy/gain/fill
  time/space, um/uh/er/erm words/syllables/thing/things/stuff, dithering,
  filler stuff, filler words and sounds, filler noises, filler phrases,
  filler talk, mumbles, ummm, uhhh, uhhs, ummms, hmmm, vocalised pauses,
  vocalized pauses, um and uh, um and er, the word um, hesitating, hesitancy
disfluency: disfluency, disfluencies, non fluencies, speech/verbal/vocal/spoken
  disfluency/disfluencies/hiccup/hiccups/wobble/wobbles/bumps, ums and stutters, stumbles and ums
fluent: filler/um/uh/hesitation/stutter free, free of filler/fillers
# "The ums, uhs and the like": behind some fillers, it means all of them.
more such: and/or the like, and/or suchlike, and/or similar, and so on, and so forth, etc, et cetera, and
  whatnot, and/or that/those sort/kind/sorts/kinds of thing/things/stuff/sound/sounds, and/or similar
  things/sounds/words/noises/stuff, and/or things/stuff/anything/everything like that
# Words that some people say all the time. They count only where they stand for themselves.
habit word: you know, i mean, basically, literally, honestly, obviously, actually, totally, like, sort of,
  kind of
profanity: profanity, profanities,
  swearing, swears, cursing, curses, bad word, bad words,
  bad or offensive words, offensive or bad words, bad and offensive words, bad language, expletives,
  obscenities,
  explicit content, offensive stuff, offensive things, offensive parts,
  offensive bits, cussing, cuss, swear, curse, cursing and swearing, explicit stuff, expletive, obscenity,
  naughty/rude/dirty/cuss/foul/filthy/vulgar/offensive/obscene/profane/swear/curse/crude/coarse/explicit/indecent/inappropriate/improper/unsuitable/swearing/cursing/blasphemous/smutty
  word/words/language/term/terms/expression/expressions/phrase/phrases/vocabulary, d/f/s/c/b/n
  word/words/bomb/bombs, anything/something/everything
  rude/naughty/offensive/dirty/obscene/vulgar/sweary/explicit/foul/profane/indecent/crude,
  potty/sailor/gutter/locker mouth/language/talk/words, expletives and curses, cursed, cussed, cusswords,
  cussword, profanity word/words, swears and curses, adult/strong/colourful/colorful/spicy word/language,
  effing and blinding, bad mouthing, swearings and curses,
  nasty words,
  four letter words, four letter word, x rated words, bad words and swearing, blasphemy, salty language, adult
  words, slurs, slur,
  insults, swearwords, swearword, cursewords, curseword, whatever is offensive,
  whatever's offensive, offensive, vulgarities, vulgarity, swearings, cusses,
  sweary bits, sweary words, swearing bits, rude stuff,
  strong words, swore
sanitising: sanitise, sanitize, clean up, clean, censor, tone down, cleanse, purify, tidy up,
  wash
coarse language: language, vocabulary, tongue, mouth, choice of words
doubled: double, doubled, duplicate, duplicated, repeated, second of the, double word, doubled word, repeated
  word, duplicate word
repeats: where they/he/she/we/i trip/trips/stumble/stumbles over the same/a word,
  repeats words, say/says a word twice in a row, the same word
  double, a word double,
  double/doubled ands, the repeat, places/ones/parts/bits where he/she/they/i/we
  start/starts/begin/begins/say/says a/some word/words twice, places where he/she/they/i/we say/says the
  same word twice, the same word twice in a row,
  where they/he/she/i/we stutter/stutters/stammer/stammers/stumble/stumbles, said/say/says a word
  twice, say/says words twice, a word twice, stammering/stuttering bits/parts/moments/words, repeat a word,
  repeat a word or two, repeat some words, repeat words, repeat something, repeat the same word, repeated
  word, repeated words, repeats, repetitions, repetition, double words, duplicate words,
  stutters, stutter, stuttering, stammering, stammers, stammer, speech mistakes, speech
  errors, speaking mistakes, false starts, stumbles, repeated phrases, doubles, word repetitions, speech
  stumbles, stumbling, stumble, stumble over words, trip over words, tripping over words, duplicate word,
  double word, double phrases, doubled up
  words, words that repeat, words that i repeat, words i repeat, accidental
  repeats, accidental repetitions, repetition of words, repeated bits, word doubles,
  trip/trips/tripped/tripping/stumble/stumbles/stumbled/fumble/fumbles/fumbled over my/our/his/her/their
  word/words/tongue/sentences, fluff/fluffs/fluffed my/our/his/her/their line/lines/words,
  echoed/stuttered/stammered/twinned/redoubled/repeating/duplicated/doubled word/words/syllable/syllables,
  doubling/repeating/duplicating a/some/the/his/her/my/our/their word/words,
  repeats/repeated/doubles/doubled a/some/little/small/short/certain word/words, repeated/repeats
  single words, tongue tied, tongue twisted, the same word two times, the/a same word two
  times/twice running, same word two times running, same word two times in a row, said/says/say a word
  double, word double, words double, stutters and stammers, stutters and repeats, word
  duplicates/duplication/duplications/echoes/doubling/doublings, duplication, duplications, gets/get/got
  stuck on a/some word/words, word/words by mistake/accident twice,
  duplicates, immediate repeats, repeat myself, repeat ourselves, repeats himself, repeats herself, repeat
  themselves, repeating myself, repeating ourselves, said twice in a row, twice in a row, said twice, same
  word twice, the same word twice, speech slips, verbal slips, verbal stumbles, slips of the tongue, speech
  blunders, misspeaks, restarts, stutterings, speech glitches,
  words that are said twice in a row, words said twice in a row, same words twice, repeat
  themselves by accident, says the same word twice, say the same word twice, said the same word twice,
  doublings, accidentally doubled words, doubled, repeated accidentally, that got said twice, got said
  twice, that are said twice, a word is repeated
one of two: should appear/be/come only once, should only appear/be/come once, only once,
  into/to one, into a single one, into single words/ones, down to one, one of them, one, second,
  to a single one/copy/instance, into/to one copy/instance, to just/only one, down to just/only one,
  second one, other one, extra one, duplicate, copy, second time
silence: max pause/silence/gap/pauses/gaps/silences, max pause/silence/gap length, of room tone, of dead air,
  everything/anything/whatever that's/thats/which's/is silent/quiet/soundless/empty/dead,
  everything/anything that/which is silent/quiet/soundless/empty/dead, whatever's
  silent/quiet/soundless/empty/dead, quiet/silent/dead/empty/blank/soundless/speechless/wordless/noiseless
  bits/parts/spots/moments/patches/places/stretches/sections/segments/phases/periods/intervals/spells/pockets/zones/passages/bit/spot/moment/patch/stretch/phase/period/interval/spell/pocket/zone,
  waits, waiting, waiting around/about/time/times, wait times, long/endless/lengthy/eternal
  wait/waits/stop/stops/waiting, the/those/these/all stops, the/all spacing, spacing, spacings, the wait,
  breaks/stops/space/waits/silence/quiet between
  sentences/words/answers/phrases/lines, the quiet, break in speech, breaks/pauses/gaps/silences in
  speech/conversation, lag, lags, interval, intervals, rests, stalls, idle/down/thinking time/times,
  downtime, idle moments, thinking pauses/breaks, radio silence, pregnant pauses, quietness, voids,
  delay/delays between sentences/words/answers, lull/lulls in the conversation/talk, of
  nothing/silence/quiet/emptiness/nothingness, time between sentences/words/answers,
  breathing spaces, unfilled time, silence/pause gaps, spaces between words, pauses/gaps/silences/breaks in
  between, every/any/each bit of silence, every last bit of silence, empty/silent/dead/blank/quiet seconds,
  blank part/section, anything/everything silent/quiet/empty, maximum pause/silence/gap/pauses,
  maximum pause/silence/gap length, maximum length of the pauses, maximum length of pauses, long
  silence/silences/pause/pauses/gap/gaps/break/breaks, long quiet bits/parts, long quiet, hiatus,
  intermission, stillness, silent time, quiet time, moments of silence, moment of silence, periods of
  silence, seconds of silence, stretches of silence, pause times, pause length/lengths, length of the
  pauses, length of pauses, silence length, pause, pauses, silence, silences, gap, gaps, dead air, silent
  part, quiet gaps, dead space, awkward silences, awkward pauses, silent gaps,
  longer pauses, empty space,
  breaks, break, quiet part,
  lulls, lull, blank space, blanks, empty gaps, holes, breather, breathers, breathing room, breathing space,
  pausing, pauses between
  sentences, gaps between sentences, gaps between words, spaces between sentences, spaces, nothingness, dead
  silence, dead silences, dead time, awkward pause, awkward silence, awkward gaps, second pause, seconds
  pause, speech gaps, speech pauses, speaking pauses, some air, more air, empty air, silent
  air, white space, empty part, empty section, gap of silence, hole, void, delay,
  delays, emptiness, vacuum, hush, standstill, time with nothing
lengthy: longer than it/they need/needs/should/has/have to be, longer than it/they need/needs be, longer than
  necessary/needed/required,
  never ending, neverending, eternal, eternally, massive, enormous, immense, gigantic, huge,
  humongous, ridiculously/insanely/painfully/terribly/awfully/incredibly/unbearably/extremely/far/much
  long/big/large, oversized, excessive, overly long, over long, drawn out, long winded, too large, too drawn
  out, too wide, too extended, an eternity, take an eternity, last an eternity, get out of hand, out of
  hand, take too much time, hold us/it/things up, slow us/it/things/everything down, kill the
  pace/flow/energy/mood/rhythm, way/far/much too big/large/wide,
  too long, way too long, drag, drags, drag on, lengthy, endless, forever, take forever, last forever,
  take too long, last too long, are too long, go on too long, go on forever, too big, dragging, dragging on,
  taking too long, are endless, too lengthy, overlong, take ages, go on and on, take up too much time,
  for ages/ever/eternities, for so/too long
each end: both/each/either end, both ends, the start and the end, start and end, beginning and end, the
  beginning and the end
edges: heads and tails, heads, tails, begin, finish, begin and end, beginnings and ends, begin and finish,
  from start and from end, first and last second, beginning and end, start and end, beginning and the end,
  start and the end, both ends, ends, edges, start, beginning, end, head, tail, head and tail, start and
  finish, end and beginning, end and start, at both ends, leading and trailing, leading and trailing ends,
  front and back, front and the back, front and end, very start and very end, very beginning and very end,
  first and last moments, opening and ending, opening and closing, before we start and after we finish, before
  we start, after we finish, before the first word and after the last word, before the first word, after the
  last word, before and after, before anyone speaks, before anybody speaks, after everyone stops talking,
  outer ends, intro and outro silence, either end, at either end, each end, start and the finish, empty start
  and end, empty ends, around the recording, around the episode, before i start, before i start
  talking, before i speak, before we start talking, before anyone talks, before the talking starts, before the
  talking, before it starts, before the start, after the end, after the talking stops, after the talking,
  after i stop, after we stop, after we stop talking, before and after the talking, before and after we talk,
  on either side, on both sides, both sides, at the edges, on both ends, from both ends, both the start and
  the end, both the beginning and the end, both start and end, both beginning and end, first and last, start
  or end, beginning or end, the start, the end, very beginning and end, opening silence, start & end
leading edge: up front, at the very front/top/start/beginning, the very front/top,
  before i/we/he/she/they begin/begins to speak/talk, before i/we/he/she/they start/starts to
  speak/talk, leading, the start/beginning, begin, start, beginning, head, front, very start, very beginning,
  opening, before i/we/anyone/anybody/it/he/she start/starts/speak/speaks/talk/talks, before i/we start
  talking/speaking, before the first word/talking/start, before the talking/speaking starts
trailing edge: trailing, the end/finish, finish, end, tail, very end, ending, after i/we/everyone/he/she
  stop/stops/finish/finishes, after i/we stop/finish talking/speaking, after everyone stops talking/speaking,
  after the last word, after the talking/speaking/end, after the talking/speaking stops/ends
breathing heard: one hears, one can hear, one keeps hearing,
  i can't stand/bear hearing, i hate hearing, hear, can hear, keep hearing, always hear, hears,
  still hear, i keep hearing, you can hear
breaths: draws/draw/drawing in air/breath,
  gasp/gasps/gasped for air/breath, gulp of air, big gulp of air,
  breathes in, breathes out, this/that/the one breath, this/that breath/inhale/gasp,
  noise/noises/sound/sounds of the breath/breaths/breathing,
  gasping for air/breath, noise/noises/sound/sounds of breathing/breath/breaths/inhaling, when/while
  they/he/she/we/i/people breathe/breath/breathes, breathing before every/each sentence/word, breathe in,
  breathing in, breath in, breathe out, hhhh, huffing, puffing, panting, gulps of air, breaths, breath,
  breathing, breath noise, breath noises, breath sounds, breathing noises, inhales, gasps,
  breathing noise, heavy breathing, loud breathing, loud breaths, breathe, breaths in between, gasping, gasp,
  inhaling, exhaling, inhale, exhales, exhale, sniffs, audible breaths, audible breathing, respiration,
  inhalation, inhalations, exhalation, exhalations, sucking in of air/breath, sucking in air/breath, sucking
  air in, sucking in the air, sucks/suck/sucked in air, sucks/suck/sucked air in, intake/intakes of air, air
  intake/intakes, taking in air, taking air, take/takes air, taking a breath, taking breaths, taking breath,
  take/takes/took a breath, take/takes breaths, takes a deep breath, taking a deep breath, taking deep
  breaths, catching breath, catching my/his/her/our/their breath, catch/catches my/his/her/our/their breath,
  drawing breath/breaths, draw/draws/drew breath, draw/draws a breath, drawing a breath, wheeze, wheezes,
  wheezing, wheezy, pant, pants, snort, snorts, snorting, sniff, sniffing, sniffle, sniffles, sniffling,
  snuffling, gulp/gulps/gulping/gulped for air, gulping air, gulps air, gulp air, lung noise/noises/sounds,
  lungs, hyperventilating, hyperventilation, breathy sounds/noises/bits, airy sounds/noises, huff, huffs,
  puffing and panting, huffs and puffs, huff and puff, huffing and puffing, breathing in and out, in
  breaths, in breath, out breaths, out breath, breath intake, inhale sounds/noises, inhaling sounds/noises,
  exhale sounds/noises, exhaling sounds/noises, sigh, sighs, sighing, sighed, breather noises, heavy
  breather/breathers, loud breather/breathers, mouth breather/breathers, noisy breather/breathers, breathes
  like a horse/dog/train/walrus/whale, snore, snoring, gasps and sighs,
  breathing sound/sounds, air being sucked in, breath taking, aspirating, aspiration, respiratory
  noise/noises/sounds, breathing of everybody/everyone/people, how people/we/they/he/she/you/i
  breathe/breathes/inhale/inhales/inhaled, how the people/speakers/others breathe/inhale, how
  people/we/they/he/she/you/i take/takes air/breath, how the people/speakers/others take air/breath,
  deep/big/huge/long/sharp/quick/massive/enormous/giant/short/little/small
  breath/breaths/gasp/gasps/inhale/inhales/intake/intakes/gulp/gulps/inhalation/inhalations,
  intakes of breath, breath intakes, mouth breathing, breath sound, breathes
plosives: explosion/explosions with/on/at each/every p/b, thump/thumps/pop/pops/bang/bangs/puff/puffs with/on/at
  each/every p/b,
  p and b sounds, popping/hard/harsh/explosive/strong p/b sounds,
  popping/hard/harsh/explosive/strong p and b
  sounds,
  thump/thumps/booms on/of the p/ps/p's,
  puff/puffs/burst/bursts of air,
  plosive, plosives, p pop, p pops, pop, pops, popping, popping p, popping ps, popping p's, plosive
  sounds, plosive pops, mic pops, mic pop, popping noises, plosive noises, p sounds, plosive
  bursts, pops from the microphone, pops from the mic, microphone pops, popped p's, popped ps, p's popping,
  explosive p's, hard p's, b and p sounds, popping noise, popping sound, pop noise, pop noises, pop sounds,
  puh/buh puh/buh sounds/noises, puh/buh puh/buh, puh sound/sounds/noise/noises,
  gust/gusts/blast/blasts/jet/jets/whoosh/whooshes/rush/rushes of air/wind, air
  blast/blasts/burst/bursts/pop/pops, low frequency bursts/thumps/pops, low frequency bursts/thumps/pops on
  b/p and b/p, little/small/mini explosions, plop, plops, plopping, plopping noise/noises/sound/sounds,
  popping letters/consonants/sounds, exploding/explosive/booming/bursting/hard/harsh/strong
  letters/consonants/ps/bs, popping from/on the mic/microphone, mic/microphone popping, mic/microphone from
  popping, mic/microphone blasts/thumps/booms, popping mic/microphone, wind on/in the mic/microphone,
  blowing into the mic/microphone, spitting into the mic/microphone, breath blasts,
  pops from my p's, pops in my p's, pops on my p's, pops of my p's, pops in the p's
ps: p and b, p and b sounds, b and p sounds,
  b or p, p or b, a word with b/p, a word with b/p or p/b, words with b/p or p/b, a p,
  words with p, with a p, a p word, p words, p's and b's, ps and bs, on his/her/their/my/our p/ps/p's, p,
  every/each p/b, the letter p and b, letters p and b, letters like p and b, consonants, hard consonants,
  letters, some letters, certain letters, hard letters, a p or b, a p or a b, p's or b's, t's, p t and k, a
  hard consonant, p/b at the start, some consonants, certain consonants, words starting/beginning with p/b,
  words that start/begin with p/b, a word starting/beginning with p/b, a word that starts/begins with p/b,
  anything with a p/b, on every/each/any p/b, at every/each/any p/b, at/on/with the ps/bs/p's/b's, in
  every/each p/b word,
  ps, p's, b, b's, bs, the letter p/b, letter p/b, b and p, p
  sound, p sounds
pops: make/makes a thump/bang/boom/pop/thud/bump/noise, make/makes a thump/bang/boom/pop/thud/bump/noise
  each/every time,
  go/goes pop, go/goes pop pop, go/goes pop pop pop, is/are an/like explosion/explosions, is like an
  explosion, booms, it/there pops, there's/theres a little/small/loud
  explosion/bang/pop/punch, there's/theres an explosion, there is an explosion, the mic/microphone
  pops/booms/thumps, is like a punch, are like punches, sound/sounds like someone/somebody
  hitting/punching/kicking/blowing the/into mic/microphone, sound/sounds like someone/somebody blowing into
  the mic/microphone, sound/sounds like explosions/punches/bangs, bang, bangs, punch, punches, kick, kicks,
  sound/sounds like a punch/punches/bang/bangs/explosion, pop, pops, popping, popped, explode, explodes,
  exploding, boom, booming, burst, bursts, blow, blows, thump, bursting, banging, thumping, thud, thuds,
  thudding, plops, plopping, spit, spits, spitting, spits into the mic/microphone, spit into the
  mic/microphone, hit/hits the mic/microphone like a punch/hammer/fist, go/goes bang/boom/off,
  go/goes off like a bomb/firework/explosion/gun/cannon, go/goes off like a little/small
  bomb/firework/explosion, burst/bursts in my/the headphones/ears, make/makes my/the
  speakers/loudspeakers/headphones/woofer jump/rattle/shake, hits like a punch, overloads the
  mic/microphone, make/makes the mic/microphone pop/boom/thump, blow/blows into the mic/microphone, my/the
  speakers/loudspeakers/headphones/woofer/woofers/subwoofer
  jump/jumps/shake/shakes/rattle/rattles/boom/booms, you/i/we notice/hear it at/on/with/in, is/are hitting
  the mic/microphone, is/are popping/exploding/booming/banging/bursting/thumping, hitting the
  mic/microphone, hit/hits the mic/microphone hard, explosive, is/are explosive, thumps, hit the mic, hits
  the mic
whenever: everytime, when, while, whenever, whilst, where, wherever, as long as, every/each time,
  only when/while/where
own sound: mic, microphone, mike, mics, track, channel, side, end, voice, speech, part, parts, recording,
  audio, sound, lines, bits, sentences, words, talking
centred: return/go/move/come back to the middle/centre/center, return to the middle/centre/center,
  centre/center/recentre/recenter/centralise/centralize, dead central,
  back in/to the middle/centre/center,
  dead centre/center, in/into/to/from the very middle/centre/center, right in the middle/centre/center, back
  to mono, to mono, go mono, switch to mono, make/be mono, mono again, mono please,
  come/comes/coming from the middle/centre/center, in/from/to the middle/centre/center, in/from the
  same place/spot, mono, in mono
only heard: while i check, while i listen, while i edit, while i log, while i proof, while i scrub, while we
  check, while we listen, while we edit, while we log, while we proof, while we scrub, when i check, when i
  listen, when i edit, when i log, when i proof, when i scrub, when we check, when we listen, when we edit,
  when we log, when we proof, when we scrub, as i check, as i listen, as i edit, as i log, as i proof, as i
  scrub, as we check, as we listen, as we edit, as we log, as we proof, as we scrub,
  only/just for checking/proofreading/reviewing, for checking,
  while/when/as i/we proofread/review/work, while/when/as i/we check/read/review/correct/edit it/this/along,
  while/when/as i/we check/read/review/correct/edit/proofread the text/transcript/words, while i'm/we're
  proofreading/reviewing/reading, while/when/for proofreading/reviewing,
  but only/just for me/us, but only/just for listening, not change it, not change it just/only for
  me, without changing/touching it/anything, without changing/touching the recording/episode/file, don't
  change/touch the recording/episode/file itself, don't change/touch it/anything,
  change only/just what i hear, only/just change what i hear, change only/just what i hear and not the
  file/recording/episode, only/just what i hear, only/just what i hear not the file/recording/episode, change
  nothing in the file/recording/episode, not the file itself, not the export, just on my side/end, only on my
  side/end, only here, only in the player, just in the player, in the player only, for my ears only, only for
  my ears, only for my me, just for my ears, just for my me, only for myself, just for myself, only/just for
  now, for proof listening, while/when i'm/we're listening, while/when i'm/we're checking, while/when
  i'm/we're editing/working/transcribing/typing, while/when i type/transcribe/take notes, only/just while i
  check, only/just while i check it/this, only/just while i'm checking it/this, not the mix, without touching
  the mix, leave the mix alone, while i write it/that down, while i type it out, for transcribing, to
  transcribe it, only to check, just to check,
  only/just while/when listening, only/just when i listen, only/just while i listen, while/when listening,
  only/just for listening, only/just for me, for listening, not in the
  file/recording/export/episode, not the recording/episode/file, don't change/touch the
  recording/episode/file, leave the recording/episode/file as it is
own ears: while/when/as i/we proofread/review/work,
  while/when/as i/we check/read/review/correct/edit it/this/along,
  while/when/as i/we check/read/review/correct/edit/proofread the text/transcript/words, while i'm/we're
  proofreading/reviewing/reading, while/when/for proofreading/reviewing,
  only/just for listening, only/just for me, not in the file/recording/export/episode,
  for listening, while listening, my
  headphones/headset/earphones/earbuds/earpods/hearing/laptop/phone/tablet/computer/speakers/loudspeakers,
  my desk/end/side/office/ears/eardrums/airpods/cans, my laptop's, someone's/somebody's at the door, the
  kids/baby/children/dog/cat/husband/wife/neighbours/neighbors is/are sleeping/asleep, headphones are on,
  change only/just what i hear, only/just what i hear, on my end/side, i'm listening, i am listening, when i
  listen,
  in/on/with/without headphones/earphones/earbuds, for me, asleep, sleeping, fell asleep, is/are/sleep/sleeps
  in bed, woke up, wakes up, neighbour, neighbours, neighbor, neighbors, next door, on the/a
  train/bus/plane/tram, in the/a library/office/cafe/café, in a noisy cafe/café/room/office/place, while i
  listen/edit, while i'm listening/editing/working, don't change/touch the recording/episode/file, not
  the recording/episode/file
other ears: for good, in the final file/episode/recording, not just/only while/when i/we listen/edit/check,
  not just/only for me/us, listener, listeners, complained, complaint, complaints,
  actual/finished/exported/final file, the
  file, export, exported, upload, uploaded, published, audience, other podcasts/shows
plays: plays, is playing, is played, runs, is running, goes, is, are, sounds
language: english, the english, language, the language, speech, the talking, talking, dialogue, the dialogue,
  this, it
not louder than: should/must not be louder/quieter than, shouldn't/mustn't be louder/quieter than,
  but not louder/quieter than, not louder/quieter than, not as loud/quiet as, but not as
  loud/quiet as, but no louder than, without being louder than, but still quieter than
one of them: one side, one guy/man/woman, one of us, one of them, one of the speakers/voices/two/people, one
  speaker, one voice, one person
other of them: one, the second one, the other, the other one,
  the other person/speaker/voice/guy/man/woman/side, the
  second/next person/speaker/voice, another, another one
adjusting: reach/reaching for the volume/knob/remote/slider/dial, reach/reaching for the volume
  knob/control/button/slider,
  turn/turning/adjust/adjusting/change/changing/ride/riding/touch/touching/correct/correcting the volume,
  turn/turning/adjust/adjusting/change/changing/ride/riding/touch/touching/correct/correcting the volume
  knob/control/slider, turn/turning/adjust/adjusting/ride/riding/touch/touching the
  knob/sound/level/levels/dial/slider, fiddle/fiddling/play/playing with the
  volume/knob/sound/level/levels/dial/slider/remote, fiddle/fiddling/play/playing with the volume
  knob/control/slider, turn/turning it up and down, turn/turning it up and then down, turn/turning the
  volume/sound up and down, turn/turning the volume/sound up and then down
keeping on: i/we/you/people/listeners keep/keeps, i/we/you/people/listeners constantly/always,
  i/we/you/people/listeners constantly/always have to, i/we/you/people/listeners have to constantly/always,
  i/we/you/people/listeners have to keep, i'm/we're constantly/always/forever, i/we can't/don't stop
somebody: someone/somebody, someone/somebody in there/here/it, one person, one speaker/voice/guy/man/woman,
  one of us/them, one of the speakers/voices/people/guests/two/three/hosts, one of the voices in there/here/it
contrary: isn't, is not, not, doesn't, does not, aren't, are not, not at all, isn't at all, the opposite, is
  the opposite, just the opposite, quite the opposite, the reverse, the other way round/around
giving: give, leave, allow
letting rest: let it/this/that/him/her/them/us/people breathe/rest/settle, let it/that sink in, hold,
  hold for, wait, wait for, pause, pause for
letting: let, have, allow
needing: needs, need, could/can use, could do with, deserves, wants, should get, gets, must get, should
  have, must have, should take, has to take, ought to have
resting: to sink/settle in, to work/breathe/settle/rest/land/resonate/unfold/echo, sink in, breathe, settle,
  stand, hang, hang in the air, linger, land, resonate, to stand, to hang, to hang in the air, to linger,
  stand alone, stand for itself, room/space/time to breathe/land/work, time, space, room, air
taking time: take, have, make, leave, wait, pause, get
muffled: muffled, muddy, tinny, boxy, woolly, wooly, mushy, nasal, hollow, honky, shrill, canned, boomy,
  metallic, plasticky, murky, foggy, stifled, veiled, blanketed, muffled up, honking, tinny and thin, thin
  and tinny
each word: some single words,
  on every/each word, for every/each word, per word, word by word, word for word, from word to word, of
  every/each word, every single word, each single word, each individual word, the individual words, individual
  words, the single words, words one by one, all the single/individual words, word volumes, my/our/his/her
  words, the volume/loudness/level of the/every/each/single/individual word/words, the volume/loudness/level
  of every/each single/individual word, the volume/loudness/level of the single/individual words,
  volume/loudness/level per word, volume/loudness/level word by word, within a/the/my/our/his/her
  sentence/sentences, within sentences, the word volume/volumes/level/levels, single word volumes,
  each/every word, all words, all the words, the words, words, single words
just that: that/this one line/sentence/bit/word/part,
  only/just this/that/it, only/just this/that one, only/just that part/bit/line/sentence/word, this/that one,
  this/that one only, this only, that only
noisy: hisses, hums, buzzes, rumbles, is hissing/humming/buzzing/crackling/rumbling, noisy, full of noise,
  so much noise
other podcasts: other/all/most podcasts/shows/episodes, all other podcasts/shows, the other podcasts/shows
badly: not good, not well, not so good/well, not very good/well, badly, hardly, barely
wildly: heavily, noisily, audibly,
  into/in/on the mic/microphone,
  every/each time i/we/they say a p/b, every/each time he/she says a p/b, whenever i/we say a p/b, like
  a horse/dog/train/pig/walrus/whale/steam, before/when/after/while we/i/they/you talk/speak/start/begin,
  keep, keeps, keep on, keeps on, won't stop, can't stop, without end, non stop, nonstop,
  at me/us/you/everyone/everybody/people, right at me/us/you, in/into my/our/your face/ear/ears,
  right/straight in/into my/our/your face/ear/ears, through the whole/entire
  thing/episode/recording/show/interview, the entire time, at the top of his/her lungs/voice,
  before/when/after/while he/she talks/speaks/starts/begins, in the headphones/ears, before/after every/each
  sentence/word, in every sentence, like crazy/mad/hell, terribly, badly, horribly, awfully, a lot, all the
  time, the whole time, constantly, so much, so hard, so loudly, too much, too hard, really badly, in my
  headphones, on my headphones
popping ps: de pop, depop, p's are popping, p's pop, ps are popping, i pop my p's, p's are too
  hard/harsh/strong
plosive repair: de pop, depop, de popper,
  plosive/plosives/pop/popping thing/stuff/option/setting/feature/function/correction/effect,
  plosive remover/suppressor/suppression/reducer/control/cleanup, de plosives, deplosives, de popping,
  depopping, pop remover/suppressor/suppression/reducer/reduction/guard, pop filter after
  the fact, pop/wind screen/shield, foam thing,
  plosive repair, plosive fix, pop removal, deplosive, de plosive, plosive
  removal, pop repair, repair of plosives, plosive filter, pop filter, pop fix, plosive reduction, plosive
  treatment, plosives repair
word correction: word by word volume correction, word by word correction,
  correct/fix the volume of each/every/single/the word/words automatically, volume correction
  for words, volume correction for the/single words, volume of single/the words to be corrected,
  correcting the volume of every/each single word,
  correcting the volume of every/each/single word,
  per word volume correction/levelling/leveling/control/thing, per word correction/levelling/leveling, word
  volume thing/stuff/option/setting/feature/function/levelling/leveling, volume correction/levelling/leveling
  per word, correction/correcting/adjusting/adjustment of every/each/single/individual word/words, adjusting
  the volume of every/each/single/individual word/words, automatic word volume/volumes, automatic word volume
  correction,
  volume correction of words, correction of the volume of words, correcting the volume of
  words, volume correction of the/single words, correction/correcting of the/single word volumes, correcting
  the volume of the/single words, word volume correction, word volume, volume correction, word correction,
  word volumes, correction of word volumes, correcting word volumes, word
  volume fix, word volume repair
word levelling: ride/riding the/individual/single words, ride/riding the individual/single words,
  level/even/balance/smooth each/every word, level individual words, level single words,
  word volume correction, amount/strength/level/degree of word levelling/leveling,
  amount/strength/level of the word
  levelling/leveling,
  word levelling, word leveling, levelling of words, leveling of words, levelling, leveling,
  word by word levelling/leveling, levelling/leveling/evening out of/between the/single/individual words,
  levelling/leveling of the/single/individual words, evening out the/single/individual words, evening out of
  words, evening out words, levelling/leveling the/single/individual words, levelling/leveling word by word,
  word balancing,
  word level, word levelling amount, word leveling amount, level the words, level words, levelling amount,
  leveling amount, word evening
auto level: leveler, leveller, the leveler, the leveller,
  auto gain, autogain, auto leveler, auto leveller, automix, auto mix, automixer, auto mixer, agc,
  ride the fader/faders/levels/gain/volume/volumes, ride levels/gain/faders, speaker leveler/leveller,
  levelling/leveling between/of speakers, levelling/leveling between the speakers,
  nobody is louder than the others/rest, nobody is louder than others, nobody is louder, automatic
  levels/volumes/loudness, auto level/levelling/leveling thing/stuff/option/setting/feature/function,
  automatic volume/loudness/level balancing/matching/adjustment/adjusting, automatic balancing/matching of the
  speakers/voices, speaker balancing/matching, voice levelling/leveling/balancing/matching, balancing of the
  speakers/voices, auto levels, auto volume, the automatic levels/volumes, level matching, volume matching,
  nobody should/must stick/stand out, nobody sticks/stands out, nobody should/must be louder/quieter, nobody
  should/must be louder/quieter than the others/rest, nobody should/must drown the others/rest out, nobody
  should/must drown out the others/rest, nobody should/must dominate, nobody should/must be too loud/quiet, no
  one should/must stick/stand out, no one sticks/stands out, no one should/must be louder/quieter than the
  others/rest, the balance between them/us/speakers, the balance between the speakers/voices/people/two/three,
  the balance of the speakers/voices, balance between them/us/speakers/voices, loudness matching,
  levelling/leveling of the speakers, auto level, auto levelling, auto leveling, speaker auto level, speaker
  levelling, speaker leveling, automatic levelling, automatic leveling, automatic speaker levels, auto
  balance, autolevel
everyone else: everybody else, everyone else, everyone else's, everybody else's, all the others, all others,
  the remaining speakers/people/voices,
  the others, the other speakers/people/voices, the other two, the rest of us/them, the rest
everyone: all three/four/five of them/us, all three/four/five, all three/four/five
  voices/speakers/people/talkers, the
  three/four/five of them/us, each of them/us, every/each voice, every person, all of them, all the
  talkers/participants/guests, all participants, every participant, every one of them/us, the voices,
  our/their/my voices, everyone's voices,
  all the voices/speakers/people, everyone, everybody, everyone's, everybody's, all speakers, all
  speakers', all of us, us all, all voices, the speakers, each speaker, every speaker, both of us
speakers: the channels, both mics, both microphones, both channels, two mics, two microphones, two channels,
  the two mics/microphones/channels, both/two speakers' mics/tracks,
  from speaker to speaker, from person to person, from voice to voice,
  they should/must all/both, they all, they both, we're all, we are all, us all,
  the speakers/people,
  between the speakers/voices, between us all, between both/them, two voices, two speakers, both
  voices, both speakers, voices apart, their/the/our voices/volumes/levels/mics/microphones,
  one of us, one of them, one speaker, one voice, some of us, speakers, voices, people, everyone, everybody,
  talkers, talker, presenters, panelists, panellists, contributors, both talkers, both people, both persons,
  the two/three speakers/talkers/voices/people/persons, all three speakers/talkers/voices/people/persons, the
  three/four of them/us, two/three/four talkers/people/persons, them both, person to person, interviewer and
  interviewee, people's voices/levels/volumes, persons' voices, everybody's voice/voices, everyone's
  voice/voices, between people/speakers/voices/persons, between the people/persons/two/three, between host and
  guest, between the host and the guest, between us,
  hosts, guests, persons, speaker levels, participants, speaker volumes, speakers' levels, speakers' volumes,
  voice levels, the two of us, all speakers, us, both, both of us, all of us, the two of them, both of them,
  hosts and guests, host and guest, everyone's volume, everybody's
  volume, everyone's level, everybody's level, everyone's levels, each other, one another
voices: radio voice, radio voices, voices, voice, speech, sound, sound quality, audio, speakers,
  audio quality, quality, vocals, it, us,
  how we/i/they sound, how everyone/everybody sounds, the way we/i/they sound, our sound, tone, tone of
  voice, timbre, our tone, vocal, vocal sound, speech sound, our speech, the talking, the speakers' voices,
  the voices of both/everyone/everybody,
  dialogue, the dialogue,
  me, my voice, our voices, my audio, everybody, everyone
master: main out, main outs, main bus, master out, two bus, 2 bus, mix out, main mix,
  total,
  recording/episode/file/audio itself, episode's, recording's, podcast's, show's, programme's,
  show, interview, programme, broadcast,
  whole/entire/full/complete program/conversation/file, the file, the
  programme/program, the/my/an export, exports, result, exported/finished/final file, finished/final export,
  it all, all of it, final mix/output/volume/level/master, finished mix, total mix/level,
  total sound, master, master gain, master volume, master level, master fader, overall volume, overall level,
  this episode/recording/podcast/show/interview/programme/program/file, main fader/level/output/channel/gain,
  master bus/channel, stereo bus, mix bus, output level/gain/volume, complete/full
  episode/show/recording/podcast/mix/thing/programme/interview, entire/whole
  show/programme/podcast/interview/sound/output/track/production, final
  result/episode/recording/podcast/show/programme, finished product/episode/recording/podcast/show/programme,
  on the whole, all in all, all told, the whole mix/output, the full thing, everything together, everything in
  total, general volume/level/loudness, total loudness, everything in the recording/episode, volume of
  everything, level of everything, loudness of everything, volume/level/loudness overall, overall output,
  overall loudness, overall gain, main volume, whole episode, entire episode, whole recording, entire
  recording, whole thing, everything, master output, episode, recording, podcast, total volume,
  volume of the whole episode, volume of the episode, volume of the recording, sound overall, overall sound,
  output, mix, whole mix, entire mix, overall mix, everything overall, overall
music: music, background music, song, soundtrack, jingle, intro music, backing track, background track, music
  level, music volume, background music level, background music volume, musical bed, background
  song, background tunes, tune, background tune, musical background, songs, instrumental, backing music,
  melody, melodies, accompaniment, musical accompaniment, background melody, melody in the background,
  melody behind us/me/them, music behind us/me/them/it, music under us/me/them/it, music bed/beds, beats,
  theme tune/song/music, title music/tune/song/melody, opening/closing/intro/outro theme/tune/song/melody,
  musical score, radio music, lounge music, elevator music, cafe music, band in the background, piano in the
  background, guitar in the background, piano/guitar/violin/string/orchestra music, song/songs/tune/tunes in
  the background, tunes, jingles, playlist, singing in the background, somebody/someone singing, muzak,
  soundtracks, musical underlay, musical layer,
  underscore, music track, music in the background, music underneath, bgm, background score, music volume
  level
noise: 50/60 cycle hum/buzz, hz hum,
  background,
  pc/computer/laptop/mac/car/bathroom/kitchen/extractor fan, noise/noises/sound/sounds of/from/in the
  background/room/street/fridge/kitchen/heater/traffic/road/office, noise/noises/sound/sounds of/from
  fridge/kitchen/heater/traffic/road/street, noise/noises/sound/sounds behind,
  noise/noises behind it/us/me/them, noise/noises behind the talking/speech, noise bed, bed of noise,
  traffic/noise/noises/cars/birds/children/rain/people outside, atmospherics, interference, disturbance,
  whirr, whir, drone, droning, whine, whining, murmur, murmuring, rustle, rustling, rattle, rattling,
  refrigerator, fridge, ventilation, ventilator, air conditioner, buzzing sound, humming sound,
  hissing sound, background noises and hum, noisy background, cars, construction
  noise, heater, noise, hiss, hum, room noise, room tone, noise layer, ambience, noises, noise level,
  background noise level, background hiss, white noise, static, buzz, buzzing, humming, fan noise, street
  noise, traffic noise, hissing, rumble, rumbling, room hum, mains hum, noise in the back, noise floor, air
  conditioning, air con, ac noise, fan, wind noise,
  wind, crackle, crackling, background rumble, background
  static, background racket, humming noise, buzzing noise, hissing noise, computer noise, fridge noise,
  dishwasher, washing machine, tumble dryer, tumble drier, boiler, radiator, kettle, coffee/espresso
  machine, coffee maker, blender, microwave, hoover, hoovering, vacuum cleaner, vacuuming, lawnmower, lawn
  mower, mower, mowing, mowing the lawn, leaf blower, chainsaw, drilling, hammering, sawing, jackhammer,
  roadworks, road works, building works, extractor, extractor/cooker hood, air vent, air vents,
  vents, aircon, air condition, air conditioning unit, fans, projector, hard drive, generator, traffic jam,
  background babble/voices/conversation/conversations/talking/murmur, chatter, chattering, chatter
  from the next room, chatter from next door, chitchat, chit chat in the background, babble, babbling,
  hubbub, din, racket, commotion, clatter, clattering, clinking, clanking, clank, whoosh, whooshing, swoosh,
  swooshing, whizzing, whirring, roaring, scraping, grinding, gurgling, bubbling, sizzling, squealing,
  rattles,
  rushing/whooshing/whirring/roaring/grinding/scraping/crackling/rattling/droning/whining/rustling/ticking/beeping/electrical/electronic/electric/constant/low/deep/high/pitched/strange/weird/odd/funny/outside/environmental/environment/ambient/unwanted/disturbing sound/sounds/noise/noises/hum/buzz/tone, surrounding/outdoor/background sound/noise/noises/hum/buzz/tone, high pitched sound/noise/tone/whine/whistle,
  room/kitchen/office/street/background/outdoor/surrounding atmosphere/atmos/ambience/acoustics/sounds,
  atmosphere of the room/kitchen/street/place, surroundings, sounds around us/me/them,
  noise around us/me/them, noises around us/me/them, sounds from outside/around/upstairs/downstairs,
  noise/noises from outside/around/upstairs/downstairs, sounds/noise/noises from next door,
  sounds/noise/noises from the next room, sounds/noise/noises from the
  neighbours/neighbors/kids/children, racket behind us/me/them, racket behind the voices, noise
  behind the voices/speakers, noises behind the voices/speakers, everything/anything behind the
  voices/speakers/speech, whatever is behind the voices/speakers/speech, mains, mains buzz, ground/earth
  loop, ground/earth loop hum, 50/60 hz hum, 50/60 hertz hum, tape hiss, mic/microphone hiss/hum/noise/buzz,
  hissy background, static noise, static sound, background crackle/clatter/din/hubbub/chatter, ventilation
  noise/sound/system, cooling fan, fan sound/sounds/whirr, much noise/noises, the wind, windy noise/noises,
  gusty wind, cars driving/going/passing past/by, trucks/lorries/buses/trains/planes
  driving/going/passing/flying past/by/over/overhead, cars/trucks/lorries/buses/trains/planes passing,
  people talking in the background, people chatting in the background, somebody/someone talking in the
  background, noisy neighbours/neighbors/room/street/place/environment, noise pollution, sound pollution,
  loud surroundings, interference noise, phone interference, electrical interference, hum and hiss, hiss and
  hum, hum and buzz, buzz and hum, 50/60 hz, 50/60 hz/hertz mains, 50/60 hertz, background
  noise/noises/sound/sounds from the fridge/street/traffic/kitchen,
  traffic, room sound, denoise
background: the room, background
layer: the voices/vocals/dialogue/speech from, the voice/dialog from,
  on/onto/to/into/as its/their/a/an own/separate/different/dedicated
  stem/stems/bus/lane/channel/aux/strip/file, off the dialogue/dialog/speech/voices/vocals/talking/conversation, from the dialog,
  voice/voices/speech and, and voice/voices/speech, layer, on its own layer, onto its own layer, on a
  separate layer, own layer, separate layer, from the speech, from the voice, from the voices, apart, off,
  out, own track, separate track, from speech, from voice, from voices, from the talking, onto its own track,
  on its own track, onto a separate track, onto a layer, from it, from the rest, from the spoken parts, from
  the speakers, from the dialogue, from the conversation, from our voices, from the vocals,
  speech, voices, on a track of its own, on a layer of its own, onto a track of its own, on another track, on
  another layer, on a new track, on a separate one, as a separate track, as a separate layer, as its own
  track, as its own layer, as separate, into its own track, into its own layer, into a separate track, into a
  separate layer, separately, by itself, on its own
player volume: my phones,
  playback,
  what i/we hear,
  vol, not the recording/episode/podcast/file, but not the recording/episode/podcast/file, but
  don't change/touch the recording/episode/podcast/file, so i/we can hear it/them/him/her/you/something,
  player volume, volume of the player, player's volume, playback volume, volume of the playback, monitor
  volume, headphone volume, headphones volume, listening volume, player level, output volume, player,
  on my end/side, at my end, on this end, what i'm/we're hearing, what reaches my ears, playback sound, sound
  of the playback/player, sound here, listening loudness, monitoring, monitoring level/volume, monitor level,
  headphone/headphones/headset level, playing volume, laptop volume, speaker output, my cans, cans, my
  airpods, airpods, my earpods, earpods, earphone/earbud/headset volume, volume in the player, volume in my
  earphones/earbuds/airpods, volume for me, volume here, volume of what i hear, volume while/when i listen,
  volume while/when listening, volume on my side, in the player, in my
  headphones/earphones/earbuds/headset/airpods, in my speakers, on my speakers/headphones/laptop/computer, my
  laptop speakers, my computer speakers, my laptop's speakers, the sound for me, sound for me, the sound in my
  ears/headphones,
  monitors, my monitors, monitor, headphones, my headphones, earphones, my earphones, earbuds, my earbuds,
  headset, my headset, my speakers, loudspeakers, my loudspeakers, loudspeaker, studio monitors, volume on my
  end, volume in my ears, volume in my headphones, volume in my headset, my volume, preview volume, player's
  loudness, playback level, playback loudness, sound in my headphones, listening level
as loud: as loud, times as loud, as loud as now, as loud as before, times the volume/level/loudness, the
  volume/level/loudness
how high: how high, how much, how loud, how strong, how fast, how far up, what, what's, what is, what level,
  at which, which level/volume/percentage, what level/volume/percentage is, to what level/volume, how
  strongly, at what level/volume/percentage, how much is, how many db/decibels/percent, how many
  db/decibels/percent is, what's the level/volume of, what is the level/volume of, what's the current, what is
  the current,
  what volume, at what, where is, what percentage
both: both, both of them, each, together
plain volume: volume, volume level, sound volume
volume: lav, lavalier, lav mic,
  channel, channel strip, track, channel fader,
  clip gain, clip volume, region gain,
  oomph, integrated loudness, db, decibel, decibels, volume, level, loudness, gain, fader,
  volume level, levels, sound level,
  fader level, strength, amplitude, output level, channel level, track level, speaking volume/level, voice
  level/volume, volume control/knob/setting, recording level, sound volume, volume fader, gain knob, mic gain,
  juice, welly, input level,
  volumes, how loud, loudness of, sound, mic, microphone, voice, mic level, microphone level, volume of, level
  of, slider, audio level
loudness correction: loudness correction/repair/fix, correction of the loudness
dynamics: dynamics, dynamic range, loudness range, dynamic, dynamic differences, the volume jumps, volume
  jumps, jumps in volume/loudness/level, loudness jumps, level jumps, the swings in volume/loudness/level,
  volume swings, ups and downs in volume/loudness/level, ups and downs of the volume/loudness/level
loudness: volume/loudness/level/levels from sentence to sentence,
  volume/loudness/level/levels/sound from word to word, volume/loudness/level/levels/sound word by/for word,
  word volume/loudness,
  integrated loudness, volume of words, volume of the/single words, loudness of words,
  loudness of the/single words,
  loudness, volume, levels, level, words, word levels, word volumes, uneven volume, uneven levels,
  gain
mute alone: sound off please, no sound please, kill the sound, cut the sound, silence it, silence, shut the
  sound off,
  quiet please, all quiet, make it silent, mute everything, mute the sound, mute the audio, mute all, mute all
  of it, mute the whole thing,
  mute, mute it, mute that, sound off, turn the sound off, turn off the sound, no sound
unmute alone: i/we want sound/audio again, sound/audio back on, sound/audio on, sound/audio on again,
  turn/switch/put the sound/audio on, turn/switch/put the sound/audio back on, turn/switch/put the sound/audio
  on again, unmute, unmute it/that, un mute, unmute again, give me/us the sound/audio back, give me/us
  sound/audio, give me/us sound/audio again, bring/get the sound/audio back, bring back the sound/audio,
  sound/audio again, i/we want to hear something again, let me/us hear something again, make it audible again,
  restore the sound/audio, i/we need sound/audio again
playback: transport, the transport,
  while/when/as i/we proofread/review/work,
  while/when/as i/we check/read/review/correct/edit it/this/along,
  while/when/as i/we check/read/review/correct/edit/proofread the text/transcript/words, while i'm/we're
  proofreading/reviewing/reading, while/when/for proofreading/reviewing,
  the preview, preview, what i/we hear, what i'm/we're hearing,
  while i listen, while i'm listening, while listening, when i listen, how it sounds, how it sounds
  now, how that sounds, how that sounds now, what it sounds like, what it sounds like now, the result,
  playback, player, playing, play, playback speed, audio, it
speed: percent speed, percent tempo, rhythm,
  listening tempo/pace/rate, playing speed/tempo/rate, playback tempo/pace, velocity, reading speed,
  listening speed, speed, playback speed, tempo, pace, play speed, rate, playback rate, x speed, times
  speed
fast: fast, super fast, quickly, quick, hastily, hurried, rushed, in a hurry
slow: slow, slowly, super slow, sleepily
as fast: the normal/usual/regular/original speed/tempo/pace, times the normal/usual/regular/original
  speed/tempo/pace,
  as fast, the speed, times as fast, the tempo
velmor: the eq, eq settings,
  fx, fx chain, effects/effect chain/rack/section, plugins, plugin, plug ins, plug in, the plugins,
  processing chain,
  voice enhancement, voice enhancer, velmor, effects, all effects, velmor effects, effect,
  voice effects, all voice effects, voice processing, effects on the voices/voice, voice treatment, the
  processing
exciter: sizzle,
  exciter, exciter amount, velmor/effects exciter, exciter of/in the effects, exciter of/in velmor,
  treble, trebles, highs, the highs, high end, top end, high frequencies, upper frequencies, high tones,
  treble frequencies
sublift: bass in/for the/our/my voice/voices,
  velmor/effects sublift, sublift of/in the effects, sublift of/in velmor, sublift, sub lift, low end,
  lows, the lows, bottom end, bottom, low frequencies, lower frequencies, deep frequencies, low tones,
  basses, bass frequencies, body down low, body in the low end, low end on the voices/voice, subs, sub bass,
  bass, low end lift
dravelor: velmor/effects dravelor, dravelor of/in the effects, dravelor of/in velmor, dravelor, master
  dravelor, compressor, compression
spatial: stereo, left right stuff/thing/effect, left and right stuff/thing/effect, stereo/surround/spatial
  thing/stuff/option/setting/feature/function/effect, spatial/spacial audio/sound, spatial mix, spatial,
  left right business/separation, left and right business/separation, stereo business, left right, l r,
  panning, panning thing/stuff/effect, the panning,
  spatial placement, surround sound, surround, 3 d audio, 3 d sound, 3 d
seated: like we/they are sitting/sat/seated, like we/they are, as if we/they are/were, as if we/they are/were
  sitting/seated,
  at/around a/the table, sound/sounds like, like we're/we/they're/they sit/sitting/sat/seated,
  like in, as in,
  we're/we/they're/they sit/sitting/sat/seated, sit, sitting, placed, seated, sound as if, as if
spread: one on each/either side, one of us on each/either side, one voice/speaker/person on either side,
  at a/one table, at the same table,
  one voice left and the other one/voice right, one voice on the left and the other one/voice on the
  right, from different sides/directions/places, in one/a room, to the left
  and right, in the stereo, pan them/us/voices/it, panned, opposite each other, across from each other,
  spacious, more spacious, next to each other, side by side, apart, one left one right, one left and one
  right, one left the other right, one on the left and one on the right, one on the left one on the right, one
  on the left the other on the right, left and right of me, on both sides of me, around a table, like
  at/around a table, not both in the middle, not both in the middle of my head, not in the middle of my head,
  widen, wider, stereo image, the stereo image, in the stereo field, across the stereo image, in the stereo
  image, in the stereo picture, in different places in the stereo field, at different places, at different
  positions, in different positions, spread, width, spread out, speaker spread, wide, different places, apart
  in the room, in different places, around the room, to different places, across the room,
  on opposite sides, to opposite sides, at opposite ends/sides, on opposite ends, opposite one another,
  across from one another, across a/the table, across a/the table from each other/another, across a/the
  table from one another, face to face, one here and one/the other there, one here and one/the other over
  there, one over here and one/the other over there, one voice/person/speaker here and one/the other there,
  one voice/person/speaker here and one/the other over there, each person/speaker/voice/one in a different
  ear/place/spot/corner/channel/position, each in a different ear/place/spot/corner/channel/position, each
  in his/her/their own ear/place/spot/corner/channel/position/seat, each person/speaker/voice in
  his/her/their own ear/place/spot/corner/channel/position/seat, everyone/everybody in a different
  ear/place/spot/corner/channel/position, everyone/everybody in his/her/their own
  ear/place/spot/corner/channel/position/seat, in different ears/channels/corners/spots/seats, on different
  sides, into different ears/channels, one in/per each ear/side/channel, one per ear/side/channel, one
  voice/person/speaker in/per/on each ear/side/channel, one in/on the left ear/side/channel and one/the
  other in/on the right, away from each other, away from one another, further from each other, further from
  one another, further away from each other, further away from one another, farther apart, wider apart, more
  apart, some distance between them/us, more distance/space/room between them/us, more distance/space/room
  between the voices/speakers/two, distance between the voices/speakers/two, panned apart, pulled apart,
  stereo/spatial separation, to the sides, to the/one side, off to the/one side, a little/bit off to the/one
  side, sideways, off centre/center, out of the middle/centre/center, all around me, around me, like in a
  radio drama, like in an audio drama/play, like in a radio/audio play, in a half circle, in a
  semicircle, in a circle, left to right, like a/the conversation/chat/talk/discussion at/around a table,
  like/as in a room, like a real conversation, around the table,
  one of us/them left and/the one/the other right, one of us/them on the left and/the one/the other on the
  right,
  placement, panorama, stereo width, stereo spread, far apart, further apart, across the stereo field, from
  left to right, left and right, in stereo, out in stereo
seating: pan, panning, put, place, seat, sit, position, move, set, shift, hear, have, get,
  nudge, push, pull, slide, send, throw, bring, let, make, stick, drag, park, turn, want, drop, take, swing,
  talk, speak, come
on the left: heard/speaking/talking from/on the left,
  come/comes/coming/sit/sits/sitting/stand/be from/on/to/at the left, left,
  to/on/from/at the left, from/at the left side, to/on/from/at the left hand side, on my/your left,
  from/to/on/at/in the far/extreme/hard left, far/hard/fully/completely/slightly left, all the way left, all
  the way to/on/over to the left, in/into/on/to my/the left
  ear/channel/side/speaker/headphone/earphone/earbud, left ear/channel, over to the left, towards/toward the
  left, to the left a bit/little, more to the left, further left,
  further to the left, leftwards,
  to my/your
  left, l
on the right: heard/speaking/talking from/on the right,
  come/comes/coming/sit/sits/sitting/stand/be from/on/to/at the right, right,
  to/on/from/at the right, from/at the right side, to/on/from/at the right hand side, on my/your right,
  from/to/on/at/in the far/extreme/hard right, far/hard/fully/completely/slightly right, all the way right,
  all the way to/on/over to the right, in/into/on/to my/the right
  ear/channel/side/speaker/headphone/earphone/earbud, right ear/channel, over to the right, towards/toward the
  right, to the right a bit/little, more to the right, further
  right, further to the right, rightwards,
  to my/your right, r
full: full, fully, maximum, all the way, complete, max, completely, fullest
a bit: but gently/slightly/carefully/softly, but only/just a bit/little, but only/just slightly,
  a shade, a trifle, a whisker, a pinch, a dash, a tick, a nudge, a hint, a sliver, marginally, a weeny bit, a
  teeny bit, a teeny tiny bit, a teensy bit, ever so slightly, ever so little, by a
  bit/little/touch/hair/notch/tad/whisker/shade/smidge, one notch, a couple of notches, half a notch, a small
  amount, a small bit, modestly, a smidgeon, by one notch, a little touch, just slightly, a slight bit, a
  weenie bit,
  a bit, bit, a little, little, a little bit, little bit, a tiny bit, tiny bit, a wee bit, slightly, a
  touch, a tad, a hair, a notch, a smidge, a smidgen, a fraction, just a bit/little/touch/tad, only a
  bit/little/touch/tad, somewhat, gently, carefully
a lot: a fair bit, a fair amount, a decent amount, dramatically, substantially, noticeably, markedly, by a good
  bit, hugely, tons, by far, greatly, clearly, quite a lot, big time, strongly, a good bit more, a good chunk,
  enormously, properly,
  a lot, alot, lots, much, a good deal, a great deal, far, considerably, significantly, a good bit, quite
  a bit, a whole lot, massively, by a lot, a hell of a lot, way, loads, heaps, drastically, seriously, a ton
not all: but/and keep/leave a tiny bit, but/and keep/leave a tiny bit of it/them, but/and keep/leave some,
  but/and not completely/entirely/totally/fully/altogether, not completely/entirely/totally/fully/altogether,
  but/and not gone/off/away, not gone, but/and not gone completely/entirely/altogether, but/and don't/not
  remove/delete/mute/kill/lose/cut it/them completely/entirely/totally/fully/altogether, but/and don't/not
  remove/delete/mute/kill/lose/cut it/them, don't remove/delete/mute/kill/lose/cut it/them
  completely/entirely/totally/fully/altogether, but/and don't get rid of it/them, but/and don't get rid of
  it/them completely/entirely/altogether, but/and don't take it/them out completely/entirely/altogether,
  but/and don't take it/them away completely/entirely/altogether, but/and leave/keep a little/bit of it/them,
  but/and leave/keep a little bit of it/them, but/and leave/keep some of it/them, but/and leave/keep a
  bit/little/some, but/and not too much, but/and not all of it/them, but/and not to zero/nothing/silence
light: slight, light/slight reduction, lightest there is, lightest possible, as light as possible,
  lowest, lightest, weakest, minimum, lowest/lightest/weakest/minimum setting/level,
  lighter, softer, gentler, light, lightly, slightly, a little, a bit, a little bit, gently, gentle,
  just a hint, a hint, a little less, carefully, but naturally, mildly, mild, mildest, delicately, delicate,
  barely, faintly, very faintly, discreetly, go easy, but go easy, take it easy, easy, but not much, not too
  much, not too strong/strongly/heavily, in moderation, with care, with a light hand/touch, a light
  hand/touch,
  gentle/mild/subtle/small/soft/moderate/careful reduction,
  subtle, subtly, soft, softly, a touch, only slightly, only lightly, but only lightly, but only slightly, but
  only a little
medium: medium/moderate/normal reduction,
  middle, middle setting/level, on/in/at/to the middle setting/level,
  halfway strong, middling, average, on average, mid, at half strength, half strength, moderate strength,
  not too little and not too much,
  medium, moderately, moderate, somewhat, normally, halfway
strong: heavy, hefty, hard core,
  strong/heavy/full reduction, strongest there is, strongest possible, as strong as possible,
  maximum, max, full, highest, strongest, top, highest/strongest/maximum/top setting/level,
  as hard/heavily/strongly/much/aggressively as you can, as hard/heavily/strongly/aggressively as possible,
  as hard/heavily/strongly/much as it gets/goes, with full force, with everything you've got, all you've
  got, to the max, to a maximum, drastically, radically, mercilessly, brutally, really
  hard/strongly/heavily, very much/strongly/heavily, big time,
  strong, strongly, heavily, a lot, aggressively, aggressive, much, hard, as much as possible
custom: custom
composition: comp, comps, sequence, sequences, timeline, timelines, session, sessions,
  rough/fine/radio/alt/alternate/alternative cut/cuts/edit/edits/mix, assembly, assemblies, string out,
  string outs, stringout, stringouts, iteration, iterations, revision, revisions,
  other versions, other version, another version, composition, compositions, version, versions,
  edit, arrangement, versions of it, edit version, other take, new take, variant, variation, project version,
  timeline version
other versions: other, others, older, old, earlier, previous, further, newer, more, more than one, several,
  second
went: somewhere, go, gone, went, happened to, happens to, still there, there, still here, still exist, still
  exists, exist, exists, lost, disappeared, vanished, still around, still safe, safe
which open: what's open, what is open, what's open here, what do i have open, what have i got open, what am i
  working/looking on/at, which
  version/composition/edit/cut/draft/one do i have open, what is/what's this version/composition/edit/cut/one
  called/named, what is/what's the name of this version/composition/edit/cut/one, what version is this, which
  version/composition/edit/cut/draft/one am i/we looking/working/in/on/at/using/editing/hearing, which
  version/composition/edit/cut/draft/one am i/we looking/working/listening at/on/in/to, which
  version/composition/edit/cut/draft/one is this/open/that, which one is
  active, where am i, which one are we in/on, which is open
on a copy: make the changes/edits/cuts in/on a copy/duplicate/backup,
  on/in a copy/duplicate/clone/backup, do it/this/that/so on/in a copy/duplicate, do it/this/that/so
  on/in a new/separate/second version, work on/in a copy, on/in a copy of it/this, but on/in a copy, only
  on/in a copy, not in the original, on/in a new/separate/second version
in the copy: in/from/of/out of the/that new branch, in/from/of/out of the/that branch, there in the branch,
  of/from/in that one, in/from/of the copy/duplicate/clone, out of the copy/duplicate/clone,
  in/from/of the
  new/second/other one/version/copy, out of the new/second/other one/version/copy, in/from that copy/version,
  out of that copy/version, in it, from it, of it, out of it, there
precaution: before i/we butcher/mangle/hack/chop/slaughter it/this/that/anything/everything,
  in case it/this/that/something/anything goes wrong, if it/this/that/something/anything goes
  wrong, in case of trouble/problems/accidents,
  somewhere safe, in a safe place, in the archive, in my archive,
  before i/we/you mess/screw/muck/cock/foul it/this/things/stuff/anything/everything/something up, before
  i/we start hacking/messing/fiddling, before i/we start
  hacking/cutting/editing/messing/playing/experimenting/fiddling/tinkering at/with/on it/this/that, in case
  i/we ruin/break/wreck/spoil/destroy/lose/change/delete it/this/that/anything/something/everything, in case
  i/we mess/screw/muck it/this/things/anything/something/everything up, in case i/we change my/our mind, in
  case i/we regret it/this/that, in case i/we need/want it/this/that later/again, so i/we can
  go/come/get/turn back, so that i/we can go/come/get/turn back, so i/we can go/come/get/turn back to
  it/this, so that i/we can go/come/get/turn back to it/this, so i/we can always go/come/get/turn back, so
  i/we can always go/come/get/turn back to it/this, i/we want to try/test something/things, i/we want to
  try/test something/things out, i/we want to experiment, to fall back on, to go back to, to return to, as a
  safety net,
  so i/we can mess/play/tinker around/about, so that i/we can mess/play/tinker around/about,
  so i/we can mess/play/tinker around/about without breaking anything/it,
  so that i/we can mess/play/tinker around/about
  without breaking anything/it, so i/we can try/test things/stuff/something, so that i/we can try/test
  things/stuff/something, without breaking/ruining/damaging/destroying/losing anything/it/this/that,
  before i/we start/begin experimenting/playing/trying/tinkering, before i/we experiment/tinker, before i/we
  experiment with it/this, before i/we try things/something/anything/it/this, before i/we try
  things/something/anything/it/this out, before i/we play about/around, before i/we play about/around with
  it/this,
  to mess/play about/around in/with, to play/experiment/practise/practice with/on, to try
  things/stuff out on,
  in case i/we mess up, in case something breaks,
  before i/we start messing about/around,
  before we/i go any further,
  before going any further, before going on/further/ahead, before
  continuing/editing/cutting/changing/starting, before i/we/you go on/further/ahead, before i/we/you carry on,
  before i/we/you touch/cut/edit/change more, before i/we/you delete/remove/do
  it/this/that/anything/something/more, before i/we/you
  touch/cut/edit/change/delete/remove/do anything/something else, first, just in case, to be safe, to be on
  the safe side, for safety, before i/we/you ruin/wreck/break/spoil/destroy/change/edit/touch/lose/mess/cut
  it/this/that/anything/something/everything,
  before i/we start/continue/begin, before i/we start/continue/begin cutting/editing/changing/with, so
  i/we/that don't lose/ruin/wreck/break/spoil/destroy/change it/this/that/anything/something/everything, so
  that i/we don't lose/ruin/wreck/break/spoil/destroy/change it/this/that/anything/something/everything, i/we
  don't want to lose/ruin/wreck/break/spoil/destroy/change it/this/that/anything/something/everything, so
  nothing gets lost/broken/ruined, so nothing is lost/broken/ruined, but/and leave/keep it/this/that
  alone/untouched/unchanged, but/and leave/keep it/this/that as is, but/and leave/keep it/this/that as it is,
  but/and leave/keep this/that/the current/old/long/other/original one/version/episode/cut/recording
  alone/untouched/unchanged, but/and leave/keep this/that/the one/version/episode/cut/original/recording
  alone/untouched/unchanged, but/and leave/keep this/that/the one/version/episode/cut/original/recording as
  is, but/and leave/keep this/that/the one/version/episode/cut/original/recording as it is, but/and leave/keep
  this/that/the current/old/long/other/original one/version/episode/cut/recording as it is, leave/keep
  this/it/that as is, leave/keep this/it/that as it is, leave/keep this/it/that alone/untouched/unchanged,
  leave/keep this/the one/version alone/untouched/unchanged, leave/keep this/the one/version as it is
as version: as a/another new/separate/second/different/own/extra/backup version/copy/one, as a
  version/copy/backup/duplicate, as another/my/its version/copy, as a version/copy of its own, in/into a
  new/separate/second/different/own/extra version/copy/one, in/into a version/copy of its own, in/into another
  version/copy, separately
what i have: how it is/looks/sounds now, how it is/looks/sounds right now, the way it is/looks/sounds now,
  the/my present/current/existing/latest state/version/status/stage, my current/present work, this
  state of it, this stage, things as they are, things as they are now, everything as it is, everything as it
  is now, where i am, where we are, where i am now, where we are now, this point,
  what i/we/i've/we've have/got/done/made, what i/we have done/made/got/now/cut, what i/we have so
  far, what i've/we've got/done so far, my work, my work so far, the way it is, everything so far, this state,
  the state, this state of things
am i in: am i still in/on/at, are we still in/on/at, am i working/looking on/at, are we working/looking on/at,
  which one is this, which version am i editing/in/on, which one am i editing/in/on/using, which one am i
  working/looking on/at, which version am i working/looking on/at, am i/we in/on/at/using/editing, are we
  in/on/at/using/editing, is this/it
the copy: the copy, the duplicate, that copy, this copy, the new one, the new version
this composition: this/the/current/active/open/my comp/sequence/timeline/session,
  this whole/entire version/cut/edit/draft/one, the whole/entire version/draft,
  my work, my current work, my project, my current project, my draft, my edit, my cut, my
  version, this work, this project, my current version/draft/edit/cut, what i'm/we're working on,
  the one i'm/we're in/on/editing/using, the one i'm/we're working on/in, the one i/we have
  open, the open one,
  this composition, this version, this cut, this edit, this draft, the composition, the
  version, current composition, current version, composition, version, active composition, open composition
original: raw thing/file/audio/material/tape, version/recording/one before anybody/anyone
  touched/cut/edited/changed it/anything, before anybody/anyone touched/cut/edited/changed it/anything,
  uncut/unedited/untouched/raw one/recording/version/episode, version/recording before
  any/the/all/my edits/cuts/changes, version/recording/episode/thing as it was before anybody/anyone/we/i
  cut/changed/edited/touched anything/it, recording/episode again as it was before anybody/anyone/we/i
  cut/changed/edited/touched anything/it, recording/episode as it was in/at the beginning/start,
  original, original version, original recording, original composition,
  original one, original cut, raw cut, untouched
  original, first version, very first version, unedited original
highlight: audiogram, audiograms,
  selects reel, soundbite/sound reel, supercut, cutdown, cut down version, montage,
  short/brief/little extract, an extract,
  highlight, short highlight, highlight clip, short highlight clip, short clip, clip, snippet,
  excerpt, highlights, highlight reel, teaser clip, short teaser, audiogram clip, short excerpt, short
  snippet, teaser, trailer, promo, highlight video, sound bite, soundbite, reel, short highlight reel, promo
  clip, short promo, preview clip, social clip, clip for social media, shortened version, sizzle reel, short
  piece, short video clip, quote clip
edits: changes/edits/suggestions/cuts that/which are waiting/pending/open,
  suggested/proposed/planned/marked/pending/staged/prepared
  cut/edit/change/deletion/correction/replacement/word, what you have/you've
  marked/suggested/proposed/planned/prepared/found/staged, what you marked/planned/prepared/staged, what you
  have/you've marked/suggested/proposed/planned/prepared/found/staged there/here, the thing/things you
  marked/suggested/proposed,
  everything away that's/is waiting, everything/all/what that's/is/are waiting, what's waiting,
  everything waiting,
  edits, changes, suggestions, change, proposals, cuts, pending edits, pending changes, pending, pending one,
  pending ones, staged edits, proposed edits, suggested edits, proposed changes, suggested
  changes, staged changes, those edits, all changes, all edits, deletions, replacements, corrections,
  modifications, proposal, adjustments, tweaks, markups, pending stuff, pending things, what's pending,
  everything pending, all pending edits, all pending changes, deletion, what you suggested, what you did, what
  you proposed, your edits, your changes, your suggestions, recommendations, edit, suggested cuts, proposed
  cuts, staged cuts, pending cuts, suggested deletions, suggestion, waiting edits/changes/suggestions/cuts
those: this one, them, those, these, it, that, this, all of them, everything, all, both, all of those
last edit: the/that/my cut/deletion,
  last bit, what i did last, what you did last, what we did last, actions, my actions, moves,
  operations, things, things i did, once, one time, by one, last edit, last change, edit, change, that, it,
  this, last step, last one, last thing, last action, previous edit, previous change, that one, my last edit,
  my last change, last undo, last cut, last deletion, deletion, step, edit you made, change you made, the
  thing you did, what you did, what you just did, what i just did, previous step, previous one, previous
  action, most recent edit, most recent change, most recent one, edits, changes, last deletions, last thing
  you did, last thing i did, one, my last action, steps, suggestions
transcript: transcript, text, words, conversation, script
makers: developers, makers, creators, authors, programmers, you guys, your team, support, support team,
  people/guys/ones/team/company/person/folks who/that
  make/makes/made/built/build/wrote/develop/developed/created this/it/you, people/guys/team/company behind
  this/it/you, guys who/that make/made this/the app/program/software/tool, people who/that make/made this/the
  app/program/software/tool, the app/program/software/tool people
feedback: report a fault/defect/glitch,
  whom may/can/could/should/do i tell,
  i/we found a/an/some bug/mistake/error/problem/bugs/errors/mistakes in your/the/this
  app/program/software/tool/editor, found a/an bug/mistake/error/problem in your/the/this
  app/program/software/tool/editor,
  complain about a/the bug/problem/mistake/crash/error, where do/can/could/should i say so, who/whom
  can/do/could/should i say that to,
  an error in the/your/this app/program/software/tool/editor, report a/an error/mistake,
  a suggestion for you all/people/folks, i found a bug, who do i write to if i have,
  where do/can/could/should i write/say/send/tell that/this/it, a suggestion for/about
  this/the/your/you software/program/app/editor/tool/lot/guys, an idea for you lot/guys/people, an idea for
  this/the/your software/program/app/editor/tool, a suggestion, send feedback, what i/we think, what i/we
  think of it/this/that, what i/we think about it/this/that, my/our opinion, who do i tell/write, who do we
  tell/write/ask/contact, complain about this/the/your
  app/program/software/tool/editor, a problem, a mistake in the/your/this app/program/software/tool/editor,
  i've found a bug, found a bug, who
  can/do/could/should i write/talk/complain to, who can/do/could/should i contact/ask/email, an idea, ideas,
  an idea for the you/team/developers, idea for the editor, contact the people
  who make/made this/it/you, contact the makers/developers/team, who can/do/could/should i tell about an idea,
  who can/do/could/should i tell about a bug/problem, who can/could/should i tell, a bug in the
  app/program, reach the makers/developers/team, the/your makers/developers/creators/authors/programmers,
  the/your makers/developers/creators/authors/programmers of this/the app/program/software/tool, the/those
  people who made this, who made this/the app/program/software/tool, the people behind this, improve/how to
  improve this/the app/program/software/tool, improve/make this/the app/program/software/tool better, idea
  for/about this/the app/program/software/tool, feedback, some feedback, a rating, a review, a complaint, a
  suggestion for you, a complaint for you, complain, a bug, bug, bug report, a problem with the
  app, report a bug/problem, contact support, support team
should know: should/must know that/how, ought to know that/how
give: compliments/thanks/praise to, my compliments/thanks/praise to,
  pass on to, pass it on to, let,
  suggest, suggest something to, tell about, talk with, say this to, mention this to, found, i found,
  tell, write to, talk to, reach, contact, say something to, i have an idea how/what/where, where do i write
  that, where can i write that, where do i say that, give, send, leave, share, submit, write, have, offer,
  provide, rate, i've got, got, i have
sentence: sentence, sentences, line, lines
question: question, questions
answer: answer, answers, reply, response
own version: as/into its/his/her/their own audio/sound/mp3/wav file, as/into a/an separate/extra/own
  audio/sound/mp3/wav file,
  as/into/in a clip, as clip, as a little/small clip/version/file, into a short/little/small
  clip/version/file, in/into/as a version/clip/file/composition of its/their
  own, in/into/as its/their own version/clip/file/composition, as a separate/new/short
  clip/version/file/composition, in/into a separate/new clip/version/file/composition
answers: answers, replies, responds, answers/replies me/her/him, answers/replies to me/her/him, answers the
  question, answers that
stays: stays, remains, can/should/must/may/shall stay/remain, has/have/needs/need/ought to stay/remain,
  can/should/must/may be kept/left
sparing part: except, except for, apart from, excluding, but not, not, keep, leave, but keep, but leave,
  and keep, and leave, save, but don't touch,
  don't touch, spare
greeted: greeting, greetings, welcome, hello, apology, apologies, goodbye, farewell,
  thank you, thank yous, thanks, sign off, signoff, farewells, goodbyes, welcomes, salutation, hellos, parting
  words, send off
advertisement: plug, plugs, ad, ads, advert, adverts, advertisement, advertisements, advertising,
  promo bit/part/section,
  sponsor note, sponsor plug, sponsor block, sponsor slot, sponsor ad, sponsor talk,
  publicity, mid roll, midroll, pre roll, preroll, post roll, postroll, ad read, ad reads, ad slot, ad spot,
  ad spots, ad break, ad breaks, commercial break, sales pitch, sales talk, promo, promos, endorsement, paid
  promotion, product placement, sponsored bit/part/section/message/segment, sponsor read/spot/segment, host
  read, infomercial,
  commercial, commercials,
  sponsor, sponsors, sponsoring, sponsorship, promotion, discount code, promo code, voucher
utterance: phrase, phrases, interruption, thing, things, words, remark, comment, statement, answer, answers,
  reply, response, turn, part, parts, bit, bits, line, lines, contribution, joke, story, speech, paragraph
turn: answer, reply, response, turn, part, bit, contribution, speech, story, paragraph
passage: tips,
  point, points, phrase, phrases, interruption, part, parts, bit, bits, section, sections, passage,
  anecdote, anecdotes, tale, gag, pun, quip, wisecrack, blunder, blooper, goof, disaster, fiasco, confession,
  explanation, description, instructions, instruction, hint, digression, rant, statement, claim, announcement,
  reminder, chunk, fragment,
  passages, piece,
  segment, segments, stretch, stuff, story, mention, mentions, reference, references, moment, portion, talk,
  question, answer, remark, comment, joke, paragraph, thing, line, lines, discussion, chat, spot, place,
  sentence, sentences, questions, answers, accident, incident, mishap, slip, block, read, message, everything,
  anything
about: about, on, concerning, regarding, mentioning, talking about, that mentions, which mentions, that's
  about, that is about, which is about, in which, to do with, related to, where, when, that talks about,
  asking about, that asks about, with
own voice: own voice, voice
whose: whose
merge: collapse, condense, merge, combine, join, unite, put together,
  dedupe, deduplicate, de duplicate, de dupe, dedup
same person: are/is one and the same,
  are/is one and the same person/speaker/voice,
  are/is the same person/speaker/voice/one/guy/man/woman/lady, are/is one person, are the same
swapped: are/is/got swapped/switched/reversed/exchanged, are/is the wrong way round/around, are/is mixed up,
  you/it mixed up, you/it swapped, you/it confused
surname: last name, surname, family name, second name
word: word, words, phrase, phrases, term, terms, expression, text, bit, part, words like, spoken word, spoken
  words, the spoken word, spoken text, the term, the name, name, wording, the text, said word,
  that one word, this one word, the single word, that single word, that little word, the one word, that very
  word

# How parts of the recording are named.
selection: this/that/the region, this/that/these/those block/event/slice/item/take,
  this/these
  remark/remarks/comment/comments/statement/statements/utterance/phrase/phrases/expression/scene/material/mistake/slip/mishap,
  that/this whole/entire part/bit/thing/section/passage/stretch, part/bit/section/passage/words/text/stuff/thing/piece/what i just selected/highlighted/marked,
  part/bit/section/passage/words/text/stuff/thing/piece i've just selected/highlighted/marked,
  this/that/these/those
  part/parts/bit/bits/section/sections/passage/stretch/range/piece/segment/portion/fragment/chunk/snippet/excerpt/area/clip/words/text/audio/moment,
  did i mark/highlight/choose/pick, i mark/highlight/choose, highlighted/selected/marked/chosen/picked
  part/parts/bit/stuff/thing/things/section/range/passage/text/words/word/area/segment/audio/piece/region/portion/lines/clip/stretch/fragment,
  part/bit/stuff/thing/things/section/range/passage/text/words/area/segment/audio/piece/region/portion/lines/clip/stretch/fragment/what
  i/i've/we selected/highlighted/marked/chose/picked/chosen, this, here, selection, the selection, this word,
  this selection, what i have selected, what's selected, what is selected,
  in
  here, selected words here,
  selected, did i select, i select, i selected, i've selected, have i
  selected, the text i marked, what i have highlighted, current
  selection, my selection, active selection, i've
  selected something, i selected something, i've marked something, i marked something, the words selected, the
  part selected, the text selected, the section selected, part i have selected, part i have highlighted,
  sentence i selected,
  the part i'm looking at, what's highlighted, what is
  highlighted, what's marked, what is marked
selected sentence: the sentence/line i've selected/marked/highlighted/chosen,
  the whole/entire/full/complete sentence/line, whole/entire/full/complete sentence/line,
  the sentence/line i'm in/at/on, the sentence/line i am in/at/on, the sentence/line we're in/at/on, the
  sentence/line the cursor is in/at/on, sentence/line i'm in/at/on, sentence/line i am in/at/on, sentence/line
  we're in/at/on, sentence/line the cursor is in/at/on, the sentence/line at/under the cursor/playhead,
  sentence/line at/under the cursor/playhead,
  that sentence, that line, highlighted/selected/marked/chosen sentence/line/sentences, the
  sentence i selected/highlighted/marked, this sentence, this line, the selected line,
  these sentences
everything: the/this whole/entire/complete/full thing, entire/complete/full thing, what's/whatever's
  left/remaining, what/whatever remains, what is left, the whole
  conversation/talk/interview/dialogue/discussion, whole conversation/talk/dialogue/discussion,
  hole thing/episode/recording/podcast/show, finished/final recording/episode/podcast/show/version,
  all the content/material/talk/talking/text/audio/stuff, all content/material/talk/talking/text/audio/stuff,
  all of the content/material/talk/talking/text/audio,
  the show/programme/interview/podcast/episode/recording,
  the piece/tape/production,
  whole finished/final recording/episode/thing, programme, whole/entire/full/complete
  programme/program/record/broadcast, radio programme, this programme, the record, everything, whole
  recording, entire recording, whole episode, entire episode, whole thing, whole podcast, recording, episode,
  podcast, all of it, the lot, entire podcast, full episode, full recording, it all, whole file, interview,
  this episode, this recording, this podcast, this file, this thing, this show, whole show, show, this
  interview, the audio, the whole audio, entire file, complete recording, complete episode, whole transcript,
  conversation, the conversation, discussion, finished thing, the finished thing
first: first one, very first one, very first, first thing people/listeners/they/you/we hear,
  the very first sentence/line/words, the first sentence/line/words, very first sentence/line/words, first
  sentence/line/words,
  very first thing
  people/listeners/they/you/we hear, first of all, first, opening, initial
last: last one, very last one, very last, last thing people/listeners/they/you/we hear,
  the very last sentence/line/words, the last sentence/line/words, very last sentence/line/words, last
  sentence/line/words,
  very last thing
  people/listeners/they/you/we hear, last of all, last, final, closing
start: the opener, top of the show/episode, start, beginning, the start, the beginning, top, the top,
  the opening, opening, opening part/bit/moments/words/section/lines, the opening
  part/bit/moments/words/section/lines,
  very beginning, very
  start, the very beginning, the very start, front, the front, very front, first position, the first position
starts with: begins/starts right/directly/straight with/at/from,
  can/could/may start/begin with/at/from,
  should/must/shall/can/could/may/to kick off with/at/on/from, should/must/shall/can/could/may/to open
  with/at/on/from, should/must/shall/can/could/may/to get going with/at/on/from,
  should/must/shall/can/could/may/to set off with/at/on/from, should/must/shall/can/could/may/to take off
  with/at/on/from, should/must/shall/can/could/may/to lead with/at/on/from, should/must/shall/can/could/may/to
  lead off with/at/on/from, should/must/shall/can/could/may/to commence with/at/on/from, has/needs/ought to
  kick off with/at/on/from, has/needs/ought to open with/at/on/from, has/needs/ought to get going
  with/at/on/from, has/needs/ought to set off with/at/on/from, has/needs/ought to take off with/at/on/from,
  has/needs/ought to lead with/at/on/from, has/needs/ought to commence with/at/on/from,
  should/must/shall/can/could/may start/begin right/directly/straight/off with/at/on/from,
  so/until it/we begins/starts/begin/start with/at/from, so that it/we begins/starts/begin/start
  with/at/from, so the episode/show begins/starts with/at, should/must/shall/has/needs start/begin
  with/at/from, has/needs/ought to start/begin with/at/from, to start/begin
  with/at/from, to start/begin right/directly with/at/from
begin: start, begin, open,
  commence, kick off, get going, lead off
begins: come in, first speaks/talks, starts/begins/start/begin to talk/speak, start/starts/begin/begins
  talking/speaking, stop/stops talking/speaking, finish/finishes talking/speaking, starts, begins, started,
  comes in, starts to, begins to
end: the closing words, closing words, the closing,
  how it ends, ending, the ending, end, the end, very end, the very end, finish, the finish, last position,
  the last position, tail end, close
ends with: should/must/shall end/finish/stop with/at/on/after,
  can/could/may end/finish/stop with/at/on/after,
  so/until it end/ends/stop/stops/finish/finishes with/at/on/after, so/until we
  end/ends/stop/stops/finish/finishes with/at/on/after, so/until the episode
  end/ends/stop/stops/finish/finishes with/at/on/after, so/until the show end/ends/stop/stops/finish/finishes
  with/at/on/after, so/until the recording end/ends/stop/stops/finish/finishes with/at/on/after, so that it
  end/ends/stop/stops/finish/finishes with/at/on/after, so that we end/ends/stop/stops/finish/finishes
  with/at/on/after, so that the episode end/ends/stop/stops/finish/finishes with/at/on/after, so that the show
  end/ends/stop/stops/finish/finishes with/at/on/after, so that the recording
  end/ends/stop/stops/finish/finishes with/at/on/after,
  should/must/shall/can/could/may/to close with/at/on/after, should/must/shall/can/could/may/to conclude
  with/at/on/after, should/must/shall/can/could/may/to wrap up with/at/on/after,
  should/must/shall/can/could/may/to finish up with/at/on/after, should/must/shall/can/could/may/to end up
  with/at/on/after, should/must/shall/can/could/may/to cut off with/at/on/after,
  should/must/shall/can/could/may/to cut out with/at/on/after, should/must/shall/can/could/may/to run out
  with/at/on/after, should/must/shall/can/could/may/to fade with/at/on/after, has/needs/ought to close
  with/at/on/after, has/needs/ought to conclude with/at/on/after, has/needs/ought to wrap up with/at/on/after,
  has/needs/ought to finish up with/at/on/after, has/needs/ought to cut off with/at/on/after,
  has/needs/ought to end/finish/stop
  with/at/on/after, to end/finish/stop with/at/on/after, to end/finish right/directly with/at/on/after,
  should/must end/finish right/directly with/at/on/after
finish: end, finish,
  close, conclude, wrap up, finish off, cut off, round off
cutting off: cut it off, cut off everything, chop it off, stop it, cut the episode/recording off, cut off the
  episode/recording
from: part/bit/piece/section/stretch/passage/segment/portion that/which starts/begins with/at, since,
  the minute/minutes/second/seconds from, minute/minutes/seconds from,
  the whole/entire/full part/bit/piece/section/stretch/passage/segment/portion/chunk/block/sequence from, that
  whole/entire/full part/bit/piece/section/stretch/passage/segment/portion/chunk/block/sequence from,
  whole/entire/full part/bit/piece/section/stretch/passage/segment/portion/chunk/block/sequence from, the
  chunk/block/sequence/chatter/chat from, chunk/block/sequence/chatter/chat from,
  everything since, all from, everything starting at/from/with, all starting at/from/with,
  the part/bit/piece/section/stretch/passage/segment/portion/stuff/words/text/talk from, stuff/words/text
  from, from, starting from, starting at, beginning at, beginning with, starting with, everything from, part
  from, bit from, section from, stretch
  from, passage from, segment from, portion from, piece from, starting with the words
between: all/everything that's said between, all/everything said between, what's/whatever's between,
  the minute/minutes/second/seconds between, minute/minutes/seconds between,
  what/whatever stands/lies/sits/happens/comes/goes between, all/everything that
  stands/lies/sits/happens/comes/goes between, what/whatever is said/spoken between,
  all/everything that is said/spoken between, what/whatever gets said between, the whole/entire/full
  part/bit/piece/section/stretch/passage/segment/portion/chunk/block/sequence between, that whole/entire/full
  part/bit/piece/section/stretch/passage/segment/portion/chunk/block/sequence between, whole/entire/full
  part/bit/piece/section/stretch/passage/segment/portion/chunk/block/sequence between, the
  chunk/block/sequence/chatter/chat between, chunk/block/sequence/chatter/chat between,
  what/whatever is between, all that is between, the
  part/bit/piece/section/stretch/passage/segment/portion/stuff/words/text/thing/talk between,
  part/piece/section/stretch/segment/portion/stuff/words/text/talk between, between, everything between, bit
  between, in between, passage between,
  everything in between
until: and ends/stops/finishes/goes with/at/on/to, and it ends/stops/finishes/goes with/at/on/to,
  through to, right through to, all the way through to, right up to, up to and including, up till, thru,
  ending in, and ending at/with, to, until, till, through, up to, up until, all the way to, down to, ending
  with, ending at, til
where: where, where we say, where i say, where he says, where she says, where they say, where it says, the
  part where he says, the part where she says, the part where i say, the part where we say, the part where
  they say, the part where it says, part where he says, part where she says, part where i say, part where we
  say, part where they say, bit where he says, bit where she says, bit where i say, bit where we say, bit
  where they say, where you hear, when he says, when she says, when i say, when we say, when they say, where
  he said, where she said, where i said, where we said
containing: that/which contain/contains/have/has/mention/mentions the word/words/phrase/name,
  that/which start/begin/end with, that only has/contains/includes,
  which only has/contains/includes, that consists of, consisting
  of, that/which goes/reads/runs, with, with the word, with the words, about, containing, that contains, that
  contain, that mentions, that mention, mentioning, where we say, where he says, where she says, where i say,
  that says, that say, saying, that has, that have, including, that includes, starting with, that starts with,
  beginning with, that begins with, ending with, where, that ends with, which contains, which mentions, which
  says, containing the word, with the phrase, ending in, ends in, that ends in, starting in
in it: still in there/it/here/this, still there, still in the recording/episode/transcript/text, in/on
  this/my/our/that recording/episode/podcast/programme/show/audio/transcript, in the
  recording/episode/transcript/text/podcast/interview, in it, in them, in there, inside, inside it, therein,
  somewhere in it
in there: at the beginning/start/end of that/the/his/her/this sentence/line, in that/this sentence/line,
  from/off the beginning/start/end/front of that/the/his/her/this sentence/line
that word: that/the/this word/phrase/expression, that/this one word, those/these words,
  those/these two/three/four
  words
occurrence: instance of, instances of, occurrence of, occurrences of, mention of, mentions of, time i say,
  time we say, time he says, time she says, use of, uses of, time they say, times i/we/he/she/they
  say/says/said, times he/she is saying
that one only: only/just that/this one, only/just that/this, that/this one only, not the other one/ones, not
  the other, nothing else, leave/keep the other one/ones, leave/keep the others, the other one/ones
  can/may/should stay, leave/keep the first/second/last, leave/keep the first/second/last one, leave/keep the
  rest, leave/keep the rest of the/that/his/her sentence/line, leave/keep the rest of it, the rest stays, the
  rest can/should stay, the rest of the sentence/line can/should stay
something: something, some words/seconds, a few words/sentences/seconds, a
  sentence/word/part/bit/piece/passage/phrase, part of it/this/that, some of it/this/that
single: wait, interval, delay, lag, rest, quiet/silent/dead/empty/blank/soundless/speechless/wordless
  patch/stretch/phase/period/interval/spell/pocket/zone/place,
  quiet/silent/dead part/bit/spot/moment/section/passage, break, lull, hole, space, repetition,
  repeat, breather, hesitation, gasp, inhale, plosive, hiatus, long pause/silence/gap/break, um, uh, er, erm,
  pause, gap, silence gap, breath, pop, filler, filler word, stutter
or else: or, or in, or on, or at, or is it, or is this, or am i in, or are we in
not said: not/rather in/from/at/on/with, and not in/from/at/on/with, instead of in/from/at/on/with, not, and
  not, but not, rather than, instead of,
  not from some, not some, and not some
some: some, a few, few, several, a couple of, a couple, a handful of, certain, one or two, two or three, a
  number of, a pair of, the odd, a small number of, a portion of, a fraction of, a percentage of
selecting: fresh, quick, short, brief, small, tiny, good, nice, new, different, same, left, right, soft,
  gentle, own, proper, intentional, dramatic, natural
trimming: trim, crop
bringing back: put/bring/set/get/take/move him/her/them/it back to/where he/she/it/they was/were,
  put/bring/set/get/move him/her/them/it back to where/how he/she/it/they was/were, put/bring/set
  him/her/them/it back to how he/she/it/they was/were before, leave him/her/them/it as/where he/she/it/they
  was/were,
  put/bring/get/give it/that back, put/bring/get it/that back again/in, bring
  back what's gone
other sounds: laugh, laughs, laughter, laughing, giggle, giggles, giggling, cough, coughs, coughing, sneeze,
  sneezes, sneezing, applause, clapping, click, clicks, clicking, bark, barks, barking, barking dog, dog,
  dogs, phone, phones, ringing, ringtone, telephone, bang, bangs, thump, thumps, thud, knock, knocks,
  knocking, door, doors, door slam, burp, burps, hiccup, hiccups, throat clearing, clearing my throat,
  smacking, lip smacks, lip smack, mouth noise/noises/click/clicks/sounds, siren, sirens, horn, baby,
  crying, screaming, typing, keyboard, keyboard typing, footsteps, crosstalk, sibilance, clipping,
  distortion, feedback noise, mic bump/bumps, handling noise, chair, creaking, squeak, squeaks, whistle,
  whistling, yawn, yawns, yawning, swallowing, slurping, chewing, eating, drinking, glitch, glitches, mic
  noise, microphone noise, mic sound, bump
wished: should, shall, must, ought to, need to, have to
having: has, had, is, was, isn't, wasn't, sounds, sounded, seems, seemed, looks, got, gets, lives, works,
  said, says, likes, feels, felt, sits, sat, speaks, talks, spoke, talked
around it: it's in, it is in, it was in, that it's in, that it is in, it's said in, it appears in, it occurs
  in, it's from, around it, with it, with it in it, where it's said, where it is said, where it's mentioned,
  that contains it, containing it, it belongs to, that has it, they're in, they are in, around that
every: every, all, each, every single, all the, any, all of the, everywhere, every last, each and every, all
  those, all these, all of those, all of these, any and all
any: any, is there any, are there any, got any, have we got any, do we have any
everywhere: all through/across/throughout
  the/this/my/our show/file/track/program/programme/recording/episode/podcast/interview/talk/transcript,
  all through/across/throughout the whole/entire
  thing/show/file/track/program/programme/recording/episode/podcast/interview/talk/transcript,
  from/in the whole/entire piece/program/programme/talk, throughout/across the whole/entire
  piece/show/file/track/program/programme/talk,
  both times, all two/three/four times, both times it's/it is said,
  everywhere/wherever/whenever he/she/they/i/we/somebody/someone say/says/said,
  every/each time he/she/they/i/we/somebody/someone say/says/said,
  wherever/whenever they/it come/comes up,
  wherever/whenever they/it appear/appears/occur/occurs, wherever they are, wherever they're said,
  everywhere, each time, every time, throughout, all over, wherever it is said, every time it's said, each
  time it's said, whenever it's said, wherever it's said, each time it comes up, wherever he says it, wherever
  she says it, whenever i say it, whenever
  he says it, every time i say it, every time he says it, every time she says it, every time we say it, in all
  places, all over the place, all the way through, from start to finish, across the board, in all spots,
  in all of the/this/my/our recording/episode/podcast/interview/show,
  off/over/through/inside/on/within/for the/this/my/our whole/entire/full/complete/total
  track/tape/file/recording/episode/podcast/interview/audio/conversation/show/thing/length/duration, from/in
  the whole/entire track/tape/file/audio/show/length/duration, from/in the full/complete/total
  track/tape/file/recording/episode/podcast/interview/audio/conversation/show/thing/length/duration, from/in
  this/my/our whole/entire/full/complete/total
  track/tape/file/recording/episode/podcast/interview/audio/conversation/show/thing/length/duration, in/at
  either/both/each/every/neither place/places/spot/spots/case/cases,
  every single time, at all places, wherever,
  on all tracks/channels/voices, on every track/channel/voice, across all tracks/channels/voices, full file,
  the full file, from a to z, from a to z please, top to bottom, from top to bottom, every
  time it happens, all along, the whole way,
  from/in/throughout/across the whole/entire
  recording/episode/transcript/podcast/interview/conversation/thing, out of the whole/entire
  recording/episode/transcript/podcast/interview/conversation/thing, throughout/across the
  recording/episode/transcript/podcast/interview/conversation, each time he/she/they/i/we says/say it
after: after, behind, following, right after, just after, directly after, to after, to right after,
  subsequent to, succeeding, that/which follows, follows, follows after/on, that/which comes after/behind,
  coming after, that come after, comes/came later, on the heels of, in the wake of,
  to just
  after, to behind, immediately after, straight after, so that it follows, past, later than, beyond
before: before, just before, right before, in front of, ahead of, directly before, to before, to just before,
  precedes, that/which precedes, preceding, prior to, earlier than, previous to, in advance of, leading up to,
  that leads up to, that/which comes before, coming before, that come before, comes/came earlier,
  sits/stands/sitting/standing before, sits/stands/sitting/standing ahead of, sits/stands/sitting/standing
  in front of,
  to right before, to in front of, immediately before
in: the part/bit/place around, part/bit/place around, in, inside, within, on, under, underneath, during, for,
  of, at, from, throughout, over, below, beneath, across, behind, around, out of, starting at, starting from,
  right at/in/near/around, straight at,
  starting with, beginning at, beginning with, beginning from, as of, onto, where it says
over: threshold, threshold of, from a threshold of, if it's/it is/they're/they are longer/more than,
  starting at/from, once it's/it is/they're/they are over/past/beyond,
  goes/go/runs/run/gets/get/lasts/last/stretches/stretch/drags/drag/takes/take/is/are/going/lasting on/out
  past/beyond/above/over,
  goes/go/runs/run/gets/get/lasts/last/stretches/stretch/drags/drag/takes/take/is/are/going/lasting
  past/beyond/above/over,
  go/runs/run/gets/get/last/stretches/stretch/drags/drag/take/going/lasting longer/more
  than, for over/above/beyond/past, for at least, that
  goes/go/runs/run/gets/get/lasts/last/stretches/stretch/drags/drag/takes/take past/beyond/above/over,
  that/which is/are beyond/above/past, that's beyond/above/past, north of,
  but only the those above, but only the ones/those longer/more than,
  for more/longer than,
  lasts/takes/goes/is longer/more/over than, exceed, exceeds, exceeding,
  should/may/can/must/shall/will/is/are/that's last/be/take/go/run longer/more/over than,
  should/may/can/must/to last/be/take/go/run over, allowed to last longer than, longer/more/over as, bigger
  then, greater then, over, longer than, more than, above, greater than, bigger than, that are longer than, of
  more than, that last longer than, at least, of at least, beyond, than, that are over, that are more than,
  which are longer than, larger than, that last more than, that
  exceed, of over, that are at least, that lasts more than, that lasts longer than, that is
  over, that's over, that takes more than, that's longer than, that is longer than, that's more than, that is
  more than, which lasts over, which last over, which last longer than, that go on for more than, that goes on
  for more than, in excess of, past, upwards of, if they're over, if they are
  over, if it's over, if it is over, if they're longer than, if they are longer than, if it's longer than, if
  longer than, lasting at least, that take longer than, that take more than, if they last longer
  than, if they last more than, when they're longer than, when they are longer than, longer then, more then,
  with more than, with over, but only if they're over, but only if they are over, but only if they're longer
  than, but only if they are longer than, only if they're over, only if they are over, only if they're longer
  than, only if they last longer than, but only those over/above, but only the
  ones over/above, only those over/above, only the ones over/above, but only those longer/more than, only
  those longer/more than, only the ones longer/more than, if they exceed,
  when they exceed, when over,
  when longer than, that run longer than
# A limit that an edit of pauses and sounds keeps by itself.
shorter than: under, below, shorter than, less than, smaller than, up to, of less than, of up to
or more: upward, or above, and above, or higher, and beyond, or beyond, onward, onwards, plus, or so and up,
  and longer still,
  or more, or longer, and more, and longer, and up, and over, upwards, or over
to: come/comes out at, end/ends up at, land/lands at,
  to get to, to reach, to hit,
  against,
  go to, go up to,
  to at least, to no/not less than,
  right to, right at, straight to, went/go/goes/gone/going/get/gets/got down to, to max, to maximum, to a
  maximum of, to no more than, to not more than, ->, to, down to, into, at, so they are, to be, up to, to
  about, to only, back to, at most, to at most, so they last, as loud as
by: by, about, around, another, by about, by another, with, of, an extra, by an extra
with: ->, with, to, by, into, for, as, so it says, and say, so that it says, to say, to read, so it reads, so
  that it reads, so they read, so it becomes, so it is
called: prefers/wants/likes to be known as, to be known as,
  has/have/having/gets/get the title/name, should/shall/must/can/will/could have/get/bear/carry the
  title/name, needs/wants the title/name,
  asked/asks/wanted to be called/named,
  show/shows/appear/appears as, show/shows up as,
  be shown/displayed/listed as, under the name, under the name of, under the title,
  name is really/actually/now,
  real/actual/full/proper name is, correct/right name is, should/must/can/will/could/shall be
  labelled/labeled/called/named/titled/renamed, name/call it, name/call this/the copy/one, and name/call the
  copy/duplicate, and name/call the new one/version, and name/call that one, and title it, title it, and give
  it the name, give it the name, with name, by the name, by the name of, called, named, with the name, titled,
  get/gets the label, should/could/can/may go by, go by the name, would be called,
  is called, is named, name is, with the title, and call it, and name it, is actually called, is really
  called, 's name is, is actually named, 's name is actually, name should be, name ought to be, is called now,
  is to be called, goes by, goes by the
  name of, is known as, answers to, real name's, name's, is
  really named, wants/likes/prefers to be called/named, would like to be
  called/named, would/should rather be called
spells: spells it, writes it, spells/writes his/her/their name,
  is spelled/spelt/written, spells, writes, spells his/her/their, writes his/her/their
name word: his/her/their real/full/proper/own name, name, label, title, name tag, speaker name, names,
  called, titled
is: turns/turned out to be, proves/proved to be,
  is/was/'s actually/really/in fact, is, was, are, 's, equals, is now, is actually, is really,
  was actually, is supposed to be, is none other than, should be
new name: back to, ->, =>, as said by, as spoken by, as being said by, as words of, as the words of,
  and name/call the
  copy/duplicate, and name/call the new one/version, and name it, to, as, called, named, with the name, into,
  with the title, equals, as being, to read, and call it, and call her, and call him
voice: voiced
speaking: go on for, goes on for, go on, goes on, to say, has to say, is the one talking/speaking, is the
  person talking/speaking, is who talks/speaks, talking, speaking, speaks, talks, who speaks, who is speaking,
  who's talking, who's speaking, who is talking, speak, talk, says something, say something, heard, spoke,
  comes on, comes on air, opens his/her/their mouth, starts/start/begins/begin to talk/speak,
  starts/start/begins/begin talking/speaking, chimes/chime in, takes/take over, joins in, says anything,
  is/are talking/speaking, answers/replies, talks/speaks to me/us, says a word,
  talked, voice
said there: says, said, is/was saying, is/was speaking, speaks, spoke
says: contributed, contributes, says, said, say, is saying, speaks, talks, speaks about, ever says, has said,
  has to say, saying, talks about, is talking, is speaking, speaking, talking, is spoken by, spoken by, is
  being said by, being said by, voiced by, comes from, uttered by, speak, spoke, talk, talked, ask, asks,
  asked, asking, is asking
by person: as said by, as spoken by, from, by, of
lines: passages, lines, line, parts, part, words, turns, speech, bits, sections, sentences, voice,
  mouth,
  contributions, track, talking, segments
all of: all/everything wat/what, wat, all/every sentence/sentences/word/words/line/lines, all the
  sentences/words/lines, all/every/the
  places/place/moments/moment/times/time/spots/spot/points/passages/parts/sections/bits, all the
  places/moments/times/spots/points/passages/parts/sections/bits, the
  places/moments/times/spots/points/passages/parts/sections/bits where/when, all the
  places/moments/times/spots/points/passages/parts/sections/bits where/when, all
  places/moments/times/spots/points/passages/parts/sections/bits where/when, everything, all, whatever, what,
  every part where, parts where, everything that, all that,
  anything, anything that, whenever, all of, the things, things,
  the part where, part where
under: under, below, beneath
speaker word: speaker, speaker label, speaker name, speaker tag, voice, label

# Questions.
what: which part/bit/section, what, what's, whats, what is, what was, what does, what do, what did, tell me
  what, which words are, which
how does: hear how, let me/us hear how, let's hear how, listen how, listen to how, check how,
  how does, how do, how did, how's
said: said, being said, says, say, happening, happens, talked about, they say, they talk about, going on,
  spoken, mentioned, said there, saying, saying there, talking about, talk about
how long: trt, what's our trt, what's the trt,
  what's the time of, what is the time of, what is time of, what's the total time, what is the total
  time, what is total time, the time of, how long's, how long is, how long are, how long, what's the length,
  what is the length, how many seconds, how many minutes, duration, what's the duration, what is the duration,
  length, how long does it take, how much time, total length, the total length, what's the total length, total
  duration, overall length, running time, run time, runtime, playing time, play time, full length, exact
  length, total running time, total time, total runtime, overall duration, how many hours, length in minutes,
  length in seconds, the length, how much time does, how much does, how long are we talking, how long do we
  talk, how long do we go on, how big is, how big, how large is, how large, how much do i have/need to
  cut/remove/lose, how much do i still have/need to cut/remove/lose
run length: length, running time, duration, runtime, run time, total length/time/duration, playing time
takes: run/runs in total/all, take up, takes up,
  take, last, takes, lasts, go on, go on for, run
how many: how many times is/was, how many times do/did we have,
  how many, number of, count, count the, what's the number of, how much
how far: how much/many am i missing/off/away, how much/many are we missing/off/away, how much/many am i
  off/away from, how much/many are we off/away from, how much/many db/lufs am i missing/off/away, how
  much/many db/lufs are we missing/off/away, how much/many db/lufs am i off/away from, how much/many db/lufs
  are we off/away from, how close are we, how close is it, check, compare, does it meet/hit/reach, where are
  we, where am i, are we there, am i there, are we anywhere near, am i anywhere near, is it, is it there,
  how far off/from/away, how far are we from/off, how close to, how near, are we at, is it at, are we on, is
  it on, loud enough for, is it loud enough for, enough for, right for, too loud for, too quiet for, do we
  hit, do we reach
how loud: true peak, the true peak, peak level, the peak level, peaks, how hot,
  test the loudness,
  is the loudness/volume/level ok/okay/fine/good/right/enough for, the loudness/volume/level
  ok/okay/fine/good/right/enough for, loudness/volume/level ok/okay/fine/good/right/enough for, is it
  ok/okay/fine for, are we loud enough for, loud enough, is it loud enough, too loud for, too quiet for, how
  loud, how quiet, loudness, measure the loudness, measure, what's the loudness, what is the loudness, what
  lufs, how many lufs, what loudness, measure the volume, loudness level, what's the volume, check the
  loudness, what is the volume, integrated loudness, how many lufs does it have, loudness value, lufs value,
  lufs reading, loudness reading, loudness of the episode, average loudness, overall loudness
when: at which point does/do, since when, when, where, at what time, at which points, how long, how much, how
  often, tell me when, show me where, at what point, show me when, find where, find when, at which times, at
  what times, in which places, in which parts, on which occasions
where said: show me everywhere, find everywhere, in which minute, in which minute does/do,
  what time does/do, when does/do, which one of them/us,
  which of the two, which one, in which places/parts/sentences/lines is/are/was/were/do/does/did, in how many
  places is/are/do/does, are they saying, is he/she/anybody/anyone/somebody/someone saying, which/what
  sentence/sentences/line/lines/part/parts, at which/what second/minute/point/time/moment/place/spot
  does/do/did, in which/what sentence does/do/did, in which/what sentence is/was, where is, where are, where
  was, where were, when is, when was, how many times is, how many times was, how many times are, how often is,
  how often was, the only time, where, when, how often, how many times, did, do, does, is there, find where,
  show me where, at what point, find when, in
  which part, tell me where, have, has, is, who, are, was, were, who all, at what time, what time, where in
  the recording is, where in the episode is, where in this is, where exactly, whereabouts, how frequently, how
  often do we, count how often, count how many times, count the times, at which point, at which points, at
  which time, at which minute, in what minute, in what part, who is it who, who was it that,
  find out where, find out when, find the place where, find the spot where, find the moment where, find the
  point where, find the part where, find the bit where, find me the part where, find me the bit where, show me
  the part where, show me the places where, show me all the places where, show me each
  place where, find/show/list every/each place where, find/show/list all places where, find/show/list all the
  places where, show me every place where, every place where, all places where, which speaker, which person
mention: tell/tells/told about, saying, speak of, speaking of, comes to speak of, be heard, mentions,
  mentioned, brings up, refers
  to, refer to, talks about, mention, say, talk about, speak about, said, bring up, discuss, use the word,
  mentioning, talked about, says, discussed, hear, using, use, talking about, speaks about, utter, comes up,
  come up, pops up, pop up, appears, appear, crops up, crop up, gets mentioned, get mentioned, is mentioned,
  is said, is used, turns up, turn up, occurs, occur, was said, was mentioned, gets said, spoken, talks of,
  talk of, brought up, says something about, say something about, say anything about, says anything about,
  said anything about, says the word, say the word, said the word, mention the word, mentions the word, use
  the phrase, say the phrase, speaks of, references, reference, referred to, discuss the, is there, comes up
  in, can be heard, heard, hear about, uses, anywhere, somewhere, present, say about, says about, said about,
  think about, thinks about, tell us about, tells us about, have to say about, has to say about, say on, said
  on, ask about, asks about, asked about
count of: folks, words, word count, sentences, speakers, people, pauses, persons, voices, silences, guests,
  word, statistics, stats, some statistics, talking time, talk time, speaking time, speech time
who: who's, who is, who, which speakers, which people, who are, who all, which speaker, which person, which
  one of us, who of us, which of us, which of them, which of the speakers, which voice
would change: would anything else change,
  would it touch/affect/hit, would it change anything else, is that,
  would that hit/affect/touch, would that be, would it be, would that change, would be different,
  places, occurrences, matches, would change, change, would be changed, spots, times, instances, would be
  replaced, would it change, would be affected, would be replaced by, be replaced by, get
  replaced by, be changed to
would get: can/could/would we get there/under/below, can/could/would/will it get/be under/below,
  can/could/would/will it get/be shorter than
share: the split, split, breakdown, ratio,
  what percentage/share/part of the time/episode/recording,
  what percentage/share/part of the time is/does,
  what percentage, percentage, percent, per cent, in percent, what share, share, how much of the time
would save: would the show/episode/recording/podcast/thing/interview get/become,
  can/could/do/would i/we get/squeeze/win/gain/save/cut out of/from/in/with, can/could/do/would
  i/we gain/save/win,
  would the running time be, would the length be, would the episode/show/recording be, would it fit,
  we save, i save, it save, would we be, does it get, would it be without, much shorter,
  would it/that save much, would it/that save a lot, does it/that save much,
  would i gain by cutting, would i save by cutting, would be gone, would vanish, shorter
  would/will the show/episode/recording/podcast/thing/interview get/be/become, shorter would/will it become,
  shorter the show/episode/recording gets/becomes, time goes/would go away, save, would it save,
  would that save, shorter would it be, would be saved, saved, shorter, would get
  removed, would be removed, shorter would it get, would go, gain, would be gained, does it save, could be
  saved, will i save,
  will it save, would that gain, shorter does it get, shorter will it be, shorter will it get, shorter it
  gets, would come off, would disappear, save me, save us, would i gain by, would i save by, would we gain by,
  would we save by, short would it be, short would it get, short would the
  episode/recording/show be, would it be, long would it be, would that
  take off, would that be, would it take off, how short would it be/get, how long would it be/get, how long
  would the episode/recording/show be
if: whenever, wherever, everywhere/anywhere/anytime/everytime, every/any/each time,
  when,
  if, if i, if we, if you, by
are there: are there any other/more/further, is there any other/more/further, does it/this/the
  episode/recording/podcast contain/have/include, have you got, did you turn, did you switch, did we end up
  with, did it end up, did we end up, you would remove/delete/cut, you'd remove/delete/cut, would you
  remove/delete/cut, have i still got, have we still got, do we still have, do i still have
  any, is there a lot of, is there much, are there a lot of, are there many, is it, is something, are any, do
  i still, do i still have to, anything, something, can you hear, do you hear, can one hear, can you hear any,
  to hear, to be heard, is there anything, is there something, is anything, still open, open, am
  i in/on/using/editing/at, am i working on, are we in/on/using/editing, are there, are in it, does it have,
  do i have, exist, we have, have we got, do we have, are speaking, do we use, are in here, are there in
  total, in total, total, have i got, is there, are available, long, did we say, do we say, are said, did i
  say, say, are talking, are in, is this
standing at: am i hearing/playing this/it/that, am i listening, am i listening at, am i listening to
  this/it/that, am i
  listening at right now, is this/it/that playing/running/going, is this/it/that playing/running/going at,
  does this/it/that play/run, do i hear this/it/that, are we playing/running/listening at, are we hearing
  this/it, playing, running, sitting at, sitting, turned up to, turned to, right now,
  playing at, set at, set, running at, at, set to
state: setting,
  edits are pending/waiting/open, edits haven't been approved/applied yet, edits are not approved/applied
  yet, changes are pending/waiting/open, unapproved/pending edits/changes, edits/changes/suggestions waiting,
  waiting edits/changes/suggestions, levels of all/the speakers, level/levels/volume/volumes of each/every
  speaker/person, effects, effects and that, effects and all that, i/we haven't
  accepted/approved/reviewed/applied yet, i/we haven't accepted/approved/reviewed/applied, playing, turned on,
  switched on, active, on right now, turned on here, switched on here, to
  approve/accept/confirm, i still have to, at now, at right now, at currently, waiting for me, waiting there,
  waiting for me to accept/approve/review/check/confirm/ok, still waiting for me, still waiting for me to
  accept/approve/review/check/confirm/ok, i still have to accept/approve/review/check/confirm/ok, i have to
  accept/approve/review/check/confirm/ok, left to accept/approve/check/confirm/ok, needs/need my
  ok/approval/decision, changes, my changes, edits, state, state of the editor, editor state,
  settings, current settings, status, levels, state of things, current state,
  pending, mixer settings, current levels, set to, waiting, is pending, is waiting, my settings, effects on,
  effects are on, waiting for review, waiting for my review, to review,
  left to review, to be reviewed, still pending, still waiting, awaiting review, still to review, open edits,
  outstanding, outstanding edits, unreviewed edits, not applied yet, unapplied edits, you changed, did you
  change, have you changed, did you do, have you done, you've done, you have done, unsaved edits, unsaved
  changes, unapplied changes
about me: who/what are you, who/what are you exactly, are you an ai, are you ai, are you a
  robot/bot/human/person/machine/computer/program, are you a real/living/actual person/human, are you
  real/human/chatgpt/alive, is this an ai, is this a robot/bot/person/human, am i talking/speaking/writing to
  a person/human/robot/bot/machine, what's your name, what is your name, do you have a name, who
  made/built/programmed/wrote you, are you intelligent/clever/smart, do you use ai, what are you called
how are you: how are you, how are you doing, how are you today, how do you do, how's it going, how is it
  going, you ok, you okay, are you ok, are you okay, how you doing
hearing me: can/do you hear/understand me, hear me, understand me, do you understand, can you understand, do
  you listen, are you listening, are you there, you there, anybody there, anyone there, is anybody/anyone
  there, do you speak english
help: any ideas/suggestions, got any ideas/suggestions, do you have any ideas/suggestions,
  what is this program/app/tool/assistant good for, what is this program/app/tool/assistant for,
  which/what commands/requests do you know/understand, what else do you do, ideas what you can do, what
  can/do you actually/really/even/exactly do, what exactly can/do you do, what can/do you
  actually/really/even/exactly do for me/us, what exactly can/do you do for me/us,
  what else can you do, what else can you do for me, what can you do for me, what can i ask you, what do
  you know, help, what can you do, what do you do, what can i ask, what can i say, how does this work, what
  can i do, what can i ask for, what are you able to do, show me what you can do, commands, examples
how to: show/tell me where i/we can, show/tell me how i/we can,
  where did you put, where do i see, how do/can/may/might/could/would/should i/we/you, where
  do/can/could/may i/we, where is the button/menu for/to, what do i do to, what's the way to, what is the way
  to, what's the best way to, how do i get it/this, how can i get it/this, how do i save it/this,
  how to, how does one, where do i find, where can
  i find, where is the button, show me how to, tell me how to, explain how to

# Remarks.
too: should not be quite so/as, shouldn't be quite so/as,
  way, far, a little, shouldn't be so/that/as, should not be so/that/as, must not be so, mustn't be so,
  needn't be so, too, a bit too, a little too, way too, much too,
  a shade, a shade too, a tiny bit too, awfully, a touch too, a notch too, a hair too, a smidge too, far far
  too, way way too, doesn't need/have to be that/so/as, don't need/have to be that/so/as, needn't be that,
  needn't be as, mustn't be that,
  far too, rather, very, so, really, quite, pretty, too much, so much, a lot of, lots of, much, overall, a
  tad, a tad too, kind of, a bit, slightly too, still, still too, always, constantly, in general, everywhere
seems: sits, sitting, is sitting,
  comes, is coming, come, coming, comes over/out/through, sound, seem, feel, sounds, seems, appears,
  sounded, comes across, comes across as, feels, gets, is getting, looks, seems to be
also: too, also, as well, again, really
comparing: compared to/with, in comparison to/with, relative to, next to, beside, alongside
# "Ann is shouting compared to the others": it is about her alone. Beside "comparing", it may be a name.
comparison: compared to/with the others/rest, compared to/with the rest of them/us, compared to/with
  everyone/everybody else, compared to/with him/her/them/us/me, next to the others/rest, next to the rest of
  them/us, next to everyone/everybody else, next to him/her/them/us/me, in comparison to/with the others/rest,
  in comparison to/with everyone/everybody else
drowns: steps/stepping/step on, is/are stepping on, walks/walking/walk over, treads/treading on, is/are
  fighting, is/are fighting with, fights, fighting, clashes/clashing/clash with,
  cover, covers, is covering, buries, is burying, swamps, fights with, competes with, is louder than,
  is/was drowning out, is drowning, drowns, drowns out, overpowers, is overpowering, talks over,
  are louder than, louder than, almost/nearly louder than, is/are almost/nearly louder than, cover up,
  covers up, drown, mask, masks, is/are masking, overpower, swallow, swallows, muddle, muddles,
  muddy, muddies,
  cover/drown out/overpower/bury/mask/swallow, shouldn't/mustn't
  cover/drown/overpower/bury/mask/swallow, should/must not cover/drown/overpower/bury/mask/swallow,
  is talking over, speaks over
enough: is/are/seems enough/plenty/fine/sufficient/ok/okay/good,
  is all i need/want, is fine by me,
  is/are more than enough, would/will/should be
  enough/plenty/fine/sufficient/ok/okay/good, enough, will do, would do, suffices, should do
than: as, compared to/with, in comparison to/with, than
quiet: as if/like he's/she's in the next/another room, as if/like he's/she's far away/outside,
  almost/nearly inaudible/silent,
  feeble, hushed, whispery, buried, completely/totally/half/nearly/almost buried, buried in the mix, lost in
  the mix, drowned, drowned out, drowning, drowns, gets/getting/get/got lost/drowned/buried/swallowed,
  going/goes/go under, way/far back, too far back, miles away, a mile away, far from the mic/microphone, too
  far from the mic/microphone, underpowered, not strong enough, not audible enough, nowhere near loud enough,
  barely/hardly/scarcely/practically/virtually audible/inaudible/silent/there,
  impossible/difficult/tricky/hard to hear/catch, hard/difficult/impossible to make out, on the quiet/soft/low
  side, a bit on the quiet/soft/low side, under his/her breath, lacking volume, lacks volume, whispering,
  mumbling, not well audible, badly audible,
  barely/hardly noticeable/present, not loud enough, not enough loud, not very loud, isn't
  loud enough, isn't very loud, not so loud, isn't so loud, small, softly, too softly, quiet, soft, silent,
  low, faint, quietly, weak, mumbly, inaudible, too faint, distant, far away
nearly gone: almost/nearly/practically/virtually
  disappears/vanishes/gone/disappearing/vanishing/drowns/buried, almost/nearly/practically/virtually
  disappears/vanishes next/beside, gets/get completely lost/buried/drowned/swallowed, is/are
  almost/nearly/practically gone
hard to hear: can/could barely/hardly make out, can/could barely/hardly make out what,
  i/we/you/one can/could barely/hardly make out what,
  can't make out, can't make out what, i/we can't make out what,
  i/we/one/you/they/people/nobody can/could hardly/barely/scarcely make/pick out, i/we/one/you/they/people
  can/could hardly/barely/scarcely catch/understand/hear, i/we/one/you/they/people can't/cannot/couldn't
  make/pick out, i/we/one/you/they/people can't/cannot/couldn't catch/understand/hear,
  i/we/one/you/they/people don't/didn't catch/hear/understand, i/we didn't/don't/couldn't/can't catch a word
  of, i/we didn't/don't/couldn't/can't understand/hear a word of, i/we/he/she/they miss/misses/missed
  everything/half/most, i/we/he/she/they miss/misses/missed half/most of what, i/we/one/you/they/people have
  to strain/struggle to hear/catch/understand/follow, i/we/one/you/they/people strain/struggle to
  hear/catch/understand, hard/difficult/impossible to make/pick out, hard/difficult/impossible to hear/catch,
  i/we lose half/most of what, nobody can understand, nobody could hear, nobody could understand, nobody
  understands,
  can't understand, i barely understand, i can not hear, nobody hears, i
  can't really hear, nobody can hear, barely
  hear, can't hear, it's hard to hear,
  i have trouble hearing, trouble hearing
loud: blow/blows/blowing my/our/your ears/head off, hurt/hurts my/our ears, not quiet enough,
  isn't quiet enough, loud, high, strong, loudly, hot, overpowering, dominant,
  blaring, blasting, ear splitting, earsplitting, ear piercing, piercing, thunderous, roaring, shouty,
  overwhelming, in your/my face, blast/blasts/blasting at me/you/us/everyone, blast/blasts my/our/your ears,
  burst/bursts/bursting my/your/our eardrums/ears, hurt/hurts/hurting my/your/our eardrums, painful, painfully
  loud, at full blast, full blast, on the loud side, a bit on the loud side, make/makes
  me/us/people/everyone/everybody/you jump/wince/flinch/cringe, startle/startles/startled
  me/us/people/everyone/everybody/listeners/you, hit/hits me/you/us like a hammer/truck/brick/train/wall,
  scare/scares/scared me/us/people/everyone, making me/us/people jump/wince/flinch, i/we
  wince/flinch/jump/cringe, i/we wince/flinch/jump/cringe at the volume/level/loudness, i/we have to turn it
  down, i/we have to turn the volume/sound down, i/we have to cover my/our ears, i/we turn the volume/sound
  down, i/we have to reach for the volume, i/we reach for the volume/knob, blew my ears/head off, blew our
  ears off, blew our head off, ear shattering,
  overbearing, booming, deafening
deafening: blaring, blasting, blasts, blares, deafening, deafens, ear splitting, earsplitting, ear piercing,
  thunderous, roaring, at full blast, painfully loud,
  awfully/terribly/horribly/unbearably/extremely/incredibly/insanely/ridiculously loud, blast/blasts/blasting
  at me/you/us/everyone, blast/blasts my/our/your ears, blows/blow/blew my/our/your ears/head off,
  hit/hits/hitting me/us/you like a hammer/truck/brick/train/wall, explodes/explode in my/our/the
  ears/headphones, scares/scared/startles/startled me/us/people/everyone, hurts/hurt/hurting my/our/your
  ears/eardrums, bursts/burst my/our/your eardrums, makes me/us/people jump/wince/flinch
intrusive: noisy, intrusive, distracting, annoying
praise: good/nice/great to know, good/nice/great to hear, interesting, fair enough, makes sense, that makes
  sense, good point, not bad, noted, got it, understood, i see, sounds worth it, looks worth it, that's worth
  it, good riddance, phew, wow,
  looks/sounds good to me, ok good, okay good, that was
  great/good/perfect/awesome/brilliant/helpful/quick/easy/fast/lovely, looks good, sounds good, looks great,
  sounds great, that's good, that's great, perfect, nice, nice work, good job, great job, well done, awesome,
  excellent, wonderful, yes, yep, yeah, good, i like it, i like that, i like them, that looks good, that
  sounds good, it looks good, it sounds good, fine, that's fine, that's perfect, love it, great work, all
  good, they look good, those look good, this looks good, lovely, brilliant, i'm fine with, i am fine with,
  i'm okay with, i'm ok with, i'm good with, happy with, great stuff, i agree, agreed, sounds right, looks
  right, that works, works for me, that'll do, cool, super, i'm happy, i am happy, satisfied, approved
fine: don't/doesn't bother/disturb/annoy me/us, i/we can/could live with, i/we like, i/we love, i don't mind,
  is/are cute/charming/adorable, fine, ok, okay, good, great, alright, all right, perfect, cool, natural,
  no problem, not a problem, not bad
dislike: i don't like, i do not like, i hate, i'm not happy with, i am not happy with

# Behind another request: what stands for the plain words that its rules know (plain_words.cpp).
overdone: sounds/feels squashed/flat/dull/dead/muffled/compressed/tinny/hollow, sounds/feels
  squashed/flat/dull/dead/muffled/compressed/tinny/hollow now,
  too/so/very/quite rushed/hurried/hectic/choppy/tight/abrupt/jumpy/breathless, too/so/very/quite
  rushed/hurried/hectic/choppy/tight/abrupt/jumpy/breathless now,
  way/far/much/slightly/a/little over the top, a bit/little over the top, over the top, overkill, a
  bit/little much, a bit/little too much of a good thing, too much of a good thing, overdone, overdid it,
  i/you/we/that overdid it, overshot, went overboard, went too far, that went too far, goes too far,
  exaggerated, too
  heavy/intense/aggressive/brutal/extreme/drastic/radical/harsh/noticeable/obvious/artificial/unnatural/robotic/sterile,
  more than enough, more than i/we wanted/needed/asked/expected, not quite so/as/that much, not so/as/that
  much, not so/as/that far/strong/heavy/extreme, sounds/feels/seems
  unnatural/artificial/robotic/fake/processed/sterile/lifeless/inhuman/creepy, sounds/feels/seems
  very/so/totally/really/kind/quite unnatural/artificial/robotic/fake/processed, like a robot, like robots
easing off: take a little/bit/touch/tad off, take a little/bit/touch/tad off again, take some off, take some
  off again, take a little/bit/touch/tad off it/that/him/her,
  ease off/up, ease off/up a bit/little/touch/notch, ease it off/up, go
  easy/easier/gentler/softer/lighter, go easy/easier on it/that/them/him/her, go a bit/little
  easier/gentler/softer/lighter, take it easy, take it easier, hold back, hold back a bit/little, back off,
  back off a bit/little, rein it in, rein it in a bit/little, tone/dial/scale/wind/knock/reel it/that
  back/down/in, tone/dial/scale/wind/knock it/that back/down a bit/little/notch/touch, take/bring/pull it
  back a bit/little/notch/touch, milder, be gentler/milder/softer, make it milder/gentler/subtler, more
  gently/subtly/mildly/carefully, a bit/little gentler/milder, less of it/that, less of a, don't overdo it
going further: still drags, it still drags, still feels/seems/sounds slow/long/loose/sluggish, it still
  feels/seems/sounds slow/long/loose/sluggish,
  push it further, push it a bit/little further/more, crank it further, go further, go a
  bit/little further, go on like that, a step further, one step further, one notch more, one more notch, one
  notch further, another notch/step/touch/bit/tad/smidge/round, still not there, not there yet, not quite
  there, not quite there yet, almost/nearly there, could be more, could be a bit/little more, could do/use
  with more, could use more, could use a bit/little more, needs more, needs a bit/little more, some more,
  some more please, a touch/tad/notch more, even more so, still barely noticeable, barely/hardly noticeable,
  i/we barely/hardly notice/hear it/that, i/we can barely/hardly notice/hear a/any/the difference, i/we don't
  notice/hear a/any/much difference/change, i/we hear/notice no difference/change, no difference
on top: on top, on top of that/it, in addition, in addition to that
likewise: by just as much, just as much, by the same amount, the same amount, by as much,
  likewise, similarly, equally, ditto, idem, identically, in the same way, the same way, same way,
  same again, the same procedure/treatment/again, same procedure/treatment
likewise for: likewise/similarly/equally/ditto/identically for/with/at/in/after/before/to, repeat
  this/that/it for/with/on/at/in, apply this/that/the same to, use this/that/the same for/on, do likewise
  for/with/to, do this/that/the same to/on, same procedure/treatment for, same goes for, the same goes for,
  same applies to, the same applies to, same with, the same with
deserving it: could do with that/it/this/one too/also, needs/need/wants/want/gets/get/deserves/deserve
  that/it/this/one too/also,
  needs/need/wants/want/gets/get/deserves/deserve that/it/this/one as well, should/must/can/could/may
  get/have/need/use that/it/this/one too/also, should/must/can/could/may get/have/need/use that/it/this/one
  as well, too has/have the same problem/issue/trouble/disease, has/have the same
  problem/issue/trouble/thing, has/have the same problem/issue/trouble/thing too, suffers/suffer from the
  same, is/are just as bad, is/are no better
taking it back: the/that/this/your/my last edit/cut/change/step was a mistake, the/that/this/your/my edit/cut/change/step was a mistake,
  the/that/your edits/cuts/changes were a mistake, that/it was my mistake,
  leave/keep/put it where it was, it should stay where it was, leave/keep/put it in its old
  place,
  get me out of this, get me out of here, i/we pressed/clicked/touched/hit something wrong,
  i/we pressed/clicked/touched/hit the wrong button/key/thing,
  it/that/this was a mistake,
  make it/this/that not happen/happened, make it/this/that unhappened, pretend it/this/that
  never happened, pretend it/this/that didn't happen, let me have it without the/that/this change/edit/cut,
  let me have it without the/that/this change/edit/cut again, without the/that/this change/edit/cut again,
  i/we want it without the/that/this change/edit/cut, i/we take it/that back, i/we take it/that all back,
  i/we regret it/that, i'm/we're regretting it/that, that was a bad/stupid/silly/terrible idea, bad idea, it
  was a bad/stupid/silly idea, i/we shouldn't have, i/we shouldn't have done it/that, as if it/that never
  happened, as though it/that never happened, like it/that never happened, forget i/we asked, forget i/we
  said that/anything, forget i/we said it
meant instead: i/we was/were talking/speaking/thinking about/of, i/we was/were referring to, i'm/we're
  talking/speaking/thinking about/of, i/we meant/mean the one with
giving them: let them/it/him/her/those/these have, let them/it/him/her/those/these be, let's have them/it at,
  let's make them/it, they/it can/could/should/may have/be
half of that: half the length/volume/size/strength/amount/speed,
  half as strong/much/loud/long/high/heavy/intense, half of it is enough, half of that is enough,
  half would do, half would be enough, half is enough, half will do, half does it
not there: not behind/after/before/under it/that, and not behind/after/before/under it/that
naming it: give it a/the better/new/nicer/proper/real/other/different name, give it a/the
  better/new/nicer/proper/real/other/different title, give it the name, give it the title, it should be
  called, it should be named, that should be called, that should be named
to that place: play me/us that spot/place/bit/part/moment/point, play me/us the spot/place/bit/part, show
  me/us that spot/place,
  listen to that spot/place/bit/part/moment/point, hear that spot/place/bit/part/moment/point,
  play that spot/place/bit/part/moment/point, listen to it there, have a listen there
what about: what about, how about, and what about, what's with, and how about
was nicer: made more sense, makes more sense, worked/sounded/felt/flowed/fitted/looked/read better/nicer,
  was/were nicer/clearer/funnier/livelier/warmer
in the old place: in/at/to its/their/his/her/the old/original/previous/former/first
  place/position/spot/order, where it/they was/were/stood/belonged before, where it/they
  was/were/stood/belonged
mixing up: i/we mixed/confused/swapped/muddled them/it/that/those, i/we mixed/muddled them/it/the/names up,
  i/we mixed up the names, i/we mixed the names up, i/we got the names/two mixed/wrong, i/we got the names
  mixed up, i/we got them/it mixed up, i/we got them/it/that wrong, i/we said/named/typed/picked/chose the
  wrong one/name/person/guy/voice/speaker/word/sentence/line/number, my mistake/error/bad/fault, my
  mistake/error/bad/fault sorry, wrong
  name/person/guy/woman/man/voice/speaker/word/sentence/line/number/place/spot, slip of the
  tongue/finger/pen, typo, i misspoke, i mistyped, i mistyped that/it, i misspelled it/that, i was wrong, i
  meant the other one
# What is said to edits that wait (decisions.cpp).
agreeing: i/we don't see a/any problem with it/that/this, that would/will be
  great/nice/good/perfect/fine/lovely, that'd be great/nice/good/perfect/fine/lovely, let it be done/so,
  my/our answer is yes, i/we said yes, i/we say yes, close the matter,
  that's/it's what i/we meant/wanted/needed, that's/it's what i/we asked for, that's/it's what i/we
  had in mind, that is what i/we meant/wanted, go through with that/this one, apply/accept/keep/take
  that/this one,
  ja, that's/it's/this is what i/we meant/wanted/had in mind/asked for, you're right, you are right,
  make/do/perform the/that/this/your cut/edit/change/deletion/correction, good/great/nice/excellent/brilliant
  idea, a good idea, keep it that way, go on with it, i/we accept your suggestion, i/we like the/your
  suggestion/idea,
  i/we have no objection/objections, that's/it's the right/correct word/one/place/sentence, right
  word/one, take the suggestion, take your suggestion,
  yes, yeah, yep, yup, yea, ya, aye, yes please, sure, sure thing, certainly, definitely, absolutely,
  of course, by all means, be my guest, go ahead, go on then, go for it, go right ahead, why not, do it, do
  that, do so, please do, make it so, so be it, agreed, i/we agree, i'm/we're in, i'm all for it, i'm/we're
  with you, deal, done deal, approved, i/we approve, i/we approve of it/that/this/them, confirmed, i/we
  confirm, i/we confirm it/that/this, accepted, i/we accept, i/we accept it/that/this/them, granted,
  permission granted, green light, you have/got/get the/my green light, you've got the/my green light, you
  have/got my/our blessing/approval/permission/consent/ok/okay/vote, you've got my/our
  blessing/approval/permission/consent/ok/okay/vote, thumbs up, it's/that's a yes, a yes from me/us, a clear
  yes, fine by/with/for me/us, good by/with/for me/us, ok/okay/alright by/with/for me/us, all right
  by/with/for me/us, works for me/us, suits me/us, i'm/we're happy/fine/good/ok/okay with it/them,
  happy with it/them, happy/fine with the/that/this, i'm/we're happy/fine/good/ok/okay with
  the/that/this, i've/we've no objection/objections, no objection/objections, no objection/objections from
  me/us/here, no complaints, no complaints from me/us/here, nothing against it/that, i/we have nothing
  against it/that, i/we don't mind, i/we wouldn't mind, all good, spot on, exactly, exactly right, precisely,
  just right, exactly/just what i/we wanted/needed/meant/asked/had, exactly/just as i/we wanted/meant/asked,
  exactly what i/we had in mind, correct, that's/it's correct/right, that is correct/right, let's do
  it/that/this, let's do so, let's go, let's go with it/that/this/them, go with it/that/this/them, run with
  it/that, take it, take them, i'll/we'll take it/them, i'll/we'll go with it/that, keep it like that/this,
  make it/them final/official/permanent/definitive/real, finalise/finalize/commit/execute it/them/that, lock
  it/them in, put it/them in, go through with it/that/them, carry it/that/them out, you may/can/could/should
  do it/that/so, you may/can/could/should go ahead, you may/can/could/should carry it/that/them out, carry
  on, proceed, please proceed, you may/can proceed, ship it, looks/sounds/seems
  good/great/fine/right/perfect/ok/okay/alright/lovely/sensible/reasonable, looks/sounds/seems
  good/great/fine/right/perfect/ok/okay to me/us, it/that/this looks/sounds/seems
  good/great/fine/right/perfect/ok/okay, that'll do, that will do, i/we like it/that/this/them, i/we love
  it/that/this/them, love it, count me in, i/we can/could live with it/that,
  worth it, sounds worth it, looks worth it, that's worth it, it's worth it
refusing: i/we need/want the/that/this/his/her/my word/words/sentence/line/part/bit,
  my/our answer is no, i/we said no, i/we say no, not a good idea, not such a good idea, that's/it's
  not a good idea,
  without it/that, without the/that/this word/sentence/line/part it makes no sense, without it/that
  it makes no sense,
  no way am i cutting/deleting/removing/losing it/that/this, not good, no good, undo the/that/your
  suggestion/proposal, nothing should be cut/deleted/removed/changed, nothing should be
  cut/deleted/removed/changed there/here, i don't think so, don't think so,
  that was not/wasn't what i/we wanted/meant, that was not/wasn't what i/we asked for,
  i'd/we'd rather not
  lose/cut/delete/remove/drop it/that/this/them, i'd/we'd rather not lose/cut/delete/remove/drop
  the/that/this word/sentence/line/part, i/we don't want to lose/cut/delete/remove/drop it/that/this/them,
  no, nope, nah, no no, nay, no way, no thanks, no thank you, no thank you very much, not really,
  rather not, better not, preferably not, i'd/we'd rather not, i'd/we'd rather you didn't, i'd/we'd prefer
  not, i'd/we'd prefer not to, please don't, please no, don't, do not, don't do it/that/this/so, do not do
  it/that/this, please don't do it/that/this, let's not, let's not do it/that/this,
  absolutely/certainly/definitely/of/surely not, of course not, not a chance, no chance, over my dead body,
  no wait, wait no, oh no, no stop, stop no, hands off, hands off it/that, forget it/that/this, forget about
  it/that/this, never mind, nevermind, nvm, drop it/that/this, scrap it/that/this, scratch that, cancel,
  cancel it/that/this, skip it/that/this, leave it/that/this/them, leave it/that/them
  be/alone/in/there/untouched, leave it/that/everything/things/all as it/they is/was/are/were, leave
  it/that/everything/things the way it/they is/was/are/were, leave it/that/everything as is, keep
  it/that/everything/things as it/they is/was/are/were, keep it/that/everything/things the way it/they
  is/was/are/were, keep it/that/them in, rather keep it/that/them, i'd/we'd rather keep it/that/them,
  i'd/we'd rather keep it/that/them in, i/we want/prefer to keep it/that/them, i/we want/need/like
  it/that/them, i/we still want/need it/that/them, keep/leave/spare the/that/this/my/his/her/those/these
  word/words/sentence/line/part/bit/phrase/text, keep/leave the/that/this/my/his/her
  word/words/sentence/line/part/bit/phrase/text in/alone/there/untouched, the/that/this
  word/words/sentence/line/part/bit/phrase/text stays, the/that/this
  word/words/sentence/line/part/bit/phrase/text stays in, the/that/this
  word/words/sentence/line/part/bit/phrase/text can/should/must/may stay, the/that/this
  word/words/sentence/line/part/bit/phrase/text has/needs to stay, it/that stays, it/that stays in, it/that
  can/should/must/may stay, don't touch it/that/anything/them, don't change it/that/anything/them, don't cut
  it/that/anything/them, don't delete/remove it/that/anything/them, don't apply it/that/anything/them, don't
  cut/delete/remove/touch the/that/this word/words/sentence/line/part/bit/phrase/text, i/we don't want
  it/that/this/them, i/we don't like it/that/this/them, i/we do not want it/that/this/them, i/we don't agree,
  i/we disagree, i/we changed my/our mind, i've/we've changed my/our mind, changed my mind, on second
  thought/thoughts, on second thought/thoughts no, it's/that's wrong, it's/that's not right, that isn't
  right, it isn't right, that doesn't look/sound right, it doesn't look/sound right, doesn't look/sound
  right, that's/it's a mistake, that was a mistake, that's/it's not what i/we wanted/meant/asked, that's/it's
  not what i/we asked for, that isn't what i/we wanted/meant/asked, not what i/we wanted/meant, wrong
  word/one/place/sentence/line/part, veto, i/we object, denied, rejected, refused, thumbs down, turn
  it/that/this/them down, turn down the/that/your/this suggestion/proposal/idea/edit/change/cut, turn
  the/that/your/this suggestion/proposal/idea/edit/change/cut down, throw it/that/them away/out, bin
  it/that/them, ditch it/that/them, discard it/that/this/them, reject it/that/this/them,
  scrap/drop/bin/ditch/forget/skip/cancel the/that/your/this suggestion/proposal/idea/edit/change/cut, not
  that, not that one, not this, not this one, not this word, not that word, not like that/this
deferring: yet, later, tomorrow, tonight, soon, first, wait, hold on, hang on, hold off, a moment, one
  moment, one second, one sec, a minute, before, until, till, unless, if, when, once, whether, maybe,
  perhaps, not sure, unsure, undecided, decide, decided, decision, think about, think it over, sleep on it,
  ask, check with, show it to, sure about, wonder, wondering, would, might

# Export.
file details: 24/16/32 bit, 24/16/32 bits, in 24/16/32 bit, and 24/16/32 bit, stereo, in stereo, mono, in
  mono, no dither, without dither, with dither, dithered, constant bit rate, variable bit rate, cbr, vbr
into folder: in/into/to/on my/the downloads/documents/music/podcast/audio folder, in/into/to my/the
  downloads/documents, on/onto/to my/the desktop, on/onto/to my/the computer/laptop/disk/drive
asking others: let, can, could, may, ask, invite, get, want, i want, i/we would like, i'd/we'd like, i'd/we'd
  love, have
reviewing: give me/us his/her/their opinion/feedback on it/this, before it goes out, comment on this
  cut/version/episode,
  have/take a listen, listen in, listen to it/this, listen to it/this first, listen first, hear
  it/this, hear it/this first, check it/this, check it/this first, check it/this over, look at it/this,
  have/take a look, have/take a look at it/this, go over it/this, review it/this, review, approve it/this,
  approve, comment, comment on it/this, leave/give/make/write down/add comments/remarks/notes/feedback,
  leave/give/make/write his/her/their comments/remarks/notes/feedback, write down his/her/their/some
  comments/remarks/notes/feedback, say/tell me/us what he/she/they think/thinks, say/tell what he/she/they
  think/thinks, say what he/she/they think/thinks of it/this, tell me/us what he/she/they think/thinks of
  it/this, give me/us feedback, give me/us some/his/her/their feedback/opinion/comments/notes/thoughts, give
  his/her/their opinion/okay/ok/approval/blessing/thoughts, sign it/this off, sign off, sign off on
  it/this, proofread it/this
outside opinion: a second opinion, another opinion, an outside opinion, some/other opinions, another pair of
  ears, a fresh pair of ears, a second pair of ears, fresh ears, for feedback, for comments, for remarks, for
  notes, for an opinion, for his/her/their feedback/comments/opinion/thoughts, for review, to
  review, to comment on, to hear and comment, for approval, for his/her/their approval/okay/ok
now is: is now, is now called/named, is from now on, becomes, now becomes, shall now be, will now be, is
  called now, is henceforth
is wanted: is the one i'd/we'd like to see/open/have/edit/hear,
  is/was where i/we want/wanted/need/needed/meant to be/go/work, is/was the one i/we
  want/wanted/need/needed/meant, is/was what i/we want/wanted/need/needed/meant, is/was the one i/we
  want/wanted/need/needed/meant to open/edit/see/hear
recipient: the/my/our/a school/college/university/community/hospital/student/campus radio/newspaper/podcast,
  newsroom, the newsroom, the/my/our desk,
  the/my/our/a radio people/channel, the/my/our/a tv/local/community/university/school/church
  station/people/channel, the/my/our
  channel/magazine/newspaper/jury/competition/festival/archive/library/museum/label/agency/hoster,
  the/my/our hosting service/platform/provider, the/my/our/his/her
  car/phone/player/program/software/app/device/computer/recorder/mixer,
  the/a/my/our/their radio
  station/network/broadcaster/distributor/host/hoster/label/magazine/festival/agency/archive/library, radio
  stations, broadcasters, streaming services, podcast platforms/apps/hosts/directories, the hosting company,
  the streaming service/services, the podcast platform/app/host/network, the/my/our sound/audio
  engineer/guy/person/people, the/my/our sponsor/sponsors/editors/producers/clients/customers,
  the/their guidelines/rules/requirements/brief, the contest,
  my/our/the
  mum/mom/dad/mother/father/sister/brother/daughter/son/grandma/professor/prof/office/company,
  the/my/our/their platform/service/network/client/studio, spotify, apple, youtube, they, she, he,
  it, we, my/our/the
  producer/editor/boss/host/cohost/engineer/station/colleague/friend/wife/husband/broadcaster/radio/customer/partner/guest/teacher/school/website/distributor/publisher/technician
wants: take/takes/accept/accepts/want/wants/need/needs/play/plays only,
  take/takes/accept/accepts/want/wants/play/plays nothing but,
  won't/doesn't/don't/can't/cannot take/accept/play/open/read/use/want anything but/except,
  won't/doesn't/don't/can't/cannot take/accept/play/open/read/use/want anything other than,
  won't/doesn't/don't/can't/cannot take/accept/play/open/read/use/want anything else than, only
  play/plays/open/opens/read/reads/use/uses/want/wants/need/needs/like/likes/take/takes/accept/accepts, can
  only take/accept/play/open/read/use/handle/work, can only work with, only work/works with, insist/insists
  on, is/are only happy with, expect/expects, demand/demands,
  specifies, specify, recommends, recommend, suggests, suggest, is/are asking for, asks/asked me/us for,
  asks/asked me/us to deliver at, wants/want it/this/everything/files/episodes/shows/programmes/audio/us/me
  at, wants/want it/this/everything/files/episodes/shows/programmes/audio to be at, only
  takes/accepts/wants/allows programmes/programs/files/episodes/shows/audio/things at, takes/accepts
  programmes/programs/files/episodes/shows/audio at, take/accept only
  programmes/programs/files/episodes/shows/audio at, said it/this should/must be at, says/say it/this
  should/must be at, said/says to deliver at, calls/call for, aims/aim for, ask/asks that it is/be at,
  need/needs/have/has to hit/reach/meet/be, have to deliver at/in, have to deliver, must deliver at, must
  deliver, has to be at, have to be at, need to be at, needs to be at, must be at, should be at, wants, want,
  needs, need, prefers, prefer, requires, require, asks for, ask for, asked for, takes, take, likes, wants to
  have, needs to have, would like, accepts
mp3: mp three, an mp three,
  mp3's fine/ok/good/enough, mp3 is fine/ok/good/enough, mp3 will do, in/as/an mp3 format/form/file, in
  mp3, as mp3, format mp3, mp3, mp 3, m p 3, an mp3, mp3 file, mp3 version, mp3 copy
wav: wav's fine/ok/good/enough, wav is fine/ok/good/enough, wav will do, in/as/a wav/wave format/form/file,
  in/as wav, format wav, wav, wave, wav file, wave file, uncompressed, wav version, wav copy
lossless: lossless, losslessly
other format: in/a/as an flac/aiff/aif/alac/aac/ogg/m4a/opus/wma, flac, flac file, aiff, aif, alac, aac,
  ogg, ogg vorbis, m4a, opus, wma
quality: in/with/at the best/highest/top/maximum/max/full/good/high/better quality, in/with/at
  best/highest/top/maximum/max/full/good/high/better quality, best/highest/top/maximum/max/full/good/high
  quality, the best/highest quality, best quality possible, highest quality possible, in the best/highest
  possible quality
kilohertz: khz, kilohertz
uploading: upload, post, put it/this/that/everything on, put it/this/that/everything up on, put
  the/my/our episode/podcast/show/recording on, put the/my/our episode/podcast/show/recording up on
onto: on, to, onto, up on, up to, on my/our/the, to my/our/the, onto my/our/the, for me on
text file: word document/doc/file, as a word document/doc/file, docx, doc, as a text/txt file, text file, txt,
  txt file, as text, as txt, as a text, pdf, as a pdf, document
subtitles: subs, srt subs,
  caption, subtitles, subtitle, subtitle file, srt, srt file, captions, caption file, closed captions
with names: with/and the/all/our speaker/speakers names, with/and speaker/speakers/speakers' names, with/and
  names, with/and the names, with/and the names of the speakers, with/and who says what, with/and
  time/times/timestamps/timecodes, with/and the times/timestamps/timecodes
formats: formats, format, file formats, file types, file type, kinds of file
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
  stuff, boring sections, repeated explanations, best parts, best bits, best part, best moment, best moments,
  most interesting part, most interesting parts, interesting parts, important parts, unimportant parts, small
  talk, irrelevant parts, funny parts, funniest part, rambling, ramblings, waffle, intro, outro, introduction,
  sentences clearer, clearer and shorter, key moments, unnecessary parts, unnecessary words, redundant parts,
  jokes, the interview part
rewriting: a resume/recap/digest of, make a resume/recap/digest, summarise, summarize, summary, a summary,
  show notes, title, titles, description, rewrite, rephrase, paraphrase, blog post, newsletter, social posts,
  tweet, key takeaways, takeaways, clearer and shorter, bullet points, quotes, transcribe, proofread,
  punctuation, grammar, write me, write a, write an, write the, write some, write up, write down, sentences
  clearer, text clearer, wording clearer
chapters: chapter, chapters, chapter markers, chapter marks, chapter marker, chapter mark, table of contents
text size: font, font size, text size, letter size, size of the letters/text/font/words/writing, zoom, zoom
  in, zoom out, letters/font/text/writing/print bigger/larger/smaller, bigger/larger/smaller
  letters/font/text/writing/print, letters/font/text/writing/print is/are too/so/very small/tiny/big/large
elsewhere: send/write/leave/drop him/her/them/everyone/everybody a/an/the message/text/note/letter/line/sms,
  let him/her/them/everyone/everybody know, tell him/her/them/everyone/everybody about it/that/this,
  give him/her/them/everyone/everybody a call/ring, email, e mail, mail it/this/them, send it/this/them to, share it/this with, cover, picture, image,
  photo, logo, thumbnail, artwork, instagram, facebook, twitter, tiktok, linkedin, print, invite, weather,
  joke, video, camera, pitch, accent, wallpaper, dark mode, calendar, password, my account, wifi, internet
translation: translate, translation, translate it, translated, in spanish, in german, in french, into spanish,
  into german, into french, to spanish, to german, to french, dub it
reverb: sounds/sound hollow, too much echo/reverb, reverb, reverberation, echo, echoes, echoey, room echo,
  room reverb
like in: like a/an/the, like in/inside/from a/an/the/my, like i'm/he's/she's/it's/we're/they're in/inside
  a/an/the/my, like i/he/she/it/we/they was/were/is/are in/inside a/an/the/my, like
  i/he/she/it/we/they/you recorded/sat/stood/speak/speaks/talk/talks in/inside a/an/the/my, like it was/is
  recorded in/inside a/an/the/my, like recorded in a/an/the/my, as if in a/an/the
echoing room: bathroom, bathtub, shower, toilet, cave, church, cathedral, hall, hallway, tunnel, bucket,
  kitchen, cellar, basement, stairwell, garage, warehouse, gym, swimming pool, tin, tin can, barrel, big room,
  empty room, large room
hearing place: in/on the/a/my car/truck/van/bus/train/plane/subway/street/kitchen/gym/office, in cars,
  in the/a/my/our/their hall/classroom/auditorium/church/lecture hall/lecture
  theatre/theater/stadium/bathroom/garden/park/workshop/shop/restaurant/bar/pub/cafe/café/library/noise,
  in my/our/their cars/kitchens, at the back of the room/hall/class/classroom, in the back row, on the
  bike/bus/metro/tube to work, at work, on my/the/their way to work/school, over the noise/traffic,
  on/in/with/through/over my/the/a phone/iphone/laptop/tablet/tv/radio/stereo, on/in/with/through my/the
  headphones/earphones/earbuds/airpods/headset/speakers/loudspeakers, on/with/through
  headphones/earphones/earbuds/airpods/speakers/loudspeakers/phones/laptops, on/through my/the
  phone/laptop/bluetooth/smart speaker/speakers, when/while driving/cooking/running/commuting, when/while
  i'm/we're/you're/they're driving/cooking/running/commuting
recording sound: start/begin/do/make/stop recording, start/begin/do/make a/the/another/new recording, record,
  record a/an/the/my/our/another/new/some, record something/me/us/myself/ourselves, hit/press record
new sounds: sound effects, sound effect, intro music, theme music, theme song, applause, laughter, laugh
  track, some music, new music, royalty free music, record, recording of me
too many: too many, too much, so many, so much, way too many, way too much, a lot of, lots of, loads of, tons
  of, full of, far too many, far too much, a ton of, plenty of, riddled with, littered with, i say too many, i
  keep saying, we keep saying, he keeps saying, she keeps saying, i say, i hear, i can hear, i
  hear too many,
  you/we/they/people/everyone/everybody/listeners can hear, you/we/they/people/everyone/everybody/listeners
  can still/even/always/clearly hear, you/we/they/people hear, you/we/they/people still/always/keep hear, i
  can still/even/always/clearly hear, i still/always hear, i/we keep hearing, much
no words: removed, deleted, gone, cut, erased, dropped, louder, quieter, faster, slower, longer, shorter,
  higher, lower, better, muted, shortened, changed, replaced, wrong, wrongly, incorrect, incorrectly, badly,
  differently, misspelled, misspelt, nothing, something, anything, whatever, another, silence, a silence,
  pause, a pause, pauses, music, stars, asterisks, three stars/asterisks/dots, beep, a beep, beeps, bleep, a
  bleep, bleeps, a better, a nicer, a different, some other, the right, the correct, the proper
stillness: calm, hush, quietness, breather, breathing space/room, air, emptiness, nothingness, gap, pause,
  interval,
  moment to think/breathe, second to think/breathe, to breathe, to think, to settle, to sink in,
  pass, free, quiet, silence, nothing, space, room, time, beat, rest
# What is said of a pause, and not of the words beside it.
stands still: it/everything is/goes/gets/falls/becomes awkwardly/strangely/oddly/weirdly/suddenly/painfully/uncomfortably
  quiet/silent,
  no one talking/speaking/saying, no one saying anything/something, nobody's/noone's
  talking/speaking/saying, nobody's/noone's saying anything/something, no one's talking/speaking/saying, no
  one/nobody is talking/speaking, no one/nobody is saying anything/something, noone says/speaks/talks, noone
  says/is anything/talking, there is/are no talking/speech/talk/voice/voices/words/word, there's/theres no
  talking/speech/talk/voice/voices/words/word, there's/theres nothing/nobody said/talking/speaking, there is
  nothing/nobody said/talking/speaking, nothing's happening/said/going, nothing is happening/going/heard,
  nothing is going on, nothing's going on, you/we/i hear nothing, you/we/i don't hear anything, we're all
  silent/quiet, everyone/everybody is silent/quiet, everyone/everybody goes/falls/stays silent/quiet,
  nothing happens, nothing is said, nobody says anything/something, nobody says a word, nobody speaks/talks,
  no one says anything/something, no one speaks/talks, it/everything is/goes/gets quiet/silent/dead, it's
  quiet/silent/dead
lingers:
  take/takes/took/pause/pauses/paused/wait/waits/waited/stop/stops/stopped/hesitate/hesitates/hesitated/think/thinks/need/needs/linger/lingers/dawdle/dawdles,
  is/stay/stays/goes/go/falls/remains silent/quiet, says/say nothing, doesn't say anything/something,
  stop/stops talking/speaking, makes/make us/everyone/everybody wait, makes/make a pause, lets/keeps
  us/everyone/everybody wait/waiting
keeping some: leave, keep, leaving, keeping, but leave/keep, but for, except, except for, save for
hesitates: pause/pauses/paused/wait/waits/waited/hesitate/hesitates/hesitated/linger/lingers/dawdle/dawdles,
  is/stay/stays/goes/go/falls/remains silent/quiet, says/say nothing, makes/make us/everyone/everybody wait,
  makes/make pauses, leaves/leave pauses/gaps/holes
may pause: may/can/should/must/shall/could/might pause/wait/hesitate, may/can/should/must/shall/could only
  pause/wait/hesitate, may/can/should/must/shall/could be silent/quiet, may/can/should/must/shall only be
  silent/quiet, mustn't/shouldn't/can't/cannot pause/wait/hesitate, should/must/may never/not
  pause/wait/hesitate, mustn't/shouldn't/can't/cannot be/stay/go silent/quiet, should/must/may never/not
  be/stay/go silent/quiet, never/not silent/quiet, should/must/may never/not say nothing
for long: forever, for ever, ages, for ages, long, so/too/very/way/quite/really/far long, way/far/much too
  long, for so/too/very long, for way/far/much too long, an eternity, for an eternity, for eternities, a
  long time, for a long time, for a long/good while, endlessly, eternally
going on: before to speak/answer/go/continue/reply/talk, before to speak/answer/continue/talk again, again,
  for the next word/sentence/answer/question,
  between his/her/their sentences/words/answers/phrases, before/until he/she
  goes, before answering/speaking/replying, to go on, to
  continue, to answer/speak/start/reply/respond/react, to carry on, to say anything/something, to start
  talking/speaking, to carry on talking/speaking, to start again, until/till/before he/she/it/they go/goes
  on, until/till/before he/she/it/they
  continue/continues/answer/answers/speak/speaks/react/reacts/reply/replies, until/till/before
  he/she/it/they carry/carries on
opens with: starts/start/begins/begin with/on,
  open/opens with/on, kick/kicks off with, lead/leads off with, start/starts off with
closes with: ends/end/finishes/finish/closes with/on
emptiness: soundless, speechless, wordless, hollow, vacant, idle, unused,
  empty, silent, quiet, blank, dead, wasted
speech: speech, voices, voice, talking
the rest: the other two/three/four, other two/three/four, anything/anywhere/everywhere else/more,
  whatever is left over, what is left over, everything that is left over, what's left over, whatever/what
  remains, whatever/what comes after that, what's over,
  the/an other bits/parts/sentences/lines/passages, the other material/content, all/everything/anything
  around it/that/them, all/everything/anything outside of it/that/them, all/everything/anything outside
  it/that/them, all/everything/anything surrounding it/that/them, all/everything/anything beside/besides
  it/that/them, whatever is left, what is left, what's left, the leftovers, the surroundings,
  the/my/our/any other/old/older/previous
  version/versions/one/ones/stuff/things, all the other stuff/things,
  the other repeats/repetition/repetitions/repeat/pauses/words,
  everyone else, everybody else, anyone else, anybody else, all the others, all others, the other
  speakers/people/voices, the rest, rest, rest of it, the others, everything else, all else, the remainder,
  remainder, all the rest, rest of the episode, rest of the recording, the rest of it, other parts, the other
write down: write, use, put, put in, have, spell, type, go with, make it, should read, reads, read
anybody: both, both of them, the/that/this guy/man/woman/lady/dude/person, my/our/the guest/host/interviewee,
  we, i, you, me, us, anybody, anyone, somebody, someone, everybody, everyone, people, he, she, they, one of
  us, either of them, either of us
lufs: lufs, in lufs, luffs, lkfs, in lkfs
count word: word count, sentence count, speaker count, pause count, number of words, number of speakers,
  number of sentences, number of pauses, statistics, stats
most: longer, the longer, most, the most, more, longest, the longest, more than the other/others, most often,
  more often, most words, the most words, the longest time
least: shorter, the shorter, least, the least, less, shortest, the shortest, less than the other/others, least
  often, less often, fewest words, the fewest words, least words, the least words, the shortest time
loudest: loudest, the loudest, louder, the louder one
quietest: quietest, the quietest, quieter, the quieter one, softest, the softest
each one: how much each person, each person, each speaker, each of us, each one, per speaker, per person,
  each, every speaker, everybody, compared to, compared with
longest: longest, the longest, biggest, the biggest, largest, the largest, greatest
this is: this is, that is, that's, this was, that was, these are, these were, those are, those were, it's, it
  is, it was, here it's, here it is, this here is, that here is, the one talking here is, the speaker here is,
  the voice here is, this voice is, that voice is, the person here is, the person speaking here is, the person
  talking here is, its called, it's called, its really, it's really, it's actually, it's spelled, its spelled,
  it is spelled, it's written, its name is, its, its actually, this is actually, that's actually, it is
  actually
it goes: it goes, it runs, it's, its, it is, that's, that is, which is, it starts, it lasts, it begins,
  namely, i.e, so
belongs to: should/must go to/under, goes to, was/is said by, belongs to, belong to, should belong to,
  should be, is by, was by, is from, are
  from, comes from, came from, were said by, is spoken by, are spoken by,
  came/comes out of, was/were/is asked/told/read/made/delivered/contributed by, should/must be
  credited/attributed to, is/are actually/really by/from, was/were actually/really by/from,
  were spoken by, was
  spoken by, was uttered by, is voiced by
well chosen: best, ideal, optimal, good, right, perfect, suitable
own choice: pick/choose/find something good/nice/suitable,
  do its work/job/magic/thing, work its magic,
  you decide, you decide how, you choose, you choose how, you pick, up to you, it's up to you, as you
  think/see fit/best/right, as you like, the way you like, however you like, however you want, however you
  think best, whatever you think is best/right, whatever you think best, whatever it takes, your choice,
  your call, your decision, surprise me, i trust you, i leave that/it to you, i'll leave that/it to you, you
  know best, you know better, with your own judgement/judgment, use your judgement/judgment, do your
  work/magic/thing/job/worst/best, work your magic, wave your magic wand, do what you can, do what it takes,
  do the usual,
  find/choose/pick/use the best/right/ideal/optimal/perfect setting/settings, the/its/your
  best/right/ideal/optimal/perfect/own setting/settings, best/right/ideal/optimal/perfect/own
  setting/settings, decide, choose, pick, by itself, yourself
velmor auto: magic polish/wand, auto polish,
  velmor choose/decide/pick the settings itself, velmor choose/decide/pick the settings, velmor
  choose/decide/pick, velmor auto, velmor automatic, auto velmor, automatic velmor, automatic enhancement,
  auto enhancement, voice enhancement, automatic voice enhancement, auto enhance, automatic sound enhancement,
  automatic mode of velmor, magic button
stop doing: stop, quit, no longer, don't keep, turn off, switch off
carry: get/take/put/copy/bring/move/have/load/transfer it/this/that/everything
device: phone, iphone, ipad, tablet, usb, usb stick, stick, memory stick, thumb drive, flash drive, usb
  drive, drive, hard drive, hard disk, disk, disc, cd, laptop, desktop, computer, pc, mac, website, web,
  internet, radio, player, mp3 player
sending: send/forward/pass it/this/that to, send/forward/pass it/this/that on to,
  send/forward/pass it/this/that over to, share it/this/that with, share with, get it/this/that over to
take along: turn/make/convert it/this/that/everything into, turn/make/convert it/this/that/everything into
  a/an, send/share/mail/email/show/give/hand it/this/that/everything,
  upload/download/get/take/have/put/copy/bring/move it/this/that/everything to/onto/on/off/as/in,
  get/take/bring/move/have it/this/that/everything out of here/this/jorvie, out of here, off here, off
  this/the/my computer/laptop/machine, as a file, the/my file/episode/podcast out, a/the/my/our
  finished/final/ready file, a/the/my file/files, get/have the/an/a/my
towards: for, to, with, on, onto, off, in, into, at
whatever: anything, anything that's/that is, everything, everything that's/that is, whatever, whatever's,
  all that's/that is
file word: preset, presets, export preset, preset for, preset of,
  file, files, version, episode, copy, a copy
top and tail: top and tail, tidy the ends, tidy up the ends, trim the fat at the ends
perform: do, run, perform, execute, carry out, launch
ordered: second, minute, hour, half, few, couple, sentence, sentences, line, lines, word, words, speaker,
  part, bit, thing, section, one, paragraph, quarter, time, person, pause, occurrence, mention, instance,
  version
# Behind a new text they may tell something about it.
predicate: is, are, was, were, would, will, could, should, can, must, may, might, has, have, had, does, did,
  makes, make, takes, take, costs, cost, sounds, sound, seems, feels, looks, helps, works, fits, kidding,
  joking, sometimes, maybe, perhaps, probably, wait, no, version, episode, here, there, today, soon, first,
  ask, then, leave, keep, too, again, whenever, also
arrow: ->, =>
unwanted: i don't want, we don't want, i do not want, no longer want, i don't need, i no longer want, i no
  longer need, get rid of, forget, lose
improving: make, speed up, speed things up, speed it up, pick up the pace, tighten, tighten it up, improve,
  improve it, polish, save time, save some time, shorten, help, get, clean it up, clean up, give, liven up,
  save a few/some/a couple seconds/minutes, save a few/some seconds/minutes, save a couple of
  seconds/minutes, save a second/minute/bit/little, gain a few/some seconds/minutes, win a few/some
  seconds/minutes, lose a few/some seconds/minutes, make room, get it down, slim it down, slim down, tidy it
  up, tidy up, sharpen, sharpen it up,
  bring it down, bring the length down, shorten the episode
substitute: use, substitute, sub in, sub
away: off, away, from, out, out of, at
it says: each/every time it/someone/somebody/he/she says, whenever/wherever someone/somebody says,
  the captions/subtitles/script/transcription/page say/says/read/reads, captions/subtitles say/read,
  somebody/someone typed/wrote/put, you typed/put/printed, you've written/typed/put/printed, you have
  written/typed/put/printed, got transcribed/written/typed/printed as, was written/typed/printed as, your
  text/transcript says, my transcript says, the app/software/program/computer/machine wrote/typed/put,
  wherever/whenever it says, wherever/whenever it said, everywhere it says, where it says, anywhere it
  says, it says, the transcript says, transcript says, the text says, text says, it reads, it's written, it is
  written, it was written as, you wrote, it wrote, there it says, it was transcribed as, it/you
  heard/understood/misheard, the software/program/app/computer heard/understood/misheard, the text/transcript
  had/contains/contained, it got transcribed as, transcribed as, the transcript has/shows/writes, the text
  has/shows, transcript has/shows, the transcript wrote, transcript wrote, the text wrote, the transcript
  thinks it's, the transcript made it
in writing: in the written text only, only/just in the written text, in the written text,
  just/only the written word/words, only/just the spelling, don't touch/change the audio/sound/voice,
  leave the audio/sound as it
  is, the audio/sound must/should stay, the audio/sound must/should stay as it is, only the text/transcript,
  but only the text/transcript, in the transcript/text only, only in the transcript/text, in the transcript,
  on/in the page/screen/captions/subtitles/script only, only on/in the page/screen/captions/subtitles/script,
  in/on print/paper/screen only, only in/on print/paper/screen, audio/sound untouched, audio/sound unchanged,
  leave/keep the audio/sound untouched/unchanged/alone, the audio/sound stays/remains, the audio/sound
  stays/remains as it is/untouched, on the page, in the captions/subtitles/script/transcription, written only,
  only written, only/just in writing, not just/only the audio, the audio/sound is fine/right/ok/okay, the
  audio/sound is fine/ok/okay as it is,
  in the text, but only in the text/transcript, just in the text/transcript, in text only, transcript only,
  text only, not the audio, but not the audio, not in the audio, without touching/changing the audio, in
  writing, just the text/transcript, not the sound/voice/recording, not in the sound/recording
breath control: debreathe, de breathe/breathed, breath/breathing gate/gating/ducker/expander/tamer,
  breath/breathing thing/stuff/option/setting/feature/function, breath reduction, breath
  control, breath treatment, breath removal,
  debreath, de breath, debreathing, de breathing, de breather, debreather, breath/breathing
  reducer/remover/suppressor/suppression/filter/filtering/cleaner/cleanup, breathing
  reduction/control/treatment/removal
are on: is, are, was
some time: a moment/second/beat/breath to think/breathe, a beat, a breather, a bit, a little,
  a little bit, a little way, some seconds,
  a few/some seconds, a couple of seconds, a couple seconds, a moment
a moment: for a/one/just sec/second/moment/minute/bit/while, for just a sec/second/moment/minute/bit, a
  sec/second/moment/minute
often: now and then, every now and then, often, too often, too much, a lot, all the time, always, constantly,
  every, everywhere, too many times,
  again and again, over and over, keep, habit, every time, each time, every sentence,
  an awful lot, awfully often, so often, so many times, non stop, nonstop, every other word
stating: doesn't/don't/didn't sound/look/feel/seem,
  don't/doesn't/didn't add/bring/contribute/offer/serve/improve/mean/interest/lead/suit/convince,
  doesn't/don't/didn't sound/look/feel/seem that/so/very/really
  nice/good/great/right/natural/pretty/clever/professional, doesn't/don't/didn't sound/look/feel/seem
  nice/good/great/right/natural/pretty/clever/professional,
  not that/so/very/really/even/particularly
  funny/good/great/nice/interesting/important/relevant/useful/clever/helpful, not all that
  funny/good/great/nice/interesting/important/relevant/useful/clever/helpful, not
  funny/clever/helpful/true/correct,
  no longer, don't/doesn't/didn't have, don't/didn't like/want/need, do/did not like/want/need, not
  happy/good/great/nice/sure/ideal/pretty, isn't, wasn't, doesn't, didn't, can't, cannot, couldn't, not
  really, don't/doesn't/didn't use/fit/help/belong/matter/make/recognise/recognize/hear/know/get/work, not
  appropriate/needed/necessary/ok/okay/right/relevant/important/interesting/suitable/useful
undone: undo my undo, i undid, i just undid, that i undid, that was undone, i've undone, i have undone, i took
  back
title: man, woman, lady, guy, girl, boy, gentleman, bloke, interviewer, other person/speaker/guy/man/woman,
  mr, mrs, ms, miss, dr, doctor, prof, professor, technician, interviewee, cohost, fellow,
  presenter, guest, host, co host, friend, colleague, partner,
  wife, husband, brother, sister, boss, speaker called, speaker named, guy called, woman called, man called,
  person called, buddy, moderator, expert
rather: but, but rather, rather
unpleasant: sharp, harsh, shrill, hurts/hurting me/us, hurts/hurting my/our ears,
  disturbs/annoys/bothers/distracts/irritates/disturbing/annoying me/us/everybody/everyone,
  disturbs/annoys/bothers/distracts/irritates me/us very much, terrible, awful, horrible, unbearable, bad,
  irritating, disturbing, ugly, nasty, a problem, killing me,
  drives/driving/drove me/us/everyone/everybody mad/crazy/nuts/insane/bonkers/bananas, drives/driving/drove
  me/us/everyone/everybody up the wall, drives/driving/drove me/us round the bend, gets/getting/got on
  my/our/people's/everyone's nerves, does/doing my/our head in, makes/making me/us/people cringe,
  bothers me/us a lot, get on my/our nerves, drive me mad/crazy/nuts/insane/bananas,
  drive me up the wall, give me a headache, a
  nightmare/pain/nuisance/disaster/horror/disgrace/mess, disgusting, dreadful, unnerving, grating, piercing,
  jarring, not nice, not very nice, unacceptable, spoils/spoil everything/it, ruins/ruin everything/it,
  ruins/ruin the recording/episode/interview, is/are bothering me/us, irks me, makes/make me nervous,
  distracts/distract a lot, so distracting/annoying, bugs me, bugging me, hurts the ears, hard on the ears,
  painful,
  gives/giving me/us a headache, gives/giving me/us the creeps, gets/getting old
useless: adds/add/brings/bring/contributes/contribute nothing, adds/add little, gets/get on
  my/our/everyone's nerves, gets/get on the nerves, drives/drive me/us up the wall, makes/make me/us cringe,
  makes/make no sense, serves/serve no purpose, comes/come up/across too often/much, is/are overused,
  bothers/bugs/annoys/irritates me/us, has/have no function/use/purpose, does/do nothing, means/mean nothing
taking: take, grab, pick, pick up, select, consider, look at
silent edges: soundless/silent/empty/quiet/blank/dead start/beginning/front/head and
  end/ending/finish/tail/back, soundless/silent/empty/quiet/blank/dead heads/tails/edges/ends,
  soundless/silent/empty/quiet/blank/dead heads and tails,
  silent/empty/quiet/blank/dead bits/parts/seconds/stretches at the start/beginning and end,
  silent/empty/quiet/blank/dead bits/parts/seconds/stretches at the start/beginning and the end,
  silent/empty/quiet/blank/dead intro and outro,
  silent/empty/quiet/blank/dead start/beginning/end/ending
taking off: take/shave/trim/cut/knock/clip/slice/chop/get/nip something/some/time off,
  take/shave/trim/cut/knock/clip/slice/chop/nip a bit/little/touch/tad/slice off, take/shave/trim/cut/knock
  some/a time/bit out of/from, take the edge off
only touching: only/just touch/change/edit/consider/treat/handle/take/adjust/alter/process, only/just look
  at, only/just deal with, only/just work on, touch/change/edit/consider/treat/adjust/alter only/just
starting at once: starts/start/begins/begin immediately/instantly/directly/promptly,
  starts/start/begins/begin right/straight away/off, starts/start/begins/begin at once,
  starts/start/begins/begin with the first word/sentence, starts/start/begins/begin without
  delay/delays/silence/a/any pause/silence/delay/wait, open/opens immediately/instantly/directly,
  should/must/shall/to start/begin immediately/instantly/directly, should/must/shall/to start/begin
  right/straight away/off, should/must/shall/to start/begin at once, should/must/shall/to start/begin with
  the first word
silent start: lead/run in, soundless/silent/empty/quiet/blank/dead/idle/long/lengthy
  intro/opening/top/front/head/start/beginning/opener,
  soundless/silent/empty/quiet/blank/dead/idle/long/lengthy lead/run in/up, lead/run in silence/pause/gap,
  the lead/run in, silence/pause/gap/emptiness/quiet/wait before the greeting/welcome/hello/intro,
  starts/begins with silence/nothing,
  start/beginning is silent/empty/quiet, intro/opening/starting/initial silence/pause/gap
silent end: run/lead out, soundless/silent/empty/quiet/blank/dead/idle
  tail/finish/outro/closing/back/end/ending/close, soundless/silent/empty/quiet/blank/dead/idle/long/lengthy
  run/lead/tail out/end, run/lead out silence/pause/gap, the run/lead out, silence/pause/gap/emptiness/quiet
  after the goodbye/farewell/outro,
  ends with silence/nothing, end/ending is
  silent/empty/quiet, outro/closing/final/ending silence/pause/gap
lessen: reduce, reduced, reducing, lessen, minimise, minimize, cut down, cut down on, cut back on, cut back,
  not so/as/that many, not so/as/that much, not quite so many,
  less, fewer, diminish, decrease, limit, less of
# When something was or will be, where a remark tells it
time told: last/next/this/every/each
  week/month/year/night/weekend/summer/winter/spring/autumn/fall/season/term,
  last/next/this/every monday/tuesday/wednesday/thursday/friday/saturday/sunday, last/next time,
  this morning/afternoon/evening, yesterday, the other day/week, the day before yesterday, the first/last/next
  time round/around, a/one/two/three/few day/days/week/weeks/month/months/year/years ago, last minute
aside: meeting in/at,
  says it's/its/that's/thats, drives/makes/gives/bothers/annoys/irritates/bugs/kills/hurts me/us, deadline,
  deadline's, due
  today/tomorrow/tonight/in/at/by, and so is/are/am/do/does/was/were, other way round/around
  makes/sounds/works, the other way round/around makes/sounds/works, makes more/no/much sense,
  sorry/apologies/apology/forgive/pardon, my apologies, much appreciated, many thanks, thank you, thanks,
  thnks, greetings, regards, kind/best/warm regards, yours, yours sincerely/truly, sincerely, hugs, blessings,
  bless you, god bless, praise god/the lord, peace be, happy friday/monday/weekend/easter/holidays/new, merry
  christmas, hope you/this/all, talk soon, have a nice/good/lovely/great, sent from, writing/typing this, long
  story, believe it or not, honestly, ty, in a rush/hurry, running late, no time to, while i/we, you
  absolute/total/complete
of this one: based/copied/made on/from this one/version/cut, based/copied/made on/from this/it,
  based/copied/made on/from this/the current/open one/version/cut/composition
# What people say when something happens.
target is: the/our/my/their aim is, the/our/my target should/must be, we're/we are/i'm aiming for/at,
  the/our/my target
  loudness/volume/level is, the/our/my loudness target is, the/our/my goal should/must be, required is/are,
  the norm/standard/spec is, it should/must be at, the/our/my target volume/level is/should be,
  the/our/my target is, target is, the/our/my goal is
exclaiming: whoa, wow, yikes, ouch, blimey, crikey, oh dear, oh my, oh boy, dear me, my ears, heavens, good
  heavens, oh god, my god, goodness, good lord,
  no way, fuck, shit, bugger, crap, sure, oops, whoops, oh, ok, okay, hey, hi, hello, well,
  woah, oof, ow, phew, good grief, my goodness, goodness me, holy moly, jeez, gee, gosh, yay, eek, yuck, ew,
  aw, aww,
  yes, no, nah, nope, hmm, ah, ugh, argh, damn, alright, right, actually, so, um, uh, er, ups
crop: crop
too short: too short, short, too brief, brief
decibel: db, decibel, decibels, dbs
alternately: his/her/their/my/our/the sentence/word/line/phrase endings/ends/tails,
  sentence/word/line/phrase endings, the/his/her/their/my/our endings, the ends of lines, the ends of
  phrases, his/her/their/my/our/the last syllables/syllable,
  the ends of the/my/our/his/her sentences/words/lines, some words/syllables/parts/bits are,
  some words/syllables get, others are, others get, others you, single words get,
  now and then a word, every now and then a word,
  the next one, within one sentence, some, some of, a few words, few words, at the ends of sentences/words,
  certain/several/many/various/odd/random/individual/single/other/whole words, certain/several/many/various
  syllables/parts/bits/places, the odd word/syllable, lots/loads/plenty/tons of little/small/short/single
  words, lots/loads/plenty/tons of words, a lot of words, a lot of
  little/small/short/single words, a lot of the/my/our/his/her words, lots/loads/plenty/half of
  the/my/our/his/her words, half the/my/our/his/her words, every other word, every second word, here and there
  a word, a word here and there, quite a few words, more than one word, within one and the same sentence,
  within a/the same sentence, inside a/one/the same sentence, in one and the same sentence, in the same/middle
  sentence, in the middle of a/my/our/his/her sentence/sentences, from one word to the next, from word to
  word, the last words, the final words, the last/final words of every/each/my/our/his/her sentence/sentences,
  the little/small words, some little/small words,
  at the end of
  sentences/words, at the end of every/each sentence/word, the ends of sentences/words, sometimes, at times,
  one moment, one minute, one word, one time, now and then, some words,
  others, the next word, the next, the next moment, the next minute, half the time, some bits, some parts,
  some sentences
shouts: jump/jumps/stick/sticks/stand/stands/pop/pops out way/much/far louder,
  jump/jumps/stick/sticks/stand/stands/pop/pops out way/much/far louder than the rest/others,
  leap/leaps/leaping/jump/jumps/jumping/stick/sticks/stand/stands out at/to the/my/our listener/listeners,
  jump/jumps right out/at, jump/jumps right out at you/me, jump/jumps at you/me,
  jump/jumps right at you/me,
  really loud,
  jump out, jump out at you/me, jumps out, nearly/almost shouted, shouted, blow my ears off,
  practically/virtually/nearly/almost/basically/literally/half/always/constantly
  shouting/shouts/yelling/yells/screaming/screams/bellowing, bellow, bellows, bellowing, holler, hollers,
  hollering, blares, blaring, blare, booms, thunder, thunders, thundering, explode, explodes, exploding,
  jumping out, leap/leaps/leaping out, leap/leaps out at you/me, jumping out at you/me,
  jump/jumps/jumping out at people/everyone/us, stick/sticks/sticking out, pop/pops/popping out, pop/pops out
  at you/me/us, poke/pokes/poking out, hit/hits you/me/us, too strong,
  loud, louder, too loud, shout, shouts, shouting, scream, screams, screaming, yell, yells, yelling,
  blast, blasts, blasting, booming, deafening, roar, roaring
whispers: dropping off, falling off, falling away, tail/tails/tailing off, swallow, swallows, peter/peters
  out, die/dies off,
  fades away/out to nothing, fades to nothing, trails off, dies away,
  drop/drops/lower/lowers his/her/my/their voice, hardly/barely audible,
  almost/nearly/practically whispered/inaudible/silent/disappears/vanishes/gone, vanish,
  vanishes,
  get/gets/is/are swallowed, you/i/we/one can barely/hardly/not hear, you/i/we can't hear, too soft,
  drops, fades, fades away/out, sinks, dips,
  nearly/almost/practically/virtually/basically/only/just whispers/whispering/mumbles/mumbling, speaks/talks
  under his/her breath, whispers into his/her beard, gets/get/is/are drowned/buried/lost,
  nearly/almost/practically/virtually drowns, speaks/talks too/so/very/really/awfully softly/quietly/low,
  is/are practically/virtually/nearly/almost inaudible/silent, gets/get/is/are too weak/faint, weak, faint,
  too faint/weak, disappears/vanishes/fades completely, trailing off, trail off, fade away,
  mumbled, barely there, can not hear, quieter, way/much/far too quiet, swallowed, almost/nearly
  swallowed, can't make out, can't make out at all, drop/drops/fall/falls away/off, disappear, disappears, can
  hardly/barely hear, can't hear at all, inaudible, quiet, too quiet, soft, softer,
  whisper, whispers, whispering, mumble, mumbles, mumbling, can't hear, cannot hear, hardly hear, barely hear,
  low, silent, almost nothing
loud bits: loud and soft/silent words/bits/parts/places/passages, loud and quiet passages,
  loud and quiet words/bits/parts/places, loud and the quiet words/bits/parts/places,
  loudest/booming/blaring/blasting words/bits/parts/ones/moments/places, strong/stronger/strongest
  words/ones, peaks, loud/louder/loudest syllables/spots/peaks, shouty words/bits/parts/ones/moments,
  words/ones that are too loud, words/ones that stick/jump/stand/pop out, ones that are loud/louder,
  outbursts,
  loud/louder/shouted bits/parts/words/places/passages/ones/moments/sentences
quiet bits:
  quietest/softest/weak/weaker/weakest/faint/fainter/faintest/low/lower/swallowed/mumbled/inaudible/muffled/silent
  words/bits/parts/ones/moments/places/syllables, words/ones that are too quiet/soft/faint/low, words/ones
  that are quiet/soft/faint/low, words/ones that disappear/vanish/drop/fade, words/ones that get
  swallowed/lost/buried, words/ones that i/we/you can't/hardly/barely hear, quiet/quieter/soft/softer
  syllables/spots,
  quiet/quieter/soft/softer/whispered bits/parts/words/places/passages/ones/moments/sentences
uneven: vary/varies/differs in loudness/volume/level,
  varies/vary/differs/differ/changes/jumps/jump from word to word,
  varies/vary/differs/differ/changes/jumps/jump a lot from word to word,
  differ/differs a lot, differ/differs a lot in volume/loudness/level,
  sound/sounds different in volume/loudness/level, differ in loudness/level,
  not all equal/equally loud, not equal loud, don't/doesn't/do/does match/fit, don't/doesn't/do/does not
  match/fit, mismatched, don't/doesn't fit together, uneven in volume/level/loudness, unequal in
  volume/level/loudness, unsteady, irregular, unstable, up and down all the time, have different volumes,
  differ in volume, uneven, out of balance, unbalanced,
  uneven/unequal/different/inconsistent/varying/fluctuating/unbalanced/mismatched
  volume/volumes/level/levels/loudness, volume/loudness/level difference/differences/gap/gaps/jumps/imbalance,
  difference/differences/gap/gaps/jump/jumps/imbalance in volume/loudness/level/levels, big/huge/large/great
  volume/loudness/level difference/differences/gap/gaps, too/so/very different in volume/loudness/level,
  unevenly loud, lopsided, imbalanced, an imbalance, not on/at the same level/volume/loudness, not at one
  level/volume/loudness, not on a level, differently loud, different in volume/loudness/level, far apart in
  volume/loudness/level, worlds apart, worlds apart in volume/loudness/level, goes/go up and down like a
  swing/rollercoaster/yoyo/elevator/wave/seesaw, is/are up and down like a swing/rollercoaster/yoyo/elevator,
  is/are a rollercoaster, like a rollercoaster, goes/go all over the place, wobbles, wobble, swings, swing,
  jumping about, jumps about, out of whack, out of kilter, way off,
  louder than others, louder than the others, louder than the other, quieter than others, quieter than the
  others, quieter than the other, jumps around, jumping around, jump around, all over the place, goes up and
  down, go up and down, varies, vary, fluctuates, fluctuate, varying, changes a lot, inconsistent, isn't
  consistent, not consistent, aren't/isn't/not very even, are/is not very even, not balanced, not the same, up and
  down, aren't/isn't equally loud, are/is not equally loud, not equally loud, aren't the same
  volume/level/loudness, aren't equal, not equal, jumps up and down, jump up and down, jumps up and down in
  volume
it all: this, it, that, everything, this one, this thing, whole thing, the whole thing
denoise: de hum/hiss/rumble/buzz/static, dehum, dehiss, derumble, debuzz,
  denoise, de noise, run noise reduction, do noise reduction
noise reduction: nr, noise gate,
  background noise removal/reduction/suppression,
  noise thing/stuff/option/setting/feature/function, noise reduction, noise removal, noise
  suppression, denoiser, noise filter
selected word: selected, marked, highlighted
another time: next time/week/month/year, some day, someday, one day, in the future, another time,
  next/last/previous/other/another episode/episodes/recording/recordings/show/podcast, next/last
  week's/month's/year's episode/recording/show
blocking: would be
  boring/dull/strange/odd/weird/awkward/ugly/stupid/pointless/useless/terrible/awful/horrible without,
  go/goes/carry/continue on as, continue/continues as, finally no, finally no more,
  used to be called/named, old/former/maiden/previous name is/was,
  once in a while, from time to time, of both, had to be, in and out, dropped out, disappears,
  vanishes, vanished, got lost, gets lost, fell out,
  hate/hates/like/likes/love/loves it when people/someone/somebody/anybody/anyone/you/they, on the left/right, left/right channel/side, it is/it's
  unnecessary/pointless/useless/wrong/stupid/silly/impossible/hard/difficult/bad/dangerous to, it isn't
  necessary to, unnecessary to, would be a mistake/shame/pity, is a mistake/shame/pity, refrain from, thanks
  for, thank you for, great that you, good that you, glad you, glad that you, glad that, nice that you, i see
  you, i see that you, i noticed you, well done for, good job on,
  are/is/were/was/been/have/has/had/already/you/i/we/they/he/she/somebody/someone
  removed/deleted/erased/gone/shortened/trimmed/muted/applied/cleaned/dropped, already, later, tomorrow,
  tonight, next time, next week, next month, next year, some day, someday, one day, in the future, another
  time, after lunch, not yet, the other episode, other episode, another episode, other episodes, my other,
  last episode, previous episode, next episode, my next episode, all my episodes, all episodes, every episode,
  other recording, another recording, other recordings, all my recordings, all recordings, every recording,
  every other, every second/third/fourth um/uh/pause/word/sentence/filler/silence/gap/breath, half of the,
  half the, some of the, most of the, a few of the, one of the, two of the, three of the, a third of the, part
  of the, many of the, almost all, nearly all, all but one, all but two, all but three, all but a few, partly,
  partially, mostly, selectively, occasionally, temporarily, backwards, before you, after you, before i, once
  you, until you, until i, as soon as, hold off, hold off on, wait before, wait with, wait until, he said, she
  said, they said, told me to, told you to, asked me to, asked you to, who told, reverse this/the/that
  audio/clip/part/section/word/sentence/selection/sound/bit, i mean, i meant, redo it all, redo both, redo
  all, redo them all
# What is told of something where no order is given (indirect_wishes.cpp)
may go: may/might/should/can/could/must/shall go/vanish/disappear, may/might/should/can/could/must/shall be
  gone/absent/missing/spared/forgotten, may/might/should/can/could/must/shall be dispensed with,
  may/might/should/can/could/must/shall be done without, may/might/should/can/could/must/shall stay out/away,
  had better/best go/vanish/disappear, had better/best be gone, ought/needs/need/has/have/is/are to
  go/vanish/disappear, ought/needs/need/has/have to be gone, should/must/need/needs not
  appear/remain/stay/feature, should/must/need/needs not be there/here/heard/audible/included/present/seen,
  should/must/need/needs not be in it/there/here, needn't/shouldn't/mustn't appear/remain/stay/feature,
  needn't/shouldn't/mustn't be there/here/heard/audible/included/present, doesn't/don't have/need to be
  there/here/heard, doesn't/don't have/need to stay/remain/appear, does/do not have/need to be
  there/here/heard, does/do not have/need to stay/remain/appear, would/will not be missed, wouldn't/won't be
  missed
dispensable: is/are not meant/intended/fit,
  will not do, won't do, is/are not acceptable/appropriate/suitable/allowed/proper/permissible,
  isn't/aren't acceptable/appropriate/suitable/allowed/proper, is/are
  dispensable/expendable/superfluous/redundant/needless/unneeded/unwanted/unnecessary/irrelevant/surplus/pointless,
  is/are out of place, is/are of no use/interest/value/importance/relevance/help/concern, is/are not
  needed/wanted/necessary/required/relevant/useful, isn't/aren't
  needed/wanted/necessary/required/relevant/useful, is/are no longer
  needed/wanted/necessary/required/relevant/useful, serve/serves no purpose/function, has/have no
  purpose/function/use/place/business/relevance, has/have served its/their purpose, has/have outstayed
  its/their welcome, add/adds/contribute/contributes/bring/brings nothing, does/do not belong, doesn't/don't
  belong
needed: deserves/deserve/needs/need/has/have to stay/remain/survive, deserves/deserve/needs/need/has/have to
  be kept,
  is/are needed/necessary/required/wanted/useful/interesting/relevant/important, is/are of
  use/interest/importance/relevance, matters, matter
bothering: disturbs/disturb/bothers/bother/annoys/annoy/irritates/irritate/troubles/trouble/offends/offend
  me/us, is/are disturbing/annoying/irritating/distracting, jars, grates, is a problem, gets on my nerves
would suffice: would/will serve my/our purpose/purposes/needs,
  would be the thing/ticket, is the thing,
  would be prudent/wise/sensible/advisable/safer/splendid/marvellous/superb/fair/handy/practical/ample,
  would be just the thing/ticket, is/are ample, is what i'm/we're after, is what i am after, is what i/we
  have in mind, is just the thing,
  would put my/our mind/minds at ease/rest, would make me/us happy, would make me/us feel
  better, would suit/flatter the/our/my/their/his/her voices/voice/recording/episode/sound, would/will
  do/suffice/help, should/must suffice, has/have to suffice, would/will be
  enough/sufficient/plenty/fine/ideal/perfect/right/welcome/appreciated/nice/lovely/good/better/best/kinder/kind/fitting/pleasant/appropriate/adequate/suitable/useful/helpful/great/agreeable/preferable/desirable/wonderful/excellent,
  would be a relief/blessing/kindness/improvement/help, would do me/us/it/them/him/her good, would suit
  me/us/it, would please me/us, would not hurt/harm, wouldn't hurt/harm, would not go amiss, wouldn't go
  amiss, is/are enough/sufficient/plenty for me/us
calls for: could profit from, could benefit from, could gain from, might profit from, might benefit from, might gain
  from, may profit from, may benefit from, may gain from, profits/benefits from,
  wants/want/needs/need/requires/require/deserves/deserve/invites/invite/bears/bear,
  could/can/would do with, could use/stand/take, would benefit/profit/gain from, would not mind, wouldn't
  mind, is/are in need of, calls/call/begs/beg/cries/cry/asks/ask for, is/are crying/begging/due/ripe for
might be: may/might be, had better/best be, deserves/deserve/begs/beg/asks/ask/prefers/prefer to be, is/are
  due to be
# How loud they are beside each other
balance: balance, balance between/of the/both/our/their voices/speakers/levels/two, balance between
  them/us/everyone/everybody, proportion, proportions, ratio, difference/differences in/of
  volume/loudness/level

sparing: i/we don't care about, i/we don't mind about, don't you dare to, don't you dare, don't dare to, i/we don't want you/anybody/anyone/them to,
  i/we do not want you/anybody/anyone/them to, i/we
  wouldn't want you/anybody/anyone/them to, i/we don't want to, i/we do not want to, you
  could/should/might/must have, no need to, there's no need to, there is no need to, needn't, don't bother, do
  not bother, you don't have to, we don't have to, i don't have to, you don't need to, we don't need to, i
  don't need to, doesn't have to be, don't have to be, doesn't need to be, don't need to be, don't need any,
  doesn't need any, no more edits, no more changes, no more cuts, don't, do not, never, not the, please don't,
  you shouldn't, we shouldn't
down to: to, down to, to just, to only, down to just, down to only, back to
for word: for, in place of, instead of
by word: with, by
where is: time code for/of, time stamp for/of, timestamp for/of, timecode for/of, position of, i need the time
  of, where is, where's, where are, where're, where in the recording is, where in the episode is, where in
  this is, whereabouts is, where was, where were
fresh: one, one more, a single, second, a second, different, a different, separate, a separate, extra, an
  extra, empty, an empty, a clean, clean, new empty, a new empty, brand new empty, new, fresh, another, blank,
  a new, a fresh, another new, brand new
lower by: subtract, deduct, dock, knock down by, trim, chop, lop off, lower by, pull back, dial back, come down,
  drop, cut, shave, knock, knock off, take off, take, dip, duck
misspelling: typo in transcript/text, typo in the transcript/text, a typo in the transcript/text,
  a/some/one word/words, a/the/some/one typo/typos, typos, a/the wrong/misspelled word,
  wrong/misspelled
  words, a/the spelling mistake, spelling mistakes, a mistake in the text/transcript
wrong: is/was/are written/spelled/spelt wrong/wrongly/incorrectly/badly, is/are wrong, is misspelled,
  is misspelt,
  has/have/got/shows the wrong/incorrect,
  is a typo, is incorrect, isn't right, is not right, was wrong, is mistaken
nationality: american, australian, austrian, belgian, brazilian, british, canadian, chinese, danish, dutch,
  english, french, german, greek, indian, irish, italian, japanese, mexican, norwegian, polish, portuguese,
  russian, scottish, spanish, swedish, swiss, turkish, welsh
own track: on/onto/to/into/as its/their/a/an own/separate/different/dedicated
  stem/stems/bus/lane/channel/aux/strip/file,
  a layer/track of its own, on/onto/to/into separate/different/own/another/extra
  track/layer/tracks/layers, on its own layer, onto its own layer, on a separate layer, own layer, separate
  layer, own track, separate track, onto its own track, on its own track, onto a separate track, on a separate
  track, onto a layer, on a track of its own, on a layer of its own, onto a track of its own, on a new track,
  into its own track, into its own layer,
  on its own, on their own, by itself, by themselves,
  as two/three separate/different/single things/tracks/files/layers/channels/parts/stems, in two/three
  separate/different/single things/tracks/files/layers/channels/parts/stems, on two/three separate/different
  tracks/layers/channels, as stems, into stems, one from the other, from one another, from each other
no more: nothing, no more, not a word, not another word, not one more word, i/we want nothing, there
  should/must be nothing, there's nothing, no words, no talk, no talking
nothing else: nothing/nobody else, no one else, noone else, nothing more, nothing besides, nothing beyond
  that, no others, no other voice/voices/speaker/speakers/part/parts, that's it, that's all, that is all, the
  end
coming in: start/open cold on/with, cold open/start on/with, hard in on/at, in point at,
  come in on, come in at, get in on, get in at, get in with,
  come/cut/go in with, come/cut/go right/straight/directly in with, come/cut/go in right/straight/directly with,
  i/we wish it started
  with/at/on, i/we wish it began with/at/on, i/we wish it opened with/at/on, i/we wish it kicked off
  with/at/on, i/we wish we started with/at/on, i/we wish we began with/at/on, i/we wish we opened with/at/on,
  i/we wish we kicked off with/at/on, i/we wish the episode started with/at/on, i/we wish the episode began
  with/at/on, i/we wish the episode opened with/at/on, i/we wish the episode kicked off with/at/on, i/we wish
  the show started with/at/on, i/we wish the show began with/at/on, i/we wish the show opened with/at/on, i/we
  wish the show kicked off with/at/on, i/we wish the podcast started with/at/on, i/we wish the podcast began
  with/at/on, i/we wish the podcast opened with/at/on, i/we wish the podcast kicked off with/at/on, i/we wish
  the recording started with/at/on, i/we wish the recording began with/at/on, i/we wish the recording opened
  with/at/on, i/we wish the recording kicked off with/at/on, begin with, start with, open with, lead off with,
  kick off with, begin right/straight/directly/off with, start right/straight/directly/off with, open
  right/straight/directly/off with, kick off right/straight/directly/off with, open on, kick off on/at, new
  start/opening/beginning/intro at/with/on, new start/opening/beginning, new opening/starting point, new first
  sentence/line/words
going out: hard out on/at/after, out point at/after,
  get/come out on/at/after,
  i/we wish it ended/finished/stopped/closed with/at/on/after,
  end right after, end directly after, end after, finish right after, finish directly after, finish after,
  close right after, close directly after, close after, conclude right after, conclude directly after,
  conclude after,
  i/we wish we
  ended/finished/stopped/closed with/at/on/after, i/we wish the episode ended/finished/stopped/closed
  with/at/on/after, i/we wish the show ended/finished/stopped/closed with/at/on/after, i/we wish the podcast
  ended/finished/stopped/closed with/at/on/after, i/we wish the recording ended/finished/stopped/closed
  with/at/on/after, end with/on, finish with/on, close with/on, conclude with/on, wrap up with/on, go out
  with/on, new end/ending/finish at/with/on, new end/ending/finish, new end/closing point, final cut at, new
  last sentence/line/words
starts there: is/are where it should start, is/are where it should begin, is/are where it should come in,
  is/are where it should join, is/are where it should tune in, is/are where it should open, is/are where it
  must start, is/are where it must begin, is/are where it must come in, is/are where it must join, is/are
  where it must tune in, is/are where it must open, is/are where it ought to start, is/are where it ought to
  begin, is/are where it ought to come in, is/are where it ought to join, is/are where it ought to tune in,
  is/are where it ought to open, is/are where it has to start, is/are where it has to begin, is/are where it
  has to come in, is/are where it has to join, is/are where it has to tune in, is/are where it has to open,
  is/are where it have to start, is/are where it have to begin, is/are where it have to come in, is/are where
  it have to join, is/are where it have to tune in, is/are where it have to open, is/are where we should
  start, is/are where we should begin, is/are where we should come in, is/are where we should join, is/are
  where we should tune in, is/are where we should open, is/are where we must start, is/are where we must
  begin, is/are where we must come in, is/are where we must join, is/are where we must tune in, is/are where
  we must open, is/are where we ought to start, is/are where we ought to begin, is/are where we ought to come
  in, is/are where we ought to join, is/are where we ought to tune in, is/are where we ought to open, is/are
  where we has to start, is/are where we has to begin, is/are where we has to come in, is/are where we has to
  join, is/are where we has to tune in, is/are where we has to open, is/are where we have to start, is/are
  where we have to begin, is/are where we have to come in, is/are where we have to join, is/are where we have
  to tune in, is/are where we have to open, is/are where they should start, is/are where they should begin,
  is/are where they should come in, is/are where they should join, is/are where they should tune in, is/are
  where they should open, is/are where they must start, is/are where they must begin, is/are where they must
  come in, is/are where they must join, is/are where they must tune in, is/are where they must open, is/are
  where they ought to start, is/are where they ought to begin, is/are where they ought to come in, is/are
  where they ought to join, is/are where they ought to tune in, is/are where they ought to open, is/are where
  they has to start, is/are where they has to begin, is/are where they has to come in, is/are where they has
  to join, is/are where they has to tune in, is/are where they has to open, is/are where they have to start,
  is/are where they have to begin, is/are where they have to come in, is/are where they have to join, is/are
  where they have to tune in, is/are where they have to open, is/are where you should start, is/are where you
  should begin, is/are where you should come in, is/are where you should join, is/are where you should tune
  in, is/are where you should open, is/are where you must start, is/are where you must begin, is/are where you
  must come in, is/are where you must join, is/are where you must tune in, is/are where you must open, is/are
  where you ought to start, is/are where you ought to begin, is/are where you ought to come in, is/are where
  you ought to join, is/are where you ought to tune in, is/are where you ought to open, is/are where you has
  to start, is/are where you has to begin, is/are where you has to come in, is/are where you has to join,
  is/are where you has to tune in, is/are where you has to open, is/are where you have to start, is/are where
  you have to begin, is/are where you have to come in, is/are where you have to join, is/are where you have to
  tune in, is/are where you have to open, is/are where listeners should start, is/are where listeners should
  begin, is/are where listeners should come in, is/are where listeners should join, is/are where listeners
  should tune in, is/are where listeners should open, is/are where listeners must start, is/are where
  listeners must begin, is/are where listeners must come in, is/are where listeners must join, is/are where
  listeners must tune in, is/are where listeners must open, is/are where listeners ought to start, is/are
  where listeners ought to begin, is/are where listeners ought to come in, is/are where listeners ought to
  join, is/are where listeners ought to tune in, is/are where listeners ought to open, is/are where listeners
  has to start, is/are where listeners has to begin, is/are where listeners has to come in, is/are where
  listeners has to join, is/are where listeners has to tune in, is/are where listeners has to open, is/are
  where listeners have to start, is/are where listeners have to begin, is/are where listeners have to come in,
  is/are where listeners have to join, is/are where listeners have to tune in, is/are where listeners have to
  open, is/are where people should start, is/are where people should begin, is/are where people should come
  in, is/are where people should join, is/are where people should tune in, is/are where people should open,
  is/are where people must start, is/are where people must begin, is/are where people must come in, is/are
  where people must join, is/are where people must tune in, is/are where people must open, is/are where people
  ought to start, is/are where people ought to begin, is/are where people ought to come in, is/are where
  people ought to join, is/are where people ought to tune in, is/are where people ought to open, is/are where
  people has to start, is/are where people has to begin, is/are where people has to come in, is/are where
  people has to join, is/are where people has to tune in, is/are where people has to open, is/are where people
  have to start, is/are where people have to begin, is/are where people have to come in, is/are where people
  have to join, is/are where people have to tune in, is/are where people have to open, is/are where everyone
  should start, is/are where everyone should begin, is/are where everyone should come in, is/are where
  everyone should join, is/are where everyone should tune in, is/are where everyone should open, is/are where
  everyone must start, is/are where everyone must begin, is/are where everyone must come in, is/are where
  everyone must join, is/are where everyone must tune in, is/are where everyone must open, is/are where
  everyone ought to start, is/are where everyone ought to begin, is/are where everyone ought to come in,
  is/are where everyone ought to join, is/are where everyone ought to tune in, is/are where everyone ought to
  open, is/are where everyone has to start, is/are where everyone has to begin, is/are where everyone has to
  come in, is/are where everyone has to join, is/are where everyone has to tune in, is/are where everyone has
  to open, is/are where everyone have to start, is/are where everyone have to begin, is/are where everyone
  have to come in, is/are where everyone have to join, is/are where everyone have to tune in, is/are where
  everyone have to open, is/are where the episode should start, is/are where the episode should begin, is/are
  where the episode should come in, is/are where the episode should join, is/are where the episode should tune
  in, is/are where the episode should open, is/are where the episode must start, is/are where the episode must
  begin, is/are where the episode must come in, is/are where the episode must join, is/are where the episode
  must tune in, is/are where the episode must open, is/are where the episode ought to start, is/are where the
  episode ought to begin, is/are where the episode ought to come in, is/are where the episode ought to join,
  is/are where the episode ought to tune in, is/are where the episode ought to open, is/are where the episode
  has to start, is/are where the episode has to begin, is/are where the episode has to come in, is/are where
  the episode has to join, is/are where the episode has to tune in, is/are where the episode has to open,
  is/are where the episode have to start, is/are where the episode have to begin, is/are where the episode
  have to come in, is/are where the episode have to join, is/are where the episode have to tune in, is/are
  where the episode have to open, is/are where the show should start, is/are where the show should begin,
  is/are where the show should come in, is/are where the show should join, is/are where the show should tune
  in, is/are where the show should open, is/are where the show must start, is/are where the show must begin,
  is/are where the show must come in, is/are where the show must join, is/are where the show must tune in,
  is/are where the show must open, is/are where the show ought to start, is/are where the show ought to begin,
  is/are where the show ought to come in, is/are where the show ought to join, is/are where the show ought to
  tune in, is/are where the show ought to open, is/are where the show has to start, is/are where the show has
  to begin, is/are where the show has to come in, is/are where the show has to join, is/are where the show has
  to tune in, is/are where the show has to open, is/are where the show have to start, is/are where the show
  have to begin, is/are where the show have to come in, is/are where the show have to join, is/are where the
  show have to tune in, is/are where the show have to open, is/are where the podcast should start, is/are
  where the podcast should begin, is/are where the podcast should come in, is/are where the podcast should
  join, is/are where the podcast should tune in, is/are where the podcast should open, is/are where the
  podcast must start, is/are where the podcast must begin, is/are where the podcast must come in, is/are where
  the podcast must join, is/are where the podcast must tune in, is/are where the podcast must open, is/are
  where the podcast ought to start, is/are where the podcast ought to begin, is/are where the podcast ought to
  come in, is/are where the podcast ought to join, is/are where the podcast ought to tune in, is/are where the
  podcast ought to open, is/are where the podcast has to start, is/are where the podcast has to begin, is/are
  where the podcast has to come in, is/are where the podcast has to join, is/are where the podcast has to tune
  in, is/are where the podcast has to open, is/are where the podcast have to start, is/are where the podcast
  have to begin, is/are where the podcast have to come in, is/are where the podcast have to join, is/are where
  the podcast have to tune in, is/are where the podcast have to open, is/are where the recording should start,
  is/are where the recording should begin, is/are where the recording should come in, is/are where the
  recording should join, is/are where the recording should tune in, is/are where the recording should open,
  is/are where the recording must start, is/are where the recording must begin, is/are where the recording
  must come in, is/are where the recording must join, is/are where the recording must tune in, is/are where
  the recording must open, is/are where the recording ought to start, is/are where the recording ought to
  begin, is/are where the recording ought to come in, is/are where the recording ought to join, is/are where
  the recording ought to tune in, is/are where the recording ought to open, is/are where the recording has to
  start, is/are where the recording has to begin, is/are where the recording has to come in, is/are where the
  recording has to join, is/are where the recording has to tune in, is/are where the recording has to open,
  is/are where the recording have to start, is/are where the recording have to begin, is/are where the
  recording have to come in, is/are where the recording have to join, is/are where the recording have to tune
  in, is/are where the recording have to open
ends there: is/are where it should end/stop/finish/close, is/are where it must end/stop/finish/close, is/are
  where it ought to end/stop/finish/close, is/are where it has to end/stop/finish/close, is/are where it have
  to end/stop/finish/close, is/are where we should end/stop/finish/close, is/are where we must
  end/stop/finish/close, is/are where we ought to end/stop/finish/close, is/are where we has to
  end/stop/finish/close, is/are where we have to end/stop/finish/close, is/are where they should
  end/stop/finish/close, is/are where they must end/stop/finish/close, is/are where they ought to
  end/stop/finish/close, is/are where they has to end/stop/finish/close, is/are where they have to
  end/stop/finish/close, is/are where you should end/stop/finish/close, is/are where you must
  end/stop/finish/close, is/are where you ought to end/stop/finish/close, is/are where you has to
  end/stop/finish/close, is/are where you have to end/stop/finish/close, is/are where listeners should
  end/stop/finish/close, is/are where listeners must end/stop/finish/close, is/are where listeners ought to
  end/stop/finish/close, is/are where listeners has to end/stop/finish/close, is/are where listeners have to
  end/stop/finish/close, is/are where people should end/stop/finish/close, is/are where people must
  end/stop/finish/close, is/are where people ought to end/stop/finish/close, is/are where people has to
  end/stop/finish/close, is/are where people have to end/stop/finish/close, is/are where everyone should
  end/stop/finish/close, is/are where everyone must end/stop/finish/close, is/are where everyone ought to
  end/stop/finish/close, is/are where everyone has to end/stop/finish/close, is/are where everyone have to
  end/stop/finish/close, is/are where the episode should end/stop/finish/close, is/are where the episode must
  end/stop/finish/close, is/are where the episode ought to end/stop/finish/close, is/are where the episode has
  to end/stop/finish/close, is/are where the episode have to end/stop/finish/close, is/are where the show
  should end/stop/finish/close, is/are where the show must end/stop/finish/close, is/are where the show ought
  to end/stop/finish/close, is/are where the show has to end/stop/finish/close, is/are where the show have to
  end/stop/finish/close, is/are where the podcast should end/stop/finish/close, is/are where the podcast must
  end/stop/finish/close, is/are where the podcast ought to end/stop/finish/close, is/are where the podcast has
  to end/stop/finish/close, is/are where the podcast have to end/stop/finish/close, is/are where the recording
  should end/stop/finish/close, is/are where the recording must end/stop/finish/close, is/are where the
  recording ought to end/stop/finish/close, is/are where the recording has to end/stop/finish/close, is/are
  where the recording have to end/stop/finish/close
being heard: to be heard, to be audible, be heard, be audible, heard,
  should/must/may be in it, should/must/may be in there, should/must/may be there, should/must/may be in,
  should/must/may be heard, should/must/may be left, should/must/may be audible, should/must/may be in the
  episode, should/must/may be in the show, should/must/may be in the recording, should/must/may be in the
  podcast, should/must/may appear in it, should/must/may appear in there, should/must/may appear there,
  should/must/may appear in, should/must/may appear heard, should/must/may appear left, should/must/may appear
  audible, should/must/may appear in the episode, should/must/may appear in the show, should/must/may appear
  in the recording, should/must/may appear in the podcast, should/must/may remain in it, should/must/may
  remain in there, should/must/may remain there, should/must/may remain in, should/must/may remain heard,
  should/must/may remain left, should/must/may remain audible, should/must/may remain in the episode,
  should/must/may remain in the show, should/must/may remain in the recording, should/must/may remain in the
  podcast, should/must/may stay in it, should/must/may stay in there, should/must/may stay there,
  should/must/may stay in, should/must/may stay heard, should/must/may stay left, should/must/may stay
  audible, should/must/may stay in the episode, should/must/may stay in the show, should/must/may stay in the
  recording, should/must/may stay in the podcast
alone: alone, solo, on his/her/their/its own, all on his/her/their/its own, by
  himself/herself/themselves/itself
none of: none of, nothing of/from/by, not a word/line/sentence of/from/by, not one word/line/sentence
  of/from/by, no word/line/sentence of/from/by
ahead of: ahead of, in front of
ad part: pitch, spot, read, slot, message, break
having it: have, get
ended with: ended/finished/stopped/closed/concluded with/at/on/after
started with: started/began/opened with/at/on, kicked off with/at/on
lead in: preroll, pre roll,
  the whole lead in, the whole preamble, the whole build up, the whole buildup, the whole run up,
  start, beginning, very start, very beginning, opening,
  the
  whole warm up, the whole intro, the whole introduction, the entire lead in, the entire preamble, the entire
  build up, the entire buildup, the entire run up, the entire warm up, the entire intro, the entire
  introduction, the lead in, the preamble, the build up, the buildup, the run up, the warm up, the intro, the
  introduction, this whole lead in, this whole preamble, this whole build up, this whole buildup, this whole
  run up, this whole warm up, this whole intro, this whole introduction, this entire lead in, this entire
  preamble, this entire build up, this entire buildup, this entire run up, this entire warm up, this entire
  intro, this entire introduction, this lead in, this preamble, this build up, this buildup, this run up, this
  warm up, this intro, this introduction, that whole lead in, that whole preamble, that whole build up, that
  whole buildup, that whole run up, that whole warm up, that whole intro, that whole introduction, that entire
  lead in, that entire preamble, that entire build up, that entire buildup, that entire run up, that entire
  warm up, that entire intro, that entire introduction, that lead in, that preamble, that build up, that
  buildup, that run up, that warm up, that intro, that introduction, whole lead in, whole preamble, whole
  build up, whole buildup, whole run up, whole warm up, whole intro, whole introduction, entire lead in,
  entire preamble, entire build up, entire buildup, entire run up, entire warm up, entire intro, entire
  introduction, lead in, preamble, build up, buildup, run up, warm up, intro, introduction
lead out: the whole outro, the whole ending, the whole epilogue, the whole tail, the whole tail end,
  end, very end, closing,
  the whole
  aftermath, the entire outro, the entire ending, the entire epilogue, the entire tail, the entire tail end,
  the entire aftermath, the outro, the ending, the epilogue, the tail, the tail end, the aftermath, this whole
  outro, this whole ending, this whole epilogue, this whole tail, this whole tail end, this whole aftermath,
  this entire outro, this entire ending, this entire epilogue, this entire tail, this entire tail end, this
  entire aftermath, this outro, this ending, this epilogue, this tail, this tail end, this aftermath, that
  whole outro, that whole ending, that whole epilogue, that whole tail, that whole tail end, that whole
  aftermath, that entire outro, that entire ending, that entire epilogue, that entire tail, that entire tail
  end, that entire aftermath, that outro, that ending, that epilogue, that tail, that tail end, that
  aftermath, whole outro, whole ending, whole epilogue, whole tail, whole tail end, whole aftermath, entire
  outro, entire ending, entire epilogue, entire tail, entire tail end, entire aftermath, outro, ending,
  epilogue, tail, tail end, aftermath
sent off: sign off, signoff, sign offs, send off, farewell, farewells, parting words, adieu, adieus, goodbyes,
  bye byes, cheerio, cheerios
noise maker: street,
  road, motorway, highway, kitchen, kids, children, neighbours, neighbors, neighbour, neighbor, next door,
  dog, dogs, neighbour's/neighbor's dog, cat, birds, bird, seagulls, pigeons, chickens, crickets, cicadas,
  rain, storm, thunder, waves, river, sea, train, trains, tram, trams, bus, buses, truck, trucks, lorry,
  lorries, car, cars, motorbike, motorbikes, motorcycle, motorcycles, scooter, scooters, plane, planes,
  aeroplane, airplane, aircraft, helicopter, helicopters, engine, engines, motor, machines, machinery,
  crowd, people/others in the next room, people/others in the background, people outside, kids/children
  outside, kids/children playing, construction site, building site, works outside, builders, workers
  outside, playground, church bells, bells, tap, water, plumbing, cafe, bar, restaurant, canteen, airport,
  dishes, plates, cutlery, crockery, printer, lamp, lights, light bulb, strip light, rain on the
  window/roof, radio in the background, tv in the background
sounding: driving/going/passing/flying/rolling/rushing/rumbling past/by/over/overhead,
  driving/going/passing/flying past/by outside, passing, running, running in the background, running all the
  time, running the whole time, whirring, ticking, ringing, barking, singing, chirping, playing outside,
  runs through, running through, goes through, going through, is/are running, honking, hooting, beeping,
  roaring, screeching, whining,
  playing in the background, screaming, shouting, laughing, chatting, talking in the background, in the
  background, in the distance, in the next room, next door, outside, upstairs, downstairs, outside the
  window, out there, on the window/roof, dripping, flushing, working, at work, through the
  window/wall/walls
unheard: stop the,
  stop that, stop this, stop all, stop all the/that/this, stop him/her/us/them/me/people/everyone/everybody,
  stop him/her/us/them/me/people/everyone/everybody from, put an end/a stop to, put an end/a stop to all,
  not to hear/notice, not hear/notice, not have to hear,
  listeners/people/audience/nobody/anyone/someone/anybody not to hear/notice, possible that
  one/you/people/listeners/nobody/they/i/we doesn't/don't/can't/cannot/won't hear/notice, possible that
  nobody/noone hears/notices, so one/you/people/listeners/they/i/we doesn't/don't/can't/cannot/won't
  hear/notice, so that one/you/people/listeners/they/i/we doesn't/don't/can't/cannot/won't hear/notice, so
  that nobody/noone hears/notices, so nobody/noone hears/notices, make unhearable,
  make it so one/you/people/listeners/they/i/we doesn't/don't/can't/cannot/won't hear/notice, make it so
  that one/you/people/listeners/they/i/we doesn't/don't/can't/cannot/won't hear/notice,
  one/you/people/listeners/they/i/we shouldn't/mustn't hear/notice, one/you/people/listeners/they/i/we
  shouldn't/mustn't be able to hear/notice, nobody/no should/must/can/could hear/notice, no one
  should/must/can/could hear/notice, don't/never want to hear/notice, don't/never want to hear/notice
  anyone/anybody/someone/somebody/people/us/them, i/we don't/never want to hear/notice, i/we don't/never
  want to hear/notice anyone/anybody/someone/somebody/people/us/them, i/we don't want
  people/listeners/anyone/anybody/them to hear/notice, i'd/we'd rather/prefer not hear/notice, i'd/we'd
  prefer not to hear/notice, i'd/we'd prefer not to hear/notice
  anyone/anybody/someone/somebody/people/us/them, without hearing/noticing, not be
  audible/heard/noticeable/noticed, not be able to hear/notice, make inaudible/unnoticeable/invisible, never
  hear
likened: like,
  as if, as though, as, like she's/he's/they're/we're/i'm/someone/somebody, like she/he/they/we/i/it, like
  she/he/they/we/i/it is/are/was/were/had/has/have, as if/though
  she's/he's/they're/we're/i'm/someone/somebody, as if/though she/he/they/we/i/it, as if/though
  she/he/they/we/i/it is/are/was/were/had/has/have, must have, must have been, might have, might have been,
  under, through, behind, from under, from behind, from inside, recorded under/through/behind/inside
spoken from: talking,
  speaking, speaks, talks, spoken, spoke, talked, recorded, was/were recorded, sitting, sat, lying, had,
  has, been, under, through, behind, inside, in, into, from, over, with, a, the, his, her, my, our, their,
  coming, comes, come, calling, calling from, speaking from,
  an old, some, wearing, holding, on
muffler: blanket,
  blankets, pillow, pillows, duvet, quilt, cushion, cushions, mattress, door, doors, closed door, wall,
  walls, curtain, curtains, scarf, mask, face mask, sock, socks, towel, coat, jumper, sweater, hat, helmet,
  cupboard, wardrobe, closet, box, cardboard box, shoebox, paper bag, bag, sack, tube, cotton wool, cotton,
  wool, glass, window, phone, telephone, old phone/telephone/radio, phone line, phone call, phoned in,
  phoned it in, called in, walkie talkie, intercom, megaphone, loudhailer, gramophone, underwater, under
  water, water, mouth full, full mouth, hand over his/her/my/the mouth, hand over the/his/her
  mic/microphone, tinfoil, cheap mic/microphone/headset, bad line/connection, skype call,
  over the/our/his/her/their/my mic/mics/microphone/microphones/mouth/mouths, in front of
  the/our/his/her/their/my mic/mics/microphone/microphones/mouth/mouths, zoom call
colour: body, warmth, depth, richness, fullness, presence, sparkle, shine, brilliance, brightness, clarity,
  definition, air, crispness, colour, color, bite, roundness, resonance, timbre, vibrancy,
  liveliness, deep, warm, rich, full, round, smooth, velvety, sonorous, silky, sparkling, bright, brilliant,
  punch, zing, polish, silk, gloss, weight, mids, midrange, high mids, low
  mids, mid range
lacking: would gain/benefit/profit from, would gain/benefit/profit from some/more,
  lack,
  lacks, lacking, is/are/be lacking, miss, misses, missing, is/are missing, need, needs, need/needs
  some/more, need/needs a bit/little more, need/needs a bit/little of, could do with, could do with
  some/more, could do with a bit/little more, could use, could use some/more, could use a bit/little more,
  have/has no, have/has little/hardly any, have/has too little, have/has not enough, doesn't/don't have
  any/enough/much, don't/doesn't have, without, with no, want/wants more/some, not enough, too little, short
  of, isn't/aren't there, has/have got lost, got lost, cry/cries out for, deserve, deserves,
  deserve/deserves some/more
radio people: fm presenter/presenters/host/hosts/radio,
  radio
  host/hosts/presenter/presenters/announcer/announcers/dj/voice/voices/speaker/speakers/people/people's/star/stars/moderator/moderators/personality,
  late night host/dj/radio, late night radio host/dj/presenter, night time radio, podcast
  host/hosts/pro/pros/star/stars, tv/television/news/bbc/npr
  presenter/presenters/announcer/announcers/host/hosts/anchor/anchors/speaker/speakers/reader/readers,
  newsreader, newsreaders, broadcaster, broadcasters, announcer, announcers, narrator,
  radio/studio/podcast/broadcast feel/vibe/feeling,
  narrators, audiobook narrator/reader/speaker, audiobook, audiobooks, audio book, voice over
  artist/artists, voiceover artist/artists, voice actor/actors, the bbc, npr, real/proper/professional/big
  radio, studio recording, proper/real/professional/expensive studio, studio, radio, broadcast, movie
  trailer, film trailer, trailer voice
instrument: bed, beds, the bed, underbed, stinger, stingers, sting, bumper, ident,
  piano,
  guitar, guitars, violin, violins, cello, flute, trumpet, saxophone, sax, drum, drums, organ, keyboard,
  keyboards, synth, synthesizer, bass guitar, ukulele, accordion, band, orchestra, choir, singer, singers,
  strings, brass, instruments, instrument, dj, radio, record player, stereo system, concert, rock band, the
  theme, theme, hi fi, hifi, score, the score, beat, jazz, jazz band, brass band, lullaby
one spot: come/comes/coming from one spot/place/point,
  come/comes/coming from the same spot/place/point/direction, all from one spot/place/point, from one
  spot/place/point, from the same spot/place/point/direction, all in one spot/place, in one spot, on top of
  each other, on top of one another, in the middle of my head, inside my head, glued together, stuck in the
  middle/centre/center, piled up in the middle, crammed in the middle/centre/center, squeezed into the
  middle/centre/center, so narrow, too narrow, narrow, all in the middle/centre/center
nearer the middle: nearer the middle/centre/center,
  nearer to the middle/centre/center, closer to the middle/centre/center, more to/towards/toward the
  middle/centre/center, towards/toward the middle/centre/center, a bit more central, more central/centred,
  less far apart/out/over/left/right, not so/as/that far apart/out/over/left/right, less wide, not
  so/as/that wide, narrower, too far over/out/apart/left/right, too far to the left/right/side, too wide,
  closer together
narrating: explain,
  explains, explaining, describe, describes, describing, tell, tells, telling, recount, recounts, recall,
  recalls, remembers, read, reads, reading, reveal, reveals, present, presents, presenting, share, shares,
  deliver, delivers, give, gives, go, goes, over, through, into, out, aloud, come, comes, get, gets, report,
  reports, start, starts, begin, begins, remark, remarks, comment, comments, ramble, rambles, chat, chats,
  answer, answers, ask, asks
pointing at sound: what's that/this,
  what's that/this awful/terrible/horrible/annoying/weird/strange, what's with the/that/this/all, what is
  that/this, what the hell/heck is that/this, who's making that/this, who left the, can/do/did/don't you
  hear, can/do/did/don't you hear that/this/the, can anyone/anybody/you also hear, is that
  a/the/my/our/some, where does/is that/this, where's that/this, whose
thin: dull,
  thin, flat
unnamed: one/person/speaker/voice/guy/man/woman/lady without a name, one/person/speaker/voice without name,
  one/person/speaker/voice who has no name, one/person/speaker/voice who/that has no name yet,
  one/person/speaker/voice with no name, whoever has no name, whoever has no name yet,
  one/person/speaker/voice that has/gets no name, stranger, strangers, unknown person, unknown speaker, unknown voice, unknown guy, unknown man,
  unknown woman, unknown lady, unknown one, unnamed person, unnamed speaker, unnamed voice, unnamed guy,
  unnamed man, unnamed woman, unnamed lady, unnamed one, unidentified person, unidentified speaker,
  unidentified voice, unidentified guy, unidentified man, unidentified woman, unidentified lady, unidentified
  one, nameless person, nameless speaker, nameless voice, nameless guy, nameless man, nameless woman, nameless
  lady, nameless one, mysterious person, mysterious speaker, mysterious voice, mysterious guy, mysterious man,
  mysterious woman, mysterious lady, mysterious one, mystery person, mystery speaker, mystery voice, mystery
  guy, mystery man, mystery woman, mystery lady, mystery one, anonymous person, anonymous speaker, anonymous
  voice, anonymous guy, anonymous man, anonymous woman, anonymous lady, anonymous one, unfamiliar person,
  unfamiliar speaker, unfamiliar voice, unfamiliar guy, unfamiliar man, unfamiliar woman, unfamiliar lady,
  unfamiliar one, voice/person/speaker/guy/man nobody knows
sufficing: is/are enough/plenty/sufficient, will do, would do, suffices, suffice, would be enough
on both sides: on either/both/each side/sides of, either/both/each side/sides of, at either/both/each end/ends of,
  before and after, around, round, surrounding
in the list: in the list, in/from the version/versions/composition/compositions/sequence/project
  list/menu/panel/browser/picker/dropdown, in the dropdown/browser/sidebar/bin, on the list
stopping: stop, halt
but not: but not, and not, but without, just not, only not, but no
left out: isn't in it, isn't in there, isn't in here, isn't in, isn't heard, isn't audible, isn't mentioned,
  isn't in the episode, isn't in the final episode, isn't in the show, isn't in the recording, aren't in it,
  aren't in there, aren't in here, aren't in, aren't heard, aren't audible, aren't mentioned, aren't in the
  episode, aren't in the final episode, aren't in the show, aren't in the recording, is not in it, is not in
  there, is not in here, is not in, is not heard, is not audible, is not mentioned, is not in the episode, is
  not in the final episode, is not in the show, is not in the recording, are not in it, are not in there, are
  not in here, are not in, are not heard, are not audible, are not mentioned, are not in the episode, are not
  in the final episode, are not in the show, are not in the recording
)";

/// What a part is called by, and the words that are said there.
constexpr struct {
  const char* names;
  const char* said;
} kTopics[] = {
    {"sell selling sells sold publicity promo promos pitch infomercial endorsement advertise advertises "
     "advertised promote promotes promoting ad ads advert "
     "adverts advertisement advertisements advertising commercial commercials sponsor sponsors "
     "sponsoring sponsorship promotion plug plugs",
     "sponsored sponsor discount code voucher coupon promo advertisement"},
    {"discount coupon voucher promo", "code discount coupon voucher promo"},
    {"advice tip tips recommendation recommendations", "tip tips advice recommend recommendation"},
    {"mic mics mike mikes microphone microphones", "microphone mic"},
    {"apology apologies apologise apologises apologised apologising apologize apologizes apologized "
     "apologizing",
     "sorry apologies apologise apologize pardon"},
    {"greeting greetings greet greets welcome welcomes hello hellos", "welcome hello hi"},
    {"thanks thank thanking thanked gratitude thank-you thank-yous thankyou thankyous",
     "thanks thank grateful"},
    {"introduces introduce introducing introduced introduction presenting", "guest joined introduce name"},
    {"goodbye goodbyes farewell farewells", "goodbye bye farewell listening tuning watching"},
    {"swear swearing curse cursing cuss cussing profanity",
     "damn shit fuck fucking bitch bastard asshole crap"}};

/// People tell in other words what was said.
constexpr const char* kAlike[] = {"beginner newbie novice newcomer rookie learner amateur",
                                  "bread loaf loaves dough",

                                  "introduce introduction guest welcome joined",
                                  "year 2015 2016 2017 2018 2019 2020 2021 2022 2023 2024 2025 2026",
                                  "begin began begun beginning start started origin",
                                  "feed feeding food fed",
                                  "money cash price cost pay paid dollar euro pound expensive cheap",
                                  "child children kid kids son daughter baby",
                                  "mother mum mom mama",
                                  "father dad papa",
                                  "wife husband partner spouse married marriage wedding",
                                  "parent parents mother father mum mom dad",
                                  "car vehicle drive drove driving",
                                  "film movie cinema",
                                  "book novel read wrote author",
                                  "job work career profession office",
                                  "shop store market",
                                  "holiday vacation trip travel journey",
                                  "doctor hospital medicine ill illness sick disease",
                                  "school university college studied student teacher",
                                  "meal dinner lunch breakfast eat ate cook cooking",
                                  "house home flat apartment",
                                  "phone telephone mobile",
                                  "photo picture photograph image",
                                  "song music band",
                                  "team crew",
                                  "game match player",
                                  "death died dead dying funeral",
                                  "birth born",
                                  "war soldier army",
                                  "church god prayer pray",
                                  "company firm business",
                                  "customer client buyer buy",
                                  "mistake error fault wrong",
                                  "problem trouble issue difficulty",
                                  "rude damn shit fuck fucking crap",
                                  "cold winter snow ice",
                                  "hot summer sun heat",
                                  "slip slipped slipping fell dropped",
                                  "buy purchase bought",
                                  "weigh weight scale",
                                  "wait waiting patience patient"};

/// "the/this part" as "the part" and "this part".
QList<QStringList> spelledOut(const QString& phrase) {
  QList<QStringList> phrases = {{}};
  for (const QString& word : phrase.split(u' ')) {
    QList<QStringList> longer;
    for (const QStringList& begun : phrases)
      for (const QString& choice : word.split(u'/')) longer << begun + QStringList(choice);
    phrases = longer;
  }
  return phrases;
}

}  // namespace

const Lexicon& Lexicon::instance() {
  static const Lexicon lexicon;
  return lexicon;
}

Lexicon::Lexicon() {
  const QString text = QString::fromLatin1(kMeanings).replace(QStringLiteral("\n  "), QStringLiteral(" "));
  for (const QString& line : text.split(u'\n', Qt::SkipEmptyParts)) {
    if (line.startsWith(u'#')) continue;
    const qsizetype colon = line.indexOf(u':');
    const int meaning = int(names_.size());
    names_.push_back(line.left(colon).toLatin1());
    if (numbers_.contains(names_.back()))
      throw std::logic_error("two meanings are called " + line.left(colon).toStdString());
    numbers_[names_.back()] = meaning;
    for (const QString& listed : line.mid(colon + 1).split(u',')) {
      QSet<QString> used;  // Once for all that a phrase stands for, or long ones would decide what is usual.
      for (const QStringList& words : spelledOut(listed.trimmed())) {
        const Phrase phrase = {{words.begin(), words.end()}, meaning};
        std::vector<Phrase>& begun = phrases_[words.mid(0, 2).join(u' ')];
        if (std::ranges::any_of(begun, [&](const Phrase& other) {
              return other.meaning == meaning && other.words == phrase.words;
            }))
          throw std::logic_error("a phrase stands twice in " + names_.back().toStdString() + ": " +
                                 words.join(u' ').toStdString());
        begun.push_back(phrase);
        if (words.size() == 2) pairs_[words.first()].push_back(phrase);
        openings_ << words.first();
        for (const QString& word : words) used << word;
      }
      for (const QString& word : std::as_const(used)) ++vocabulary_[word];
    }
  }
  for (const auto& [names, said] : kTopics)
    for (const QString& name : QString::fromLatin1(names).split(u' '))
      said_[name] = QString::fromLatin1(said).split(u' ');
  for (const char* const group : kAlike) {
    const QStringList words = QString::fromLatin1(group).split(u' ');
    for (const QString& word : words) alike_[word] += words;
  }
}

int Lexicon::meaning(const QByteArray& name) const {
  const auto found = numbers_.constFind(name);
  if (found == numbers_.constEnd()) throw std::logic_error("no meaning is called " + name.toStdString());
  return *found;
}

std::vector<std::vector<Lexicon::Found>> Lexicon::meaningsIn(const Words& words) const {
  QStringList keys;
  for (const Word& word : words)
    if (word.kind == Word::Kind::Quoted)  // 'The "p" pops'
      keys << (word.text.size() == 1 ? word.text.toLower() : QStringLiteral("\""));
    else if (word.text == u",")
      keys << word.text;
    else
      keys << (word.key.isEmpty() || has(word.key) ? word.key : baseOf(word.key));
  static thread_local Recent<QStringList, std::vector<std::vector<Found>>> recent;
  return recent.of(keys, [&] { return meaningsOf(keys); });
}

std::vector<std::vector<Lexicon::Found>> Lexicon::meaningsOf(const QStringList& keys) const {
  static const int filling = meaning("filling"), mention = meaning("mention"), raise = meaning("raise"),
                   louder = meaning("louder");
  static const std::vector<int> moving = {raise, louder, meaning("set"), meaning("resize"), meaning("move")};
  const int size = int(keys.size());
  std::vector<std::vector<Found>> found(keys.size());
  std::map<int, bool> endsOther;  // "Tidy it all | up" raises nothing.
  // "Lifting" may stand in some phrase, and is still what "lift" is.
  std::vector<QStringList> forms;
  for (const QString& key : keys) {
    const QString base = key.endsWith(u"ing") && !phrases_.contains(key) ? baseOf(key) : key;
    forms.push_back(base == key ? QStringList(key) : QStringList{key, base});
  }
  const auto addBegun = [&](int at, const QString& begin) {
    const auto phrases = phrases_.constFind(begin);
    if (phrases == phrases_.constEnd()) return;
    for (const Phrase& phrase : *phrases) {
      const int length = int(phrase.words.size());
      bool isThere = at + length <= size;
      for (int word = 2; isThere && word < length; ++word)
        isThere = forms[size_t(at + word)].contains(phrase.words[size_t(word)]);
      if (isThere) found[at].push_back({phrase.meaning, length});
    }
  };
  for (int at = 0; at < size; ++at) {
    const QStringList& first = forms[size_t(at)];
    // "Thoroughly", "neatly": how, not what.
    const bool isManner = keys[at].size() > 5 && keys[at].endsWith(u"ly") && !openings_.contains(keys[at]);
    if (isManner) found[at].push_back({filling, 1});
    for (const QString& word : first) {
      addBegun(at, word);
      if (at + 1 < size)
        for (const QString& next : forms[size_t(at) + 1]) addBegun(at, word + u' ' + next);
      const auto pairs = pairs_.constFind(word);
      if (pairs == pairs_.constEnd()) continue;
      for (const Phrase& phrase : *pairs) {
        const bool isApart = at + 1 >= size || !forms[size_t(at) + 1].contains(phrase.words[1]);
        const int particle = isApart && phrase.meaning != mention ? particleOf(phrase.words, keys, at) : 0;
        if (particle == 0) continue;
        found[at].push_back({phrase.meaning, 1});
        found[particle].push_back({filling, 1});
        endsOther.try_emplace(particle, true).first->second &=
            std::ranges::find(moving, phrase.meaning) == moving.end();
      }
    }
  }
  for (const auto& [particle, isOnly] : endsOther)
    if (isOnly)
      std::erase_if(found[particle],
                    [](const Found& one) { return one.meaning == raise || one.meaning == louder; });
  return found;
}

int Lexicon::particleOf(const std::vector<QString>& verb, const QStringList& keys, int at) const {
  constexpr int kFarthest = 7, kFarthestOfList = 14;
  static const QSet<QString> particles = {"round", "up",    "out",  "off",    "away",    "down",
                                          "aside", "apart", "back", "around", "forward", "go"},
                             joints = {"and", "or", "then", "but", "", ","},
                             closings = {"", ",", "away", "please", "too"};
  const bool isOfList = verb[1] == u"out";       // "Take the ums and the first sentence out"
  const auto hasOwn = [&](const QString& key) {  // "Leave Bob and take Ann out"
    const auto known = pairs_.constFind(key);
    return known != pairs_.constEnd() &&
           std::ranges::any_of(*known, [&](const Phrase& phrase) { return phrase.words[1] == verb[1]; });
  };
  const int farthest = std::min<int>(int(keys.size()), at + (isOfList ? kFarthestOfList : kFarthest));
  if (at + 2 >= farthest ||
      std::find(keys.begin() + at + 2, keys.begin() + farthest, verb[1]) == keys.begin() + farthest)
    return 0;
  // "10 seconds and up" has no verb: "Ann down 1 and Bob up 2"
  if (!particles.contains(verb[1]) || joints.contains(verb[0])) return 0;
  bool isBehindJoint = false;
  for (int next = at + 2; next < farthest; ++next) {
    const bool isEnd = next + 1 == keys.size() || closings.contains(keys[next + 1]);
    if (keys[next] == verb[1] && (isEnd || verb[1] != u"go")) return next;  // "can those go?"
    const bool isFraction =                                                 // "a decibel and a half"
        next + 2 < keys.size() && keys[next] == u"and" && keys[next + 1] == u"a" &&
        (keys[next + 2] == u"half" || keys[next + 2] == u"quarter");
    const bool isListed = isOfList && (keys[next] == u"and" || keys[next] == u",");
    if (joints.contains(keys[next]) && !isFraction && !isListed) return 0;
    isBehindJoint |= keys[next - 1] == u"and" || keys[next - 1] == u",";
    if (isBehindJoint && hasOwn(keys[next])) return 0;  // "Keep the pauses, only take the ums out"
  }
  return 0;
}

QString Lexicon::baseOf(const QString& word) const {
  constexpr qsizetype kShortest = 5;
  if (word.size() < kShortest) return word;
  if (word.endsWith(u"ing")) {  // "capping", "silencing"
    const QString stem = word.chopped(3);
    const bool isDoubled = stem.size() > 3 && stem.back() == stem[stem.size() - 2];
    for (const QString& verb : {stem, stem + u'e', isDoubled ? stem.chopped(1) : stem})
      if (has(verb)) return verb;
  }
  if (word.endsWith(u"'s") && has(word.chopped(2))) return word.chopped(2);  // "this version's name"
  return word.endsWith(u's') && has(word.chopped(1)) ? word.chopped(1) : word;
}

std::vector<int> meanings(std::initializer_list<const char*> names) {
  std::vector<int> meanings;
  for (const char* name : names) meanings.push_back(meaning(name));
  return meanings;
}

MeaningSet::MeaningSet(const std::vector<int>& meanings) : has_(size_t(Lexicon::instance().size())) {
  for (const int meaning : meanings) has_[size_t(meaning)] = true;
}
