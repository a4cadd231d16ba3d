/*
 * Gives QML the repair controls: what holds now as properties, and what can be asked for as
 * invokable methods. Each getter reads the cubit's state afresh, and the three levels pass it
 * through the held values first, so that a moving control shows its own value and not the stored
 * one. A preview holds a value, and a commit holds it again and starts the edit that stores it.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/sound_tools/held_values.h"
#include "core/state/edit_result.h"

/// Plosives, word levels, and the levels of what lies beneath the words.
class RepairTool : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(bool plosivesRepaired READ arePlosivesRepaired NOTIFY changed)
  Q_PROPERTY(bool repairingPlosives READ isRepairingPlosives NOTIFY changed)

  Q_PROPERTY(bool wordsLevelled READ areWordsLevelled NOTIFY changed)
  /// Somebody has chosen an amount.
  Q_PROPERTY(bool hasWordAmount READ hasWordAmount NOTIFY changed)
  Q_PROPERTY(int wordPercent READ wordPercent NOTIFY changed)
  Q_PROPERTY(bool canLevelWords READ canLevelWords NOTIFY changed)

  Q_PROPERTY(bool noiseSeparated READ isNoiseSeparated NOTIFY changed)
  /// Somebody has looked for it.
  Q_PROPERTY(bool foundNoNoise READ hasFoundNoNoise NOTIFY changed)
  Q_PROPERTY(bool canSeparate READ canSeparate NOTIFY changed)
  Q_PROPERTY(double noiseDb READ noiseDb NOTIFY changed)

  Q_PROPERTY(bool hasMusic READ hasMusic NOTIFY changed)
  Q_PROPERTY(bool canImport READ canImport NOTIFY changed)
  Q_PROPERTY(double musicDb READ musicDb NOTIFY changed)

 public:
  explicit RepairTool(std::shared_ptr<TranscriptEditCubit> editing);

  // Takes the state that is wanted instead of toggling, so a repeated call asks for the same
  // thing.
  Q_INVOKABLE void repairPlosives(bool repaired);
  Q_INVOKABLE void levelWords(bool levelled);
  Q_INVOKABLE void separate();
  Q_INVOKABLE void importMusic();
  // While a control moves, and when it is let go.
  Q_INVOKABLE void previewWordPercent(double percent) { hold(words, percent); }
  // In percent, as wordPercent gives it, not as the fraction that is stored.
  Q_INVOKABLE void commitWordPercent(double percent);
  Q_INVOKABLE void previewNoise(double decibels) { hold(noise, decibels); }
  Q_INVOKABLE void commitNoise(double decibels);
  Q_INVOKABLE void previewMusic(double decibels);
  Q_INVOKABLE void commitMusic(double decibels);

  bool arePlosivesRepaired() const { return sound().treatments.plosiveRepairEnabled; }
  // Read from the session's busy reason, not from a flag of this tool, so it also holds when the
  // repair was started elsewhere.
  bool isRepairingPlosives() const { return state().busy.busyReason == BusyReason::preparingPlosiveRepair; }
  bool areWordsLevelled() const { return sound().treatments.wordVolumeCorrectionEnabled; }
  bool hasWordAmount() const { return sound().treatments.wordVolumeCorrectionAmount.has_value(); }
  int wordPercent() const;
  bool canLevelWords() const { return editing_->session().accepts(EditNeeds::Idle); }
  // Both are needed: noise that is known but whose separation is still pending doesn't count yet.
  bool isNoiseSeparated() const {
    return sound().background.hasBackgroundNoise && !sound().background.noiseSeparationPending;
  }
  bool hasFoundNoNoise() const { return sound().background.lastSeparationFoundNoNoise; }
  bool canSeparate() const { return editing_->session().accepts(EditNeeds::Idle); }
  // The stored level is what shows when no value is held for this control.
  double noiseDb() const { return held_.shown(noise, sound().background.backgroundNoiseGlobalDb); }
  bool hasMusic() const { return sound().background.hasAnyBackgroundMusic(); }
  bool canImport() const { return editing_->session().accepts(EditNeeds::Alone); }
  double musicDb() const { return held_.shown(music, sound().background.backgroundMusicGlobalDb); }

 Q_SIGNALS:
  // The one notifier of all the properties, so each emission makes bindings read them again.
  void changed();
  /// Word levelling got an amount of its own.
  void wordAmountChosen();

 private:
  // The keys of the held values. Preview, commit and getter of one level must use the same key, or
  // the getter would miss what the control holds.
  static inline const QString words = QStringLiteral("words"), noise = QStringLiteral("noise"),
                              music = QStringLiteral("music");

  const TranscriptEditState& state() const { return editing_->state(); }
  const SoundState& sound() const { return state().sound; }
  // Changes only what is shown. No edit starts here.
  void hold(const QString& control, double value);
  /// Shows the value until the edit has answered.
  void commit(const QString& control, double value, Task<EditResult> edit);
  // Static, with a guarded pointer and everything by value: it goes on after commit has returned,
  // and perhaps after the tool is gone. A reference to the key could dangle by then.
  static Task<> finish(Task<EditResult> edit, QPointer<RepairTool> tool, QString control, quint64 change);

  // Shared, because launched edits keep the cubit for themselves and may outlast this tool.
  const std::shared_ptr<TranscriptEditCubit> editing_;
  HeldValues<double> held_;
  // What hasWordAmount said at the last state change. It starts as false, so an amount that is
  // there at the first change is announced too.
  bool hadWordAmount_ = false;
};
