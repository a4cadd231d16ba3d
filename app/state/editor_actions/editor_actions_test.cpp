/*
 * Puts the registered actions to work on a recording of ten words, w0 to w9, and compares their
 * answers with what became of the text, the sound and the history. call() gives the assistant's
 * finished answer, start() a task that can overlap with further edits, and edit() runs the user's
 * own actions through EditorActionRunner. The calls within a test share a project, so each starts
 * from what the ones before it left, proposals included. Two tests walk the whole registry, so a
 * new action can break them without being named there.
 */
#include <QSet>

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/session/assistant_access.h"
#include "app/state/editing/testing/scripted_voice.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_actions/testing/recording_assistant.h"
#include "app/state/editor_actions/transcript_actions.h"
#include "app/testing/account_database.h"
#include "app/testing/exported_file.h"
#include "testing/wait_for.h"

namespace {

struct EditorActions : Assisted<TenWordRecording> {
  /// A target for words from one to another.
  Json words(const QString& first, const QString& last) const {
    const TranscriptSnapshot& transcript = state().transcript;
    // The span holds the ids of its first and last unit, not their positions. A target built at
    // the start of a test therefore still means the same words after edits have shifted them.
    return {{"unit_span", {transcript[at(first)].id(), transcript[at(last)].id()}}};
  }
  // Tests that expect the noise to be separated call this before their first tool, since the
  // engine has to know where the enhancement model lies.
  void findNoise() {
    resultOf(session.engine(me()).setEnhancementModelPath(*resultOf(editor.resolveEnhancementModelPath())));
  }
  /// Runs one of the user's own edits.
  Json edit(const char* name, std::any argument) {
    // The name has to be a registered one, as the result of the lookup is dereferenced at once.
    // The context has neither a tool call nor an assistant, which only the "editor." actions can
    // do without.
    return resultOf(EditorActionRunner::run(*EditorActionRegistry::registrationFor(name),
                                            {.editing = editing, .scope = me()}, std::move(argument)))
        .toWire();
  }
};

TEST_F(EditorActions, SayThatNothingIsReplacedWhenAnUndoTookItBack) {
  ScriptedVoice voice;
  // The voice keeps each request waiting until answer() is called. That is what lets the undo fall
  // between the first replacement and the second.
  voice.holds = true;
  resultOf(session.engine(me()).setTtsConfig(voice.server.url().toString(), "token", {}, true));
  // Turning w7 into another w2 gives the tool two matches, hence the matches_found of 2 below.
  resultOf(editing->corrections().replaceAtIndices(me(), {at("w7")}, "w2", false));
  resultOf(editing->pendingEdits().acceptPendingEdits(me()));
  auto replacing =
      start("replace_with_voice", {{"target_text", "w2"}, {"replacement_text", "so"}}, context());
  // Both requests are awaited but only the first is answered. Once the second has arrived, the
  // first replacement is in the text and the action is still busy with the other match.
  for (const bool isFirst : {true, false}) {
    ASSERT_TRUE(waitFor([&] { return voice.isAsked(); }));
    if (isFirst) voice.answer();
  }
  // A staged replacement shows the old word followed by the new one. The "so" stands behind the w2
  // that was w7, so the later match is replaced first and the earlier one is still untouched.
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w2 so w8 w9");
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  // The answer counts what is left in the project, not what was done on the way: one word had been
  // replaced, but the undo took it out, so it says 0 and nothing staged.
  EXPECT_TRUE(says(resultOf(std::move(replacing)).toWire(),
                   R"({"status":"cancelled","left_staged":false,"replaced":0,"matches_found":2})"));
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w2 w8 w9");
}

TEST_F(EditorActions, SeparateTheNoiseBeforeTheyMuteItInSomeWords) {
  findNoise();
  const Json answer = call("set_background_noise_range", {{"target", words("w3", "w4")}, {"gain_db", -60}});
  EXPECT_TRUE(says(answer, R"({"status":"applied","gain_db":-60.0})"));
  // Ten words fill 4.0 s, so each has 0.4 s: 0.3 s of speech and a pause of 0.1 s. Thus w3 starts
  // at 3 × 0.4 = 1.2, and w4 ends at 1.6 + 0.3 = 1.9. The comparison also proves that there is
  // exactly one section.
  QStringList levels;
  for (const ApiBackgroundNoiseSection& section : state().sound.background.backgroundNoiseSections)
    levels << QStringLiteral("%1-%2 %3").arg(section.start).arg(section.end).arg(section.gainDb);
  EXPECT_EQ(levels, QStringList("1.2-1.9 -60"));
  // One request is one step.
  const auto isTakenBack = [&] {
    // A single undo has to take back both the separation and the level. If they were two steps,
    // noise would still be separated or canUndo would still be true.
    resultOf(editing->undoRedo().undoLastEdit(me()));
    return !state().sound.background.hasBackgroundNoise && !state().history.canUndo();
  };
  EXPECT_TRUE(isTakenBack());
  EXPECT_TRUE(says(call("set_background_noise_level", {{"gain_db", -60}}), R"({"status":"applied"})"));
  EXPECT_TRUE(isTakenBack());
  // The level has to return to 0 along with the separation. With -60 left behind, a later change
  // of 3 dB would end at -57 instead of 3.
  EXPECT_EQ(state().sound.background.backgroundNoiseGlobalDb, 0) << "3 dB more would count from there";
}

TEST_F(EditorActions, LeaveTheEffectsAsTheyAreWhereTheyArentReady) {
  // Read once, ahead of both tools, so the second is also compared with the state from before the
  // first. Comparing the whole audio part catches a setting that was switched on before the tool
  // answered that it is blocked.
  const Json before = call("get_editor_state")["audio"];
  for (const char* tool : {"set_velmor", "apply_velmor_auto"}) {
    const Json arguments = tool == QLatin1String("set_velmor") ? Json{{"exciter", 0.4}} : Json::object();
    EXPECT_TRUE(says(call(tool, arguments), R"({"status":"blocked"})")) << tool;
    EXPECT_EQ(call("get_editor_state")["audio"], before) << tool;
  }
}

/// An intro, and a bed that lies 15 dB below it.
TEST_F(EditorActions, TurnAllMusicDownByAsMuchAndBringEachPieceBack) {
  const OrvoEditorHandle engine = session.engine(me());
  // The intro starts at 5.0 s with a gain of 0 dB, the bed at 7.0 s with -15 dB. Both lie behind
  // the speech, which is over by 4.0 s, so that the peaks measured below are those of the music.
  for (const auto& [start, gain] : {std::pair(5.0, 0.0), {7.0, -15.0}}) {
    const QString clip =
        resultOf(engine.importBackgroundMusicClip(writeSound("music.wav", 2), start, "music"));
    resultOf(engine.setBackgroundClipGainDb(clip, gain));
  }
  // The clips went straight to the engine, past the session. The tools work from the session's
  // state, so it is refreshed before they are asked about music.
  resultOf(session.refresh(me()));
  int exports = 0;
  const auto heard = [&] {
    // Each export gets a number of its own, heard-1.wav, heard-2.wav and so on, so a measurement
    // can't pick up the file of an earlier one.
    const QString path = folder.path("heard-%1.wav").arg(++exports);
    resultOf(engine.exportNormalized({}, true, {}, {}, -1, path, ".wav", 48000, 24, 0));
    const std::vector<float> samples = ExportedFile(path).samples();
    std::array<double, 2> loudest = {};
    for (const int piece : {0, 1}) {
      // The stretches begin at 5.2 s and 7.2 s, which is 0.2 s into each clip, and keep clear of
      // the clip's very start.
      const auto start = samples.begin() + ptrdiff_t((5.2 + 2 * piece) * ExportedFile::kRate);
      // The peak in decibels relative to full scale: a sample of 1.0 gives 0 dB, and 0.1 gives -20
      // dB.
      loudest[size_t(piece)] = 20 * std::log10(*std::max_element(start, start + ExportedFile::kRate));
    }
    return loudest;
  };
  const auto before = heard();
  EXPECT_NEAR(before[1] - before[0], -15, 0.1);
  // Taken before the first change, in the form in which the assistant is told of it. Handing it
  // back unchanged as "levels" has to restore each piece, so the answer of one tool must be valid
  // input for the other.
  const Json levels = call("get_editor_state")["separation"]["music_levels"];
  // The expected numbers are offsets from the first export, not from the call before. A change_db
  // counts from the current level, which is why the levels are restored before the next relative
  // change.
  const auto expectChange = [&](const Json& arguments, double intro, double bed) {
    EXPECT_TRUE(says(call("set_background_music_level", arguments), R"({"status":"applied"})")) << arguments;
    const auto now = heard();
    EXPECT_NEAR(now[0] - before[0], intro, 0.1) << arguments;
    EXPECT_NEAR(now[1] - before[1], bed, 0.1) << arguments;
  };
  expectChange({{"change_db", -6}}, -6, -6);
  expectChange({{"levels", levels}}, 0, 0);
  // The intro goes from 0 dB to the limit of 6 and not to 10. The bed has room, from -15 to -5,
  // and gets all 10, so the limit holds for each piece by itself.
  expectChange({{"change_db", 10}}, 6, 10);  // As loud as a fader goes.
  // An absolute level puts both pieces at -20 dB. For the intro that is 20 less than at first, for
  // the bed only 5, from -15 to -20. The distance between them is lost, and the saved levels are
  // needed to get it back.
  expectChange({{"gain_db", -20}}, -20, -5);
  expectChange({{"levels", levels}}, 0, 0);
}

/// Every tool that the assistant has, as its service calls it.
TEST_F(EditorActions, AnswerTheAssistantWithWhatTheyDid) {
  // These targets are built once and used all through the table, before and after words are moved,
  // deleted and restored. That works because they hold unit ids.
  const Json w12 = words("w1", "w2");
  const Json w3 = words("w3", "w3");
  const Json w9 = words("w9", "w9");
  struct Call {
    const char* tool;
    Json arguments;
    // Null, written as kOwnWords, accepts any answer that explains itself. Otherwise only the
    // fields named here are asked for: the rows of reject_pending name different ones.
    const char* answer;
    const char* text = nullptr;  ///< of the edit afterwards, where it is another one
  };
  // They need models, plug-ins or work of the engine that may not be there: then they say so.
  constexpr const char* kOwnWords = nullptr;
  const Call calls[] = {
      // Reading
      {"get_editor_state", {}, R"({"active_commit_id":0,"duration_seconds":4.0,"pending_group_count":0,
        "player":{"is_playing":false,"speed":1.0,"output_device":"Speakers"},
        "separation":{"has_background_noise":false},"undo_redo":{"can_undo":false,"can_redo":false}})"},
      {"list_compositions", {}, R"({"active_commit_id":0,"compositions":
        [{"commit_id":0,"name":"Original","duration_seconds":4.0,"is_raw":true}]})"},
      {"find_text", {{"text", "w1"}}, R"({"total":1})"},
      {"find_speaker", {{"speaker", "Speaker 2"}}, R"({"duration_ms":1900})"},
      {"read_transcript", {}, R"({"text":"Speaker 1: w0 w1 w2 w3 w4\nSpeaker 2: w5 w6 w7 w8 w9"})"},
      {"get_transcript_stats", {}, R"({"word_count":10})"},
      {"inspect_range", {{"target", w3}}, R"({"text":"w3"})"},
      {"measure_segments", {{"targets", {w3}}}, R"({"total_ms":300})"},
      {"measure_loudness", {}, R"({"integrated_lufs":-15.5,"gain_db":-0.5})"},
      {"preview_shorten_pauses",
       {{"longer_than_ms", 50}, {"target_duration_ms", 20}},
       R"({"pause_count":10,"removed_ms":800,"sounding_count":0})"},
      {"resolve_replace",
       {{"target_text", "w1"}, {"replace_all", true}},
       R"({"matches":[{"start_index":2,"end_index":2}]})"},
      {"transcript_lines", {}, R"({})"},
      {"resolve_targets", {{"targets", {w3}}}, R"({})"},

