#pragma once

/// The places in `wishes.cpp` of wishes that have a part of their own in how a request is read, or learned.
inline constexpr int kFirstAnswer = 82, kRemark = 84, kCant = 85, kUnwanted = 86, kUnclear = 87, kPart = 88,
                     kFirstFollowUp = 106, kAlso = 108, kOnly = 109, kWhatWasDone = 110, kInstead = 113,
                     kSeveral = 114, kLimited = 115, kOtherLanguage = 116;

/// What only goes on from another one
constexpr bool isFollowUp(int number) {
  return (number >= kFirstFollowUp && number <= kWhatWasDone) || number == kInstead;
}
/// Not an answer, a remark or a follow-up
constexpr bool isWish(int number) {
  return (number < kFirstAnswer || number > kUnclear) && !isFollowUp(number) &&
         (number < kSeveral || number > kOtherLanguage);
}
