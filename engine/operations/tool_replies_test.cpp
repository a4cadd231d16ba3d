// Each tool of the assistant, called once as its service calls it: what it answers, to the last field.
#include "core/wire/engine_tools.h"
#include "testing/heard_project.h"
#include "testing/print_text.h"

namespace {

struct ToolReplies : HeardProject {
  /// Two people who speak in tones. Ann's third and fourth words are quiet.
  OrvoEditorHandle talk() const {
    Transcript transcript{QStringLiteral("en"), 6000, {QStringLiteral("a"), QStringLiteral("b")}, {}};
    Samples samples(at(6));
    const char* const words[] = {"So", "um,", "hello", "hello", "there.", "You", "know", "it", "works."};
    for (int i = 0; i < 9; ++i) {
      const int start = 200 + 400 * i + (i > 4 ? 1400 : 0);
      transcript.words.append({QString::fromLatin1(words[i]), start, start + 300, i / 5, 1});
      const double loudness = i == 2 || i == 3 ? 0.03 : 0.3;
      for (size_t sample = at(start / 1000.0); sample < at((start + 300) / 1000.0); ++sample)
        samples[sample] = float(loudness * std::sin(double(sample / 2) * 0.05));
    }
    record(samples, {});
    write(QStringLiteral("transcript.json"), transcript.toFile());
    return import();
  }
  static QString wordsOf(const OrvoEditorHandle& project) {
    QString words;
    for (const ApiSpeakerGroup& group : resultOf(project.getSpeakerGroups()))
      for (const ApiWordEntry& word : group.words)
        words += QStringLiteral(" %1@%2").arg(word.text).arg(word.startMs);
    return words;
  }
};

TEST_F(ToolReplies, AreAsTheAssistantExpectsThem) {
  const OrvoEditorHandle project = talk();
  const auto call = [&](const std::string& tool, const Json& arguments) {
    const Json request = {{"tool_call_id", "1"}, {"tool_name", tool}, {"arguments", arguments}};
    return parseJson(resultOf(project.executeAssistantTool(QString::fromUtf8(toJsonText(request)))).toUtf8());
  };
  std::set<std::string> called;
  struct Case {
    const char* tool;
    const char* arguments;
    const char* result;  ///< with the number of groups in place of their ids
  };
  for (const Case& example : {
           Case{"resolve_targets", R"({"targets": [{"text": "hello", "occurrence": 2}, {"text": "bye"}]})",
                R"({"targets": [{"ok": true, "state_start": 7, "state_end": 7, "unit_span": [8, 8],
                  "start_ms": 1400, "end_ms": 1700, "speaker": "Speaker 1", "text": "hello"},
                  {"ok": false, "error": "\"bye\" is not in the transcript."}]})"},
           Case{"resolve_replace", R"({"target_text": "hello", "replace_all": true})",
                R"({"matches": [{"start_index": 5, "end_index": 5}, {"start_index": 7, "end_index": 7}],
                  "music_skipped": 0, "music_blocked": false})"},
           Case{"preview_shorten_pauses", R"({"longer_than_ms": 1000, "target_duration_ms": 500})",
                R"({"pause_count": 1, "removed_ms": 1000, "sounding_count": 0})"},
           Case{"find_text", R"({"text": "hello there"})",
                R"({"matches": [{"unit_span": [8, 10], "start_ms": 1400, "end_ms": 2100,
                  "speaker": "Speaker 1", "text": "hello there.",
                  "sentence": "So um, hello hello there."}], "total": 1})"},
           Case{"find_speaker", R"({"speaker": "Speaker 2"})",
                R"({"turns": [{"unit_span": [12, 18], "start_ms": 3600, "end_ms": 5100,
                  "speaker": "Speaker 2", "text": "You know it works."}], "total": 1, "duration_ms": 1500})"},
           Case{"read_transcript", R"({"target": {"start_ms": 0, "end_ms": 4400}})",
                R"({"text": "Speaker 1: So um, hello hello there.\nSpeaker 2: You know"})"},
           Case{"transcript_lines", R"({})",
                R"({"lines": [{"unit_span": [2, 10], "start_ms": 200, "end_ms": 2100,
                  "speaker": "Speaker 1", "text": "So um, hello hello there."}, {"unit_span": [12, 18],
                  "start_ms": 3600, "end_ms": 5100, "speaker": "Speaker 2",
                  "text": "You know it works."}]})"},
           Case{"get_transcript_stats", R"({})",
                R"({"duration_ms": 6000, "word_count": 9, "sentence_count": 2, "pause_count": 10,
                  "pause_ms": 3300, "speakers": [{"id": "a", "name": "Speaker 1", "word_count": 5,
                  "duration_ms": 1500}, {"id": "b", "name": "Speaker 2", "word_count": 4,
                  "duration_ms": 1200}]})"},
           Case{"inspect_range", R"({"target": {"text": "um"}})",
                R"({"unit_span": [4, 4], "start_ms": 600, "end_ms": 900, "speaker": "Speaker 1",
                  "text": "um,", "units": [{"unit_id": 4, "text": "um,", "start_ms": 600, "end_ms": 900,
                  "is_silence": false, "gain_db": 0.0, "has_music": false}]})"},
           Case{"measure_segments",
                R"({"targets": [{"text": "um"}, {"from": {"text": "you"}, "to": {"text": "it"}}]})",
                R"({"segments": [{"unit_span": [4, 4], "start_ms": 600, "end_ms": 900,
                  "speaker": "Speaker 1", "text": "um,", "duration_ms": 300}, {"unit_span": [12, 16],
                  "start_ms": 3600, "end_ms": 4700, "speaker": "Speaker 2", "text": "You know it",
                  "duration_ms": 1100}], "total": 2, "total_ms": 1400})"},
           Case{"measure_loudness", R"({})",
                R"({"integrated_lufs": -13.2, "true_peak_db": -9.4, "gain_db": -2.8})"},
           Case{"delete_phrases", R"({"phrases": ["um", "you know"], "filler_safe": true})",
                R"({"phrases": [{"phrase": "um", "found": 1, "staged": 1, "guard_kept": 0},
                  {"phrase": "you know", "found": 1, "staged": 0, "guard_kept": 1}],
                  "totals": {"found": 2, "staged": 1, "guard_kept": 1}, "status": "applied",
                  "staged": true, "group_ids": 1, "description": "Deleted 1 occurrence.",
                  "duration_change_ms": -400})"},
           Case{"delete_phrases", R"({"phrases": ["you know"], "filler_safe": true})",
                R"({"phrases": [{"phrase": "you know", "found": 1, "staged": 0, "guard_kept": 1}],
                  "totals": {"found": 1, "staged": 0, "guard_kept": 1}, "status": "nothing_to_do",
                  "reason": "There are no filler words to remove."})"},
           Case{"remove_adjacent_repeats", R"({})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Deleted 1 repeat.", "duration_change_ms": -400})"},
           Case{"delete_between", R"({"target": {"text": "hello there"}})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Deleted \"hello there.\".", "duration_change_ms": -700})"},
           Case{"delete_sentences", R"({"targets": [{"text": "um"}]})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Deleted 1 passage.", "duration_change_ms": -3400})"},
           Case{"delete_speaker", R"({"speaker": "Speaker 1"})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Deleted 1 turn of Speaker 1.", "duration_change_ms": -3600})"},
           Case{"keep_only", R"({"targets": [{"text": "hello there"}]})",
                R"({"status": "applied", "staged": true, "group_ids": 2,
                  "description": "Deleted everything else.", "duration_change_ms": -5300})"},
           Case{"move_between", R"({"target": {"text": "it works"}, "before": {"text": "you"}})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Moved \"it works.\".", "duration_change_ms": 0})"},
           Case{"shorten_pauses", R"({"longer_than_ms": 1000, "target_duration_ms": 500})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Shortened 1 pause.", "duration_change_ms": -1000})"},
           Case{"delete_silences", R"({"longer_than_ms": 1000})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Deleted 1 silence.", "duration_change_ms": -1500})"},
           Case{"trim_edge_silence", R"({"keep_ms": 50})",
                R"({"status": "applied", "staged": true, "group_ids": 2,
                  "description": "Trimmed the silence at the edges.", "duration_change_ms": -1000})"},
           Case{"insert_pause", R"({"after": {"text": "there"}, "duration_ms": 400})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Added a pause of 0.4 s.", "duration_change_ms": 400})"},
           Case{"resize_pause", R"({"before": {"text": "you"}, "duration_ms": 400})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Changed a pause to 0.4 s.", "duration_change_ms": -1100})"},
           Case{"correct_loudness", R"({})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Evened out the loudness of the words.", "duration_change_ms": 0})"},
           Case{"correct_loudness", R"({"target": {"text": "you know"}, "change_db": -3})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Made the words 3 dB quieter.", "duration_change_ms": 0})"},
           Case{"change_speed", R"({"target": {"text": "you know"}, "speed": 2})",
                R"({"status": "applied", "staged": true, "group_ids": 1,
                  "description": "Made the words 100 % faster.", "duration_change_ms": -350})"},
           Case{"repair_plosives", R"({"target": {"text": "you know"}})",
                R"({"status": "nothing_to_do", "reason": "No plosives are heard there."})"},
       }) {
    const std::string tool = example.tool;
    SCOPED_TRACE(tool);
    const QString before = wordsOf(project);
    const Json context = call("get_transcript_stats", Json::object())["execution_context"];
    Json reply = call(tool, Json::parse(example.arguments));
    const auto groups = resultOf(project.getPendingGroups());
    Json& result = reply["result"];
    EXPECT_EQ(groups.size(), qsizetype(result.value("group_ids", Json::array()).size()));
    if (result.contains("group_ids")) result["group_ids"] = groups.size();
    EXPECT_EQ(result, Json::parse(example.result));
    EXPECT_EQ(reply["execution_context"] == context, groups.isEmpty());
    for (const GroupInfo& group : groups) resultOf(project.rejectGroup(group.groupId));
    EXPECT_EQ(wordsOf(project), before);
    called.insert(tool);
  }
  EXPECT_EQ(called.size(), engineTools().size());
}

}  // namespace
