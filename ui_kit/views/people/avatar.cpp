/*
 * Paints a round avatar from an image file, or from a drawn substitute. A change of path, size,
 * window or pixel ratio goes through reload(), which drops the old image and starts load(); that
 * takes the picture from a shared cache or has a worker read it, then stores it and repaints.
 * Painting reads the members alone and does no loading, so it can happen at any moment of a load.
 * A ticket taken at the start of each load keeps a late result from replacing a newer one.
 */
#include "ui_kit/views/people/avatar.h"

#include <QCache>
#include <QDateTime>
#include <QFileInfo>
#include <QImageReader>
#include <QPainterPath>
#include <QQuickWindow>
#include <QTextBoundaryFinder>
#include <numbers>

#include "core/waiting/worker.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/speaker_palette.h"
#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/icons/orvo_icon.h"

namespace {

constexpr QRgb nobodysColor = 0xFF424246;

/// Pictures that were shown before, so that a list that scrolls back doesn't flicker. At most 8 MB.
QCache<QString, QImage>& shownBefore() {
  // The limit counts the cost given at insertion, which is the image's size in bytes: a picture of
  // 400 by 400 pixels with 4 bytes each costs 640000, so 13 of them fit.
  static QCache<QString, QImage> cache(8 << 20);
  return cache;
}

/// What a person takes for the first `count` characters, accents and joined signs included.
QString firstCharacters(const QString& text, int count) {
  QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
  // Past the last boundary the finder gives -1 and its position stays -1, which the return below
  // takes as the whole text: "a" with a count of 2 gives "a".
  while (count-- > 0 && finder.toNextBoundary() >= 0) {
  }
  return finder.position() < 0 ? text : text.left(finder.position());
}

void fillCircle(QPainter& painter, QPointF centre, double radius, const QColor& color) {
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawEllipse(centre, radius, radius);
}

/// Head and shoulders inside a circle of diameter `side`.
void paintFigure(QPainter& painter, double side, const QColor& background, const QColor& figure) {
  fillCircle(painter, {side / 2, side / 2}, side / 2, background);
  QPainterPath circle, shoulders;
  circle.addEllipse(QRectF(0, 0, side, side));
  shoulders.addEllipse(QPointF(side / 2, side * 0.99), side * 0.347, side * 0.347);
  painter.setBrush(figure);
  // The shoulders are centred near the lower edge and reach to 1.337 times the side, so they are
  // cut to the circle.
  painter.drawPath(circle & shoulders);
  fillCircle(painter, {side / 2, side * 0.425}, side * 0.156, figure);
}

void paintIcon(QPainter& painter, const QString& name, double side, double share, const QColor& color) {
  const double icon = share * side, inset = (side - icon) / 2;
  // The icon is made at its size in device pixels, or it would blur when scaled up: an icon 10
  // wide under a painter scale of 2 is asked for at 20.
  painter.drawImage(QRectF(inset, inset, icon, icon),
                    OrvoIcon::picture(name, 1, qRound(icon * painter.transform().m11()), color));
}

void paintAddRing(QPainter& painter, double side) {
  const Theme& theme = Theme::instance();
  const double radius = (side - 1) / 2;
  // One dash and its gap take about 4 pixels of the circumference: side 20 has radius 9.5 and
  // circumference 59.7, which gives 15 arcs. Qt counts angles in sixteenths of a degree, 5760 to
  // the circle, so each arc starts 384 after the last and spans 192, leaving half as gap.
  const int arcs = std::max(4, qRound(2 * std::numbers::pi * radius / 4));
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(theme.borderDefault(), 1, Qt::SolidLine, Qt::RoundCap));
  for (int i = 0; i < arcs; i++)
    painter.drawArc(QRectF(0.5, 0.5, side - 1, side - 1), -qRound(5760.0 * i / arcs), -qRound(2880.0 / arcs));
  paintIcon(painter, QStringLiteral("plus"), side, 0.6, theme.iconPrimary());
}

}  // namespace