      // The player
      {"go_to_words",
       {{"target", w12}},
       R"({"success":true,"description":"Moved to \"w1 w2\"","text":"w1 w2"})"},
      {"set_playback", {{"action", "stop"}}, R"({"position_seconds":0.0,"status":"applied"})"},
      {"set_playback",
       {{"action", "pause"}},
       R"({"reason":"The player is already in the requested state."})"},
      {"set_playback_speed",
       {{"speed", 1.25}},
       R"({"speed":1.25,"description":"Playback speed set to 1.25x."})"},
      {"set_player_volume",
       {{"level_percent", 40}},
       R"({"volume_percent":40.0,"description":"Player volume set to 40.0%."})"},

      // Sound
      {"separate_background_music", {}, kOwnWords},
      {"separate_background_noise", {}, R"({"noise_regions_authored":1,"status":"applied"})"},
      {"set_background_noise_level",
       {{"gain_db", -6}},
       R"({"background_noise_gain_db":-6.0,"status":"applied"})"},
      {"set_background_noise_range",
       {{"target", w3}, {"gain_db", -12}},
       R"({"gain_db":-12.0,"status":"applied"})"},
      {"set_background_music_level",
       {{"gain_db", -6}},
       R"({"status":"blocked","reason":"There is no background music: separate it first, or import a music file."})"},
      {"set_spatial",
       {{"enabled", true}, {"spread", 1}},
       R"({"spatial_enabled":true,"speaker_angles":{"aaaa":-45,"bbbb":45},"status":"applied"})"},
      {"set_master_gain",
       {{"gain_db", 3}},
       R"({"master_gain_db":3.0,"description":"Master gain set to +3.0 dB"})"},
      {"set_speaker_gain",
       {{"speaker_name", "speaker 2"}, {"gain_db", -3}},
       R"({"speaker_id":"bbbb","gain_db":-3.0,"description":"Speaker gain set to -3.0 dB"})"},
      {"set_velmor", {{"exciter", 0.4}}, kOwnWords},
      {"apply_velmor_auto", {}, kOwnWords},
      {"set_auto_level", {{"enabled", true}}, R"({"auto_level_enabled":true,"status":"nothing_to_do"})"},
      {"set_plosive_repair", {{"enabled", true}}, R"({"plosive_repair_enabled":true,"status":"applied"})"},
      {"set_word_volume_correction",
       {{"enabled", true}},
       R"({"description":"Word volume correction turned on"})"},
      {"set_word_levelling_amount", {{"percent", 50}}, R"({"description":"Word levelling set to 50%"})"},
      {"detect_breaths", {}, R"({"success":true,"breaths_found":0})"},
      {"set_breath_reduction", {{"level", "light"}}, R"({"reduction":"light","status":"applied"})"},
      {"treat_breaths",
       {{"target", w3}, {"action", "reduce"}},
       R"({"reason":"There are no breaths to turn down in those words."})"},
      {"open_export",
       {{"target", w12}, {"preset", "custom"}},
       R"({"opened":"export","preset":"Custom","range":"those words only","text":"w1 w2","exported":false})"},

      // Proposals, decided on by turns
      {"change_speed",
       {{"target", w3}, {"speed", 2}},
       R"({"duration_change_ms":-150,"staged":true})",
       "w0 w1 w2 w3 w3 w4 w5 w6 w7 w8 w9"},
      {"reject_pending",
       {},
       R"({"scope":"all","groups_affected":1,"has_pending_edits":false})",
       "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9"},
      {"correct_loudness", {}, R"({"status":"nothing_to_do"})"},
      {"remove_adjacent_repeats", {}, R"({"status":"nothing_to_do"})"},
      {"repair_plosives", {{"target", w3}}, R"({"reason":"No plosives are heard there."})"},
      {"delete_between", {{"target", w12}}, R"({"staged":true,"description":"Deleted \"w1 w2\"."})"},
      {"reject_pending", {}, R"({"status":"applied"})"},
      {"delete_sentences", {{"targets", {w3}}}, R"({"duration_change_ms":-2000})"},
      {"reject_pending", {}, R"({"status":"applied"})"},
      {"delete_speaker", {{"speaker", "Speaker 2"}}, R"({"duration_change_ms":-2000})"},
      {"reject_pending", {}, R"({"status":"applied"})"},
      {"keep_only", {{"targets", {w12}}}, R"({"staged":true})"},
      {"reject_pending", {}, R"({"groups_affected":2})"},
      {"move_between",
       {{"target", w12}, {"after", w9}},
       R"({"staged":true})",
       "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9 w1 w2"},
      {"reject_pending", {}, R"({"status":"applied"})", "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9"},
      {"insert_pause", {{"after", w3}, {"duration_ms", 500}}, R"({"duration_change_ms":500})"},
      {"resize_pause", {{"after", w9}, {"duration_ms", 500}}, R"({"duration_change_ms":400})"},
      {"accept_pending", {}, R"({"groups_affected":2,"description":"Applied every pending edit"})"},
      {"shorten_pauses", {{"longer_than_ms", 400}, {"target_duration_ms", 200}}, R"({"staged":true})"},
      {"accept_pending", {}, R"({"status":"applied"})"},
      {"delete_silences", {{"longer_than_ms", 150}}, R"({"staged":true})"},
      {"accept_pending", {}, R"({"status":"applied"})"},
      {"trim_edge_silence", {{"keep_ms", 0}}, R"({"status":"nothing_to_do"})"},
      {"delete_phrases", {{"phrases", {"w4"}}}, R"({"totals":{"staged":1}})"},
      {"accept_pending", {}, R"({"status":"applied"})", "w0 w1 w2 w3 w5 w6 w7 w8 w9"},
      {"undo",
       {},
       R"({"can_redo":true,"description":"Undid the last edit"})",
       "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9"},
      {"redo",
       {},
       R"({"can_redo":false,"description":"Redid the last undone edit"})",
       "w0 w1 w2 w3 w5 w6 w7 w8 w9"},

      // Words
      {"replace_text",
       {{"target_text", "w5"}, {"replacement_text", "five"}},
       R"({"replaced":1,"staged":true,"description":"Replaced 1 occurrence(s) of 'w5' with 'five' (transcript only\u0029"})",
       "w0 w1 w2 w3 w5 five w6 w7 w8 w9"},
      {"accept_pending", {}, R"({"status":"applied"})", "w0 w1 w2 w3 five w6 w7 w8 w9"},
      {"replace_with_voice", {{"target_text", "w6"}, {"replacement_text", "six"}}, kOwnWords},
      {"replace_in_context", {{"target_text", "w6"}, {"replacement_text", "six"}}, kOwnWords},
      {"delete_fillers", {{"words", {"w6"}}}, R"({"removed_count":0,"protected_count":1})"},
      {"delete_profanity", {}, R"({"reason":
        "No profanity list is available for this recording yet, so there was nothing to search for."})"},
      {"rename_speaker",
       {{"old_speaker_name", "Speaker 1"}, {"new_speaker", "Ann"}},
       R"({"units_updated":1,"description":"Speaker 1 is now labelled Ann."})"},
      {"set_speaker",
       {{"speaker_name", "Ann"}, {"target", w9}},
       R"({"speaker_name":"Ann","text":"w9","description":"Changed the speaker of \"w9\" to Ann."})"},

      // Compositions
      {"create_composition", {{"name", " Short "}}, R"({"active_commit_id":2,"name":"Short"})"},
      {"list_compositions", {}, R"({"compositions":[
        {"commit_id":0,"name":"Original","duration_seconds":4.0,"is_raw":true},
        {"commit_id":1,"name":"Composition 1","duration_seconds":3.5,"is_raw":false},
        {"commit_id":2,"name":"Short","duration_seconds":3.5,"is_raw":false}]})"},
      {"rename_composition", {{"name", "Shorter"}}, R"({"commit_id":2,"composition_name":"Shorter"})"},
      {"duplicate_composition",
       {{"name", "Shorter"}},
       R"({"new_commit_id":3,"composition_name":"Shorter (2\u0029","switched_active_composition":true})"},
      {"delete_composition",
       {{"commit_id", 3}},
       R"({"deleted_commit_id":3,"switched_active_composition":true})"},
      {"switch_composition",
       {{"commit_id", "0"}},
       R"({"description":"Switched to \"Original\""})",
       "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9"},
  };

  // The row of separate_background_noise expects "applied", which needs the model.
  findNoise();
  // Collects the tools of the table for the comparison with the registry at the end, so a tool can
  // appear in several rows.
  QSet<QString> called;
  // Carried from row to row. A row without a text claims that the words stayed as the rows before
  // left them, which makes each reading tool a check that reading changes nothing.
  QString expectedText = text();
  for (const auto& [tool, arguments, answer, textAfter] : calls) {
    SCOPED_TRACE(tool);
    called << tool;
    const Json said = call(tool, arguments);
    if (answer) {
      EXPECT_TRUE(says(said, answer));
    } else {
      // Whether the model or plug-in is there depends on the machine, so success and refusal both
      // pass as long as the answer has something to tell the user.
      EXPECT_TRUE(said.contains("description") || said.contains("reason") || said.contains("message") ||
                  said.contains("breaths"))
          << said;
      // If the tool did work, it may have staged a proposal, which would show in the text.
      // Rejecting it makes the rows after it independent of what this machine can do. With nothing
      // staged, the answer of this call doesn't matter.
      call("reject_pending");
    }
    if (textAfter) expectedText = textAfter;
    EXPECT_EQ(text(), expectedText);
    // The runner's busy mark has to be gone once the answer is there, whichever way the action
    // ended.
    EXPECT_FALSE(state().busy.isBusy);
  }
  // Checks both directions: a tool with a parser must have a row in the table, and an action
  // without one must not be called as a tool. Adding a tool to a family therefore means adding a
  // row above.
  for (const EditorActionRegistration& action : EditorActionRegistry::registrations())
    EXPECT_EQ(called.contains(action.name), bool(action.parser)) << action.name;
  const auto& all = EditorActionRegistry::registrations();
  // Counts the user's own actions too, not just the tools. The four positions below are samples of
  // the order, with 69 as the last of the 70, so a row added or taken out shifts them and has to
  // be followed up here.
  EXPECT_EQ(all.size(), 70);
  // The service is told of them in this order.
  EXPECT_EQ(QStringList({all[9].name, all[19].name, all[44].name, all[69].name}),
            QStringList({"go_to_words", "open_export", "find_text", "trim_edge_silence"}));
}

