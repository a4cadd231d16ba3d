/*
 * Counts the letters read on a thread, each reading up to the longest request, and calls a sum
 * above five such requests too much.
 */
#include "backend/assistant/language/reading_effort.h"

#include "backend/assistant/language/understanding.h"

namespace {

constexpr qsizetype kMostLetters = 5 * kLongestRequest;

thread_local int depth = 0;  ///< Readings that the whole one is made of
thread_local qsizetype letters = 0;

}  // namespace

ReadingEffort::ReadingEffort(const QString& request) {
  // The outermost reading starts the count anew; nested ones add to it.
  if (depth++ == 0) letters = 0;
  letters += std::min(request.size(), kLongestRequest);
}

ReadingEffort::~ReadingEffort() { --depth; }

bool ReadingEffort::isTooMuch() { return letters > kMostLetters; }

Refusal ReadingEffort::refusal() {
  return {QStringLiteral("That is too much at once for me. Please ask for one thing after the other."), {}};
}
