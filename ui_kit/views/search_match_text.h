#pragma once

#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/picture_item.h"

class MarkedLines;

/// A label in one line, with the places marked where the query occurs in it. The control around it says it to
/// screen readers.
class SearchMatchText : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString text MEMBER text_ NOTIFY changed)
  Q_PROPERTY(QString query MEMBER query_ NOTIFY changed)
  Q_PROPERTY(TextStyle look MEMBER look_ NOTIFY changed)
  /// That of primary text by itself.
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)

 public:
  explicit SearchMatchText(QQuickItem* parent = nullptr);

 Q_SIGNALS:
  void changed();

 protected:
  void paint(QPainter& painter) const override;

 private:
  MarkedLines lines(double width) const;

  QString text_, query_;
  TextStyle look_ = TextStyles::instance().bodyMediumM;
  QColor color_;
};
