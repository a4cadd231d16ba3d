/*
 * Puts the pooled views that stand among the words where the text is now, for the part of the
 * column in sight. It gathers the keys in view, first segments split into heads and imports, then
 * units with markers, and gives them to the pools with a function that fills and positions an item
 * for its key. Places are measured in the text column and turned into the surface's by fromColumn.
 */
#include "ui_kit/views/selectable/surface/views_in_text.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/views/selectable/transcript_surface.h"

namespace {
/// A property keeps its equal value, so that nothing that is bound to it wakes.
template <class Value>
void give(QQuickItem* item, const char* name, const Value& value) {
  if (item->property(name).value<Value>() != value) item->setProperty(name, QVariant::fromValue(value));
}
}  // namespace

void ViewsInText::place(TranscriptSurface& surface) {
  TranscriptFlow& flow = surface.flow();
  const auto& segments = flow.transcript().segments();
  std::vector<int> shownHeads, shownImports;
  if (!segments.empty())
    for (int i = flow.segmentAt(surface.columnY(0)); i <= flow.segmentAt(surface.columnY(surface.height()));
         ++i)
      (segments[i].isImported ? shownImports : shownHeads).push_back(i);
  // The index is checked against the present segments, since another kind of segment may stand
  // there now. The search keeps an import that is also in sight from being listed twice.
  if (keptImport >= 0 && keptImport < int(segments.size()) && segments[keptImport].isImported &&
      std::ranges::find(shownImports, keptImport) == shownImports.end())
    shownImports.push_back(keptImport);
  const auto placeSegment = [&](QQuickItem* item, int index) {
    give(item, "segment", segments[index]);
    item->setWidth(flow.width());
    const QPointF at = surface.fromColumn(QPointF(0, flow.segment(index).top));
    item->setPosition({at.x(), std::round(at.y())});
  };
  // These values come from the first key alone; placeSegment gives each item its own segment.
  const auto initial = [&](const std::vector<int>& keys) {
    return keys.empty() ? QVariantMap()
                        : QVariantMap{{"segment", QVariant::fromValue(segments[keys.front()])}};
  };
  heads.show(&surface, shownHeads, initial(shownHeads), placeSegment);
  imports.show(&surface, shownImports, initial(shownImports), [&](QQuickItem* item, int index) {
    placeSegment(item, index);
    const WordRange words = segments[index].words;
    const auto caret = surface.selection().anchor();
    // An import also counts as selected when only the anchor lies in it, as after a click that
    // selected nothing.
    give(item, "selected", surface.colors().selection.overlaps(words) || (caret && caret->overlaps(words)));
  });

  if (!markers.component() || flow.lines().empty()) return;
  std::vector<quint64> units;
  std::map<quint64, QRectF> places;
  for (int line = flow.lineAt(surface.columnY(0)); line <= flow.lineAt(surface.columnY(surface.height()));
       ++line)
    for (const InlineSpan& span : flow.spansOf(line))
      if (span.kind == InlineSpan::Marker && span.width > 0) {
        const quint64 unit = flow.transcript().word(span.word).unitId.value;
        units.push_back(unit);
        // A span's offset counts from the start of its line, characterRect from the start of the
        // whole text.
        places[unit] = surface.fromColumn(flow.characterRect(flow.lines()[line].start + span.offset));
      }
  markers.show(&surface, units, {{"unitId", QString()}}, [&](QQuickItem* item, quint64 unit) {
    give(item, "unitId", QString::number(unit));
    const QRectF& place = places[unit];
    item->setPosition({place.left(), std::round(place.center().y() - item->height() / 2)});
  });
}
