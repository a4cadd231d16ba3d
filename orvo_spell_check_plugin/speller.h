#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

enum class CorrectiveAction { None, GetSuggestions, Replace, Delete };

/// One finding; the place counts UTF-16 code units.
struct SpellingError {
  uint32_t start = 0;
  uint32_t length = 0;
  CorrectiveAction action = CorrectiveAction::GetSuggestions;
  std::optional<std::u16string> replacement;
};

/// The checker of one language. No call fails: what the service can't do finds nothing.
class Speller {
 public:
  virtual ~Speller() = default;
  virtual std::vector<SpellingError> check(const std::u16string& text) = 0;
  virtual std::vector<std::u16string> suggest(const std::u16string& word) = 0;
  /// For this user, for good.
  virtual void add(const std::u16string& word) = 0;
  /// Until the program ends.
  virtual void ignore(const std::u16string& word) = 0;
};

/// The operating system's spell-checking service.
class SpellerFactory {
 public:
  virtual ~SpellerFactory() = default;
  /// Null when the language isn't supported or its checker can't be made.
  virtual std::unique_ptr<Speller> create(const std::u16string& languageTag) = 0;
  virtual std::u16string defaultLanguage() = 0;
};

/// Null when the service isn't there.
std::unique_ptr<SpellerFactory> systemSpellerFactory();

std::u16string toUtf16(const std::string& text);
std::string toUtf8(const std::u16string& text);
