/*
 * Paints the contents of the timeline's lanes: speaker pills, the media strip with the recording's
 * waveform, and clips with their label, bars and badge. Each lane is painted from y = 0, so the
 * painter has to be moved to the lane beforehand, while x comes from the geometry. The order of
 * painting matters, because the strip and the band set composition modes that put later shapes
 * beneath earlier ones. Only what is near the view is handed to the painter, however long a clip
 * or the recording is.
 */
#include "ui_kit/views/editor/timeline/view/lane_pictures.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/speaker_pill_style.h"
#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/icons/orvo_icon.h"

namespace {

constexpr double clipHeight = TimelineGeometry::clipHeight;

QColor withOpacity(QColor color, double opacity) {
  color.setAlphaF(float(opacity));
  return color;
}

/// `color` with a tenth of the text's colour over it.
QColor hoveredColor(const QColor& color) {
  const QColor over = Theme::instance().textPrimary();
  const auto mix = [](float below, float above) { return below + (above - below) * 0.1f; };
  // The opacity stays that of `color`; only red, green and blue are mixed.
  return QColor::fromRgbF(mix(color.redF(), over.redF()), mix(color.greenF(), over.greenF()),
                          mix(color.blueF(), over.blueF()), color.alphaF());
}

/// A rounded box with a border of one pixel inside it.
void paintBox(QPainter& painter, const QRectF& box, double radius, const QColor& fill, const QColor& border) {
  // The border is a whole box under the fill and not a stroke, so nothing reaches outside `box`. A
  // translucent fill would let the border's colour through.
  painter.setPen(Qt::NoPen);
  painter.setBrush(border);
  painter.drawRoundedRect(box, radius, radius);
  painter.setBrush(fill);
  // The inner radius is one less, which keeps the border equally wide around the corners.
  painter.drawRoundedRect(box.adjusted(1, 1, -1, -1), std::max(0.0, radius - 1), std::max(0.0, radius - 1));
}

// `middle` is the middle of the line of text. With an ascent of 12 and a descent of 4 the baseline
// lies 4 below it, and the text takes up 8 on either side.
void paintText(QPainter& painter, double x, double middle, const QFont& font, const QColor& color,
               const QString& text) {
  const QFontMetricsF metrics(font);
  painter.setFont(font);
  painter.setPen(color);
  painter.drawText(QPointF(x, middle + (metrics.ascent() - metrics.descent()) / 2), text);
}

// The picture is made in the size it has on the device: 16 wide on a painter scaled by 2 gives 32
// pixels, so it isn't stretched.
void paintIcon(QPainter& painter, const QString& name, QRectF place, const QColor& color) {
  painter.drawImage(place,
                    OrvoIcon::picture(name, 1, qRound(place.width() * painter.transform().m11()), color));
}

/// The slots that lie in a stretch of time, with one more on each side.
std::vector<TimelineWaveformSlot> slotsIn(const WaveformSlots& waveform, Seconds from, Seconds to) {
  // The slots must be in ascending order of time, because the edges are found by binary search.
  const auto& all = waveform.items();
  const auto at = [&](Seconds time) {
    return std::ranges::lower_bound(all, time.count(), {}, &TimelineWaveformSlot::timelineSeconds);
  };
  const auto first = at(from), last = at(to);
  // With slots at 0, 1, 2, 3 and 4 s, the stretch from 1.5 to 2.5 s gives 1, 2 and 3. The outer
  // two let the waveform run on past both edges.
  return {first == all.begin() ? first : first - 1, last == all.end() ? last : last + 1};
}

/// Answers for ascending times whether they lie in one of the ranges.
class RangeWalk {
 public:
  // The ranges must be in order and outlive the walk, which keeps only iterators into them.
  explicit RangeWalk(const std::vector<TimeRange>& ranges) : next_(ranges.begin()), end_(ranges.end()) {}

