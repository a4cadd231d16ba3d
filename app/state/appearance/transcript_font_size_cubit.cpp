/*
 * Publishes a text size and stores it as a number; a stored one is taken back only when it lies in
 * range.
 */
#include "app/state/appearance/transcript_font_size_cubit.h"

#include "core/state/stored_preference.h"

namespace {

const QString key = QStringLiteral("transcript_font_size");
constexpr double smallest = 10, largest = 32;

}  // namespace

void TranscriptFontSizeCubit::load() {
  const auto size = readPreference([this] { return preferences_.number(key); },
                                   "Failed to load transcript_font_size preference");
  if (!size) return;
  // Both ends count: 10 and 32 are taken, while 9.9 leaves the present size standing.
  if (*size >= smallest && *size <= largest) return publish(*size);
  AppLogger::warning(
      QStringLiteral("Discarding out-of-range transcript_font_size (%1 not in [10.0, 32.0])").arg(*size));
}

void TranscriptFontSizeCubit::setFontSize(double size) {
  if (size == fontSize()) return;
  publish(size);
  preferences_.setNumber(key, size);
}