TEST_F(EditorActions, AreTheUsersOwnEditsToo) {
  // Words stand at even positions with pauses between them, so 2, 4 and 6 are w1, w2 and w3. They
  // are given out of order, and the answer still names the range as 2..6. EXPECT_EQ compares the
  // whole answer, so an extra field fails as well. The edit is applied at once: nothing is staged
  // and there is no group.
  EXPECT_EQ(edit("editor.delete_range", DeleteRangeArgs{{6, 2, 4}}),
            Json::parse(R"({"status":"applied","success":true,"group_id":null,"group_ids":[],"unit_ids":[],
                            "staged":false,"description":"Deleted 3 unit(s) at 2..6"})"));
  EXPECT_EQ(text(), "w0 w4 w5 w6 w7 w8 w9");
  // Exactly the 0.3 s of the first word, so w0 goes and w4 is untouched.
  EXPECT_TRUE(says(edit("editor.cut_time_range", TimeRange{Seconds(0), Seconds(0.3)}),
                   R"({"description":"Cut 0.000–0.300 s"})"));
  EXPECT_EQ(text(), "w4 w5 w6 w7 w8 w9");
  // A range that starts beyond the end isn't an error: the answer is that there was nothing to do,
  // with the reason.
  EXPECT_TRUE(says(edit("editor.cut_time_range", TimeRange{Seconds(90), Seconds(91)}),
                   R"({"status":"nothing_to_do","reason":"The range is past the end of the recording"})"));
  // No duration is given, so the 500 ms are the default of the arguments. By now w5 stands at
  // position 4, as the earlier edits removed units before it.
  EXPECT_TRUE(says(edit("editor.insert_silence", SilenceEditArgs{at("w5")}),
                   R"({"description":"Inserted 500ms of silence after unit 4"})"));
  // The unit after w5 is the silence, at 4 + 1 = 5.
  EXPECT_TRUE(says(edit("editor.resize_silence", SilenceEditArgs{at("w5") + 1, Milliseconds(200)}),
                   R"({"description":"Resized silence 5 to 200ms"})"));
  // A position that the transcript doesn't have is refused with "blocked", unlike the argument of
  // the wrong type below, which counts as a failure.
  EXPECT_TRUE(says(edit("editor.delete_range", DeleteRangeArgs{{900}}), R"({"status":"blocked"})"));
  // std::any takes a value of any type, so the compiler can't notice that this action wants
  // DeleteRangeArgs. The mismatch shows when the action runs, and it has to end as an outcome and
  // not as an exception that reaches the caller.
  EXPECT_TRUE(says(edit("editor.delete_range", QString("w5")), R"({"status":"failed"})"))
      << "that was no argument for it";
}

