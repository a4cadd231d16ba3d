/*
 * Finds an SVG drawing by its name, scales its lines, renders it at the size the screen needs and
 * tints it. A changed property emits changed, whose handler updates the implicit size and asks for
 * a repaint; the picture(scale) override then works out the side in device pixels and turns to the
 * static picture(). That one keeps its results in a cache and makes a tinted picture from the
 * cached one in its own colours, so a second colour needs no second rendering.
 */
#include "ui_kit/views/icons/orvo_icon.h"

#include <QCache>
#include <QDir>
#include <QFile>
#include <QPainter>
#include <QQmlInfo>
#include <QRegularExpression>
#include <QSvgRenderer>
#include <cmath>

namespace {

const QString folder = QStringLiteral(":/ui_kit/assets/icons/");

// "assets/icons/icon_copy.svg", "icon_copy" and "copy" all lead to icon_copy.svg in the folder.
// The directories go first, as the prefix can be recognised only at the beginning.
QString fileOf(QString name) {
  name = name.section(QLatin1Char('/'), -1);
  if (name.startsWith(QLatin1String("icon_"))) name.remove(0, 5);
  if (name.endsWith(QLatin1String(".svg"))) name.chop(4);
  return folder + QStringLiteral("icon_%1.svg").arg(name);
}

/// At most 4 decimals, none of them a trailing zero.
QString strokeWidth(double width) { return QString::number(std::round(width * 1e4) / 1e4, 'g', 12); }

// A side of 16 is drawn at 64 and shrunk to a quarter, while 56 is drawn as it is.
QImage drawn(const QByteArray& svg, int side) {
  // A painter draws lines of one pixel or less in a rough way, the slanted ones too faint: small icons are
  // drawn large and shrunk.
  const int large = side < 32 ? 4 * side : side;
  QImage image(large, large, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QSvgRenderer drawing(svg);
  drawing.setAspectRatioMode(Qt::KeepAspectRatio);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  drawing.render(&painter, image.rect());
  painter.end();
  return image.scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

}  // namespace

OrvoIcon::OrvoIcon(QQuickItem* parent) : PictureItem(parent) {
  setImplicitSize(pixels(size_), pixels(size_));
  // size and strokeScale have no setter here: their MEMBER properties emit changed when they are
  // written from QML, so this one handler serves them as well as the name and the colour.
  connect(this, &OrvoIcon::changed, this, [this] {
    setImplicitSize(pixels(size_), pixels(size_));
    repaint();
  });
}

void OrvoIcon::setName(const QString& name) {
  if (name == name_) return;
  name_ = name;
  Q_EMIT changed();
}

void OrvoIcon::setColor(const QColor& color) {
  if (color == color_) return;
  color_ = color;
  Q_EMIT changed();
}

int OrvoIcon::pixels(OrvoIconSize size) {
  // Indexed by the enum's value, so the order must be that of OrvoIconSizes::Value: Regular is 2
  // and gives 24.
  constexpr int sides[] = {14, 16, 24, 56};
  return sides[size];
}

QStringList OrvoIcon::names() {
  QStringList names = QDir(folder).entryList({QStringLiteral("icon_*.svg")}, QDir::Files, QDir::Name);
  // Takes off the 5 characters of "icon_" and the 4 of ".svg": of the 13 in "icon_copy.svg" the 4
  // of "copy" stay.
  for (QString& name : names) name = name.mid(5, name.size() - 9);
  return names;
}

// Works in two passes. The first multiplies the widths that are written down; the second gives
// stroked shapes without one a width of `scale`, because SVG's default is 1. The other way round,
// an added 1.5 would be multiplied again to 2.25.
QByteArray OrvoIcon::withScaledStrokes(const QByteArray& svg, double scale) {
  if (scale == 1) return svg;
  static const QRegularExpression width(QStringLiteral("stroke-width=\"([0-9.]+)\""));
  static const QRegularExpression shape(
      QStringLiteral("<(path|line|circle|ellipse|rect|polyline|polygon)\\b[^>]*?/?>"));
  static const QRegularExpression stroked(QStringLiteral("\\sstroke=\"(?!none)[^\"]"));
  const auto replaceAll = [](const QString& text, const QRegularExpression& pattern,
                             const auto& replacement) {
    QString result;
    // `end` is where the last match stopped. The text between matches is copied as it stands, and
    // so is the rest after the loop.
    qsizetype end = 0;
    for (auto matches = pattern.globalMatch(text); matches.hasNext();) {
      const auto match = matches.next();
      result += QStringView(text).mid(end, match.capturedStart() - end);
      result += replacement(match);
      end = match.capturedEnd();
    }
    return result += QStringView(text).mid(end);
  };
  const QString scaled = replaceAll(QString::fromUtf8(svg), width, [scale](const auto& match) {
    return QStringLiteral("stroke-width=\"%1\"").arg(strokeWidth(match.captured(1).toDouble() * scale));
  });
  return replaceAll(scaled, shape,
                    [scale](const auto& match) {
                      QString tag = match.captured();
                      if (tag.contains(QLatin1String("stroke-width")) || !tag.contains(stroked)) return tag;
                      // The attribute goes in before the closing "/>" or ">", so both ways of
                      // ending a tag stay valid.
                      const qsizetype end =
                          tag.endsWith(QLatin1String("/>")) ? tag.size() - 2 : tag.size() - 1;
                      return tag.insert(end, QStringLiteral(" stroke-width=\"%1\"").arg(strokeWidth(scale)));
                    })
      .toUtf8();
}

QImage OrvoIcon::picture(const QString& name, double strokeScale, int side, const QColor& color) {
  // The limit is in bytes, as each entry is inserted with its image's size as its cost: 8 MiB in
  // total, where a picture of 24 by 24 takes 2304.
  static QCache<QString, QImage> cache(8 << 20);
  const QString key = name + QLatin1Char(' ') + QString::number(strokeScale) + QLatin1Char(' ') +
                      QString::number(side) + QLatin1Char(' ') + QString::number(color.rgba());
  if (const QImage* known = cache.object(key)) return *known;
  QImage image;
  if (color.alpha() > 0) {
    // Calls itself with the default transparent colour, which takes the other branch, so it goes
    // one level deep. Painting then detaches this image from the cached one, which keeps its own
    // colours.
    image = picture(name, strokeScale, side);
    if (image.isNull()) return {};
    QPainter painter(&image);
    // SourceIn keeps the alpha of the drawing and takes the colour from the fill, so smooth edges
    // stay smooth.
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(image.rect(), color);
  } else {
    QFile file(fileOf(name));
    if (!file.open(QFile::ReadOnly)) return {};
    image = drawn(withScaledStrokes(file.readAll(), strokeScale), side);
  }
  // The cache owns the copy and may drop it at once if it is too large; the image returned stays
  // valid, as it holds the shared pixels itself.
  cache.insert(key, new QImage(image), int(image.sizeInBytes()));
  return image;
}

QRectF OrvoIcon::pictureBounds() const {
  const double side = std::min(width(), height());
  // Centres the square: a box of 40 by 24 gives a side of 24 that begins at x 8, y 0.
  return {(width() - side) / 2, (height() - side) / 2, side, side};
}

QImage OrvoIcon::picture(double scale) const {
  const int side = int(std::lround(pictureBounds().width() * scale));
  // An icon without a name or an area is simply empty. The warning below is for names that lead to
  // no file.
  if (name_.isEmpty() || side <= 0) return {};
  const QImage image = picture(name_, strokeScale_, side, color_);
  if (image.isNull()) qmlWarning(this) << "There is no icon named " << name_;
  return image;
}