  // A range that has been passed isn't looked at again, so an earlier time after a later one may
  // get a wrong no. The end doesn't belong to a range: 2 to 5 s contains 2 but not 5.
  bool contains(Seconds time) {
    while (next_ != end_ && next_->end <= time) next_++;
    return next_ != end_ && next_->start <= time;
  }

 private:
  std::vector<TimeRange>::const_iterator next_, end_;
};

/// What stands in for a noise clip's waveform until that has come: always the same bars, one every 3 pixels.
std::vector<TimelineWaveformSlot> placeholderNoise(TimeRange span, TimeRange visible,
                                                   double pixelsPerSecond) {
  constexpr int bars[] = {2,  10, 12, 12, 2,  10, 6,  2,  12, 16, 12, 16, 16, 10, 14, 10,
                          10, 14, 10, 14, 14, 10, 8,  8,  10, 10, 10, 12, 6,  6,  2,  6,
                          6,  6,  6,  6,  12, 10, 12, 8,  6,  10, 12, 16, 12, 16, 16, 10,
                          14, 10, 10, 14, 10, 14, 14, 10, 8,  8,  10, 10, 10, 12, 6,  6};
  // At 10 pixels a second a bar comes every 0.3 s. From 150 on the step stays at 0.02 s, so the
  // bars move further apart than 3 pixels.
  const double step = std::max(0.02, 3 / pixelsPerSecond);
  // Bars are counted from the start of the clip and not of the view, so they keep their place
  // while the timeline scrolls.
  const auto barAt = [&](Seconds time) { return qint64(std::floor((time - span.start).count() / step)); };
  std::vector<TimelineWaveformSlot> slots;
  for (qint64 i = std::max<qint64>(0, barAt(visible.start)); i <= barAt(std::min(visible.end, span.end));
       i++) {
    // The row of bars starts over when it is used up. A bar of 14 gives a reach of 0.5 up and
    // down.
    const double reach = bars[i % std::ssize(bars)] / 28.0;
    slots.push_back({span.start.count() + double(i) * step, -reach, reach});
  }
  return slots;
}

struct ClipLook {
  QColor fill, line, label;
  QString icon;
};

ClipLook lookOf(const ClipPiece& piece) {
  const Theme& theme = Theme::instance();
  const QString icon = piece.isNoise() ? QStringLiteral("volume_leveling") : QStringLiteral("music_note");
  if (piece.isPlainNoise()) return {theme.bg2(), theme.textTertiary(), theme.textSecondary(), icon};
  return {theme.brandTint(), theme.brandPrimary(), theme.brandPrimary(), icon};
}

/// The icon and the level at a clip's left edge. Gives the place where they end.
double paintClipLabel(QPainter& painter, double left, double width, const ClipLook& look, Decibels level) {
  const QFont& font = TextStyles::instance().bodyRegularXS.font;
  const QString text = QStringLiteral("%1 dB").arg(qRound(level.value));
  // The text begins at 26, after 6 of space, the icon's 16 and 4 more. A text 30 wide therefore
  // ends the label at 60.
  const double end = 26 + QFontMetricsF(font).horizontalAdvance(text) + 4;
  painter.save();
  // In a clip too narrow for it the label is cut off 2 pixels before the edge. The end that is
  // returned may then lie beyond the clip.
  if (end > width) painter.setClipRect(QRectF(left, 0, width - 2, clipHeight));
  paintIcon(painter, look.icon, {left + 6, (clipHeight - 16) / 2, 16, 16}, look.label);
  paintText(painter, left + 26, clipHeight / 2, font, look.label, text);
  painter.restore();
  return left + end;
}

/// How many clips lie here, in the corner at the right.
void paintStackBadge(QPainter& painter, double right, int count, const ClipLook& look) {
  const QFont& font = TextStyles::instance().bodyRegularXS.font;
  const QString text = QString::number(count);
  // The badge has 4 pixels on each side of the number and grows to the left, as its right edge is
  // fixed.
  const double width = QFontMetricsF(font).horizontalAdvance(text) + 8;
  paintBox(painter, {right - width, 0, width, 14}, 4, look.fill, look.line);
  paintText(painter, right - width + 4, 7, font, look.line, text);
}

/// The waveform in a clip from one x to another. Bars end where its rounded corners do.
void paintClipBars(QPainter& painter, std::pair<double, double> clip,
                   std::vector<TimelineWaveformSlot>& slots, double radius, const QColor& color,
                   const WaveformPresentation& presentation, const std::function<double(double)>& xOf) {
  const double left = clip.first + 1;
  const QSizeF box(clip.second - clip.first - 2, clipHeight - 2);  // Inside the border.
  const double middle = box.height() / 2, corner = radius - 1;
  for (TimelineWaveformSlot& slot : slots) {
    // `into` says how far a bar stands within the rounding of the nearer corner. It is 0 or less
    // along the straight part, where the bar keeps its full height.
    const double x = xOf(slot.timelineSeconds) - left, into = corner - std::min(x, box.width() - x);
    if (into <= 0) continue;
    // With a radius of 8 the corner inside the border is 7. A bar at x = 2 is 5 into it, the arc
    // leaves sqrt(49 - 25) = 4.9 there, and the bar may reach (13 - 7 + 4.9) / 13 = 0.84.
    const double most = (middle - corner + std::sqrt(std::max(0.0, corner * corner - into * into))) / middle;
    slot.minAmplitude = std::max(slot.minAmplitude, -most);
    slot.maxAmplitude = std::min(slot.maxAmplitude, most);
  }
  painter.save();
  // The painter now starts inside the border, which is why `left` is taken off each x below.
  painter.translate(left, 1);
  paintWaveformEnvelope(
      painter, box, [&color](double) { return color; }, presentation, slots,
      [&](double seconds) { return xOf(seconds) - left; }, 1);
  painter.restore();
}

void paintSpeakerPill(QPainter& painter, const SpeakerPill& pill, bool isHovered) {
  const Theme& theme = Theme::instance();
  const VideoTimelineSpeakerSegment& segment = pill.layout->segment;
  const SpeakerPillStyle style = segment.isUnassigned
                                     ? SpeakerPillStyle::unassigned(theme.roles())
                                     : SpeakerPillStyle::assigned(theme.dark(), segment.color);
  QColor fill = style.fill;
  if (isHovered) fill = segment.isUnassigned ? theme.hoverElevation(fill) : hoveredColor(fill);
  paintBox(painter, {pill.left, 0, pill.width, clipHeight}, pill.width >= 16 ? 8 : 3.5, fill, style.border);
  // A pill narrower than 40 shows only its colour. From 64 on the text gets 8 instead of 4 pixels
  // of space on each side.
  if (pill.width < 40) return;
  const double inset = pill.width >= 64 ? 8 : 4;
  const QFont& font = TextStyles::instance().bodyRegularM.font;
  // The text keeps to its box: 3 pixels from the top and 5 from the bottom.
  paintText(painter, pill.left + inset, 13, font, style.text,
            QFontMetricsF(font).elidedText(segment.label, Qt::ElideRight, pill.width - 2 * inset));
}

}  // namespace

