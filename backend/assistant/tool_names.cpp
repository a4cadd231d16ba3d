#include "backend/assistant/tool_names.h"

#include <QHash>

#include "core/wire/engine_tools.h"

QString displayNameOf(const QString& tool) {
  static const QHash<QString, QString> names = {
      {"accept_pending", "Applying the edits"},
      {"apply_velmor_auto", "Enhancing the voices"},
      {"ask_for_feedback", "Asking for feedback"},
      {"ask_user", "Asking"},
      {"change_speed", "Changing the speed"},
      {"correct_loudness", "Evening out the words"},
      {"create_composition", "Creating a composition"},
      {"delete_between", "Deleting"},
      {"delete_composition", "Deleting the composition"},
      {"delete_fillers", "Removing filler words"},
      {"delete_phrases", "Deleting phrases"},
      {"delete_profanity", "Removing offensive words"},
      {"delete_sentences", "Deleting sentences"},
      {"delete_silences", "Deleting silences"},
      {"delete_speaker", "Deleting a speaker's words"},
      {"detect_breaths", "Looking for breaths"},
      {"duplicate_composition", "Copying the composition"},
      {"find_speaker", "Looking for the speaker"},
      {"find_text", "Searching the transcript"},
      {"get_editor_state", "Looking at the editor"},
      {"get_transcript_stats", "Counting"},
      {"go_to_words", "Going to the words"},
      {"insert_pause", "Adding a pause"},
      {"inspect_range", "Looking at the selection"},
      {"keep_only", "Deleting all else"},
      {"list_compositions", "Looking at the compositions"},
      {"measure_loudness", "Measuring the loudness"},
      {"move_between", "Moving"},
      {"open_export", "Opening the export"},
      {"read_transcript", "Reading the transcript"},
      {"redo", "Redoing"},
      {"reject_pending", "Discarding the edits"},
      {"remove_adjacent_repeats", "Removing repeated words"},
      {"rename_composition", "Renaming the composition"},
      {"rename_speaker", "Renaming the speaker"},
      {"replace_text", "Replacing words"},
      {"replace_with_voice", "Replacing words"},
      {"resize_pause", "Changing the pause"},
      {"resolve_targets", "Searching the transcript"},
      {"separate_background_music", "Separating the music"},
      {"separate_background_noise", "Separating the noise"},
      {"set_auto_level", "Levelling the speakers"},
      {"set_background_music_level", "Setting the music's level"},
      {"set_background_noise_level", "Setting the noise's level"},
      {"set_breath_reduction", "Reducing breaths"},
      {"set_master_gain", "Setting the master gain"},
      {"set_playback", "Controlling the player"},
      {"set_playback_speed", "Setting the playback speed"},
      {"set_player_volume", "Setting the player's volume"},
      {"set_plosive_repair", "Switching plosive repair"},
      {"set_spatial", "Setting spatial audio"},
      {"set_speaker", "Changing the speaker"},
      {"set_speaker_gain", "Setting the speaker's level"},
      {"set_velmor", "Setting the effects"},
      {"set_word_levelling_amount", "Setting word levelling"},
      {"set_word_volume_correction", "Switching word volume correction"},
      {"shorten_pauses", "Shortening pauses"},
      {"switch_composition", "Switching the composition"},
      {"transcript_lines", "Reading the transcript"},
      {"treat_breaths", "Treating breaths"},
      {"trim_edge_silence", "Trimming the ends"},
      {"undo", "Undoing"}};
  return names.value(tool, tool);
}

bool isReadOnlyTool(const QString& tool) {
  if (const EngineTool* const known = engineTool(tool.toStdString())) return known->isRead;
  return tool == u"get_editor_state" || tool == u"list_compositions";
}

bool leavesRecording(const QString& tool) {
  static const QStringList tools = {"set_playback",     "go_to_words",    "open_export",
                                    "ask_for_feedback", "detect_breaths", "separate_background_music"};
  return isReadOnlyTool(tool) || tools.contains(tool);
}

bool isStep(const QString& tool) {
  return tool != u"rename_speaker" && !tool.endsWith(u"_composition") && !tool.startsWith(u"set_play");
}
