#pragma once

#include <QQuickItem>

#include "app/state/holders/account_holders.h"
#include "core/waiting/single_flight.h"
#include "ui_kit/window/key_router.h"

/// The page on which a preparation is mixed, and from which it becomes a recording: its keys, the ways out,
/// and publishing.
class MultitrackPage : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(AccountHolders* account MEMBER account_ NOTIFY changed REQUIRED)
  Q_PROPERTY(MultitrackCubit* multitrack READ multitrack CONSTANT)
  /// The mix becomes a recording's sound: nothing may be touched.
  Q_PROPERTY(bool publishing READ isPublishing NOTIFY changed)
  /// The preparation is open, and can be edited.
  Q_PROPERTY(bool interactive READ isInteractive NOTIFY changed)
  /// Nothing runs that it has to wait for.
  Q_PROPERTY(bool canLeave READ canLeave NOTIFY changed)
  /// It belongs to a recording, whose edits depend on the timing of the tracks.
  Q_PROPERTY(bool linked READ isLinked NOTIFY changed)

 public:
  using QQuickItem::QQuickItem;
  ~MultitrackPage() override;

  MultitrackCubit* multitrack() const { return account_ ? account_->multitrack() : nullptr; }
  bool isPublishing() const { return isPublishing_; }
  bool isInteractive() const { return !isPublishing_ && multitrack()->isReady(); }
  bool canLeave() const { return !isPublishing_ && multitrack()->canCloseEditor(); }
  bool isLinked() const;

  /// Asks what to do with changes of a recording that aren't stored. `toApp` is what the page answers when it
  /// goes: also the recording's editor below it is to close. Nothing happens while something runs.
  Q_INVOKABLE void leave(bool toApp);
  /// Makes the mix a new recording, or the sound of the one it belongs to, and goes there.
  Q_INVOKABLE void publish(bool toApp = false) { launch(publishNow(toApp), "publishing a mix"); }
  Q_INVOKABLE void togglePlayback();

 Q_SIGNALS:
  void changed();
  void closed(const QVariant& toApp);
  /// It was asked to go, and doesn't.
  void stayed();

 protected:
  void componentComplete() override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  /// No menu over the page has the focus.
  bool hasKeys() const;
  bool useKey(const QKeyEvent& key);
  /// What the hand drags stays where it was. False when it drags nothing.
  bool letGo();
  /// With tracks that were deleted elsewhere there is nothing left to do here.
  void closeWithoutTracks();
  Task<> tryToLeave(bool toApp);
  Task<> publishNow(bool toApp);
  /// Under a notice that tells how far it is, and ends it. Gives the file, or nothing when it came to none,
  /// which the user was told.
  Task<std::optional<QString>> renderMix(QString work);
  /// The recording that has the mix as its sound now, or nothing as above.
  Task<std::optional<QString>> publishMix(QString mix);
  Task<> show(QString recordingId);
  void setPublishing(bool publishing);

  AccountHolders* account_ = nullptr;
  bool isPublishing_ = false;
  SingleFlight<> leaving_;
  bool hadTracks_ = false;
  KeyRouter::Registration keys_;
};
