/*
 * Cuts a numbered list of suggestions out of a reply, and reduces labels to a form in which they
 * can be compared.
 */
#include "app/views/assistant/chat/reply_text.h"

#include <QRegularExpression>

#include "core/values/shown_text.h"

ReplyText ReplyText::split(const QString& whole) {
  const QString content = shownText(whole);
  // Anything but a colon, even a line break, may stand between the phrase and its colon.
  static const QRegularExpression kList(
      QStringLiteral("(?:Here are some|Suggested|Some suggestions|Next steps)[^:]*:\\s*"
                     "((?:\\s*\\d+\\.\\s+.+\\n?)+)"),
      QRegularExpression::CaseInsensitiveOption);
  static const QRegularExpression kItem(QStringLiteral(R"(\d+\.\s+(.+))"));
  const QRegularExpressionMatch list = kList.match(content);
  if (!list.hasMatch()) return {content, {}};
  // What stands before and after the list is joined, so the body loses only the lead-in and the
  // list.
  ReplyText reply{(content.left(list.capturedStart()) + content.mid(list.capturedEnd())).trimmed(), {}};
  for (auto items = kItem.globalMatch(list.captured(1)); items.hasNext();) {
    QString item = items.next().captured(1).trimmed();
    if (item.endsWith(u'.')) item.chop(1);
    if (!item.isEmpty()) reply.suggestions += item;
  }
  return reply;
}

QString normalizeSuggestionLabel(const QString& label) {
  // "Trim & tidy!" becomes "trim tidy".
  static const QRegularExpression kOther(QStringLiteral("[^a-z0-9]+"));
  return label.toLower().replace(kOther, QStringLiteral(" ")).trimmed();
}
