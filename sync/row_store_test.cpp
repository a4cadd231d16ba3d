#include "sync/row_store.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

#include "sync/schema_sql.h"

namespace {

const Schema kSchema = {{"folders", TableKind::Synced, {{"title"}, {"color"}, {"icon"}}, {}},
                        {"orvos", TableKind::Synced, {{"title"}, {"length", ColumnType::Integer}}, {}}};
using Key = std::pair<QString, QString>;
using Rows = std::map<Key, Json>;

/// The back end's rules and nothing else: each write gets a number that rises, what was deleted stays so, and
/// some writes are refused for good.
struct Model {
  explicit Model(std::mt19937& random) : random(random) {}

  void write(const Json& write) {
    if (random() % 14 == 0) return;
    const Key key{write["type"].get<QString>(), write["id"].get<QString>()};
    Json data = rows.contains(key) ? rows[key].second : Json::object();
    if (data.is_null()) return;
    if (write["op"] == "DELETE")
      data = nullptr;
    else
      data.update(write["data"]);
    rows[key] = {++last, data};
  }

  SyncAnswer answer(const SyncRequest& request) const {
    const QString epoch = QString::number(history);
    const qint64 after = request.epoch == epoch ? request.after : 0;
    std::map<qint64, Key> changed;
    for (const auto& [key, row] : rows)
      if (row.first > after) changed[row.first] = key;
    SyncAnswer answer{epoch, {}, after, changed.size() > 3};
    for (const auto& [number, key] : changed) {
      if (answer.rows.size() == 3) break;
      answer.rows.append({{key.first, key.second}, rows.at(key).second});
      answer.next = number;
    }
    for (const RowKey& key : request.settle) {
      const auto row = rows.find({key.table, key.id});
      answer.rows.append({key, row == rows.end() ? Json() : row->second.second});
    }
    return answer;
  }

  Rows present() const {
    Rows result;
    for (const auto& [key, row] : rows)
      if (!row.second.is_null()) result[key] = row.second;
    return result;
  }

  std::mt19937& random;
  std::map<Key, std::pair<qint64, Json>> rows;
  qint64 last = 0;
  int history = 1;
};

class Client {
 public:
  Client(Model& model, QString name) : model_(model), random_(model.random), name_(std::move(name)) {
    for (const QString& sql : ownTablesSql() + laterTablesSql()) connection_.run(sql);
    for (const Table& table : kSchema)
      for (const QString& sql : storageSql(table) + viewSql(table)) connection_.run(sql);
  }

  void writeSomething() {
    inTransaction([&](Transaction& transaction) {
      transaction.run("UPDATE ps_tx SET number = number + 1");
      for (int i = int(random_() % 3); i >= 0; i--) {
        const Table& table = kSchema[random_() % 2];
        const QString id = "x" + QString::number(random_() % 8);
        const QString column = table.columns[random_() % (table.columns.size() - 1)].name;
        const QString value = name_ + QString::number(++writes_);
        const int kind = random_() % 10;
        if (kind < 3)
          transaction.run("INSERT OR REPLACE INTO " + table.name + "(id, " + column + ") VALUES (?, ?)",
                          {id, value});
        else if (kind < 4)
          transaction.run("INSERT OR IGNORE INTO " + table.name + "(id, " + column + ") VALUES (?, ?)",
                          {id, value});
        else if (kind < 8)
          transaction.run("UPDATE " + table.name + " SET " + column + " = ? WHERE id = ?", {value, id});
        else
          transaction.run("DELETE FROM " + table.name + " WHERE id = ?", {id});
      }
    });
  }

  /// One queued transaction, write by write. A failure between them keeps all of it. False: nothing waits.
  bool upload() {
    const qint64 number = connection_.number("SELECT min(tx_id) FROM ps_crud");
    if (!number) return false;
    const QStringList writes = Reader(connection_)
                                   .all("SELECT data FROM ps_crud WHERE tx_id = ? ORDER BY id", {number},
                                        [](const Row& row) { return row.text(0); });
    for (const QString& write : writes) {
      if (random_() % 10 == 0) return true;
      model_.write(Json::parse(write.toStdString()));
      if (random_() % 20 == 0) return true;  // applied, but the answer was lost
    }
    inTransaction([&](Transaction& transaction) { completeUpload(transaction, kSchema, number); });
    return true;
  }

