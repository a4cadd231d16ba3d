/*
 * Answers requests for speech in the speaker's own voice when one can be learnt, and in the stock
 * voice otherwise. A request goes through speakAsRecorded to voiceFor, which learns a voice once
 * from a short sample and shares it by way of a future; the first use of that voice then queues
 * learnMore, which swaps in a better one. The mutex guards only the list of voices, not the
 * learning itself. Two counters of requests let the background work step aside while somebody
 * waits.
 */
#include "backend/speaking/speech_service.h"

#include <QScopeGuard>
#include <algorithm>

#include "backend/speaking/full_sound.h"
#include "backend/speaking/stock_voice.h"
#include "backend/speech/moonshine.h"
#include "core/reports/logger.h"

namespace {

constexpr size_t kMostVoices = 4;                                       // Each takes up to 120 MB.
constexpr qint64 kFirstSpeech = 5 * 60'000, kMostSpeech = 15 * 60'000;  // ms
/// Two minutes of speech have so much of words, in milliseconds. Of less the stock voice is understood
/// better.
constexpr qint64 kLeastSpeech = 90'000;

}  // namespace

SpeechService::SpeechService(const BackendContext& context, VoiceSamples samples)
    : context_(context), samples_(std::move(samples)) {
  workers_.setMaxThreadCount(1);
}

void SpeechService::stop() {
  // The flag comes first: work that has begun asks for it and ends early, while clear() only drops
  // what still queues. Without it waitForDone() would last until the whole voice is learnt.
  stopping_ = true;
  workers_.clear();
  workers_.waitForDone();
}

void SpeechService::addRoutes(httplib::Server& server) {
  server.Post("/api/speech/", [this](const httplib::Request& request, httplib::Response& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    const auto asked = SpeechRequest::fromJson(parseJson(QByteArray::fromStdString(request.body)));
    // Counted before the guard is set, and the guard counts however the handler ends: by an
    // answer, a refusal or an exception. Were one left out, the two numbers would stay apart and
    // goesOn would wait although nobody is being served.
    asked_++;
    const auto answered = qScopeGuard([this] {
      answered_++;
      answered_.notify_all();
    });
    try {
      auto answer = speakAsRecorded(caller->userId, asked);
      if (!answer) answer = asked.takes.isEmpty() ? SpeechAnswer() : speak(asked);
      answerJson(response, toJsonText(answer->toJson()));
    } catch (const std::invalid_argument& refusal) {
      answerError(response, 400, QStringLiteral("nothing_to_speak"), QString::fromUtf8(refusal.what()));
    }
  });
}

std::optional<SpeechAnswer> SpeechService::speakAsRecorded(const QString& owner,
                                                           const SpeechRequest& request) {
  if (!samples_ || !Moonshine::installed() || request.recording.isEmpty() || request.speaker.isEmpty())
    return std::nullopt;
  try {
    const auto learnt = voiceFor(owner, request);
    if (!learnt) return std::nullopt;
    // The exchange lets just one of several simultaneous requests queue the work. The better voice
    // is made with isEnough already true, so the learning ends with it.
    if (!learnt->isEnough.exchange(true))
      workers_.start([this, id = QStringList{owner, request.recording, request.speaker},
                      count = learnt->words.size()] { learnMore(id, count); });
    // A request without takes only has the voice learnt ahead.
    if (request.takes.isEmpty()) return std::nullopt;
    std::pair<double, double> replaced;
    // The request has the recording's times, but the voice needs those of its sample. With 5000 to
    // 5600 replaced, a word recorded at 5100 to 5500 that lies in the sample at 2000 to 2400 gives
    // 2000 to 2400. Words that only touch the range don't count.
    for (qsizetype i = 0; i < learnt->words.size(); i++) {
      if (learnt->recorded[i].end <= request.replaced.first ||
          learnt->recorded[i].start >= request.replaced.second)
        continue;
      if (replaced.second == 0) replaced.first = double(learnt->words[i].start);
      replaced.second = double(learnt->words[i].end);
    }
    return learnt->voice.speak(request, replaced);
  } catch (const std::invalid_argument&) {
    throw;
  } catch (const std::exception& error) {
    AppLogger::warning("Back end: a stock voice speaks, because the speaker's own can't", error);
    // The shared future keeps its exception and would throw it again at everybody who asks later.
    forgetFile(owner, request.recording);  // The next request tries again.
    return std::nullopt;
  }
}

SpeechService::Voice SpeechService::voiceFor(const QString& owner, const SpeechRequest& request) {
  const QStringList id{owner, request.recording, request.speaker};
  const auto learn = [this, id]() -> Voice {
    // Looks at stopping_ and doesn't call goesOn(): the request that runs this is itself
    // unanswered, so goesOn() would wait for its own end.
    VoiceSample sample = samples_(id[0], id[1], id[2], kFirstSpeech, [this] { return !stopping_; });
    qint64 spoken = 0;
    for (const SpokenWord& word : sample.words) spoken += word.end - word.start;
    if (spoken < kLeastSpeech) return nullptr;
    return std::make_shared<const LearntVoice>(OwnVoice::learnt(std::move(sample.sound), sample.words),
                                               sample.words, sample.recorded);
  };
  Learning learning;
  {
    const std::lock_guard lock(mutex_);
    auto known = std::ranges::find(voices_, id, &std::pair<QStringList, Learning>::first);
    if (known == voices_.end()) {
      if (voices_.size() == kMostVoices) voices_.pop_front();
      // The first who asks learns it, and others wait for that.
      voices_.emplace_back(id, std::async(std::launch::deferred, learn).share());
      // Adding to a deque invalidates its iterators.
      known = voices_.end() - 1;
    }
    learning = known->second;
  }
  // Outside the lock, because a deferred future runs `learn` right here, in the first thread that
  // calls get(). A null voice is kept as well, so a speaker with too few words isn't sampled anew
  // for each request.
  return learning.get();
}

bool SpeechService::goesOn() {
  // Read before asked_: if a request ends in between, the value has changed already and wait()
  // returns at once.
  const int answered = answered_;
  if (asked_ != answered) answered_.wait(answered);
  return !stopping_;
}

void SpeechService::learnMore(const QStringList& id, qsizetype known) {
  try {
    const auto goesOn = [this] { return this->goesOn(); };
    VoiceSample sample = samples_(id[0], id[1], id[2], kMostSpeech, goesOn);
    if (stopping_ || sample.words.size() <= known) return;
    auto voice = OwnVoice::learnt(std::move(sample.sound), sample.words, goesOn);
    if (stopping_) return;
    std::promise<Voice> better;
    better.set_value(
        std::make_shared<const LearntVoice>(std::move(voice), sample.words, sample.recorded, true));
    const std::lock_guard lock(mutex_);
    // Looked up again, because the voice may have been forgotten during the work. Then the better
    // one is dropped, or a forgotten recording would come back.
    const auto place = std::ranges::find(voices_, id, &std::pair<QStringList, Learning>::first);
    if (place != voices_.end()) place->second = better.get_future().share();
  } catch (const std::exception& error) {
    AppLogger::warning("Back end: a speaker's voice is known from a few minutes only", error);
  }
}

void SpeechService::forgetUser(const QString& userId) {
  const std::lock_guard lock(mutex_);
  std::erase_if(voices_, [&](const auto& voice) { return voice.first[0] == userId; });
}

void SpeechService::forgetFile(const QString& userId, const QString& fileId) {
  const std::lock_guard lock(mutex_);
  std::erase_if(voices_,
                [&](const auto& voice) { return voice.first[0] == userId && voice.first.contains(fileId); });
}
