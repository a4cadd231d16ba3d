#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickTextDocument>

#include "packages/orvo_spell_check/orvo_spell_check_service.h"
#include "ui_kit/views/menus/action_item.h"
#include "ui_kit/views/picture_item.h"

/// Lies over a text field and underlines its misspelt words.
class SpellingMarks : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  /// The field, a TextEdit. This fills it.
  Q_PROPERTY(QQuickItem* field READ field WRITE setField NOTIFY fieldChanged REQUIRED)

 public:
  QQuickItem* field() const { return field_; }
  void setField(QQuickItem* field);
  /// What may stand in place of the word at this point of the field, and what every text field offers.
  Q_INVOKABLE void openMenu(QPointF at);

 Q_SIGNALS:
  void fieldChanged();

 protected:
  void paint(QPainter& painter) const override;

 private:
  static Task<> check(QPointer<SpellingMarks> marks, QString text);
  QTextDocument* document() const;
  void textChanged();
  /// Its lines, in the order of the text, in the coordinates of the field.
  QList<QLineF> linesUnder(const SuggestionSpan& span) const;
  void replace(const SuggestionSpan& span, const QString& suggestion);

  QPointer<QQuickItem> field_;
  std::shared_ptr<OrvoSpellCheckService> service_ = std::make_shared<OrvoSpellCheckService>();
  QString checked_;
  QList<SuggestionSpan> spans_;  ///< Of `checked_`.
};
