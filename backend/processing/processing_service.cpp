#include "backend/processing/processing_service.h"

#include <QUuid>

#include "backend/hearing/speech_recognizer.h"
#include "backend/processing/heard_speech.h"
#include "backend/processing/recording_title.h"
#include "backend/server/work_on.h"
#include "backend/text/english.h"
#include "backend/text/spoken_kinds.h"
#include "backend/text/written_text.h"
#include "core/files/disk_full.h"
#include "core/reports/logger.h"

namespace {

const QStringList kFailures = {"201", "302", "402", "900"};

/// A failure of a recording: what its row shows.
struct ProcessingFailed : std::runtime_error {
  ProcessingFailed(const QString& status, const QString& text)
      : std::runtime_error(text.toStdString()), status(status) {}
  QString status;
};

/// Always the same for one recording, so that work done twice leaves nothing twice.
QString idFor(const IncomingRecording& recording, const char* purpose) {
  return QUuid::createUuidV5(QUuid(recording.id), QString::fromLatin1(purpose))
      .toString(QUuid::WithoutBraces);
}

QStringList spokenOf(const QStringList& phrases, const Transcript& transcript) {
  QString text = QStringLiteral(" ");
  for (const SpokenWord& word : transcript.words) {
    for (const QChar letter : word.text)
      if (letter.isLetter() || letter == QLatin1Char('\'')) text += letter.toLower();
    text += QLatin1Char(' ');
  }
  QStringList spoken;
  for (const QString& phrase : phrases)
    if (text.contains(QLatin1Char(' ') + phrase.toLower() + QLatin1Char(' '))) spoken += phrase;
  return spoken;
}

Json listOf(const QStringList& texts) {
  Json list = Json::array();
  for (const QString& text : texts) list.push_back(text);
  return list;
}

}  // namespace

ProcessingService::ProcessingService(BackendContext& context, std::shared_ptr<AccountRows> rows,
                                     std::shared_ptr<ObjectStore> objects,
                                     std::shared_ptr<IncomingRecordings> recordings,
                                     std::chrono::milliseconds pauseWhenFull)
    : context_(context),
      rows_(std::move(rows)),
      objects_(std::move(objects)),
      recordings_(std::move(recordings)),
      voices_(context.dataFolder.filePath(QStringLiteral("voices.db"))),
      pauseWhenFull_(pauseWhenFull) {
  for (int i = 0; i < 2; i++) threads_.emplace_back([this] { run(); });
}

QString ProcessingService::transcriptKeyOf(const IncomingRecording& recording) {
  return ObjectStore::keyOf(recording.owner, idFor(recording, "transcript"), QStringLiteral("json"));
}

void ProcessingService::stop() {
  {
    const std::lock_guard lock(mutex_);
    stopping_ = true;
  }
  stopped_.notify_all();
  recordings_->stop();
  for (std::thread& thread : threads_)
    if (thread.joinable()) thread.join();
}

// ---- Seeds

ProcessingService::Outcome ProcessingService::outcomeFrom(const Json& json) {
  if (const Json* transcript = optionalObject(json, "transcript"))
    return {.transcript = Transcript::fromFile(toJsonText(*transcript))};
  const Outcome failure{.status = requiredString(json, "status"), .error = requiredString(json, "error")};
  if (!kFailures.contains(failure.status)) throw JsonError("no failure's status");
  return failure;
}

void ProcessingService::addRoutes(httplib::Server& server) {
  if (!context_.takesSeeds) return;
  server.Post("/seed/outcomes", [this](const httplib::Request& request, httplib::Response& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    std::deque<Outcome> outcomes;
    for (const Json& outcome : parseJson(QByteArray::fromStdString(request.body)))
      outcomes.push_back(outcomeFrom(outcome));
    const std::lock_guard lock(mutex_);
    std::ranges::move(outcomes, std::back_inserter(outcomes_[caller->userId]));
    answerJson(response, "{}");
  });
}

ProcessingService::Outcome ProcessingService::takeOutcome(const QString& owner) {
  const std::lock_guard lock(mutex_);
  auto& waiting = outcomes_[owner];
  if (waiting.empty()) return {};
  Outcome next = std::move(waiting.front());
  waiting.pop_front();
  return next;
}

// ---- Recordings

void ProcessingService::run() {
  // The recording begins anew with the next start.
  workOn([this] { return processNext(); }, "Back end: what became of a recording can't be stored");
}

bool ProcessingService::processNext() {
  std::optional<IncomingRecording> recording;
  Outcome outcome;
  {
    const std::lock_guard lock(start_);
    recording = recordings_->nextToProcess();
    if (!recording) return false;
    outcome = takeOutcome(recording->owner);
  }
  bool isSettled = false;
  if (!onceThereIsRoom(*recording, [&] { isSettled = settle(*recording, outcome); }) || !isSettled)
    return false;
  if (!onceThereIsRoom(*recording, [&] { recordings_->processed(*recording); })) return false;
  // The account was deleted meanwhile: nothing of it comes back.
  if (!context_.tokens->isKnown(recording->owner)) context_.forgetUser(recording->owner);
  return true;
}

bool ProcessingService::onceThereIsRoom(const IncomingRecording& recording,
                                        const std::function<void()>& step) {
  for (;;) {
    try {
      step();
      return true;
    } catch (const std::exception& error) {
      if (!isDiskFull(error)) throw;
      AppLogger::warning("Back end: a recording waits for room on the disk", error);
    }
    try {
      recordings_->show(recording, {{"processing_error", kDiskFull}});
    } catch (const DatabaseError&) {  // Not even for that is there room.
    }
    std::unique_lock lock(mutex_);
    if (stopped_.wait_for(lock, pauseWhenFull_, [&] { return stopping_.load(); })) return false;
  }
}

