#include "sync/database.h"

#include <gtest/gtest.h>

#include "sync/full_text.h"
#include "sync/migrations.h"
#include "testing/temporary_folder.h"

namespace {

const Table kFolders{
    "folders", TableKind::Synced, {{"owner_id"}, {"title"}, {"color"}}, {{"owner_id", {"owner_id"}}}};
const Table kTalks{"talks",
                   TableKind::Synced,
                   {{"title"}, {"progress", ColumnType::Integer}, {"length", ColumnType::Real}, {"words"}},
                   {}};
const Table kLocal{"local_files", TableKind::LocalOnly, {{"bytes", ColumnType::Integer}, {"note"}}, {}};
const Table kEvents{"events", TableKind::InsertOnly, {{"name"}, {"count", ColumnType::Integer}}, {}};

class DatabaseTest : public testing::Test {
 protected:
  std::shared_ptr<Database> open() {
    return QCoro::waitFor(Database::open(folder_.path("account.db"), {kFolders, kTalks, kLocal, kEvents}));
  }
  void run(const QString& sql, const SqlValues& values = {}) {
    QCoro::waitFor(database_->execute(sql, values));
  }
  QStringList texts(const QString& sql) {
    return QCoro::waitFor(database_->read(
        [sql](Reader& reader) { return reader.all(sql, {}, [](const Row& row) { return row.text(0); }); }));
  }
  QStringList queue() { return texts("SELECT data FROM ps_crud ORDER BY id"); }

  TemporaryFolder folder_;
  std::shared_ptr<Database> database_ = open();
};

TEST_F(DatabaseTest, AWriteIsQueuedOnceWithWhatItChanged) {
  run("INSERT INTO talks(id, title, progress, length) VALUES ('t', 'One', 5, 12)");
  run("UPDATE talks SET title = 'Two', progress = 5 WHERE id = 't'");
  run("UPDATE talks SET title = 'Two' WHERE id = 't'");
  run("INSERT OR IGNORE INTO talks(id, title) VALUES ('t', 'ignored')");
  run("DELETE FROM talks WHERE id = 't'");
  run("INSERT INTO local_files(id, bytes) VALUES ('f', 1)");
  run("INSERT INTO events(id, name, count) VALUES ('e', json_object('a', 1), 2)");
  EXPECT_EQ(
      queue(),
      QStringList(
          {R"({"op":"PUT","type":"talks","id":"t","data":{"title":"One","progress":5,"length":12.0,"words":null}})",
           R"({"op":"PATCH","type":"talks","id":"t","data":{"title":"Two"}})",
           R"({"op":"DELETE","type":"talks","id":"t"})",
           R"({"op":"PUT","type":"events","id":"e","data":{"name":"{\"a\":1}","count":2}})"}));
  EXPECT_TRUE(texts("SELECT id FROM events").isEmpty());
}

}  // namespace
