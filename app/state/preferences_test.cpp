// State holders that keep what the user chose.
#include <gtest/gtest.h>

#include "app/state/appearance/theme_cubit.h"
#include "app/state/appearance/timeline_expanded_cubit.h"
#include "app/state/appearance/transcript_font_size_cubit.h"
#include "app/state/audio_settings/audio_settings_cubit.h"
#include "app/state/onboarding/onboarding_cubit.h"
#include "testing/result_of.h"
#include "testing/test_clock.h"
#include "ui_kit/theme/theme.h"

using namespace std::chrono_literals;

TEST(ThemeCubit, ShowsAndKeepsTheChoice) {
  Preferences preferences;
  {
    ThemeCubit theme(preferences);
    theme.setMode(AppearanceMode::Dark);
    theme.setColour(ThemeColour::Red);
    EXPECT_TRUE(Theme::instance().dark());
    EXPECT_EQ(Theme::instance().palette(), 2);
    EXPECT_EQ(preferences.text("theme_colour"), "red");
  }
  // The first cubit is gone by now, so the choice can only come back from the preferences, and
  // only with load(): until then the default colour shows.
  ThemeCubit theme(preferences);
  EXPECT_EQ(theme.colour(), ThemeColour::Blue);
  theme.load();
  EXPECT_EQ(theme.state(), (ThemeState{AppearanceMode::Dark, ThemeColour::Red}));
  // Texts that name no mode or colour give the defaults, rather than leaving the dark and red of
  // the previous load. Upper and lower case count.
  preferences.setText("theme_mode", "DARK");
  preferences.setText("theme_colour", "teal");
  theme.load();
  EXPECT_EQ(theme.state(), ThemeState());
}

TEST(ThemeCubit, FollowsTheSystemUntilTheUserChooses) {
  Preferences preferences;
  Observable<bool> systemIsDark(false);
  ThemeCubit theme(preferences, systemIsDark);
  EXPECT_FALSE(Theme::instance().dark());
  systemIsDark.set(true);
  EXPECT_TRUE(Theme::instance().dark());
  theme.setMode(AppearanceMode::Dark);
  // The theme was dark already when the user chose dark. Only the system turning light shows that
  // the choice now outweighs it.
  systemIsDark.set(false);
  EXPECT_TRUE(Theme::instance().dark());
}

TEST(TranscriptFontSize, TakesOnlyStoredSizesThatOneCanRead) {
  // The limits 10 and 32 are themselves allowed. Beyond them the default of 16 is shown, not the
  // nearest limit: 32.5 gives 16, not 32.
  for (const auto& [stored, shown] : {std::pair(9.5, 16.0), {10.0, 10.0}, {32.0, 32.0}, {32.5, 16.0}}) {
    Preferences preferences;
    preferences.setNumber("transcript_font_size", stored);
    TranscriptFontSizeCubit size(preferences);
    size.load();
    EXPECT_EQ(size.fontSize(), shown) << stored;
  }
}

TEST(TimelineExpanded, RemembersWhatWasCollapsedBeforeItLoaded) {
  Preferences preferences;
  preferences.setTexts("timeline_collapsed_recordings", {"old"});
  TimelineExpandedCubit timelines(preferences);
  // Made before the stored list is read, so load() has to join the two instead of replacing this
  // one.
  timelines.setExpanded("new", false);
  timelines.load();
  EXPECT_FALSE(timelines.isExpanded("old"));
  EXPECT_FALSE(timelines.isExpanded("new"));
  EXPECT_TRUE(timelines.isExpanded("other"));
  timelines.setExpanded("old", true);
  // The list holds the collapsed recordings only. Expanding `old` takes it out, and `new` shows
  // that the early choice was stored as well.
  EXPECT_EQ(preferences.texts("timeline_collapsed_recordings"), QStringList("new"));
}

TEST(Onboarding, ATourEndsWithItsLastStepOnScreen) {
  Preferences preferences;
  OnboardingCubit tours(preferences);
  tours.load();
  const OnboardingCubit::Ids multitrack = {"multitrack.track", "multitrack.publish"};
  tours.reportVisibleSteps(multitrack);
  EXPECT_EQ(tours.activeStepId(), "multitrack.track");
  tours.reportVisibleSteps(multitrack + OnboardingCubit::Ids{"home.upload"});
  EXPECT_EQ(tours.activeStepId(), "multitrack.track");  // Still on screen: it stays.
  for (const auto& step : OnboardingCubit::steps()) {
    // Optional steps are never shown here, and the tour must end without them.
    if (step.tour != OnboardingTour::Multitrack || step.optional) continue;
    tours.reportVisibleSteps({step.id});
    EXPECT_EQ(tours.activeStepId(), step.id);
    // Checked ahead of each advance(), so the tour may not count as dismissed until its last step
    // has been passed.
    EXPECT_FALSE(tours.state().isDismissed(OnboardingTour::Multitrack));
    tours.advance({step.id});
  }
  EXPECT_TRUE(tours.state().isDismissed(OnboardingTour::Multitrack));
  EXPECT_EQ(preferences.truth("onboarding_multitrack_dismissed"), true);
  EXPECT_TRUE(tours.isTourActive());
  tours.reportVisibleSteps({"home.upload"});
  tours.skipTour();
  EXPECT_FALSE(tours.isTourActive());

  OnboardingCubit next(preferences);
  next.load();
  EXPECT_EQ(next.state().seenStepIds, tours.state().seenStepIds);
  // `home.upload` is no longer pending after its tour was skipped, and an id that belongs to no
  // step doesn't count as pending either.
  EXPECT_FALSE(next.hasPendingStep({"home.upload", "unknown"}));
  next.restart();
  EXPECT_TRUE(next.hasPendingStep({"home.upload"}));
}

