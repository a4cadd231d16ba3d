#pragma once

/// The places in `wishes.cpp` of wishes that have a part of their own in how a request is read, or learned.
inline constexpr int kFirstAnswer = 82, kRemark = 84, kCant = 85, kUnwanted = 86, kUnclear = 87, kPart = 88,
                     kFirstFollowUp = 106, kAlso = 108, kOnly = 109, kWhatWasDone = 110, kInstead = 113,
                     kSeveral = 114, kLimited = 115, kOtherLanguage = 116;

/// Not an answer, a remark or a follow-up
constexpr bool isWish(int number) {
  return (number < kFirstAnswer || number > kUnclear) && (number < kFirstFollowUp || number > kWhatWasDone) &&
         (number < kInstead || number > kOtherLanguage);
}

/// About pauses, music, noise or breaths: somebody must name them.
constexpr bool needsObject(int number) {
  return (number >= 24 && number <= 26) || (number >= 42 && number <= 51) || number == 93;
}
constexpr bool isOfVersions(int number) { return number >= 66 && number <= 70; }
