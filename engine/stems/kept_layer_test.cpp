/*
 * Checks that kept windows come back exactly after the file is opened anew, and that a damaged
 * file gives either the right samples or none, and can be written to again.
 */
#include "engine/stems/kept_layer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "testing/temporary_folder.h"

namespace engine {
namespace {

TEST(KeptLayer, OutlastsTheProjectAndItsDamage) {
  const TemporaryFolder folder;
  const std::filesystem::path path = folder.path(QStringLiteral("sound.thumps")).toStdString();
  constexpr uint64_t kFrames = LayerFile::kWindow + 5000;
  std::vector<float> thumps(LayerFile::kWindow * 2), rest(5000 * 2);
  // Values are rounded to steps of 1/8388608, so the comparisons after packing can ask for
  // equality.
  for (size_t i = 0; i < 20'000; ++i)
    thumps[700'001 + i] = std::round(8e5f * std::sin(float(i) / 300)) / 8388608;
  rest.back() = -1;
  {
    KeptLayer layer(path, kFrames);
    EXPECT_FALSE(std::filesystem::exists(path)) << "there is nothing to keep yet";
    // The second window goes first: the order in the file need not be that of the windows.
    layer.keep(1, rest);
    layer.keep(0, thumps);
    EXPECT_TRUE(layer.read(1) == rest);
  }
  EXPECT_LT(std::filesystem::file_size(path), 100'000u) << "silence takes no room";
  const KeptLayer again(path, kFrames);
  EXPECT_TRUE(again.read(0) == thumps);
  EXPECT_TRUE(again.read(1) == rest);
  EXPECT_FALSE(KeptLayer(path, kFrames + 1).read(0)) << "it is another sound";

  // The other length has just emptied the file, so it now holds this one window.
  KeptLayer(path, kFrames).keep(0, thumps);
  const std::string whole = readFile(path);
  // About twenty places are tried, each with a flipped byte and with the file cut off there; the
  // first cut leaves it empty.
  for (size_t size = 0; size < whole.size(); size += whole.size() / 20) {
    std::string damaged = whole;
    damaged[size] = char(~damaged[size]);
    for (const std::string& content : {damaged, whole.substr(0, size)}) {
      replaceFile(path, content);
      KeptLayer layer(path, kFrames);
      const auto kept = layer.read(0);
      ASSERT_TRUE(!kept || *kept == thumps) << size;
      layer.keep(0, thumps);
      ASSERT_TRUE(layer.read(0) == thumps) << size;
    }
  }
}

}  // namespace
}  // namespace engine
