/*
 * Describes each tool in one row of a table, and answers from it how a tool is spoken of, what it
 * leaves behind and what it is about. The questions look their row up through toolCalled(). A name
 * that isn't in the table gets a row of defaults: no wording, an edit, about Other. So an unknown
 * tool counts as a change that an undo takes back. The wordings go out with their slots and
 * brackets unfilled.
 */
#include "backend/assistant/tool_names.h"

#include <algorithm>

namespace {

/// What it leaves behind: nothing, something to see or hear, a setting that no undo takes back, or a step
enum Effect { Reads, Shows, Sets, Edits };
using enum Thing;

// A row that stops after its wording is an edit about Other, as "undo" is; a tool that changes
// nothing has to say so. In a deed, | parts the wordings, braces hold a slot, and brackets hold a
// part that can fall away. displayNameOf() shows the last wording up to its bracket, so no slot
// may stand before that, and its first word has to take a plain "ing": "Cut" would come out as
// "Cuting".
constexpr struct Tool {
  std::string_view name;
  const char* deed = "";
  Effect effect = Edits;
  Thing about = Other;
} kTools[] = {
    {"accept_pending", "Apply the edit about {about}|Apply the {edits}|Apply the edits"},
    {"apply_velmor_auto", "Enhance the voices automatically"},
    {"ask_for_feedback", "Give feedback", Shows},
    {"ask_user", "Ask", Shows},
    {"change_speed", "Make {part} {pace}|Change the speed", Edits, Speed},
    {"correct_loudness", "Even out {part}|Adjust how loud words are", Edits, Levels},
    {"create_composition", "Create a new version[ called {name}]", Sets, Names},
    {"delete_between", "Delete {part}|Delete words", Edits, Cuts},
    {"delete_composition", "Delete {version}|Delete a version", Sets},
    {"delete_fillers", "Remove filler words[: {words}]", Edits, Fillers},
    {"delete_phrases", "Delete {phrases}[ of {who}]|Delete phrases", Edits, Fillers},
    {"delete_profanity", "Remove swear words", Edits, Cuts},
    {"delete_sentences", "Delete {part}|Delete sentences", Edits, Cuts},
    {"delete_silences", "Remove all pauses[ over {longer_than_ms}]", Edits, Pauses},
    {"delete_speaker", "Delete all words of {who}|Delete a speaker's words", Edits, Cuts},
    {"detect_breaths", "Look for breaths", Shows, Breaths},
    {"duplicate_composition", "Copy {version} as {name}|Copy this version[ as {name}]", Sets, Names},
    {"find_speaker", "Look for {who}|Look for a speaker", Reads},
    {"find_text", "Look for {text}|Search the transcript", Reads},
    {"get_editor_state", "Look at the levels", Reads},
    {"get_transcript_stats", "Count the minutes, words and pauses", Reads},
    {"go_to_words", "{play} {part}|Go to the words", Shows},
    {"insert_pause", "Add a pause[ of {duration_ms} {side}]", Edits, Pauses},
    {"inspect_range", "Look at the selection", Reads},
    {"keep_only", "Keep only {part}|Delete all else", Edits, Cuts},
    {"list_compositions", "Look at the versions", Reads},
    {"measure_loudness", "Measure the loudness", Reads},
    {"measure_segments", "Measure {part}|Measure the length", Reads},
    {"move_between", "Move {part} {there}|Move words", Edits, Moves},
    {"open_export", "Open the export", Shows},
    {"read_transcript", "Read the transcript", Reads},
    {"redo", "Redo"},
    {"reject_pending", "Bring back {about}|Discard the {edits}|Discard the edits"},
    {"remove_adjacent_repeats", "Smooth out speech mistakes", Edits, Cuts},
    {"rename_composition", "Rename {version} to {name}|Rename this version[ to {name}]", Sets, Names},
    {"rename_speaker", "Rename {who}[ to {new_speaker}]|Rename a speaker", Sets, Names},
    {"replace_text", "Replace {target_text}[ with {replacement_text}]|Replace words", Edits, Texts},
    {"replace_with_voice",
     "Replace {target_text}[ with {replacement_text}] in the speaker's voice|Replace words", Edits, Texts},
    {"resize_pause", "Make the pause {side} {duration_ms} long|Remove the pause {side}|Change a pause", Edits,
     Pauses},
    {"resolve_targets", "Search the transcript", Reads},
    {"separate_background_music", "Separate the music", Shows, Music},
    {"separate_background_noise", "Separate the noise", Edits, Noise},
    {"set_auto_level", "Even out the speakers", Edits, Levels},
    {"set_background_music_level", "Adjust the music's level", Edits, Music},
    {"set_background_noise_level", "Adjust the noise's level", Edits, Noise},
    {"set_breath_reduction", "Set the breath reduction to {level}|Reduce breaths", Edits, Breaths},
    {"set_master_gain",
     "Bring the loudness to {target_lufs} LUFS|Bring the highest peak to {peak_db} dB|Adjust the master "
     "gain[ to {gain_db} dB]",
     Edits, Levels},
    {"set_playback", "{action}|Use the player", Shows},
    {"set_playback_speed", "Adjust the playback speed[ to {speed}]", Sets, Speed},
    {"set_player_volume", "Adjust the player's volume", Sets, Levels},
    {"set_plosive_repair", "Turn on plosive repair"},
    {"set_spatial", "Turn on spatial audio"},
    {"set_speaker", "{part} is said by {who}|Change the speaker", Edits, Names},
    {"set_speaker_gain", "Adjust a speaker's level", Edits, Levels},
    {"set_velmor", "Adjust the effects"},
    {"set_word_levelling_amount", "Even out the words[ by {percent}%]"},
    {"set_word_volume_correction", "Even out the loudness of the words"},
    {"shorten_pauses",
     "Shorten pauses over {longer_than_ms} to {target_duration_ms}|Shorten pauses[ by {shorten_by_percent}%]",
     Edits, Pauses},
    {"switch_composition", "Open {version}|Open a version", Sets},
    {"transcript_lines", "Read {part}|Read the transcript", Reads},
    {"treat_breaths", "{action} the breaths in {part}|Treat breaths", Edits, Breaths},
    {"trim_edge_silence", "Remove the silence at the {edge}|Remove the silence at both ends", Edits, Pauses},
    {"undo", "Undo"}};

// Compares whole names, from the top down. The row for unknown names is static because a reference
// to it is handed out, which would dangle with a local one.
const Tool& toolCalled(QAnyStringView name) {
  static constexpr Tool kOther;
  const auto* const tool = std::ranges::find_if(kTools, [=](const Tool& one) { return one.name == name; });
  return tool == std::end(kTools) ? kOther : *tool;
}

}  // namespace

