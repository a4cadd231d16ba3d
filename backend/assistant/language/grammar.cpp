/*
 * Matches the words of a request against a fixed table of phrasings and tells which deeds they may
 * ask for. On first use the two texts below are parsed into one Grammar, which stays unchanged
 * afterwards: classes of phrases with the same meaning, and rows built from them. GrammarWords
 * turns each word into a number once, and every later question compares numbers only. fitsOf tries
 * all rows on a stretch and returns each way they fit, with the ranges of the slots and the cost
 * of the row; it ranks nothing. bare, has and endOf look up single classes in the same numbers.
 */
#include "backend/assistant/language/grammar.h"

#include <QHash>
#include <QMap>

#include "backend/assistant/language/learned.h"

namespace {

/// What means the same here. Each may be several words.
constexpr char kClasses[] = R"(
cut: cut, delete, remove, drop, lose, kill, bin, chuck, scrap, dump, ditch, strip, erase, axe, nix, chop, skip, snip, trash, wipe, omit, exclude, weed, get rid of, do away with, take out, leave out, cut out, edit out, strip out, throw out, throw away, chuck out, weed out, clean out, chop off, cut off, take off, take away, lop off, strike, strike out, pull out, rip out, clear out, crop
take: take, leave, cut, get, throw, edit, strip, kick, chop, chuck, pull, rip, strike, weed, keep, have, lift
off: out, off, away, out of it, out of that, out of that one, out of this one, out of the copy, out of there, out of this, out of here, out of the episode, out of the recording, out of the show, out of the podcast, out of the whole thing, out again, off again, away again, out of the text, out of theirs
gone: can go, could go, should go, must go, may go, might go, has to go, have to go, had to go, needs to go, need to go, has got to go, can be cut, can be removed, can be deleted, can be dropped, can come out, should come out, has to come out, must come out, could come out, should be cut, should be removed, should be deleted, must be cut, must be removed, has to be cut, should be gone, must be gone, should disappear, has to disappear, can disappear, must disappear, out, out please, gone, goes, goes out, can leave, needs cutting, needs removing, can be left out, should be left out, can all go, all out, can go as well, can go too, has to go too, has to go as well, is out, can be skipped, doesnt need to be in there, doesnt need to be in it
notin: shouldnt be in it, shouldnt be in it at all, shouldnt be in there, shouldnt be in there at all, should not be in it, should not be in there, isnt needed, is not needed, arent needed, are not needed, isnt necessary, is not necessary, is unnecessary, doesnt belong here, doesnt belong in it, doesnt belong in there, has no place here, has no place in it, has no business being there, isnt meant to be in it
noneed: we dont need, i dont need, you dont need, they dont need, dont need, nobody needs, no one needs, nobody wants, no one wants, we dont want, i dont want, dont want, i dont like, we can do without, i can do without, you can do without, can do without, could do without, we could do without, can live without, i can live without, id rather not have, i would rather not have, wed rather not have, we dont need to hear, i dont need to hear, i dont want to hear, nobody needs to hear, nobody wants to hear, nobody needs to know, we cant have, i cant have, id prefer not to have, it doesnt need, it works without, it is better without
inthere: in it, in there, in here, in that, on there, on the internet, any more, anymore, at all, online, in the episode, in the show, in the recording, in this one, this week, this time
all: everything, all, anything, it all, all of it, the rest, everyone, everybody, anyone, whatever
but: but, except, except for, apart from, besides, other than, excluding
show: it, this, that, the show, the episode, the recording, the podcast, the whole thing, everything, the thing, us
move: move, put, shift, stick, place, drag, bring, slide, have, pull, push, set, take, get, pop, lift
adv: right, just, straight, directly, immediately, all the way, to, to right, to just, over, up, down, back, again, instead, somewhere, up right, up just, to come, to be, in right, in just, in, to the bit
before: before, ahead of, in front of, in before, up before, over before
after: after, behind, following, in after
start: start, beginning, front, top, opening, very start, very beginning, very front, very top
end: end, very end, back, bottom, close, finish
can: can, could, should, must, may, has to, have to, needs to, ought to, might, would be better, belongs, wants to
go: go, come, be, move, stand, be moved, be put, sit, go in, come in, appear, be played
turn: turn, bring, take, pull, put, crank, push, lift, pump, nudge, get, drag, tone, drop, dial, bump, knock, ease, notch, tweak, set
louder: louder, stronger, more audible, more loud
quieter: quieter, softer, less loud, more quiet, less deafening, lower, less noisy, less
faster: faster, quicker, speedier, more quickly, more quick
slower: slower, more slowly, more slow
too: too, way too, so, far too, really, very, a bit, a bit too, a little, a little too, rather, much too, awfully, terribly, horribly, slightly, quite, all too, all a bit, all rather, always too, super, pretty, way, extremely, just too
is: is, are, was, were, sounds, s, im, am, comes across, gets, sound, comes out, is still, are still, is always, looks
loud: loud, noisy, booming, shouting, screaming, hot, strong, overpowering, blasting, yelling, much, loudly, louder
quiet: quiet, soft, faint, low, weak, mumbling, quietly, softly, silent
canthear: i cant hear, cant hear, you cant hear, can hardly hear, i can hardly hear, you can hardly hear, can barely hear, i can barely hear, you can barely hear, hardly hear, still cant hear, we cant hear, nobody can hear, one can hardly hear, i cant understand, can hardly understand
fast: fast, quick, quickly, hurried, rushed
slow: slow, slowly, sluggish
talks: is, are, goes, go, talks, talk, speaks, speak, sounds, runs, im talking, i talk, was, reads, am, is talking, is speaking, im speaking
undo: undo, revert, undo undo, undo undo undo, reverse, unundo, take back
it: it, that, this, them, these, those, both, it all, that one, the last one, both of them, everything, all of it, it again, that again, him, her, em, all
backto: where it was, where they were, how it was, the way it was, in, again, as it was, in again, there, please, in there, in please, to how it was, in its place, to normal, on, after all
stays: stays, stay, should stay, can stay, must stay, has to stay, should have stayed, shouldve stayed, can stay in, stays in, should stay in, may stay, is fine, are fine, is ok, are ok, is good, are good, is enough, are enough, was fine, can remain, is okay, are okay, is allowed, will do, are cute, is funny, are funny, is lovely, is nice
redo: redo, redo it, redo that, do it again, do that again, do it again after all, again, undo the undo, undo that undo, put it back the way you had it, take it away again, take it out again, cut it again, do cut it, do cut them, do cut that, take them out again, delete it again
copy: make, create, do, save, need, want, i need, i want, get, give me, have, make me, id like, i would like, i should like, i should like to have, set up, do me, get me, need to have, we need, knock up
same: the same, the same loudness, the same volume, equally loud, alike, equal, even, the same level, match, the same all the way through, all the same
loudness: loud, louder, quiet, quieter, volume, loudness, level, levels, volumes
done: done, do something, do anything, be done
anybody: me, him, her, us, mum, dad, it, them
called: called, named, name, call it, name it, and call it, and name it, call that, with the name, with the title, titled, as, under the name, call that one, it is called, and call that, label it, and call that one
this: this, it, that, this one, that one, this version, that version, the version, the copy, the new one, the new version, this thing, this episode, the episode, this copy, the composition, this composition, the name of this, the name of this version, the title, the whole thing, the project, this project, the file
back: back to, go back to, take me back to, get back to, switch to, switch back to, return to, now back to, open, show me, take me to, lets go back to, i would like to see, i should like to see, let me see, bring me back to, jump back to, we go back to
play: play, play me, replay, listen to, hear, let me hear, i want to hear, i would like to hear, i should like to hear, id like to hear, play back, play us, start playing, can i hear, let me listen to
goto: go to, jump to, skip to, take me to, bring me to, scroll to, get me to, go, jump, move to
find: find, show, show me, find me, locate, find the place, look up, search for, look for
open: okay, ok, so, right, now, and, then, also, but, um, uh, er, oh, hey, hi, hello, jorvie, please, well, great, perfect, lovely, thanks, thank you, actually, next, first, first of all, first thing, next thing, so first, last thing, one more thing, last one, ok last one, yeah, yes, yep, good morning, can you, could you, would you, will you, can we, could we, can u, could i have, would you mind, would you kindly, could you kindly, could you maybe, you can, you may, i want you to, i need you to, i would like you to, id like you to, i would ask you to, i want to, i need to, i would like to, id like to, lets, let us, we can, go ahead and, maybe, perhaps, if you could, if you would, kindly, just, simply, alright, all right, good, hm, hmm, ah, plus, because, as, since, anyway, is it possible to, any chance you could, any chance of, would it be possible to, do me a favour and, could, can, in that one, in this one, in there, in here, here, in the copy, for that one, in the new one, while youre at it, though, quickly now, too, lol, haha, sorry, i think, honestly, nah, no, nope, wait, beautiful, oops, whoops, hang on, no wait, shit no, uh no, oh no, and in there, dear, feel free to, help me, try to, remember to, i have to, you need to, you have to, you know what, baby, ladies and gentlemen, therefore, and so, n, one last thing
close: please, thanks, thank you, for me, if you can, if you could, if possible, will you, would you, could you, can you, now, again, ok, okay, right, though, or something, while youre at it, as well, too, completely, altogether, entirely, totally, this week, this time, today, in this one, in there, for good, lol, haha, dear, thx, cheers, if you dont mind, instead, for now, at once, everywhere, immediately, quickly, if thats okay, if thats ok, first, anyway, then, also, in it, for the time being, for a moment, for a minute, for a second, in that case, after all, a bit, somehow, in the transcript, in the text
)";

