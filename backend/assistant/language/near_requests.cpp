/*
 * Scores a fixed table of example requests against what somebody said, and offers the best ones as
 * buttons of a question. The table is one string, split once into texts with weighted hints. For
 * each call, the meanings of the request are collected, with markers for a named speaker, version
 * or text. Each known request gets the sum of its hints that were said, has its slots filled, and
 * is dropped when a slot stays open or it doesn't suit the state of the recording. What is left is
 * sorted by score and cut to a handful. The same table also yields a plain list of actions.
 */
#include "backend/assistant/language/near_requests.h"

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/requests.h"
#include "backend/assistant/language/understanding.h"

namespace {

// Requests as they are offered, each with words and meanings that speak for it, and how much they do: learned
// from 5,500 requests in as many wordings. WHO, TEXT and VERSION speak for it where one is named.
constexpr char kRequests[] = R"(
Remove filler words: 4 fillers 3 ah um ums verbal 2 and er filler remove sounds uh uhs word words 1 all
  every
Remove swear words: 6 profanity 3 has language our words 2 about for he mouth remove swearing word 1 gone
  off out reject
Smooth out speech mistakes: 6 repeats 4 twice 3 fix word 2 double each every like once reject remove
  repeated same when 1 gone words
Delete "{text}": 3 shouldn't without word 2 big in others reject remove rest thissentence 1 TEXT delete
  gone mention say sentence
Delete the sentence about "{text}": 4 sentence 3 about 2 ad bit containing delete had he him reject remove
  where 1 by gone off that
Delete everything after "{text}": 5 after 3 end others perfect 2 delete everything follows later once
  reject remove rest said 1 did onwards shorten
Delete everything before "{text}": 5 before 2 ahead comes earlier everything opening remove start trim 1
  TEXT come create did off play reject
Delete everything from "{text}" to "{next}": 3 between from 2 end lengthen reject remove stretch until 1
  and at bit gone in off somebody to
Delete this: 4 this 3 marked selection 2 bit business highlighted i've little reject remove selected
  without 1 get gone i it
Delete the last sentence: 6 sentence 5 last 4 final 3 end 2 earlier ending one over very 1 before line off
  reject remove say thing
Delete the first sentence: 6 sentence 5 first 3 start 2 begin one open opening remove second st very we 1
  gone line reject with
Delete the first {time}: 5 first seconds 3 minute remove s 2 beginning minutes opening really record
  recording start 1 everything half only shorten
Delete the last {time}: 5 last seconds 3 end final minute s 2 earlier minutes shorten 1 off only onwards
  reject remove we
Delete everything {who} says: 3 WHO 2 him never reject remove want 1 all be every everything go gone in off
  out say
Keep only {who}: 3 WHO 3 else only 2 alone everyone except isn't keep keeponly monologue nobody other
  others 1 all reject
Keep only this: 3 crop else keeponly only others selected selection this 2 around bit everything except
  passage rest 1 all it
Remove the ad: 5 ad 4 advertising 3 commercial free 2 any code delete middle off reject remove sponsor
  we're where 1 gone out
Move the sentence about "{text}" to the start: 4 first 3 open sentence start 2 about before beginning front
  move people with 1 by come create intothat put
Move the sentence about "{text}" to the end: 4 end 3 about last sentence 2 ad after bit goodbye line move
  onwards very with 1 by everyone to
Undo: 5 undo 4 last 3 back oops step 2 ago before change done now reverse that was what you 1 this
Redo: 7 redo 4 undo 3 again back forward 2 change i just one step undid undone was 1 only replace that
Apply the edits: 4 accept edits yes your 3 apply approved proposed suggested you've 2 ahead do go me
  suggestions that's 1 step
Discard the edits: 4 edits reject 3 discard no your 2 changes don't nevermind proposed step suggestions
  those what you're 1 it replace
Trim the beginning and end: 4 end 3 and first last silent 2 after both edges ends nothing pause pauses
  start trim 1 mute newpause
Shorten long pauses: 3 between pauses shorten 2 big gaps long newpause second silences stopplaying they
  think transcript two 1 every sentences
Remove all pauses: 3 pauses 2 all any between every more newpause nothing over remove silent stopplaying
  talk want 1 pause reject
Shorten the pause after "{text}": 5 after 2 big goes long newpause pause reduce second shorten then 1 for
  gap mention mute stopplaying until
Shorten the pause before "{text}": 5 before 3 ages 2 ahead atmost keep newpause pause reduce second shorten
  1 did gap long mute only stopplaying
Add a pause of 1 second after "{text}": 5 after 2 add fast give goes insert moment newpause pause said
  second seconds time 1 did mute stopplaying
Add a pause of 1 second before "{text}": 5 before 2 come comes front him insert newpause pause second
  seconds some stopplaying 1 did of start toomuch
How much time would shortening the pauses save?: 3 howlong pauses 2 export how howmany if lot newpause save
  seconds shorten shorter stopplaying time what would
Replace "{text}": 3 instead mistakes read replace text transcript voice written wrong 2 he mention say with
  1 TEXT gain joining
Rename {who}: 5 WHO 4 rename 2 called change he's mistakes name named our replace shouldbe 1 TEXT as her
  him transcript
This is {who}: 5 WHO 3 this wrong 2 here person replace said selected sentence that's voice who 1 bit is it
  was
Turn {who} up: 4 WHO 3 ear louder raise 2 db decibels more next quietish she's voice whispering 1 hear him
  up volume
Turn {who} down: 5 WHO 4 lower 3 ears reduce 2 db decibels loud others quieter volume 1 down gain him
  little my voice
Even out the speakers: 4 even speakers 3 other same 2 and big each everyone gain loud next one player them
  volume 1 every
Make the whole recording louder: 4 raise 3 db decibels everything file louder overall 2 all master player
  quietish volume whole 1 gain more up
Make the whole recording quieter: 4 lower 3 db decibels everything master 2 all down every loud overall
  player quieter reduce volume whole 1 gain
Set the loudness to -16 LUFS: 4 howloud minus 3 lufs normalise podcast podcasts 2 even everything isn't
  loudness lufsloud mine standard 1 for gain player
Turn the music down: 6 music 3 guitar lower than 2 background db decibels down loud noise reduce 1 but
  except gain more play
Turn the music up: 6 music 3 decibels more raise under 2 background db hardly hear louder melody noise
  piece there too 1 play
Remove the music: 7 music 2 background doesn't interview no note off remove song speech without 1 any
  everything gain play reject
Reduce the background noise: 6 noise 3 lower 2 after background behind db decibels hiss hum less little
  reduce reduction thereis we 1 bothers
Remove the background noise: 6 noise 3 completely 2 after background behind even every hiss hum no nothing
  silent 1 all of off remove
Reduce the breaths: 6 breaths 4 lower 3 air 2 before between breathing loud pause quieter reduce them 1
  bring down every is like
Turn on plosive repair: 6 plosives 3 fix microphone thump 2 air b boom letters mic p pop popping pops
  replace 1 in like
Even out the loudness of the words: 5 word 3 even same words 2 big loud next one player sentence single
  within 1 and every gain volume
Enhance the voices automatically: 4 enhance 3 gain sound speech voice 2 automatically everyone improve more
  radio studio them voices we 1 is like
Turn on spatial audio: 5 spatial 3 audio left other sitting speakers 2 different everyone middle one right
  side sound stereo 1 and in
Make {who} 10% faster: 5 faster 4 WHO 3 percent speed 2 asleep more pace slow speaks speech talk word 1
  gain him is shorten
Make {who} 10% slower: 5 slower 4 WHO percent 3 can't fast speed talk 2 audience keep reduce words 1 down
  gain him into lower
Make this 10% faster: 6 faster 3 percent speed this 2 bit here like marked more part run shorten slow tempo
  1 it raise
Make this 10% slower: 5 slower 3 percent selection speed this 2 bit down fast follow here it's lower marked
  selected thissentence 1 it
Play: 5 play 3 audio continue ears resume roll run 2 gain i'm listen now playing start 1 come joining on
Pause: 4 hold stopplaying 3 playback playing stop 2 audio can't enough for newpause now off pause play
  player speed
Play from "{text}": 3 from play 2 ears goto how mention there where 1 TEXT at come did joining somebody to
  until
Play from the start: 3 again beginning from middle play start top zero 2 back first goto undo 1 come create
  hear it
Play from {time}: 4 minute 3 from seconds 2 about at goto in jump mark play 1 come intothat joining there
  to until
Play at 1.5x speed: 5 faster 4 speed x 3 listening play playback player 2 fast listen minutes quicker twice
  1 at raise step time
Play at 0.75x speed: 4 player slower speed 3 play playback while x 2 at can't down half halve i'm listen
  lower slow
Play at normal speed: 4 player speed x 3 again back fast medium normal real slower undo 2 goto now play
  playback slow
Turn the player volume up: 4 player 3 laptop louder playback raise speakers 2 ear i'm more my play quietish
  speed up volume 1 gain
Turn the player volume down: 4 lower player 3 loud quieter softly speakers 2 down i'm listening me my play
  playback reduce volume 1 gain
Create a new version: 5 version 4 new 2 VERSION add another composition create for fourth more named one
  own wants yet 1 insert
Copy this version: 6 duplicate 3 VERSION copy export version 2 have named one same save this two 1 as i'd
  it of
Open {version}: 7 VERSION 3 open version 2 before edits goto looking other over screen see still 1 me my
  one set
Delete {version}: 6 VERSION 3 version 2 again bin delete list never project read reject remove throw 1 be
  keep off versions
Rename this version: 5 VERSION rename 3 name version 2 called change find list named this title 1 call i'd
  it say would
What versions do I have?: 4 version versions 3 or 2 VERSION compositions listversions made one read rename
  there what which 1 i thereis this
Export as MP3: 6 export 5 mp3 4 file wav 3 audio finished 2 here how howto now 1 can everything get me
  please this
Give feedback: 4 feedback 3 any better enhance how your 2 do episode everything think what 1 it me my this
  you
How long is the recording?: 5 howlong 4 minutes 3 duration length long minute 2 big how howmany over tell
  time what 1 did it somebody
How loud is the recording?: 4 howloud 2 big gain how level loud loudness lufs minus or player recording
  volume what what's 1 everything
How long does everybody talk?: 3 atmost guest how or talk time who 2 WHO each howmany much share step who's
  1 gain lot
Find "{text}": 5 find where 3 does search somewhere where's 2 about anywhere comes know mention minute
  wants word 1 TEXT in
How often is "{text}" said?: 3 count how howmany howoften many often 2 number once per step times word 1
  TEXT come joining mention
Who says "{text}"?: 5 who 3 mention or which who's whose 2 name person rename said tell that was 1 TEXT did
  somebody
What is the recording about?: 3 about content conversation short what 2 give listen me mention they what's
  1 TEXT by everything tell this
How many ums are there?: 4 howmany 3 count fillers ums word words 2 how many newpause number or over pauses
  stopplaying um 1 i
What can you do?: 4 what whatcanyoudo 3 help here your 2 are ask do don't for know type you 1 did me
  somebody
Is my work saved?: 5 saved 3 export issaved safe tomorrow 2 close edits end save work 1 did i is my
  somebody step
)";

