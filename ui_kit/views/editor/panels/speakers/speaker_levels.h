#pragma once

#include <QtQml/qqmlregistration.h>

#include <QHash>
#include <QPointer>
#include <limits>

#include "core/state/observable.h"

/// How loud each speaker is now, for the panels. Made to change with every frame.
class SpeakerLevels : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  /// By speaker id, 0 to 1.
  using Levels = QHash<QString, float>;

  /// The source has to live longer.
  explicit SpeakerLevels(Observable<Levels>& source)
      : source_(source), changes_(source.listen([this](const Levels&) { Q_EMIT changed(); })) {}

  /// From 0 to 1; NaN for a speaker without a level.
  double of(const QString& speakerId) const {
    const auto level = source_.value().constFind(speakerId);
    if (level == source_.value().cend()) return std::numeric_limits<double>::quiet_NaN();
    return std::isfinite(*level) ? std::clamp(double(*level), 0.0, 1.0) : 0;
  }

 Q_SIGNALS:
  void changed();

 private:
  Observable<Levels>& source_;
  Subscription changes_;
};

/// The level of one speaker.
class SpeakerLevel : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(SpeakerLevels* source READ source WRITE setSource NOTIFY inputsChanged)
  Q_PROPERTY(QString speakerId MEMBER speakerId_ NOTIFY inputsChanged)
  Q_PROPERTY(double value READ value NOTIFY valueChanged)

 public:
  explicit SpeakerLevel(QObject* parent = nullptr) : QObject(parent) {
    connect(this, &SpeakerLevel::inputsChanged, this, &SpeakerLevel::valueChanged);
  }

  SpeakerLevels* source() const { return source_; }
  void setSource(SpeakerLevels* source) {
    if (source == source_) return;
    if (source_) source_->disconnect(this);
    source_ = source;
    if (source) connect(source, &SpeakerLevels::changed, this, &SpeakerLevel::valueChanged);
    Q_EMIT inputsChanged();
  }
  double value() const {
    return source_ ? source_->of(speakerId_) : std::numeric_limits<double>::quiet_NaN();
  }

 Q_SIGNALS:
  void inputsChanged();
  void valueChanged();

 private:
  QPointer<SpeakerLevels> source_;
  QString speakerId_;
};
