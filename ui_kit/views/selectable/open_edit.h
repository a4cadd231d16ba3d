#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QRectF>
#include <optional>

#include "core/waiting/clock.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/strings/transcript_menu_strings.h"
#include "ui_kit/views/editor/model/text_actions.h"
#include "ui_kit/window/reading_time.h"

/// The edit whose popover is open: what can be done with it, and its takes of synthesised speech.
class OpenEdit : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  Q_PROPERTY(bool open READ isOpen NOTIFY changed)
  /// A change in the view of changes can only be taken back.
  Q_PROPERTY(bool appliedChange READ isAppliedChange NOTIFY changed)
  /// Takes are counted from 1.
  Q_PROPERTY(int takeCount READ takeCount NOTIFY changed)
  Q_PROPERTY(int selectedTake READ selectedTake NOTIFY changed)
  Q_PROPERTY(int playingTake READ playingTake NOTIFY playingTakeChanged)
  /// One that has opened by itself, or has moved, takes no click, and no key, before it could be read.
  Q_PROPERTY(bool read READ isRead NOTIFY readChanged)
  Q_PROPERTY(TranscriptMenuStrings strings READ strings NOTIFY changed)

 public:
  explicit OpenEdit(Clock& clock);
  ~OpenEdit() override { stopPlaying(); }

  void setActions(TextActions* actions) { actions_ = actions; }
  void setStrings(TranscriptMenuStrings strings) { strings_ = std::move(strings); }

  enum class Comes { ByHand, AsAwaited, ByItself };
  /// Nothing opens for a change that can't be taken back.
  void open(EditId edit, QString insertedText, Comes how = Comes::ByHand);
  Q_INVOKABLE void close();
  /// Where its words are now, in the window. Empty: out of sight.
  void stand(const QRectF& place);
  bool isOpen() const { return edit_.has_value(); }
  bool isOpenByHand() const { return isOpen() && how_ == Comes::ByHand; }
  bool isRead() const { return reading_.isOver(); }
  const std::optional<EditId>& edit() const { return edit_; }
  bool isAppliedChange() const { return edit_ && std::holds_alternative<ChangeId>(*edit_); }
  /// The takes may have changed.
  void refresh() { Q_EMIT changed(); }

  Q_INVOKABLE void apply();
  Q_INVOKABLE void discard();
  Q_INVOKABLE void restore();
  Q_INVOKABLE void selectTake(int take);
  Q_INVOKABLE void regenerate();
  /// Plays a take, or stops it.
  Q_INVOKABLE void togglePlaying(int take);
  Q_INVOKABLE void stopPlaying();

  /// Each take has an orb of its own, and new takes have new ones.
  Q_INVOKABLE QString orbSeed(int take) const;
  Q_INVOKABLE QString takeLabel(int take) const;
  /// Says how many words a take replaces. Empty when it isn't known.
  Q_INVOKABLE QString takeSubtitle(int take) const;

 Q_SIGNALS:
  void changed();
  void readChanged();
  void playingTakeChanged();

 private:
  const TranscriptMenuStrings& strings() const { return strings_; }
  std::optional<GroupId> group() const;
  std::optional<EditorPreviewState> takes() const;
  int takeCount() const { return takes() ? takes()->count : 0; }
  int selectedTake() const { return takes() ? takes()->selected + 1 : 1; }
  int playingTake() const { return playingTake_; }
  void setPlayingTake(int take);
  Task<> play(GroupId group, int take);

  Clock& clock_;
  TextActions* actions_ = nullptr;
  TranscriptMenuStrings strings_;
  std::optional<EditId> edit_;
  Comes how_ = Comes::ByHand;
  std::optional<QRectF> place_;
  QString insertedText_;
  int playingTake_ = 0;
  Generation plays_;
  Clock::Timer autoStop_;
  ReadingTime reading_;
};