TEST_F(EditorActions, ReplaceAllMatchesInOneStep) {
  resultOf(editing->text().assignSpeakerAtIndices(me(), {at("w0")}, "bbbb"));
  // Makes three matches that aren't next to each other. Each is accepted before the next one, so
  // nothing is pending when the steps are counted.
  for (const char* word : {"w2", "w4", "w6"}) {
    call("replace_text", {{"target_text", word}, {"replacement_text", "um"}});
    call("accept_pending");
  }
  ASSERT_EQ(text(), "w0 w1 um w3 um w5 um w7 w8 w9");
  const auto steps = state().history.undoList.size();

  // One match belongs to a proposal already.
  call("delete_between", {{"target", {{"text", "w5"}}}});
  // The staged deletion of w5 lies between the matches and must neither hide one of them nor be
  // lost.
  EXPECT_TRUE(says(call("replace_text", {{"target_text", "um"}, {"replacement_text", "and so"}}),
                   R"({"matches_found":3,"replaced":3,"status":"applied"})"));
  EXPECT_EQ(state().history.selectedGroupId, editing->pendingEdits().groupIds().front());
  // One step for the deletion and one for the three replacements together. A step for each match
  // would make it steps + 4.
  EXPECT_EQ(state().history.undoList.size(), steps + 2);
  // The old words stay in the text while their replacement is pending, but they aren't matched a
  // second time. Otherwise proposals would pile up on the same word.
  EXPECT_TRUE(says(call("replace_text", {{"target_text", "um"}, {"replacement_text", "er"}}),
                   R"({"status":"nothing_to_do"})"));
  // This one undo has to bring back all three matches and leave the deletion, which is a step of
  // its own, pending.
  call("undo");
  EXPECT_EQ(text(), "w0 w1 um w3 um w5 um w7 w8 w9");
  EXPECT_TRUE(state().history.hasPendingEdits) << "the deletion before";
}

