#include "backend/speech/cepstra.h"

#include <sphinxbase/err.h>
#include <sphinxbase/fe.h>

#include <memory>
#include <string>

std::vector<float> cepstraOf(SpeechView sound, size_t size, std::initializer_list<const char*> settings) {
  err_set_logfp(nullptr);
  const std::string count = std::to_string(size);
  std::vector<const char*> all = {"", "-remove_silence", "no", "-transform", "dct", "-ncep", count.c_str()};
  all.insert(all.end(), settings);
  const std::unique_ptr<cmd_ln_t, decltype(&cmd_ln_free_r)> parsed(
      cmd_ln_parse_r(nullptr, fe_get_args(), int32(all.size()), const_cast<char**>(all.data()), TRUE),
      cmd_ln_free_r);
  const std::unique_ptr<fe_t, decltype(&fe_free)> analysis(fe_init_auto_r(parsed.get()), fe_free);
  std::vector<float> cepstra((sound.size() / (kMsPerFrame * kSpeechSamplesPerMs) + 1) * size);
  std::vector<float*> frames;
  for (size_t at = 0; at < cepstra.size(); at += size) frames.push_back(&cepstra[at]);
  const int16_t* samples = sound.data();
  size_t left = sound.size();
  int32 done = int32(frames.size());
  fe_start_utt(analysis.get());
  fe_process_frames(analysis.get(), &samples, &left, frames.data(), &done, nullptr);
  cepstra.resize(size_t(done) * size);
  return cepstra;
}