// Skipping empty parts gives an unknown tool an empty list and not one empty wording;
// displayNameOf() tests for that. The text is read as Latin-1, so the table has to do without
// other letters.
QStringList deedsOf(QAnyStringView tool) {
  return QString::fromLatin1(toolCalled(tool).deed).split(u'|', Qt::SkipEmptyParts);
}
// From "Remove all pauses[ over {longer_than_ms}]" the part before the bracket stays, the verb
// "Remove" loses its e, and "Removing all pauses" comes out. A tool without a wording gives its
// own name to work on.
QString displayNameOf(QAnyStringView tool) {
  const QStringList deeds = deedsOf(tool);
  const QString deed = deeds.isEmpty() ? tool.toString() : deeds.last().section(u'[', 0, 0),
                verb = deed.section(u' ', 0, 0);
  return verb.chopped(int(verb.endsWith(u'e'))) + "ing" + deed.sliced(verb.size());
}
bool isReadOnlyTool(QAnyStringView tool) { return toolCalled(tool).effect == Reads; }
// Counts on the order of Effect: Reads and Shows come before Sets and Edits. detect_breaths leaves
// the recording as it is, though isReadOnlyTool() says no to it.
bool leavesRecording(QAnyStringView tool) { return toolCalled(tool).effect <= Shows; }
// Tools that leave out their effect count here, undo, redo and accept_pending among them.
bool isStep(QAnyStringView tool) { return toolCalled(tool).effect == Edits; }
Thing thingOf(QAnyStringView tool) { return toolCalled(tool).about; }
