/*
 * Holds the shown and the kept level of each layer over one stretch of the recording. Opening a
 * span reads the levels, set() previews a value and commit() writes it; a refused write falls back
 * to kept_. The coroutines can outlast the panel, so they check a QPointer to it after waiting.
 * Times are stored as they were at opening, and now() translates them whenever they are used.
 */
#include "ui_kit/views/editor/shell/levels/volume_adjust.h"

#include "ui_kit/theme/motion.h"

namespace {

constexpr VolumeLayer allLayers[] = {VolumeLayer::Speech, VolumeLayer::Noise, VolumeLayer::Music};

// Anything but a list of two gives the default range.
TimeRange rangeOf(const QVariant& pair) {
  const QVariantList ends = pair.toList();
  return ends.size() == 2 ? TimeRange{Seconds(ends[0].toDouble()), Seconds(ends[1].toDouble())} : TimeRange();
}

}  // namespace

VolumeAdjust::VolumeAdjust(Clock& clock, QObject* parent) : QObject(parent), clock_(clock) {
  glide_.setDuration(260);
  glide_.setEasingCurve(QEasingCurve::OutCubic);
  connect(&glide_, &QVariantAnimation::valueChanged, this, &VolumeAdjust::changed);
}

VolumeAdjust::~VolumeAdjust() {
  if (previewing_ && document_) launch(document_->endPlayInContext(), "ending a preview");
}

// The composition and transcript must be stored before layers() is called, because now()
// translates the words from openedOn_. Without targets there are no layers, so nothing is read.
void VolumeAdjust::setVolumeSpan(const QVariant& span) {
  if (!span.isValid()) return;
  givenSpan_ = span;
  words_ = rangeOf(span.toMap().value(QStringLiteral("words")));
  heard_ = rangeOf(span.toMap().value(QStringLiteral("preview")));
  if (targets_) {
    composition_ = targets_->composition();
    openedOn_ = targets_->transcript();
  }
  for (const QVariant& layer : layers()) launch(load(VolumeLayer(layer.toInt())), "reading a level");
  Q_EMIT changed();
}

TimeRange VolumeAdjust::now(const TimeRange& time) const {
  // Words that have no place in the present transcript give the default range.
  return targets_ ? targets_->transcript().timeNow(time, openedOn_).value_or(TimeRange()) : time;
}

Task<> VolumeAdjust::load(VolumeLayer layer) {
  const QPointer self(this);
  std::optional<Decibels> level;
  try {
    level = co_await targets_->levels().readLevel(target(layer));
  } catch (const std::exception&) {  // It keeps the level that it shows.
  }
  if (!self || !level) co_return;
  // Stored even for a layer that was already touched: keep() needs it to fall back to, while the
  // level shown stays the person's own.
  kept_[layer] = level->value;
  if (touched_.contains(layer)) co_return;
  levels_[layer] = level->value;
  Q_EMIT changed();
}

QVariantList VolumeAdjust::layers() const {
  QVariantList layers;
  for (const VolumeLayer layer : allLayers)
    if (targets_ && targets_->has(layer, now(words_))) layers << int(layer);
  return layers;
}

double VolumeAdjust::level() const {
  return glide_.state() == QAbstractAnimation::Running ? glide_.currentValue().toDouble()
                                                       : levels_.value(layer_);
}

void VolumeAdjust::setLayer(VolumeLayers::Value layer) {
  if (VolumeLayer(layer) == layer_) return;
  // Taken before the layer changes and the glide stops, as level() depends on both. If a glide
  // stands at -5 when the layer changes again, the next one starts from -5.
  glide_.setStartValue(level());
  glide_.stop();
  layer_ = VolumeLayer(layer);
  glide_.setEndValue(levels_.value(layer_));
  // If it isn't started, level() gives the new layer's value at once.
  if (!Motion::instance().reduced()) glide_.start();
  Q_EMIT changed();
}

void VolumeAdjust::set(double level) {
  // While the glide runs, level() would return its value instead of the one set here.
  glide_.stop();
  touched_ << layer_;
  levels_[layer_] = level;
  if (isCurrent()) targets_->levels().previewLevel(target(layer_), {level});
  Q_EMIT changed();
}

void VolumeAdjust::commit(double level) {
  if (isCurrent()) launch(keep(layer_, level), "setting a level");
}

// The layer is passed along because layer_ may change during the wait.
Task<> VolumeAdjust::keep(VolumeLayer layer, double level) {
  const QPointer self(this);
  const EditResult result = co_await targets_->levels().commitLevel(target(layer), {level});
  if (!self) co_return;
  if (result == EditResult::Applied || result == EditResult::NothingToDo) {
    // If -6 is refused while -6 is still shown and 0 was kept, the level returns to 0. If it was
    // set to -3 meanwhile, -3 stays.
    kept_[layer] = level;
  } else if (levels_.value(layer) == level) {  // Not in the hand again.
    levels_[layer] = kept_.value(layer);
    Q_EMIT changed();
  }
}

// Listening

void VolumeAdjust::togglePreview() {
  if (!document_) return;
  if (!previewing_) {
    launch(preview(), "playing a preview");
    return;
  }
  endPreview();
  launch(document_->endPlayInContext(), "ending a preview");
}

Task<> VolumeAdjust::preview() {
  const QPointer self(this);
  previewing_ = true;
  Q_EMIT changed();
  std::optional<Milliseconds> length;
  std::exception_ptr failure;
  try {
    length = co_await document_->playInContext(now(heard_));
  } catch (...) {
    failure = std::current_exception();
  }
  // The preview may have been switched off during the wait; then no timer may start.
  if (self && previewing_) {
    if (length && length->count() > 0)
      previewEnd_ = clock_.startTimer(*length, [this] { endPreview(); });
    else
      endPreview();
  }
  // Rethrown only now, so that the preview has ended before the failure reaches launch().
  if (failure) std::rethrow_exception(failure);
}

void VolumeAdjust::endPreview() {
  previewEnd_.reset();
  previewing_ = false;
  Q_EMIT changed();
}
