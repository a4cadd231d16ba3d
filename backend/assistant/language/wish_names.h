#pragma once

#include <algorithm>

/// What people want: examples stand in `wishes.txt`, a row in `wishes.cpp`. A new one comes last.
#define WISHES                                                                                               \
  Nothing, RemoveFillers, RemoveSwearWords, RemoveRepeats, DeleteWords, DeleteSentenceAbout, DeleteAllAfter, \
      DeleteAllBefore, DeleteFromTo, DeleteThis, DeleteLastSentence, DeleteFirstSentence,                    \
      DeleteFirstSeconds, DeleteLastSeconds, DeleteSpeaker, KeepSpeaker, KeepThis, DeleteAd, MoveToStart,    \
      MoveToEnd, Undo, Redo, Apply, Discard, TrimEnds, ShortenPauses, RemovePauses, ResizePauseAfter,        \
      ResizePauseBefore, AddPauseAfter, AddPauseBefore, CountPauses, ReplaceText, ReplaceSpoken,             \
      RenameSpeaker, SetSpeaker, TurnSpeakerUp, TurnSpeakerDown, LevelSpeakers, Louder, Quieter,             \
      SetLoudness, MusicDown, MusicUp, RemoveMusic, NoiseDown, RemoveNoise, ReduceBreaths, RepairPlosives,   \
      EvenWords, EnhanceVoices, SpatialAudio, SpeakerFaster, SpeakerSlower, PartFaster, PartSlower, Play,    \
      PausePlayer, PlayFromWords, PlayFromStart, PlayFromTime, PlayFaster, PlaySlower, PlayNormally,         \
      PlayerUp, PlayerDown, NewVersion, CopyVersion, OpenVersion, DeleteVersion, RenameVersion,              \
      ListVersions, Export, GiveFeedback, HowLong, HowLoud, WhoSpeaksHowMuch, FindWords, CountWords,         \
      WhoSays, WhatIsItAbout, CountAllWords, Help, IsItSaved, Remark, Cant, Unwanted, Unclear, DeletePart,   \
      KeepPart, MoveAfter, RemoveTheirFillers, MuteSpeaker, SeparateMusic, NoiseOfPart, PartLevel,           \
      SwitchOff, MoreTone, ReadPart, SpeakerLevel, ExportSubtitles, SaidBySpeaker, RenameThatVersion,        \
      PlayPart, WhoIsLouder, FindBreaths, More, Less, Also, Only, WhatWasDone, CapPauses, DeleteRange,       \
      Instead, Several, Limited, OtherLanguage, LessTone, MoveBefore, NoiseUp, SpareBreaths, BringBack

namespace wish {
enum Name : int { WISHES, kCount };
#define TEXT_OF(...) #__VA_ARGS__
#define TEXT_OF_ALL(names) TEXT_OF(names)
inline constexpr char kNames[] = TEXT_OF_ALL((WISHES));  ///< "(Nothing, RemoveFillers, ...)"
}  // namespace wish

/// So many networks, each learned by itself, tell together which wish it is: one alone errs more often.
inline constexpr int kViews = 3;

constexpr bool isOneOf(int wish, std::initializer_list<int> others) {
  return std::ranges::find(others, wish) != others.end();
}
/// What only goes on from another one
constexpr bool isFollowUp(int wish) {
  return isOneOf(wish, {wish::More, wish::Less, wish::Also, wish::Only, wish::WhatWasDone, wish::Instead});
}
/// Not an answer, a remark or a follow-up
constexpr bool isWish(int wish) {
  return !isFollowUp(wish) &&
         !isOneOf(wish, {wish::Help, wish::IsItSaved, wish::Remark, wish::Cant, wish::Unwanted, wish::Unclear,
                         wish::Several, wish::Limited, wish::OtherLanguage});
}
