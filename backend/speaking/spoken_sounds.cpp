#include "backend/speaking/spoken_sounds.h"

#include <flite/flite.h>

#include <algorithm>
#include <cstring>
#include <limits>

#include "backend/speech/cepstra.h"
#include "backend/speech/pronunciation.h"

namespace {

int nameOf(const cst_item* segment, bool isStressed) {
  const QByteArray name = QByteArray(item_name(segment)).toUpper();
  const bool isVowel = std::strchr("AEIOU", name[0]);
  return int(placeOfSound(name == "AX" ? "AH" : name) / kPartsOfSound) * 2 +
         (isVowel && name != "AX" && isStressed);
}

/// The best way of all parts through a word's frames.
void place(std::span<SpokenSound> sounds, std::span<const SoundFits> fits, float firstFrame) {
  constexpr float kNever = std::numeric_limits<float>::lowest() / 2;
  const size_t parts = sounds.size() * kPartsOfSound;
  if (fits.size() < parts) {
    for (size_t i = 0; i < sounds.size(); i++) {
      const auto at = [&](size_t sound) {
        return (firstFrame + float(fits.size() * sound) / float(sounds.size())) * kMsPerFrame;
      };
      sounds[i].start = at(i), sounds[i].end = at(i + 1), sounds[i].fit = -10;
    }
    return;
  }
  std::vector<float> scores(parts, kNever);
  std::vector<bool> isNew(fits.size() * parts);
  const auto fit = [&](size_t frame, size_t part) {
    const SoundFits& here = fits[frame];
    return here[size_t(sounds[part / kPartsOfSound].name / 2) * kPartsOfSound + part % kPartsOfSound];
  };
  for (size_t frame = 0; frame < fits.size(); frame++)
    for (size_t part = parts; part-- > 0;) {
      const float before = part > 0 ? scores[part - 1] : frame == 0 ? 0 : kNever;
      isNew[frame * parts + part] = before > scores[part];
      scores[part] = std::max({before, scores[part], kNever}) + fit(frame, part);
    }
  size_t part = parts - 1;
  std::vector<float> sums(sounds.size());
  std::vector<int> counts(sounds.size());
  for (size_t frame = fits.size(); frame-- > 0;) {
    SpokenSound& sound = sounds[part / kPartsOfSound];
    if (counts[part / kPartsOfSound]++ == 0) sound.end = (firstFrame + float(frame) + 1) * kMsPerFrame;
    sound.start = (firstFrame + float(frame)) * kMsPerFrame;
    sums[part / kPartsOfSound] += fit(frame, part) - *std::ranges::max_element(fits[frame]);
    if (isNew[frame * parts + part] && part > 0) part--;
  }
  for (size_t i = 0; i < sounds.size(); i++) sounds[i].fit = sums[i] / float(std::max(counts[i], 1));
}

}  // namespace

std::vector<SpokenSound> soundsOf(const QStringList& words) {
  std::vector<SpokenSound> sounds;
  readEnglish(readable(words), true, [&](cst_utterance* read) {
    const cst_item* token = relation_head(utt_relation(read, "Token"));
    for (int i = 0; i < words.size() && token; i++, token = item_next(token))
      for (const cst_item* word = item_daughter(token); word; word = item_next(word))
        for (const cst_item* part = item_daughter(item_as(word, "SylStructure")); part;
             part = item_next(part))
          for (const cst_item* segment = item_daughter(part); segment; segment = item_next(segment))
            sounds.push_back({nameOf(segment, std::strcmp(item_feat_string(part, "stress"), "0") != 0), i});
  });
  return sounds;
}

std::vector<SpokenSound> placedSounds(const QList<SpokenWord>& words, const std::vector<SoundFits>& fits) {
  QStringList texts;
  for (const SpokenWord& word : words) texts += word.text;
  std::vector<SpokenSound> sounds = soundsOf(texts);
  for (auto first = sounds.begin(); first != sounds.end();) {
    const auto end = std::find_if(first, sounds.end(),
                                  [&](const SpokenSound& sound) { return sound.word != first->word; });
    const SpokenWord& word = words[first->word];
    const auto frameAt = [&](qint64 ms) {
      return size_t(std::clamp<qint64>(ms / kMsPerFrame, 0, std::ssize(fits)));
    };
    place({first, end}, std::span(fits).subspan(frameAt(word.start), frameAt(word.end) - frameAt(word.start)),
          float(frameAt(word.start)));
    first = end;
  }
  return sounds;
}
