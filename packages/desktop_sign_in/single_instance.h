#pragma once

#include <QLocalServer>
#include <QLockFile>
#include <QStringList>

#include "core/state/event_stream.h"

/// Keeps the program to one running instance for each user. A second start hands its arguments to the first,
/// over a socket that only this user can open, and ends. If the first is about to end, the second takes its
/// place.
class SingleInstance {
 public:
  explicit SingleInstance(QString name);

  /// True when this is the only one. Otherwise the running one has got `arguments`.
  bool claim(const QStringList& arguments);
  /// The program is about to end: later starts wait for that instead of handing over.
  void leave() { server_.close(); }
  /// The arguments of later starts, one event each: links and files.
  EventStream<QString>& opened() { return opened_; }
  /// A later start came without arguments: the user wants to see the window.
  EventStream<>& activated() { return activated_; }

 private:
  bool handOver(const QStringList& arguments) const;
  void receive();

  const QString name_;
  QLockFile lock_;  ///< Held until the process has ended.
  QLocalServer server_;
  EventStream<QString> opened_;
  EventStream<> activated_;
};