// `text` may hold slots in braces, such as "{who}", that are filled in before it is offered.
// `hints` pairs a word or meaning with the points it adds. WHO, TEXT and VERSION are written in
// capitals because they are no spoken words but markers that nearestTo() adds to what was said.
struct KnownRequest {
  QString text;
  QList<std::pair<QString, int>> hints = {};
};

// Parsed on first use and kept for the life of the program. The order of the table is kept, and it
// matters: it decides between requests of equal score and is the order of actionCatalog().
const QList<KnownRequest>& knownRequests() {
  static const QList<KnownRequest> requests = [] {
    QList<KnownRequest> requests;
    // Long entries wrap onto lines that are indented by two spaces. Joining those first leaves one
    // entry per line, so a wrapped line without its indent would become a request of its own.
    const QString lines = QString::fromLatin1(kRequests).replace(QStringLiteral("\n  "), QStringLiteral(" "));
    for (const QString& line : lines.split(u'\n', Qt::SkipEmptyParts)) {
      // The text is everything up to the first colon, so a request can't contain a colon itself.
      requests << KnownRequest{line.section(u':', 0, 0)};
      // A number holds for the words after it until the next number: "5 undo 4 last 3 back oops"
      // gives undo 5, last 4, and 3 each for back and oops. Words before the first number would
      // weigh nothing, and a hint that starts with a digit would be taken for a weight.
      int weight = 0;
      for (const QString& word : line.section(u':', 1).split(u' ', Qt::SkipEmptyParts))
        if (word[0].isDigit())
          weight = word.toInt();
        else
          requests.last().hints.emplace_back(word, weight);
    }
    return requests;
  }();
  return requests;
}

