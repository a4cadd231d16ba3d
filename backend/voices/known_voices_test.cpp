#include "backend/voices/known_voices.h"

#include <gtest/gtest.h>

#include <cmath>

#include "testing/temporary_folder.h"

TEST(KnownVoices, WhoOnlySoundsLikeAKnownVoiceOnThePhoneIsSomebodyElse) {
  constexpr double studio = 0, phone = 30;  // How much louder the low sounds are than the high ones.
  TemporaryFolder folder;
  KnownVoices voices(folder.path("voices.db"));
  const auto idOf = [&](int recording, double place, double distance) {
    VoicePrint print{.frames = 1e6};  // The distance doesn't hang on chance.
    std::array<double, VoicePrint::size> middle{place, std::sqrt(8 * distance)};
    for (size_t row = 0, at = 0; row < middle.size(); row++) {
      print.sums[row] = float(print.frames * middle[row]);
      for (size_t column = 0; column <= row; column++, at++)
        print.products[at] = float(print.frames * (middle[row] * middle[column] + (row == column)));
    }
    return voices.idsOf("ada", QString("00000000-0000-4000-8000-00000000000%1").arg(recording), {print})
        .first();
  };
  const QString inStudio = idOf(1, studio, 0), onThePhone = idOf(2, phone, 0);
  EXPECT_EQ(idOf(3, studio, 0.18), inStudio);
  EXPECT_EQ(idOf(4, phone, 0.1), onThePhone);
  EXPECT_NE(idOf(5, phone, 0.18), onThePhone);
}
