/*
 * Registers a scheme in a temporary data folder and reads back the desktop file, then registers
 * again with another starter and at last where no file can be written. The environment is changed
 * for the whole process until the last two lines.
 */
#include "packages/desktop_sign_in/uri_scheme.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

#include "core/files/files.h"
#include "testing/temporary_folder.h"

#ifndef Q_OS_WIN

TEST(UriScheme, TheDesktopLearnsWhichProgramOpensTheLinks) {
  TemporaryFolder folder;
  UriSchemeOptions options{"com.example.app", "Example", "An example", "AudioVideo;Audio",
                           folder.path("own.png")};
  writeFileAtomically(options.icon, "picture");
  const QByteArray path = qgetenv("PATH");
  qputenv("PATH", "");  // No program of the desktop is run.
  qputenv("XDG_DATA_HOME", folder.path().toUtf8());
  EXPECT_TRUE(registerUriScheme(options));
  const QByteArray entry = readFile(folder.path("applications/com.example.app.desktop"));
  EXPECT_TRUE(entry.contains("\nMimeType=x-scheme-handler/com.example.app;\n"));
  // The quote is optional, since it appears only when the path of the test program needs it.
  EXPECT_TRUE(QString::fromUtf8(entry).contains(QRegularExpression("DesktopSignIn_test\"? %u\n")));
  // Follows the path in the entry to the copied picture.
  EXPECT_EQ(readFile(QString::fromUtf8(entry).section("Icon=", 1).section('\n', 0, 0)), "picture");
  // The blank in the name forces the quotes.
  options.starter = folder.path("start it");
  EXPECT_TRUE(registerUriScheme(options));
  EXPECT_TRUE(readFile(folder.path("applications/com.example.app.desktop"))
                  .contains("\nExec=\"" + options.starter.toUtf8() + "\" %u\n"));
  // No folder can be made below a device, so the write fails and the result is false.
  qputenv("XDG_DATA_HOME", "/dev/null");
  EXPECT_FALSE(registerUriScheme(options));
  qunsetenv("XDG_DATA_HOME");
  qputenv("PATH", path);
}

#endif
