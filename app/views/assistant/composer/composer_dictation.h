#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "app/services/dictation/dictation_service.h"

/// Fills a text field with what somebody says. Typing, or anything else that changes the field, ends it.
class ComposerDictation : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool listening READ isListening NOTIFY changed)
  /// Not known before the first start(): then it is offered.
  Q_PROPERTY(bool available READ isAvailable NOTIFY changed)
  /// What stands in the field.
  Q_PROPERTY(QString text READ text WRITE setText NOTIFY changed REQUIRED)

 public:
  explicit ComposerDictation(QObject* parent = nullptr);
  ~ComposerDictation() override;

  Q_INVOKABLE void start();
  /// The last words still come, if the field is left alone until then.
  Q_INVOKABLE void stop();

  bool isListening() const { return isListening_; }
  bool isAvailable() const { return isAvailable_; }
  QString text() const { return text_; }
  void setText(const QString& text);

  /// For tests: takes the place of the microphone and the back end while the result lives.
  [[nodiscard]] static std::shared_ptr<void> listenWith(DictationService::Services services);

 Q_SIGNALS:
  void changed();
  /// The field gets this text.
  void dictated(const QString& text);

 private:
  static Task<> listen(QPointer<ComposerDictation> composer);
  DictationService::Events events();
  void heard(const QString& words);
  void failed(const QString& reason);
  void end();

  QString text_, base_, dictated_;
  bool isListening_ = false, isStarting_ = false, isAvailable_ = true;
  std::unique_ptr<DictationService::Dictation> dictation_;
};

/// With one blank between them.
QString joinedWithWords(const QString& base, const QString& words);
