#pragma once

#include <QtQml/qqmlregistration.h>

#include <QList>
#include <QObject>
#include <QStringList>

#include "core/wire/assistant_messages.h"

/// Where a question stands.
enum class AskUserSurface { Inline, Catalog, FollowUp };

struct AskUserOption {
  Q_GADGET
  QML_VALUE_TYPE(askUserOption)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(QString markdown READ markdown)

 public:
  QString id;
  QString label;
  std::optional<QString> icon;
  std::optional<Json> value;  ///< An object that goes back with the answer.

  /// The label as it is rendered. A link to a speaker in it leads there; all else is plain text.
  QString markdown() const;

  static AskUserOption fromJson(const Json& json);
  bool operator==(const AskUserOption&) const = default;
};

struct AskUserQuestion {
  Q_GADGET
  QML_VALUE_TYPE(askUserQuestion)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString prompt READ shownPrompt)
  Q_PROPERTY(QList<AskUserOption> options MEMBER options)
  Q_PROPERTY(bool multiSelect MEMBER multiSelect)
  Q_PROPERTY(bool isCatalog READ isCatalog)
  Q_PROPERTY(bool allowFreeText MEMBER allowFreeText)
  Q_PROPERTY(QString freeTextLabel READ shownFreeTextLabel)
  Q_PROPERTY(QString freeTextPlaceholder READ shownFreeTextPlaceholder)

 public:
  QString id;
  std::optional<QString> prompt;
  QList<AskUserOption> options;
  bool multiSelect = false;
  std::optional<qint64> minSelections;
  std::optional<qint64> maxSelections;
  AskUserSurface surface = AskUserSurface::Inline;
  bool allowFreeText = false;
  std::optional<QString> freeTextLabel;
  std::optional<QString> freeTextPlaceholder;

  /// Throws JsonError for a question that can't be asked.
  static AskUserQuestion fromJson(const Json& json);
  /// One choice among texts.
  static AskUserQuestion choice(const QString& id, const QStringList& labels, AskUserSurface surface);

  const AskUserOption* option(const QString& optionId) const;
  bool isCatalog() const { return surface == AskUserSurface::Catalog; }
  Q_INVOKABLE bool accepts(int selections) const {
    return selections >= minSelections.value_or(1) && (!maxSelections || selections <= *maxSelections);
  }
  bool operator==(const AskUserQuestion&) const = default;

 private:
  QString shownPrompt() const { return prompt.value_or(QString()); }
  QString shownFreeTextLabel() const;
  QString shownFreeTextPlaceholder() const;
};

struct AskUserAnswer {
  QString questionId;
  QStringList selectedOptionIds;
  QList<Json> values;
  std::optional<QString> freeText;

  Json toJson() const;
};

/// What the user is asked, suggested or offered.
struct AskUserRequest {
  QString id;  ///< That of the tool call, or one of the two below.
  QList<AskUserQuestion> questions;

  /// Texts that the service sent as a plain list: nobody waits for an answer.
  static AskUserRequest suggestions(const QStringList& texts);
  static AskUserRequest actionCatalog(const QStringList& texts);
  /// Throws JsonError.
  static AskUserRequest fromToolCall(const ClientToolCall& call);

  const AskUserQuestion* firstQuestion() const { return questions.isEmpty() ? nullptr : &questions.first(); }
  bool isSuggestions() const { return id == u"__legacy_suggestions__"; }
  bool isActionCatalog() const { return id == u"__legacy_action_catalog__"; }
  bool isLegacy() const { return isSuggestions() || isActionCatalog(); }
  /// Offered at the beginning of a conversation, not asked during a turn.
  bool isOnboarding() const { return id.startsWith(u"catalog__") || id.startsWith(u"followup__"); }
  static Json buildResult(const QList<AskUserAnswer>& answers);
  bool operator==(const AskUserRequest&) const = default;
};
