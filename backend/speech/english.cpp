#include "backend/speech/english.h"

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

double English::frequency(const QString& word) const {
  int32 used = 0;
  const int32 chance =
      ngram_ng_prob(model_.get(), ngram_wid(model_.get(), word.toUtf8().constData()), nullptr, 0, &used);
  return std::max(1e-7, logmath_exp(logarithms(), chance));
}