void paintLaneBand(QPainter& painter, const TimelineGeometry& geometry, double height, const QColor& color) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing, false);
  // This puts the band beneath what is already there, so it has to be painted after the lane's
  // contents.
  painter.setCompositionMode(QPainter::CompositionMode_DestinationOver);
  // The band starts at the view's edge, or further right if the offset is negative: -30 gives 30.
  const double left = std::max(0.0, -geometry.scrollOffset);
  // Scrolled to the very end, with 6057 of content and an offset of 5057, the band stops at 984 in
  // a view of 1000.
  const double right = geometry.contentWidth() - TimelineGeometry::trailingInset - geometry.scrollOffset;
  painter.fillRect(QRectF(left, 0, std::min(right, geometry.viewportWidth) - left, height), color);
  painter.restore();
}

void paintSpeakerPills(QPainter& painter, const std::vector<SpeakerPill>& pills,
                       const SpeakerPillLayout* hovered) {
  // Those that fade come first, all that are equally clear in one picture: a painter hands each translucent
  // shape to other threads and waits for them.
  std::map<double, std::vector<const SpeakerPill*>> byOpacity;
  // The map goes from faint to clear, so pills with an opacity of 1 come last and lie on top.
  for (const SpeakerPill& pill : pills) byOpacity[pill.opacity].push_back(&pill);
  for (const auto& [opacity, group] : byOpacity) {
    if (opacity == 1) {
      for (const SpeakerPill* pill : group) paintSpeakerPill(painter, *pill, pill->layout == hovered);
      continue;
    }
    const QTransform toPixels = painter.transform();
    // The layer is as large as the device and has the painter's own transform, so its pills land
    // on the same pixels.
    QImage layer(painter.device()->width(), painter.device()->height(), QImage::Format_ARGB32_Premultiplied);
    layer.fill(Qt::transparent);
    QPainter onLayer(&layer);
    onLayer.setRenderHints(painter.renderHints());
    onLayer.setTransform(toPixels);
    // A pill that fades doesn't light up under the pointer.
    for (const SpeakerPill* pill : group) paintSpeakerPill(onLayer, *pill, false);
    onLayer.end();
    // The layer is already in device pixels, so the transform mustn't be applied a second time.
    painter.resetTransform();
    painter.setOpacity(opacity);
    painter.drawImage(0, 0, layer);
    painter.setOpacity(1);
    painter.setTransform(toPixels);
  }
}

