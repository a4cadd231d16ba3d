#include "packages/file_picker/file_picker.h"

#include <QApplication>
#include <QFileDialog>
#include <QWindow>

namespace {
std::weak_ptr<FilePicker::Answers> testAnswers;
}

Task<QStringList> FilePicker::open(FileQuestion question) {
  if (const auto answers = testAnswers.lock()) co_return (*answers)(question);
  if (!qobject_cast<QApplication*>(QCoreApplication::instance())) co_return {};
  QFileDialog dialog(nullptr, question.title, question.folder.isEmpty() ? QDir::homePath() : question.folder);
  dialog.setFileMode(question.several ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
  if (QWindow* window = QGuiApplication::focusWindow()) {
    dialog.winId();  // Makes the window that is put over the program's own.
    dialog.windowHandle()->setTransientParent(window);
  }
  SharedResult<> closed;
  // Queued: the dialog ends below, and must not while one of its own events still runs.
  QObject::connect(&dialog, &QDialog::finished, &dialog, [closed] { closed.set(); }, Qt::QueuedConnection);
  dialog.open();
  co_await closed;
  co_return dialog.result() == QDialog::Accepted ? dialog.selectedFiles() : QStringList();
}

std::shared_ptr<void> FilePicker::answerWith(Answers answers) {
  const auto kept = std::make_shared<Answers>(std::move(answers));
  testAnswers = kept;
  return kept;
}
