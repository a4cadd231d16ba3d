/*
 * Asks the user for files, a place to save or a folder with Qt's file dialog. The three public
 * questions set the kind and go through ask(), which gives a list of paths that is empty when the
 * dialog was dismissed; save() and chooseFolder() make an optional of its first entry. A function
 * installed by answerWith() is asked in place of the dialog.
 */
#include "packages/file_picker/file_picker.h"

#include <QApplication>
#include <QFileDialog>
#include <QWindow>

namespace {

// Weak, so that dropping the pointer from answerWith() brings the dialogs back.
std::weak_ptr<FilePicker::Answers> testAnswers;

/// "MP4, MOV (*.mp4 *.mov)".
QString filterOf(const QStringList& extensions) {
  // join() writes only between the entries, so the first "*." stands in the text. setUp() doesn't
  // call this with an empty list.
  return extensions.join(QStringLiteral(", ")).toUpper() + " (*." + extensions.join(QStringLiteral(" *.")) +
         u')';
}

void setUp(QFileDialog& dialog, const FileQuestion& question) {
  // Leaves early, as name filters and suffixes mean nothing for folders.
  if (question.kind == FileQuestion::Folder) {
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    return;
  }
  if (!question.extensions.isEmpty()) dialog.setNameFilter(filterOf(question.extensions));
  if (question.kind == FileQuestion::Open) {
    dialog.setFileMode(question.several ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
    return;
  }
  dialog.setAcceptMode(QFileDialog::AcceptSave);
  dialog.setFileMode(QFileDialog::AnyFile);
  // Completes a name typed without an extension: with mp4 and mov, "clip" becomes "clip.mp4".
  if (!question.extensions.isEmpty()) dialog.setDefaultSuffix(question.extensions.first());
  dialog.selectFile(question.name);
}

std::optional<QString> firstOf(const QStringList& paths) {
  return paths.isEmpty() ? std::nullopt : std::optional(paths.first());
}

}  // namespace

Task<QStringList> FilePicker::ask(FileQuestion question) {
  if (const auto answers = testAnswers.lock()) co_return (*answers)(question);
  // Widgets need a QApplication; without one the answer is the same as for a dismissed dialog.
  if (!qobject_cast<QApplication*>(QCoreApplication::instance())) co_return {};
  QFileDialog dialog(nullptr, question.title, question.folder.isEmpty() ? QDir::homePath() : question.folder);
  setUp(dialog, question);
  if (QWindow* window = QGuiApplication::focusWindow()) {
    dialog.winId();  // Makes the window that is put over the program's own.
    // windowHandle() is null until winId() has made the native window.
    dialog.windowHandle()->setTransientParent(window);
  }
  SharedResult<> closed;
  // Queued: the dialog ends below, and must not while one of its own events still runs.
  QObject::connect(&dialog, &QDialog::finished, &dialog, [closed] { closed.set(); }, Qt::QueuedConnection);
  // Returns at once, unlike exec(). The dialog lives in the coroutine's frame while the wait goes
  // on.
  dialog.open();
  co_await closed;
  co_return dialog.result() == QDialog::Accepted ? dialog.selectedFiles() : QStringList();
}

Task<QStringList> FilePicker::open(FileQuestion question) {
  question.kind = FileQuestion::Open;
  co_return co_await ask(question);
}

Task<std::optional<QString>> FilePicker::save(FileQuestion question) {
  question.kind = FileQuestion::Save;
  co_return firstOf(co_await ask(question));
}

Task<std::optional<QString>> FilePicker::chooseFolder(FileQuestion question) {
  question.kind = FileQuestion::Folder;
  co_return firstOf(co_await ask(question));
}

std::shared_ptr<void> FilePicker::answerWith(Answers answers) {
  const auto kept = std::make_shared<Answers>(std::move(answers));
  testAnswers = kept;
  return kept;
}
