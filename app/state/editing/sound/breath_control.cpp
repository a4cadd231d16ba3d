/*
 * Words the progress of a breath scan, finds the selected breath again in a newly read list,
 * converts between the sensitivity of the custom reduction and a minimum confidence, and explains
 * why an action on a breath is refused. The engine isn't called and nothing is remembered between
 * calls. Both conversions start from the same sorted confidences, so they fit together only when
 * they are given the same list of breaths.
 */
#include "app/state/editing/sound/breath_control.h"

#include <QHash>
#include <algorithm>
#include <cmath>

namespace {

constexpr double kSameTime = 0.001;

// 59 gives "59s", 75 gives "1m 15s" and 3725 gives "1h 2m": from an hour on the seconds are
// dropped.
QString durationText(int seconds) {
  if (seconds < 60) return QStringLiteral("%1s").arg(seconds);
  if (seconds < 3600) return QStringLiteral("%1m %2s").arg(seconds / 60).arg(seconds % 60);
  return QStringLiteral("%1h %2m").arg(seconds / 3600).arg(seconds % 3600 / 60);
}

// Compares ids and no times, so several copies can match. That is why reconcileSelectedBreath
// counts the matches before it relies on one.
bool isSameUnit(const BreathOccurrence& a, const BreathOccurrence& b) {
  return a.eventId == b.eventId && a.unitId == b.unitId;
}

// A match that isn't likely ends the selection; the search doesn't go on to a looser test.
std::optional<BreathOccurrence> ifShown(const BreathOccurrence& breath) {
  return breath.isLikely() ? std::optional(breath) : std::nullopt;
}

/// Those that the custom reduction can reach, highest first.
std::vector<double> gatedConfidences(const QList<BreathOccurrence>& breaths) {
  std::vector<double> confidences;
  for (const BreathOccurrence& breath : breaths)
    if (breath.gated && breath.canReduce) confidences.push_back(breath.confidence);
  std::ranges::sort(confidences, std::greater());
  return confidences;
}

}  // namespace

QString breathScanOverlayLabel(bool isCancelling, const BreathScanProgress& progress) {
  // Finalizing comes before cancelling, as a scan that is so far can't be cancelled any more.
  if (progress.isFinalizing()) return QStringLiteral("Finalizing breaths…");
  if (isCancelling) return QStringLiteral("Cancelling breath scan…");
  if (!progress.remainingSeconds) return QStringLiteral("Detecting breaths");
  return QStringLiteral("Breaths · ~%1 left").arg(durationText(*progress.remainingSeconds));
}

QString breathScanPhaseLabel(bool isCancelling, const BreathScanProgress& progress) {
  if (progress.isFinalizing()) return QStringLiteral("Finalizing breaths…");
  if (isCancelling) return QStringLiteral("Cancelling…");
  return progress.fraction ? QStringLiteral("Finding breaths") : QStringLiteral("Preparing model");
}

QString breathScanPercentLabel(const BreathScanProgress& progress) {
  // Cut, not rounded: 0.996 is shown as 99%, so a running scan doesn't claim to be complete.
  return progress.fraction ? QStringLiteral("%1%").arg(int(*progress.fraction * 100)) : QString();
}

QString breathScanRemainingLabel(bool isCancelling, const BreathScanProgress& progress) {
  if (progress.isFinalizing() || isCancelling) return {};
  if (!progress.remainingSeconds) return QStringLiteral("Estimating time remaining…");
  return QStringLiteral("About %1 remaining").arg(durationText(*progress.remainingSeconds));
}

bool sameBreathSource(const BreathOccurrence& a, const BreathOccurrence& b) {
  if (a.source != b.source || std::abs(a.start - b.start) >= kSameTime) return false;
  // The ids decide only if both breaths have one. Otherwise the end has to match as well as the
  // start.
  if (!a.eventId.isEmpty() && !b.eventId.isEmpty()) return a.eventId == b.eventId;
  return std::abs(a.end - b.end) < kSameTime;
}

std::optional<BreathOccurrence> reconcileSelectedBreath(const QList<BreathOccurrence>& now,
                                                        const QList<BreathOccurrence>& before,
                                                        const std::optional<BreathOccurrence>& selected) {
  if (!selected) return std::nullopt;
  // Binds the selected breath as the first argument, for member and free functions alike, without
  // copying it.
  const auto same = [&](auto test) { return std::bind_front(test, std::cref(*selected)); };
  // The tests go from the strictest to the loosest, and the first that can decide does.
  const auto event = std::ranges::find_if(now, same(&BreathOccurrence::sameEvent));
  if (event != now.end()) return ifShown(*event);

  // The ids have to be unique in both lists. One match now out of two before could be the other
  // copy.
  if (!selected->eventId.isEmpty() && std::ranges::count_if(now, same(isSameUnit)) == 1 &&
      std::ranges::count_if(before, same(isSameUnit)) == 1)
    return ifShown(*std::ranges::find_if(now, same(isSameUnit)));

  // One of several copies is gone, and nobody knows which.
  const auto copiesBefore = std::ranges::count_if(before, same(sameBreathSource));
  if (copiesBefore > 1 && std::ranges::count_if(now, same(sameBreathSource)) < copiesBefore)
    return std::nullopt;

  std::optional<BreathOccurrence> nearest;
  const auto distance = [&](const BreathOccurrence& breath) {
    return std::abs(breath.timelineStart - selected->timelineStart);
  };
  for (const BreathOccurrence& breath : now) {
    if (!breath.isLikely() || !sameBreathSource(*selected, breath)) continue;
    // With equal distances the breath that comes first in the list stays.
    if (!nearest || distance(breath) < distance(*nearest)) nearest = breath;
  }
  return nearest;
}

