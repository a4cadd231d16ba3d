#include "app/state/editing/sound/levels.h"

#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/text_edits.h"
#include "bridge/wire/bridge_errors.h"

using namespace std::chrono_literals;

namespace {

using namespace editor_operation;

struct Gains : TenWordRecording {
  Levels& levels() { return editing->levels(); }
};

TEST_F(Gains, OfSpeakersAndMasterReachTheEngine) {
  int unsaved = 0;
  const auto listener = session.unsaved().listen([&] { ++unsaved; });
  const int mix = state().sound.mixVersion;
  EXPECT_EQ(resultOf(levels().setSpeakerGain(me(), "aaaa", {-6})), EditResult::Applied);
  EXPECT_EQ(resultOf(levels().setMasterGain(me(), {3})), EditResult::Applied);
  EXPECT_EQ(state().sound.mixVersion, mix + 2);
  EXPECT_EQ(unsaved, 2);
  EXPECT_EQ(resultOf(levels().getMasterGain(me())), Decibels{3});

  const int waveforms = editing->waveforms().refetch().value();
  levels().setSpeakerGainLive(me(), "aaaa", {-20});
  EXPECT_EQ(levels().speakerGain("aaaa").value(), Decibels{-20});
  EXPECT_EQ(resultOf(levels().getSpeakerGain(me(), "aaaa")), Decibels{-6}) << "a drag changes nothing";
  EXPECT_EQ(editing->waveforms().refetch().value(), waveforms + 1);
  EXPECT_EQ(resultOf(levels().setSpeakerGain(me(), "aaaa", {std::nan("")})), EditResult::Refused);
  EXPECT_EQ(levels().speakerGain("aaaa").value(), Decibels{-6}) << "the fader shows what is heard";
}

TEST_F(Gains, AreAllKeptByTheSameRules) {
  const OrvoEditorHandle engine = session.engine(me());
  const QString music = resultOf(engine.importBackgroundMusicClip(writeSound("music.wav", 2), 0, "music"));
  resultOf(session.refresh(me()));
  struct Row {
    const char* name;
    double highest;
    std::function<Task<EditResult>(double)> set;
    std::function<double()> kept;
  };
  const Row rows[] = {
      {"speaker", 6, [&](double gain) { return levels().setSpeakerGain(me(), "aaaa", {gain}); },
       [&] { return resultOf(engine.getSpeakerGain("aaaa")); }},
      {"master", 24, [&](double gain) { return levels().setMasterGain(me(), {gain}); },
       [&] { return double(resultOf(engine.getMasterGainDb())); }},
      {"all music", 6, [&](double gain) { return levels().setBackgroundMusicGlobalDb(me(), {gain}); },
       [&] { return resultOf(engine.getBackgroundClipGainDb(music)); }},
      {"a clip", 6,
       [&](double gain) { return editing->clips().setBackgroundClipGainDb(me(), music, {gain}); },
       [&] { return resultOf(engine.getBackgroundClipGainDb(music)); }},
      {"a range", 6,
       [&](double gain) { return levels().setRangeDb(me(), VolumeLayer::Speech, {1s, 2s}, {gain}); },
       [&] { return *resultOf(engine.getSpeechRangeDb(1000, 2000)); }},
      {"a word", 12, [&](double gain) { return editing->clips().setUnitGainDb(me(), at("w3"), {gain}); },
       [&] { return resultOf(engine.getUnitChannelConfig(at("w3"))).speechGain; }}};
  for (const Row& row : rows) {
    SCOPED_TRACE(row.name);
    for (const double gain : {-60.0, row.highest, -6.0}) {
      EXPECT_EQ(resultOf(row.set(gain)), EditResult::Applied);
      EXPECT_EQ(row.kept(), gain);
    }
    for (const double gain : {-60.1, row.highest + 0.1, std::nan("")})
      EXPECT_EQ(resultOf(row.set(gain)), EditResult::Refused) << gain;
    const BusyMark busy = session.busy().mark(BusyReason::pasting);
    EXPECT_EQ(resultOf(row.set(0)), EditResult::Refused);
    EXPECT_EQ(row.kept(), -6);
  }
  const auto setChannel = [&](int gain) {
    return resultOf(editing->clips().setChannelGainsForStateIndices(me(), "speech", {0, 2}, gain));
  };
  for (const int gain : {-61, 13}) EXPECT_EQ(setChannel(gain), EditResult::Refused);
  EXPECT_EQ(setChannel(-3), EditResult::Applied);
}

TEST_F(Gains, AndOtherSettingsAreTakenBackAloneByAnUndoThatFollowsAtOnce) {
  const OrvoEditorHandle engine = session.engine(me());
  resultOf(engine.importBackgroundMusicClip(writeSound("music.wav", 2), 0, "music"));
  resultOf(editing->text().deleteAtIndices(me(), {0, 1}));
  const auto settings = [&] {
    return std::tuple(resultOf(engine.getSpeakerGain("aaaa")), resultOf(engine.getMasterGainDb()),
                      resultOf(engine.getSpeakerSpatial("aaaa")).angle, resultOf(engine.isSpatialEnabled()),
                      resultOf(engine.getBackgroundMusicClips()).items().first().gain,
                      state().sound.treatments);
  };
  const std::function<Task<EditResult>()> changes[] = {
      [&] { return levels().setSpeakerGain(me(), "aaaa", {-6}); },
      [&] { return levels().setMasterGain(me(), {-6}); },
      [&] { return levels().setBackgroundMusicGlobalDb(me(), {-6}); },
      [&] { return levels().setSpatialEnabled(me(), true); },
      [&] { return levels().setSpeakerSpatial(me(), "aaaa", 45); },
      [&] { return editing->treatments().setAutoLevelEnabled(me(), true); },
      [&] { return editing->treatments().setPlosiveRepairEnabled(me(), true); }};
  const TranscriptSnapshot edited = state().transcript;
  const auto before = settings();
  for (size_t i = 0; i < std::size(changes); ++i) {
    SCOPED_TRACE(i);
    resultOf(changes[i]());
    const auto changed = settings();
    EXPECT_NE(changed, before);
    EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
    EXPECT_EQ(settings(), before);
    resultOf(editing->undoRedo().redoLastEdit(me()));
    EXPECT_EQ(settings(), changed);
    resultOf(editing->undoRedo().undoLastEdit(me()));
    EXPECT_TRUE(state().transcript.changeSince(edited).isEmpty());
  }
}

TEST_F(Gains, CantBeSetForARecordingThatIsClosed) {
  const EditScope before = me();
  session.endLoad();
  EXPECT_EQ(resultOf(levels().setSpeakerGain(before, "aaaa", {-6})), EditResult::Refused);
  EXPECT_EQ(resultOf(levels().setMasterGain(before, {-6})), EditResult::Refused);
}

TEST_F(Gains, SpeakersKeepTheirNamesWhenTheRecordingIsLoadedAgain) {
  EXPECT_EQ(editing->speakers().transcriptSpeakerIds(), (QStringList{"aaaa", "bbbb"}));
  const int version = state().speakerLinksVersion;
  resultOf(editing->speakers().syncSpeakerDisplayNames(me(), {{"aaaa", "Ann"}}));
  EXPECT_EQ(state().speakerLinksVersion, version + 1);
  resultOf(editing->speakers().syncSpeakerDisplayNames(me(), {{"aaaa", "Ann"}}));
  EXPECT_EQ(state().speakerLinksVersion, version + 1);
}

struct Layers : ScriptedRecording {
  void SetUp() override {
    ScriptedRecording::SetUp();
    engine.on<setBackgroundNoiseGlobalDb>([](Project& project, double gain) {
      project.calls << QString::number(gain);
      project.version += gain != project.noiseDb;
      project.noiseDb = std::max(gain, -18.0);
    });
    engine.on<setBackgroundNoiseRangeDb>([](Project& project, quint64 start, quint64 end,
                                            std::optional<double> gain) {
      project.calls << QString("%1-%2 %3").arg(start).arg(end).arg(gain ? QString::number(*gain) : "reset");
      return gain.has_value();
    });
    engine.on<canEnableSpatial>([](Project&) { return true; });
    engine.on<getSpeakerSpatial>([](Project&, const QString&) { return ApiSpatialParams{.angle = 45}; });
    engine.on<setSpeakerSpatial>([](Project& project, const QString&, double angle) {
      project.calls << QString::number(angle);
      project.version += angle != 45;
      return QString();
    });
  }
  Levels& levels() { return editing->levels(); }
};

TEST_F(Layers, TakeOnlyLevelsThatAFaderHas) {
  for (const double gain : {-60.01, 6.01, std::nan("")})
    EXPECT_EQ(resultOf(levels().setBackgroundNoiseGlobalDb(me(), {gain})), EditResult::Refused);
  EXPECT_EQ(resultOf(levels().setBackgroundNoiseRangeDb(me(), {2s, 2s}, Decibels{0})), EditResult::Refused);
  EXPECT_EQ(takeCalls(), QStringList());
  EXPECT_EQ(resultOf(levels().setBackgroundNoiseGlobalDb(me(), {6})), EditResult::Applied);
  EXPECT_EQ(resultOf(levels().setBackgroundNoiseGlobalDb(me(), {-20})), EditResult::Failed);
  EXPECT_EQ(state().sound.background.backgroundNoiseGlobalDb, -18) << "what the engine holds";
  EXPECT_EQ(resultOf(levels().setBackgroundNoiseRangeDb(me(), {1s, 2500ms}, {})), EditResult::NothingToDo);
  EXPECT_EQ(takeCalls(), (QStringList{"6", "-20", "-18", "1000-2500 reset"}));
}

TEST_F(Layers, AreHeardAsTheyAreKeptOnceAChangeWasRefused) {
  QStringList& calls = project->calls;
  engine.on<setBackgroundNoiseGlobalDbLive>(
      [&](Project&, double gain) { calls << QString("live %1").arg(gain); });
  levels().setBackgroundNoiseGlobalDbLive(me(), {-30});
  {
    const BusyMark busy = session.busy().mark(BusyReason::pasting);
    EXPECT_EQ(resultOf(levels().setBackgroundNoiseGlobalDb(me(), {-30})), EditResult::Refused);
  }
  EXPECT_EQ(takeCalls(), (QStringList{"live -30", "0"}));
  EXPECT_EQ(state().sound.background.backgroundNoiseGlobalDb, 0);

  engine.on<setSpeechRangeDbLive>([&](Project&, quint64 start, quint64 end, double gain) {
    calls << QString("live %1-%2 %3").arg(start).arg(end).arg(gain);
  });
  levels().setRangeDbLive(me(), VolumeLayer::Speech, {1s, 2s}, {-30});
  {
    const BusyMark busy = session.busy().mark(BusyReason::pasting);
    EXPECT_EQ(resultOf(levels().setRangeDb(me(), VolumeLayer::Speech, {1s, 2s}, {-30})), EditResult::Refused);
  }
  EXPECT_EQ(takeCalls(), (QStringList{"live 1000-2000 -30", "0"})) << "that ends all that was only heard";

  engine.on<setSpeakerSpatialLive>(
      [&](Project&, const QString&, double angle) { calls << QString("live %1").arg(angle); });
  levels().setSpeakerSpatialLive(me(), "ann", 15);
  EXPECT_EQ(resultOf(levels().setSpeakerSpatial(me(), "ann", 20)), EditResult::Refused);
  EXPECT_EQ(takeCalls(), (QStringList{"live 15", "45"}));
  EXPECT_EQ(levels().speakerAngle("ann").value(), 45);
}

TEST_F(Layers, SpeakersSitOnNinePlaces) {
  EXPECT_EQ(resultOf(levels().setSpeakerSpatial(me(), "ann", 20)), EditResult::Refused);
  EXPECT_EQ(resultOf(levels().setSpeakerSpatial(me(), "ann", 75)), EditResult::Refused);
  EXPECT_EQ(resultOf(levels().setSpeakerSpatial(me(), "ann", 45)), EditResult::NothingToDo);
  EXPECT_EQ(resultOf(levels().setSpeakerSpatial(me(), "ann", -60)), EditResult::Applied);
  EXPECT_EQ(takeCalls(), (QStringList{"45", "-60"}));
}

}  // namespace
