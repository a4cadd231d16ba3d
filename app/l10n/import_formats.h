#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QStringList>

/// The kinds of files that can be imported. Extensions are in lower case and without their dot.
class ImportFormats : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QString importDropZonePrompt READ importDropZonePrompt CONSTANT)

 public:
  static const QStringList& audioExtensions();
  static const QStringList& videoExtensions();
  /// Whether a file with this name can be imported.
  Q_INVOKABLE static bool isSupported(const QString& fileName);

  /// "MP3, WAV, M4A, AAC, FLAC, OGG".
  static QString importAllAudioFormats();
  static QString importAllVideoFormats();
  /// The three that people know best.
  static QString importPromptAudioFormats();
  static QString importDropZonePrompt();

  struct Refusal {
    QString title;
    QString message;
  };
  /// What to say about a file of another kind.
  static Refusal importUnsupportedFileTypeToast();
};
