/*
 * Writes a short note when the process crashes and hands it out in a later run. The constructor
 * picks the note's path and installs the handlers; the file itself comes into being only in a
 * crash. The handlers can't be given a path when they are called, so it sits in a static buffer
 * that is filled before they are installed. takeEarlierCrashes() reads the notes left in the
 * folder and deletes them.
 */
#include "core/reports/native_crash_handler.h"

#include <QDateTime>
#include <QDir>
#include <csignal>
#include <cstring>
#include <filesystem>

#include "core/files/files.h"

#ifdef Q_OS_WIN
#include <windows.h>
#else
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>
#endif

// While the process crashes, only what was made ready before is safe to use.
namespace {

#ifdef Q_OS_WIN

wchar_t notePath[1024];

void note(const char* text) {
  const HANDLE file = CreateFileW(notePath, GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, nullptr);
  DWORD written = 0;
  WriteFile(file, text, DWORD(strlen(text)), &written, nullptr);
  CloseHandle(file);
}

LONG WINAPI noteCrash(EXCEPTION_POINTERS* crash) {
  // The longest text is 10 + 8 + 4 + 16 + 1 = 39 characters and a closing zero, so 64 are enough.
  char text[64];
  wsprintfA(text, "exception %08lx at %p\n", crash->ExceptionRecord->ExceptionCode,
            crash->ExceptionRecord->ExceptionAddress);
  note(text);
  // The system's own handling of the crash still follows.
  return EXCEPTION_CONTINUE_SEARCH;
}

/// An exception that nobody catches ends here, too. The filter above needn't hear of it.
void noteAbort(int) { note("aborted\n"); }

QtMessageHandler nextHandler;
/// After qFatal() Qt ends the process without asking anybody.
void noteFatal(QtMsgType type, const QMessageLogContext& context, const QString& text) {
  if (type == QtFatalMsg) noteAbort(SIGABRT);
  nextHandler(type, context, text);
}

bool catchCrashes(const QString& path) {
  if (path.size() >= 1024) return false;
  // toWCharArray() writes no closing zero; the length it returns is the place for it.
  notePath[path.toWCharArray(notePath)] = 0;
  SetUnhandledExceptionFilter(noteCrash);
  nextHandler = qInstallMessageHandler(noteFatal);
  return signal(SIGABRT, noteAbort) != SIG_ERR;
}

#else

constexpr int signals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
char notePath[1024];
alignas(16) char crashStack[64 * 1024];  // An overflown stack has no room for the handler.

const char* nameOf(int signal) {
  switch (signal) {
    case SIGSEGV:
      return "segmentation fault\n";
    case SIGBUS:
      return "bus error\n";
    case SIGFPE:
      return "arithmetic error\n";
    case SIGILL:
      return "illegal instruction\n";
    default:
      return "aborted\n";
  }
}

void noteCrash(int signal) {
  const int note = open(notePath, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (note >= 0) {
    const char* name = nameOf(signal);
    [[maybe_unused]] const auto written = write(note, name, strlen(name));
    void* frames[64];
    // This variant writes straight to the file; backtrace_symbols() would allocate, and the heap
    // may be what broke.
    backtrace_symbols_fd(frames, backtrace(frames, 64), note);
    close(note);
  }
  raise(signal);  // Its own handling is back: the process ends as it would have.
}

bool catchCrashes(const QString& path) {
  const QByteArray name = QFile::encodeName(path);
  // At most 1023 bytes, so that strcpy() has room for the closing zero.
  if (size_t(name.size()) >= sizeof notePath) return false;
  strcpy(notePath, name.constData());
  void* frame;
  backtrace(&frame, 1);  // Loads what it needs.
  stack_t stack{};
  stack.ss_sp = crashStack;
  stack.ss_size = sizeof crashStack;
  struct sigaction action{};
  action.sa_handler = noteCrash;
  // RESETHAND restores the default handling on entry and NODEFER leaves the signal unblocked, so
  // raise() in noteCrash() ends the process at once. ONSTACK runs the handler on crashStack.
  action.sa_flags = int(SA_ONSTACK | SA_RESETHAND | SA_NODEFER);
  bool done = sigaltstack(&stack, nullptr) == 0;
  // The call stands before `done`, so each signal is still tried after one was refused.
  for (const int signal : signals) done = sigaction(signal, &action, nullptr) == 0 && done;
  return done;
}

#endif

}  // namespace

NativeCrashHandler::NativeCrashHandler(const QString& folder) : folder_(folder) {
  std::error_code failure;
  // A folder that exists already is no failure.
  std::filesystem::create_directories(folder.toStdU16String(), failure);
  if (failure)
    problem_ = QStringLiteral("the crash database could not be created: ") +
               QString::fromStdString(failure.message());
  else if (!catchCrashes(QStringLiteral("%1/%2.crash").arg(folder).arg(QDateTime::currentMSecsSinceEpoch())))
    problem_ = QStringLiteral("the system refused the crash handler");
}

QStringList NativeCrashHandler::takeEarlierCrashes() const {
  QStringList crashes;
  const QDir folder(folder_);
  for (const QString& name : folder.entryList({QStringLiteral("*.crash")}, QDir::Files, QDir::Name)) {
    try {
      crashes.append(QString::fromUtf8(readFile(folder.filePath(name))));
    } catch (const FileError&) {
      continue;
    }
    // Deleted only once it was read: an unreadable note stays for another call.
    QFile::remove(folder.filePath(name));
  }
  return crashes;
}