TEST_F(EditorActions, TakeOutTheWordsThatTheAnalysisFound) {
  AccountDatabase account;
  // The list holds a number among the words and one word in capitals. The 7 has to be passed over,
  // and "W4" has to find w4. The empty list of fillers means that the analysis found none, which
  // the tool answers differently from having no list at all.
  account.run("INSERT INTO recordings(id, owner_id, ai_metadata) VALUES ('r', 'ann', ?)",
              {QString(R"({"swear_words": ["w3", 7, "W4"], "filler_words": []})")});
  editing->setSyncDependencies({.userId = "ann", .database = account.database()});
  EXPECT_TRUE(says(call("delete_fillers"), R"({"reason":"No filler words found in this recording."})"));
  // The call names w1, but the recording's own list decides: w3 and w4 are the two removed, and w1
  // is still in the text afterwards.
  EXPECT_TRUE(says(call("delete_profanity", {{"words", {"w1"}}}), R"({"removed_count":2,"staged":true})"));
  call("accept_pending");
  EXPECT_EQ(text(), "w0 w1 w2 w5 w6 w7 w8 w9");
  // The database is a local of this test and is gone before the fixture is, so the editing must
  // let go of it first.
  editing->setSyncDependencies({});
}

/// Speakers whose names begin alike can all be chosen.
TEST_F(EditorActions, FindSpeakersByTheirWholeNameFirst) {
  assistant->contacts = {{"aaaa", "Ann"}, {"bbbb", "Annika Berg"}};
  const auto gainOf = [&](const char* name) {
    const Json answer = call("set_speaker_gain", {{"speaker_name", name}, {"gain_db", -1}});
    // An answer that worked has a speaker_id. One that didn't gives its explanation under one of
    // the other two keys, so a single helper can check the choice as well as the wording.
    for (const char* key : {"speaker_id", "reason", "error"})
      if (answer.contains(key) && answer[key].is_string()) return answer[key].get<std::string>();
    return std::string();
  };
  // "ann" also begins "Annika Berg", but a whole name wins over the beginning of another, whatever
  // its capitals. Without that rule Ann could not be chosen by name.
  EXPECT_EQ(gainOf("ann"), "aaaa");
  EXPECT_EQ(gainOf("Annika"), "bbbb");
  // It works the other way round too: a name that says more than the contact does still finds Ann.
  EXPECT_EQ(gainOf("Ann Lee"), "aaaa");
  EXPECT_EQ(gainOf("bbbb"), "bbbb");
  // Neither name is "an" and both begin with it, so the tool lists them and doesn't pick one.
  EXPECT_EQ(gainOf("an"), R"(Multiple speakers match "an": Ann, Annika Berg.)");
  // Once the speakers have contacts, the numbered label is no longer a name for them, and the
  // answer says which names are.
  EXPECT_EQ(gainOf("Speaker 1"), R"(No speaker matches "Speaker 1". Available: Ann, Annika Berg.)");
  EXPECT_EQ(gainOf("  "), "Provide either speaker_id (embedding id) or speaker_name (display name).");
  // With two equal names a list of names alone would not help to choose, so the ids are added, and
  // an id is accepted in place of a name.
  assistant->contacts["bbbb"] = "Ann";
  EXPECT_EQ(gainOf("ann"), R"(Multiple speakers match "ann": Ann (aaaa), Ann (bbbb).)");
  assistant->contacts["bbbb"] = "Annika Berg";

  EXPECT_TRUE(says(call("rename_speaker", {{"old_speaker_name", " "}, {"new_speaker", "Bob"}}),
                   R"({"status":"nothing_to_do"})"));
  // "nobody" isn't taken as a name: it removes the contact from the speaker, as the map below
  // shows, with only bbbb left in it.
  EXPECT_TRUE(says(call("rename_speaker", {{"old_speaker_name", "Ann"}, {"new_speaker", "nobody"}}),
                   R"({"units_updated":1})"));
  EXPECT_EQ(assistant->contacts, (QMap<QString, QString>{{"bbbb", "Annika Berg"}}));
  // The second half of the words, w5 to w9, is Annika Berg's from the start, so there is nothing
  // to change, and the tool says so.
  EXPECT_TRUE(says(call("set_speaker", {{"speaker_name", "Annika"}, {"target", words("w7", "w9")}}),
                   R"({"reason":"\"w7 w8 w9\" is already Annika Berg's."})"));
}

