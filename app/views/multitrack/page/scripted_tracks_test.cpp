/*
 * Tests the multitrack page against an engine whose handlers answer from the fixture's fields, so
 * a test changes what the page shows by writing to them. Replies to long work are kept in
 * optionals and given when the test decides, which holds the states in between long enough to look
 * at. SetUp installs the handlers, then open imports files and shows the page; tests that need
 * another start call openPage themselves. Some tests put their own handler in place of a common
 * one. The last one shows only the bar that fetches files, in a small scene of its own.
 */
#include <QAccessible>
#include <QSignalSpy>

#include "app/state/testing/fake_tracks.h"
#include "app/testing/account_in_use.h"
#include "testing/shoot_both.h"
#include "testing/wait_for.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace multitrack_operation;

namespace {

/// The page of tracks whose engine does as the test says.
struct ScriptedTracks : testing::Test {
  // Declared before the account that talks to this engine, so it exists first and is destroyed
  // last.
  FakeTracks tracks;
  AccountInUse home;
  // By track id. A track that was never set reads as 0.
  std::map<QString, int> levels;
  Json pending = Json::array(), failed = Json::object();
  // The engine's answer to a running reduction, kept until the test or a cancel gives it.
  std::optional<Reply<bool>> reducing;
  std::optional<DereverbProgress> progress;
  WireList<QString> drawn;  ///< The tracks whose waveforms the engine keeps.
  std::unique_ptr<ViewDriver> page;

  MultitrackCubit& multitrack() { return *home.account->multitrack(); }
  QString idOf(int track) { return multitrack().tracks()[track].id; }
  // Waits until the item is there, visible and has this text, as the page follows the engine with
  // a delay.
  bool says(const QString& item, const char* property, const QString& text) {
    return page->waitFor([&] {
      const QQuickItem* found = page->find(item);
      return found && found->isVisible() && found->property(property) == text;
    });
  }

  void SetUp() override {
    if (!FakeEngine::isInUse()) GTEST_SKIP() << "needs a process of its own";
    // The fake's own state is the base; only what concerns the reverb is laid over it from the
    // fields.
    tracks.engine.on<stateJson>([this](FakeTracks::Session& open) {
      Json state = parseJson(FakeTracks::stateOf(open));
      for (Json& track : state["tracks"]) track["dereverb"] = levels[QString::fromStdString(track["id"])];
      state["dereverbPending"] = pending;
      state["dereverbFailed"] = failed;
      return QString::fromUtf8(toJsonText(state));
    });
    tracks.engine.on<setTrackDereverb>(
        [this](FakeTracks::Session& open, const std::optional<QString>& id, quint8 level) {
          // Rebuilt from all levels with each call: without an id every track gets the level, and
          // whatever is above 0 then waits to be reduced. Medium on the first of two tracks leaves
          // just its id here, and level 0 takes it out again.
          pending = Json::array();
          for (const FakeTracks::Track& track : open.tracks) {
            if (!id || track.id == *id) levels[track.id] = level;
            if (levels[track.id] > 0) pending.push_back(track.id.toStdString());
          }
        });
    tracks.engine.on<renderDereverb>([this](FakeTracks::Session&, Reply<bool> reply) { reducing = reply; });
    tracks.engine.on<dereverbProgress>([this](FakeTracks::Session&) { return progress; });
    tracks.engine.on<cancelDereverb>([this](FakeTracks::Session&) {
      // The field is emptied before the answer is given, so a new reduction that the answer sets
      // off can store its own reply.
      if (reducing) (*std::exchange(reducing, std::nullopt))(false);
    });
    // The files hold the word "sound" and no audio, so there is nothing to tell about them.
    tracks.engine.on<editor_operation::probeAudioMetadata>(
        [](const QString&) { return std::optional<AudioMetadata>(); });
    tracks.engine.on<setWaveformTracks>(
        [this](FakeTracks::Session&, const WireList<QString>& ids) { drawn = ids; });
    // As many equal buckets as were asked for, which gives an even waveform in the pictures.
    tracks.engine.on<waveform>([](FakeTracks::Session&, const QString&, double, double, quint32 count) {
      return WireList<ApiWaveformBucket>(
          QList<ApiWaveformBucket>(count, {.minAmplitude = -0.4, .maxAmplitude = 0.4}));
    });
  }
  void TearDown() override {
    // The page closes its editor while the account is still there. What is unsaved is then flushed
    // while the fields the handlers write to still exist.
    page.reset();
    resultOf(multitrack().flushPendingChanges());
  }
  void open(int count) {
    QStringList files;
    for (int i = 0; i < count; i++) {
      files << home.session.folder.path(QStringLiteral("Guest %1.wav").arg(i + 1));
      writeFileAtomically(files.last(), "sound");
    }
    // Nothing returned means that the import had no error.
    ASSERT_EQ(resultOf(multitrack().importFiles(files, {})), std::nullopt);
    openPage();
    ASSERT_TRUE(page->waitFor([&] { return multitrack().isReady(); }));
  }
  void openPage() {
    page = std::make_unique<ViewDriver>("MultitrackViews", "MultitrackEditorPage",
                                        QVariantMap{{"account", QVariant::fromValue(home.account.get())}},
                                        QSize(1300, 900));
  }
};

}  // namespace

