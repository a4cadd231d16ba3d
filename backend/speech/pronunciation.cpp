#include "backend/speech/pronunciation.h"

#include <flite/flite.h>

#include <memory>
#include <mutex>

extern "C" {
void usenglish_init(cst_voice* voice);
cst_lexicon* cmu_lex_init();
}

namespace {

/// Reads English, and has no sound.
cst_voice* reader() {
  static cst_voice* const voice = [] {
    flite_init();
    cst_voice* const made = new_voice();
    usenglish_init(made);
    feat_set(made->features, "lexicon", lexicon_val(cmu_lex_init()));
    return made;
  }();
  return voice;
}

/// With a space before each.
QByteArray soundsOf(const char* word) {
  const std::unique_ptr<cst_val, decltype(&delete_val)> list(
      lex_lookup(cmu_lex_init(), word, nullptr, nullptr), delete_val);
  QByteArray sounds;
  for (const cst_val* rest = list.get(); rest; rest = val_cdr(rest)) {
    QByteArray sound = QByteArray(val_string(val_car(rest))).toUpper();
    if (sound.back() < 'A') sound.chop(1);  // The stress.
    sounds += ' ' + (sound == "AX" ? "AH" : sound);
  }
  return sounds;
}

}  // namespace

SaidWord saidFor(const QString& written) {
  static std::mutex mutex;
  const std::lock_guard lock(mutex);
  QByteArray plain;  // It knows ASCII only.
  for (const QChar sign : written.normalized(QString::NormalizationForm_KD))
    if (sign > u' ' && sign < u'\x7f') plain += char(sign.unicode());
  const std::unique_ptr<cst_utterance, decltype(&delete_utterance)> utterance(new_utterance(),
                                                                              delete_utterance);
  utt_init(utterance.get(), reader());
  utt_set_input_text(utterance.get(), plain.constData());
  default_tokenization(utterance.get());
  default_textanalysis(utterance.get());
  SaidWord said;
  for (cst_item* word = relation_head(utt_relation(utterance.get(), "Word")); word; word = item_next(word)) {
    said.text += item_name(word);
    said.sounds += soundsOf(item_name(word));
  }
  return {said.text, said.sounds.trimmed()};
}
