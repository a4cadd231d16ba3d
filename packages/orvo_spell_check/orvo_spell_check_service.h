#pragma once

#include <QHash>
#include <QLocale>
#include <algorithm>
#include <deque>

#include "core/waiting/async_mutex.h"
#include "packages/orvo_spell_check/orvo_spell_check.h"

/// A misspelt stretch of a text, its end excluded, and what may stand there instead.
struct SuggestionSpan {
  qsizetype start = 0;
  qsizetype end = 0;
  QStringList suggestions;
  bool operator==(const SuggestionSpan&) const = default;
};

/// Checks what is typed into one text input. Remembers what it has seen, and asks one thing at a time. Owned
/// by a shared pointer, so that it outlives what it was asked last.
class OrvoSpellCheckService : public std::enable_shared_from_this<OrvoSpellCheckService> {
 public:
  explicit OrvoSpellCheckService(OrvoSpellCheck& client = OrvoSpellCheck::instance()) : client_(client) {}

  /// Nothing when there is no spell checker. The answer never comes within this call.
  Task<std::optional<QList<SuggestionSpan>>> fetchSpellCheckSuggestions(QLocale locale, QString text);

 private:
  /// Forgets the oldest of more than 255.
  template <class Value>
  class Memory {
   public:
    const Value* find(const QString& key) const {
      const auto found = std::ranges::find(entries_, key, &std::pair<QString, Value>::first);
      return found == entries_.end() ? nullptr : &found->second;
    }
    void add(const QString& key, Value value) {
      entries_.emplace_back(key, std::move(value));
      if (entries_.size() > 255) entries_.pop_front();
    }

   private:
    std::deque<std::pair<QString, Value>> entries_;
  };
  struct Language {
    bool isAvailable = false;
    std::optional<QString> tag = {};
  };

  Task<std::optional<QList<SuggestionSpan>>> fetch(QLocale locale, QString text);
  Task<Language> resolveLanguage(QLocale locale);
  Task<bool> isAvailable(std::optional<QString> tag);
  Task<QStringList> suggestionsFor(SpellError error, QString word, std::optional<QString> language);

  OrvoSpellCheck& client_;
  AsyncMutex queue_;
  QHash<QString, bool> available_;
  Memory<QStringList> words_;
  Memory<QList<SuggestionSpan>> results_;
};
