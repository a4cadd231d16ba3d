/*
 * Measures how long searches, and the watch for the recordings a person appears in, take on a
 * large account database. The first benchmark to ask for the library fills it with generated
 * speech, people and their links, then indexes the texts that were put off; later benchmarks share
 * the same one. They ask for it before their timed loop, so filling isn't measured. The searched
 * words are chosen to suit the generated text, so a change to the generator changes what they
 * find.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "app/repositories/people/contact_appearances.h"
#include "app/repositories/search/search_repository.h"
#include "app/testing/account_database.h"
#include "sync/full_text.h"

// 10,000 recordings, of which 1,000 have a transcript of 600 KB, and 2,000 people. Filling the index takes
// some minutes.

namespace {

constexpr int kRecordings = 10'000, kPeople = 2'000;

/// English as far as an index is concerned: its commonest words as often as they are said, and 20,000 rarer
/// ones made of English syllables.
class Speech {
 public:
  // Stops at the first word that reaches the length, so the text can be a little longer than asked
  // for, and it ends in a blank.
  QString text(int bytes) {
    QString result;
    while (result.size() < bytes) result += word() + u' ';
    return result;
  }

 private:
  QString word() {
    static const QStringList common =
        QStringLiteral(
            "the be to of and a in that have I it for not on with he as you do at this but his by from they "
            "we say her she or an will my one all would there their what so up out if about who get which go "
            "me when make can like time no just him know take people into year your good some could them see "
            "other than then now look only come its over think also back after use two how our work first "
            "well way even new want because any these give day most us harbour")
            .split(u' ');
    const double share = std::uniform_real_distribution()(random_);
    // Spreads ranks as speech does: the exponent runs evenly from 0 to 1, so early words come up
    // far more often. With 100 words, a share of 0.3 gives 100^0.5 = 10 and so index 9, which
    // means that half of these draws fall on the first nine words.
    if (share < 0.6) return common[int(std::pow(common.size(), share / 0.6)) - 1];
    static const QStringList syllables =
        QStringLiteral("con ter ing ment pre re lo ver der son ti ma ni ca pro ex tion ble ful ness est ran")
            .split(u' ');
    int number = std::uniform_int_distribution(0, 20'000)(random_);
    QString made;
    // Writes the number in base 22, lowest digit first, with syllables as digits: 22 gives "con"
    // and then "ter", which is the "conter" that a benchmark below looks for. 0 gives an empty
    // word.
    for (; number > 0; number /= int(syllables.size())) made += syllables[number % int(syllables.size())];
    return made;
  }

  // The seed is fixed so that repeated runs of one build search the same texts.
  std::mt19937 random_{7};
};

// The number becomes the first eight hex digits, so 255 gives
// "000000ff-0000-4000-8000-000000000000".
QString voice(int number) { return QString("%1-0000-4000-8000-000000000000").arg(number, 8, 16, QChar('0')); }

class SpokenLibrary : public AccountDatabase {
 public:
  static SpokenLibrary& instance() {
    static SpokenLibrary library;
    return library;
  }

 private:
  SpokenLibrary() {
    Speech speech;
    // A hundred recordings go into one transaction, which keeps no more than ten long transcripts
    // in memory at a time.
    for (int page = 0; page < kRecordings / 100; page++) {
      QList<SqlValues> recordings;
      for (int i = page * 100; i < page * 100 + 100; i++) {
        QString transcript;
        // Person 0 hosts every other long recording.
        for (int part = 0; part < (i % 10 == 5 ? 300 : 1); part++)
          transcript +=
              '[' + voice(part % 2 && i % 20 == 5 ? 0 : 1 + i % (kPeople - 1)) + "]: " + speech.text(2000);
        // Recordings 5, 1005 and so on up to 9005 get the rare word. They are among the long ones,
        // so it stands in the middle of some 600 KB.
        if (i % 1000 == 5) transcript.insert(transcript.size() / 2, QStringLiteral(" zanzibar "));
        recordings.append({QString::number(i), "Recording " + speech.text(20), speech.text(200), transcript});
      }
      resultOf(database()->write([=](Transaction& transaction) {
        transaction.runEach(
            "INSERT INTO ps_data__recordings(id, owner_id, status, created_at, title, summary, "
            "transcript_text) "
            "VALUES (?, 'me', '600', '2026-01-01T00:00:00Z', ?, ?, ?)",
            recordings);
      }));
    }
    QList<SqlValues> people, links;
    for (int i = 0; i < kPeople; i++) {
      people.append({QString::number(i), speech.text(6), speech.text(8), speech.text(10)});
      links.append({QString::number(i), QString::number(i), voice(i)});
    }
    resultOf(database()->write([=](Transaction& transaction) {
      transaction.runEach(
          "INSERT INTO ps_data__contacts(id, owner_id, first_name, last_name, job_title) VALUES (?, 'me', ?, "
          "?, "
          "?)",
          people);
      transaction.runEach(
          "INSERT INTO ps_data__contact_voice_embeddings(id, owner_id, contact_id, embedding_id) VALUES (?, "
          "'me', ?, ?)",
          links);
      // Rows are numbered from 1 in the order of insertion, so recording 5 has rowid 6. The
      // condition thus picks the recordings with i % 20 == 5, in which person 0 also speaks.
      transaction.run(
          "INSERT INTO ps_data__recording_contacts(id, owner_id, contact_id, recording_id, type) "
          "SELECT id, 'me', '0', id, 'host' FROM ps_data__recordings WHERE rowid % 20 = 6");
    }));
    // Goes on until a pass reports that nothing was left to index. Without this the searches would
    // be timed on an index that lacks texts.
    while (resultOf(database()->write(indexOneLateText))) {
    }
  }
};

void searchRecordings(benchmark::State& state, const char* query) {
  const SearchRepository search(SpokenLibrary::instance().database());
  qsizetype hits = 0;
  for (auto _ : state) hits = resultOf(search.searchRecordings("me", query)).size();
  // Shown beside the time, as a fast search that finds nothing would otherwise look like a gain.
  state.counters["hits"] = double(hits);
}

void searchPeople(benchmark::State& state, const char* query) {
  const SearchRepository search(SpokenLibrary::instance().database());
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(search.searchContacts("me", query)));
}

void appearancesOfAHost(benchmark::State& state) {
  const auto database = SpokenLibrary::instance().database();
  qsizetype found = 0;
  for (auto _ : state) {
    // Has to be declared before the watch: locals are destroyed in reverse order, and the watch's
    // callback refers to this one.
    SharedResult<> told;
    const auto watch =
        watchAppearances(database, "0", "me", [&](const QList<ContactAppearance>& appearances) {
          found = appearances.size();
          told.set();
        });
    // The result is passed as a parameter because a coroutine keeps its parameters in its own
    // frame, while captures live only as long as the lambda.
    resultOf([](SharedResult<> told) -> Task<> { co_await told; }(told));
  }
  state.counters["recordings"] = double(found);
}

// Process CPU time also counts work on threads other than the one that runs the loop. The fixed
// number of iterations keeps the slow queries from being repeated until the library is satisfied.
#define MEASURED ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(20)
BENCHMARK_CAPTURE(searchRecordings, rareWord, "zanzibar") MEASURED;
BENCHMARK_CAPTURE(searchRecordings, ordinaryWord, "people") MEASURED;
BENCHMARK_CAPTURE(searchRecordings, twoOrdinaryWords, "people work") MEASURED;
BENCHMARK_CAPTURE(searchRecordings, theCommonestWord, "the") MEASURED;
BENCHMARK_CAPTURE(searchRecordings, twoLetters, "re") MEASURED;
BENCHMARK_CAPTURE(searchPeople, twoLetters, "re") MEASURED;
BENCHMARK_CAPTURE(searchPeople, aWord, "conter") MEASURED;
BENCHMARK(appearancesOfAHost) MEASURED;

}  // namespace
