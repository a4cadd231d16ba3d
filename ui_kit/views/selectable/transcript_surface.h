#pragma once

#include <QtQml/qqmlregistration.h>

#include "core/waiting/clock.h"
#include "ui_kit/views/selectable/inline_correction.h"
#include "ui_kit/views/selectable/multi_segment_selection_controller.h"
#include "ui_kit/views/selectable/open_edit.h"
#include "ui_kit/views/selectable/pause_drag.h"
#include "ui_kit/views/selectable/selection_menus.h"
#include "ui_kit/views/selectable/steady_text.h"
#include "ui_kit/views/selectable/surface/line_pictures.h"
#include "ui_kit/views/selectable/surface/views_in_text.h"
#include "ui_kit/views/selectable/text_use.h"
#include "ui_kit/views/selectable/transcript_colors.h"
#include "ui_kit/views/selectable/transcript_flow.h"
#include "ui_kit/views/selectable/trim_drag.h"
#include "ui_kit/window/press_monitor.h"

/// The whole transcript in one scrolling item. Changes of words, width, colours and offset are collected;
/// once a frame the lines in sight are worked out, and those that look different are painted.
///
/// Rectangles and points that it gives and takes count in the item itself, unless they say otherwise.
class TranscriptSurface : public ComposingItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double contentY READ contentY NOTIFY scrolled)
  Q_PROPERTY(double contentHeight READ contentHeight NOTIFY contentHeightChanged)
  /// Around the column of text. The text scrolls under the upper and the lower one.
  Q_PROPERTY(double leftPadding MEMBER leftPadding_ NOTIFY paddingChanged)
  Q_PROPERTY(double rightPadding MEMBER rightPadding_ NOTIFY paddingChanged)
  Q_PROPERTY(double topPadding MEMBER topPadding_ NOTIFY paddingChanged)
  Q_PROPERTY(double bottomPadding MEMBER bottomPadding_ NOTIFY paddingChanged)
  Q_PROPERTY(double textScale READ textScale WRITE setTextScale NOTIFY styleChanged)
  /// How many times as high as its letters a line is.
  Q_PROPERTY(double lineHeight READ lineHeight WRITE setLineHeight NOTIFY styleChanged)
  /// Heights of the views below.
  Q_PROPERTY(double headHeight READ headHeight WRITE setHeadHeight NOTIFY styleChanged)
  Q_PROPERTY(double importHeight READ importHeight WRITE setImportHeight NOTIFY styleChanged)
  /// The view above a segment's text, and the one that stands for imported sound. Both get `segment`; the
  /// latter learns with `selected` whether the selection goes over it, or the caret stands there.
  Q_PROPERTY(QQmlComponent* head READ head WRITE setHead NOTIFY componentsChanged)
  Q_PROPERTY(QQmlComponent* importChip READ importChip WRITE setImportChip NOTIFY componentsChanged)
  /// The view beside a unit for which setMarkers() made room. It gets `unitId` as text.
  Q_PROPERTY(QQmlComponent* marker READ marker WRITE setMarker NOTIFY componentsChanged)

  Q_PROPERTY(SelectionMenus* menus READ menus CONSTANT)
  Q_PROPERTY(InlineCorrection* correction READ correction CONSTANT)
  Q_PROPERTY(OpenEdit* openEdit READ openEdit CONSTANT)
  /// Where things stand in the window, for what opens beside them. An edit out of sight has no place.
  Q_PROPERTY(QRectF selectionPlace READ selectionPlace NOTIFY placed)
  Q_PROPERTY(QRectF editPlace READ editPlace NOTIFY placed)
  /// In the item itself.
  Q_PROPERTY(QRectF fieldPlace READ fieldPlace NOTIFY placed)
  /// The words at which one types, or the edge behind which they are.
  Q_PROPERTY(QRectF typingPlace READ typingPlace NOTIFY placed)
  Q_PROPERTY(double fieldWidth READ fieldWidth WRITE setFieldWidth NOTIFY placed)
  Q_PROPERTY(QRectF trimStart READ trimStart NOTIFY placed)
  Q_PROPERTY(QRectF trimEnd READ trimEnd NOTIFY placed)
  Q_PROPERTY(TextUse* use READ use CONSTANT)

 public:
  enum class ScrolledBy { User, View };

  explicit TranscriptSurface(QQuickItem* parent = nullptr);
  ~TranscriptSurface() override;

  /// Before the first frame. `actions` must outlive this item, or be taken away first.
  void setActions(TextActions* actions);
  void setStrings(const TranscriptMenuStrings& strings);

  // What is shown

  const ShownTranscript& transcript() const { return flow_.transcript(); }
  /// The top line stays where it is. What is selected or being corrected stays with its words.
  void setTranscript(const ShownTranscript& transcript);
  /// Whether the words that are being corrected are others there.
  bool losesCorrection(const ShownTranscript& next) const;
  /// Others are about to be set: a press that comes soon after that means what stands there now.
  /// `isAskedFor`: by an edit of one's own.
  void keepSeen(bool isAskedFor) { steady_.seen().keep(toColumn({}), height(), isAskedFor); }
  /// Lays out what will be set first. The window goes on meanwhile, however long the text is.
  Task<> prepare(TranscriptSnapshot transcript);
  /// The word under the playhead, where keys begin. It is marked unless something else stands out.
  void setPlayhead(std::optional<qint64> stateIndex, bool isPlaying, bool isMarked = true);
  void setSearchHits(std::vector<SearchHit> hits, int active);
  /// The pending group that the person works on.
  void setActiveGroup(std::optional<GroupId> group);
  /// Words whose sound is being made, beside those that say so themselves.
  void setProcessing(std::vector<WordRange> words);
  /// Marks what an undo or a redo changed, and lets the mark go.
  void setUndone(WordRange words, double opacity);
  /// Room for markers beside units; 0 hides a pause that another marker covers.
  void setMarkers(QHash<UnitId, float> widths);

  // Scrolling

  double contentY() const { return contentY_; }
  double contentHeight() const { return topPadding_ + flow_.height() + bottomPadding_; }
  /// Keeps to the content.
  void scrollTo(double y, ScrolledBy by);
  /// The offset that brings a height of the text column to the item's top.
  double offsetOf(double y) const { return y + topPadding_; }
  /// The height of the text column that stands at a height of the item.
  double columnY(double y) const { return y + contentY_ - topPadding_; }
  QPointF toColumn(QPointF point) const { return {point.x() - leftPadding_, columnY(point.y())}; }
  QPointF fromColumn(QPointF point) const {
    return {point.x() + leftPadding_, point.y() + topPadding_ - contentY_};
  }
  QRectF fromColumn(const QRectF& rect) const { return {fromColumn(rect.topLeft()), rect.size()}; }

  // Parts

  TranscriptFlow& flow() { return flow_; }
  const TranscriptColors& colors() const { return colors_; }
  MultiSegmentSelectionController& selection() { return selection_; }
  SelectionMenus* menus() { return &menus_; }
  InlineCorrection* correction() { return &correction_; }
  OpenEdit* openEdit() { return &openEdit_; }
  TextHand& hand() { return hand_; }
  TextUse* use() { return &use_; }
  /// A key or a menu goes on with the words: what was kept from a hand comes, and the text moves as they want
  /// it.
  void goOn();
  /// For what stands over the text and is used: what was marked or corrected below it is left.
  Q_INVOKABLE void leave();

  /// Where keys begin: at the caret, or without one at the word under the playhead.
  std::optional<WordRange> caretOrPlayhead() const;
  /// Opens an edit's popover, at once or when it comes into sight.
  void showEdit(EditId edit, OpenEdit::Comes how = OpenEdit::Comes::ByHand);
  QRectF editPlace();
  /// With nothing marked, keys, letters and the clipboard are about the proposed edit that one has opened. It
  /// can only be decided on: says so.
  bool refusesOpenEdit(WordRange marked) const;
  /// Opens the correction of the selected words, with `typed` in their place when it is given. False: there
  /// is nothing to correct.
  bool beginCorrection(std::optional<QString> typed = {});
  /// The part of some words that is in sight, in the window. Empty when none is.
  QRectF placeOf(WordRange words);
  /// Shows that a word refuses an edit.
  void shakeWord(int word);
  /// Pauses on screen whose length can be changed.
  std::vector<int> pausesInSight();
  QString pauseName(int word) const;
  /// These pauses aren't silent.
  void addSoundingPauses(const QList<UnitId>& pauses);
  /// The view of this segment stays when it scrolls away: it has the pointer. -1 for none.
  void keepSegment(int segment);
  /// The pause whose counter is open stands out.
  void setAdjustedPause(std::optional<UnitId> pause) {
    colors_.adjustedPause = pause;
    polish();
  }
  /// Asks for the counter of a pause, unless its length can't be changed now.
  void adjustPause(int word);
  /// Asks for another length of a pause.
  void resizePause(int word, Milliseconds length);

 Q_SIGNALS:
  void scrolled(TranscriptSurface::ScrolledBy by);
  void contentHeightChanged();
  void paddingChanged();
  void styleChanged();
  void componentsChanged();
  /// Everything stands where it will be in the next picture.
  void placed();
  /// The pointer is at a pause, whose name it will show.
  void pauseHovered(int word);
  /// An input method has put letters together.
  void typed(const QString& text);
  /// A pause's counter is to open.
  void pauseAdjustRequested(int word);

 protected:
  void componentComplete() override;
  void updatePolish() override;
  QSGNode* updatePaintNode(QSGNode* node, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  void wheelEvent(QWheelEvent* event) override;
  /// The views in the text move with it: they get only those presses that are meant for them.
  bool childMouseEventFilter(QQuickItem* view, QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseUngrabEvent() override;
  void hoverMoveEvent(QHoverEvent* event) override;
  void hoverLeaveEvent(QHoverEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

 private:
  double textScale() const { return textScale_; }
  void setTextScale(double scale);
  double lineHeight() const { return lineHeight_; }
  void setLineHeight(double factor);
  double headHeight() const { return flow_.style().headHeight; }
  void setHeadHeight(double height);
  double importHeight() const { return flow_.style().importHeight; }
  void setImportHeight(double height);
  QQmlComponent* head() const { return views_.heads.component(); }
  void setHead(QQmlComponent* component);
  QQmlComponent* importChip() const { return views_.imports.component(); }
  void setImportChip(QQmlComponent* component);
  QQmlComponent* marker() const { return views_.markers.component(); }
  void setMarker(QQmlComponent* component);
  QRectF selectionPlace();
  QRectF fieldPlace();
  QRectF typingPlace();
  /// In the window, as the next one.
  QRectF placeOrEdge(WordRange words);
  double fieldWidth() const { return fieldWidth_; }
  void setFieldWidth(double width);
  QRectF trimStart() const { return handlePlace(TrimDrag::Edge::Start); }
  QRectF trimEnd() const { return handlePlace(TrimDrag::Edge::End); }
  QRectF handlePlace(TrimDrag::Edge edge) const;

  void updateStyle();
  void updateColors();
  void updateEmphasis();
  void updateField();
  void updatePulse();
  void hoverAt(QPointF point);
  void updateTooltip(std::optional<int> pause);
  /// What a press at this place of the item means in the text column.
  QPointF meantAt(QPointF place, Milliseconds time);
  void moveHand();
  void scrollWhileSelecting();
  void showMusicNotice(int word);
  /// `run`: the only one of the edit's that stands out.
  std::optional<TranscriptColors::Emphasis> emphasisOf(std::optional<EditId> edit,
                                                       const std::optional<TextEdit>& run = {}) const;

  Clock& clock_;
  TranscriptFlow flow_;
  TranscriptColors colors_;
  MultiSegmentSelectionController selection_;
  TrimDrag trim_;
  PauseDrag pauseDrag_;
  TextHand hand_;
  SteadyText steady_;
  InlineCorrection correction_;
  SelectionMenus menus_;
  OpenEdit openEdit_;
  TextUse use_;
  TextActions* actions_ = nullptr;

  LinePictures pictures_;
  ViewsInText views_;

  double contentY_ = 0;
  double leftPadding_ = 0, rightPadding_ = 0, topPadding_ = 0, bottomPadding_ = 0;
  double textScale_ = 1;
  double lineHeight_ = 1.8;
  double fieldWidth_ = 0;
  std::optional<qint64> playhead_;
  bool marksPlayhead_ = true;
  QSet<UnitId> soundingPauses_;
  std::optional<GroupId> activeGroup_;
  std::optional<TextEdit> hoveredEdit_;
  QString tooltip_;
  QPointF pointerAt_, pressedAt_;
  Clock::Timer dragScroll_;
  QMetaObject::Connection pulse_;
  Clock::Timer shake_;
};