/// How a deed is asked for: what that costs, and the words. $1 and $2 are any words, % is a class, and ? what
/// may be missing. @ is by how much.
constexpr char kRows[] = R"(
Cut 0 just|only|simply? %cut just|only|simply|all|out|away? $1
Cut 0 %take $1 %off
Cut .25 $1 %gone
Cut .3 out|away|off|down with $1
Cut .7 no|without more|any? $1 %inthere?
Cut .05 suggest|propose some|me? cuts|edits|deletions for|of $1
Cut .05 suggest|propose|show|tell me? which|what|all|some $1 to|you_would|youd|i_should|we_could %cut
Cut .5 %noneed $1 %inthere?
Cut .5 $1 %notin
Cut .3 make|let|have $1 disappear|vanish|go_away
Keep 0 keep|leave|save|retain only|just $1
Keep 0 only|just keep|leave|save|retain $1
Keep .1 i|we? only|just want|need|have $1 %inthere?
Keep 0 %cut %all %but $1
Keep 0 %all %but $1 %gone
Keep .1 %cut %all thats_not|that_isnt|which_isnt|that_is_not|not $1
StartAt .1 start|begin|open|kick_off %show at|from|on|right_at $1
MoveToStart .1 start|begin|open|kick_off %show? with $1
StartAt .1 %show %can|lets? start|begin|open|kick_off at|from|on $1
MoveToStart .1 %show %can|lets? start|begin|open|kick_off with $1
StartAt .1 let|make|have %show start|begin|open at|from|with|on $1
EndAt .1 end|stop|finish|close %show? at|after|with|on|right_after $1
EndAt .1 %show %can end|stop|finish|close at|after|with|on|right_after $1
EndAt .1 let|make|have %show end|stop|finish|close at|after|with|on|right_after $1
MoveBefore 0 %move $1 %adv? %before $2
MoveAfter 0 %move $1 %adv? %after $2
MoveBefore .2 $1 %can %go %adv? %before $2
MoveAfter .2 $1 %can %go %adv? %after $2
MoveToStart 0 %move $1 %adv? to|at|on|in the|its %start
MoveToStart .1 %move $1 first|up_front
MoveToStart .2 $1 %can %go %adv? to|at|on|in the|its %start
MoveToStart .2 $1 %can %go|be first
MoveToEnd 0 %move $1 %adv? to|at|on|in the|its %end
MoveToEnd .1 %move $1 last
MoveToEnd .2 $1 %can %go %adv? to|at|on|in the|its %end
MoveToEnd .2 $1 %can %go|be last
Swap .6 swap|switch|exchange $1 and|with $2 round|around|over?
SaidBy .05 it|that|this was|is $2 who|that said|says|saying|asked $1
SaidBy .15 $1 was|is|was_said_by|is_said_by $2
SaidBy .1 $1 was|is $2 and? not %anybody
Rename .05 call|rename|relabel|label $1 to|as|into? $2
Rename .1 $1 should|must|ought_to|wants_to|would_like_to be|be_down_as|be_called|be_named $2
Rename .2 $1 is|was really|actually? called|named $2
Up 0 %turn $1 up|back_up @
Up .05 %turn up @ $1 @
Up 0 raise|boost|lift|increase|amplify|strengthen $1 @
Up 0 make|have|get|let $1 @ %louder @
Up .3 $1 up @
Up .25 $1 @ %louder
Up .25 $1 %can be @ %louder
Up .3 more $1
Up .1 $1 %is? %too %quiet
Up .35 $1 %is %quiet
Up .1 %canthear $1
Down 0 %turn $1 down @
Down .05 %turn down @ $1 @
Down 0 lower|reduce|soften|quieten|dim|decrease|lessen $1 @
Down 0 make|have|get|let $1 @ %quieter @
Down .3 $1 down @
Down .25 $1 @ %quieter
Down .25 $1 %can be @ %quieter
Down .3 less $1
Down .1 $1 %is? %too %loud
Up 0 %turn $1 up @ in|during|when|where|while|at $2
Up .1 $1 %is? %too? %quiet in|during|when|where|while|at $2
Up .1 make|have|get $1 @ %louder @ in|during|when|where|while|at $2
Down 0 %turn $1 down @ in|during|when|where|while|at $2
Down .1 $1 %is? %too %loud in|during|when|where|while|at $2
Down .1 make|have|get $1 @ %quieter @ in|during|when|where|while|at $2
Up .15 @ %louder @
Down .15 @ %quieter @
Up .25 $1 go|be @ %louder @
Down .25 $1 go|be|be_made @ %quieter @
Even 0 even|level|balance|equalise|equalize $1 out|up? @
Even .05 even_out|level_out $1
Even .05 make|get|have|bring $1 all? %same
Fix .1 do something|anything about $1
Fix .1 fix|help|improve|clean_up|tidy|tidy_up|sort_out|smooth|smooth_out $1
Fix .1 sort|smooth|clean|tidy $1 out|up
Mute 0 mute|silence $1
Mute 0 mute|silence $1 in|during|when|where|while|at $2
Mute .1 turn|switch|shut $1 off|up
Unmute 0 unmute|un-mute|unsolo $1?
Unmute .1 let $1 talk|speak|be_heard|back_in|back
Solo 0 solo $1
Solo .1 hear|hear_just|let_me_hear only|just $1
Faster 0 speed|hurry $1 up @
Faster 0 speed_up $1 @
Faster 0 make|have|get $1 @ %faster
Faster .25 $1 @ %faster
Faster .2 $1 go|be|run|talk @ %faster
Faster .35 $1 %talks %too %slow
Slower 0 slow $1 down @
Slower 0 slow_down $1 @
Slower 0 make|have|get $1 @ %slower
Slower .25 $1 @ %slower
Slower .2 $1 go|be|run|talk @ %slower
Slower .35 $1 %talks %too %fast
Undo 0 %undo %it?
Undo 0 put|bring|give|get|take|have|want|switch %it back %backto?
Undo .1 back %backto
Undo .1 bring|put|get back %it
BringBack 0 bring|put|get|give back $1
BringBack 0 bring|put|get|give|want|need|have $1 back %backto?
BringBack .03 keep|leave $1 in
BringBack .2 $1 should_have_stayed|shouldve_stayed
Redo 0 %redo
Spare .15 leave|keep $1 in|alone|there|as_it_is|as_is|as_they_are?
Spare .1 $1 %stays
Spare .2 not|except|apart_from|without_touching $1
Copy 0 %copy $1 %called $2
Copy .1 %copy $1
Copy 0 duplicate|copy|dupe|clone %this
Copy 0 duplicate|copy|dupe|clone %this? %called $2
CopyWithout 0 %copy $1 without $2 %inthere?
CopyWithout .05 %copy $1 and %cut $2
CopyOnly 0 %copy $1 with|from? only|just|nothing_but $2 %inthere?
CopyOnly .1 %copy $1 with|from $2 %inthere?
Unable .05 copy|repeat|duplicate|clone $1 to|at|in|before|after|like|three|twice|as $2
Unable .05 %copy|play|say|put|have $1 again|twice|too|a_second_time at|before|after|in $2
NameVersion 0 call|name|rename|retitle|label %this to|as|into? $2
Copy .1 save %this? as $2
NameVersion .1 change the_name|the_title of %this to|into $2
NameVersion .1 change the_name|the_title to|into $2
OpenVersion 0 %back $1
OpenVersion .2 open|show|see $1 again
Play 0 %play %it? again? from|starting_at|starting_from|at? $1
Show 0 %goto $1
Show .1 %find $1
Too .5 $1
CantSend 0 send|email|e-mail|mail|post|upload|publish|share|tweet $1 to|on|in|with $2
CantSend 0 put|stick|get $1 on|in|up_on|into $2
CantWrite 0 write|compose|draft|make_up|think_of|come_up_with me|us? $1
Unable 0 highlight|underline|colour|color|flag|star|bookmark|mark|tag $1
Unable 0 make $1 yellow|red|pink|blue|green|bold|orange
)";