namespace {

/// An engine with one device, which may take a level or not.
struct FakeOutput : AudioOutput, AudioOutputChoices {
  Task<AudioOutputStatus> status() override {
    // Lets tests see whether, and how often, the engine was asked.
    asked++;
    co_return std::as_const(now);
  }
  Task<> setDevice(QString device) override {
    calls << "device " + device;
    now.preferredDevice = device;
    co_return;
  }
  Task<> setFollowSystem(bool follow) override {
    calls << (follow ? "follow" : "stay");
    now.followSystem = follow;
    co_return;
  }
  Task<> setLevel(QString, double percent) override {
    // A level that isn't taken raises no error, so a caller can find out only by reading the
    // status afterwards.
    if (takesLevels) now.levelPercent = float(percent);
    co_return;
  }
  Task<> setLevels(std::map<QString, double> levels) override {
    calls << "levels " + QString::number(levels.size());
    co_return;
  }
  std::optional<QString> loadDevice() override { return "Headset"; }
  void saveDevice(const QString& device) override { calls << "keep " + device; }
  bool loadFollowSystem() override { return false; }
  void saveFollowSystem(bool follow) override { calls << (follow ? "keep follow" : "keep stay"); }
  std::map<QString, double> loadLevels() override { return {{"Speakers", 50}}; }
  void saveLevel(const QString& device, double percent) override {
    calls << "keep " + device + " " + QString::number(percent);
  }

  AudioOutputStatus now{.devices = {{"Speakers", true}}, .activeDevice = "Speakers", .available = true};
  bool takesLevels = true;
  int asked = 0;
  // Calls to the engine and saved choices, which begin with `keep`, share one list, so their order
  // can be checked across both. setLevel() and status() leave no entry.
  QStringList calls;
};

struct AudioSettings : testing::Test {
  TestClock clock;
  std::shared_ptr<FakeOutput> output = std::make_shared<FakeOutput>();
  // The same object serves as the engine and as the store of choices.
  std::shared_ptr<AudioSettingsCubit> settings = std::make_shared<AudioSettingsCubit>(output, output, clock);
};

}  // namespace

TEST_F(AudioSettings, GivesTheEngineTheStoredChoicesInTheirOrder) {
  resultOf(settings->load());
  // `levels 1` stands for the single stored level, that of the speakers, and `stay` for the stored
  // choice not to follow the system.
  EXPECT_EQ(output->calls, QStringList({"levels 1", "device Headset", "stay"}));
  EXPECT_TRUE(settings->outputAvailable());
}

TEST_F(AudioSettings, KeepsALevelOnlyOnceTheEngineHasTakenIt) {
  // Just outside 0 to 100 on either side, and not a number, which a plain comparison with both
  // limits would let through.
  for (const double wrong : {100.5, -1.0, std::nan("")})
    EXPECT_EQ(resultOf(settings->commitLevelPercent(wrong)), EditResult::Refused);
  // Refused values are turned away before the engine is asked anything.
  EXPECT_EQ(output->asked, 0);
  EXPECT_EQ(resultOf(settings->commitLevelPercent(40)), EditResult::Applied);
  EXPECT_EQ(output->calls, QStringList("keep Speakers 40"));
  output->takesLevels = false;
  EXPECT_EQ(resultOf(settings->commitLevelPercent(70)), EditResult::Failed);
  // The engine still reports 40, so the 70 was not saved.
  EXPECT_EQ(output->calls.size(), 1);
  // Without an active device there is nothing the level could belong to.
  output->now.activeDevice.reset();
  EXPECT_EQ(resultOf(settings->commitLevelPercent(70)), EditResult::Refused);
}

TEST_F(AudioSettings, ChoosingADeviceWhileFollowingTheSystemKeepsBoth) {
  resultOf(settings->setDevice("Headset"));
  // Both choices are saved before the engine hears of them, and choosing a device also ends
  // following the system.
  EXPECT_EQ(output->calls, QStringList({"keep Headset", "keep stay", "device Headset", "stay"}));
  EXPECT_FALSE(settings->followSystem());
}

TEST_F(AudioSettings, WithoutTheSystemPlaybackStaysWhereItIs) {
  output->now.followSystem = true;
  // Tells the cubit that the engine follows the system. As load() isn't called, the stored
  // `Headset` plays no part here.
  resultOf(settings->refresh());
  resultOf(settings->setFollowSystem(false));
  // No device had been chosen yet, so the active one becomes the choice and playback doesn't jump.
  EXPECT_EQ(output->calls, QStringList({"keep Speakers", "keep stay", "device Speakers", "stay"}));
  output->calls.clear();
  // Another device is active now, but the speakers remain the chosen one. Turning following off
  // therefore neither saves nor sets a device again.
  output->now.activeDevice = "Headset";
  resultOf(settings->setFollowSystem(true));
  resultOf(settings->setFollowSystem(false));  // A device that was chosen once is taken again.
  EXPECT_EQ(output->calls, QStringList({"keep follow", "follow", "keep stay", "stay"}));
}

TEST_F(AudioSettings, AsksEverySecondWhileSomePageShowsIt) {
  settings->startWatching();
  settings->startWatching();
  // Starts are counted: after two starts and one stop, one page is still watching.
  settings->stopWatching();
  // Starting may itself ask, so only what the clock brings about is counted from here.
  const int before = output->asked;
  clock.advance(2s);
  EXPECT_EQ(output->asked, before + 2);
  settings->stopWatching();
  // One stop more than there were starts. It must do no harm, and nothing is asked in the five
  // seconds after it.
  settings->stopWatching();
  clock.advance(5s);
  EXPECT_EQ(output->asked, before + 2);
}