TEST_F(ScriptedTracks, TellWhatBecomesOfTheReverb) {
  open(2);
  page->click("segmentMedium");
  // The level is set, but the engine names no progress yet.
  EXPECT_TRUE(says("dereverb-progress", "label", "Waiting to reduce room reverb"));
  // From here the engine says which track it is at, and the label changes without a click.
  progress = {idOf(0), 0.4};
  EXPECT_TRUE(says("dereverb-progress", "label", "Reducing room reverb"));
  shootBoth(*page, "multitrack-reverb");
  const QQuickItem* name = page->item("track-title-" + idOf(0));
  EXPECT_GE(name->width(), name->implicitWidth()) << "it is read whole beside what is said of the reverb";
  EXPECT_TRUE(says("dereverb-all", "tooltip", "Sets Medium on every track."));

  // All three are in place before the reply is given, since the page reads the state again once
  // the reduction has ended.
  pending = Json::array();
  failed = {{idOf(0).toStdString(), "The disk is full"}};
  progress.reset();
  (*std::exchange(reducing, std::nullopt))(true);
  EXPECT_TRUE(says("dereverb-failure", "text", "Couldn’t reduce room reverb: The disk is full"));
  EXPECT_TRUE(page->waitFor([&] { return !page->find("dereverb-progress"); }));

  failed = Json::object();
  page->click("dereverb-all");
  // The reduction must have reached the engine, or the cancel would find no reply to give.
  ASSERT_TRUE(page->waitFor([&] { return reducing.has_value(); }));
  page->click("dereverb-cancel");
  EXPECT_TRUE(page->waitFor([&] { return !page->find("dereverb-progress"); }));
  // The fake's cancel only answers and leaves the levels alone, so the zeros come from the cubit.
  // The first track had Medium from the round before and loses it as well.
  EXPECT_EQ(multitrack().tracks()[0].dereverb, 0);
  EXPECT_EQ(multitrack().tracks()[1].dereverb, 0);
}