using Phrase = std::vector<int>;

// One place in a row. It is either a slot, an amount or a choice of phrases, and only the last
// kind fills phrases. An element that is none of these and has no phrases matches nothing, which
// is what a mistyped class name in a row leads to.
struct Element {
  std::vector<Phrase> phrases = {};
  // Counts from 0, so $1 is 0 and $2 is 1; -1 means that this is no slot.
  int slot = -1;
  bool isAmount = false;
  bool isOptional = false;
};
struct Row {
  Deed deed;
  // Handed on to each fit as it stands. How well the words fit doesn't change it.
  float cost;
  std::vector<Element> elements;
};

// The parsed tables. Words are numbered in the order in which they first turn up, and phrases,
// classes and rows hold nothing but these numbers.
class Grammar {
 public:
  // Built at the first call and shared from then on. A static local is initialised only once, even
  // with several threads.
  static const Grammar& get() {
    static const Grammar grammar;
    return grammar;
  }
  // -1 for a word that stands nowhere in the tables. The other negative numbers are given out by
  // GrammarWords.
  int idOf(const QString& word) const { return ids_.value(word, -1); }
  const QHash<QString, int>& words() const { return ids_; }
  // An unknown name gives an empty list instead of adding a class, so the result can be a
  // reference in every case.
  const std::vector<Phrase>& classCalled(const QString& name) const {
    static const std::vector<Phrase> none;
    const auto found = classes_.find(name);
    return found == classes_.end() ? none : *found;
  }
  const std::vector<Row>& rows() const { return rows_; }
  // Indexed by word number, but only as long as the highest amount word needs. Check a number
  // against the size before looking it up.
  const std::vector<bool>& amounts() const { return amounts_; }

