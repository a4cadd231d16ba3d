// Requests to their plans. Goal: 1 ms each.
#include <benchmark/benchmark.h>

#include "backend/assistant/language/understanding.h"

namespace {

// The recording is made once, outside the timed loop, but the conversion from UTF-8 runs in each
// round and counts towards the result.
void requestToPlan(benchmark::State& state, const char* request) {
  const KnownRecording recording = {.speakers = {"Ann Lee", "Bob", "Speaker 3"},
                                    .compositions = {"Original", "Draft", "Teaser"}};
  understand({});  // The first one reads the table.
  for (auto _ : state) benchmark::DoNotOptimize(understand(QString::fromUtf8(request), recording));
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

void linkToPlan(benchmark::State& state) {
  // The link has 20 characters and "a1B2" fills it up with 4 * 495 = 1980, which makes exactly
  // kLongestRequest. One more and it would be declined for its length, and the reading of it would
  // no longer be measured.
  const QString link = QStringLiteral("https://example.org/") + QStringLiteral("a1B2").repeated(495);
  understand({});
  for (auto _ : state) benchmark::DoNotOptimize(understand(link, {.speakers = {"Ann Lee", "Bob"}}));
}
BENCHMARK(linkToPlan)->Unit(benchmark::kMillisecond);

/// Nothing but joints, and ten hours of speech in which its words may be said
void joinedToPlan(benchmark::State& state) {
  KnownRecording recording = {.speakers = {"Ann Lee", "Bob"}};
  // Thirteen words times 10,000 are 130,000 words to search. "a" and "so" from the request do
  // occur among them, while "b" and "c" don't stand alone anywhere.
  recording.said =
      QStringLiteral(" the parrot and I went to a bakery so we talked about rye ").repeated(10'000);
  // Twelve characters times 160 are 1920, so the request stays below the limit of 2000 and is read
  // in full.
  const QString request = QStringLiteral("a, b. so c, ").repeated(160);
  understand({});
  for (auto _ : state) benchmark::DoNotOptimize(understand(request, recording));
}
BENCHMARK(joinedToPlan)->Unit(benchmark::kMillisecond);

}  // namespace
