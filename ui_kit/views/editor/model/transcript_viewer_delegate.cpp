/*
 * Carries out several replacements one by one, from the last to the first, and gives the results
 * in the order of the list.
 */
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"

Task<QList<SpeechResult>> TranscriptViewerDelegate::replaceAll(QList<Replacement> replacements,
                                                               bool regenerateAudio) {
  // Those never reached stay refused.
  QList<SpeechResult> results(replacements.size(), {.outcome = EditResult::Refused});
  for (qsizetype i = replacements.size(); i-- > 0;) {  // The places before stay right.
    results[i] = co_await replaceAtIndices(replacements[i].words, replacements[i].text, regenerateAudio);
    if (results[i].endsAll()) break;
  }
  co_return results;
}
