#pragma once

#include <mutex>

#include "core/sqlite/connection.h"
#include "core/wire/assistant_messages.h"

/// Whose conversation, about what.
struct ThreadKey {
  QString account;
  QString recording;
  quint64 composition = 0;
};

/// A durable call as it is remembered.
struct StoredCall {
  QString toolCallId;
  QString operationId;
  QString tool;
  Json arguments = Json::object();
  std::optional<ToolResult> result;
};

/// A request with what was done for it.
struct StoredTurn {
  qint64 id = 0;
  QString request;
  std::optional<QString> reply;  ///< None while it runs, and when it was cut off.
  QString replyId;
  QList<StoredCall> calls;
};

/// The conversations of all accounts. Each account reaches its own only. Any thread.
class Threads {
 public:
  explicit Threads(const QString& file);

  /// Gives the turn's id. Later calls about a turn that was deleted meanwhile do nothing.
  qint64 begin(const ThreadKey& key, const QString& request);
  void addCall(qint64 turn, const ClientToolCall& call);
  /// Of an operation that has none yet
  void setResult(const QString& account, ToolResult result);
  void end(qint64 turn, const QString& reply, const QString& replyId);

  /// The latest turns, as many as are shown. The newest comes first.
  QList<StoredTurn> latest(const ThreadKey& key);
  /// Turns without a reply, of every composition.
  QList<StoredTurn> unfinished(const QString& account, const QString& recording);

  /// The conversation goes over to another composition. With `keepsSource` a copy of what is done stays.
  void move(const ThreadKey& from, quint64 composition, bool keepsSource);
  void moveTurn(qint64 turn, quint64 composition);

  /// Without a composition all of the recording's, and without a recording all of the account's
  void remove(const QString& account, const std::optional<QString>& recording = {},
              std::optional<quint64> composition = {});

  /// Once for each id of a client.
  void addSignal(const QString& account, const QString& recording, const UserSignalMessage& signal);
  FeedbackStateMessage feedback(const QString& account, const QString& recording);

 private:
  QList<StoredTurn> turns(const char* which, const SqlValues& values);

  std::mutex mutex_;
  Connection connection_;
};