TEST_F(ScriptedTracks, AreCountedWhileTheyAreReadAndThePageMayBeLeft) {
  const auto import = [&](const QStringList& names) {
    QStringList files;
    for (const QString& name : names) {
      files << home.session.folder.path(name);
      writeFileAtomically(files.last(), "sound");
    }
    EXPECT_EQ(resultOf(multitrack().importFiles(files, {})), std::nullopt);
    return multitrack().selected();
  };
  // The second import selects its own preparation, so the first has to be selected again and its
  // two files are read when the page opens.
  const MultitrackPreparation first = import({"Ann.wav", "Ben.wav"});
  import({"Cleo.wav"});
  resultOf(multitrack().select(first));
  std::optional<Reply<void>> reading;
  // Put in place after the imports, so that what it holds up is the reading for the page.
  tracks.engine.on<attachFile>([&](FakeTracks::Session&, const QString&, const QString&, const QString&,
                                   const QString&, Reply<void> reply) { reading = reply; });
  tracks.engine.on<cancelImport>([&](FakeTracks::Session&) {
    // A cancelled read ends as a failure, as any broken one does; the last line of the test checks
    // that the user isn't told of it as an error.
    if (reading) std::exchange(reading, std::nullopt)->fail("Cancelled");
  });
  openPage();
  EXPECT_TRUE(says("preparationMessage", "text", "Reading track 1 of 2"));
  ASSERT_TRUE(page->waitFor([&] { return reading.has_value(); }));
  (*std::exchange(reading, std::nullopt))();
  EXPECT_TRUE(says("preparationMessage", "text", "Reading track 2 of 2"));
  shootBoth(*page, "multitrack-reading");
  QSignalSpy closed(page->root(), SIGNAL(closed(QVariant)));
  // Pressed while the second track is still being read: the page has to close without waiting for
  // it.
  page->click("back");
  EXPECT_TRUE(page->waitFor([&] { return closed.size() == 1; }));
  page.reset();
  // Nobody answers the second read here, so the cubit only comes to rest if closing cancels it.
  EXPECT_TRUE(waitFor([&] { return !multitrack().isBusy(); }));
  EXPECT_EQ(multitrack().error(), "");
}

TEST_F(ScriptedTracks, BecomeARecordingUnderANoticeThatCountsAndEndsIt) {
  open(2);
  // The reduction is never answered, so the render can't finish and the notice stays for the test
  // to look at.
  progress = {idOf(0), 0.5};
  page->click("segmentLight");
  // The reverb has to be waiting in the engine before the mix is asked for, else the render would
  // have nothing to wait for.
  ASSERT_TRUE(page->waitFor([&] { return !pending.empty(); }));
  page->key(Qt::Key_Return, Qt::ControlModifier);
  // Looks through the toasts anew at each call, and gives nothing once the notice is gone.
  const auto notice = [&]() -> std::optional<ToastNotice> {
    for (const ToastNotice& each : OrvoToast::instance().rows())
      if (each.message == "Creating recording…") return each;
    return {};
  };
  ASSERT_TRUE(page->waitFor([&] { return notice() && notice()->progress > 0.4; }));
  EXPECT_TRUE(notice()->closable);
  // Closing the notice cancels the render. No recording comes of it, and the page is free again.
  OrvoToast::instance().pressClose(notice()->item);
  EXPECT_TRUE(page->waitFor([&] { return !notice() && !page->root()->property("publishing").toBool(); }));
}

TEST_F(ScriptedTracks, AskWhatBecomesOfAChangeThatWasMadeAMomentAgo) {
  const QString talk = home.session.folder.path(QStringLiteral("talk.wav"));
  writeFileAtomically(talk, "sound");
  // The draft belongs to the recording "r", so leaving with an edit has something to ask about.
  ASSERT_TRUE(resultOf(multitrack().openPodcastDraft(talk, "r", "Talk")));
  // Holds the edit in the engine while the page is already asked to go.
  std::optional<Reply<void>> muting;
  tracks.engine.on<editTrack>([&](FakeTracks::Session&, const QString&, double, bool, const QString&,
                                  std::optional<float>, Reply<void> reply) { muting = reply; });
  openPage();
  QSignalSpy closed(page->root(), SIGNAL(closed(QVariant)));
  page->click("track-mute-" + idOf(0));
  page->click("back");
  // A second press while the first is still waiting: in the end closed may come only once.
  page->click("back");
  ASSERT_TRUE(page->waitFor([&] { return muting.has_value(); }));
  (*muting)();
  // Waits for either outcome, so a page that closes without asking fails at the next line and not
  // by running out of time.
  ASSERT_TRUE(page->waitFor([&] { return page->find("answerDiscard") || closed.size() > 0; }));
  EXPECT_EQ(closed.size(), 0);
  page->click("answerDiscard");
  EXPECT_TRUE(page->waitFor([&] { return closed.size() == 1; }));
}

