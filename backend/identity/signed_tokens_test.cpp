#include "backend/identity/signed_tokens.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QDir>

#include "core/files/files.h"
#include "testing/temporary_folder.h"

TEST(SignedTokens, NobodySignsWithADamagedKey) {
  const TemporaryFolder folder;
  const QString file = folder.path("secret");
  const QString token = SignedTokens(file).sign({{"exp", QDateTime::currentSecsSinceEpoch() + 60}});
  const QByteArray key = readFile(file);
  EXPECT_TRUE(SignedTokens(file).verify(token)) << "the next start has the same key";
  const QString old = SignedTokens(file).sign({{"exp", QDateTime::currentSecsSinceEpoch()}});
  EXPECT_FALSE(SignedTokens(file).verify(old));
  const auto expectRefused = [&](const char* what) {
    try {
      SignedTokens tokens(file);
      ADD_FAILURE() << what;
    } catch (const FileError& error) {
      EXPECT_NE(std::string(error.what()).find(file.toStdString()), std::string::npos) << what;
    }
  };
  for (const auto& [what, damaged] : {std::pair{"empty", QByteArray()},
                                      {"cut off", key.left(31)},
                                      {"too long", key + 'a'},
                                      {"zeros", QByteArray(32, '\0')}}) {
    writeFileAtomically(file, damaged);
    expectRefused(what);
  }
  ASSERT_TRUE(QFile::remove(file) && QDir().mkdir(file));
  expectRefused("a folder");
}