Avatar::Avatar(QQuickItem* parent) : PictureItem(parent) {
  setImplicitSize(size_, size_);
  // The properties bound straight to members have no setter, so this signal is what gets their
  // changes painted.
  connect(this, &Avatar::inputsChanged, this, &Avatar::repaint);
  connect(&Theme::instance(), &Theme::changed, this, &Avatar::repaint);
}

void Avatar::setSize(AvatarSizes::Value size) {
  if (size == size_) return;
  size_ = size;
  setImplicitSize(size, size);
  reload();
  Q_EMIT inputsChanged();
}

void Avatar::setImagePath(const QString& path) {
  if (path == imagePath_) return;
  imagePath_ = path;
  reload();
  Q_EMIT inputsChanged();
}

void Avatar::componentComplete() {
  PictureItem::componentComplete();
  // Loads asked for by setters during creation were turned away by reload(), so the first one
  // starts here, when path and size are both set.
  reload();
}

void Avatar::itemChange(ItemChange change, const ItemChangeData& value) {
  PictureItem::itemChange(change, value);
  // On leaving a window, value.window is null and the image is kept; a new window may have another
  // pixel ratio, so entering one loads again.
  if (change == ItemDevicePixelRatioHasChanged || (change == ItemSceneChange && value.window)) reload();
}

void Avatar::reload() {
  image_ = {};
  imageFailed_ = false;
  // This comes before the early return, so that clearing the path also makes a running load's
  // ticket stale.
  loads_.invalidate();
  if (imagePath_.isEmpty() || !window() || !isComponentComplete()) return;
  launch(load(imagePath_, qRound(int(size_) * window()->effectiveDevicePixelRatio())), "load an avatar");
}

// The path is taken by value because the coroutine still needs it after the caller has returned.
Task<> Avatar::load(QString path, int side) {
  const auto ticket = loads_.next();
  // The modification time is part of the key, so a file that was overwritten under the same name
  // is read again.
  const QString key =
      QStringLiteral("%1|%2|%3").arg(path).arg(side).arg(QFileInfo(path).lastModified().toMSecsSinceEpoch());
  QImage image;
  if (const QImage* known = shownBefore().object(key)) {
    image = *known;
  } else {
    // The lambda holds copies and calls a static method, so the worker doesn't touch the item,
    // which may be destroyed meanwhile.
    image = co_await onWorker([path, side] { return loadImage(path, side); });
    // The cache owns its own copy and may drop it at once, so the code goes on with `image`. This
    // stands before the ticket check: a result that is no longer wanted here still serves the next
    // avatar. Failures are not stored, so the next load tries the file again.
    if (!image.isNull()) shownBefore().insert(key, new QImage(image), int(image.sizeInBytes()));
  }
  if (!ticket.isCurrent()) co_return;  // Gone, or meanwhile given another image or size.
  image_ = image;
  imageFailed_ = image.isNull();
  repaint();
}

