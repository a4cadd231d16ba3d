#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QObject>
#include <QQmlComponent>

/// One tool of the rail beside an editor: its tile, and its panel. Without a body it isn't offered.
class EditorTab : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_CLASSINFO("DefaultProperty", "body")
  Q_PROPERTY(QString tabId MEMBER tabId NOTIFY changed REQUIRED)
  Q_PROPERTY(QString icon MEMBER icon NOTIFY changed)
  /// Names the tile and the panel.
  Q_PROPERTY(QString label MEMBER label NOTIFY changed)
  Q_PROPERTY(QString description MEMBER description NOTIFY changed)
  Q_PROPERTY(QString onboardingId MEMBER onboardingId NOTIFY changed)
  /// What the panel shows. It scrolls as one column unless it `stretches`: then it fills the panel.
  Q_PROPERTY(QQmlComponent* body MEMBER body NOTIFY bodyChanged)
  Q_PROPERTY(bool stretches MEMBER stretches NOTIFY changed)
  /// The body stays while another tab is shown.
  Q_PROPERTY(bool keepAlive MEMBER keepAlive NOTIFY changed)
  /// Around the body, if not that of the rail.
  Q_PROPERTY(double bodyInset MEMBER bodyInset NOTIFY changed)
  /// At the right end of the panel's title.
  Q_PROPERTY(QQmlComponent* headerTrailing MEMBER headerTrailing NOTIFY changed)
  /// Asked below the body by the rail's `feedbackFooter`.
  Q_PROPERTY(QString feedbackQuestion MEMBER feedbackQuestion NOTIFY changed)
  /// Lies over the tile. It gets `selected`.
  Q_PROPERTY(QQmlComponent* badge MEMBER badge NOTIFY changed)
  /// Takes the icon's place on the tile. It gets `selected` and `taps`, the number of clicks so far.
  Q_PROPERTY(QQmlComponent* glyph MEMBER glyph NOTIFY changed)

 public:
  using QObject::QObject;

  QString tabId, icon, label, description, onboardingId, feedbackQuestion;
  QQmlComponent* body = nullptr;
  bool stretches = false;
  bool keepAlive = false;
  double bodyInset = -1;
  QQmlComponent *headerTrailing = nullptr, *badge = nullptr, *glyph = nullptr;

 Q_SIGNALS:
  void changed();
  /// The rail builds its panels anew. Other changes leave them, and what was entered there, alone.
  void bodyChanged();
  /// Its tile was clicked, and the panel is open now.
  void activated();
};
