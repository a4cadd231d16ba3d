#pragma once

#include <QStringList>
#include <functional>
#include <memory>
#include <optional>

#include "core/waiting/task.h"

/// What a person is asked to choose.
struct FileQuestion {
  enum Kind { Open, Save, Folder };

  QString title = {};
  QString folder = {};  ///< Where the choice begins. Empty: the system decides.
  bool several = false;
  /// The kinds of files to choose from, in lower case and without their dot. Empty: all.
  QStringList extensions = {};
  QString name = {};  ///< Proposed for a file that will be saved.
  Kind kind = Open;   ///< Set by the function that asks.
};

/// The system's dialogs for files and folders, in the window that the person uses.
class FilePicker {
 public:
  /// The chosen files' paths: none when the person left the dialog.
  static Task<QStringList> open(FileQuestion question);
  /// Where to save a file, nothing when the person left the dialog. The system has asked whether to replace a
  /// file with this very path.
  static Task<std::optional<QString>> save(FileQuestion question);
  static Task<std::optional<QString>> chooseFolder(FileQuestion question);

  /// For tests of what asks: answers in place of a person while the result lives.
  using Answers = std::function<QStringList(const FileQuestion&)>;
  [[nodiscard]] static std::shared_ptr<void> answerWith(Answers answers);

 private:
  static Task<QStringList> ask(FileQuestion question);
};
