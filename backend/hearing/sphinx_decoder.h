#pragma once

#include <pocketsphinx.h>
#include <sphinxbase/err.h>

#include <memory>
#include <stdexcept>

constexpr char kVoice[] = "[SPEECH]";  ///< The model's name for a voice without a word.

/// A decoder of English with further settings: names, each followed by its value.
template <class... Settings>
std::shared_ptr<ps_decoder_t> sphinxDecoder(Settings... settings) {
  err_set_logfp(nullptr);
  // Left to itself the decoder drops silence before it counts frames: every later word would lie too early.
  cmd_ln_t* all =
      cmd_ln_init(nullptr, ps_args(), TRUE, "-remove_silence", "no", "-hmm", SPEECH_MODELS "/en-us/en-us",
                  "-dict", SPEECH_MODELS "/en-us/cmudict-en-us.dict", settings..., nullptr);
  const std::shared_ptr<ps_decoder_t> decoder(all ? ps_init(all) : nullptr, ps_free);
  cmd_ln_free_r(all);
  if (!decoder) throw std::runtime_error("The speech recognition's model can't be loaded");
  return decoder;
}
