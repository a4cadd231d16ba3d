/*
 * Turns written words into the sounds they are said with, and finds when each sound is said in a
 * recording. A sound's name is twice its number, plus one for a stressed vowel, so name / 2 tells
 * the sound and name % 2 the stress. soundsOf gives flite's reading, corrected by the dictionary,
 * and otherWays adds the dictionary's further ways; placedSounds tries them all on a word's frames
 * and keeps the best. Sounds of one word stand together and carry its index, on which forEachWord
 * and careOf rely.
 */
#include "backend/speaking/spoken_sounds.h"

#include <flite/flite.h>

#include <algorithm>
#include <cstring>
#include <limits>

#include "backend/speech/cepstra.h"
#include "backend/speech/pronunciation.h"

namespace {

int nameOf(const cst_item* segment, bool isStressed) {
  // AX counts as a weak AH, whatever the stress of its syllable. A vowel with the number 5 becomes
  // 11 in a stressed syllable and 10 elsewhere.
  const QByteArray name = QByteArray(item_name(segment)).toUpper();
  const bool isVowel = std::strchr("AEIOU", name[0]);
  return int(placeOfSound(name == "AX" ? "AH" : name) / kPartsOfSound) * 2 +
         (isVowel && name != "AX" && isStressed);
}

/// The best way of all parts through a word's frames. Returns how well it fits.
float place(std::span<SpokenSound> sounds, std::span<const SoundFits> fits, float firstFrame) {
  // Half of the lowest float, so that a negative fit can be added without reaching infinity.
  constexpr float kNever = std::numeric_limits<float>::lowest() / 2;
  const size_t parts = sounds.size() * kPartsOfSound;
  // Each part needs a frame of its own. With fewer frames the sounds share the time evenly, and
  // the score loses to a way that does find room.
  if (fits.size() < parts) {
    for (size_t i = 0; i < sounds.size(); i++) {
      const auto at = [&](size_t sound) {
        return (firstFrame + float(fits.size() * sound) / float(sounds.size())) * kMsPerFrame;
      };
      sounds[i].start = at(i), sounds[i].end = at(i + 1), sounds[i].fit = -10;
    }
    return kNever;
  }
  std::vector<float> scores(parts, kNever);
  std::vector<bool> isNew(fits.size() * parts);
  const auto fit = [&](size_t frame, size_t part) {
    const SoundFits& here = fits[frame];
    return here[size_t(sounds[part / kPartsOfSound].name / 2) * kPartsOfSound + part % kPartsOfSound];
  };
  for (size_t frame = 0; frame < fits.size(); frame++)
    for (size_t part = parts; part-- > 0;) {
      // The parts are gone through backwards, so scores[part - 1] is still that of the frame
      // before. Only the first part can begin from nothing, and only at frame 0: so every way
      // starts with the word's first frame.
      const float before = part > 0 ? scores[part - 1] : frame == 0 ? 0 : kNever;
      isNew[frame * parts + part] = before > scores[part];
      scores[part] = std::max({before, scores[part], kNever}) + fit(frame, part);
    }
  // The way has to end in the last part, so this score counts even if another is higher.
  const float best = scores.back();
  size_t part = parts - 1;
  std::vector<float> sums(sounds.size());
  std::vector<int> counts(sounds.size());
  // Going back from the last frame, the first visit to a sound sets its end, and each further one
  // moves its start. isNew says that the part was entered in this frame, so the frame before
  // belongs to the part before.
  for (size_t frame = fits.size(); frame-- > 0;) {
    SpokenSound& sound = sounds[part / kPartsOfSound];
    if (counts[part / kPartsOfSound]++ == 0) sound.end = (firstFrame + float(frame) + 1) * kMsPerFrame;
    sound.start = (firstFrame + float(frame)) * kMsPerFrame;
    // Measured against the frame's best, so the fit is 0 at most, and a frame that suits no sound
    // well isn't held against this one.
    sums[part / kPartsOfSound] += fit(frame, part) - *std::ranges::max_element(fits[frame]);
    if (isNew[frame * parts + part] && part > 0) part--;
  }
  for (size_t i = 0; i < sounds.size(); i++) sounds[i].fit = sums[i] / float(std::max(counts[i], 1));
  return best;
}

bool isVowel(const SpokenSound& sound) {
  static const std::vector<int> vowels = [] {
    std::vector<int> numbers;
    for (const char* name :
         {"AA", "AE", "AH", "AO", "AW", "AY", "EH", "ER", "EY", "IH", "IY", "OW", "OY", "UH", "UW"})
      numbers.push_back(int(placeOfSound(name) / kPartsOfSound));
    return numbers;
  }();
  return std::ranges::find(vowels, sound.name / 2) != vowels.end();
}

/// What stays the same, however carelessly a word is said. An "er" may become an "r".
std::vector<int> clearSounds(std::span<const SpokenSound> sounds) {
  static const int er = int(placeOfSound("ER") / kPartsOfSound) * 2,
                   r = int(placeOfSound("R") / kPartsOfSound) * 2;
  std::vector<int> clear;
  // With the stress on EH, both EH V ER IY and EH V R IY leave EH V R.
  for (const SpokenSound& sound : sounds)
    if (sound.name == er || sound.name % 2 || !isVowel(sound))
      clear.push_back(sound.name == er ? r : sound.name);
  return clear;
}

bool isSame(std::span<const SpokenSound> one, std::span<const SpokenSound> other) {
  return std::ranges::equal(one, other, {}, &SpokenSound::name, &SpokenSound::name);
}

/// A way to say a word, with the stress of another one.
std::vector<SpokenSound> wayOf(const QByteArray& sounds, std::span<const SpokenSound> other) {
  // `other` must not be empty, as its first sound gives the word's index. Against K AE T with a
  // stressed AE, the way K AA T takes over K, finds no AA and gives it the stress of AE, where
  // `next` stands, and then takes over T.
  std::vector<SpokenSound> way;
  auto next = other.begin();
  for (const QByteArray& sound : sounds.split(' ')) {
    const int name = int(placeOfSound(sound) / kPartsOfSound);
    const auto same =
        std::find_if(next, other.end(), [&](const SpokenSound& one) { return one.name / 2 == name; });
    // What stands for a stressed vowel is stressed, too, unless it's the one that all weak vowels become.
    const bool isFull = std::strchr("AEIOU", sound[0]) && sound != "AH";
    const int stressed = isFull && next != other.end() ? next->name % 2 : 0;
    way.push_back({same != other.end() ? same->name : 2 * name + stressed, other[0].word});
    if (same != other.end()) next = same + 1;
  }
  return way;
}

/// Calls `use` with each word's sounds.
template <class Use>
void forEachWord(const std::vector<SpokenSound>& sounds, const Use& use) {
  // A word without sounds isn't called for, so `use` has to go by the index in the sounds and not
  // count its calls.
  for (auto first = sounds.begin(); first != sounds.end();) {
    const auto end = std::find_if(first, sounds.end(),
                                  [&](const SpokenSound& sound) { return sound.word != first->word; });
    use(std::span(first, end));
    first = end;
  }
}

}  // namespace

