/*
 * Holds all values as one JSON object in memory and writes the whole object to a file in the
 * background. A setter changes the object, puts its text into the writer's one waiting slot and
 * queues a job, which takes whatever is newest by then. Several changes in a row can so share one
 * write. The mutex guards only the slot and the failure flag; the object itself stays with the
 * calling thread.
 */
#include "core/state/preferences.h"

#include <QFile>
#include <QThreadPool>
#include <mutex>

#include "core/files/files.h"
#include "core/reports/logger.h"

/// Shared with the writing thread.
struct Preferences::Writer {
  explicit Writer(QString file) : path(std::move(file)) {}

  const QString path;
  std::mutex mutex;
  // A newer content replaces one that no job has taken yet. Nothing is lost, as each holds every
  // value.
  std::optional<QByteArray> waiting;
  bool failed = false;

  void writeNewest() {
    std::optional<QByteArray> content;
    {
      // Held only for the swap, so that a setter never waits for the disk.
      std::lock_guard lock(mutex);
      content.swap(waiting);
    }
    if (!content) return;  // An earlier run wrote it already.
    bool failure = false;
    try {
      writeFileAtomically(path, *content);
    } catch (const std::exception& error) {
      failure = true;
      AppLogger::warning(QStringLiteral("Preferences: could not be written"), error);
    }
    std::lock_guard lock(mutex);
    // Tells of the latest write alone: a success clears an earlier failure, because it wrote
    // everything.
    failed = failure;
  }
};

// Without a writer and a thread, write() and flush() return at once.
Preferences::Preferences() = default;

Preferences::Preferences(const QString& file)
    : writer_(std::make_shared<Writer>(file)), thread_(std::make_unique<QThreadPool>()) {
  // One thread, so that an older content can't land on top of a newer one.
  thread_->setMaxThreadCount(1);
  if (!QFile::exists(file)) return;
  try {
    Json stored = parseJson(readFile(file));
    if (!stored.is_object()) throw JsonError("not an object");
    // Taken over only after both checks, so a bad file leaves the empty object in place.
    values_ = std::move(stored);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Preferences: unreadable, starting anew"), error);
    // QFile::rename doesn't replace an existing file, so one set aside earlier has to go first.
    QFile::remove(file + QStringLiteral(".damaged"));
    QFile::rename(file, file + QStringLiteral(".damaged"));
  }
}

Preferences::~Preferences() {
  if (thread_) thread_->waitForDone();
}

// The pointer leads into values_ and holds only until the next change.
const Json* Preferences::find(const QString& key) const {
  const auto found = values_.find(key.toStdString());
  return found == values_.end() ? nullptr : &*found;
}

namespace {

[[noreturn]] void refuse(const QString& key) {
  throw PreferenceError("the preference \"" + key.toStdString() + "\" is of another kind");
}

}  // namespace

std::optional<QString> Preferences::text(const QString& key) const {
  const Json* value = find(key);
  if (!value) return {};
  if (!value->is_string()) refuse(key);
  return value->get<QString>();
}

std::optional<double> Preferences::number(const QString& key) const {
  const Json* value = find(key);
  if (!value) return {};
  if (!value->is_number()) refuse(key);
  return value->get<double>();
}

std::optional<bool> Preferences::truth(const QString& key) const {
  const Json* value = find(key);
  if (!value) return {};
  if (!value->is_boolean()) refuse(key);
  return value->get<bool>();
}

std::optional<QStringList> Preferences::texts(const QString& key) const {
  const Json* value = find(key);
  if (!value) return {};
  if (!value->is_array()) refuse(key);
  QStringList result;
  for (const Json& element : *value) {
    // One element of another kind refuses the whole list, rather than giving a shortened one.
    if (!element.is_string()) refuse(key);
    result.append(element.get<QString>());
  }
  return result;
}

void Preferences::setText(const QString& key, const QString& value) { set(key, value.toStdString()); }
void Preferences::setNumber(const QString& key, double value) { set(key, value); }
void Preferences::setTruth(const QString& key, bool value) { set(key, value); }

void Preferences::setTexts(const QString& key, const QStringList& value) {
  // Begins as an array, so that an empty list is stored as [] and not as null, which texts() would
  // refuse.
  Json list = Json::array();
  for (const QString& text : value) list.push_back(text.toStdString());
  set(key, std::move(list));
}

void Preferences::remove(const QString& key) {
  if (values_.erase(key.toStdString()) > 0) write();
}

bool Preferences::contains(const QString& key) const { return find(key); }

QStringList Preferences::keys(const QString& prefix) const {
  QStringList result;
  for (const auto& [name, value] : values_.items())
    if (const QString key = QString::fromStdString(name); key.startsWith(prefix)) result.append(key);
  return result;
}

void Preferences::set(const QString& key, Json value) {
  // A new key begins here as null, which equals no value that the setters pass, so it is always
  // written.
  Json& stored = values_[key.toStdString()];
  // JSON counts 1 and 1.0 as equal; the type is compared too, so that a change of kind is stored.
  if (stored == value && stored.type() == value.type()) return;
  stored = std::move(value);
  write();
}

void Preferences::write() {
  if (!writer_) return;
  {
    std::lock_guard lock(writer_->mutex);
    // Made into text on the calling thread, so the writing thread never touches values_.
    writer_->waiting = toJsonText(values_);
  }
  thread_->start([writer = writer_] { writer->writeNewest(); });
}

void Preferences::flush() {
  if (!writer_) return;
  thread_->waitForDone();
  std::lock_guard lock(writer_->mutex);
  // Doesn't try again: after a failed write it throws at each call until a later write succeeds.
  if (writer_->failed) throw PreferenceError("the preferences could not be written");
}
