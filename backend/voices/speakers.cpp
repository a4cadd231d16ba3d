#include "backend/voices/speakers.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>

#include "backend/voices/gaussian.h"
#include "core/values/sentence_end.h"

namespace {

constexpr size_t kCepstra = VoicePrint::size, kFigures = kCepstra + VoicePrint::heardSize;

// How much a voice's figures count, by how steady they are while somebody speaks. The cepstra change with the
// microphone, too.
constexpr float kCepstraWeight = 2.6f, kCepstraAlone = 3.3f, kHeardWeight = 0.64f;
/// Of another speaker. Hardly anybody begins in mid-sentence, or at once.
constexpr float kChange = 8, kChangeBehindSentence = 0.9f;
/// Of one more person, and for each second of the talk: the longer it is, the more a voice changes in it.
constexpr double kPerson = 72, kPersonPerSecond = 0.6;
/// So many times dearer are people where there are several microphones: hardly two share one.
constexpr double kSharedMicrophone = 1.5;
/// Moods and rooms change, and Moonshine hears each stretch by itself, and a voice beside what else is in it:
/// beside a phone line, or a louder guest, the same one sounds otherwise. All voices of a stretch are
/// coloured alike by that. So many seconds of speech show half of the colour.
constexpr float kColoured = 15;

constexpr size_t kFirstVoices = 18;

/// Who says each word.
struct Story {
  std::vector<size_t> speakers;
  size_t people = 0;
  double cost = std::numeric_limits<double>::infinity();
};

/// Finds the cheapest story of a talk. A word costs how far its sound is from its speaker's mean.
class Talk {
 public:
  /// `stretches`: of each word the one in which it was heard. `personPrice`: 1 is the usual one.
  Talk(std::span<const SpokenWord> words, const std::vector<VoicePrint>& prints,
       std::vector<size_t> stretches, double personPrice);
  Story cheapestStory() const;

 private:
  using Row = std::vector<float>;  ///< Of each word one.

  /// What each word would cost with each of the story's speakers.
  std::vector<Row> costsOf(const Story& story) const;
  /// The cheapest one by these costs, without one of the speakers.
  Story toldBy(const std::vector<Row>& costs, size_t without) const;
  /// Tells it again with the voices that come of it, as long as that changes it.
  Story settled(Story story, int mostRounds = 8) const;

