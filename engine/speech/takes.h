#pragma once

#include <map>
#include <optional>

#include "core/wire/transcript.h"
#include "engine/edit/editor.h"

namespace engine {

/// A take that the back end has spoken, and that is no part of the project yet.
struct NewTake {
  int number = 0;
  QList<SpokenWord> words;
  Source sound;
};
using NewTakes = std::vector<NewTake>;

/// What was spoken while one edited on. It waits for the edit that puts it into the project.
struct SpokenAhead {
  std::vector<Unit> words;  ///< Whose place it takes.
  QString text;
  uint64_t group = 0;  ///< In place of words: the correction that gets another take.
  NewTakes takes;
};

/// Spoken corrections of which a pending group can choose one. Which is chosen lies in the edit, and so
/// follows its history. A group of a stored project has the one that was saved.
class Takes {
 public:
  struct Take {
    int number = 0;           ///< that the back end knows it by
    std::vector<Unit> units;  ///< as they are put into the edit
  };
  struct Group {
    std::vector<Take> takes;
    uint32_t replacedWords = 0;
    std::optional<QString> text;  ///< that was asked for
  };

  void add(uint64_t group, Group takes) { groups_[group] = std::move(takes); }
  /// Throws EngineError for a group without speech.
  Group& of(uint64_t group, const Editor& editor);
  const Take& take(uint64_t group, uint64_t index, const Editor& editor);
  /// The index of the one in the edit.
  uint32_t chosen(uint64_t group, const Editor& editor);

  /// The latest.
  std::optional<SpokenAhead>& ahead() { return ahead_; }

 private:
  std::map<uint64_t, Group> groups_;
  std::optional<SpokenAhead> ahead_;
};

/// The units of a take: its words share the whole of its sound. What has no sound of its own is written
/// beside a word that has.
std::vector<Unit> unitsOf(const QList<SpokenWord>& words, uint32_t source, Material& material,
                          const Unit& like);

}  // namespace engine
