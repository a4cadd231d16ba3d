#pragma once

#include <QAccessible>
#include <QQuickItem>
#include <QQuickWindow>
#include <QStringList>

/// What a screen reader makes of a window.
struct HeardTexts {
  QStringList said;   ///< All names, descriptions and values.
  QStringList twice;  ///< Texts that a control around them says already.

  explicit HeardTexts(QQuickWindow& window) { read(QAccessible::queryAccessibleInterface(&window), {}); }

  /// Texts that are shown in the window and never said.
  QStringList missingFrom(const QQuickWindow& window) const {
    QStringList missing;
    look(window.contentItem(), missing);
    return missing;
  }

 private:
  void read(QAccessibleInterface* at, const QStringList& around) {
    if (!at || at->state().invisible) return;
    const QString name = at->text(QAccessible::Name);
    if (at->role() == QAccessible::StaticText && !name.isEmpty() && around.contains(name)) twice << name;
    for (const auto kind : {QAccessible::Name, QAccessible::Description, QAccessible::Value})
      said << at->text(kind);
    if (auto* text = at->textInterface()) said << text->text(0, text->characterCount());
    if (auto* value = at->valueInterface()) said << value->currentValue().toString();
    for (int i = 0; i < at->childCount(); i++) read(at->child(i), around + QStringList(name));
  }
  void look(const QQuickItem* item, QStringList& missing) const {
    if (!item->isVisible() || item->opacity() < 0.01) return;
    if (item->inherits("QQuickText")) {
      const QString text = item->property("text").toString();
      const bool isSaid =
          std::ranges::any_of(said, [&](const QString& words) { return words.contains(text); });
      if (!isSaid && !missing.contains(text)) missing << text;
    }
    for (const QQuickItem* child : item->childItems()) look(child, missing);
  }
};