std::vector<TimeRange> highlightedMusic(const std::vector<TimeRange>& music,
                                        std::optional<TimeRange> selected, TimeRange window) {
  std::vector<TimeRange> parts;
  for (const TimeRange& range : music) {
    if (range.end < window.start || range.start > window.end) continue;
    // Music that the selection doesn't touch stays whole. Of 10 to 30 s with 15 to 20 s selected,
    // 10 to 15 s and 20 to 30 s remain, and nothing remains of music that lies wholly within the
    // selection.
    if (!selected || !range.overlaps(*selected)) {
      parts.push_back(range);
      continue;
    }
    if (range.start < selected->start) parts.push_back({range.start, selected->start});
    if (range.end > selected->end) parts.push_back({selected->end, range.end});
  }
  return parts;
}

void paintMediaStrip(QPainter& painter, const TimelineGeometry& geometry, double height,
                     const MediaStripContent& content, const WaveformPresentation& presentation) {
  const Theme& theme = Theme::instance();
  // Without a scale or a duration no time has a place, so only the band is painted.
  if (geometry.isEmpty()) return paintLaneBand(painter, geometry, height, theme.bg2());
  const TimeRange window = geometry.visible();
  const auto highlight = [&](const TimeRange& range, double narrowest, const QColor& color) {
    if (range.isEmpty() || range.end < window.start || range.start > window.end) return;
    // Zoomed in on hours of sound, the far edges lie beyond what a painter can count.
    const double left = std::max(geometry.xOf(range.start), -8.0);
    // The least width counts from the true start, so a range one pixel wide at x = 100 goes from
    // 100 to 104 if 4 is the narrowest.
    const double right = std::max(geometry.xOf(range.end), geometry.xOf(range.start) + narrowest);
    paintWaveformHighlight(painter, {left, 0, std::min(right, geometry.viewportWidth + 8) - left, height},
                           color);
  };

  const QColor plain = theme.textSecondary(), quiet = theme.textTertiary();
  // The walk only goes forward, so the colours have to be asked for in ascending order of time.
  RangeWalk music(content.music);
  const auto colorOf = [&](double seconds) {
    // With a selection only the sound within it stands out. Without one it is all but the music.
    if (content.selected) return content.selected->contains(Seconds(seconds)) ? plain : quiet;
    return music.contains(Seconds(seconds)) ? quiet : plain;
  };
  // On an empty picture this looks like blending, which costs far more for thousands of thin shapes.
  painter.setCompositionMode(QPainter::CompositionMode_Source);
  paintWaveformEnvelope(
      painter, {geometry.viewportWidth, height}, colorOf, presentation,
      slotsIn(content.slots, window.start, window.end),
      [&](double seconds) { return geometry.xOf(Seconds(seconds)); }, 1);

  // From here on each shape goes beneath the earlier ones: the waveform is on top, then the
  // selection, the imported ranges and at last the band.
  painter.setCompositionMode(QPainter::CompositionMode_DestinationOver);
  if (content.selected) highlight(*content.selected, 4, theme.brandPrimary());
  for (const TimeRange& range : content.imported) highlight(range, 6, theme.brandPrimary());
  paintLaneBand(painter, geometry, height, theme.bg2());

  // Back to painting on top, so these marks cover the waveform as well.
  painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
  for (const TimeRange& range : highlightedMusic(content.music, content.selected, window))
    highlight(range, 6, plain);
  painter.setPen(Qt::NoPen);
  painter.setBrush(withOpacity(QColor::fromRgb(0xFF22C55E), 0.9));
  for (const TimeRange& range : content.coverage)
    if (!range.isEmpty() && range.end >= window.start && range.start <= window.end)
      painter.drawRoundedRect(
          QRectF(geometry.xOf(range.start), 0, std::max(2.0, geometry.widthOf(range.length())), 4), 1, 1);
}