/// What is quoted, else the last words in a row that only the recording can explain
QStringList textsIn(const Reader& reader, const QStringList& names) {
  // `row` is the run of unexplained words being read, and `others` the last run that had more in
  // it than speakers' names.
  QStringList quoted, others, row;
  bool hasOther = false;  // "Walter Bland", but not "Walter" alone, nor "the scale Walter"
  const QStringList known = wordsOfNames(names);
  for (const Word& word : reader.words()) {
    if (word.kind == Word::Kind::Quoted) quoted << word.text;
    // A word is left to the recording when it is plain, starts with a letter, and is neither a
    // small word nor one with a known meaning. Names are compared without their possessive ending,
    // so "Walter's" still counts as Walter.
    const bool isOther = word.kind == Word::Kind::Plain && word.key[0].isLetter() && !isSmall(word.key) &&
                         meaningsOf(word.key).isEmpty(),
               isName = isOther && known.contains(withoutPossessive(word.key));
    // A name may open a row but not continue one that already has another word. With Walter as a
    // speaker, "Walter Bland" stays together, while in "scale Walter" the name starts a new row
    // and "scale" remains the result, since a row of names alone is never copied to `others`.
    if (!isOther || (isName && hasOther)) {
      row.clear();
      hasOther = false;
    }
    if (isOther) row << withoutPossessive(word.text);
    hasOther |= isOther && !isName;
    if (hasOther) others = row;
  }
  // Quotes win over everything else, and are the only way to get more than one text. More than
  // three unexplained words in a row are taken for no text at all, and the list is then empty.
  return !quoted.isEmpty() || others.isEmpty() || others.size() > 3 ? quoted : QStringList(others.join(u' '));
}