bool ProcessingService::settle(const IncomingRecording& recording, const Outcome& outcome) {
  try {
    return process(recording, outcome);
  } catch (const ProcessingFailed& failure) {
    recordings_->show(recording, {{"status", failure.status}, {"processing_error", failure.what()}});
  } catch (const std::exception& error) {
    if (isDiskFull(error)) throw;
    AppLogger::error("Back end: a recording can't be processed", error);
    recordings_->show(recording,
                      {{"status", "900"}, {"processing_error", "Something went wrong on our side."}});
  }
  return true;
}

bool ProcessingService::process(const IncomingRecording& recording, const Outcome& outcome) {
  if (outcome.status == QLatin1String("201")) throw ProcessingFailed(outcome.status, outcome.error);
  const Content content = transcribe(recording, outcome);
  if (isUnwanted(recording)) return !stopping_;
  recordings_->show(recording, {{"status", "500"}, {"upload_progress", kStepBegun}});
  if (!outcome.status.isEmpty()) throw ProcessingFailed(outcome.status, outcome.error);
  publish(recording, content);
  return true;
}

ProcessingService::Content ProcessingService::transcribe(const IncomingRecording& recording,
                                                         const Outcome& outcome) {
  const auto isCancelled = [this] { return stopping_.load(); };
  const auto object = objects_->find(recording.key);
  if (!object) throw ProcessingFailed(QStringLiteral("201"), QStringLiteral("The file hasn't arrived"));
  std::optional<SpeechAudio> audio;
  try {
    if (outcome.status == QLatin1String("302")) throw UnreadableSound(outcome.error.toStdString());
    audio.emplace(object->path, objects_->incomingPath(idFor(recording, "speech").remove(QLatin1Char('-'))),
                  isCancelled);
  } catch (const UnreadableSound& failure) {
    throw ProcessingFailed(QStringLiteral("302"), QString::fromUtf8(failure.what()));
  }
  recordings_->show(recording, {{"status", "400"},
                                {"upload_progress", kStepBegun},
                                {"duration", double(audio->milliseconds()) / 1000},
                                {"processing_error", nullptr}});
  if (outcome.status == QLatin1String("402")) throw ProcessingFailed(outcome.status, outcome.error);
  if (outcome.transcript)
    return {*outcome.transcript, recordingTitle(recording.title, {}, outcome.transcript->words), {}};
  return listenTo(*audio, recording);
}

ProcessingService::Content ProcessingService::listenTo(SpeechAudio& audio,
                                                       const IncomingRecording& recording) {
  int shown = kStepBegun;
  const HeardSpeech heard = hearSpeech(
      audio, [&] { return isUnwanted(recording); },
      [&](double part) {
        const int percent = std::clamp(int(100 * part), kStepBegun, 99);
        if (std::exchange(shown, percent) != percent)
          recordings_->show(recording, {{"upload_progress", percent}});
      });
  if (isUnwanted(recording)) return {};
  Transcript transcript{SpeechRecognizer::languageOf(heard.words), audio.milliseconds(),
                        voices_.idsOf(recording.owner, recording.id, heard.speakers),
                        writtenText(heard.words, heard.cuts)};
  std::optional<English> english;  // Loaded only for a recording that is long enough.
  const Outline outline = outlineOf(transcript.words, [&](const QString& word) {
    if (!english) english.emplace();
    return english->frequency(word);
  });
  transcript.topics = outline.topics;
  rows_->filesStored(recording.owner, transcript.speakers);  // If it's deleted now, nothing ever names them.
  return {transcript, recordingTitle(recording.title, outline, transcript.words), outline.summary};
}

void ProcessingService::publish(const IncomingRecording& recording, const Content& content) {
  const Transcript& transcript = content.transcript;
  const QString transcriptId = idFor(recording, "transcript");
  objects_->put(transcriptKeyOf(recording), transcript.toFile());
  const Json facts = {{"language", transcript.language},
                      {"other_languages", Json::array()},
                      {"filler_words", listOf(spokenOf(kFillers, transcript))},
                      {"swear_words", listOf(spokenOf(kSwearWords, transcript))}};
  for (const QString& voice : transcript.speakers) rows_->nameSpeaker(recording.owner, voice, recording.id);
  const QString now = QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs);
  const bool isThere =
      rows_->update(recording.owner, {QStringLiteral("recordings"), recording.id}, [&](const Json& present) {
        Json columns = {{"transcript_text", transcript.plainText()},
                        {"transcript_file_id", transcriptId},
                        {"ai_metadata", QString::fromUtf8(toJsonText(facts))}};
        // What the user wrote meanwhile stays.
        if (optionalString(present, "title") == recording.title) columns["title"] = content.title;
        if (!content.summary.isEmpty() && optionalString(present, "summary").value_or("").isEmpty())
          columns["summary"] = content.summary;
        return columns;
      });
  if (!isThere) return objects_->remove(recording.owner, transcriptId);  // Deleted meanwhile.
  // The version before the status: who sees the recording ready finds its sound.
  rows_->make(recording.owner, {QStringLiteral("orvos"), idFor(recording, "version")},
              {{"recording_id", recording.id},
               {"owner_id", recording.owner},
               {"audio_key", recording.id},
               {"audio_ext", recording.key.section(QLatin1Char('.'), -1)},
               {"created_at", now},
               {"last_modified", now}});
  recordings_->show(recording, {{"status", "600"}, {"upload_progress", 100}, {"processing_error", nullptr}});
}

bool ProcessingService::isUnwanted(const IncomingRecording& recording) {
  return stopping_ || rows_->read(recording.owner, {QStringLiteral("recordings"), recording.id}).is_null();
}