std::vector<SpokenSound> soundsOf(const QStringList& words) {
  std::vector<SpokenSound> sounds;
  readEnglish(readable(words), true, [&](cst_utterance* read) {
    const cst_item* token = relation_head(utt_relation(read, "Token"));
    // Words and tokens go in step, which counts on one token for each word.
    for (int i = 0; i < words.size() && token; i++, token = item_next(token)) {
      std::vector<SpokenSound> said;
      QByteArray name;
      bool isWord = true;  // And no number or abbreviation.
      for (const cst_item* word = item_daughter(token); word; word = item_next(word)) {
        // A further word in the token is accepted only if it starts with an apostrophe. "1984" is
        // read as several words and so keeps flite's reading.
        isWord = isWord && (name.isEmpty() || item_name(word)[0] == '\'');
        name += item_name(word);
        for (const cst_item* part = item_daughter(item_as(word, "SylStructure")); part;
             part = item_next(part))
          for (const cst_item* segment = item_daughter(part); segment; segment = item_next(segment))
            said.push_back({nameOf(segment, std::strcmp(item_feat_string(part, "stress"), "0") != 0), i});
      }
      const QByteArray written = QByteArray(item_name(token)).toLower();
      isWord = isWord && QByteArray(written).replace("'", "") == name.replace("'", "");
      const SaidWays known = isWord ? waysUnknownToFlite(written) : SaidWays();
      // The way gets flite's stress before the two are compared, or the stress alone could make
      // them differ.
      const auto isSaid = [&](const QByteArray& way) { return isSame(wayOf(way, said), said); };
      if (!said.empty() && !known.isEmpty() && std::ranges::none_of(known, isSaid))
        said = wayOf(known[0], said);
      sounds.insert(sounds.end(), said.begin(), said.end());
    }
  });
  return sounds;
}

