#include "app/state/multitrack/multitrack_cubit.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/state/testing/fake_tracks.h"
#include "app/testing/scripted_transfers.h"
#include "app/testing/test_session.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

struct Multitrack : testing::Test {
  ScriptedCloud cloud;
  TestSession session{transfersWith(cloud)};
  FakeTracks engine;
  std::shared_ptr<WaveformCacheService> waveforms =
      std::make_shared<WaveformCacheService>([] { return std::optional(QStringLiteral("ann")); });
  std::shared_ptr<MultitrackCubit> multitrack;

  void SetUp() override {
    session.signIn("ann");
    start();
  }
  void TearDown() override {
    end();
    resultOf(waveforms->close());
  }
  void end() {
    const std::weak_ptr<MultitrackCubit> ended = multitrack;
    std::exchange(multitrack, nullptr)->close();
    EXPECT_TRUE(becomes([&] { return ended.expired(); }));
  }
  void start() {
    multitrack = MultitrackCubit::create(
        session.cubit,
        {.analytics = session.analytics,
         .saves = session.saves,
         .clock = session.clock,
         .makePreparations = [this](auto queue) {
           const auto probe = [](QString) -> Task<std::optional<AudioMetadata>> {
             co_return AudioMetadata();
           };
           return std::make_shared<PreparationService>(
               queue, waveforms,
               PreparationService::Engine{[] { return MultitrackSession::newInstance(); }, probe,
                                          [] { return std::optional(QStringLiteral("compressor")); }});
         }});
  }

  QString file(const QString& name, const QByteArray& content = "sound") {
    writeFileAtomically(session.folder.path(name), content);
    return session.folder.path(name);
  }
  std::optional<QString> import(const QStringList& paths, Cancellation cancellation = {}) {
    return resultOf(multitrack->importFiles(paths, cancellation));
  }
  bool becomes(const std::function<bool()>& state) { return waitFor(state); }
  QString idOf(int track) { return multitrack->tracks()[track].id; }
  /// Ends when all that was asked for has been done.
  void settle() { resultOf(multitrack->flushPendingChanges()); }
  QStringList storedFiles() {
    return QFileInfo(session.cubit->state().multitrackQueue->localStorage()->path("x"))
        .dir()
        .entryList(QDir::Files);
  }
};

}  // namespace

TEST_F(Multitrack, ImportedTracksAreSavedTenSecondsAfterTheLastChangeAndOpenedAgain) {
  EXPECT_EQ(import({file("Ann.wav"), file("Ben.MP3")}), std::nullopt);
  ASSERT_EQ(multitrack->tracks().size(), 2);
  EXPECT_EQ(multitrack->selected().title, "Ann");
  EXPECT_EQ(engine.takeTold(), QStringList({"attach Ann.wav", "attach Ben.MP3", "save"}));

  for (const double offset : {1, 2, 3}) {
    resultOf(multitrack->edit(idOf(1), {.offset = offset}));
    session.clock.advance(9s);
  }
  EXPECT_EQ(engine.takeTold(), QStringList({"edit 1", "edit 2", "edit 3"}));
  EXPECT_TRUE(multitrack->hasUnsavedChanges());
  session.clock.advance(1s);
  EXPECT_TRUE(becomes([&] { return !multitrack->hasUnsavedChanges(); }));
  EXPECT_EQ(engine.takeTold(), QStringList("save"));

  const MultitrackPreparation saved = multitrack->selected();
  end();
  start();
  ASSERT_TRUE(becomes([&] { return !multitrack->preparations().isEmpty(); }));
  EXPECT_EQ(multitrack->preparations(), QList{saved});
  resultOf(multitrack->select(saved));
  EXPECT_EQ(multitrack->duration(), 13);
  resultOf(multitrack->openEditor());
  EXPECT_TRUE(multitrack->isReady());
  EXPECT_EQ(engine.takeTold(), QStringList({"attach Ann.wav", "attach Ben.MP3"}));
}

TEST_F(Multitrack, ARemovedTrackTakesOnlyItsOwnFilesAlong) {
  import({file("Ann.wav"), file("Ben.wav")});
  resultOf(multitrack->removeTrack(idOf(0)));
  const MultitrackPreparation left = multitrack->selected();
  EXPECT_EQ(left.sources.size(), 1);
  EXPECT_TRUE(resultOf(session.cubit->state().multitrackQueue->available(left)));
}

