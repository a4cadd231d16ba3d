#pragma once

#include <QStringList>
#include <functional>
#include <memory>

#include "core/waiting/task.h"

/// What a person is asked to choose.
struct FileQuestion {
  QString title = {};
  QString folder = {};  ///< Where the choice begins. Empty: the system decides.
  bool several = false;
};

/// The system's dialog for opening files, in the window that the person uses.
class FilePicker {
 public:
  /// The chosen files' paths: none when the person left the dialog.
  static Task<QStringList> open(FileQuestion question);

  /// For tests of what asks: answers in place of a person while the result lives.
  using Answers = std::function<QStringList(const FileQuestion&)>;
  [[nodiscard]] static std::shared_ptr<void> answerWith(Answers answers);
};
