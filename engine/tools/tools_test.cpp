/*
 * Runs the engine's tools on small made-up recordings and compares the words, groups and errors
 * that come out with what is expected. A recording is written as a line of text, turned into units
 * that lie back to back in one source, and handed to an editor. Each call checks its arguments,
 * then either answers from a snapshot or plans an edit and stages it as pending groups, which are
 * read back as text with plus and minus signs. Times in the expectations follow from the length of
 * a word and the silences written out. The last test is about stored commands and uses none of
 * this.
 */
#include <gtest/gtest.h>

#include <random>

#include "core/values/level_limits.h"
#include "core/wire/assistant_schema.h"
#include "core/wire/engine_tools.h"
#include "engine/media/file.h"
#include "engine/tools/command_store.h"
#include "engine/tools/read_tools.h"
#include "engine/tools/sound_tools.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

// Times in the tests are worked out from this: in "a 500 b" the word b lies from 800 to 1100 ms.
// Another length would move nearly every start_ms and end_ms below.
constexpr uint32_t kWordMs = 300;

/// Words as they are written, each of 300 ms. A number is a silence of so many milliseconds, "ann:" and
/// "bob:" change the speaker, and "/" begins a paragraph.
class Recording {
 public:
  // The sound may be null; then there is only a length, which is enough for tools that go by words
  // and times. Tests that ask whether a silence is really quiet have to pass one.
  explicit Recording(const QString& text, std::shared_ptr<const WavReader> sound = nullptr)
      : editor_(make(text, std::move(sound))) {}

  Editor& editor() { return editor_; }
  // Taken anew for each call, so a tool sees what earlier calls have staged. Only Ann has a name
  // here; Bob is therefore answered as "Speaker 2", which several expectations rely on.
  HeardEdit heard() const {
    return {
        editor_.snapshot(), editor_.state().original, {{QStringLiteral("id-ann"), QStringLiteral("Ann")}}};
  }

  /// The result of a call, or its error.
  Json call(const char* tool, const char* arguments) {
    const Json json = Json::parse(arguments);
    // The name has to be one the engine knows, since the pointer is followed without a check.
    const EngineTool& known = *engineTool(tool);
    // Arguments of the wrong form end here, before any planning. Errors that depend on the
    // recording, such as a word that isn't said, come as a ToolError further down. Both have the
    // same shape for the caller.
    if (const auto error = errorInArguments(known, json)) return {{"error", *error}};
    try {
      Job job;
      // The plan is an argument of stage, so it is complete before staging begins: when planning
      // throws, the editor hasn't been touched.
      return known.isRead ? answerRead(tool, heard(), json, {job, {}})
                          : stage(editor_, tool, planEdit(tool, heard(), json));
    } catch (const ToolError& error) {
      return {{"error", error.what()}};
    }
  }

  /// Pending deletions as -word, insertions as +word.
  QString text() const {
    // Goes through all units, pending ones included, so a replaced word shows twice: "-lavain.
    // +levain." is one waiting replacement.
    QStringList words;
    editor_.list().forEach(0, editor_.list().size(), [&](const Unit& unit, uint32_t, uint64_t) {
      // There are 48 frames to a millisecond, and a rest of less than one is dropped. A silence
      // has no word to look up, so its length stands for it.
      const QString word =
          unit.is(kSilence) ? QString::number(unit.frames / 48) : editor_.state().material->text(unit.text);
      words += (unit.is(kPendingInsert) ? "+" : unit.is(kPendingDelete) ? "-" : "") + word;
    });
    return words.join(u' ');
  }