 private:
  // The classes have to be read before the rows, because a row copies the phrases of its classes
  // while it is parsed. A class filled later would be missing from it.
  Grammar() {
    // One class a line, its name before the colon. The empty line at the start of the raw text is
    // skipped.
    for (const QString& line : QString::fromUtf8(kClasses).split(u'\n', Qt::SkipEmptyParts)) {
      std::vector<Phrase>& phrases = classes_[line.section(u':', 0, 0)];
      // A comma too many would add a phrase without words. isAt finds that at any place, so the
      // class would match without using up a word.
      for (const QString& phrase : line.section(u':', 1).split(u',')) phrases.push_back(phraseOf(phrase));
    }
    // The position in this list is cast to Deed, so the order has to be that of the enum. Accept
    // and Reject have no row, but they hold their places for the names behind them.
    static const QStringList deeds = {
        "Cut",       "Keep",        "StartAt",  "EndAt",       "MoveBefore",  "MoveAfter", "MoveToStart",
        "MoveToEnd", "Swap",        "Up",       "Down",        "Mute",        "Unmute",    "Solo",
        "Faster",    "Slower",      "Undo",     "BringBack",   "Redo",        "Accept",    "Reject",
        "Copy",      "CopyWithout", "CopyOnly", "NameVersion", "OpenVersion", "Play",      "Show",
        "Spare",     "Too",         "Unable",   "CantSend",    "CantWrite",   "Even",      "Fix",
        "SaidBy",    "Rename"};
    for (const QString& line : QString::fromUtf8(kRows).split(u'\n', Qt::SkipEmptyParts)) {
      // Two fields and the pattern: “Cut .25 $1 %gone” gives the deed Cut, the cost 0.25 and two
      // elements. A cost that is no number would count as 0.
      Row row = {Deed(deeds.indexOf(line.section(u' ', 0, 0))), line.section(u' ', 1, 1).toFloat(), {}};
      for (QString word : line.section(u' ', 2).split(u' ')) {
        Element element = {.isOptional = word.endsWith(u'?')};
        // The question mark has to go before the rest is read. With it, “@?” wouldn't be an
        // amount, and “1?” would convert to 0 and give slot -1.
        if (element.isOptional) word.chop(1);
        element.isAmount = word == u"@";
        if (word.startsWith(u'$')) element.slot = word.mid(1).toInt() - 1;
        // Each alternative between bars is a class, whose phrases are all copied in, or one phrase
        // with underscores for its spaces: “up_front” is two words. The question mark at the end
        // holds for the whole choice, not for the last alternative.
        for (const QString& one : element.slot < 0 && !element.isAmount ? word.split(u'|') : QStringList())
          if (one.startsWith(u'%'))
            element.phrases.insert(element.phrases.end(), classes_[one.mid(1)].begin(),
                                   classes_[one.mid(1)].end());
          else
            element.phrases.push_back(phraseOf(QString(one).replace(u'_', u' ')));
        row.elements.push_back(element);
      }
      rows_.push_back(row);
    }
    // Marks the words that may belong to an amount, and adds those that the tables don't hold yet.
    // The list is made long enough first and only then written to; the maximum keeps it from
    // shrinking.
    for (const char* const word :
         {"a",        "bit",    "little",       "touch",      "notch",    "tad",     "lot",      "much",
          "slightly", "by",     "to",           "db",         "decibels", "decibel", "percent",  "some",
          "way",      "even",   "more",         "again",      "further",  "tiny",    "somewhat", "right",
          "just",     "at",     "of",           "minus",      "plus",     "two",     "three",    "half",
          "one",      "four",   "five",         "six",        "ten",      "twenty",  "there",    "all",
          "than",     "before", "considerably", "everywhere", "back",     "so",      "s",        "twice",
          "as",       "x",      "times",        "enough",     "up",       "down",    "still"})
      amounts_.resize(std::max(amounts_.size(), size_t(intern(word)) + 1)),
          amounts_[size_t(intern(word))] = true;
  }
  // Gives a new word the next free number and a known one its old number. The numbers start at 0
  // without gaps, which is why they can index amounts_.
  int intern(const QString& word) {
    const auto known = ids_.constFind(word);
    return known == ids_.constEnd() ? *ids_.insert(word, int(ids_.size())) : *known;
  }
  Phrase phraseOf(const QString& text) {
    Phrase phrase;
    // Empty parts are skipped, so the space behind a comma makes no word.
    for (const QString& word : text.split(u' ', Qt::SkipEmptyParts)) phrase.push_back(intern(word));
    return phrase;
  }

