// Requests to their plans. Goal: 2 ms each.
#include <benchmark/benchmark.h>

#include "backend/assistant/language/conversation/conversation.h"

namespace {

void requestToPlan(benchmark::State& state, const char* text) {
  const QString request = QString::fromUtf8(text);
  understandBehind(request, {}, {});  // The first one reads the lexicon.
  QStringList requests;               // What was read of the latest ones is still known.
  for (int blanks = 1; blanks < 32; ++blanks)
    requests << QString(request).replace(request.indexOf(u' '), 1, QString(blanks, u' '));
  int next = 0;
  for (auto _ : state) benchmark::DoNotOptimize(understandBehind(requests[next++ % requests.size()], {}, {}));
}

BENCHMARK_CAPTURE(requestToPlan, short, "Remove filler words")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(
    requestToPlan, several,
    "Bob is too quiet, turn him up 3 dB, then remove the ums and the swear words, shorten pauses longer than "
    "two seconds to half a second and cut from \"Before we go on\" to \"at checkout\"")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(requestToPlan, dictated,
                  "okay can you please move the part from thanks for having me to during a long winter to "
                  "just before what is "
                  "your best tip for beginners and then play from where he says the secret is patience")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(requestToPlan, notUnderstood,
                  "the quick brown fox jumps over the lazy dog and it is all the same to me")
    ->Unit(benchmark::kMillisecond);

}  // namespace
