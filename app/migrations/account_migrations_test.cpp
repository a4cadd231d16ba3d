/*
 * Runs the migrations on real account databases and looks at what they leave behind: a searchable
 * index that follows its rows, lookups that use the right index, and a usable file after damage.
 * The fixture's account has been migrated already, so tests for older versions take recorded steps
 * away and migrate again.
 */
#include "app/migrations/account_migrations.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "core/files/files.h"

struct Migrations : testing::Test {
  AccountDatabase account;

  // Counts the rows whose full text holds the words as one phrase. They go into the SQL unescaped,
  // so they must not contain quotes, and fewer than three letters find nothing.
  QString hits(const QString& table, const QString& words) {
    return account.row(
        QStringLiteral("SELECT count(*) FROM fts_%1 WHERE fts_%1 MATCH '\"%2\"'").arg(table, words));
  }
};

TEST_F(Migrations, EveryNewAccountFindsTextByThreeLetters) {
  AccountDatabase another;
  // The ids 1 to 11 joined without a separator. A new migration lengthens this text.
  EXPECT_EQ(another.row("SELECT group_concat(id, '') FROM _migrations"), "1234567891011");
  account.run(
      "INSERT INTO recordings(id, owner_id, title, summary) VALUES ('r', 'me', 'Monday', 'Elephants')");
  account.run("INSERT INTO contacts(id, owner_id, last_name) VALUES ('c', 'me', 'Miller')");
  EXPECT_EQ(hits("recordings", "pha"), "1");
  EXPECT_EQ(hits("contacts", "ill"), "1");
  // The old title must leave the index as the new one enters it. The lower-case search shows that
  // case doesn't matter.
  account.run("UPDATE recordings SET title = 'Tuesday' WHERE id = 'r'");
  EXPECT_EQ(hits("recordings", "Monday"), "0");
  EXPECT_EQ(hits("recordings", "tuesday"), "1");
  account.run("DELETE FROM contacts WHERE id = 'c'");
  EXPECT_EQ(hits("contacts", "ill"), "0");
}

TEST_F(Migrations, RowsAreFoundByMoreThanTheirOwner) {
  const std::pair<const char*, const char*> cases[] = {{"orvos", "recording_id"},
                                                       {"recording_contacts", "recording_id"},
                                                       {"recording_contacts", "contact_id"},
                                                       {"contact_voice_embeddings", "contact_id"},
                                                       {"contact_voice_embeddings", "embedding_id"},
                                                       {"multitrack_preparations", "recording_id"},
                                                       {"local_podcast_files", "recording_id"}};
  for (const auto& [table, column] : cases) {
    const QString plan = account.row(
        QString("EXPLAIN QUERY PLAN SELECT id FROM %1 WHERE owner_id = 'o' AND %2 = 'x'").arg(table, column));
    // The plan names the columns that an index is searched by. With "(owner_id=?)" SQLite would go
    // through all rows of the owner, which is nearly the whole table in an account's own file.
    EXPECT_TRUE(plan.contains(QString("(%1=?)").arg(column))) << plan.toStdString();
  }
}

TEST_F(Migrations, AnOlderDatabaseIsBroughtUpAndANewerOneRefused) {
  account.run("INSERT INTO folders(id, owner_id, title) VALUES ('f', 'me', 'Interviews')");
  // Makes the database look as if it had stopped at version 4. The later steps then run over
  // tables that exist already, so each must cope with finding its own results.
  account.run("DELETE FROM _migrations WHERE id > 4");
  account.run("CREATE TABLE attachments_queue(id)");
  resultOf(migrate(account.database()));
  EXPECT_EQ(hits("folders", "view"), "1");
  EXPECT_EQ(account.row("SELECT count(*) FROM sqlite_master WHERE name = 'attachments_queue'"), "0");
  // One above the newest known version, as a newer application would leave it.
  account.run("INSERT INTO _migrations(id) VALUES (12)");
  EXPECT_THROW(resultOf(migrate(account.database())), DatabaseError);
}

TEST(AccountDatabase, BeginsAnewWhereverItsFileIsDamaged) {
  const TemporaryFolder folder;
  const QString path = folder.path("account.db");
  // Zeros from the very start spoil the opening bytes that are checked before SQLite sees the
  // file. The other two leave them whole, so the damage shows only when the database is opened or
  // migrated. The file must be longer than 16384 bytes for the last case to change anything.
  for (const qsizetype start : {0, 200, 16384}) {
    const auto whole = resultOf(openAccountDatabase(path));
    // The same id can be inserted in each round only because the round before ended with a new,
    // empty database.
    resultOf(whole->execute("INSERT INTO folders(id, owner_id) VALUES ('f', 'me')", {}));
    // Closed before the file is read, so that nothing is still waiting in a log beside it.
    resultOf(whole->close());
    QByteArray content = readFile(path);
    writeFileAtomically(path, content.left(start) + QByteArray(content.size() - start, '\0'));
    const auto opened = resultOf(openAccountDatabase(path));
    EXPECT_EQ(
        resultOf(opened->read([](Reader& reader) { return reader.number("SELECT count(*) FROM folders"); })),
        0)
        << start;
    EXPECT_TRUE(QFile::exists(path + ".damaged"));
    resultOf(opened->close());
  }
}