TEST_F(Multitrack, OnlyAMixOfTheSameLengthTakesTheRecordingsPlace) {
  const auto queue = session.cubit->state().orvoQueue;
  writeFileAtomically(queue->getLocalAudioFile("original", "wav"), "sound");
  session.run("INSERT INTO recordings(id, owner_id) VALUES ('r', 'ann')");
  session.run(
      "INSERT INTO orvos(id, owner_id, recording_id, audio_key) VALUES ('v', 'ann', 'r', 'original')");
  for (const double seconds : {61., 60.01}) {
    const auto length = [=](QString path, QString, QString) -> Task<double> {
      co_return path.endsWith("mix.wav") ? seconds : 60;
    };
    const PodcastAudioService audio(queue, OrvoRepository(session.cubit->db()), "ann", length);
    const auto failure = [&]() -> Task<> { co_await audio.replace("r", file("mix.wav")); };
    EXPECT_EQ(bool(resultOf(failureOf(failure()))), seconds == 61);
    EXPECT_EQ(session.text("SELECT audio_key FROM orvos") == "original", seconds == 61);
  }
}

TEST_F(Multitrack, EditsAreSavedBeforeAnotherOneIsChosen) {
  import({file("Ann.wav")});
  const MultitrackPreparation first = multitrack->selected();
  import({file("Ben.wav")});
  engine.takeTold();
  resultOf(multitrack->edit(idOf(0), {.offset = 1}));
  resultOf(multitrack->select(first));
  EXPECT_EQ(engine.takeTold(), QStringList({"edit 1", "save"}));
}

TEST_F(Multitrack, AnImportThatFailsOrIsCancelledLeavesNothing) {
  import({file("Ann.wav"), file("Ben.wav")});
  const QString before = multitrack->selected().id;
  const QStringList files = storedFiles();

  EXPECT_EQ(import({file("c.wav"), file("Dora.wav", "damaged")}),
            "Could not import “Dora.wav”: It is damaged");
  EXPECT_EQ(multitrack->error(), "Could not import “Dora.wav”: It is damaged");
  CancellationSource cancelled;
  cancelled.cancel();
  EXPECT_EQ(import({file("c.wav"), file("d.wav")}, cancelled.token()), std::nullopt);

  // Quitting breaks it off, also while a file is only being copied.
  std::optional<Task<std::vector<FailedSave>>> quitting;
  const auto started = QObject::connect(multitrack.get(), &CubitBase::stateChanged, [&] {
    if (!quitting && multitrack->message() == "Importing track 1 of 2") quitting = session.saves.flushAll();
  });
  EXPECT_EQ(import({file("c.wav"), file("d.wav")}), std::nullopt);
  QObject::disconnect(started);
  ASSERT_TRUE(quitting);
  EXPECT_TRUE(resultOf(std::move(*quitting)).empty());

  // All of it is stored already, and only the engine is still read.
  CancellationSource late;
  engine.engine.on<multitrack_operation::stateJson>([&](FakeTracks::Session& open) {
    late.cancel();
    return QString::fromUtf8(FakeTracks::stateOf(open));
  });
  EXPECT_EQ(import({file("c.wav"), file("d.wav")}, late.token()), std::nullopt);

  EXPECT_TRUE(becomes([&] { return !multitrack->tracks().isEmpty(); }));
  EXPECT_EQ(multitrack->selected().id, before);
  EXPECT_EQ(storedFiles(), files);
  EXPECT_EQ(session.text(
                "SELECT count(*) FROM multitrack_preparations WHERE NOT json_extract(document, '$.deleted')"),
            "1");
}

TEST_F(Multitrack, WhatCantBeSavedIsTriedAgainAndHoldsUpQuitting) {
  import({file("Ann.wav")});
  engine.failsToSave = true;
  resultOf(multitrack->edit(idOf(0), {.offset = 1}));
  session.clock.advance(10s);
  EXPECT_TRUE(becomes([&] { return multitrack->error() == "no room"; }));
  EXPECT_EQ(resultOf(session.saves.flushAll()),
            std::vector({FailedSave{"Ann", "Multitrack changes could not be saved."}}));
  engine.failsToSave = false;
  session.clock.advance(10s);
  EXPECT_TRUE(becomes([&] { return !multitrack->hasUnsavedChanges(); }));
  EXPECT_TRUE(resultOf(session.saves.flushAll()).empty());
}

