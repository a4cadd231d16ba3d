#pragma once

#include <QString>
#include <QStringList>
#include <memory>
#include <optional>
#include <stdexcept>

#include "core/values/json.h"

class QThreadPool;

struct PreferenceError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Small values that the program remembers on this machine, by key. Used on the user-interface thread.
///
/// A reader gives nothing for a key without a value and throws PreferenceError when the value is of another
/// kind: whoever extends a stored list must not take an unreadable one for an empty one.
/// What is set counts at once and is written soon afterwards, in order, on another thread; a write that fails
/// is logged and tried again with the next one.
class Preferences {
 public:
  /// Forgotten with this object: for tests.
  Preferences();
  /// Kept in a file. One that is damaged is set aside under another name, and everything starts anew.
  explicit Preferences(const QString& file);
  /// Waits until everything is written.
  ~Preferences();
  Preferences(const Preferences&) = delete;
  Preferences& operator=(const Preferences&) = delete;

  std::optional<QString> text(const QString& key) const;
  std::optional<double> number(const QString& key) const;
  std::optional<bool> truth(const QString& key) const;
  std::optional<QStringList> texts(const QString& key) const;

  void setText(const QString& key, const QString& value);
  void setNumber(const QString& key, double value);
  void setTruth(const QString& key, bool value);
  void setTexts(const QString& key, const QStringList& value);
  void remove(const QString& key);

  bool contains(const QString& key) const;
  /// Every key that begins so, in the order in which they were first set.
  QStringList keys(const QString& prefix = {}) const;

  /// Waits until everything set so far is on the disk. Throws PreferenceError when it couldn't be written.
  void flush();

 private:
  struct Writer;
  const Json* find(const QString& key) const;
  void set(const QString& key, Json value);
  void write();

  Json values_ = Json::object();
  std::shared_ptr<Writer> writer_;
  std::unique_ptr<QThreadPool> thread_;
};