// The first time that is named, in the words that were used, or an empty string if there is none.
// An empty result keeps requests with a "{time}" slot from being offered. Courtesies before the
// time are skipped so that they don't end up in the button.
QString timeIn(Reader& reader) {
  static const Pattern time = Pattern::of("{clock}");
  for (int at = 0; at < reader.size(); ++at)
    if (const auto found = reader.match(time, at); !found.empty())
      return reader.textOf(reader.pastCourtesies(at), found.front().end);
  return {};
}

/// Known requests, filled in, the nearest first
QStringList nearestTo(Reader& reader, const KnownRecording& recording, bool isHow, bool mayHaveText) {
  // The least score for an offer: one hint of weight 3 is enough, two of weight 1 are not.
  // `kHowTo` is the number of leading words to skip in a question of how something is done.
  constexpr int kLeast = 3, kHowTo = 3;  // "How do I ..."
  const QString speaker = reader.speakersIn(0, reader.size()).value(0),
                version = reader.versionsIn(0, reader.size()).value(0);
  // Without texts no TEXT marker is set and "{text}" stays open, so when the recording is known
  // not to contain the words, requests about a text drop out by themselves.
  const QStringList texts = mayHaveText ? textsIn(reader, recording.speakers) : QStringList();
  const bool isNo = reader.size() > 0 && reader.words()[0].is("no");  // "No, just the voices"
  // The opening words of a how-to question and a leading "no" only introduce the request. Their
  // meanings would otherwise add points to entries that list "how" or "no" as a hint. As this is a
  // set, a meaning that is said twice counts once.
  QSet<QString> said = reader.meanings(isHow ? kHowTo : isNo ? 1 : 0);
  if (!mayHaveText)  // Only the words that aren't said tell these from each other.
    for (const char* const verb : {"remove", "reject", "gone"}) said.remove(QString::fromLatin1(verb));
  bool isSpared = said.contains(QStringLiteral("keep"));  // Who says "don't delete" gets no such button.
  // Starts at the second word because each word is judged together with the one before it. The
  // negation has to stand directly before the verb.
  for (int at = 1; at < reader.size(); ++at)
    isSpared |= reader.means(at, "remove") && isAny(reader.words()[at - 1], {"don't", "not", "never"});
  // A how-to question that speaks of speakers in general gets the marker too, so that it can be
  // answered with a real name as an example.
  if (!speaker.isEmpty() || (isHow && said.contains(QStringLiteral("speaker"))))
    said << QStringLiteral("WHO");
  if (!version.isEmpty()) said << QStringLiteral("VERSION");
  if (!texts.isEmpty()) said << QStringLiteral("TEXT");
  // What goes into each slot, where an empty value leaves the slot open. How-to questions get
  // examples instead: the recording's first speaker for "{who}" and "um" for "{text}". That "um"
  // sets no TEXT marker, so it fills a button without adding to its score. "{next}" takes the
  // second text, which exists only when two were quoted.
  const std::pair<const char*, QString> values[] = {
      {"{who}",
       speaker.isEmpty() && said.contains(QStringLiteral("WHO")) ? recording.speakers.value(0) : speaker},
      {"{text}", texts.isEmpty() && isHow ? QStringLiteral("um") : texts.value(0)},
      {"{next}", texts.value(1)},
      {"{version}", version},
      {"{time}", timeIn(reader)}};
  // Scores are negated because the map sorts upwards. Entries with the same key stay in the order
  // of insertion, which is the order of the table.
  std::multimap<int, QString> near;  // Of equal ones the first
  for (const KnownRequest& known : knownRequests()) {
    int score = 0;
    // If music and louder are said, "Turn the music up" gets 6 + 2 = 8, "Remove the music" 7 and
    // "Turn the music down" 6, so they are offered in that order. Hints that weren't said cost
    // nothing.
    for (const auto& [hint, weight] : known.hints)
      if (said.contains(hint)) score += weight;
    QString request = known.text;
    for (const auto& [slot, value] : values)
      if (!value.isEmpty()) request.replace(QLatin1StringView(slot), value);
    // What has to fit the moment: a brace that is still there means a slot had no value, requests
    // about "this" need a selection, and those about the edits need some that wait. "Copy this
    // version" and "Rename this version" are exempt, as they are about the version. Undo is left
    // out when the last request changed something but the first step of its plan counts as
    // harmless.
    const bool isOfSelection = request.contains(u" this") && !request.endsWith(u"version"),
               isOther = request == u"Undo" && recording.last.hasChanged &&
                         isHarmless(recording.last.plan.steps.value(0)),
               canBe = !isOther && !request.contains(u'{') && (recording.hasSelection || !isOfSelection) &&
                       (recording.waitingEdits > 0 || !request.endsWith(u"the edits"));
    // Judged by how the text begins, so a new request that takes something away has to start with
    // "Delete" or "Remove" to be held back from those who want to keep things.
    const bool isRemoval = request.startsWith(u"Delete") || request.startsWith(u"Remove");
    if (canBe && score >= kLeast && !(isSpared && isRemoval)) near.emplace(-score, request);
  }
  QStringList requests;
  for (const auto& [score, request] : near) requests << request;
  return requests;
}

}  // namespace

