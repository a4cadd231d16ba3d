#pragma once

#include <QColor>
#include <QDir>
#include <QProcess>

#include "app/services/config/app_config.h"
#include "app/services/storage/account_storage.h"
#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "testing/built_file.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/virtual_screen.h"
#include "testing/wait_for.h"

/// The program as a process, for tests and benchmarks: in a home and on a screen of its own, with a back end
/// that says what it is told to. Its desktop has no secret store and no dark look. AppPaths names its
/// folders.
struct RunningProgram {
  /// What the window shows, as far as its upper right corner tells.
  enum class Sight { Nothing, LoadingScreen, SignInPage, Dialog };

  TemporaryFolder home;
  HttpScript backend;
  VirtualScreen screen;
  QProcess process;

  /// The sign-in page is told from the loading screen only by the software renderer's pictures.
  enum class Renderer { Software, Usual };

  explicit RunningProgram(Renderer renderer = Renderer::Software) {
    AppPaths::setRoots(
        {home.path("tambrel_studio"), home.path("tambrel_studio"), AppConfig::environmentName()});
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const char* name :
         {"HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR", "PATH"})
      environment.insert(name, home.path());
    environment.insert("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    environment.insert("QT_QPA_PLATFORM", "xcb");
    environment.insert("QT_QUICK_BACKEND", renderer == Renderer::Software ? "software" : "");
    environment.insert("TAMBREL_BACKEND", backend.url().toString());
    // With the sanitizers: tasks that the program's end drops are no leaks. The journeys look for real ones.
    environment.insert("ASAN_OPTIONS", "detect_leaks=0");
    process.setProcessEnvironment(environment);
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.setProgram(builtFile("tambrel_studio"));
    answerVersion(R"({"latest_app_version": "0.1"})");
  }

  void answerVersion(const QByteArray& answer) { backend.on("GET /api/app-version", {.body = answer}); }
  /// From now on the back end takes every call and never answers.
  void silenceBackend() {
    for (const char* route : {"GET /api/app-version", "HEAD /", "POST /api/provision-account/", "POST /sync"})
      backend.on(route, {.delay = -1});
  }
  /// As if the program had run before, and this user, if any, had stayed signed in.
  void rememberUser(const QString& id) {
    Preferences preferences(home.path("tambrel_studio/preferences.json"));
    resultOf(resetLegacyRootInstallState(preferences));
    preferences.setText("id", id);
  }

  unsigned long window() const { return screen.findWindow("Tambrel Studio"); }
  Sight sight() const {
    const unsigned long shown = window();
    const QImage picture = shown ? screen.picture(shown) : QImage();
    const int gray = picture.isNull() ? 0 : qGray(picture.pixel(picture.width() - 2, 2));
    if (gray == 255) return Sight::SignInPage;
    if (gray > 240) return Sight::LoadingScreen;
    return gray > 32 ? Sight::Dialog : Sight::Nothing;
  }
  bool shows(Sight wanted) const {
    return waitFor([&] { return sight() == wanted; });
  }
  /// Whether it ends by itself within this time, and without a failure.
  bool ends(int milliseconds) {
    return waitFor([this] { return process.state() == QProcess::NotRunning; }, milliseconds) &&
           process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0;
  }
  /// What it printed and where it crashed, for the text of a failure.
  std::string output() {
    output_ += process.readAll();
    QByteArray all = output_ + "Exit code " + QByteArray::number(process.exitCode()) + '\n';
    for (const QFileInfo& note : QDir(home.path("tambrel_studio/sentry")).entryInfoList(QDir::Files))
      all += readFile(note.filePath());
    return all.toStdString();
  }

 private:
  QByteArray output_;
};
