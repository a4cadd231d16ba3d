/*
 * Turns a breath occurrence into the texts and flags that its marker and popover show, and works
 * out how wide the marker has to be. The constructor does all the deciding once, and the width is
 * then computed from the finished change texts and the lock.
 */
#include "app/state/sound_tools/repair/shown_breath.h"

#include "app/state/editing/sound/breath_control.h"
#include "ui_kit/tokens/text_styles.h"

namespace {

// Both halves fall through to a default: a breath that is neither likely nor in need of review is
// unavailable, and a treatment other than the three named ones reads as original. A likely breath
// with "reduce" gives "Likely breath candidate, reduced".
QString descriptionOf(const BreathOccurrence& breath) {
  const QString what = breath.isLikely()      ? QStringLiteral("Likely breath candidate")
                       : breath.needsReview() ? QStringLiteral("Candidate needing review")
                                              : QStringLiteral("Unavailable candidate");
  const QString state = breath.treatment == u"keep"     ? QStringLiteral("kept")
                        : breath.treatment == u"reduce" ? QStringLiteral("reduced")
                        : breath.treatment == u"remove" ? QStringLiteral("removed")
                                                        : QStringLiteral("original");
  return what + QStringLiteral(", ") + state;
}

QString milliseconds(quint64 value) { return QStringLiteral("%1 ms").arg(value); }

}  // namespace

// Members are set in the order the header declares them, so isKept must stay declared before
// showsKept and canKeep, which read it. A breath that is kept already has canKeep whatever the
// occurrence says, so that it can be let go of again.
ShownBreath::ShownBreath(const BreathOccurrence& breath)
    : isKnown(true),
      description(descriptionOf(breath)),
      isKept(breath.treatment == u"keep"),
      isRemoved(breath.treatment == u"remove"),
      showsKept(breath.keepShown && isKept),
      volume(breathGainLabel(breath.gainDb)),
      length(milliseconds(breath.durationMs)),
      canKeep(isKept || breath.canKeep),
      canRemove(breath.canRemove),
      removeReason(breath.canRemove ? QString() : breath.unavailableReason.value_or(QString())),
      canQuieten(breath.allows(QStringLiteral("reduce_volume"))),
      canRaise(breath.allows(QStringLiteral("increase_volume"))),
      canResetVolume(breath.allows(QStringLiteral("reset_volume"))),
      quietestReason(breath.volumeReason.value_or(QStringLiteral("This breath is at the minimum volume"))),
      canShorten(breath.allows(QStringLiteral("reduce_length"))),
      canLengthen(breath.allows(QStringLiteral("increase_length"))),
      canResetLength(breath.allows(QStringLiteral("reset_length"))),
      shortestReason(
          breath.shortenReason.value_or(QStringLiteral("This breath cannot be shortened further"))) {
  // Needs the flag and an amount: a change flagged with 0 ms leaves the text empty, and 40 gives
  // "-40 ms".
  if (breath.lengthChanged && breath.shortenedMs > 0) lengthChange = u'-' + milliseconds(breath.shortenedMs);
  // The volume label is ready by now, since the initialisers run before the body.
  if (breath.volumeChanged && breath.gainDb != 0) volumeChange = volume;
}

// Padding and sign alone make 2 * 4 + 16 = 24. A lock without chips makes 24 + 8 + 16 + 9 = 57,
// and two chips without a lock make 24 + 8 + 9 = 41 plus their texts.
float ShownBreath::width() const {
  constexpr float kPadding = 4, kIcon = 16, kGap = 8, kDivider = 9;
  float width = 2 * kPadding + kIcon;
  int chips = 0;
  for (const QString& text : {lengthChange, volumeChange}) {
    if (text.isEmpty()) continue;
    ++chips;
    // Each text is rounded up by itself, so none gets less room than it needs.
    width += float(std::ceil(TextStyles::widest(TextStyles::instance().bodyRegularXS, {text})));
  }
  // A lock has a line before it, and sets all of them apart from the sign.
  if (showsKept) return width + kGap + kIcon + float(chips + 1) * kDivider;
  // Without a lock, lines stand only between chips: one fewer than there are chips.
  return chips == 0 ? width : width + kGap + float(chips - 1) * kDivider;
}