TEST_F(ScriptedTracks, AreLeftWhenAnotherDeviceDeletesThem) {
  open(2);
  QSignalSpy closed(page->root(), SIGNAL(closed(QVariant)));
  MultitrackPreparation deleted = multitrack().selected();
  // Later than any edit the test makes, so the deleted version is the newer one.
  deleted.editedAt = "2999-01-01T00:00:00.000Z";
  deleted.revisionId = "elsewhere";
  deleted.deletedAt = deleted.editedAt;
  // Written past the cubit, straight into the database, as a change that arrives from elsewhere.
  // There is only one preparation, so no condition is needed.
  home.session.run("UPDATE multitrack_preparations SET document = ?", {deleted.document()});
  EXPECT_TRUE(page->waitFor([&] { return closed.size() == 1; }));
  // Exactly one toast: the user is told once, however the news comes in.
  ASSERT_EQ(OrvoToast::instance().rows().size(), 1u);
  EXPECT_EQ(OrvoToast::instance().rows()[0].title, "Tracks deleted elsewhere");
}

TEST_F(ScriptedTracks, LeaveTheKeysToAMenuThatIsOpen) {
  open(2);
  page->click("dereverb-track");
  // Both keys have to reach the open menu: Down moves to the second track and Space chooses it. If
  // the page took either, the value would stay at the first.
  page->key(Qt::Key_Down);
  page->key(Qt::Key_Space);
  EXPECT_EQ(page->item("dereverb-track")->property("value"), idOf(1));
}

TEST_F(ScriptedTracks, AreNamedByEachOfTheirControls) {
  // Switched on before the page is made, so that its items have accessible interfaces to ask.
  QAccessible::setActive(true);
  open(2);
  for (const char* control : {"track-solo-", "track-mute-", "track-gain-", "track-menu-"}) {
    QAccessibleInterface* const said = QAccessible::queryAccessibleInterface(page->item(control + idOf(1)));
    ASSERT_TRUE(said) << control;
    EXPECT_TRUE(said->text(QAccessible::Name).contains(multitrack().tracks()[1].name)) << control;
  }
  QAccessible::setActive(false);
}

/// Else the reverb is reduced on another track than the one at hand.
TEST_F(ScriptedTracks, AreChosenByAPressOnAnyOfTheirControls) {
  open(2);
  int track = 0;
  for (const char* control : {"track-mute-", "track-gain-", "track-title-", "track-menu-"}) {
    // Goes 1, 0, 1, 0, so every press has to change the choice. With the same track each time, a
    // control that chooses nothing would pass on the strength of the one before it.
    track = 1 - track;
    page->click(control + idOf(track));
    EXPECT_EQ(page->item("dereverb-track")->property("value"), idOf(track)) << control;
  }
}

TEST_F(ScriptedTracks, MoveUnderAPointerThatTellsTheirTime) {
  open(2);
  const QPoint place = page->middle("lanes");
  const auto time = [&] { return page->item("hoverTime")->property("seconds").toDouble(); };
  page->hover(place);
  // Zooms in first, as a view that shows everything has nowhere to scroll.
  for (int i = 0; i < 10; ++i) page->wheel(place, {0, 120}, Qt::ControlModifier);
  const double before = time();
  // Scrolls sideways while the pointer rests, so the time under it has to grow without a hover.
  page->wheel(place, {-120, 0});
  const double shown = time();
  EXPECT_GT(shown, before);
  // Going away and back makes the page work the time out from the pointer, which must agree with
  // what it showed after the scroll.
  page->hover(place + QPoint(20, 0));
  page->hover(place);
  EXPECT_EQ(time(), shown);
}