 private:
  // Lays the units end to end in the source, so the place of a unit in the sound equals its time
  // in the fresh edit. The music tests count on that when they give places in milliseconds times
  // 48.
  static Editor make(const QString& text, std::shared_ptr<const WavReader> sound) {
    auto material = std::make_shared<Material>();
    // Far longer than any text here: 1,000,000,000 frames are more than five hours, so no unit
    // runs past the end of its source.
    const uint32_t source = material->addSource({.frames = 1'000'000'000, .sound = std::move(sound)});
    std::vector<Unit> units;
    uint32_t start = 0;
    // Words belong to Ann until a speaker is written, and she is numbered first. That makes her
    // "Speaker 1" and Bob "Speaker 2".
    uint16_t speaker = material->speakerNumber(QStringLiteral("id-ann"));
    bool startsParagraph = true;
    for (const QString& word : text.split(u' ')) {
      bool isSilence = false;
      // Also tells words from silences: the conversion fails for anything that isn't a plain
      // number and leaves the flag false. A spoken number has to be written out, as in "five".
      const uint32_t milliseconds = word.toUInt(&isSilence);
      if (word == u"ann:" || word == u"bob:") {
        // Drops the colon, so "bob:" becomes "id-bob". The speaker stays until the next change and
        // is also given to the silences in between.
        speaker = material->speakerNumber(QStringLiteral("id-") + word.chopped(1));
      } else if (word == u"/") {
        startsParagraph = true;
      } else {
        // The word "um" gets 300 * 48 = 14,400 frames, the silence "400" gets 19,200.
        const uint32_t frames = 48 * (isSilence ? milliseconds : kWordMs);
        Unit unit = {.source = source, .start = start, .frames = frames, .speaker = speaker};
        unit.text = isSilence ? frames : material->textNumber(word);
        unit.set(kSilence, isSilence);
        // The flag is only used up by a word, because the exchange isn't reached for a silence. In
        // "/ 300 e" the paragraph therefore begins at e and not at the silence.
        unit.set(kParagraphStart, !isSilence && std::exchange(startsParagraph, false));
        units.push_back(material->addUnit(unit));
        start += frames;
      }
    }
    return Editor(material, EditList::of(units));
  }

  Editor editor_;
};

// Each case gives the words before and after one call and the number of groups it makes, where a
// group is what can be accepted or discarded by itself.
TEST(EngineTools, StageWhatTheyAreAskedFor) {
  struct Case {
    const char* before;
    const char* tool;
    const char* arguments;
    const char* after;
    int groups;
  };
  // In milliseconds: So 0, um 300, silence 600, we 1000, start. 1300, silence 1600, Uh, 1800, Yes
  // 2100. A cut from 700 to 900 thus falls inside the first silence and leaves 100 ms of it on
  // either side.
  const char* const talk = "So um 400 we start. 200 Uh, bob: Yes 1500 yes yes I think 2000 so.";
  // Neighbouring silences count as one pause: 700 and 800 make 1500, which is over the limit of
  // 1000 although neither is alone. 40 % less is 900, spread as 450 and 450. At the edges 250 ms
  // remain in all, so of "500 400" the first becomes 250 and the second goes entirely.
  for (const Case& example : {
           Case{talk, "delete_between", R"({"target": {"text": "WE start"}})",
                "So um 400 -we -start. 200 Uh, Yes 1500 yes yes I think 2000 so.", 1},
           Case{talk, "delete_between", R"({"target": {"from": {"text": "um"}, "to": {"text": "uh"}}})",
                "So -um -400 -we -start. -200 -Uh, Yes 1500 yes yes I think 2000 so.", 1},
           Case{talk, "delete_between", R"({"target": {"start_ms": 700, "end_ms": 900}})",
                "So um -400 +100 +100 we start. 200 Uh, Yes 1500 yes yes I think 2000 so.", 1},
           Case{talk, "delete_phrases", R"({"phrases": ["um", "nothing"]})",
                "So -um 400 we start. 200 Uh, Yes 1500 yes yes I think 2000 so.", 1},
           Case{"a 500 um 300 b umm c", "delete_phrases", R"({"phrases": ["um"], "filler_safe": true})",
                "a 500 -um -300 b -umm c", 2},
           Case{"a 500 um 300 b umm c", "delete_phrases",
                R"({"phrases": ["um"], "filler_safe": true, "only_listed": true})", "a 500 -um -300 b umm c",
                1},
           Case{"I like it, like, a lot you know. You know, fine", "delete_phrases",
                R"({"phrases": ["like", "you know", "know"], "filler_safe": true})",
                "I like it, -like, a lot you know. -You -know, fine", 2},
           Case{"well you — know it — like — is", "delete_phrases",
                R"({"phrases": ["you know", "like"], "filler_safe": true})",
                "well you — know it — -like — is", 1},
           Case{"You know, Ann? Is it, you know, fine?", "delete_phrases",
                R"({"phrases": ["you know"], "filler_safe": true})",
                "You know, Ann? Is it, -you -know, fine?", 1},
           Case{"so you — know it", "delete_phrases", R"({"phrases": ["you know"]})", "so -you -— -know it",
                1},
           Case{"so bob: so ann: so bob: so", "delete_phrases",
                R"({"phrases": ["so"], "speaker": "id-bob", "within": {"start_ms": 0, "end_ms": 900}})",
                "so -so so so", 1},
           Case{talk, "remove_adjacent_repeats", "{}",
                "So um 400 we start. 200 Uh, Yes 1500 -yes yes I think 2000 so.", 1},
           Case{"I I I think that we that we go", "remove_adjacent_repeats", "{}",
                "-I -I I think -that -we that we go", 3},
           Case{"I I call five five one bye bye", "remove_adjacent_repeats", "{}",
                "-I I call five five one bye bye", 1},
           Case{talk, "delete_sentences",
                R"({"targets": [{"text": "we"}, {"text": "yes", "occurrence": -1}]})",
                "-So -um -400 -we -start. -200 Uh, Yes 1500 -yes -yes -I -think -2000 so.", 2},
           Case{talk, "delete_speaker", R"({"speaker": "ann"})",
                "-So -um -400 -we -start. -200 -Uh, Yes 1500 yes yes I think 2000 so.", 1},
           Case{talk, "delete_speaker", R"({"speaker": "Speaker 2", "within": {"text": "I think"}})",
                "So um 400 we start. 200 Uh, Yes 1500 yes yes -I -think 2000 so.", 1},
           Case{talk, "keep_only", R"({"targets": [{"text": "I think"}, {"text": "we start"}]})",
                "-So -um -400 we start. -200 -Uh, -Yes -1500 -yes -yes I think -2000 -so.", 3},
           Case{talk, "move_between", R"({"target": {"text": "I think"}, "before": {"text": "we"}})",
                "So um 400 +I +think we start. 200 Uh, Yes 1500 yes yes -I -think 2000 so.", 1},
           Case{talk, "shorten_pauses", R"({"longer_than_ms": 400, "target_duration_ms": 1600})",
                "So um 400 we start. 200 Uh, Yes 1500 yes yes I think -2000 +1600 so.", 1},
           Case{"a 700 800 b 1500 c", "shorten_pauses",
                R"({"longer_than_ms": 1000, "shorten_by_percent": 40})",
                "a -700 +450 -800 +450 b -1500 +900 c", 2},
           Case{talk, "delete_silences", "{}",
                "So um 400 we start. 200 Uh, Yes -1500 yes yes I think -2000 so.", 2},
           Case{"900 a 100 b 500 400", "trim_edge_silence", "{}", "-900 +250 a 100 b -500 +250 -400", 2},
           Case{"900 a 500", "trim_edge_silence", R"({"edge": "start"})", "-900 +250 a 500", 1},
           Case{"900 a 500", "trim_edge_silence", R"({"edge": "end"})", "900 a -500 +250", 1},
           Case{talk, "insert_pause", R"({"after": {"text": "start"}, "duration_ms": 700})",
                "So um 400 we start. +700 200 Uh, Yes 1500 yes yes I think 2000 so.", 1},
           Case{talk, "resize_pause", R"({"before": {"text": "uh"}, "duration_ms": 900})",
                "So um 400 we start. -200 +900 Uh, Yes 1500 yes yes I think 2000 so.", 1},
           Case{talk, "resize_pause", R"({"after": {"text": "So", "occurrence": 1}, "duration_ms": 50})",
                "So +50 um 400 we start. 200 Uh, Yes 1500 yes yes I think 2000 so.", 1},
       }) {
    SCOPED_TRACE(std::string(example.tool) + " " + example.arguments);
    Recording recording(QString::fromUtf8(example.before));
    const QString before = recording.text();
    const uint64_t frames = recording.editor().list().frames();
    Json result = recording.call(example.tool, example.arguments);
    EXPECT_EQ(recording.text(), QString::fromUtf8(example.after)) << result;
    EXPECT_EQ(result["group_ids"].size(), size_t(example.groups));
    // The subtraction is unsigned and wraps when the edit got shorter. The cast has to come before
    // the division: 600 ms less is -28,800 frames after the cast, and divided by 48 that is -600.
    const auto change = int64_t(recording.editor().list().frames() - frames) / 48;
    EXPECT_EQ(result["duration_change_ms"], change);
    // A single undo has to take back every group of the call, also where there are three.
    recording.editor().undo();
    EXPECT_EQ(recording.text(), before) << "all of it is one step";
  }
}

// Covers both kinds of refusal, by the form of the arguments and by what the recording holds. Only
// a telling part of each message is compared, so the rest of its wording may change.
TEST(EngineTools, RefuseWithoutChangingAnything) {
  struct Case {
    const char* tool;
    const char* arguments;
    const char* error;
  };
  // The large ids probe for narrowing: 4294967298 is 2^32 + 2 and would name unit 2 if it were cut
  // to 32 bits, and 18446744073709551615 is the largest 64-bit number, which would read as -1 if
  // it were taken as signed.
  for (const Case& example : {
           Case{"delete_between", "{}", "\"target\" must be one of"},
           Case{"delete_between", "[]", "must be an object"},
           Case{"delete_between", R"({"target": {"text": "b"}, "x": 1})", "doesn't take \"x\""},
           Case{"delete_between", R"({"target": {"text": "b", "start_ms": 1}})", "\"target\" must be one of"},
           Case{"delete_between", R"({"target": {"text": "b", "occurrence": 0}})",
                "\"target\" must be one of"},
           Case{"delete_between", R"({"target": {"unit_span": [1, 2.5]}})", "\"target\" must be one of"},
           Case{"delete_between", R"({"target": {"unit_span": [3, 1]}})", "ends before it begins"},
           Case{"delete_between", R"({"target": {"unit_span": [1, 4294967298]}})", "no longer in the edit"},
           Case{"delete_between", R"({"target": {"unit_span": [18446744073709551615, 1]}})",
                "must be one of"},
           Case{"delete_between", R"({"target": {"start_ms": 5, "end_ms": 5}})", "must be behind"},
           Case{"delete_between", R"({"target": {"start_ms": 900000, "end_ms": 900001}})",
                "inside the recording"},
           Case{"delete_between", R"({"target": {"text": "zebra"}})", "\"zebra\" is not in the transcript"},
           Case{"delete_between", R"({"target": {"text": "a"}})", "is said 2 times"},
           Case{"delete_between", R"({"target": {"text": "a", "occurrence": 3}})", "from 1 to 2"},
           Case{"delete_between", R"({"target": {"text": "..."}})", "is not in the transcript"},
           Case{"delete_speaker", R"({"speaker": "Zoe"})", "must be one of: Ann"},
           Case{"move_between", R"({"target": {"text": "b"}})", "either \"before\" or \"after\""},
           Case{"move_between", R"({"target": {"text": "b c"}, "after": {"text": "c"}})",
                "outside \"target\""},
           Case{"shorten_pauses", R"({"longer_than_ms": -1, "target_duration_ms": 0})", "from 0 to 86400000"},
           Case{"shorten_pauses", R"({"longer_than_ms": 1, "shorten_by_percent": 100})", "from 1 to 99"},
           Case{"trim_edge_silence", R"({"edge": "middle"})", "\"start\" or \"end\""},
           Case{"insert_pause", R"({"after": {"text": "b"}, "duration_ms": 1e99})",
                "whole number from 1 to 60000"},
           Case{"delete_phrases", R"({"phrases": ["a", " "]})", "texts that aren't empty"},
       }) {
    // The word a is said twice, which the cases about ambiguous and missing occurrences need. The
    // whole lasts 1700 ms, so a range that begins at 900000 lies behind its end.
    Recording recording(QStringLiteral("a b c 500 a"));
    const uint64_t version = recording.editor().version();
    Json result = recording.call(example.tool, example.arguments);
    // A result without an error counts as an empty text here, so a call that was wrongly accepted
    // fails this check too.
    EXPECT_TRUE(optionalString(result, "error").value_or(QString()).contains(QLatin1String(example.error)))
        << example.tool << example.arguments << result;
    // The version would show a change that leaves the words as they were, which comparing the text
    // would miss.
    EXPECT_EQ(recording.editor().version(), version);
  }
}

/// Arguments as a careless caller would make them up: mostly of the right kind, with any content.
class MadeUpArguments {
 public:
  // Required arguments are always there and optional ones about half the time. One value in twenty
  // is of any kind at all; the rest have the right kind, so that most calls get past the check of
  // their form and reach the planning.
  Json forTool(const EngineTool& tool) {
    Json arguments = Json::object();
    for (const ToolArgument& argument : tool.arguments) {
      if (argument.isRequired || one(2))
        arguments[std::string(argument.name)] = one(20) ? anything() : value(argument);
    }
    return arguments;
  }
  // The limit must not be 0, since it divides.
  uint32_t below(uint32_t limit) { return uint32_t(random_() % limit); }

 private:
  bool one(uint32_t in) { return below(in) == 0; }
  template <class T>
  T any(std::initializer_list<T> values) {
    return values.begin()[below(uint32_t(values.size()))];
  }
  Json anything() {
    // The type is spelled out because it can't be deduced from values of such different kinds.
    return any<Json>({nullptr, -1, 1e300, "", Json::object(), Json::array({Json::array()}), true});
  }
  std::string words() { return any({"a", "b", "um", "um a", "a b", "b, c", "...", "d 300 e", "zebra"}); }

  // Ranges can be nested in ranges. The last case is only drawn below a depth of 2, so the
  // recursion ends: a target holds at most two levels of from and to.
  Json target(int depth = 0) {
    switch (below(depth < 2 ? 5 : 4)) {
      case 0:
        return {{"text", words()}};
      case 1:
        return {{"text", words()}, {"occurrence", any({1, 2, -1, 7})}};
      case 2:
        // Ids are drawn without order and may not exist, so reversed and unknown spans come up as
        // well.
        return {{"unit_span", {below(40), below(40)}}};
      case 3:
        // The end is drawn apart from the start and may lie before it.
        return {{"start_ms", below(9000)}, {"end_ms", below(12000)}};
      default:
        return {{"from", target(depth + 1)}, {"to", target(depth + 1)}};
    }
  }
  Json value(const ToolArgument& argument) {
    using Kind = ToolArgument::Kind;
    switch (argument.kind) {
      case Kind::Text:
        return argument.name == "speaker" ? any({"Ann", "bob", "Speaker 2", "id-ann"}) : words();
      case Kind::Texts:
        return {words(), words(), words()};
      case Kind::Flag:
        return one(2);
      case Kind::Target:
        return target();
      case Kind::Targets:
        return one(2) ? Json::array({target()}) : Json::array({target(), target(), target()});
      default:
        // Includes the limits themselves: 0 is just below the smallest pause that can be inserted
        // and the smallest percentage, 99 is the largest percentage and 60,000 the longest pause
        // to insert.
        return any({0, 1, 50, 99, 250, 700, 60'000});
    }
  }

  // The seed is fixed, so each run makes the same calls and a failure can be repeated. Another
  // draw anywhere shifts all that follow.
  std::mt19937 random_{11};
};

// Whatever the arguments are, a call either changes nothing or stages groups that can be discarded
// without a trace.
TEST(EngineTools, TakeAnyArgumentsWithoutHarm) {
  MadeUpArguments madeUp;
  std::map<std::string_view, int> staged;
  for (int round = 0; round < 500; ++round) {
    // A new recording for each round, while the tools within a round share one. That works because
    // every tool's groups are discarded again before the next one runs.
    Recording recording(
        QStringLiteral("400 a b 200 300 um a 900 b, c. bob: um um 1200 / d 300 e a b 100 ann: a 700"));
    // Gives the tools something pending to run into: a deletion from one of the units 1 to 8 up to
    // 9, both ends included, and then a new text for unit 13, the word d. Deleted units stay in
    // the list, so 13 is still d after the first of the two.
    recording.editor().proposeErase({1 + madeUp.below(8), 9});
    recording.editor().proposeText({13, 13}, QStringLiteral("x"));
    for (const EngineTool& tool : engineTools()) {
      // These four aren't tried here, and the number of tools expected at the end leaves them out.
      if (tool.name == "measure_loudness" || tool.name == "correct_loudness" || tool.name == "change_speed" ||
          tool.name == "repair_plosives")
        continue;
      const Json arguments = madeUp.forTool(tool);
      SCOPED_TRACE(std::string(tool.name) + " " + arguments.dump());
      const QString before = recording.text();
      const uint64_t version = recording.editor().version();
      const size_t pending = recording.editor().pendingGroups().size();
      const Json result = recording.call(std::string(tool.name).c_str(), arguments.dump().c_str());
      // Reads, refusals, blocked calls and those with nothing to do all come through here, and
      // none of them may move the version.
      if (optionalString(result, "status") != QStringLiteral("applied")) {
        ASSERT_EQ(recording.editor().version(), version);
        continue;
      }
      ++staged[tool.name];
      ASSERT_EQ(recording.editor().pendingGroups().size(), pending + result["group_ids"].size());
      // The ids are numbers written as strings. Settling with false discards a group, and only the
      // groups of this call are discarded, so the pending edits made at the start of the round
      // stay.
      for (const Json& group : result["group_ids"])
        recording.editor().settleGroup(std::stoull(group.get<std::string>()), false);
      ASSERT_EQ(recording.text(), before) << "discarding it leaves nothing behind";
    }
  }
  // Counts tools and not calls, as many as the first test has in its table. A tool that never
  // finds anything in 500 rounds shows up as a missing one, as its checks above would have proved
  // nothing.
  EXPECT_EQ(staged.size(), 12u) << "each of them found something to do";
}

// Words that are already part of a pending edit are found but not staged a second time.
TEST(EngineTools, LeaveOutWhatWaitsAndWhatLiesUnderMusic) {
  Recording recording(QStringLiteral("um a um b um"));
  recording.editor().proposeErase({1, 1});
  recording.editor().proposeText({2, 2}, QStringLiteral("um."));
  Json result = recording.call("delete_phrases", R"({"phrases": ["um"]})");
  EXPECT_EQ(recording.text(), "-um -a -um +um. b -um");
  EXPECT_EQ(result["skipped_pending"], 1);
  // Of the three, the first and the last are staged. The middle one is in the replacement that
  // waits, so it is counted as skipped.
  EXPECT_EQ(result["totals"], Json({{"found", 3}, {"staged", 2}, {"guard_kept", 0}}));
  result = recording.call("delete_phrases", R"({"phrases": ["um"]})");
  // The words are still found, but each of them waits already. That is told apart from finding
  // nothing at all, as in the call after it.
  EXPECT_EQ(result["status"], "blocked");
  EXPECT_EQ(recording.call("delete_silences", "{}")["status"], "nothing_to_do");
}

// One pending word blocks the whole sentence around it, but not the other sentences of the same
// call.
TEST(EngineTools, CutASentenceWholeOrNotAtAll) {
  Recording recording(QStringLiteral("so they call it lavain. c d."));
  recording.editor().proposeText({4, 4}, QStringLiteral("levain."));
  const QString before = recording.text();
  const Json result = recording.call("delete_sentences", R"({"targets": [{"text": "call"}]})");
  EXPECT_EQ(result["status"], "blocked") << "a new word waits in it";
  EXPECT_EQ(recording.text(), before);
  recording.call("delete_sentences", R"({"targets": [{"text": "call"}, {"text": "d"}]})");
  // The last four characters are "c d.", which are put back as deleted. All before them, with the
  // waiting replacement, has to be as it was.
  EXPECT_EQ(recording.text(), before.chopped(4) + QStringLiteral("-c -d."));
}

// With filler_safe a filler stays if it lies wholly where the music plays without a voice. Without
// it, the phrases are taken at their word.
TEST(EngineTools, KeepFillersThatWereHeardInMusicWithoutAVoice) {
  Recording recording(QStringLiteral("8000 uh 8000 you know, a 500 uh b"));
  Editor& editor = recording.editor();
  const uint32_t source = editor.list()[0].source;
  const PlaceRange music = {placeIn(source, 0), placeIn(source, 18'000 * 48)};
  // The first uh, from 8000 to 8300 ms, lies inside this range and is kept. "you know," lasts from
  // 16,300 to 16,900 and so reaches 100 ms past it, which is enough for it to be cut. The last uh
  // begins at 17,700, well behind it.
  const PlaceRange alone = {placeIn(source, 0), placeIn(source, 16'800 * 48)};
  editor.setMusic(source, {&music, 1}, {&alone, 1});
  editor.separateMusic({&music, 1});
  const Json result =
      recording.call("delete_phrases", R"({"phrases": ["uh", "you know"], "filler_safe": true})");
  EXPECT_EQ(recording.text(), "8000 uh 8000 -you -know, a 500 -uh b") << "somebody speaks over its end";
  EXPECT_EQ(result["totals"], Json({{"found", 3}, {"staged", 2}, {"guard_kept", 1}}));
  recording.call("delete_phrases", R"({"phrases": ["uh"]})");
  EXPECT_EQ(recording.text(), "8000 -uh 8000 -you -know, a 500 -uh b") << "these very words were meant";
}

// A silence with music of its own is neither trimmed nor shortened nor deleted, as long as that
// music can be heard.
TEST(EngineTools, MusicThatPlaysByItselfIsNoPause) {
  Recording recording(QStringLiteral("8000 a 2000 b 8000 c 8000"));
  Editor& editor = recording.editor();
  const uint32_t source = editor.list()[0].source;
  const PlaceRange opening = {placeIn(source, 0), placeIn(source, 7000 * 48)};
  // The silence between b and c lasts from 10,600 to 18,600 ms, so the music fills most of it but
  // not all. The same goes for the opening, which ends 1000 ms before a.
  const PlaceRange between = {placeIn(source, 11'000 * 48), placeIn(source, 18'000 * 48)};
  const std::array music = {opening, between};
  editor.setMusic(source, music, music);
  editor.separateMusic(music);
  recording.call("trim_edge_silence", "{}");
  recording.call("shorten_pauses", R"({"longer_than_ms": 1000, "target_duration_ms": 500})");
  EXPECT_EQ(recording.text(), "8000 a -2000 +500 b 8000 c -8000 +250");
  // With its music turned all the way down the same silence is an ordinary pause and can be
  // deleted. The opening keeps its level and stays.
  editor.changeMix([&](Mix& mix) { mix.levels.music.set(between, kLowestLevel); });
  recording.call("delete_silences", "{}");
  EXPECT_EQ(recording.text(), "8000 a -2000 +500 b -8000 c -8000 +250") << "nothing is heard there";
}

// A cut may leave out such music or take all of it, but may not begin or end inside it.
TEST(EngineTools, CutMusicThatHasNotBeenSeparatedOnlyAsAWhole) {
  const std::pair<std::pair<int, int>, const char*> cuts[] = {{{300, 4000}, "blocked"},
                                                              {{4000, 8500}, "blocked"},
                                                              {{6000, 8500}, "applied"},
                                                              {{300, 8500}, "applied"}};
  for (const auto& [cut, status] : cuts) {
    Recording recording(QStringLiteral("a 8000 b c"));
    Editor& editor = recording.editor();
    const uint32_t source = editor.list()[0].source;
    // The music lies from 1000 to 5000 ms. The first cut ends in it at 4000, the second begins in
    // it at 4000, the third begins behind it at 6000, and the last contains it. Unlike in the
    // tests above, separateMusic isn't called.
    const PlaceRange music = {placeIn(source, 1000 * 48), placeIn(source, 5000 * 48)};
    editor.setMusic(source, {&music, 1}, {&music, 1});
    const Json target = {{"start_ms", cut.first}, {"end_ms", cut.second}};
    EXPECT_EQ(recording.call("delete_between", Json{{"target", target}}.dump().c_str())["status"], status)
        << cut.first << " to " << cut.second;
  }
}

struct Tone {
  // Length of the tone; the tones of a recording have to add up to the times of its words and
  // silences.
  uint32_t milliseconds;
  // Peak of the tone as a share of full scale, so it must not be above 1.
  double loudness;
};

// Writes the tones one after another as a stereo sine of 24 bits a sample. The file has the same
// name each time, so a folder holds one recording at a time.
std::shared_ptr<const WavReader> soundOf(const TemporaryFolder& folder, const std::vector<Tone>& tones) {
  const std::filesystem::path path = folder.path(QStringLiteral("talk.wav")).toStdString();
  std::string samples;
  uint32_t frames = 0;
  for (const Tone& tone : tones) {
    // The counter runs on from tone to tone. It serves as the phase of the sine and in the end as
    // the length for the header, which is why the header is made last.
    for (const uint32_t end = frames + tone.milliseconds * 48; frames < end; ++frames) {
      // 8388607 is 2^23 - 1, the largest sample of 24 bits.
      const auto sample = int32_t(tone.loudness * 8388607 * std::sin(frames * 0.13));
      // Takes the lower three of the four bytes, which relies on the low byte coming first in
      // memory.
      for (int channel = 0; channel < 2; ++channel) samples.append(reinterpret_cast<const char*>(&sample), 3);
    }
  }
  const WavHeader header = makeWavHeader({}, frames);
  replaceFile(path, std::string(header.begin(), header.end()) + samples);
  return std::make_shared<WavReader>(path);
}

/// Of each silence: whether something is heard in it.
QString soundsIn(Recording& recording) {
  QStringList sounds;
  // Reaches into the last silence of both recordings that are asked about: one lasts 6900 ms, the
  // other exactly 6500.
  const Json everything = recording.call("inspect_range", R"({"target": {"start_ms": 0, "end_ms": 6500}})");
  for (const Json& unit : everything["units"])
    if (unit.contains("has_sound")) sounds += unit["has_sound"].get<bool>() ? "sound" : "quiet";
  return sounds.join(u' ');
}

// A silence in which something as long and loud as speech is heard has to stay, even though no
// word is written there.
TEST(EngineTools, SpeechThatNobodyWroteDownIsNoPause) {
  const TemporaryFolder folder;
  for (const double background : {0.0005, 0.1}) {
    // The tones follow the text: the silence behind b is 1000 + 900 + 100 ms and the one behind c
    // 100 + 1900. At half the level of the words, 900 ms count as speech and 100 ms don't. With a
    // background of 0.1 the 900 ms don't stand out, and all three are quiet.
    const std::vector<Tone> talk = {{300, 0.2},         {2000, background}, {300, 0.2},
                                    {1000, background}, {900, 0.1},         {100, background},
                                    {300, 0.2},         {100, 0.1},         {1900, background}};
    Recording recording(QStringLiteral("a 2000 b 2000 c 2000"), soundOf(folder, talk));
    EXPECT_EQ(soundsIn(recording), background < 0.1 ? "quiet sound quiet" : "quiet quiet quiet");
    if (background < 0.1)
      EXPECT_EQ(recording.call("resize_pause", R"({"after": {"text": "b"}, "duration_ms": 500})")["status"],
                "nothing_to_do");
    const char* const rule = R"({"longer_than_ms": 1000, "target_duration_ms": 500})";
    recording.call("shorten_pauses", rule);
    EXPECT_EQ(recording.text(), background < 0.1 ? "a -2000 +500 b 2000 c -2000 +500"
                                                 : "a -2000 +500 b -2000 +500 c -2000 +500")
        << background;
    // The shortened pauses are down to 500 ms and no longer over the limit. The one that was left
    // because of its sound is reported apart from them.
    EXPECT_EQ(recording.call("preview_shorten_pauses", rule),
              Json({{"pause_count", 0}, {"removed_ms", 0}, {"sounding_count", background < 0.1 ? 1 : 0}}));
  }
}

// The result has to be the same whether Ann is as quiet as Bob or fifty times as loud.
TEST(EngineTools, APauseIsJudgedByTheLevelOfWhoeverSpeaksThere) {
  const TemporaryFolder folder;
  constexpr double kBob = 0.01, kQuiet = 0.0003;
  for (const double ann : {kBob, 0.5}) {
    // 0.008 is close to Bob's 0.01, but only 1.6 % of Ann's 0.5. A single level for the whole
    // recording would take the two silences beside d for quiet. The first of them is written
    // before "bob:" and carries Ann's number, yet it counts as sounding too.
    const std::vector<Tone> talk = {{300, ann},  {1000, kQuiet}, {300, ann},  {1000, kQuiet},
                                    {300, ann},  {1000, 0.008},  {300, kBob}, {1000, 0.008},
                                    {300, kBob}, {1000, kQuiet}};
    Recording recording(QStringLiteral("a 1000 b 1000 c 1000 bob: d 1000 e 1000"), soundOf(folder, talk));
    EXPECT_EQ(soundsIn(recording), "quiet quiet sound sound quiet") << ann;
  }
}

// A pause that a piece of music was laid over is kept, while music that runs on under the talk
// keeps none.
TEST(EngineTools, AddedMusicKeepsThePauseThatWasMadeForIt) {
  Recording recording(QStringLiteral("6000 a 3000 b 5000 c 3000"));
  recording.editor().changeMix([](Mix& mix) {
    // Times here are in seconds. The intro covers the first 6 s. The jingle lasts from 9.5 to 15
    // and spans the pause from 9.6 to 14.6. The bed begins with a and plays past the end, and the
    // pauses that have only the bed are shortened and trimmed as usual.
    mix.music = {{.id = QStringLiteral("intro"), .timelineStart = 0, .sourceOut = 7},
                 {.id = QStringLiteral("bed"), .timelineStart = 6, .sourceOut = 40},
                 {.id = QStringLiteral("jingle"), .timelineStart = 9.5, .sourceOut = 5.5}};
  });
  recording.call("trim_edge_silence", "{}");
  recording.call("shorten_pauses", R"({"longer_than_ms": 1000, "target_duration_ms": 500})");
  EXPECT_EQ(recording.text(), "6000 a -3000 +500 b 5000 c -3000 +250");
}

// A change of speed replaces the units, and the gain that was found for a word has to pass to its
// replacement.
TEST(EngineTools, WordsWithAnotherSoundStayLevelled) {
  Recording recording(QStringLiteral("a b"));
  Editor& editor = recording.editor();
  WordLevels levels;
  levels.gains.set(WordLevels::placeOf(editor.list()[1]), 3);
  editor.levelWords(Editor::kRaw, std::make_shared<const WordLevels>(levels));
  recording.call("change_speed", R"({"target": {"text": "a b"}, "speed": 1.5})");
  EXPECT_EQ(recording.text(), "-a -b +a +b");
  // The new words stand behind both deleted ones, so 2 is the new a and 3 the new b. Only b had a
  // gain.
  EXPECT_EQ(editor.active().mix->gainOf(editor.list()[2]), 0);
  EXPECT_EQ(editor.active().mix->gainOf(editor.list()[3]), 3);
}

// A speed is relative to how the words sound now, while the limit holds for what they come to in
// all.
TEST(EngineTools, ChangeTheSpeedFromWhatItIs) {
  Recording recording(QStringLiteral("a 300 b"));
  const uint64_t frames = recording.editor().list().frames();
  const auto change = [&](double speed) {
    const Json result = recording.call(
        "change_speed", (R"({"target": {"from": {"text": "a"}, "to": {"text": "b"}}, "speed": )" +
                         std::to_string(speed) + "}")
                            .c_str());
    // Applies the change, so that the next one starts from it. Left pending, the words would be
    // passed over.
    recording.editor().settleAll(recording.editor().state().active, true);
    return result;
  };
  EXPECT_EQ(change(1)["status"], "nothing_to_do");
  EXPECT_EQ(change(1.5)["status"], "applied");
  EXPECT_NEAR(double(recording.editor().list().frames()), double(frames) / 1.5, 1);
  // On top of 1.5 this would make 3 times the original speed, so the call gives an error. Reading
  // the missing status yields null.
  EXPECT_EQ(change(2)["status"], nullptr) << "nobody would understand them";
  EXPECT_EQ(change(0.5)["description"], "Made the words 50 % slower.");
  // 1.5 times 0.5 is 0.75 of the original speed. The lengths were rounded twice by now, hence the
  // wider tolerance.
  EXPECT_NEAR(double(recording.editor().list().frames()), double(frames) / 0.75, 2);
}

// Searching ignores case, punctuation, the form of the apostrophe and the silences between words,
// but what is returned has the words as they are written.
TEST(EngineTools, FindWhatIsHeard) {
  Recording recording(QStringLiteral("Hello, 300 world! It\u2019s hello bob: World. 1200 hello world again"));
  const Json found = recording.call("find_text", R"({"text": "hello world"})");
  ASSERT_EQ(found["total"], 3) << "one of them across a change of speaker" << found;
  EXPECT_EQ(found["matches"][0]["text"], "Hello, world!");
  EXPECT_EQ(found["matches"][0]["speaker"], "Ann");
  EXPECT_EQ(found["matches"][0]["end_ms"], 900);
  // Ann can also be called by her number, even though she has a name.
  EXPECT_EQ(recording.call("find_text", R"({"text": "it's", "speaker": "Speaker 1"})")["total"], 1);

  const auto replaced = [&](const char* arguments) {
    const Json result = recording.call("resolve_replace", arguments);
    Json places = Json::array();
    for (const Json& match : result["matches"]) places.push_back(match["start_index"]);
    return places;
  };
  // Indices count silences too: Hello, is 0, the silence 1, world! 2, It's 3, hello 4, World. 5,
  // the silence 6 and the last hello 7.
  EXPECT_EQ(replaced(R"({"target_text": "hello", "replace_all": true})"), Json::array({0, 4, 7}));
  EXPECT_EQ(replaced(R"({"target_text": "hello", "replace_all": false})"), Json::array({0}));
  // An occurrence wins over replace_all, and a negative one counts from the end.
  EXPECT_EQ(replaced(R"({"target_text": "hello", "replace_all": true, "occurrence": -1})"), Json::array({7}));
  EXPECT_EQ(replaced(R"({"target_text": "hello", "replace_all": true, "context_anchor": "it's"})"),
            Json::array({4}));
  EXPECT_EQ(
      replaced(R"({"target_text": "hello", "replace_all": true, "within": {"start_ms": 0, "end_ms": 900}})"),
      Json::array({0}));
  EXPECT_EQ(replaced(R"({"target_text": "none", "replace_all": true})"), Json::array());

  // One target that isn't found doesn't fail the others. The range from 650 to 1000 ms covers 250
  // of the 300 ms of world! but only 100 of It's, and only the first is taken.
  const Json targets = recording.call(
      "resolve_targets",
      R"({"targets": [{"text": "again"}, {"text": "gone"}, {"start_ms": 650, "end_ms": 1000}]})");
  EXPECT_EQ(targets["targets"][0]["state_start"], 9);
  EXPECT_EQ(targets["targets"][1]["ok"], false);
  EXPECT_EQ(targets["targets"][2]["text"], "world!");
  const Json lines = recording.call("transcript_lines", "{}")["lines"];
  // A line ends with a sentence or a change of speaker: "Hello, world!", "It's hello", "World."
  // and the last three words.
  ASSERT_EQ(lines.size(), 4u);
  EXPECT_EQ(lines[3]["text"], "hello world again");
  EXPECT_EQ(recording.call("read_transcript", "{}")["text"],
            "Ann: Hello, world! It\u2019s hello\nSpeaker 2: World. hello world again");
  const Json stats = recording.call("get_transcript_stats", "{}");
  EXPECT_EQ(stats["word_count"], 8);
  // The two silences, 300 and 1200 ms.
  EXPECT_EQ(stats["pause_ms"], 1500);
  EXPECT_EQ(stats["speakers"][1]["word_count"], 4);
  recording.call("delete_speaker", R"({"speaker": "Ann"})");
  // Bob keeps his number although nobody else is left in the edit.
  EXPECT_EQ(recording.call("transcript_lines", "{}")["lines"][0]["speaker"], "Speaker 2") << "as before";
}

// Lines are told apart by the full stop of a sentence, and that has to hold on when the word that
// carried it is deleted.
TEST(EngineTools, KnowWhereASentenceEndedWhoseFullStopIsCut) {
  Recording recording(QStringLiteral("I sell bread, you know. Um, my starter eats half. So it goes."));
  const auto lines = [&] {
    const Json found = recording.call("transcript_lines", "{}");
    QStringList texts;
    for (const Json& line : found["lines"]) texts << line["text"].get<QString>();
    return texts.join(u'|');
  };
  const QString apart = QStringLiteral("I sell bread,|my starter eats half.|So it goes.");
  recording.call("delete_between", R"({"target": {"text": "you know. Um"}})");
  EXPECT_EQ(lines(), apart);
  Editor& editor = recording.editor();
  editor.settleAll(editor.active().id, true);
  EXPECT_EQ(lines(), apart) << "also when that was applied";
  // With three words gone, unit 7 is "So" and 5 is "eats". Moving a word takes no sentence end
  // along, so "So" joins the line it lands in and "it goes." remains by itself.
  editor.moveUnit(editor.active().id, editor.list()[7].id, 5);
  EXPECT_EQ(lines(), QStringLiteral("I sell bread,|my starter So eats half.|it goes.")) << "moved, not cut";
}

TEST(EngineTools, PreviewPausesExactlyAsTheyAreShortened) {
  for (const char* rule :
       {R"({"longer_than_ms": 400, "target_duration_ms": 500})",
        R"({"longer_than_ms": 400, "shorten_by_percent": 33})",
        R"({"longer_than_ms": 900, "shorten_by_percent": 99, "within": {"text": "b 2"}})"}) {
    // Chosen for its edge cases: 401 is just over the limit of 400 but below the target of 500,
    // 333 and 444 are over it only together, and 33 % of 401 isn't a whole millisecond.
    Recording recording(QStringLiteral("a 401 b 333 444 c 1999 d 777 e 2222"));
    // Deletes d, so that 1999 and 777 meet across a word that is still in the list.
    recording.editor().proposeErase({7, 7});
    // Has to come first: once the shortening is staged, the preview would find the shortened
    // pauses.
    const Json preview = recording.call("preview_shorten_pauses", rule);
    const Json staged = recording.call("shorten_pauses", rule);
    if (preview.contains("error")) continue;
    EXPECT_EQ(preview["pause_count"], staged["group_ids"].size());
    EXPECT_EQ(preview["removed_ms"].get<int>(), -staged["duration_change_ms"].get<int>());
  }
}

/// Nobody can tell what a damaged command has done: it isn't run again, and the others go on.
TEST(CommandStore, WorksBesideDamagedFiles) {
  const TemporaryFolder folder;
  const std::filesystem::path place(folder.path().toStdString());
  const CommandStore::Present present = {
      {{"execution_session_id", "s"}, {"composition_id", "0"}, {"revision", "1"}}};
  // Makes a new store for each call, so what it answers can only come from the files and not from
  // memory. The hash is taken from the same text as the arguments.
  const auto begin = [&](const char* operation) {
    const Json command = {{"tool_name", "play"},
                          {"execution_session_id", "s"},
                          {"arguments_json", "{}"},
                          {"arguments_hash", assistantHashOf(QStringLiteral("{}"))}};
    return CommandStore(place, QStringLiteral("r"))
        .answer({{"action", "begin"}, {"operation_id", operation}, {"command", command}}, present);
  };
  ASSERT_EQ(begin("whole")["admitted"], true);
  // From a file that is empty or cut short, over JSON of the wrong kind, to a known state without
  // the rest of the record. None of them may be admitted again or be reported as a receipt.
  for (const char* damage :
       {"", "{", "[]", "{\"state\": 7}", "{\"state\": \"completed\"}", "{\"state\": \"running\"}"}) {
    // A command lies in a folder named by the hash of the "r" given to the store, in a file named
    // by its operation id. This has to match the store, or the damaged file would never be read.
    replaceFile(
        place / "assistant_commands" / assistantHashOf(QStringLiteral("r")).toStdString() / "damaged.json",
        damage);
    EXPECT_EQ(begin("damaged"), Json({{"state", "unknown"}})) << damage;
    EXPECT_EQ(CommandStore(place, QStringLiteral("r")).answer({{"action", "outbox"}}, present)["receipts"],
              Json::array())
        << damage;
  }
  // The same operation isn't admitted twice: a second begin gets the state that was stored by the
  // first.
  EXPECT_EQ(begin("whole")["state"], "running");

  // A file in the folder's place: the command isn't run, since nobody could tell later that it was.
  std::filesystem::remove_all(place / "assistant_commands");
  replaceFile(place / "assistant_commands", "");
  EXPECT_EQ(begin("new")["error"]["kind"], "failed");
}

}  // namespace
}  // namespace engine
