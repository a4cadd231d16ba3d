/*
 * Turns an image file into a small square JPEG and keeps such files under new ids. squareOf
 * decodes, crops the middle, shrinks it onto white and only then turns it upright, all on a
 * worker. Processing and storing are separate steps: processAvatar hands back bytes, and store
 * writes them and returns the id by which getLocalAvatarPath finds the file.
 */
#include "app/state/people/avatar_service.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>
#include <QPainter>
#include <QTransform>

#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "core/values/new_id.h"
#include "core/waiting/worker.h"

namespace {

constexpr int kSide = 512, kQuality = 85;
constexpr qsizetype kMostBytes = 512'000;
constexpr int kMostMegabytes = 256;  ///< That a decoded image may take.

/// A JPEG whose end is missing would be decoded as far as it goes. The end mark can't stand inside the
/// image's data, but in what comes before it.
bool isCutOff(const QByteArray& jpeg) {
  // Reading past the end gives 0, which ends the walk in a truncated header.
  const auto byte = [&](qsizetype at) { return at < jpeg.size() ? quint8(jpeg[at]) : 0; };
  qsizetype at = 2;
  // Hops from segment to segment up to the scan, past previews that carry end marks of their own.
  // A length of 00 10 moves on by 2 + 16 = 18 bytes, a padding FF by one.
  while (byte(at) == 0xFF && byte(at + 1) != 0xDA)
    at += byte(at + 1) == 0xFF ? 1 : 2 + byte(at + 2) * 256 + byte(at + 3);
  return jpeg.indexOf("\xFF\xD9", at) < 0;
}

// Mirroring must come before the quarter turn: a turn by 270 degrees arrives as mirror, flip and
// rotate 90 together.
QImage upright(const QImage& image, QImageIOHandler::Transformations how) {
  const QImage turned =
      image.mirrored(how & QImageIOHandler::TransformationMirror, how & QImageIOHandler::TransformationFlip);
  return how & QImageIOHandler::TransformationRotate90 ? turned.transformed(QTransform().rotate(90)) : turned;
}

QByteArray squareOf(const QString& path) {
  QImageReader::setAllocationLimit(kMostMegabytes);
  QImageReader reader(path);
  reader.setAutoTransform(false);  // The small picture is turned, not the large one.
  const bool isJpeg = reader.format() == "jpeg";
  QImage whole = reader.read();
  // Four bytes a pixel is what the conversion below takes: 8192 x 8192 just fits.
  const bool isTooLarge = qint64(whole.width()) * whole.height() * 4 > kMostMegabytes * 1024LL * 1024;
  if (whole.isNull() || isTooLarge || (isJpeg && isCutOff(readFile(path))))
    throw std::runtime_error("Failed to decode image");
  whole.convertTo(QImage::Format_ARGB32_Premultiplied);
  const int side = qMin(whole.width(), whole.height());
  // Of 4000 x 3000 pixels the square starts at column 500, row 0. whole must outlive middle, which
  // borrows its pixels.
  const uchar* corner =
      whole.constScanLine((whole.height() - side) / 2) + (whole.width() - side) / 2 * sizeof(QRgb);
  const QImage middle(corner, side, side, whole.bytesPerLine(), whole.format());  // It copies nothing.
  QImage square(kSide, kSide, QImage::Format_RGB32);
  square.fill(Qt::white);
  // The temporary painter ends with this statement, before square is saved.
  QPainter(&square).drawImage(0, 0,
                              middle.scaled(kSide, kSide, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
  QBuffer jpeg;
  if (!upright(square, reader.transformation()).save(&jpeg, "JPEG", kQuality))
    throw std::runtime_error("Failed to decode image");
  if (jpeg.size() > kMostBytes) throw std::runtime_error("Processed image exceeds maximum size of 500KB");
  return jpeg.data();
}

QString pathOf(const QString& fileId) {
  return AppPaths::attachments() + '/' + safeFileName(fileId, QStringLiteral("jpg"));
}

}  // namespace

Task<QByteArray> AvatarService::processAvatar(QString picture) {
  return onWorker([picture] { return squareOf(picture); });
}

Task<QString> AvatarService::store(QByteArray processed) {
  const QString fileId = newId();
  co_await onWorker([path = pathOf(fileId), processed] { writeFileAtomically(path, processed); });
  co_return fileId;
}

QString AvatarService::getLocalAvatarPath(const std::optional<QString>& fileId) {
  if (!fileId || !isSafeId(*fileId) || AppPaths::activeAccountId().isEmpty()) return {};
  const QString path = pathOf(*fileId);
  return QFileInfo::exists(path) ? path : QString();
}