void paintClips(QPainter& painter, const TimelineGeometry& geometry,
                const std::vector<const ClipPiece*>& pieces, const ClipPiece* hovered,
                const TimelineWaveforms& waveforms, const TimelineLevels& levels,
                const WaveformPresentation& presentation) {
  for (const ClipPiece* piece : pieces) {
    const double left = geometry.xOf(piece->span.start);
    // The pixel taken off leaves a gap to a clip that follows directly.
    const double width = std::max(TimelineGeometry::smallestClip, ClipLanes::widthOf(*piece, geometry) - 1);
    // A clip of the smallest width, 8, gets a radius of 4, so its two corners just meet.
    const double radius = std::min(8.0, width / 2);
    const ClipLook look = lookOf(*piece);
    const QColor fill = piece == hovered && !piece->isOnlyDetected() ? hoveredColor(look.fill) : look.fill;
    // Of a clip that is far longer than the view only what is near shows.
    const double from = std::max(left, -16.0), to = std::min(left + width, geometry.viewportWidth + 16);
    // The box ends up to 16 pixels outside the view. With a radius of at most 8, the corners of a
    // clip that was cut there stay out of sight.
    paintBox(painter, {from, 0, to - from, clipHeight}, radius, fill, look.line);
    // Bars keep out of the text.
    const double barsFrom = width + 1 > labelledClipWidth
                                ? paintClipLabel(painter, left, width, look, levels.of(piece->level))
                                : left;

    // This begins after the label or at the view's left edge, whichever is later, and is empty
    // when the label fills the clip.
    const TimeRange visible{std::max(piece->span.start, geometry.timeAt(std::max(0.0, barsFrom))),
                            std::min(piece->span.end, geometry.timeAt(geometry.viewportWidth))};
    if (!visible.isEmpty()) {
      const auto waveform = waveforms.clip(*piece);
      // The slots still have the times at which they were asked for. With a shift of 5 s, what
      // shows at 20 to 30 s is looked up at 15 to 25 s, and the shift is added again for x.
      auto slots = slotsIn(waveform.slots, visible.start - waveform.shift, visible.end - waveform.shift);
      const bool isMissing = slots.empty() && piece->isNoise();
      if (isMissing) slots = placeholderNoise(piece->clip, visible, geometry.pixelsPerSecond);
      paintClipBars(painter, {from, to}, slots, radius, look.line, presentation,
                    [&, shift = isMissing ? Seconds(0) : waveform.shift](double seconds) {
                      return geometry.xOf(Seconds(seconds) + shift);
                    });
    }
    // Painted last, so that the badge lies over the bars.
    if (piece->stack > 1) paintStackBadge(painter, left + width, piece->stack, look);
  }
}
