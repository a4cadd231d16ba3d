#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QSet>
#include <QValidator>
#include <optional>

#include "core/waiting/clock.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/correct_all_matcher.h"
#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/editor/model/strings/transcript_menu_strings.h"
#include "ui_kit/views/editor/model/text_actions.h"

/// Retypes up to three selected words in their place in the text.
class InlineCorrection : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  Q_PROPERTY(bool open READ isOpen NOTIFY openChanged)
  /// With what the field opens; whether that is selected, or the caret stands behind it.
  Q_PROPERTY(QString initialText READ initialText NOTIFY openChanged)
  Q_PROPERTY(bool selectsAll READ selectsAll NOTIFY openChanged)
  Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)
  /// Why the text can't be taken. Empty when it can, and for an empty text.
  Q_PROPERTY(QString error READ error NOTIFY textChanged)
  Q_PROPERTY(bool canSubmit READ canSubmit NOTIFY textChanged)
  Q_PROPERTY(bool canSubmitAll READ canSubmitAll NOTIFY textChanged)
  /// What the button for all occurrences explains: their number, or why it doesn't work.
  Q_PROPERTY(QString allTooltip READ allTooltip NOTIFY textChanged)
  /// Stays as it is for the next correction in the same segment.
  Q_PROPERTY(bool regenerateAudio READ regenerateAudio WRITE setRegenerateAudio NOTIFY textChanged)
  Q_PROPERTY(TranscriptMenuStrings strings READ strings NOTIFY openChanged)
  /// Why what was typed changes nothing. Empty once it could be read.
  Q_PROPERTY(QString refusal READ refusal NOTIFY refusalChanged)

 public:
  explicit InlineCorrection(Clock& clock) : clock_(clock) {}

  void setActions(TextActions* actions) { actions_ = actions; }
  void setStrings(TranscriptMenuStrings strings) { strings_ = std::move(strings); }

  /// Opens on some words, with `typed` in their place when it is given, or with what couldn't be put there
  /// before. Says so when they are too many. False: there is nothing to correct.
  bool begin(const ShownTranscript& transcript, WordRange words, std::optional<QString> typed = {});
  bool isOpen() const { return !words_.isEmpty(); }
  WordRange words() const { return words_; }
  /// Other words are there, and these are the ones that are corrected now, or none of them is left.
  void follow(const ShownTranscript& transcript, const ShownTranscript& older, WordRange words);

  const QString& text() const { return text_; }
  void setText(const QString& text);
  QString error() const;
  bool canSubmit() const;

  Q_INVOKABLE void submit();
  /// Corrects every place where the words stand, or says why it can't.
  Q_INVOKABLE void submitAll();
  Q_INVOKABLE void cancel();
  /// Its words go, or go out of sight, while somebody may be typing.
  void interrupt();
  /// What the clipboard has for one line.
  Q_INVOKABLE static QString clipboardText();
  Q_INVOKABLE void explainLimit(bool pasted);
  /// Says that a correction needs words, and so does a copy.
  void explainSelecting();
  /// Says why a key that belongs to what was typed did nothing else.
  void explainTyping();
  void endRefusal();
  const QString& refusal() const { return refusal_; }
  /// Whether the field may hold this after a paste. Says so when it may not.
  Q_INVOKABLE bool takesPasted(const QString& text);

 Q_SIGNALS:
  void openChanged();
  void textChanged();
  /// It ended with an edit: the selection goes too.
  void submitted();
  /// These words, from the first to the last one, are as they were.
  void failed(UnitId first, UnitId last);
  void interrupted();
  void refusalChanged();
  // For the field, from keys and menus of the window
  void undoRequested();
  void redoRequested();
  void pasteRequested();

 private:
  const TranscriptMenuStrings& strings() const { return strings_; }
  QString initialText() const { return typed_.value_or(oldText_); }
  bool selectsAll() const { return !typed_; }
  bool regenerateAudio() const { return spokenAnew_.contains(segment_); }
  void setRegenerateAudio(bool regenerate);
  bool occursOnce() const { return occurrences_ && *occurrences_ <= 1; }
  bool canSubmitAll() const { return canSubmit() && !regenerateAudio() && !occursOnce(); }
  QString allTooltip() const;
  QString allBlockedReason() const;
  /// Who has had one word spoken anew may want the next one, too.
  void expectSpeech() const {
    if (isOpen() && !spokenAnew_.isEmpty() && actions_) actions_->expectSpeech(words_);
  }
  Task<> countOccurrences();
  Task<> correct(QString text);
  void refuse(const QString& why);
  void close();

  Clock& clock_;
  TextActions* actions_ = nullptr;
  TranscriptMenuStrings strings_;
  using Ends = std::pair<UnitId, UnitId>;
  static Ends endsOf(const ShownTranscript& transcript, WordRange words) {
    return {transcript.word(words.start).unitId, transcript.word(words.end - 1).unitId};
  }
  WordRange words_;
  Ends ends_;
  QHash<Ends, QString> unmade_;  ///< What was typed in place of these words, and couldn't be put there.
  QString oldText_;
  CorrectAllMatcher::Frame frame_;  ///< Of the words.
  std::optional<QString> typed_;
  QString text_;
  std::optional<int> occurrences_;
  int segment_ = -1;
  QSet<int> spokenAnew_;  ///< segments
  QString refusal_;
  Clock::Timer untilRead_;
  Generation openings_;
};

/// Refuses what would make more than three words of a line.
class CorrectionValidator : public QValidator {
  Q_OBJECT
  QML_ELEMENT
  /// The text before the change.
  Q_PROPERTY(QString text MEMBER text_)

 public:
  using QValidator::QValidator;
  State validate(QString& input, int& position) const override;

 Q_SIGNALS:
  void refused(bool pasted) const;

 private:
  QString text_;
};
