/*
 * Keeps the export presets in one static table and derives from it the lists that a custom export
 * chooses from. The lookup by name and the lists read the same rows, so a changed preset changes
 * the choices too.
 */
#include "ui_kit/data/export_platforms.h"

#include <algorithm>

const std::array<ExportSpecification, 10>& ExportSpecification::all() {
  static const LoudnessTarget loud{-14, "-14 LUFS"}, soft{-16, "-16 LUFS"};
  // The count is part of the type: an eleventh row needs a new size here and in the header, while
  // a removed row would leave an empty preset at the end.
  static const std::array<ExportSpecification, 10> presets = {{
      {"Spotify", ".mp3", "48,000 Hz", "192 kbps", {}, loud},
      {"Apple Podcasts", ".mp3", "44,100 Hz", "192 kbps", {}, soft},
      {"SoundCloud", ".wav", "48,000 Hz", {}, "24-bit", loud},
      {"Buzzsprout", ".mp3", "44,100 Hz", "128 kbps", {}, soft},
      {"Libsyn", ".mp3", "44,100 Hz", "128 kbps", {}, soft},
      {"Amazon Music", ".mp3", "44,100 Hz", "128 kbps", {}, soft},
      {"YouTube Podcasts", ".mp3", "48,000 Hz", "192 kbps", {}, loud},
      {"Acast", ".mp3", "44,100 Hz", "128 kbps", {}, soft},
      {"Podbean", ".mp3", "44,100 Hz", "128 kbps", {}, soft},
      {"Custom", ".mp3", "44,100 Hz", "128 kbps", {}, soft},
  }};
  return presets;
}

// Compares the whole name, case included. The pointer leads into the static table, so callers
// don't own it.
const ExportSpecification* ExportSpecification::named(const QString& name) {
  const auto* found =
      std::find_if(all().begin(), all().end(), [&](const auto& row) { return row.name == name; });
  return found == all().end() ? nullptr : found;
}

namespace {

template <class Read>
QStringList distinct(Read read) {
  QStringList values;
  // Rows whose value is empty are skipped, so only the preset with a bit depth adds one to
  // allBits().
  for (const ExportSpecification& row : ExportSpecification::all())
    if (const std::optional<QString> value = read(row)) values << *value;
  values.sort();
  values.removeDuplicates();
  return values;
}

}  // namespace

std::vector<LoudnessTarget> ExportSpecification::allLufsTargets() {
  std::vector<LoudnessTarget> targets;
  for (const ExportSpecification& row : all())
    if (std::find(targets.begin(), targets.end(), row.loudness) == targets.end())
      targets.push_back(row.loudness);
  // Texts are compared, not numbers, which puts "-14 LUFS" before "-16 LUFS". "Disabled" is added
  // after the sort to stay last.
  std::sort(targets.begin(), targets.end(), [](const auto& a, const auto& b) { return a.label < b.label; });
  targets.push_back({{}, "Disabled"});
  return targets;
}

QStringList ExportSpecification::allSampleRates() {
  return distinct([](const auto& row) { return std::optional(row.sampleRate); });
}
QStringList ExportSpecification::allFormats() {
  return distinct([](const auto& row) { return std::optional(row.format); });
}
QStringList ExportSpecification::allBits() {
  return distinct([](const auto& row) { return row.bitDepth; });
}
