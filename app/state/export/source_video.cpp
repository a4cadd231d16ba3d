/*
 * Keeps the video that is linked to a recording and finds out its frame rate. A path comes from
 * the store, the file picker or a drop, and ends up in detect(), which publishes it at once and
 * adds the rate later. Picked and dropped files pass through accept() first, which also stores
 * them. Tickets from videos_ make an outdated probe's result void, and detected_ wakes those who
 * wait in settled().
 */
#include "app/state/export/source_video.h"

#include <QRegularExpression>
#include <cmath>

#include "app/l10n/import_formats.h"
#include "app/state/recording/import_drop_outcome.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/reports/logger.h"
#include "packages/file_picker/file_picker.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
void tellError(const QString& message, const QString& title = {}) {
  OrvoToast::show(message, {.type = OrvoToastType::Error, .title = title});
}
}  // namespace

Task<> SourceVideo::restore() {
  const auto self = alive(this);
  const auto path = co_await stored_.resolve(recordingId_);
  // Asked after the wait: a video that was chosen meanwhile wins over the stored one.
  if (path && !isClosed() && !isChosen()) co_await detect(*path);
}

Task<> SourceVideo::pick() {
  const auto self = alive(this);
  const auto folder = co_await folders_.resolve(PickerScope::MediaImport);
  if (isClosed()) co_return;
  const QStringList chosen = co_await FilePicker::open({.title = QStringLiteral("Select a source video"),
                                                        .folder = folder.value_or(QString()),
                                                        .extensions = ImportFormats::videoExtensions()});
  if (!chosen.isEmpty()) accept(chosen.first());
}

void SourceVideo::drop(const QList<QUrl>& files) {
  const auto dropped = ImportDropOutcome::ofDrop(files, ImportFormats::videoExtensions());
  switch (dropped.kind) {
    case ImportDropOutcome::Nothing:
      return;
    case ImportDropOutcome::OnlyFolders:
      return tellError(QStringLiteral("Drop a video file, not a folder."));
    case ImportDropOutcome::Multiple:
      return tellError(QStringLiteral("Drop a single video file"));
    case ImportDropOutcome::Unsupported:
      return tellError("Link a " + ImportFormats::importAllVideoFormats() + " video to your timeline.",
                       QStringLiteral("Unsupported file type"));
    case ImportDropOutcome::Accepted:
      return accept(dropped.paths.first());
  }
}

void SourceVideo::accept(const QString& path) {
  if (isClosed()) return;
  folders_.rememberFile(PickerScope::MediaImport, path);
  stored_.save(recordingId_, path);
  launch(detect(path), "reading a video's frame rate");
}

Task<> SourceVideo::detect(QString path) {
  const auto self = alive(this);
  const auto ticket = videos_.next();
  // Only a finished result is replaced. One that is still pending is kept, so its waiters get to
  // wait for the newer video.
  if (detected_.isReady()) detected_ = {};
  // Starts again at the default of 30 fps, which stays if the probe fails or gives nothing usable.
  publish({.path = path, .isDetecting = true});
  std::optional<double> measured;
  try {
    measured = co_await OrvoEditorHandle::probeVideoFps(path);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Video fps probe failed"), error);
  }
  if (!ticket.isCurrent()) co_return;
  update([&](SourceVideoState& next) {
    next.isDetecting = false;
    if (measured && std::isfinite(*measured) && *measured > 0) next.frameRate = nearestStandardFps(*measured);
  });
  detected_.set();
}

void SourceVideo::detach() {
  // Comes first, or a probe that is still running could write into the emptied state.
  videos_.invalidate();
  publish({});
  detected_.set();
  stored_.clear(recordingId_);
}

Task<> SourceVideo::settled() {
  const auto self = alive(this);
  while (state().isDetecting && !isClosed()) {
    // A copy, because detect() may replace the member during the wait. The loop then looks again
    // whether another video is being read.
    const SharedResult<> present = detected_;
    co_await present;
  }
}

void SourceVideo::close() {
  CubitBase::close();
  videos_.invalidate();
  detected_.set();
}

QString SourceVideo::name() const {
  // Splits at both kinds of slash: "C:\clips\a.mp4" gives "a.mp4".
  const QString last = state().path.section(QRegularExpression(QStringLiteral("[/\\\\]")), -1);
  return last.isEmpty() ? QStringLiteral("Source video") : last;
}

QString SourceVideo::frameRate() const {
  if (state().isDetecting) return QStringLiteral("Detecting…");
  return QString::number(state().frameRate, 'g', QLocale::FloatingPointShortest) + " fps";
}

// 29.98 is 0.01 from 29.97 and becomes 29.97. 12.34567 is near none of them and is only rounded,
// to 12.346.
double SourceVideo::nearestStandardFps(double measured) {
  constexpr std::array standard = {23.976, 24.0, 25.0, 29.97, 30.0, 50.0, 59.94, 60.0};
  // The tiny addition lets 25.05 still count as 25, though the computed difference is slightly
  // above 0.05.
  constexpr double kNear = 0.05 + 1e-9;
  const double nearest =
      *std::ranges::min_element(standard, {}, [&](double rate) { return std::abs(rate - measured); });
  return std::abs(nearest - measured) <= kNear ? nearest : std::round(measured * 1000) / 1000;
}