TEST_F(Multitrack, AnotherDevicesEditsAreOpenedOnceNothingHereIsUnsaved) {
  import({file("Ann.wav")});
  const auto elsewhere = [&](std::optional<QString> deletedAt, const QString& time) {
    MultitrackPreparation edited = multitrack->selected();
    edited.editedAt = time;
    edited.revisionId = "elsewhere" + time;
    edited.deletedAt = deletedAt;
    session.run("UPDATE multitrack_preparations SET document = ?", {edited.document()});
    return edited.revisionId;
  };
  resultOf(multitrack->edit(idOf(0), {.offset = 1}));
  const QString newer = elsewhere({}, "2999-01-01T00:00:00.000Z");
  EXPECT_TRUE(becomes([&] { return multitrack->preparations().value(0).revisionId == newer; }));
  EXPECT_NE(multitrack->selected().revisionId, newer);
  settle();
  EXPECT_GT(multitrack->selected().editedAt, "2026");

  const QString newest = elsewhere({}, "2999-01-02T00:00:00.000Z");
  EXPECT_TRUE(becomes([&] { return multitrack->selected().revisionId == newest && multitrack->isReady(); }));
  elsewhere("2999-01-03T00:00:00.000Z", "2999-01-03T00:00:00.000Z");
  EXPECT_TRUE(becomes([&] { return !multitrack->hasSelected(); }));
  resultOf(multitrack->removeTrack("clicked too late"));
  EXPECT_EQ(multitrack->error(), "No preparation is open");
}

TEST_F(Multitrack, TracksThatWereDeletedSinceTheyWereChosenStayClosed) {
  import({file("Ann.wav")});
  const MultitrackPreparation chosen = multitrack->selected();
  import({file("Ben.wav")});
  const auto queue = session.cubit->state().multitrackQueue;
  const auto lists = [&](const QString& id) {
    return std::ranges::find(multitrack->preparations(), id, &MultitrackPreparation::id) !=
           multitrack->preparations().end();
  };
  ASSERT_TRUE(becomes([&] { return lists(chosen.id) && lists(multitrack->selected().id); }));
  resultOf(queue->repository().setTrashed(chosen.id, true));
  ASSERT_TRUE(becomes([&] { return !lists(chosen.id); }));
  resultOf(multitrack->select(chosen));
  EXPECT_FALSE(multitrack->hasSelected());

  resultOf(queue->repository().setTrashed(chosen.id, false));
  ASSERT_TRUE(becomes([&] { return lists(chosen.id); }));
  resultOf(multitrack->select(chosen));
  EXPECT_EQ(multitrack->selected().id, chosen.id);
}

TEST_F(Multitrack, OpenTracksStayAsTheyAreUntilTheProjectOfANewerRevisionIsHere) {
  import({file("Ann.wav")});
  const MultitrackPreparation before = multitrack->selected();
  const auto queue = session.cubit->state().multitrackQueue;
  ASSERT_TRUE(becomes([&] { return cloud.files.contains(before.project.id); }));
  const QByteArray project = cloud.files[before.project.id];
  std::function<void()> arrive;
  cloud.next("newer", {.body = project, .hold = [&](auto send) { arrive = std::move(send); }});
  MultitrackPreparation newer = before;
  newer.editedAt = "2999-01-01T00:00:00.000Z";
  newer.revisionId = "elsewhere";
  newer.project = {"newer", project.size()};
  session.run("UPDATE multitrack_preparations SET document = ?", {newer.document()});
  ASSERT_TRUE(becomes([&] { return arrive != nullptr; }));
  settle();
  EXPECT_EQ(multitrack->tracks().size(), 1);
  resultOf(multitrack->select(newer));
  EXPECT_EQ(multitrack->tracks().size(), 1);
  EXPECT_TRUE(resultOf(queue->available(multitrack->selected())));

  arrive();
  EXPECT_TRUE(becomes([&] { return multitrack->selected() == newer && multitrack->tracks().size() == 1; }));
}

TEST_F(Multitrack, TracksThatAreStillElsewhereFollowWhatIsMadeOfThemThere) {
  import({file("Ann.wav")});
  MultitrackPreparation listed = multitrack->selected();
  import({file("Ben.wav")});
  const auto changeElsewhere = [&](const QString& day) {
    listed.editedAt = "2999-01-" + day + "T00:00:00.000Z";
    listed.revisionId = day;
    listed.project = {"of-" + day, 5};
    listed.sources[0].chunks[0].id = "elsewhere";
    session.run("UPDATE multitrack_preparations SET document = ? WHERE id = ?",
                {listed.document(), listed.id});
    return becomes([&] { return multitrack->preparations().contains(listed); });
  };
  ASSERT_TRUE(changeElsewhere("01"));
  session.run("DELETE FROM local_multitrack_preparations");
  resultOf(multitrack->select(listed));
  ASSERT_EQ(multitrack->selected(), listed);
  ASSERT_TRUE(changeElsewhere("02"));
  EXPECT_TRUE(becomes([&] { return multitrack->selected() == listed; }));
}