QImage Avatar::loadImage(const QString& path, int side) {
  QImageReader reader(path);
  reader.setAutoTransform(true);
  // A format that can't tell its size gives -1 by -1, which skips the shrinking below. A file of
  // 6000 by 3000 for side 50 is read as 100 by 50, just enough to cover the square.
  const QSize whole = reader.size();
  // Only where there is less to read then: a thin strip would grow to gigabytes.
  if (std::min(whole.width(), whole.height()) > side)
    reader.setScaledSize(whole.scaled(side, side, Qt::KeepAspectRatioByExpanding));
  const QImage read = reader.read();
  if (read.isNull()) return {};
  const int square = std::min(read.width(), read.height());
  // Cutting comes before scaling, so that the scaled picture is no larger than the result.
  return read.copy((read.width() - square) / 2, (read.height() - square) / 2, square, square)
      .scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QString Avatar::initials(const QString& name) {
  const QStringList words = name.simplified().split(QLatin1Char(' '), Qt::SkipEmptyParts);
  if (words.isEmpty()) return {};
  if (words.size() == 1) return firstCharacters(words[0], 2).toUpper();
  return (firstCharacters(words.first(), 1) + firstCharacters(words.last(), 1)).toUpper();
}

int Avatar::initialsHeight(double diameter) {
  constexpr std::pair<int, int> heights[] = {{16, 8}, {20, 10}, {24, 12}, {32, 14}, {40, 16}, {160, 56}};
  // The bounds must ascend, as the first one that isn't below the diameter wins: 24 gives 12, 96
  // falls under 160 and gives 56, 200 passes them all and gives 64.
  for (const auto& [upTo, height] : heights)
    if (diameter <= upTo) return height;
  return 64;
}

void Avatar::paintInitials(QPainter& painter) const {
  const double side = size_;
  const QColor known = color_.alpha() > 0 ? color_
                       : name_.isEmpty()  ? QColor::fromRgb(nobodysColor)
                                          : QColor::fromRgb(0xFFB571D6);
  const QColor identity = isSpeaker_ ? known : SpeakerPalette::canonicalIdentityColor(known);
  fillCircle(painter, {side / 2, side / 2}, side / 2, identity);
  QFont font = TextStyles::instance().bodyMediumXS.font;
  // A speaker's letters keep the size of the text style, whatever the diameter.
  if (!isSpeaker_) font.setPixelSize(initialsHeight(side));
  const QFontMetricsF metrics(font);
  const QString text = initials(name_);
  painter.setFont(font);
  painter.setPen(unlinked_ ? QColor::fromRgb(0xFFFEFEFE)
                           : SpeakerPalette::avatarTextForIdentityColor(Theme::instance().dark(), identity));
  // The point is the baseline's start, so half the capital height is added to centre the letters:
  // with side 24 and capitals 8 high the baseline is at 16 and the letters reach from 8 to 16.
  painter.drawText(QPointF((side - metrics.horizontalAdvance(text)) / 2, (side + metrics.capHeight()) / 2),
                   text);
}

void Avatar::paint(QPainter& painter) const {
  paintContent(painter);
  if (ringColor_.alpha() == 0) return;
  painter.setPen(ringColor_);
  painter.setBrush(Qt::NoBrush);
  // Half a pixel of inset keeps the line, which is 1 wide, inside the picture.
  painter.drawEllipse(QRectF(0.5, 0.5, int(size_) - 1, int(size_) - 1));
}

void Avatar::paintContent(QPainter& painter) const {
  const double side = size_;
  if (!imagePath_.isEmpty()) {
    // This must be asked first, because a failed load leaves image_ null too and would look like
    // one still running.
    if (imageFailed_) return paintInitials(painter);
    if (image_.isNull()) return;  // On its way.
    QBrush brush(image_);
    // The image is in device pixels and the painter in item units: 48 pixels for a side of 24 are
    // scaled by 0.5.
    brush.setTransform(QTransform::fromScale(side / image_.width(), side / image_.height()));
    painter.setPen(Qt::NoPen);
    painter.setBrush(brush);
    painter.drawEllipse(QRectF(0, 0, side, side));
  } else if (add_) {
    paintAddRing(painter, side);
  } else if (unassigned_) {
    if (color_.alpha() == 0)
      return paintFigure(painter, side, QColor::fromRgb(0xFFFC8732), QColor::fromRgb(0xFFFEFEFE));
    paintFigure(painter, side, SpeakerPalette::canonicalIdentityColor(color_),
                SpeakerPalette::avatarTextForIdentityColor(Theme::instance().dark(), color_));
  } else if (!name_.isEmpty()) {
    paintInitials(painter);
  } else {
    fillCircle(painter, {side / 2, side / 2}, side / 2, QColor::fromRgb(nobodysColor));
    paintIcon(painter, QStringLiteral("person"), side, 0.5, QColor::fromRgb(0xFFA3A4A8));
  }
}
