// The back end of Tambrel Studio on one machine: tambrel_backend DATA_FOLDER [PORT]
// It prints its address when it is ready and ends in order on SIGTERM or SIGINT.
//
// tambrel_backend DATA_FOLDER --new-password EMAIL gives the account the password that it reads, also while
// the back end runs. Who may write into the data folder may do so.
#include <malloc.h>

#include <QCoreApplication>
#include <QTextStream>
#include <csignal>
#include <cstdio>

#include "backend/identity/accounts.h"
#include "backend/program/services.h"
#include "backend/server/backend_server.h"

static int setPassword(const QString& dataFolder, const QString& email) {
  const QString password = QTextStream(stdin).readLine();
  if (password.isEmpty()) {
    std::fputs("There is no password without a character.\n", stderr);
    return 2;
  }
  const bool isKnown = Accounts(Accounts::fileIn(dataFolder)).setPassword(email.trimmed(), password);
  std::fputs(isKnown ? "The new password is set.\n" : "Nobody has this address here.\n",
             isKnown ? stdout : stderr);
  return isKnown ? 0 : 1;
}

int main(int argc, char** argv) {
  mallopt(M_MMAP_THRESHOLD, 1 << 17);  // Else each thread keeps megabytes of the largest request it had.
  QCoreApplication application(argc, argv);
  const QStringList arguments = application.arguments();
  if (arguments.size() < 2) {
    std::fputs("usage: tambrel_backend DATA_FOLDER [PORT]\n", stderr);
    return 2;
  }
  // Blocked here, so that every thread of the server inherits it and only sigwait() below hears the end.
  sigset_t ends;
  sigemptyset(&ends);
  sigaddset(&ends, SIGTERM);
  sigaddset(&ends, SIGINT);
  pthread_sigmask(SIG_BLOCK, &ends, nullptr);
  try {
    if (arguments.value(2) == QStringLiteral("--new-password"))
      return setPassword(arguments[1], arguments.value(3));
    BackendServer server(arguments[1], arguments.value(2, QStringLiteral("0")).toInt(), &makeBackendServices);
    std::printf("%s\n", server.context().address.toUtf8().constData());
    std::fflush(stdout);
    int signal = 0;
    sigwait(&ends, &signal);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
  return 0;
}
