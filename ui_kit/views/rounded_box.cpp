/*
 * Paints rounded boxes into pictures and shows them as nine-patch nodes. picture() lays shadow,
 * fill and border over each other and keeps the result in a cache by look, size and scale. Where
 * the node may stretch, node() asks only for a box large enough for its corners, so large boxes of
 * one look share one cached picture, while each node gets its own texture. Both rely on margin()
 * for where the box lies within the picture.
 */
#include "ui_kit/views/rounded_box.h"

#include <QCache>
#include <QPainter>
#include <QSGNinePatchNode>
#include <algorithm>
#include <cmath>
#include <vector>

#include "ui_kit/views/picture_item.h"

namespace {

// Blurs each row in place from a copy that has `reach` zeros on both sides, so what lies past the
// edge counts as clear and the inner loop needs no test. With 7 weights, reach is 3 and row[x + 3]
// is pixel x itself.
void blurRows(std::vector<float>& pixels, int width, int height, const std::vector<float>& kernel) {
  const size_t reach = kernel.size() / 2;
  std::vector<float> row(width + 2 * reach);
  for (int y = 0; y < height; y++) {
    float* line = &pixels[size_t(y) * width];
    std::copy(line, line + width, row.begin() + reach);
    std::fill(line, line + width, 0.f);
    // Weight by weight: so the compiler adds up several pixels at once.
    for (size_t k = 0; k < kernel.size(); k++)
      for (int x = 0; x < width; x++) line[x] += row[x + k] * kernel[k];
  }
}

std::vector<float> transposed(const std::vector<float>& pixels, int width, int height) {
  std::vector<float> result(pixels.size());
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) result[size_t(x) * height + y] = pixels[size_t(y) * width + x];
  return result;
}

/// Gives the picture's opacity soft edges, and the colour.
void soften(QImage& image, double sigma, QColor color) {
  const int width = image.width(), height = image.height();
  std::vector<float> pixels(size_t(width) * height);
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) pixels[size_t(y) * width + x] = qAlpha(image.pixel(x, y)) / 255.f;
  // Three sigmas to each side and one in the middle: a sigma of 7.5 gives 2 * 23 + 1 = 47 weights.
  // They are then divided by their sum, so that an evenly opaque area keeps its opacity.
  std::vector<float> kernel(2 * qCeil(sigma * 3) + 1);
  float sum = 0;
  for (int i = 0, middle = int(kernel.size()) / 2; i < int(kernel.size()); i++)
    sum += kernel[i] = float(std::exp(-(i - middle) * (i - middle) / (2 * sigma * sigma)));
  for (float& weight : kernel) weight /= sum;
  // A Gaussian blur can be done across and then down. The picture is turned in between, so that
  // columns lie in rows too, and width and height change places until it is turned back.
  blurRows(pixels, width, height, kernel);
  pixels = transposed(pixels, width, height);
  blurRows(pixels, height, width, kernel);
  pixels = transposed(pixels, height, width);
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) {
      const float alpha = pixels[size_t(y) * width + x] * float(color.alphaF());
      image.setPixel(x, y,
                     qPremultiply(qRgba(color.red(), color.green(), color.blue(), int(alpha * 255 + 0.5f))));
    }
}

struct Key {
  RoundedBox box;
  QSize size;
  double scale;

  bool operator==(const Key&) const = default;
};

size_t qHash(const Key& key, size_t seed) {
  const RoundedBox& box = key.box;
  return qHashMulti(seed, box.radius, box.fill.rgba(), box.border.rgba(), box.shadow.rgba(), box.blur,
                    box.shadowY, box.hollow, key.size.width(), key.size.height(), key.scale);
}

}  // namespace

// A blur of 15 and a shadowY of 4 need 26.5, thus 27 pixels. The blur is two sigmas, so 1.5 of it
// is the three sigmas that soften() reaches.
int RoundedBox::margin() const {
  // At least a pixel: an edge that lies between two pixels of the screen would lose its border.
  return shadow.alpha() > 0 ? qCeil(blur * 1.5 + std::abs(shadowY)) : 1;
}

