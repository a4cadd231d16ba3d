#pragma once

/// The places in `wishes.cpp` of wishes that have a part of their own in how a request is read, or learned.
inline constexpr int kDeleteSpeaker = 14, kUndo = 20, kRedo = 21, kApply = 22, kDiscard = 23,
                     kFirstAnswer = 82, kRemark = 84, kCant = 85, kUnwanted = 86, kUnclear = 87, kPart = 88,
                     kFirstFollowUp = 106, kAlso = 108, kOnly = 109, kWhatWasDone = 110, kInstead = 113,
                     kSeveral = 114, kLimited = 115, kOtherLanguage = 116, kBringBack = 121;

/// So many networks, each learned by itself, tell together which wish it is: one alone errs more often.
inline constexpr int kViews = 3;

/// What only goes on from another one
constexpr bool isFollowUp(int number) {
  return (number >= kFirstFollowUp && number <= kWhatWasDone) || number == kInstead;
}
/// Not an answer, a remark or a follow-up
constexpr bool isWish(int number) {
  return (number < kFirstAnswer || number > kUnclear) && !isFollowUp(number) &&
         (number < kSeveral || number > kOtherLanguage);
}
