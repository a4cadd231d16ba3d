#pragma once

#include "app/models/contact.h"
#include "ui_kit/tokens/speaker_palette.h"

/// How contacts are shown.
class ContactLook : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// One of the eight identity colours. Transparent for a contact without a colour that can be read.
  Q_INVOKABLE static QColor avatarColor(const Contact& contact) {
    const QString text = contact.color.value_or(QString());
    const QColor color = text.size() == 7 ? QColor(text) : QColor();
    return color.isValid() ? SpeakerPalette::canonicalIdentityColor(color) : Qt::transparent;
  }
};
