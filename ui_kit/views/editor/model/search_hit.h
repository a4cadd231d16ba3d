#pragma once

/// Where a search found its text: from a character of one word up to, not including, one of the same or a
/// later word.
struct SearchHit {
  int word = 0;
  int start = 0;
  int endWord = 0;
  int end = 0;

  bool operator==(const SearchHit&) const = default;
};