  QHash<QString, int> ids_;
  QHash<QString, std::vector<Phrase>> classes_;
  std::vector<Row> rows_;
  std::vector<bool> amounts_;
};

// All differ from the -1 of an unknown word, and none can match a phrase, whose numbers start at
// 0. Such words are reached through slots, amounts or the skipping of breaks.
constexpr int kNumber = -2, kBreak = -3, kText = -4;  ///< what is no word of the grammar

/// Whether that phrase stands there
bool isAt(const std::vector<int>& ids, const Phrase& phrase, int at, int end) {
  // The length is checked first, since the comparison would otherwise read past the end.
  return at + int(phrase.size()) <= end && std::equal(phrase.begin(), phrase.end(), ids.begin() + at);
}

// Tries one row on one stretch by going through all the ways to share out its words. It only holds
// references, so the numbers, the row and the list have to outlive it.
struct Matching {
  const std::vector<int>& ids;
  const Row& row;
  int end;
  QList<Fit>& fits;

  // Matches the elements from this one on against the words from “at” on. The fit is passed by
  // value, so a way that fails leaves no trace in the next one.
  void from(size_t element, int at, Fit fit) const {
    // Slots can multiply the ways, so the search ends once the list holds more than this. As the
    // list is shared by all rows of a search, rows further down then add nothing.
    constexpr qsizetype kMost = 200;
    if (fits.size() > kMost) return;
    if (element == row.elements.size()) {
      // A row counts only when it uses up the whole stretch. Words left over behind its last
      // element make it fail.
      if (at == end) fits << fit;
      return;
    }
    const Element& next = row.elements[element];
    // A break may stand before anything but a slot, which takes breaks in as part of its range.
    // The same element is tried again behind it, so several breaks in a row are passed too.
    if (next.slot < 0 && at < end && ids[size_t(at)] == kBreak)
      from(element, at + 1, fit);  // "Exactly the same, called Tea"
    // Both ways are followed: here without the element, and below with it if it stands there.
    if (next.isOptional) from(element + 1, at, fit);
    if (next.isAmount) {
      // Finds the end of the run of numbers and amount words that starts here. Numbers below 0 are
      // ruled out before the lookup, and so are those beyond the list.
      int last = at;
      const auto& amounts = Grammar::get().amounts();
      while (last < end && (ids[size_t(last)] == kNumber ||
                            (ids[size_t(last)] >= 0 && size_t(ids[size_t(last)]) < amounts.size() &&
                             amounts[size_t(ids[size_t(last)])])))
        ++last;
      // The longest amount comes first, and then each shorter one down to none, because an amount
      // word may also be the next word of the row. For “3 db” that makes three tries: both words,
      // “3” alone, nothing. An empty try leaves the amount unset, or as an earlier amount of the
      // row set it.
      for (int to = last; to >= at; --to) {
        Fit one = fit;
        if (to > at) one.amount = {at, to};
        from(element + 1, to, one);
      }
      return;
    }
    if (next.slot >= 0) {
      // A slot takes at least one word and is tried at every length up to the end. “Move a before
      // b before c” fits the first MoveBefore row twice: with $1 as words 1 to 2 and $2 as 3 to 6,
      // and with $1 as 1 to 4 and $2 as 5 to 6, the end not included.
      for (int to = at + 1; to <= end; ++to) {
        Fit one = fit;
        one.slots[next.slot] = {at, to};
        from(element + 1, to, one);
      }
      return;
    }
    // All phrases that stand here are followed, not just the longest. “Cut out the ums” fits the
    // first row three times: as “cut out”, as “cut” with the optional “out”, and as “cut” with
    // “out the ums” in the slot. So the list may hold equal fits.
    for (const Phrase& phrase : next.phrases)
      if (isAt(ids, phrase, at, end)) from(element + 1, at + int(phrase.size()), fit);
  }
};

}  // namespace

