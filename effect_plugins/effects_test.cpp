/*
 * Loads each built bundle as a host would and checks its class list, buses, sound, saved state and
 * window. Every test runs once for each Kind listed at the end, on a module that the fixture loads
 * and that the test's effects share. Sound is judged by comparison: the noise is the same at every
 * call, so that what play returns can be held against a fresh copy of its input or against another
 * run.
 */
#include <gtest/gtest.h>
#include <pluginterfaces/vst/ivstaudioprocessor.h>

#include <QDir>
#include <QThread>
#include <cmath>
#include <cstring>
#include <random>
#include <thread>

#include "testing/built_file.h"
#include "testing/virtual_screen.h"
#include "vst_host/effect.h"

using vst_host::Effect;
using vst_host::EffectModule;

namespace {

// Told of no display, the framework takes the first one: maybe another test's, whose end would end this one.
[[maybe_unused]] const bool noDisplay = qputenv("DISPLAY", "none");

struct Kind {
  std::string name;
  std::string code;
  int parameters;
  // Index of the effect's own switch, not of the parameter titled "Bypass", which comes last: with
  // Marlisk's 7 parameters that one is 6, the switch is 5.
  int bypass;
  int width, height;
};

// GoogleTest finds this by its name and signature and prints the kind's name in place of its raw
// bytes.
void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

class Bundle : public testing::TestWithParam<Kind> {
 protected:
  std::shared_ptr<EffectModule> module_ =
      EffectModule::load(builtFile("VST3/").toStdString() + GetParam().name + ".vst3");
};

std::vector<float> noise(size_t samples) {
  // The fixed seed makes every call return the same samples, between -0.5 and 0.5; comparisons
  // across calls depend on it.
  std::minstd_rand random(7);
  std::vector<float> sound(samples);
  for (auto& sample : sound) sample = float(random()) / float(random.max()) - 0.5f;
  return sound;
}

/// The left channel of stereo noise in blocks of the given size.
std::vector<float> play(Effect& effect, int block, size_t samples = 20000) {
  auto left = noise(samples), right = left;
  // The last block may be shorter: 20000 samples in blocks of 4096 make four full ones and one of
  // 3616.
  for (size_t at = 0; at < samples; at += block)
    effect.process(&left[at], &right[at], int(std::min<size_t>(block, samples - at)));
  return left;
}

TEST_P(Bundle, PublishesItsProcessorAndItsController) {
  EXPECT_STREQ(module_->factoryInfo().vendor, "Jorv");
  const auto classes = module_->classes();
  ASSERT_EQ(classes.size(), 2u);
  // The order counts too: the processor comes first, and the next test takes it from index 0.
  const char* categories[] = {"Audio Module Class", "Component Controller Class"};
  for (int index = 0; index < 2; ++index) {
    const auto& info = classes[index];
    EXPECT_STREQ(info.category, categories[index]);
    EXPECT_EQ(info.name, GetParam().name);
    EXPECT_STREQ(info.subCategories, "Fx");
    EXPECT_STREQ(info.version, "1.0.0");
    EXPECT_STREQ(info.sdkVersion, "VST 3.8.0");
    EXPECT_EQ(info.classFlags, 0u);
    // The second half of the 16-byte class ID is readable text, such as "JorvDrvl" for Marlisk.
    EXPECT_EQ(std::string(info.cid + 8, 8), "Jorv" + GetParam().code);
  }
}

TEST_P(Bundle, MakesNothingOfAnotherClassAndTakesNoMono) {
  using namespace Steinberg;
  const auto make = [this](const TUID id) {
    // Null from the start, so that a refused class shows as an empty pointer. The new object
    // already carries one reference, which owned takes over without adding another.
    Vst::IAudioProcessor* made = nullptr;
    module_->factory().createInstance(id, Vst::IAudioProcessor::iid, reinterpret_cast<void**>(&made));
    return owned(made);
  };
  EXPECT_FALSE(make(TUID{1, 2, 3}));
  const auto processor = make(module_->classes()[0].cid);
  ASSERT_TRUE(processor);
  auto mono = Vst::SpeakerArr::kMono;
  EXPECT_NE(processor->setBusArrangements(&mono, 1, &mono, 1), kResultTrue);
}

TEST_P(Bundle, HasStereoBusesAndItsParameters) {
  Effect effect(module_);
  EXPECT_EQ(effect.inputs(), (std::vector<vst_host::EffectBus>{{"Input", 2}}));
  EXPECT_EQ(effect.outputs(), (std::vector<vst_host::EffectBus>{{"Output", 2}}));
  const auto& parameters = effect.parameters();
  ASSERT_EQ(int(parameters.size()), GetParam().parameters);
  EXPECT_EQ(parameters.front().title, "param1");
  EXPECT_EQ(parameters.back().title, "Bypass");
  EXPECT_TRUE(parameters.back().isBypass);
}

// Each thread has effects of its own and shares just the module. The jthreads join when the vector
// is destroyed, so the test can't end before them.
TEST_P(Bundle, ComesAndGoesOnManyThreadsAtOnce) {
  std::vector<std::jthread> threads;
  for (int thread = 0; thread < 4; ++thread) {
    threads.emplace_back([this] {
      for (int i = 0; i < 20; ++i) {
        Effect effect(module_);
        effect.prepare(48000, 480);
        EXPECT_NE(play(effect, 480, 4800), noise(4800));
      }
    });
  }
}

TEST_P(Bundle, SoundsTheSameInBlocksOfEverySize) {
  for (const double rate : {44100.0, 48000.0, 96000.0}) {
    // Declared inside the loop over the rates: each rate gets its own reference, taken from the
    // run in blocks of 4096, and the runs of 1 and 333 are measured against it.
    std::vector<float> whole;
    for (const int block : {4096, 1, 333}) {
      Effect effect(module_);
      effect.prepare(rate, 4096);
      const auto sound = play(effect, block);
      EXPECT_NE(sound, noise(sound.size()));
      if (whole.empty()) whole = sound;
      // The fade-in ends with a block, so that its last thousandth may differ.
      for (size_t i = 0; i < sound.size(); ++i)
        ASSERT_NEAR(sound[i], whole[i], 0.002f) << rate << " " << block;
    }
  }
}

TEST_P(Bundle, RestoresWhatItSaved) {
  Effect effect(module_), other(module_);
  effect.prepare(48000, 4096);
  other.prepare(48000, 4096);
  effect.setParameter(0, 0.25);
  effect.setParameter(1, 0.75);
  const auto sound = play(effect, 512);
  const auto state = effect.state();
  EXPECT_EQ(std::string(state.begin(), state.begin() + 4), "VC2!");

  QByteArray foreign(reinterpret_cast<const char*>(state.data()), qsizetype(state.size()));
  // Both words have ten letters, so the length of the state and the place of all that follows stay
  // the same.
  foreign.replace("Parameters", "Qarameters");  // The state of no effect.
  other.restoreState({reinterpret_cast<const uint8_t*>(foreign.constData()), size_t(foreign.size())});
  // With the foreign state refused, this effect still plays at its defaults and so must differ
  // from the one that was changed.
  EXPECT_NE(play(other, 512), sound);

  Effect restored(module_);
  restored.setParameter(0, 0.9);  // Not heard yet, and older than the state.
  ASSERT_TRUE(restored.restoreState(state));
  EXPECT_NEAR(restored.parameter(0), 0.25, 0.01);
  // Prepared only after restoring: the state has to survive that. Both effects then play their
  // first blocks in the same sizes, which is why the sounds must match exactly.
  restored.prepare(48000, 4096);
  EXPECT_EQ(play(restored, 512), sound);
}

TEST_P(Bundle, ItsOwnSwitchLeavesTheSoundUntouched) {
  Effect effect(module_);
  effect.prepare(48000, 4096);
  // Set before the first block, so that nothing of the effect may be mixed in and the comparison
  // can be exact.
  effect.setParameter(GetParam().bypass, 1);
  EXPECT_EQ(play(effect, 480), noise(20000));
}

TEST_P(Bundle, OpensAndClosesItsWindow) {
  VirtualScreen screen;
  const auto& kind = GetParam();
  const auto parent = screen.openWindow({kind.width, kind.height});
  const QColor titleBand(0x16, 0x21, 0x3E);

  Effect effect(module_);
  effect.prepare(48000, 512);
  // The window closes at the end of each pass while the effect and the parent live on, so
  // reopening is tested as well.
  for (int opened = 0; opened < 3; ++opened) {
    vst_host::EffectWindow window(effect, reinterpret_cast<void*>(parent));
    EXPECT_EQ(window.width(), kind.width);
    EXPECT_EQ(window.height(), kind.height);
    QImage picture;
    // The window draws only as its events are handled. 500 tries with 10 ms between them give it
    // about five seconds.
    for (int tries = 0; tries < 500 && picture.pixelColor(5, 5) != titleBand; ++tries) {
      window.handleEvents();
      QThread::msleep(10);
      picture = screen.picture(parent);
    }
    EXPECT_EQ(picture.pixelColor(5, 5), titleBand);
    QDir().mkpath("shots");
    picture.save(QString::fromStdString("shots/effect-" + kind.name + ".png"));
  }
  // The effect must still play once its windows are gone.
  EXPECT_EQ(play(effect, 512).size(), 20000u);
}

INSTANTIATE_TEST_SUITE_P(Effects, Bundle,
                         testing::Values(Kind{"Marlisk", "Drvl", 7, 5, 560, 260},
                                         Kind{"Brivel", "Vlmx", 6, 4, 450, 310}),
                         [](const auto& info) { return info.param.name; });

}  // namespace