TEST_F(Multitrack, TracksOfThisComputerOpenAtTheNextStartThoughANewerProjectIsOnItsWay) {
  import({file("Ann.wav")});
  MultitrackPreparation newer = multitrack->selected();
  ASSERT_TRUE(becomes([&] { return cloud.files.contains(newer.project.id); }));
  newer.title = "Harbour";
  newer.editedAt = "2999-01-01T00:00:00.000Z";
  newer.revisionId = "elsewhere";
  newer.project = {"newer", 5};
  session.run("UPDATE multitrack_preparations SET document = ?", {newer.document()});
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  ASSERT_TRUE(becomes([&] { return !multitrack->hasSelected(); }));
  session.signIn("ann");
  ASSERT_TRUE(becomes([&] { return multitrack->preparations().value(0) == newer; }));
  resultOf(multitrack->select(newer));
  EXPECT_EQ(multitrack->tracks().size(), 1);
  EXPECT_EQ(multitrack->selected().title, "Harbour");
}

TEST_F(Multitrack, TracksThatBecameARecordingElsewhereOpenAnewThoughAChangeWaits) {
  import({file("Ann.wav")});
  const MultitrackPreparation mixed = multitrack->selected().linkedTo("r");
  resultOf(multitrack->edit(idOf(0), {.offset = 1}));
  session.run("UPDATE multitrack_preparations SET document = ?, recording_id = 'r'", {mixed.document()});
  ASSERT_TRUE(becomes([&] { return multitrack->preparations().value(0).recordingId == "r"; }));
  engine.takeTold();
  session.clock.advance(10s);
  EXPECT_TRUE(becomes([&] { return multitrack->selected().recordingId == "r" && multitrack->isReady(); }));
  EXPECT_EQ(engine.takeTold(), QStringList({"save", "lock"}));
  EXPECT_FALSE(multitrack->hasUnsavedChanges());
  EXPECT_EQ(multitrack->error(), "");
  ASSERT_EQ(OrvoToast::instance().rows().size(), 1);
  EXPECT_EQ(OrvoToast::instance().rows()[0].title, "Tracks mixed elsewhere");
  OrvoToast::reset();
}

/// They were saved here without a network, while the other device made its mix.
TEST_F(Multitrack, WhoseChangesGiveWayToAMixFromElsewhereIsTold) {
  import({file("Ann.wav")});
  const MultitrackPreparation mixed = multitrack->selected().linkedTo("r");
  ASSERT_TRUE(becomes([&] { return cloud.files.contains(mixed.project.id); })) << "the other device has it";
  resultOf(multitrack->edit(idOf(0), {.offset = 1}));
  settle();
  session.run("UPDATE multitrack_preparations SET document = ?, recording_id = 'r'", {mixed.document()});
  EXPECT_TRUE(becomes([&] { return multitrack->selected() == mixed && multitrack->isReady(); }));
  ASSERT_TRUE(becomes([&] { return !OrvoToast::instance().rows().empty(); }));
  EXPECT_EQ(OrvoToast::instance().rows()[0].title, "Tracks mixed elsewhere");
  OrvoToast::reset();
}

TEST_F(Multitrack, WhatWasChosenWhileTheAccountWentOpensOnceItIsBack) {
  import({file("Ann.wav")});
  const MultitrackPreparation saved = multitrack->selected();
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  ASSERT_TRUE(becomes([&] { return !multitrack->hasSelected(); }));
  resultOf(multitrack->select(saved));
  session.signIn("ann");
  ASSERT_TRUE(becomes([&] { return !multitrack->preparations().isEmpty(); }));
  resultOf(multitrack->select(saved));
  EXPECT_EQ(multitrack->tracks().size(), 1);
}

