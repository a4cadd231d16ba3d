/*
 * Answers questions about an edit as JSON, without changing it. answerRead looks up the handler by
 * the tool's name; the handler resolves its arguments to stretches through HeardEdit, gathers
 * words, units or pauses there, and describes them with spanOf or fields of its own. Long answers
 * are cut at fixed limits, and the transcript readers then give the time at which to go on.
 * Measuring loudness is the one handler here that renders sound and uses the Listening argument.
 */
#include "engine/tools/read_tools.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "core/values/level_limits.h"
#include "engine/export/loudness.h"
#include "engine/tools/edit_tools.h"

namespace engine {

namespace {

// Limits for a single reply. Lists of spans still tell their full count in "total", while units
// beyond kMostUnits are left out without a note.
constexpr size_t kMostSpans = 50;
constexpr size_t kMostUnits = 200;
constexpr size_t kMostLines = 200;
constexpr size_t kMostWords = 2000;

/// The first of many, with `describe(item)` for each.
template <class Describe>
Json listOf(const char* name, const std::vector<Stretch>& stretches, Describe describe) {
  Json list = Json::array();
  for (size_t i = 0; i < std::min(stretches.size(), kMostSpans); ++i) list.push_back(describe(stretches[i]));
  // The total is taken from all the stretches: of 80 matches, 50 are described and the total says
  // 80.
  return {{name, std::move(list)}, {"total", stretches.size()}};
}

uint64_t durationMs(const Stretch& stretch) { return millisecondsOf(stretch.end - stretch.start); }

// A target that is given but can't be resolved still throws; only a missing one means the whole
// edit.
Stretch targetOrAll(const HeardEdit& edit, const Json& arguments) {
  const auto target = edit.resolve(arguments, "target");
  return target ? *target : edit.everything();
}

Json resolveTargets(const HeardEdit& edit, const Json& arguments, const Listening&) {
  Json targets = Json::array();
  for (const Json& target : arguments["targets"]) {
    // Caught for each target, so one that can't be resolved gives an error in its own place and
    // the others still get answers. The replies stay in the order of the targets.
    try {
      const Stretch stretch = edit.resolve(target);
      // The state range leaves out silences at the ends that are less than half inside, while the
      // span below describes the stretch as it was resolved.
      const Stretch whole = edit.wholeUnits(stretch);
      Json found = {{"ok", true}, {"state_start", whole.first}, {"state_end", whole.last}};
      found.update(edit.spanOf(stretch));
      targets.push_back(std::move(found));
    } catch (const ToolError& error) {
      targets.push_back({{"ok", false}, {"error", error.what()}});
    }
  }
  return {{"targets", std::move(targets)}};
}

// Counted in units, not in time, and zero when the two overlap. From units 10 to 12 to units 20 to
// 21 it is 20 - 12 = 8. The larger place is always the one subtracted from, as unsigned numbers
// would wrap.
uint64_t distance(const Stretch& a, const Stretch& b) {
  return a.first > b.last ? a.first - b.last : b.first > a.last ? b.first - a.last : 0;
}

// Finds the places at which a text is to be replaced. Matches with music go first, then one rule
// narrows the rest: the anchor, else the occurrence, else replace_all.
Json resolveReplace(const HeardEdit& edit, const Json& arguments, const Listening&) {
  const auto within = edit.resolve(arguments, "within");
  std::vector<Stretch> matches = edit.find(requiredString(arguments, "target_text"), within);
  const size_t found = matches.size();
  // One unit with music anywhere in a match rules out the whole match. This comes before the
  // narrowing, so "occurrence" counts only the matches that are left.
  std::erase_if(matches, [&](const Stretch& match) {
    bool hasMusic = false;
    edit.list().forEach(match.first, match.last + 1,
                        [&](const Unit& unit, uint32_t, uint64_t) { hasMusic |= unit.is(kMusic); });
    return hasMusic;
  });
  // Taken before the narrowing below, so that matches dropped by the anchor or the occurrence
  // aren't reported as music.
  const size_t skipped = found - matches.size();

  const auto keepOnly = [&](size_t place) { matches = {matches[place]}; };
  if (const auto anchorText = optionalString(arguments, "context_anchor"); anchorText && !matches.empty()) {
    // The anchor is searched in the whole edit, even if the matches were limited by "within".
    const std::vector<Stretch> anchors = edit.find(*anchorText);
    if (anchors.empty()) throw ToolError(QStringLiteral("\"context_anchor\" is not in the transcript."));
    const auto distanceToAnchor = [&](const Stretch& match) {
      uint64_t least = UINT64_MAX;
      for (const Stretch& anchor : anchors) least = std::min(least, distance(match, anchor));
      return least;
    };
    // min_element gives the first of equals, so of two matches equally near to an anchor the
    // earlier one is kept.
    keepOnly(size_t(std::ranges::min_element(matches, {}, distanceToAnchor) - matches.begin()));
  } else if (const auto occurrence = optionalInt(arguments, "occurrence")) {
    const auto count = qint64(matches.size());
    // Counts from 1, or from the end when negative: of three matches, 1 gives place 0 and -1 gives
    // place 2. Zero gives place 3, which is out of range and leaves no match, as any number too
    // large does.
    const qint64 place = *occurrence > 0 ? *occurrence - 1 : count + *occurrence;
    if (place >= 0 && place < count) {
      keepOnly(size_t(place));
    } else {
      matches.clear();
    }
  } else if (!requiredBool(arguments, "replace_all") && !matches.empty()) {
    // Without an anchor, an occurrence or replace_all, the first match is meant.
    keepOnly(0);
  }

  Json list = Json::array();
  for (const Stretch& match : matches)
    list.push_back({{"start_index", match.first}, {"end_index", match.last}});
  // Blocked means that music is the reason for an empty list: something was found, and all of it
  // had music.
  return {{"matches", std::move(list)},
          {"music_skipped", skipped},
          {"music_blocked", skipped > 0 && skipped == found}};
}

Json previewPauses(const HeardEdit& edit, const Json& arguments, const Listening&) {
  const ShortenedPauses shortened = previewShortenPauses(edit, arguments);
  return {{"pause_count", shortened.count},
          {"removed_ms", millisecondsOf(shortened.removedFrames)},
          {"sounding_count", shortened.sounding}};
}

Json findText(const HeardEdit& edit, const Json& arguments, const Listening&) {
  std::vector<Stretch> matches =
      edit.find(requiredString(arguments, "text"), edit.resolve(arguments, "within"));
  if (const auto name = optionalString(arguments, "speaker")) {
    const std::set<uint16_t> speakers = edit.speakersCalled(*name);
    // The speaker of the first unit decides, also for a match that runs on into another speaker's
    // words.
    std::erase_if(matches,
                  [&](const Stretch& match) { return !speakers.contains(edit.list()[match.first].speaker); });
  }
  return listOf("matches", matches, [&](const Stretch& match) {
    Json span = edit.spanOf(match);
    span["sentence"] = edit.textOf(edit.sentencesOf(match));
    return span;
  });
}

/// Calls use(first, end) for each run of words for which startsAnew(word, word before it) doesn't hold.
template <class StartsAnew, class Use>
void forEachRun(const HeardEdit& edit, std::pair<size_t, size_t> range, StartsAnew startsAnew, Use use) {
  const std::vector<HeardWord>& words = edit.words();
  for (size_t first = range.first, next; first < range.second; first = next) {
    // Begins one behind `first`, so a run has at least one word and the outer loop moves on.
    // startsAnew isn't asked about the first word of the range, which opens a run in any case.
    for (next = first + 1; next < range.second && !startsAnew(words[next], words[next - 1]); ++next) {
    }
    // A false return ends the walk, which is how a caller with a limit stops early.
    if (!use(first, next)) return;
  }
}

bool isNewSpeaker(const HeardWord& word, const HeardWord& last) { return word.speaker != last.speaker; }

Json findSpeaker(const HeardEdit& edit, const Json& arguments, const Listening&) {
  const std::set<uint16_t> speakers = edit.speakersCalled(requiredString(arguments, "speaker"));
  const std::vector<HeardWord>& words = edit.words();
  std::vector<Stretch> turns;
  uint64_t duration = 0;
  // Runs are made from all the words before the speaker is checked. Picking out the speaker's
  // words first would join turns that somebody else's words stand between.
  forEachRun(edit, {0, words.size()}, isNewSpeaker, [&](size_t first, size_t end) {
    if (!speakers.contains(words[first].speaker)) return true;
    turns.push_back(edit.between(words[first].index, words[end - 1].index));
    // Lasts from the first word to the last, with the pauses in between. The sum also covers turns
    // beyond the listed ones.
    duration += turns.back().end - turns.back().start;
    return true;
  });
  Json result = listOf("turns", turns, [&](const Stretch& turn) { return edit.spanOf(turn); });
  result["duration_ms"] = millisecondsOf(duration);
  return result;
}

Json readTranscript(const HeardEdit& edit, const Json& arguments, const Listening&) {
  const std::vector<HeardWord>& words = edit.words();
  auto [first, end] = edit.wordsIn(targetOrAll(edit, arguments));
  // The limit counts heard words including lone punctuation, and may fall in the middle of a turn.
  // The next call then begins with the speaker's label again.
  const size_t stop = std::min(end, first + kMostWords);
  QStringList lines;
  forEachRun(edit, {first, stop}, isNewSpeaker, [&](size_t from, size_t to) {
    QStringList line;
    for (size_t i = from; i < to; ++i) {
      if (words[i].facts.word != 0) line += edit.edit().material->text(words[i].text);
    }
    // A run of nothing but lone punctuation gives no text, and so no line with a bare label.
    if (!line.isEmpty()) lines += edit.labelOf(words[from].speaker) + QStringLiteral(": ") + line.join(u' ');
    return true;
  });
  Json result = {{"text", lines.join(u'\n')}};
  // Given only when words are left over. It is the start of the first word not shown, so reading
  // on from there neither skips nor repeats one.
  if (stop < end) result["next_start_ms"] = millisecondsOf(edit.list().frameOf(words[stop].index));
  return result;
}

Json transcriptLines(const HeardEdit& edit, const Json& arguments, const Listening&) {
  const std::vector<HeardWord>& words = edit.words();
  Json result = {{"lines", Json::array()}};
  forEachRun(
      edit, edit.wordsIn(targetOrAll(edit, arguments)),
      [](const HeardWord& word, const HeardWord&) { return word.startsSentence; },
      [&](size_t first, size_t end) {
        // Checked before a line is added: with exactly 200 sentences the reply is complete and has
        // no next_start_ms, and only the 201st sets it.
        if (result["lines"].size() == kMostLines) {
          result["next_start_ms"] = millisecondsOf(edit.list().frameOf(words[first].index));
          return false;
        }
        result["lines"].push_back(edit.spanOf(edit.between(words[first].index, words[end - 1].index)));
        return true;
      });
  return result;
}

Json transcriptStats(const HeardEdit& edit, const Json&, const Listening&) {
  struct Speaker {
    uint64_t words = 0;
    uint64_t frames = 0;
  };
  std::map<uint16_t, Speaker> speakers;
  uint64_t wordCount = 0, sentences = 0;
  for (const HeardWord& word : edit.words()) {
    // Lone punctuation is no word and adds no speaking time. A sentence start that falls on it
    // isn't counted either.
    if (word.facts.word == 0) continue;
    ++wordCount;
    sentences += word.startsSentence;
    ++speakers[word.speaker].words;
    // Only the frames of the words themselves, so a speaker's duration here is shorter than the
    // turns that findSpeaker adds up.
    speakers[word.speaker].frames += edit.list()[word.index].frames;
  }
  uint64_t pauseFrames = 0;
  const std::vector<Pause> pauses = edit.pauses();
  for (const Pause& pause : pauses) pauseFrames += pause.frames;
  Json list = Json::array();
  for (const uint16_t speaker : edit.speakers()) {
    // The list of speakers includes those whose words all wait to be deleted. The lookup gives
    // them an empty entry, and they are left out here.
    if (speakers[speaker].words == 0) continue;
    list.push_back({{"id", edit.edit().material->speaker(speaker).value_or(QString())},
                    {"name", edit.labelOf(speaker)},
                    {"word_count", speakers[speaker].words},
                    {"duration_ms", millisecondsOf(speakers[speaker].frames)}});
  }
  // Added music may go on after the last word.
  return {{"duration_ms", millisecondsOf(edit.edit().frames())},
          {"word_count", wordCount},
          {"sentence_count", sentences},
          {"pause_count", pauses.size()},
          {"pause_ms", millisecondsOf(pauseFrames)},
          {"speakers", std::move(list)}};
}

Json inspectRange(const HeardEdit& edit, const Json& arguments, const Listening&) {
  const Stretch target = edit.resolve(arguments["target"]);
  Json result = edit.spanOf(target);
  Json units = Json::array();
  edit.list().forEach(target.first, target.last + 1, [&](const Unit& unit, uint32_t index, uint64_t at) {
    // The walk can't be stopped from in here, so units past the limit are passed over one by one.
    if (unit.is(kPendingDelete) || units.size() == kMostUnits) return;
    Json entry = {{"unit_id", unit.id},
                  {"text", unit.is(kSilence) ? QString() : edit.edit().material->text(unit.text)},
                  {"start_ms", millisecondsOf(at)},
                  {"end_ms", millisecondsOf(at + unit.frames)},
                  {"is_silence", unit.is(kSilence)},
                  {"gain_db", unit.gainDb},
                  {"has_music", unit.is(kMusic)}};
    // Present only for units of a pending edit, just as has_sound is present only for silences.
    // Readers must expect both to be missing.
    if (unit.group != 0) entry["group_id"] = std::to_string(unit.group);
    if (unit.is(kSilence)) entry["has_sound"] = edit.hasWordlessSound(index);
    units.push_back(std::move(entry));
  });
  result["units"] = std::move(units);
  return result;
}

Json measureSegments(const HeardEdit& edit, const Json& arguments, const Listening&) {
  std::vector<Stretch> segments;
  uint64_t total = 0;
  for (const Json& target : arguments["targets"]) {
    // Nothing is caught here, unlike in resolveTargets: one bad target fails the whole call, since
    // a total without it would mislead.
    segments.push_back(edit.resolve(target));
    // Targets that overlap are counted once for each, and those beyond the listed spans are in the
    // total, too.
    total += segments.back().end - segments.back().start;
  }
  Json result = listOf("segments", segments, [&](const Stretch& segment) {
    Json span = edit.spanOf(segment);
    span["duration_ms"] = durationMs(segment);
    return span;
  });
  result["total_ms"] = millisecondsOf(total);
  return result;
}

Json measureLoudnessOf(const HeardEdit& edit, const Json& arguments, const Listening& listening) {
  const Stretch target = targetOrAll(edit, arguments);
  ExportSound sound = {.edit = EditSound(edit.edit()),
                       .from = int64_t(target.start),
                       .frames = int64_t(target.end - target.start)};
  // Rendered from the edit that the sound already holds, and set before measuring, so that the
  // result includes the effects.
  sound.effected =
      EffectedSound::render(sound.edit, sound.from, sound.frames, listening.effects, listening.job);
  const Loudness loudness = measureLoudnessAndPeak(sound, listening.job);
  // Where there is nothing to measure, as in silence, the level can be minus infinity. JSON has no
  // such number, so all three values are null.
  if (!std::isfinite(loudness.lufs))
    return {{"integrated_lufs", nullptr}, {"true_peak_db", nullptr}, {"gain_db", nullptr}};
  const double wanted = optionalDouble(arguments, "target_lufs").value_or(-16);
  // This is the new master level, not a change to it. With the master at -2 dB, -20 LUFS measured
  // and -16 wanted, it is -2 - 16 + 20 = 2 dB, before the limits are applied.
  const double gain = edit.edit().mix->masterDb + wanted - loudness.lufs;
  const auto rounded = [](double decibels) { return std::round(decibels * 10) / 10; };
  return {{"integrated_lufs", rounded(loudness.lufs)},
          {"true_peak_db", rounded(loudness.truePeakDb)},
          {"gain_db", rounded(std::clamp(gain, kLowestLevel, kHighestMasterLevel))}};
}

}  // namespace

Json answerRead(std::string_view tool, const HeardEdit& edit, const Json& arguments,
                const Listening& listening) {
  using Read = Json (*)(const HeardEdit&, const Json&, const Listening&);
  // Built at the first call and only read after that. A name that isn't in it makes at() throw
  // std::out_of_range, not ToolError, so callers must pass one of these names.
  static const std::unordered_map<std::string_view, Read> reads = {{"resolve_targets", resolveTargets},
                                                                   {"resolve_replace", resolveReplace},
                                                                   {"preview_shorten_pauses", previewPauses},
                                                                   {"find_text", findText},
                                                                   {"find_speaker", findSpeaker},
                                                                   {"read_transcript", readTranscript},
                                                                   {"transcript_lines", transcriptLines},
                                                                   {"get_transcript_stats", transcriptStats},
                                                                   {"inspect_range", inspectRange},
                                                                   {"measure_segments", measureSegments},
                                                                   {"measure_loudness", measureLoudnessOf}};
  return reads.at(tool)(edit, arguments, listening);
}

}  // namespace engine