/// A tool call waits for the edits that were asked for before it, and is about the same words all the same.
TEST_F(EditorActions, WaitForTheirTurn) {
  const Json target = {{"speaker_name", "Speaker 1"}, {"target", words("w8", "w8")}};
  // None of the four is awaited before the next is asked for, so they wait in the queue in this
  // order. Awaiting one earlier would take away the overlap that this test is about.
  auto deletion = editing->text().deleteAtIndices(me(), {at("w1")});
  auto assigned = start("set_speaker", target, context());
  auto switched = editing->compositions().createCommit(me(), "Another");
  // The context is made before the switch has run, so it belongs to the composition that was open
  // then.
  auto late = start("set_speaker", target, context());
  resultOf(std::move(deletion));
  EXPECT_TRUE(says(resultOf(std::move(assigned)).toWire(), R"({"text":"w8","status":"applied"})"));
  // The deletion of w1 has moved the words by the time this call has its turn. That w8 changed and
  // w7 did not shows that the target was followed by its units.
  EXPECT_EQ(state().transcript[at("w8")].speakerId(), "aaaa");
  EXPECT_EQ(state().transcript[at("w7")].speakerId(), "bbbb");
  resultOf(std::move(switched));
  // Word ids could still be found in the new composition, so the call is ended by its scope and
  // not by a failed search.
  EXPECT_TRUE(says(resultOf(std::move(late)).toWire(), R"({"status":"cancelled"})"))
      << "it was for another composition";
}

