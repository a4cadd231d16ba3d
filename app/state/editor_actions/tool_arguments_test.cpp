/*
 * Checks the messages that callers get for unusable arguments, across many tools at once. Each row
 * of a table names a tool, its arguments as JSON text and the expected error. The arguments go
 * through the parser registered for that tool and no further, so no tool runs and no recording is
 * needed. A new rule for an argument is covered by adding a row.
 */
#include "app/state/editor_actions/tool_arguments.h"

#include "app/state/editor_actions/testing/recording_assistant.h"

namespace {

/// What is wrong with the arguments of a call; empty when they are good.
std::string errorOf(const char* tool, const char* arguments, const AssistantToolDeps& assistant) {
  // The tool must be registered, as the result of the lookup is used without a test.
  const auto parsed = EditorActionRegistry::registrationFor(tool)->parser(Json::parse(arguments), assistant);
  // A parser that is content leaves error unset, which becomes the empty text that kGood stands
  // for.
  return parsed.error.value_or(QString()).toStdString();
}

// Many rows come in pairs around a limit: a master gain of 24 passes and 24.1 doesn't, a speaker
// gain of 6 passes and 7 doesn't. Others pin down that null counts as absent, as in {"commit_id":
// null}, which is good for rename_composition while 4 is refused.
TEST(ToolArguments, SayWhatIsWrongWithThem) {
  constexpr const char* kGood = "";
  // Shared by the two set_speaker rows whose span is malformed: one has a fractional kind of
  // number, the other a single entry.
  constexpr const char* kTarget = R"(target must be {"unit_span": [first, last]}.)";
  const struct {
    const char* tool;
    // Kept as text so that the kind of a number survives: 4.0 is parsed as floating point and not
    // as an integer. Tools differ here, as accept_pending takes 7.0 but switch_composition refuses
    // 12.0.
    const char* arguments;
    // Compared as a whole, so rewording a message in a parser means changing its row too.
    const char* error;
  } calls[] = {
      {"set_speaker", R"({"speaker_name": 5, "target": 1})", "speaker_name must be a string."},
      {"set_speaker", R"({"speaker_name": "  ", "target": {"unit_span": [1, 2]}})",
       "speaker_name is required"},
      {"set_speaker", R"({"speaker_name": "Ann", "target": {"unit_span": [3, 4.0]}})", kTarget},
      {"set_speaker", R"({"speaker_name": "Ann", "target": {"unit_span": [3]}})", kTarget},
      {"rename_speaker", R"({"old_speaker_name": "", "new_speaker": "Bob"})",
       "old_speaker_name and new_speaker are required"},
      {"replace_text", R"({"target_text": "", "target_snippet": "x", "replacement_text": "y"})",
       "target_text and replacement_text are required"},
      {"replace_text", R"({"target_snippet": "x", "replacement_text": ""})", kGood},
      {"replace_text", R"({"target_text": "x", "replacement_text": "y", "occurrence": 1.5})",
       "occurrence must be a non-zero whole number."},
      {"replace_in_context", R"({"target_text": "x", "replacement_text": "y", "replace_all": "yes"})",
       "replace_all must be true or false."},
      {"replace_text", R"({"target_text": "x", "replacement_text": "y", "within": []})",
       R"(within must be {"unit_span": [first, last]}.)"},
      {"delete_fillers", R"({"words": []})", kGood},
      {"delete_fillers", R"({"words": ["um", " "]})", "words must be a list of non-empty strings."},
      {"rename_composition", R"({"commit_id": null})", kGood},
      {"rename_composition", R"({"commit_id": 4})",
       "rename_composition acts on the open composition and takes no commit_id."},
      {"switch_composition", R"({"commit_id": "12"})", kGood},
      {"switch_composition", R"({"commit_id": 12.0})", "commit_id must be an integer."},
      {"accept_pending", R"({"group_id": 7.0})", kGood},
      {"accept_pending", R"({"group_id": " 42 "})", kGood},
      {"accept_pending", R"({"group_id": 7.5})", "group_id must be an integer, or a string holding one."},
      {"accept_pending", R"({"group_id": -7})", "group_id must be an integer, or a string holding one."},
      {"treat_breaths", R"({"target": {"unit_span": [1, 2]}, "action": "Reduce"})",
       "action must be one of reduce, remove, restore, reduce_volume, increase_volume, reduce_length, "
       "increase_length, keep, unkeep, reset."},
      {"set_breath_reduction", R"({"level": "light", "reduction_db": 10})",
       "reduction_db and sensitivity_percent go with level custom."},
      {"set_breath_reduction", R"({"level": "custom", "reduction_db": 31})", "reduction_db must be 0 to 30."},
      {"set_breath_reduction", R"({"level": "mixed"})",
       "level must be off, light, medium, strong or custom."},
      {"set_velmor", R"({"reset": true})", kGood},
      {"set_velmor", R"({"reset": true, "exciter": 0.5})",
       "Pass reset alone to restore the Velmor defaults."},
      {"set_velmor", R"({"sublift": 1.2})", "sublift must be a finite number from 0 to 1."},
      {"set_speaker_gain", R"({"speaker_id": " ", "speaker_name": "Ann", "gain_db": 6})", kGood},
      {"set_speaker_gain", R"({"speaker_name": "Ann", "gain_db": 7})", "gain_db must be between -60 and 6."},
      {"set_master_gain", R"({"gain_db": 24})", kGood},
      {"set_master_gain", R"({"gain_db": 24.1})", "gain_db must be between -60 and 24."},
      {"set_master_gain", R"({"gain_db": "3"})", "gain_db must be a number (in dB)."},
      {"set_playback_speed", R"({"speed": 2.01})", "speed must be between 0.5 and 2."},
      {"set_background_noise_range", R"({"target": {"unit_span": [1, 2]}, "gain_db": null})", kGood},
      {"open_export", R"({"sample_rate_hz": "44100"})", "sample_rate_hz must be a number."},
      {"open_export", R"({"selection": true, "target": {"unit_span": [1, 2]}})",
       "Send target or selection, not both."},
      {"open_export", R"({"selection": true})", "Nothing is selected, so there is no selection to export."},
      {"open_export", R"({"preset": "Nope"})", "No export preset called \"Nope\"."},
  };
  // Left as it is made, with no selection, which the row {"selection": true} for open_export
  // relies on. One serves the whole table because parsers get it as const.
  const FakeAssistant assistant;
  // A mismatch doesn't end the loop, so one run shows the failing rows together, with the tool and
  // arguments printed to tell them apart.
  for (const auto& [tool, arguments, error] : calls)
    EXPECT_EQ(errorOf(tool, arguments, assistant), error) << tool << " " << arguments;
}

}  // namespace