  std::vector<Row> figures_{kFigures};  ///< Each times the seconds.
  Row seconds_, changes_;
  const std::vector<size_t> stretches_;
  const double personPrice_;
  double allSeconds_ = 0;
};

Talk::Talk(std::span<const SpokenWord> words, const std::vector<VoicePrint>& prints,
           std::vector<size_t> stretches, double personPrice)
    : stretches_(std::move(stretches)), personPrice_(personPrice) {
  // How frames scatter around the middle of a few words, and how words do in what is heard of the voice: who
  // plays, or is excited, sounds otherwise with each. The less do differences tell.
  constexpr size_t few = 4;
  VoicePrint scatter;
  const auto squares = [](const VoicePrint& print) {
    return std::inner_product(print.heard.begin(), print.heard.end(), print.heard.begin(), 0.0) /
           (VoicePrint::heardSize * VoicePrint::framesPerSecond * std::max(print.frames, 1.0));
  };
  double unsteady = few, others = few;  // Usually 1 for each word beside the first.
  for (size_t i = 0; i < prints.size(); i += few) {
    VoicePrint some;
    for (size_t k = i; k < std::min(i + few, prints.size()); k++) {
      some += prints[k];
      unsteady += squares(prints[k]);
      others += k > i;
    }
    unsteady -= squares(some);
    scatter.frames += some.frames;
    for (size_t row = 0, at = 0; row < kCepstra; row++)
      for (size_t column = 0; column <= row; column++, at++)
        scatter.products[at] +=
            float(some.products[at] - some.sums[row] * some.sums[column] / std::max(some.frames, 1.0));
  }
  const Gaussian within(scatter);
  const float heardWeight = kHeardWeight * float(others / unsteady);
  const bool isHeard =
      std::ranges::any_of(prints, [](const VoicePrint& print) { return print.heard[0] != 0; });
  // Another take of a sentence tells less of the voice than of what is said in it.
  std::map<QString, int> said;
  const auto saidAt = [&](size_t word) {  // With the words beside it.
    QString text;
    for (size_t i = std::max(word, size_t(1)) - 1; i < std::min(word + 2, words.size()); i++) {
      for (const QChar sign : words[i].text)
        if (sign.isLetterOrNumber()) text += sign.toLower();
      text += u' ';
    }
    return text;
  };
  for (size_t i = 0; i < words.size(); i++) said[saidAt(i)]++;
  for (size_t word = 0; word < words.size(); word++) {
    const VoicePrint& print = prints[word];
    const float takes = std::sqrt(float(said[saidAt(word)]));
    Gaussian::Vector cepstra;
    std::ranges::copy(print.sums, cepstra.begin());
    cepstra = within.whitened(cepstra);
    const auto add = [&](size_t figure, double sum, float weight) {
      figures_[figure].push_back(float(sum) * weight / VoicePrint::framesPerSecond / takes);
    };
    for (size_t i = 0; i < kFigures; i++)
      if (i < kCepstra)
        add(i, cepstra[i], isHeard ? kCepstraWeight : kCepstraAlone);
      else
        add(i, print.heard[i - kCepstra], heardWeight);
    seconds_.push_back(float(print.seconds()) / takes);
    allSeconds_ += seconds_.back();
  }
  const bool hasSentences =
      std::ranges::any_of(words, [](const SpokenWord& word) { return endsSentence(word.text); });
  for (size_t i = 0; i < words.size(); i++) {
    constexpr qint64 pause = 80;
    const bool isNew = i == 0 || (words[i].start - words[i - 1].end >= pause &&
                                  (!hasSentences || endsSentence(words[i - 1].text)));
    changes_.push_back(isNew ? kChangeBehindSentence : kChange);
  }
}

std::vector<Talk::Row> Talk::costsOf(const Story& story) const {
  Row seconds(story.people, 0.01f), stretchSeconds(stretches_.back() + 1, kColoured);
  for (size_t i = 0; i < seconds_.size(); i++) {
    seconds[story.speakers[i]] += seconds_[i];
    stretchSeconds[stretches_[i]] += seconds_[i];
  }
  std::vector<Row> costs(story.people, Row(seconds_.size()));
  for (size_t k = 0; k < kFigures; k++) {
    const Row& figure = figures_[k];
    // The means of what the words have beyond what is known of them.
    const auto meansOf = [&](const std::vector<size_t>& places, const Row& weights, const auto& known) {
      Row means(weights.size());
      for (size_t i = 0; i < figure.size(); i++) means[places[i]] += figure[i] - known(i) * seconds_[i];
      for (size_t i = 0; i < means.size(); i++) means[i] /= weights[i];
      return means;
    };
    Row voices, colours(stretchSeconds.size());
    const auto voice = [&](size_t word) { return voices[story.speakers[word]]; };
    const auto colour = [&](size_t word) { return colours[stretches_[word]]; };
    voices = meansOf(story.speakers, seconds, colour);
    colours = meansOf(stretches_, stretchSeconds, voice);
    voices = meansOf(story.speakers, seconds, colour);
    for (size_t person = 0; person < story.people; person++) {
      Row& row = costs[person];
      for (size_t i = 0; i < row.size(); i++) {
        const float expected = voices[person] + colour(i);
        row[i] += expected * (expected / 2 * seconds_[i] - figure[i]);
      }
    }
  }
  return costs;
}

Story Talk::toldBy(const std::vector<Row>& costs, size_t without) const {
  const size_t words = seconds_.size(), people = costs.size();
  std::vector<double> total(people);
  std::vector<size_t> cheapest(words);  // Who speaks last in the cheapest story up to each word.
  std::vector<bool> isChange(words * people);
  for (size_t i = 0; i < words; i++) {
    const double changed = i == 0 ? 0 : total[cheapest[i - 1]] + changes_[i];
    cheapest[i] = without == 0 ? 1 : 0;
    for (size_t person = 0; person < people; person++) {
      if (person == without) continue;
      if (i > 0 && changed < total[person]) total[person] = changed, isChange[i * people + person] = true;
      total[person] += costs[person][i];
      if (total[person] < total[cheapest[i]]) cheapest[i] = person;
    }
  }
  Story story{std::vector<size_t>(words), 0, total[cheapest.back()]};
  for (size_t i = words, person = cheapest.back(); i-- > 0;) {
    story.speakers[i] = person;
    if (isChange[i * people + person]) person = cheapest[i - 1];
  }
  std::vector<size_t> numbers(people, people);
  for (size_t& speaker : story.speakers) {
    if (numbers[speaker] == people) numbers[speaker] = story.people++;
    speaker = numbers[speaker];
  }
  story.cost += personPrice_ * double(story.people) * (kPerson + kPersonPerSecond * allSeconds_);
  return story;
}

Story Talk::settled(Story story, int mostRounds) const {
  for (int round = 0; round < mostRounds; round++) {
    Story next = toldBy(costsOf(story), story.people);
    const bool isSame = next.speakers == story.speakers;
    story = std::move(next);
    if (isSame) break;
  }
  return story;
}

/// Begins with many people, each of whom has a stretch of the talk, and leaves out one after the other.
Story Talk::cheapestStory() const {
  Story story{{}, std::min(kFirstVoices, seconds_.size())};
  for (size_t i = 0; i < seconds_.size(); i++) story.speakers.push_back(i * story.people / seconds_.size());
  story = settled(std::move(story));
  Story best = story;
  while (story.people > 1) {
    const std::vector<Row> costs = costsOf(story);
    Story next;
    // Two halves of a voice are nearer to what both make than to each other.
    for (size_t person = 0; person < story.people; person++)
      if (Story other = settled(toldBy(costs, person), 1); other.cost < next.cost) next = std::move(other);
    story = settled(std::move(next));
    if (story.cost < best.cost) best = story;
  }
  return best;
}

}  // namespace