/// The engine refuses a durable command of the assistant when somebody else has changed the project.
TEST_F(EditorActions, OfADurableCommandGoByWhatTheAssistantHasSeen) {
  ActionContext command = context();
  // Stands for the assistant looking at the project: the command gets a fresh context that matches
  // the project as it is at this moment.
  const auto seeProject = [&] {
    command.scope.assistant = std::make_shared<AssistantExecutionContext>(
        resultOf(editing->assistant().assistantCommand({{"action", "context"}})));
  };
  const auto run = [&](const char* tool, const Json& arguments) {
    return resultOf(start(tool, arguments, command)).toWire();
  };
  const std::pair<const char*, Json> calls[] = {
      {"delete_between", {{"target", words("w1", "w2")}}},
      {"replace_text", {{"target_text", "w4"}, {"replacement_text", "four"}}},
      {"set_speaker", {{"speaker_name", "Speaker 1"}, {"target", words("w8", "w8")}}},
      {"undo", {}}};
  // Each command has just seen the project, so each goes through. They change it themselves, and
  // so it is looked at again before every one.
  for (const auto& [tool, arguments] : calls) {
    seeProject();
    EXPECT_TRUE(says(run(tool, arguments), R"({"status":"applied"})")) << tool;
  }
  seeProject();
  // Somebody else's edit: it goes through the fixture's own context, so the command's view is now
  // one edit behind. From here on seeProject() must not be called, or the refusals below would not
  // come.
  call("set_speaker", {{"speaker_name", "Speaker 1"}, {"target", words("w9", "w9")}});
  const quint64 version = resultOf(session.engine(me()).getStateVersion());
  // Even the undo has to be refused, as it would take back the edit that the assistant doesn't
  // know of. The text is searched for anywhere in the answer, since the tools don't all report it
  // in the same field.
  for (const auto& [tool, arguments] : calls)
    EXPECT_TRUE(
        QString::fromStdString(run(tool, arguments).dump()).contains("stale_revision", Qt::CaseInsensitive))
        << tool;
  // The refusals have to come before any change: four refused commands leave the version where the
  // other edit put it.
  EXPECT_EQ(resultOf(session.engine(me()).getStateVersion()), version);
}