std::vector<std::vector<SpokenSound>> otherWays(const QString& word, std::span<const SpokenSound> usual) {
  const std::vector<SaidWays> said = saidFor(word);
  if (said.size() != 1 || said[0].size() < 2) return {};
  std::vector<std::vector<SpokenSound>> ways;
  for (const QByteArray& way : said[0]) ways.push_back(wayOf(way, usual));
  // Else its letters are said, or something else that the dictionary doesn't mean.
  const bool isKnown = std::erase_if(ways, [&](const auto& way) { return isSame(way, usual); }) > 0;
  return isKnown ? ways : std::vector<std::vector<SpokenSound>>();
}

Care careOf(const std::vector<SpokenSound>& sounds, size_t place) {
  if (isVowel(sounds[place])) return Care::Vowel;
  const int word = sounds[place].word;
  const auto isInWord = [&](size_t i) { return i < sounds.size() && sounds[i].word == word; };
  if (place == 0 || !isInWord(place - 1)) return Care::Clear;
  // The word's next vowel decides. T is clear in AH T AE K with a stressed AE, careless in W AO T
  // ER with a weak ER right behind it, and closing in K AE T, where no vowel follows. N in W IH N
  // T ER is closing, too, because T stands between it and the weak vowel.
  size_t next = place + 1;
  while (isInWord(next) && !isVowel(sounds[next])) next++;
  if (isInWord(next) && sounds[next].name % 2) return Care::Clear;
  return isInWord(next) && next == place + 1 ? Care::Careless : Care::Closing;
}

std::vector<SpokenSound> shortened(const QStringList& words, const std::vector<SpokenSound>& sounds) {
  std::vector<SpokenSound> shorter;
  forEachWord(sounds, [&](std::span<const SpokenSound> usual) {
    std::vector<SpokenSound> best(usual.begin(), usual.end());
    // Compared with the best so far, so the fewest vowels win: EH V ER IY has three, EH V R IY
    // two. The clear sounds are compared with the usual way's, so that nothing but weak vowels
    // gets lost.
    for (std::vector<SpokenSound>& way : otherWays(words[usual[0].word], usual))
      if (std::ranges::count_if(way, isVowel) < std::ranges::count_if(best, isVowel) &&
          clearSounds(way) == clearSounds(usual))
        best = std::move(way);
    shorter.insert(shorter.end(), best.begin(), best.end());
  });
  return shorter;
}

std::vector<SpokenSound> placedSounds(const QList<SpokenWord>& words, const std::vector<SoundFits>& fits) {
  QStringList texts;
  for (const SpokenWord& word : words) texts += word.text;
  std::vector<SpokenSound> sounds;
  forEachWord(soundsOf(texts), [&](std::span<const SpokenSound> usual) {
    const SpokenWord& word = words[usual[0].word];
    // Times beyond the recording are held at its last frame, so a word there gets no frames. A
    // word must not end before it starts, or the length taken below would wrap around.
    const auto frameAt = [&](qint64 ms) {
      return size_t(std::clamp<qint64>(ms / kMsPerFrame, 0, std::ssize(fits)));
    };
    const size_t first = frameAt(word.start);
    const auto here = std::span(fits).subspan(first, frameAt(word.end) - first);
    std::vector<std::vector<SpokenSound>> ways = otherWays(word.text, usual);
    // The usual way stands first because max_element keeps the first of equals: a word too short
    // for all of its ways is said as usual.
    ways.insert(ways.begin(), {usual.begin(), usual.end()});
    std::vector<float> fit;
    // Each way is summed over the same frames, so the totals can be compared even if the numbers
    // of sounds differ.
    for (std::vector<SpokenSound>& way : ways) fit.push_back(place(way, here, float(first)));
    const auto best = size_t(std::ranges::max_element(fit) - fit.begin());
    sounds.insert(sounds.end(), ways[best].begin(), ways[best].end());
  });
  return sounds;
}
