#include "backend/identity/signed_tokens.h"

#include <gtest/gtest.h>

#include <QDateTime>

#include "core/files/files.h"
#include "testing/temporary_folder.h"

TEST(SignedTokens, NobodySignsWithADamagedKey) {
  const TemporaryFolder folder;
  const QString file = folder.path("secret");
  const QString token = SignedTokens(file).sign({{"exp", QDateTime::currentSecsSinceEpoch() + 60}});
  const QByteArray key = readFile(file);
  EXPECT_TRUE(SignedTokens(file).verify(token)) << "the next start has the same key";
  for (const QByteArray& damaged : {QByteArray(), key.left(31), key + 'a', QByteArray(32, '\0')}) {
    writeFileAtomically(file, damaged);
    try {
      SignedTokens tokens(file);
      ADD_FAILURE() << damaged.size();
    } catch (const FileError& error) {
      EXPECT_NE(std::string(error.what()).find(file.toStdString()), std::string::npos);
    }
  }
}