TEST_F(EditorActions, SayWhenNoRecordingIsOpen) {
  // A second editing in which no recording has been opened, with a scope of its own. The targets
  // below still come from the fixture's recording, so they are well formed and can't be the cause
  // of a refusal.
  const auto other = newEditing();
  const auto answer = [&](const char* tool, const Json& arguments = Json::object()) {
    return resultOf(start(tool, arguments, {other, other->scope(), "call", assistant})).toWire();
  };
  // Reading the state is answered and not refused, so that the assistant can find out that nothing
  // is open. The duration is null and not 0, which would be a recording without content.
  EXPECT_TRUE(says(answer("get_editor_state"), R"({"pending_group_count":0,"compositions":[],
    "player":{"output_device":"Speakers"},"separation":{"render_state":"unknown"}})"));
  EXPECT_TRUE(answer("get_editor_state")["duration_seconds"].is_null());
  // These go through a parser, a search for words or a search for a speaker first, and all must
  // end with the same reason, the one of ActionContext::engine(). "No match" would mislead the
  // assistant.
  const std::pair<const char*, Json> calls[] = {
      {"find_text", {{"text", "w1"}}},
      {"delete_between", {{"target", words("w1", "w1")}}},
      {"delete_fillers", {{"words", {"w1"}}}},
      {"replace_text", {{"target_text", "w1"}, {"replacement_text", "one"}}},
      {"go_to_words", {{"target", words("w1", "w1")}}},
      {"set_speaker", {{"speaker_name", "Ann"}, {"target", words("w1", "w1")}}},
      {"set_speaker_gain", {{"speaker_name", "Ann"}, {"gain_db", 1}}},
      {"treat_breaths", {{"action", "keep"}, {"target", words("w1", "w1")}}}};
  for (const auto& [tool, arguments] : calls)
    EXPECT_TRUE(says(answer(tool, arguments), R"({"status":"blocked","reason":"The editor is not ready."})"))
        << tool;
  // Here only the refusal counts, and the reason is left to each tool.
  for (const char* tool : {"separate_background_music", "undo", "detect_breaths", "duplicate_composition"})
    EXPECT_TRUE(says(answer(tool), R"({"status":"blocked"})")) << tool;
  resultOf(other->close());
}

/// What comes from the network may be anything: the answer is an outcome, and one that refuses has changed
/// nothing.
TEST_F(EditorActions, TakeNoHarmFromArgumentsOfAnyKind) {
  // Values at the edges of what JSON can carry: numbers too large for an integer, the largest
  // unsigned 64-bit one, text that looks like a number, placeholders of QString::arg, and spans
  // that are reversed, negative or of the wrong type.
  const Json oddities = Json::parse(R"([null, true, -1, 0, 1e300, -1e300, 18446744073709551615, 0.5, "", "  ",
    "w1", "99999999999999999999", "%1 %2", [], [[]], [1, 2], {}, {"unit_span": [9, 2]}, {"unit_span": [-1, 1e9]},
    {"unit_span": [1, 18446744073709551615]}, {"text": "w1", "occurrence": 0}, {"unit_span": {}}])");
  // Names of arguments that the tools read. A tool gets many that aren't its own, which it has to
  // ignore. A new kind of argument is tried out only once it is in this list.
  const QStringList keys =
      QString(
          "target targets gain_db change_db levels enabled level action commit_id group_id name words "
          "speaker_name speaker_id "
          "target_text occurrence "
          "within percent spread sublift reduction_db sample_rate_hz preset selection phrases speaker "
          "duration_ms longer_than_ms new_speaker speed replacement_text after")
          .split(' ');
  // A fixed seed makes each run try the same calls, so a failure can be repeated.
  quint32 random = 1;
  // A linear congruential generator that wraps at 32 bits. Its low bits repeat quickly, so the
  // upper 16 are used. The first draw is 1015568748 / 65536 = 15496, and 15496 % 3 = 1, so the
  // first key is set. `below` must not be 0.
  const auto next = [&](size_t below) { return (random = random * 1664525 + 1013904223) / 65536 % below; };
  for (const EditorActionRegistration& action : EditorActionRegistry::registrations()) {
    // Tools such as switch_composition would change which composition is open, and the clean-up at
    // the end of a round takes back no more than pending edits. Note that list_compositions has
    // another ending and is tried.
    if (!action.parser || QString(action.name).endsWith("_composition")) continue;
    for (int round = 0; round < 12; ++round) {
      // The first round passes an array where an object is expected. The other eleven give each
      // key an odd value in about two of three cases.
      Json arguments = round == 0 ? Json::array({1}) : Json::object();
      if (round > 0)
        for (const QString& key : keys)
          if (next(3) > 0) arguments[key.toStdString()] = oddities[next(oddities.size())];
      SCOPED_TRACE(action.name + arguments.dump());
      const quint64 version = resultOf(session.engine(me()).getStateVersion());
      const Json answer = call(action.name, arguments);
      ASSERT_TRUE(answer.is_object());
      // Answers of tools that only read may have no status, so "read" stands in for it and the
      // check below passes them by.
      const std::string status = answer.value("status", "read");
      // A refusal, or a hint to call again in another way, promises that nothing has happened, so
      // the version must be the same. Other answers may have changed the project.
      if (status == "blocked" || answer.contains("retry_hint"))
        ASSERT_EQ(resultOf(session.engine(me()).getStateVersion()), version) << answer;
      // Proposals that got through are dropped, so that a later accept_pending can't make them
      // part of the text.
      if (state().history.hasPendingEdits) resultOf(editing->pendingEdits().rejectPendingEdits(me()));
    }
  }
  // Levels or speakers may differ by now, but the words must all be there in their old order.
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
  EXPECT_FALSE(state().busy.isBusy);
}

}  // namespace
