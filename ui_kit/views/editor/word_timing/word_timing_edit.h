#pragma once

#include <QtQml/qqmlregistration.h>

#include "core/state/cubit.h"
#include "core/waiting/clock.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/strings/fix_word_timing_strings.h"
#include "ui_kit/views/editor/word_timing/strip_waveform.h"

namespace WordPreviews {
Q_NAMESPACE
QML_NAMED_ELEMENT(WordPreview)
/// What plays: nothing, the word with its surroundings, or the word as it would be cut.
enum Value { None, InContext, Cut, CutPaused };
Q_ENUM_NS(Value)
}  // namespace WordPreviews
using WordPreview = WordPreviews::Value;

struct WordTimingState {
  FixTimingWord word;
  TimingStrip strip;
  TimingSpan target;  // As the person has set it.
  TimingSpan savedTarget;
  double gainDb = 0;
  double savedGainDb = 0;
  WordPreview preview = WordPreview::None;
  /// The boundary that the arrow keys move.
  std::optional<TimingHandle> focused;
  bool canStepBack = false;
  bool canStepForward = false;
  bool stepping = false;
  /// The person is done: the dialog is to close.
  bool finished = false;
  bool isToBeSaved = false;

  bool operator==(const WordTimingState&) const = default;
};

/// One word's boundaries and volume while they are adjusted: the values, the previews, the way to the next
/// word, and the questions before something is saved or lost.
class WordTimingEdit : public Cubit<WordTimingState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by showFixWordTimingDialog()")
  Q_PROPERTY(FixWordTimingDialogStrings strings MEMBER strings_ CONSTANT)
  Q_PROPERTY(bool canAdjustTiming READ canAdjustTiming NOTIFY stateChanged)
  Q_PROPERTY(bool canStepBack READ canStepBack NOTIFY stateChanged)
  Q_PROPERTY(bool canStepForward READ canStepForward NOTIFY stateChanged)
  Q_PROPERTY(bool finished READ finished NOTIFY stateChanged)
  Q_PROPERTY(bool hasChanges READ hasChanges NOTIFY stateChanged)
  Q_PROPERTY(WordPreviews::Value preview READ preview NOTIFY stateChanged)
  Q_PROPERTY(double gainDb READ gainDb WRITE setGainDb NOTIFY stateChanged)

 public:
  WordTimingEdit(std::shared_ptr<FixWordTimingDialogActions> actions, FixWordTimingDialogStrings strings = {},
                 Clock& clock = SystemClock::instance());
  ~WordTimingEdit() override;
  void close() override;

  bool canAdjustTiming() const { return state().word.canAdjustTiming; }
  bool canStepBack() const { return state().canStepBack; }
  bool canStepForward() const { return state().canStepForward; }
  bool timingChanged() const { return state().target != state().savedTarget; }
  bool gainChanged() const;
  bool hasChanges() const { return timingChanged() || gainChanged(); }
  FixWordTimingResult result() const;

  // Boundaries and volume
  void focusHandle(TimingHandle handle);
  /// Moves a boundary there, or as near as it may go.
  void moveHandle(TimingHandle handle, int ms);
  double gainDb() const { return state().gainDb; }
  void setGainDb(double gainDb);
  /// Whether the dialog has a use for the key, and used it.
  Q_INVOKABLE bool useKey(int key, int modifiers, bool repeated);

  // Previews. One ends the other.
  WordPreview preview() const { return state().preview; }
  Q_INVOKABLE void toggleCutPreview();
  Q_INVOKABLE void toggleContextPreview();
  /// Where the cut preview plays, or has paused.
  std::optional<double> playheadMs() const;

  // The next word
  Q_INVOKABLE void stepBack();
  Q_INVOKABLE void stepForward();

  // The strip
  StripWaveform& waveform() { return *waveform_; }
  /// Loads the waveform for a strip of this width.
  void setStripWidth(double width);
  /// What the strip showed before the last step. It pans from there as soon as the waveform has come.
  struct Pan {
    TimingStrip strip;
    TimingSpan target;
    std::optional<qint64> since = {};
  };
  const std::optional<Pan>& pan() const { return pan_; }
  /// From 0 to 1, eased. 1 while nothing pans.
  double panProgress() const;

  // The end. Both ask first where something would be changed for good or lost.
  Q_INVOKABLE void save();
  Q_INVOKABLE void leave();
  bool finished() const { return state().finished; }

 Q_SIGNALS:
  /// The playhead or the pan has moved.
  void moved();

 private:
  /// Takes up the word that the application has now.
  void adoptWord();
  void showNextWord();
  Task<> playCut(double from);
  Task<> playInContext();
  Task<> stopPreview(WordPreview then);
  void startPreview(WordPreview preview, double from);
  /// The engine has begun; `lengthMs` is what a whole run takes.
  void previewPlays(int lengthMs, int remainingMs);
  void endPreview(WordPreview then = WordPreview::None);
  Task<> step(bool forward);
  /// Asks what becomes of the changes. False: the person stays, or they could not be saved.
  Task<bool> mayLeaveWord();
  Task<> loadWaveform();
  Task<> askAndSave();
  Task<> askAndLeave();
  void finish(bool save);
  void move();

  FixWordTimingDialogStrings strings_;
  std::shared_ptr<FixWordTimingDialogActions> actions_;
  Clock& clock_;
  Generation previews_;
  /// How much of the cut preview had played when it last started, 0 to 1, and since when it plays.
  double played_ = 0;
  std::optional<qint64> playingSince_;
  int previewMs_ = 0;
  std::shared_ptr<StripWaveform> waveform_;
  double stripWidth_ = 0;
  std::optional<Pan> pan_;
  Clock::Timer motion_;
  Clock::Timer previewEnd_;
};