std::vector<VoicePrint> tellSpeakersApart(std::span<SpokenWord> words, const std::vector<VoicePrint>& prints,
                                          const std::vector<qsizetype>& cuts,
                                          const std::vector<size_t>& microphones) {
  struct Said {
    std::vector<SpokenWord> words;
    std::vector<VoicePrint> prints;
    std::vector<size_t> places, stretches;
  };
  std::map<size_t, Said> saidAt;  // By the microphone.
  for (size_t i = 0; i < words.size(); i++) {
    Said& said = saidAt[microphones.empty() ? 0 : microphones[i]];
    said.words.push_back(words[i]);
    said.prints.push_back(prints[i]);
    said.places.push_back(i);
    said.stretches.push_back(size_t(std::ranges::upper_bound(cuts, qsizetype(i)) - cuts.begin()));
  }
  int people = 0;
  const double personPrice = saidAt.size() > 1 ? kSharedMicrophone : 1;
  for (const auto& [microphone, said] : saidAt) {
    const Story story = Talk(said.words, said.prints, said.stretches, personPrice).cheapestStory();
    for (size_t i = 0; i < said.places.size(); i++)
      words[said.places[i]].speaker = people + int(story.speakers[i]);
    people += int(story.people);
  }
  std::vector<int> numbers(size_t(people), -1);
  std::vector<VoicePrint> voices;
  for (size_t i = 0; i < words.size(); i++) {
    int& number = numbers[size_t(words[i].speaker)];
    if (number < 0) {
      number = int(voices.size());
      voices.emplace_back();
    }
    words[i].speaker = number;
    voices[size_t(number)] += prints[i];
  }
  return voices;
}
