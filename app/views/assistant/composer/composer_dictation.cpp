/*
 * Brings dictated words into the composer's text. start launches listen, which waits for a
 * dictation whose events then arrive at heard, end and failed. heard does not write text_ itself:
 * it emits dictated and counts on the text coming back through setText. Both compare text_ with
 * dictated_ to tell dictated text from what somebody typed, and typing ends the listening.
 */
#include "app/views/assistant/composer/composer_dictation.h"

#include "app/services/config/app_config.h"
#include "app/services/online/auth_session.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

std::optional<DictationService::Services>& replacement() {
  static std::optional<DictationService::Services> services;
  return services;
}

DictationService::Services currentServices() {
  if (replacement()) return *replacement();
  // Address and token are given as functions, so they are read when called and not fixed here.
  return {.microphone = SystemMicrophone::instance(),
          .backend = [] { return AppConfig::djangoUrl(); },
          .accessToken = [] { return AuthSession::instance().accessToken(); }};
}

// Goes by the wording, in upper or lower case: "Not authorized" and "Access denied" both count.
bool isPermissionError(const QString& text) {
  const QString lower = text.toLower();
  return lower.contains(u"permission") || lower.contains(u"denied") || lower.contains(u"authoriz");
}

void showError(const QString& message) {
  if (!message.isEmpty()) OrvoToast::show(message, {.type = OrvoToastType::Error});
}

}  // namespace

// "Hello" and "world" give "Hello world"; a base that is empty or already ends in a blank gets no
// further one.
QString joinedWithWords(const QString& base, const QString& words) {
  const bool needsBlank = !base.isEmpty() && !words.isEmpty() && !base.endsWith(u' ');
  return base + (needsBlank ? QStringLiteral(" ") : QString()) + words;
}

ComposerDictation::ComposerDictation(QObject* parent) : QObject(parent) {}
ComposerDictation::~ComposerDictation() = default;

// The handle holds no object, but its deleter still runs when the last copy goes, and that brings
// the usual services back. The caller must keep it for as long as the replacement should last.
std::shared_ptr<void> ComposerDictation::listenWith(DictationService::Services services) {
  replacement().emplace(std::move(services));
  return {nullptr, [](void*) { replacement().reset(); }};
}

void ComposerDictation::start() {
  if (isListening_ || isStarting_) return;
  dictation_.reset();
  // Covers the wait until listen has its answer, so that a second call does not launch another
  // one.
  isStarting_ = true;
  launch(listen(this), "Dictation");
}

Task<> ComposerDictation::listen(QPointer<ComposerDictation> composer) {
  QString failure;
  std::unique_ptr<DictationService::Dictation> dictation;
  try {
    dictation = co_await DictationService(currentServices()).listen(composer->events());
  } catch (const std::exception& error) {
    failure = QString::fromUtf8(error.what());
  }
  // The composer may have been destroyed during the wait, so this comes before any use of it. The
  // error above is only noted for the same reason.
  if (!composer) co_return;
  composer->isStarting_ = false;
  if (!failure.isEmpty()) co_return composer->failed(failure);
  composer->isAvailable_ = dictation != nullptr;
  composer->isListening_ = dictation != nullptr;
  composer->dictation_ = std::move(dictation);
  // The words go behind the text that is there now, and the first call of heard finds text_ and
  // dictated_ equal.
  composer->base_ = composer->dictated_ = composer->text_;
  if (!composer->isAvailable_) showError(QStringLiteral("No microphone was found."));
  Q_EMIT composer->changed();
}

DictationService::Events ComposerDictation::events() {
  // None comes once the dictation is gone, and that goes with this.
  return {.heard = [this](const QString& words) { heard(words); },
          .done = [this] { end(); },
          .failed = [this](const QString& reason) { failed(reason); }};
}

void ComposerDictation::heard(const QString& words) {
  if (text_ != dictated_) return;  // Somebody typed or sent it meanwhile.
  // Joined to base_ and not to the last text, so later words replace earlier ones: after "Hi",
  // hearing "how" and then "how are" gives "Hi how" and "Hi how are".
  const QString text = joinedWithWords(base_, words);
  // Set before the signal, because setText may be called while it is emitted and would otherwise
  // take the words for typing and stop.
  dictated_ = text;
  if (text != text_) Q_EMIT dictated(text);
}

void ComposerDictation::setText(const QString& text) {
  if (text == std::exchange(text_, text)) return;
  if (isListening_ && text_ != dictated_) stop();
  Q_EMIT changed();
}

void ComposerDictation::stop() {
  if (!isListening_) return;
  isListening_ = false;
  // The dictation is only asked to finish and is kept, so that its last words can still be heard;
  // end drops it.
  dictation_->finish();
  Q_EMIT changed();
}

void ComposerDictation::end() {
  isListening_ = false;
  dictation_.reset();
  Q_EMIT changed();
}

void ComposerDictation::failed(const QString& reason) {
  // Comes first, so that the listening is over whatever the reason.
  end();
  if (!isPermissionError(reason)) return showError(reason);
  isAvailable_ = false;
  Q_EMIT changed();
  // Shared by all composers, so the hint about access shows once in a run of the program. Other
  // errors show each time.
  static bool isTold = false;
  if (!std::exchange(isTold, true))
    showError(QStringLiteral("Dictation needs Microphone and Speech Recognition access."));
}