// Gives each word exactly one number, so that positions here are also positions in the words that
// came in.
GrammarWords::GrammarWords(const Words& words, const QString& spoken) {
  const Grammar& grammar = Grammar::get();
  // Shorter words are never taken for misspelled ones: with so few letters, too many words lie
  // close together.
  constexpr qsizetype kShortest = 5;
  for (int at = 0; at < words.size(); ++at) {
    const Word& word = words[at];
    // The tables are written without apostrophes, so “don't” has to become “dont” to be found.
    const QString key = QString(word.key).remove(u'\'');
    // Breaks and quoted words are set apart before the lookup. A quoted “cut” is text to work on
    // and must not count as the verb.
    int id = word.kind == Word::Kind::Break    ? kBreak
             : word.kind == Word::Kind::Quoted ? kText
                                               : grammar.idOf(key);
    // Only the first character is checked, so figures with letters behind them count as numbers
    // too.
    if (id == -1 && key[0].isDigit()) id = kNumber;
    // An unknown word is compared with the table only if it is long enough, not common and not
    // said in the recording, where it would more likely be meant as it stands. The text in
    // “spoken” needs a space on both sides of each word, the first and last included, or the
    // search misses it.
    if (id == -1 && key.size() >= kShortest && !isCommon(word) && !spoken.contains(u' ' + key + u' '))
      for (const auto& [known, other] : grammar.words().asKeyValueRange())
        if (known.size() >= kShortest && isMisspelled(key, known)) id = other;
    ids_.push_back(id);
  }
}

