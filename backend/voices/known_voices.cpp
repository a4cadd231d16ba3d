#include "backend/voices/known_voices.h"

#include <QUuid>

#include "backend/voices/gaussian.h"
#include "core/sqlite/empty_log.h"
#include "core/sqlite/transaction.h"

namespace {

constexpr double kShortestKnown = 10;  // seconds of speech
/// Stricter than inside a recording: a wrong name is worse than none.
constexpr double kSameVoice = 0.2, kSameNarrowVoice = 0.16;

struct KnownVoice {
  QString id;
  VoicePrint print;
};

/// Whether the highest sounds are missing, as on the phone and in old recordings. Strangers are more alike
/// there.
bool isNarrow(const VoicePrint& print) {
  constexpr double missing = -22;  // Usually about -9, and below -30 without them.
  double highest = 0;              // The cepstra's sum at the upper end.
  for (size_t i = 0; i < print.sums.size(); i++) highest += i % 2 == 0 ? -print.sums[i] : print.sums[i];
  return highest < missing * print.frames;
}

}  // namespace

double voiceDistance(const VoicePrint& one, const VoicePrint& other) {
  // How much two samples of one voice differ that have a frame each: less where there is less to differ in.
  const double chance = isNarrow(one) || isNarrow(other) ? 250 : 350;
  return Gaussian(one).distanceTo(Gaussian(other)) -
         chance * (1 / std::max(one.frames, 1.0) + 1 / std::max(other.frames, 1.0));
}

KnownVoices::KnownVoices(const QString& file) : connection_(file, Connection::Role::Writer) {
  connection_.run(
      "CREATE TABLE IF NOT EXISTS voices(number INTEGER PRIMARY KEY, owner TEXT NOT NULL, id TEXT NOT NULL, "
      "print TEXT NOT NULL, UNIQUE (owner, id))");
}

QStringList KnownVoices::idsOf(const QString& owner, const QString& recordingId,
                               const std::vector<VoicePrint>& speakers) {
  const std::lock_guard lock(mutex_);
  std::vector<KnownVoice> known;
  Reader(connection_)
      .each("SELECT id, print FROM voices WHERE owner = ? ORDER BY number", {owner}, [&](const Row& row) {
        if (const auto print = VoicePrint::fromBytes(QByteArray::fromBase64(row.rawText(1).toByteArray())))
          known.push_back({row.text(0), *print});
      });
  QStringList ids(qsizetype(speakers.size()));
  // The oldest voice chooses first: those that came later don't change what a recording got.
  for (const KnownVoice& voice : known) {
    double nearest = isNarrow(voice.print) ? kSameNarrowVoice : kSameVoice;
    QString* chosen = nullptr;
    for (size_t i = 0; i < speakers.size(); i++) {
      if (!ids[qsizetype(i)].isEmpty() || speakers[i].seconds() < kShortestKnown) continue;
      const double distance = voiceDistance(speakers[i], voice.print);
      if (distance >= nearest) continue;
      nearest = distance;
      chosen = &ids[qsizetype(i)];
    }
    if (chosen) *chosen = voice.id;
  }
  for (qsizetype i = 0; i < ids.size(); i++) {
    if (!ids[i].isEmpty()) continue;
    ids[i] = QUuid::createUuidV5(QUuid(recordingId), "speaker " + QString::number(i))
                 .toString(QUuid::WithoutBraces);
    const VoicePrint& speaker = speakers[size_t(i)];
    if (speaker.seconds() >= kShortestKnown)
      connection_.run("INSERT OR IGNORE INTO voices(owner, id, print) VALUES (?, ?, ?)",
                      {owner, ids[i], speaker.toBytes().toBase64()});
  }
  return ids;
}

void KnownVoices::forget(const QString& owner) {
  const std::lock_guard lock(mutex_);
  connection_.run("DELETE FROM voices WHERE owner = ?", {owner});
  emptyLog(connection_);
}

void KnownVoices::forget(const QString& owner, const QString& id) {
  const std::lock_guard lock(mutex_);
  connection_.run("DELETE FROM voices WHERE owner = ? AND id = ?", {owner, id});
  emptyLog(connection_);
}