double breathMinConfidenceFor(const QList<BreathOccurrence>& breaths, double sensitivity) {
  sensitivity = std::clamp(sensitivity, 0.0, 1.0);
  const std::vector<double> gated = gatedConfidences(breaths);
  // With nothing to count, a straight line from 0.9 at sensitivity 0 to 0.1 at 1; a sensitivity of
  // 0.5 gives 0.5.
  if (gated.empty()) return 0.9 - 0.8 * sensitivity;
  // With 0.9, 0.7, 0.6 and 0.4 a sensitivity of 0.5 asks for two breaths, so the threshold is the
  // second highest, 0.7. Equal confidences are reached together: with 0.9, 0.7, 0.7 and 0.4 the
  // same sensitivity reaches three.
  const auto reached = size_t(std::lround(sensitivity * double(gated.size())));
  return reached == 0 ? 1.0 : gated[reached - 1];
}

double breathSensitivityFor(const QList<BreathOccurrence>& breaths, double minConfidence) {
  const size_t all = gatedConfidences(breaths).size();
  // The line above turned round. It is clamped because a confidence may lie outside 0.1 to 0.9:
  // 0.95 would give less than 0.
  if (all == 0) return std::clamp((0.9 - minConfidence) / 0.8, 0.0, 1.0);
  return double(breathsReachedAt(breaths, minConfidence)) / double(all);
}

int breathsReachedAt(const QList<BreathOccurrence>& breaths, double minConfidence) {
  return int(std::ranges::count_if(gatedConfidences(breaths),
                                   [=](double confidence) { return confidence >= minConfidence; }));
}

double firstBreathGainDb(const BreathPreset& preset) {
  const bool hasGain =
      preset.level != BreathReductionLevel::Off && preset.level != BreathReductionLevel::Mixed;
  // Off and Mixed have no single gain to start from, so they begin at -9 dB.
  return hasGain ? preset.gainDb : -9;
}

QString breathGainLabel(double gainDb) {
  // Otherwise -0.04 would be shown as "-0.0 dB". Whole values lose their decimal: -9 gives "-9
  // dB".
  const double shown = std::abs(gainDb) < 0.05 ? 0 : gainDb;
  return QString::number(shown, 'f', shown == std::trunc(shown) ? 0 : 1) + QLatin1String(" dB");
}

QString breathRefusal(const BreathOccurrence& breath, const QString& action) {
  // Only picks the words; treatBreath has already asked the breath whether it allows the action.
  // An empty answer falls back to the general sentence below.
  const auto own = [&]() -> std::optional<QString> {
    if (action == QLatin1String("reduce_length"))
      return breath.shortenReason.value_or(QStringLiteral("This breath cannot be shortened further."));
    if (action == QLatin1String("reduce_volume"))
      return breath.gainDb <= -30 ? QStringLiteral("This breath is at the minimum volume.")
                                  : breath.volumeReason;
    if (action == QLatin1String("increase_volume"))
      return breath.gainDb >= 0 ? QStringLiteral("This breath is at its original volume.")
                                : breath.volumeReason;
    if (action == QLatin1String("increase_length"))
      return QStringLiteral("This breath is at its original length.");
    if (action == QLatin1String("reset_volume"))
      return QStringLiteral("You have not changed this breath’s volume.");
    if (action == QLatin1String("reset_length"))
      return QStringLiteral("You have not changed this breath’s length.");
    if (action == QLatin1String("unkeep")) return QStringLiteral("This breath is not kept.");
    return breath.unavailableReason ? breath.unavailableReason : breath.volumeReason;
  };
  return own().value_or(QStringLiteral("This action is unavailable for this breath."));
}

QString breathVerb(const QString& action) {
  static const QHash<QString, QString> verbs = {
      {"reduce_volume", "reduce the volume of"},
      {"reduce_length", "shorten"},
      {"increase_volume", "raise the volume of"},
      {"increase_length", "lengthen"},
      {"reset_volume", "reset the volume of"},
      {"reset_length", "reset the length of"},
      {"unkeep", "stop keeping"},
  };
  // An action that isn't in the table is named as it came.
  return verbs.value(action, action);
}
