/*
 * Hands two pairs of files straight to HomeImports, built on the cubits of a Home window, and
 * compares the notices. The first pair fails over its video, the second over its AIFF file.
 */
#include <gtest/gtest.h>

#include "app/views/home/home_window.h"

TEST(MultitrackImport, SeveralFilesAreRefusedWithTheReason) {
  HomeWindow home;
  // shared_from_this joins the ownership that exists already; a shared_ptr made from the plain
  // pointer would delete the cubit a second time.
  const auto multitrack =
      std::static_pointer_cast<MultitrackCubit>(home.account->multitrack()->shared_from_this());
  const auto recordings =
      std::static_pointer_cast<RecordingCubit>(home.account->recordings()->shared_from_this());
  HomeImports imports(
      {.navigation = home.navigation, .detailPane = home.detailPane, .recordings = recordings},
      home.session.preferences, multitrack);
  imports.dropFiles({QUrl::fromLocalFile("/a.wav"), QUrl::fromLocalFile("/b.mp4")});
  imports.dropFiles({QUrl::fromLocalFile("/a.wav"), QUrl::fromLocalFile("/b.aiff")});
  EXPECT_EQ(home.notices(),
            QStringList({"Import cancelled: video files must be imported on their own. Multitrack recordings "
                         "accept audio files only.",
                         "Choose WAV, RF64, MP3, M4A, AAC, FLAC or Vorbis OGG audio"}));
}
