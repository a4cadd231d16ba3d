#include "backend/assistant/tool_names.h"

#include <algorithm>

namespace {

/// What it leaves behind: nothing, something to see or hear, a setting that no undo takes back, or a step
enum Effect { Reads, Shows, Sets, Edits };

constexpr struct Tool {
  std::string_view name;
  const char* doing = "";
  Effect effect = Edits;
  Thing about = Thing::Other;
} kTools[] = {
    {"accept_pending", "Applying the edits"},
    {"apply_velmor_auto", "Enhancing the voices"},
    {"ask_for_feedback", "Asking for feedback", Shows},
    {"ask_user", "Asking", Shows},
    {"change_speed", "Changing the speed", Edits, Thing::Speed},
    {"correct_loudness", "Adjusting how loud the words are", Edits, Thing::Levels},
    {"create_composition", "Creating a composition", Sets, Thing::Names},
    {"delete_between", "Deleting", Edits, Thing::Cuts},
    {"delete_composition", "Deleting the composition", Sets},
    {"delete_fillers", "Removing filler words", Edits, Thing::Fillers},
    {"delete_phrases", "Deleting phrases", Edits, Thing::Fillers},
    {"delete_profanity", "Removing offensive words", Edits, Thing::Cuts},
    {"delete_sentences", "Deleting sentences", Edits, Thing::Cuts},
    {"delete_silences", "Deleting silences", Edits, Thing::Pauses},
    {"delete_speaker", "Deleting a speaker's words", Edits, Thing::Cuts},
    {"detect_breaths", "Looking for breaths", Shows, Thing::Breaths},
    {"duplicate_composition", "Copying the composition", Sets, Thing::Names},
    {"find_speaker", "Looking for the speaker", Reads},
    {"find_text", "Searching the transcript", Reads},
    {"get_editor_state", "Looking at the editor", Reads},
    {"get_transcript_stats", "Counting", Reads},
    {"go_to_words", "Going to the words", Shows},
    {"insert_pause", "Adding a pause", Edits, Thing::Pauses},
    {"inspect_range", "Looking at the selection", Reads},
    {"keep_only", "Deleting all else", Edits, Thing::Cuts},
    {"list_compositions", "Looking at the compositions", Reads},
    {"measure_loudness", "Measuring the loudness", Reads},
    {"move_between", "Moving", Edits, Thing::Moves},
    {"open_export", "Opening the export", Shows},
    {"read_transcript", "Reading the transcript", Reads},
    {"redo", "Redoing"},
    {"reject_pending", "Discarding the edits"},
    {"remove_adjacent_repeats", "Removing repeated words", Edits, Thing::Cuts},
    {"rename_composition", "Renaming the composition", Sets, Thing::Names},
    {"rename_speaker", "Renaming the speaker", Sets, Thing::Names},
    {"replace_text", "Replacing words", Edits, Thing::Texts},
    {"replace_with_voice", "Replacing words", Edits, Thing::Texts},
    {"resize_pause", "Changing the pause", Edits, Thing::Pauses},
    {"resolve_targets", "Searching the transcript", Reads},
    {"separate_background_music", "Separating the music", Shows, Thing::Music},
    {"separate_background_noise", "Separating the noise", Edits, Thing::Noise},
    {"set_auto_level", "Levelling the speakers", Edits, Thing::Levels},
    {"set_background_music_level", "Setting the music's level", Edits, Thing::Music},
    {"set_background_noise_level", "Setting the noise's level", Edits, Thing::Noise},
    {"set_breath_reduction", "Reducing breaths", Edits, Thing::Breaths},
    {"set_master_gain", "Setting the master gain", Edits, Thing::Levels},
    {"set_playback", "Controlling the player", Shows},
    {"set_playback_speed", "Setting the playback speed", Sets, Thing::Speed},
    {"set_player_volume", "Setting the player's volume", Sets, Thing::Levels},
    {"set_plosive_repair", "Switching plosive repair"},
    {"set_spatial", "Setting spatial audio"},
    {"set_speaker", "Changing the speaker", Edits, Thing::Names},
    {"set_speaker_gain", "Setting the speaker's level", Edits, Thing::Levels},
    {"set_velmor", "Setting the effects"},
    {"set_word_levelling_amount", "Setting word levelling"},
    {"set_word_volume_correction", "Switching word volume correction"},
    {"shorten_pauses", "Shortening pauses", Edits, Thing::Pauses},
    {"switch_composition", "Switching the composition", Sets},
    {"transcript_lines", "Reading the transcript", Reads},
    {"treat_breaths", "Treating breaths", Edits, Thing::Breaths},
    {"trim_edge_silence", "Trimming the ends", Edits, Thing::Pauses},
    {"undo", "Undoing"},
};

const Tool& toolCalled(QAnyStringView name) {
  static constexpr Tool kOther;
  const auto* const tool = std::ranges::find_if(kTools, [=](const Tool& one) { return one.name == name; });
  return tool == std::end(kTools) ? kOther : *tool;
}

}  // namespace

QString displayNameOf(QAnyStringView tool) {
  const QString doing = QString::fromLatin1(toolCalled(tool).doing);
  return doing.isEmpty() ? tool.toString() : doing;
}
bool isReadOnlyTool(QAnyStringView tool) { return toolCalled(tool).effect == Reads; }
bool leavesRecording(QAnyStringView tool) { return toolCalled(tool).effect <= Shows; }
bool isStep(QAnyStringView tool) { return toolCalled(tool).effect == Edits; }
Thing thingOf(QAnyStringView tool) { return toolCalled(tool).about; }