Understanding nearRequests(Reader& reader, const KnownRecording& recording, bool mayHaveText) {
  constexpr qsizetype kMost = 5;
  // Only the start of the request decides this. It changes the question, the words that are
  // skipped and the examples in the slots.
  const bool isHow = reader.means(0, "howto");
  Question question = {isHow ? QStringLiteral("You can ask me for it, like this. Shall I do it now?")
                       : mayHaveText
                           ? QStringLiteral("I'm not sure what you want. Did you mean one of these?")
                           : QStringLiteral("That isn't said in the recording. Did you mean one of these?")};
  // The list is already sorted, so the cut drops the lowest scores. The offered text is both
  // fields of the option.
  for (const QString& request : nearestTo(reader, recording, isHow, mayHaveText).mid(0, kMost))
    question.options << Question::Option{request, request};
  // Has to come before "None of these" is added. After that the options are never empty, and a
  // question with nothing else to choose would be asked.
  if (question.options.isEmpty()) return Refusal{};
  question.options << Question::Option{QStringLiteral("None of these"), {}};
  // Passes on the first text that only the recording could explain, or an empty one. It is not set
  // for how-to questions, nor when the words are known not to be in the recording.
  if (mayHaveText && !isHow) question.text = textsIn(reader, recording.speakers).value(0);
  return question;
}

// Requests that are complete as they stand, in the order of the table: no slots, no questions and
// nothing about "this". "Undo" and "Remove all pauses" are in it. "Rename this version" is not, as
// the exemption for versions in nearestTo() doesn't apply here.
QStringList actionCatalog() {
  QStringList catalog;
  for (const KnownRequest& known : knownRequests())
    if (!known.text.contains(u'{') && !known.text.contains(u" this") && !known.text.endsWith(u'?'))
      catalog << known.text;
  return catalog;
}
