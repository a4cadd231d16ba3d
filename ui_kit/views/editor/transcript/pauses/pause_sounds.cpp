/*
 * Asks the delegate which pauses sound and hands the answer to the surface, asking about each
 * pause once.
 */
#include "ui_kit/views/editor/transcript/pauses/pause_sounds.h"

#include "ui_kit/window/speech.h"

void PauseSounds::lookForReaders() {
  if (Speech::instance().isActive()) look(surface_.pausesInSight());
}

void PauseSounds::look(const std::vector<int>& words) {
  QList<UnitId> others;
  for (const int word : words) {
    const UnitId pause = surface_.transcript().word(word).unitId;
    if (known_.contains(pause)) continue;
    // Noted before the answer arrives, so a second look in the meantime doesn't ask again.
    known_.insert(pause);
    others << pause;
  }
  if (!others.isEmpty()) launch(listenTo(others), "listening to pauses");
}

Task<> PauseSounds::listenTo(QList<UnitId> pauses) {
  auto self = alive(this);
  const QList<UnitId> sounding = co_await delegate_.getSoundingPauses(pauses);
  if (!isClosed()) surface_.addSoundingPauses(sounding);
}