TEST_F(ScriptedTracks, KeepTheNameThatCouldBeStored) {
  open(1);
  // From now on each renaming fails in the engine.
  tracks.engine.on<renameTrack>(
      [](FakeTracks::Session&, const QString&, const QString&) { throw EngineException("no room"); });
  const QString name = "track-title-" + idOf(0);
  page->doubleClick(name);
  page->type("Ann");
  page->key(Qt::Key_Return);
  EXPECT_TRUE(says("preparationError", "text", "no room"));
  page->doubleClick(name);
  // Opened again, the field starts from the stored name and not from the "Ann" that was refused.
  EXPECT_EQ(page->item(name)->findChild<QQuickItem*>("field")->property("text"), "track");
}

TEST_F(ScriptedTracks, KeepTheirWaveformsWhileTheirLanesAreInView) {
  open(128);
  const QString first = idOf(0), last = idOf(127);
  EXPECT_TRUE(page->waitFor([&] { return drawn.contains(first); }));
  // Of 128 tracks only those with lanes in view are asked for. The bound leaves room for a few
  // beside them.
  EXPECT_LT(drawn.size(), 10);
  QMetaObject::invokeMethod(page->item("lanes"), "positionViewAtEnd");
  EXPECT_TRUE(page->waitFor([&] { return drawn.contains(last); }));
  // Still few after the jump to the end: the lanes that went out of view were given up, not added
  // to.
  EXPECT_LT(drawn.size(), 10);
  EXPECT_TRUE(page->waitUntilInSight("ruler"));
  shootBoth(*page, "multitrack-128");
}

TEST_F(ScriptedTracks, AreFetchedFromTheCloudUntilThatIsCancelled) {
  // Known by its id and project only; none of its files are on this device.
  const MultitrackPreparation elsewhere{.id = "p", .project = {"project", 5}};
  page = std::make_unique<ViewDriver>(R"(
    import QtQuick
    import Orvo.AppModels
    import Orvo.AppState
    import Orvo.Kit
    import Orvo.MultitrackViews
    Rectangle {
      id: root
      required property AccountHolders account
      required property multitrackPreparation preparation
      color: Theme.bg0
      MultitrackRestoreBar {
        width: root.width
        files: PreparationDownload {
          session: root.account.session
          multitrack: root.account.multitrack
          preparation: root.preparation
        }
        Item { objectName: "tracks" }
      }
    })",
                                      QVariantMap{{"account", QVariant::fromValue(home.account.get())},
                                                  {"preparation", QVariant::fromValue(elsewhere)}},
                                      QSize(700, 160));
  EXPECT_TRUE(says("multitrackDownload", "title", "Multitrack files are in the cloud"));
  // Kept to compare with once the failure should be gone.
  const QString offer = page->item("multitrackDownload")->property("message").toString();
  // Makes the next download fail at its first write. SQLite allows INSTEAD OF only on views, so it
  // is a view that takes the downloads.
  home.session.run(
      "CREATE TRIGGER no_room INSTEAD OF INSERT ON multitrack_downloads BEGIN SELECT RAISE(ABORT, 'full'); "
      "END");
  page->click("download");
  EXPECT_TRUE(says("multitrackDownload", "message", "Unable to start the download. Please try again."));
  const MultitrackPreparation another{.id = "q", .project = {"project", 5}};
  // The bar stays and only its preparation changes, so a message that stuck to the bar would still
  // be there.
  page->root()->setProperty("preparation", QVariant::fromValue(another));
  EXPECT_TRUE(says("multitrackDownload", "message", offer)) << "the failure was that of the other one";
  // Without the trigger the same button now starts the download.
  home.session.run("DROP TRIGGER no_room");

  page->click("download");
  EXPECT_TRUE(says("multitrackDownload", "title", "Downloading audio…"));
  shootBoth(*page, "multitrack-downloading");
  page->click("cancelDownload");
  EXPECT_TRUE(says("multitrackDownload", "title", "Multitrack files are in the cloud"));
  // What the bar holds stays away as long as the files are missing, also after a cancelled
  // download.
  EXPECT_FALSE(page->find("tracks"));
}
