/*
 * Walks the accessibility tree of a window once, on construction, and keeps what is said in it
 * along with repeats and unnamed controls. read() goes depth first and hands each child the texts
 * of its ancestors, while last_ and wasText_ carry the latest name through the whole walk.
 * missingFrom() walks the visual items instead and compares them with the texts collected back
 * then, so a window that has changed since needs a new object.
 */
#pragma once

#include <QAccessible>
#include <QDebug>
#include <QQuickItem>
#include <QQuickWindow>
#include <QRegularExpression>
#include <QStringList>
#include <QTextDocumentFragment>
#include <algorithm>
#include <array>
#include <tuple>

/// What a screen reader makes of a window.
struct HeardTexts {
  QStringList said;      ///< All names, descriptions and values.
  QStringList twice;     ///< Texts that are said again beside or within what has just said them.
  QStringList nameless;  ///< Controls of which only their kind is said, with the control before them.
  QString tree;          ///< All of it, for people who look for the place.

  explicit HeardTexts(QQuickWindow& window) { read(QAccessible::queryAccessibleInterface(&window), {}, 0); }

  /// Texts that are shown in the window and never said.
  QStringList missingFrom(const QQuickWindow& window) const {
    QStringList missing;
    look(window.contentItem(), missing);
    return missing;
  }

 private:
  // Matches whole words only: "Save" is held by "Save as" but not by "Saved". Escaping keeps
  // punctuation in the text from acting as a pattern.
  static bool holds(const QString& words, const QString& text) {
    const QRegularExpression whole(QStringLiteral("(?<!\\w)") + QRegularExpression::escape(text) +
                                   QStringLiteral("(?!\\w)"));
    return words.contains(whole);
  }
  static bool isControl(QAccessible::Role role) {
    constexpr std::array controls{QAccessible::Button,      QAccessible::CheckBox,     QAccessible::ComboBox,
                                  QAccessible::ButtonMenu,  QAccessible::EditableText, QAccessible::Heading,
                                  QAccessible::Link,        QAccessible::ListItem,     QAccessible::MenuItem,
                                  QAccessible::ProgressBar, QAccessible::RadioButton,  QAccessible::Slider};
    return std::ranges::find(controls, role) != controls.end();
  }
  void read(QAccessibleInterface* at, const QStringList& around, int depth) {
    // Leaves out the whole subtree, not just this node.
    if (!at || at->state().invisible) return;
    const QString name = at->text(QAccessible::Name), description = at->text(QAccessible::Description);
    QStringList own{name, description, at->text(QAccessible::Value)};
    if (auto* text = at->textInterface()) own << text->text(0, text->characterCount());
    if (auto* value = at->valueInterface()) own << value->currentValue().toString();
    // After this a name, if there is one, is still the first entry, which the search from begin()
    // + 1 relies on.
    own.removeAll(QString());
    tree += QString(2 * depth, u' ') + QDebug::toString(at->role()) + u' ' + own.join(QStringLiteral(" | ")) +
            u'\n';

    const bool isText = at->role() == QAccessible::StaticText;
    const auto saysIt = [&](const QString& words) { return holds(words, name); };
    const auto isInName = [&](const QString& words) { return holds(name, words); };
    // Three cases count: static text that an ancestor has said, the latest name again when either
    // of the two is static text, and a further text of this node that its name contains, as "50"
    // in "Volume 50". Two buttons in a row with the same name don't count. The check for an empty
    // name comes first because own may then be empty too.
    if (!name.isEmpty() &&
        ((isText && std::ranges::any_of(around, saysIt)) || (name == last_ && (isText || wasText_)) ||
         std::any_of(own.begin() + 1, own.end(), isInName)))
      twice << name;
    // A radio button names only its option; the question it answers has to come from its parent's
    // name.
    if (at->role() == QAccessible::RadioButton && at->parent()->text(QAccessible::Name).isEmpty())
      nameless << "what is chosen by " + name;
    if (isControl(at->role()) && name.isEmpty()) nameless << QDebug::toString(at->role()) + " after " + last_;
    // Nodes without a name leave last_ alone, so a repeat is noticed across them.
    if (!name.isEmpty()) std::tie(last_, wasText_) = std::pair(name, isText);
    said << own;
    for (int i = 0; i < at->childCount(); i++) read(at->child(i), around + own, depth + 1);
  }
  /// Also of a view that paints its text itself.
  static QString textOf(const QQuickItem* item) {
    QString text = item->property("text").toString();
    if (item->inherits("QQuickTextEdit"))
      QMetaObject::invokeMethod(const_cast<QQuickItem*>(item), "getText", Q_RETURN_ARG(QString, text),
                                Q_ARG(int, 0), Q_ARG(int, item->property("length").toInt()));
    else if (item->property("textFormat").toInt() != Qt::PlainText)
      text = QTextDocumentFragment::fromHtml(text).toPlainText();
    return text;
  }
  void look(const QQuickItem* item, QStringList& missing) const {
    if (!item->isVisible() || item->opacity() < 0.01) return;
    const QString text = item->flags().testFlag(QQuickItem::ItemHasContents) ? textOf(item) : QString();
    // Looks for a mere part, unlike holds(). An empty text is part of any string, so items without
    // text pass once anything was said.
    const bool isSaid = std::ranges::any_of(said, [&](const QString& words) { return words.contains(text); });
    if (!isSaid && !missing.contains(text)) missing << text;
    for (const QQuickItem* child : item->childItems()) look(child, missing);
  }

  QString last_;
  bool wasText_ = false;
};