// The result follows the order of the rows, not their cost, and is empty when nothing fits. Its
// ranges count from the start of the whole request, not of the stretch.
QList<Fit> GrammarWords::fitsOf(Stretch part) const {
  QList<Fit> fits;
  for (const Row& row : Grammar::get().rows())
    Matching{ids_, row, part.end, fits}.from(0, part.begin, {.deed = row.deed, .cost = row.cost});
  return fits;
}

// The end of the longest phrase of that class that starts here, or the place itself when there is
// none. Callers therefore test for an end greater than the start.
int GrammarWords::endOf(const char* name, int at) const {
  int end = at;
  // All phrases are compared, since the classes aren't sorted by length. In “open”, “and” ends
  // after one word and “and so” after two, so two is the answer. The search runs to the end of the
  // request, and a caller with a stretch has to check its end itself.
  for (const Phrase& phrase : Grammar::get().classCalled(QString::fromLatin1(name)))
    if (isAt(ids_, phrase, at, int(ids_.size()))) end = std::max(end, at + int(phrase.size()));
  return end;
}

// Whether a phrase of the class lies wholly inside the stretch. At each place the longest phrase
// decides, even where it runs past the end.
bool GrammarWords::has(const char* name, Stretch part) const {
  for (int at = part.begin; at < part.end; ++at)
    if (const int end = endOf(name, at); end > at && end <= part.end) return true;
  return false;
}