QImage RoundedBox::picture(QSize box, double scale) const {
  // The cost of an entry is its size in bytes, so the cache holds up to 8 MiB.
  static QCache<Key, QImage> cache(8 << 20);
  const Key key{*this, box, scale};
  if (const QImage* known = cache.object(key)) return *known;

  const int around = margin();
  QImage image((QSizeF(box + QSize(2 * around, 2 * around)) * scale).toSize(),
               QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  const double corner = std::min({radius, box.width() / 2.0, box.height() / 2.0});
  const auto draw = [&](const QColor& color, double down, QPainter::CompositionMode mode) {
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setCompositionMode(mode);
    painter.scale(scale, scale);
    painter.setBrush(color);
    painter.setPen(Qt::NoPen);
    painter.drawRoundedRect(QRectF(around, around + down, box.width(), box.height()), corner, corner);
  };
  if (shadow.alpha() > 0) {
    // Only the opacity of this black box counts: soften() replaces the colour.
    draw(Qt::black, shadowY, QPainter::CompositionMode_SourceOver);
    soften(image, blur / 2 * scale, shadow);
    // Cuts the box out at its own place, not the shadow's. This must come before fill and border,
    // or it would erase them.
    if (hollow) draw(Qt::black, 0, QPainter::CompositionMode_DestinationOut);
  }
  if (fill.alpha() > 0) draw(fill, 0, QPainter::CompositionMode_SourceOver);
  if (border.alpha() > 0) {
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(scale, scale);
    painter.setPen(QPen(border, 1));
    // The pen reaches half a pixel to both sides of its line. Half a pixel further in, it covers
    // just the outermost pixel of the box.
    painter.drawRoundedRect(QRectF(around + 0.5, around + 0.5, box.width() - 1, box.height() - 1),
                            corner - 0.5, corner - 0.5);
  }
  // The cache owns this copy and deletes it at once if it alone exceeds the limit, so the local
  // image is returned.
  cache.insert(key, new QImage(image), int(image.sizeInBytes()));
  return image;
}

QSGNode* RoundedBox::node(QQuickWindow* window, QSGNode* before, QRectF place) const {
  auto* node = static_cast<QSGNinePatchNode*>(before);
  if (place.isEmpty() || (fill.alpha() == 0 && border.alpha() == 0 && shadow.alpha() == 0)) {
    delete node;
    return nullptr;
  }
  if (!node) node = window->createNinePatchNode();
  const double scale = window->effectiveDevicePixelRatio();
  // Room for two corners, each with the shadow's reach inwards: a radius of 12 and a margin of 1
  // give 28.
  const int around = margin(), longest = 2 * (qCeil(radius) + around) + 2;
  // The software renderer counts the padding in pixels of the picture. Where a point has more of them than
  // one, it gets a picture that needn't stretch.
  const bool stretches =
      scale == 1 || window->rendererInterface()->graphicsApi() != QSGRendererInterface::Software;
  const QSize whole(qRound(place.width()), qRound(place.height()));
  const QSize box = stretches ? whole.boundedTo({longest, longest}) : whole;
  // The node deletes its texture: one per item, never a shared one.
  node->setTexture(window->createTextureFromImage(picture(box, scale)));
  node->setBounds(place.adjusted(-around, -around, around, around).translated(pixelNudge));
  node->setDevicePixelRatio(scale);
  if (!stretches) {
    node->setPadding(0, 0, 0, 0);
    node->update();
    return node;
  }
  // Whole pixels with one between them: the software renderer leaves gaps at anything else.
  const int left = around + (box.width() - 1) / 2, top = around + (box.height() - 1) / 2;
  // For a box of 28 with a margin of 1, left is 14 and right 15 of 30 pixels: one is left to
  // stretch.
  node->setPadding(left, top, 2 * around + box.width() - 1 - left, 2 * around + box.height() - 1 - top);
  node->update();
  return node;
}