TEST_F(Multitrack, OnlyTheLastOfWhatWaitedBehindTheMixIsDone) {
  import({file("Ann.wav")});
  auto mix = multitrack->render();
  ASSERT_TRUE(becomes([&] { return engine.rendering.has_value(); }));
  EXPECT_TRUE(multitrack->isBusy());
  session.clock.advance(150ms);
  EXPECT_TRUE(becomes([&] { return multitrack->progress() == 0.5; }));
  engine.takeTold();
  for (const double target : {1, 2, 30}) multitrack->seek(target);
  for (const double offset : {1, 2, 3}) multitrack->preview(idOf(0), {.offset = offset});
  EXPECT_EQ(multitrack->position(), 10);
  (*std::exchange(engine.rendering, std::nullopt))();
  EXPECT_TRUE(resultOf(std::move(mix))->endsWith(".mix.wav"));
  settle();
  EXPECT_EQ(engine.takeTold(), QStringList({"seek 10", "preview 3"}));
  EXPECT_FALSE(multitrack->isBusy());

  auto cancelled = multitrack->render();
  ASSERT_TRUE(becomes([&] { return engine.rendering.has_value(); }));
  multitrack->cancelRender();
  EXPECT_EQ(resultOf(std::move(cancelled)), std::nullopt);
  EXPECT_EQ(multitrack->error(), "Cancelled");
}

TEST_F(Multitrack, AMixIsCancelledWhileItsReverbIsStillBeingReduced) {
  using namespace multitrack_operation;
  import({file("Ann.wav")});
  std::optional<Reply<bool>> reducing;
  engine.engine.on<renderDereverb>([&](FakeTracks::Session&, Reply<bool> reply) { reducing = reply; });
  engine.engine.on<cancelDereverb>([&](FakeTracks::Session&) {
    if (reducing) (*std::exchange(reducing, std::nullopt))(false);
  });
  int progress = 0;
  QObject::connect(multitrack.get(), &MultitrackCubit::progressChanged, [&] { progress++; });
  auto mix = multitrack->render();
  ASSERT_TRUE(becomes([&] { return reducing.has_value(); }));
  session.clock.advance(150ms);
  multitrack->cancelRender();
  EXPECT_EQ(resultOf(std::move(mix)), std::nullopt);
  EXPECT_EQ(multitrack->error(), "Room reverb reduction was cancelled");
  EXPECT_FALSE(multitrack->isBusy());
  EXPECT_EQ(progress, 0) << "the engine only knows how far an earlier mix came";

  auto abandoned = multitrack->render();
  ASSERT_TRUE(becomes([&] { return reducing.has_value(); }));
  end();
  EXPECT_EQ(resultOf(std::move(abandoned)), std::nullopt);
  start();
}

TEST_F(Multitrack, QuittingDoesntWaitForTracksThatAreBeingRead) {
  using namespace multitrack_operation;
  import({file("Ann.wav"), file("Ben.wav")});
  const MultitrackPreparation saved = multitrack->selected();
  end();
  start();
  resultOf(multitrack->select(saved));
  std::optional<Reply<void>> reading;
  engine.engine.on<attachFile>([&](FakeTracks::Session&, const QString&, const QString&, const QString&,
                                   const QString&, Reply<void> reply) { reading = reply; });
  engine.engine.on<cancelImport>([&](FakeTracks::Session&) {
    if (reading) std::exchange(reading, std::nullopt)->fail("Cancelled");
  });
  auto opening = multitrack->openEditor();
  ASSERT_TRUE(becomes([&] { return reading.has_value(); }));
  EXPECT_TRUE(resultOf(session.saves.flushAll()).empty());
  resultOf(std::move(opening));

  // Whoever stays reads them again.
  auto again = multitrack->openEditor();
  ASSERT_TRUE(becomes([&] { return reading.has_value(); }));
  (*std::exchange(reading, std::nullopt))();
  ASSERT_TRUE(becomes([&] { return reading.has_value(); }));
  (*std::exchange(reading, std::nullopt))();
  resultOf(std::move(again));
  EXPECT_TRUE(multitrack->isReady());
}

TEST_F(Multitrack, ATrackTakesRoomOnlyForItsPiecesAndItsWorkingCopy) {
  engine.engine.on<multitrack_operation::attachFile>([](FakeTracks::Session& session, const QString& id,
                                                        const QString&, const QString& source,
                                                        const QString& copy) {
    if (!QFile::exists(copy) || readFile(copy) == "damaged") {
      if (!QFile::exists(source)) throw EngineException("There is nothing to read");
      writeFileAtomically(copy, readFile(source));
    }
    session.tracks.push_back({id});
  });
  import({file("Ann.wav", "talk")});
  const MultitrackPreparation saved = multitrack->selected();
  const PreparationSource& track = saved.sources[0];
  QStringList expected = {track.chunks[0].id + ".bin", saved.project.id + ".bin", track.id + ".working.wav"};
  expected.sort();
  EXPECT_EQ(storedFiles(), expected);

  const QString working =
      session.cubit->state().multitrackQueue->localStorage()->path(track.id + ".working.wav");
  for (const QByteArray content : {"whole", "damaged"}) {
    end();
    start();
    writeFileAtomically(working, content);
    resultOf(multitrack->select(saved));
    resultOf(multitrack->openEditor());
    EXPECT_TRUE(multitrack->isReady()) << multitrack->error().toStdString();
    EXPECT_EQ(readFile(working), content == "damaged" ? QByteArray("talk") : content);
    EXPECT_EQ(storedFiles(), expected);
  }
}

