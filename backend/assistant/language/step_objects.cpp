/*
 * Answers questions about a single edit step, so that later requests can refer to it: what it
 * changes, which words it looks for and whom it concerns. The answers are read from the tool's
 * name, its arguments, its places and the list in anyOf. Where anyOf is filled, it takes
 * precedence over the tool, both when the words are read and when they are exchanged.
 */
#include "backend/assistant/language/step_objects.h"

#include <map>

#include "backend/assistant/language/words/lexicon.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/tool_names.h"
#include "backend/speech/spoken_kinds.h"

bool changesRecording(const Step& step) {
  // Tools that write something can still leave the recording as it was, such as playback settings
  // or a copy; those are listed here and have to be kept up to date by hand.
  return !isReadOnlyTool(QString::fromLatin1(step.tool)) &&
         !isTool(step, {"go_to_words", "set_playback", "set_playback_speed", "set_player_volume",
                        "open_export", "duplicate_composition", "create_composition"});
}

int thingOf(const Step& step) {
  static const int filler = meaning("filler"), profanity = meaning("profanity"), repeats = meaning("repeats"),
                   silence = meaning("silence"), breaths = meaning("breaths"), plosives = meaning("plosives"),
                   music = meaning("music"), noise = meaning("noise");
  // The keys are views of string literals, which outlive the map. Several tools share one meaning,
  // so "the pauses" can refer to any of the silence tools.
  static const std::map<std::string_view, int> things = {{"delete_fillers", filler},
                                                         {"delete_profanity", profanity},
                                                         {"remove_adjacent_repeats", repeats},
                                                         {"shorten_pauses", silence},
                                                         {"delete_silences", silence},
                                                         {"insert_pause", silence},
                                                         {"resize_pause", silence},
                                                         {"trim_edge_silence", silence},
                                                         {"set_breath_reduction", breaths},
                                                         {"treat_breaths", breaths},
                                                         {"repair_plosives", plosives},
                                                         {"set_plosive_repair", plosives},
                                                         {"separate_background_music", music},
                                                         {"set_background_music_level", music},
                                                         {"separate_background_noise", noise},
                                                         {"set_background_noise_level", noise},
                                                         {"set_background_noise_range", noise}};
  // A list equal to kSwearWords is about profanity; any other list counts as filler words,
  // whichever tool the step uses.
  if (!step.anyOf.isEmpty()) return step.anyOf == kSwearWords ? profanity : filler;
  const auto thing = things.find(step.tool);
  return thing == things.end() ? -1 : thing->second;
}

QStringList soughtBy(const Step& step) {
  if (!step.anyOf.isEmpty()) return step.anyOf;
  const std::string_view tool = step.tool;
  if (tool == "delete_phrases") return step.arguments.value("phrases", QStringList());
  if (tool == "delete_profanity") return kSwearWords;
  if (tool != "delete_fillers") return {};
  // Without a list of its own, the step stands for all the usual fillers.
  return step.arguments.contains("words") ? step.arguments["words"].get<QStringList>() : kFillers;
}

Step seeking(Step step, const QStringList& words) {
  // Writes to the place that soughtBy reads from for phrases, fillers and anyOf, so the two have
  // to change together.
  if (step.anyOf.isEmpty())
    step.arguments[isTool(step, {"delete_phrases"}) ? "phrases" : "words"] = words;
  else
    step.anyOf = words;
  return step;
}

Step deletingWithout(const Step& deletion, const QList<Target>& spared) {
  // The deletion must have a speaker, because its value is taken without a fallback.
  return {.tool = "delete_sentences",
          .places = {{"targets",
                      {.kind = Target::Kind::Text,
                       .speaker = *deletion.speaker,
                       .isEvery = true,
                       .isSentence = true,
                       .spared = spared}}}};
}

QString speakerOf(const Step& step) {
  // A speaker set on the step itself wins, even an empty one; otherwise the first place that names
  // somebody decides.
  if (step.speaker) return *step.speaker;
  for (const Step::Place& place : step.places)
    if (!place.target.speaker.isEmpty()) return place.target.speaker;
  return {};
}

bool isSameSpeaker(const QString& one, const QString& other) {
  // The added spaces make this go by whole words: " Ann " is part of " Ann Lee ", but not of "
  // Anna ". Either name may be the longer one.
  const QString first = u' ' + plainText(one) + u' ', second = u' ' + plainText(other) + u' ';
  return first.contains(second) || second.contains(first);
}
