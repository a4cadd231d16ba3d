/*
 * Reads an n-gram model of English once per object, shared by its copies, and derives both public
 * figures from one conditional probability.
 */
#include "backend/text/english.h"

#include <sphinxbase/err.h>
#include <sphinxbase/ngram_model.h>

#include <algorithm>
#include <stdexcept>

namespace {

logmath_t* logarithms() {
  static logmath_t* const table = logmath_init(1.0001, 0, 0);
  return table;
}

}  // namespace

English::English() {
  err_set_logfp(nullptr);
  model_.reset(ngram_model_read(nullptr, SPEECH_MODELS "/en-us/en-us.lm.bin", NGRAM_AUTO, logarithms()),
               ngram_model_free);
  if (!model_) throw std::runtime_error("The model of English can't be loaded");
}

double English::chance(const QString& word, const QString& before) const {
  const auto idOf = [&](const QString& word) { return ngram_wid(model_.get(), word.toUtf8().constData()); };
  // Without a word before, the history has length 0, so its value doesn't count.
  int32 history = before.isEmpty() ? 0 : idOf(before), used = 0;
  return logmath_exp(logarithms(),
                     ngram_ng_prob(model_.get(), idOf(word), &history, int32(!before.isEmpty()), &used));
}

// The floor keeps the result above 0, since outlines divide by it.
double English::frequency(const QString& word) const { return std::max(1e-7, chance(word)); }

double English::affinity(const QString& before, const QString& word) const {
  const double anywhere = chance(word);
  // Example: 0.02 behind a word and 0.001 anywhere give 20.
  return anywhere > 0 ? chance(word, before) / anywhere : 0;
}
