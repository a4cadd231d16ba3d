#include "backend/speech/vosk.h"

#include <QLibrary>

#include "core/reports/logger.h"

namespace {

/// What we use of the library, which ships no header. Text is UTF-8, results are JSON and belong to the
/// recogniser.
struct Functions {
  QLibrary library{QStringLiteral(RECOGNIZER "/libvosk.so")};
#if !__has_feature(address_sanitizer)  // It refuses the hint.
  // Pocketsphinx brings matrix routines of the same names as Vosk's own, and half as fast.
  const bool isLoaded = (library.setLoadHints(QLibrary::DeepBindHint), library.load());
#endif

  template <class T>
  T find(const char* name) {
    return reinterpret_cast<T>(library.resolve(name));
  }
  using Text = const char* (*)(void* recognizer);
  void (*setLogLevel)(int) = find<void (*)(int)>("vosk_set_log_level");
  void* (*newModel)(const char*) = find<void* (*)(const char*)>("vosk_model_new");
  void* (*newRecognizer)(void*, float) = find<void* (*)(void*, float)>("vosk_recognizer_new");
  void (*freeRecognizer)(void*) = find<void (*)(void*)>("vosk_recognizer_free");
  void (*setWords)(void*, int) = find<void (*)(void*, int)>("vosk_recognizer_set_words");
  int (*accept)(void*, const short*,
                int) = find<int (*)(void*, const short*, int)>("vosk_recognizer_accept_waveform_s");
  Text result = find<Text>("vosk_recognizer_result");
  Text partialResult = find<Text>("vosk_recognizer_partial_result");
  Text finalResult = find<Text>("vosk_recognizer_final_result");

  bool areThere() const {
    return setLogLevel && newModel && newRecognizer && freeRecognizer && setWords && accept && result &&
           partialResult && finalResult;
  }
};

const Functions& vosk() {
  static const Functions functions;
  return functions;
}

/// Loaded once, and kept: a dictation begins at once. Null when it can't be.
void* model() {
  static void* const loaded = []() -> void* {
    if (!vosk().areThere()) return nullptr;
    vosk().setLogLevel(-1);
    return vosk().newModel(RECOGNIZER "/model");
  }();
  return loaded;
}

}  // namespace

bool Vosk::isInstalled() {
  static const bool isThere = [] {
    if (model()) return true;
    AppLogger::warning(
        QStringLiteral("Vosk isn't installed: pocketsphinx hears the words, and gets more of them wrong"));
    return false;
  }();
  return isThere;
}

Vosk::Vosk() : recognizer_(vosk().newRecognizer(model(), kSpeechRate), vosk().freeRecognizer) {
  vosk().setWords(recognizer_.get(), 1);
}

bool Vosk::hear(SpeechView sound) {
  return vosk().accept(recognizer_.get(), sound.data(), int(sound.size())) == 1;
}

Json Vosk::phrase() { return parseJson(vosk().result(recognizer_.get())); }
Json Vosk::guess() { return parseJson(vosk().partialResult(recognizer_.get())); }
Json Vosk::last() { return parseJson(vosk().finalResult(recognizer_.get())); }