TEST_F(Multitrack, PlaysOnWhereItWasPausedAndATrackFromItsBeginning) {
  import({file("Ann.wav"), file("Ben.wav")});
  engine.takeTold();
  resultOf(multitrack->play());
  EXPECT_TRUE(multitrack->isPlaying());
  engine.playhead = 4;
  session.clock.advance(50ms);
  EXPECT_TRUE(becomes([&] { return multitrack->position() == 4; }));
  resultOf(multitrack->pause());
  resultOf(multitrack->play());
  resultOf(multitrack->play(idOf(1)));
  EXPECT_EQ(engine.takeTold(),
            QStringList({"play the mix from 0", "play the mix from 4", "play a track from 0"}));
  engine.plays = false;
  engine.playhead = 10;
  session.clock.advance(50ms);
  EXPECT_TRUE(becomes([&] { return !multitrack->isPlaying(); }));
  EXPECT_EQ(multitrack->error(), "");

  resultOf(multitrack->play());
  engine.engine.on<multitrack_operation::seek>(
      [](FakeTracks::Session&, double) { throw EngineException("gone"); });
  multitrack->seek(2);
  settle();
  EXPECT_EQ(multitrack->error(), "gone");
  engine.playhead = 5;
  session.clock.advance(50ms);
  EXPECT_TRUE(becomes([&] { return multitrack->position() == 5; }));
}

TEST_F(Multitrack, ARecordingBelongsToWhatWasMixedNotToWhatIsOpenByThen) {
  import({file("Ann.wav")});
  const MultitrackPreparation mixed = multitrack->selected();
  import({file("Ben.wav")});
  resultOf(multitrack->linkRecording(mixed, "r"));
  EXPECT_EQ(session.text("SELECT group_concat(id) FROM multitrack_preparations WHERE recording_id = 'r'"),
            mixed.id);
  EXPECT_EQ(multitrack->selected().title, "Ben");
  EXPECT_FALSE(multitrack->selected().recordingId);
}

TEST_F(Multitrack, ADraftHasItsNameFromTheBeginningAndGivesWayWhenItFails) {
  using namespace multitrack_operation;
  import({file("Ann.wav")});
  const MultitrackPreparation before = multitrack->selected();
  std::optional<Reply<void>> reading;
  engine.engine.on<attachFile>([&](FakeTracks::Session&, const QString&, const QString&, const QString&,
                                   const QString&, Reply<void> reply) { reading = reply; });
  auto opening = multitrack->openPodcastDraft(file("talk.wav"), "r", "Talk");
  ASSERT_TRUE(becomes([&] { return reading.has_value(); }));
  EXPECT_EQ(multitrack->selected().title, "Talk");
  reading->fail("unreadable");
  EXPECT_FALSE(resultOf(std::move(opening)));
  EXPECT_EQ(multitrack->selected(), before);
}

TEST_F(Multitrack, ADraftKeepsItsTimingAndIsDroppedUnlessItIsPublished) {
  EXPECT_TRUE(resultOf(multitrack->openPodcastDraft(file("talk.wav"), "r", "Talk")));
  EXPECT_EQ(engine.takeTold(), QStringList({"attach Talk", "lock"}));
  resultOf(multitrack->openEditor());
  resultOf(multitrack->edit(idOf(0), {.offset = 5}));
  EXPECT_EQ(engine.takeTold(), QStringList("edit 0"));
  session.clock.advance(1min);
  EXPECT_TRUE(multitrack->hasUnsavedChanges());
  EXPECT_EQ(resultOf(session.saves.flushAll()).size(), 1);

  multitrack->closeEditor();
  EXPECT_TRUE(becomes([&] { return !multitrack->hasSelected(); }));
  EXPECT_EQ(storedFiles(), QStringList());
  EXPECT_EQ(session.text("SELECT count(*) FROM multitrack_preparations"), "0");
}