  /// Asks, is answered, or takes the answer in: three moments, and anything may happen between them.
  void sync() {
    if (!question_) {
      Reader reader(connection_);
      question_ = nextQuestion(reader);
    } else if (!answer_) {
      answer_ =
          SyncAnswer::fromJson(model_.answer(SyncRequest::fromJson(question_->request.toJson())).toJson());
    } else {
      inTransaction(
          [&](Transaction& transaction) { applyAnswer(transaction, kSchema, *question_, *answer_); });
      loseConnection();
    }
  }
  void loseConnection() {
    question_.reset();
    answer_.reset();
  }

  Rows rows() {
    Rows result;
    for (const Table& table : kSchema)
      Reader(connection_).all("SELECT * FROM " + table.name, {}, [&](const Row& row) {
        Json data;
        for (const Column& column : table.columns) {
          const QByteArray name = column.name.toUtf8();
          data[name.toStdString()] = row.isNull(name.constData()) ? Json() : Json(row.text(name.constData()));
        }
        result[{table.name, row.text("id")}] = data;
        return 0;
      });
    return result;
  }
  void run(const QString& sql) { connection_.run(sql); }
  void completeUploads() {
    inTransaction([&](Transaction& transaction) { completeUpload(transaction, kSchema, 0); });
  }
  bool isSettled() {
    return !connection_.number("SELECT count(*) FROM ps_sent") &&
           connection_.number("SELECT last_synced IS NOT NULL FROM ps_sync");
  }

 private:
  void inTransaction(const std::function<void(Transaction&)>& change) {
    connection_.run("BEGIN");
    Transaction transaction(connection_);
    change(transaction);
    connection_.run("COMMIT");
  }

  Model& model_;
  std::mt19937& random_;
  QString name_;
  Connection connection_{":memory:", Connection::Role::Writer};
  int writes_ = 0;
  std::optional<SyncQuestion> question_;
  std::optional<SyncAnswer> answer_;
};

}  // namespace

TEST(RowStore, ClientsEndAlikeWhateverHappensInBetween) {
  for (unsigned seed = 0; seed < 25; seed++) {
    std::mt19937 random(seed);
    Model model(random);
    Client clients[] = {{model, "a"}, {model, "b"}, {model, "c"}};
    for (int step = 0; step < 250; step++) {
      Client& client = clients[random() % 3];
      const int what = random() % 200;
      if (what < 50)
        client.writeSomething();
      else if (what < 100)
        client.upload();
      else if (what < 196)
        client.sync();
      else if (what < 199)
        client.loseConnection();
      else if (step < 200) {  // a back end that lost its data
        model.rows.clear();
        model.last = 0;
        model.history++;
      }
    }
    for (int round = 0; round < 3; round++)  // What a new history lacks is uploaded once it is read.
      for (Client& client : clients) {
        while (client.upload()) continue;
        for (int i = 0; i < 150; i++) client.sync();
      }
    for (Client& client : clients) {
      for (int i = 0; i < 150; i++) client.sync();
      Rows expected;
      for (const auto& [key, data] : model.present()) {
        const Table& table = key.first == "folders" ? kSchema[0] : kSchema[1];
        for (const Column& column : table.columns) {
          const std::string name = column.name.toStdString();
          expected[key][name] = data.contains(name) ? data[name] : Json();
        }
      }
      ASSERT_EQ(client.rows(), expected) << "seed " << seed;
      ASSERT_TRUE(client.isSettled()) << "seed " << seed;
    }
  }
}

TEST(RowStore, AWriteThatWaitsIsNotOverwritten) {
  std::mt19937 random;
  Model model(random);
  Client client(model, "a");
  const Key key{"folders", "f"};
  model.rows[key] = {++model.last, {{"title", "One"}}};
  for (int i = 0; i < 3; i++) client.sync();
  client.run("UPDATE folders SET title = 'Two'");
  model.rows[key] = {++model.last, {{"title", "One"}, {"color", "red"}}};
  for (int i = 0; i < 3; i++) client.sync();
  EXPECT_EQ(client.rows()[key]["title"], "Two");
}

TEST(RowStore, ARowUploadedWhileTheFirstAnswerIsOnItsWayStays) {
  std::mt19937 random;
  Model model(random);
  Client client(model, "a");
  client.sync();
  client.sync();
  client.run("INSERT INTO folders(id, title) VALUES ('f', 'One')");
  client.completeUploads();
  client.sync();
  EXPECT_EQ(client.rows().size(), 1);
}