// Takes polite and filling words off both ends, so that the rows needn't allow for them. In “ok so
// now cut it please” the range 0 to 6 becomes 3 to 5, “cut it”. At least one word is left of any
// stretch that had one.
Stretch GrammarWords::bare(Stretch part) const {
  // Repeated until a round takes nothing off, since openings pile up: “ok”, “so” and “now” go in
  // three rounds.
  for (bool isMore = true; isMore && part.length() > 1;) {
    isMore = false;
    // An opening that would use up the whole stretch stays, so a request of nothing but “thanks”
    // keeps its word. Breaks behind an opening are dropped as well, or they would hide the next
    // one.
    if (const int end = endOf("open", part.begin); end > part.begin && end < part.end)
      part.begin = end, isMore = true;
    while (part.length() > 1 && ids_[size_t(part.begin)] == kBreak) ++part.begin;
  }
  // The same from the other end, but here the breaks go first, because a phrase is only found if
  // it ends exactly where the stretch does.
  for (bool isMore = true; isMore && part.length() > 1;) {
    isMore = false;
    while (part.length() > 1 && ids_[size_t(part.end - 1)] == kBreak) --part.end;
    // The first phrase in the order of the class is taken, not the longest, and isMore keeps it to
    // one a round. Where one phrase ends with another, their order in the class therefore decides
    // which goes.
    for (const Phrase& phrase : Grammar::get().classCalled(QStringLiteral("close")))
      if (const int begin = part.end - int(phrase.size());
          !isMore && begin > part.begin && isAt(ids_, phrase, begin, part.end))
        part.end = begin, isMore = true;
  }
  return part;
}
