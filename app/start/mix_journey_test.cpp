/*
 * Plays one long session in the tools of an open editor and checks the engine, the editing state
 * and, at the end, an exported sound file. A struct borrows the Journey fixture and adds helpers
 * that wait for a control, bring it into sight and click on it; run() strings them into a single
 * story. Its steps build on each other: the first speaker's id, their gain and a commit id are
 * taken early and compared again after undo, a restart and a change of composition. Moving a step
 * therefore changes what the later ones find.
 */
#include "app/services/engine/orvo_editor_service.h"
#include "app/start/testing/window_journey.h"
#include "app/state/editing/history/compositions.h"
#include "app/testing/notices.h"
#include "app/testing/recorded_talk.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"

namespace in_the_window {

/// The way through the tools of the open editor.
struct MixAndPolish {
  Journey& program;
  // A reference to the pointer itself, not to the driver, so the helpers still reach the right
  // window after run() has closed one and opened another.
  std::unique_ptr<ViewDriver>& view = program.view;

  // Null while no editor is in the window, which is why edits() tests it before it asks for
  // anything else.
  EditorViewArea* editor() { return view->root()->findChild<EditorViewArea*>(); }
  SoundTools& tools() { return program.soundTools(); }
  TranscriptEditCubit& editing() { return program.editing(); }
  const SoundState& sound() { return editing().state().sound; }
  // Asked for anew at each use, because the session and the scope change when the program restarts
  // or another composition is opened.
  OrvoEditorHandle engine() { return editing().session().engine(editing().scope()); }

  bool becomes(const std::function<bool()>& condition) { return view->waitFor(condition, 120'000); }
  // Used for the first opening and again after the restart. A visible editor is not enough: the
  // session must be open, the audio analysed and the effects available, or the first tool would be
  // clicked too early.
  bool edits() {
    if (!becomes([&] { return isFree("edit"); })) return false;
    view->click("edit");
    return becomes([&] {
      return editor() && view->find("editor_rail_tile_mixer") && editing().session().isOpen() && isIdle() &&
             !editing().state().project.isAnalyzingAudio && !sound().effects.effectsUnavailableReason;
    });
  }
  // Waits until the viewer has gone, so that what follows, such as flushing the saves, doesn't run
  // beside an editor that is still closing.
  void leave() {
    editor()->leave();
    EXPECT_TRUE(becomes([&] { return !view->find("viewer"); }));
  }
  /// It has come to rest inside the window, and no notice lies over it.
  bool isFree(const QString& name) {
    // The whole rectangle has to lie in the window, in scene coordinates. A control that is half
    // scrolled out is not free, even if its middle could be clicked.
    const QQuickItem* item = view->find(name);
    return item && item->isVisible() && program.isFree(item) &&
           QRectF(QPointF(), view->window().size()).contains(item->mapRectToScene(item->boundingRect()));
  }
  // A failed ASSERT returns from this helper only; run() goes on with its next line.
  void tap(const QString& name) {
    ASSERT_TRUE(becomes([&] { return isFree(name); })) << name.toStdString();
    view->click(name);
  }
  void openTool(const QString& id, const QString& item) {
    // A click on the chosen tile closes its panel.
    if (editor()->property("rail").value<QQuickItem*>()->property("visibleTabId") != id)
      tap("editor_rail_tile_" + id);
    // The item belongs to the panel, so its being free shows that the panel has opened and come to
    // rest.
    ASSERT_TRUE(becomes([&] { return isFree(item); })) << item.toStdString();
  }
  /// Brings a control of a long panel into sight and clicks on it, `part` of its width from the left.
  void use(const QString& name, double part = 0.5) {
    // Nothing is measured while the editor is busy or a notice is still to be read, since either
    // could shift or cover the control.
    ASSERT_TRUE(becomes([&] { return view->find(name) && isIdle() && ReadingTime::isAllRead(); }));
    QQuickItem* item = view->item(name);
    // Climbs from the control to the nearest flickable around it. One that lies in no flickable is
    // clicked where it is.
    for (QQuickItem* at = item->parentItem(); at; at = at->parentItem()) {
      if (!at->inherits("QQuickFlickable")) continue;
      const QRectF place = item->mapRectToItem(at, item->boundingRect());
      // Scrolls only if the control is closer than 20 to the upper edge or 40 to the lower one;
      // otherwise the panel stays as it is.
      if (place.top() < 20 || place.bottom() > at->height() - 40) {
        const double most = at->property("contentHeight").toDouble() - at->height();
        // Puts the control's middle at half the height. With a height of 600, contentY 100 and the
        // middle at 900, that is 100 + 900 - 300 = 700; if the content is 1000 high, it is held at
        // 400. The inner max keeps the upper bound from falling below 0 for short content, which
        // std::clamp doesn't allow.
        at->setProperty("contentY", std::clamp(at->property("contentY").toDouble() + place.center().y() -
                                                   at->height() / 2,
                                               0.0, std::max(0.0, most)));
      }
      break;
    }
    ASSERT_TRUE(becomes([&] { return isFree(name) && ReadingTime::isAllRead(); })) << name.toStdString();
    // The point is 6 above the lower edge and `part` across, so on a fader or slider `part`
    // chooses the value.
    view->click(item->mapToScene({item->width() * part, item->height() - 6}).toPoint());
  }
  bool isIdle() { return !editing().state().busy.isBusy; }
  void run();
};

// The steps live in a struct beside the fixture, so its isFree() by name can call the fixture's
// own isFree() for an item.
TEST_F(Journey, MixAndPolish) { MixAndPolish{*this}.run(); }

void MixAndPolish::run() {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  recordTalk(program.folder.path("talk.wav"));
  program.openWindow();
  ASSERT_TRUE(program.createAccount());
  program.drop(program.folder.path("talk.wav"), QPoint(900, 400));
  ASSERT_TRUE(edits());

  // The levels of the speakers
  openTool("mixer", "autoLevel");
  // The rows are read next, and at(0) needs at least one.
  ASSERT_TRUE(becomes([&] { return !tools().mixer()->isLoading(); }));
  const QString first = tools().mixer()->speakers()->rows().at(0).id;
  tap("autoLevel");
  ASSERT_TRUE(becomes([&] { return sound().treatments.autoLevelEnabled && isIdle(); }));
  use("fader" + first, 0.4);
  // A click at 0.4 of the fader's width has to arrive in the engine as less than -5. The exact
  // value is read afterwards and serves as the reference for all later comparisons.
  ASSERT_TRUE(becomes([&] { return resultOf(engine().getSpeakerGain(first)) < -5; }));
  const double gain = resultOf(engine().getSpeakerGain(first));
  // Moving a fader by hand switches the automatic levels off. Both belong to one step, as the
  // third undo below shows.
  EXPECT_TRUE(becomes([&] { return !sound().treatments.autoLevelEnabled; }));
  program.shootBoth("mixer");

  openTool("velmor", "autoEnhance");
  tap("autoEnhance");
  ASSERT_TRUE(becomes([&] { return tools().velmor()->isAutomatic(); }));
  program.shootBoth("velmor");

  // A speaker is moved, and the tab is left at once.
  openTool("spatial", "resetPanel");
  ASSERT_TRUE(program.shows("avatar" + first));
  const QQuickItem* radar = view->item("radar");
  view->drag(view->middle("avatar" + first), radar->mapToScene({235, 65}).toPoint());
  view->click("editor_rail_tile_effects");
  // The cast cuts the fraction off, so anything from 45 up to just below 46 counts as 45.
  const auto angle = [&] { return int(resultOf(engine().getSpeakerSpatial(first)).angle); };
  ASSERT_TRUE(becomes([&] { return angle() == 45 && sound().effects.spatialEnabled; })) << angle();

  // Each is one step back, and one onward.
  const auto isBack = [&](Qt::KeyboardModifiers keys, bool isPlaced, bool isAutomatic, bool isLevelled) {
    // One key press, then all the values are awaited together. The gain must equal the one set by
    // hand exactly when the automatic levels are off.
    view->key(Qt::Key_Z, keys);
    return becomes([&] {
      return isIdle() && (angle() == 45) == isPlaced && sound().effects.spatialEnabled == isPlaced &&
             tools().velmor()->isAutomatic() == isAutomatic &&
             sound().treatments.autoLevelEnabled == isLevelled &&
             (resultOf(engine().getSpeakerGain(first)) == gain) != isLevelled;
    });
  };
  // Undone in reverse: first the placing, then the enhancement, then the fader, which also brings
  // the automatic levels back.
  EXPECT_TRUE(isBack(Qt::ControlModifier, false, true, false));
  EXPECT_TRUE(isBack(Qt::ControlModifier, false, false, false));
  EXPECT_TRUE(isBack(Qt::ControlModifier, false, false, true));
  // Redo 1 returns the fader, 2 the enhancement, 3 the placing; hence `redone > 1` and `redone >
  // 2`.
  for (const int redone : {1, 2, 3})
    EXPECT_TRUE(isBack(Qt::ControlModifier | Qt::ShiftModifier, redone > 2, redone > 1, false));

  // The repair tools
  ASSERT_TRUE(program.shows("breaths.general_reduction"));
  use("effects.word_volume_correction_toggle", 0.75);
  ASSERT_TRUE(becomes([&] { return sound().treatments.wordVolumeCorrectionEnabled && isIdle(); }));
  const double length = editing().state().transcript.duration().count();
  use("effects.pause_rule_apply");
  // The pause rule leaves its cuts pending. They are applied by a click of their own, and the
  // length is compared only after that.
  ASSERT_TRUE(becomes([&] { return editing().state().history.hasPendingEdits && isIdle(); }));
  program.shootBoth("repair");
  tap("pending-edits-apply-all");
  ASSERT_TRUE(becomes([&] { return !editing().state().history.hasPendingEdits && isIdle(); }));
  EXPECT_LT(editing().state().transcript.duration().count(), length - 1) << "the long pause is short";

  // One edits on while the noise is separated. That is a step, too.
  const TranscriptSnapshot whole = editing().state().transcript;
  // Compares with the snapshot by content, so an undo that restores the same words counts as
  // whole.
  const auto isNow = [&](bool isWhole, bool isSeparated) {
    return becomes([&] {
      return isIdle() && editing().state().transcript.changeSince(whole).isEmpty() == isWhole &&
             tools().repair()->isNoiseSeparated() == isSeparated;
    });
  };
  use("effects.reduce_background_noise_button");
  // A quick separation may be over before its notice is seen, so either sign will do.
  ASSERT_TRUE(becomes([&] {
    return notices().contains("Separating background noise") || tools().repair()->isNoiseSeparated();
  }));
  // Silences are entries in the transcript as well; the first spoken word is looked for.
  int word = 0;
  while (program.surface()->transcript().word(word).isSilence) ++word;
  view->doubleClick(program.at(word));
  view->key(Qt::Key_Delete);
  // The separation was begun first and so lies below the deletion in the history: the first undo
  // brings the word back, the second takes the separation away.
  EXPECT_TRUE(isNow(false, true));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(isNow(true, true));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(isNow(true, false));

  const QString music = program.folder.path("music.wav");
  ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "sine=220:duration=6", music}),
            0);
  {
    // The answer is held for this block only, which ends once the music is in.
    const auto person = FilePicker::answerWith([&](const FileQuestion&) { return QStringList(music); });
    use("effects.import_background_music_button");
    ASSERT_TRUE(becomes([&] { return tools().repair()->hasMusic() && isIdle(); }));
  }
  use("effects.background_music_slider", 0.3);
  ASSERT_TRUE(becomes([&] { return sound().background.backgroundMusicGlobalDb < -10; }));

  // Who deletes the music by mistake gets it back at its level, and loses no other edit.
  const double level = sound().background.backgroundMusicGlobalDb;
  // Looked up afresh at each call, as the box disappears and returns. Empty while the lanes show
  // no music.
  const auto clip = [&]() -> std::optional<QPoint> {
    const VideoTimelineArea* lanes = editor()->lanes();
    for (const auto& box : lanes->boxes())
      if (box.name.startsWith("Background music")) return lanes->mapToScene(box.place.center()).toPoint();
    return std::nullopt;
  };
  ASSERT_TRUE(becomes([&] { return clip() && isIdle(); }));
  const TranscriptSnapshot edited = editing().state().transcript;
  view->click(*clip());
  tap("Delete");
  ASSERT_TRUE(becomes([&] { return !clip(); }));
  // The undo has to return the clip with its level and leave the transcript as it was before the
  // deletion.
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(becomes([&] { return clip().has_value(); }));
  EXPECT_EQ(sound().background.backgroundMusicGlobalDb, level);
  EXPECT_TRUE(editing().state().transcript.changeSince(edited).isEmpty());

  use("segmentStrong");  // That looks for them first.
  ASSERT_TRUE(becomes([&] { return tools().breaths()->strength() == BreathStrengths::Strong && isIdle(); }));
  ASSERT_GE(tools().breaths()->count(), 1);
  use("breaths.current");
  ASSERT_TRUE(program.shows("breaths.popover.keep"));

  // Who removes a breath finds it among the changes, and brings it back from there.
  tap("breaths.popover.remove");
  ASSERT_TRUE(becomes([&] { return sound().breaths.removedBreaths.size() == 1 && isIdle(); }));
  tap("viewChanges");
  // The mark's name ends in the event's id, so it has to be read while the breath is still in the
  // removed list.
  const QString removed = "annotation" + BreathTool::removedKey + sound().breaths.removedBreaths[0].eventId;
  ASSERT_TRUE(becomes([&] { return isFree(removed); }));
  view->doubleClick(removed);
  ASSERT_TRUE(program.shows("breaths.popover.restore"));
  program.shootBoth("breath-removed");
  tap("breaths.popover.restore");
  ASSERT_TRUE(becomes([&] { return sound().breaths.removedBreaths.isEmpty() && isIdle(); }));
  tap("hideChanges");
  use("breaths.current");
  ASSERT_TRUE(program.shows("breaths.popover.keep"));

  tap("breaths.popover.volume");
  ASSERT_TRUE(program.shows("breaths.counter.volume"));
  program.shootBoth("breath");
  tap("breaths.popover.keep");
  ASSERT_TRUE(becomes([&] { return sound().breaths.breaths.front().treatment == "keep" && isIdle(); }));
  program.shootBoth("breath-kept");

  // All of it is there after a restart, and only in this composition.
  struct Controls {
    double gain = 0, music = 0;
    bool isEnhanced = false, isPlaced = false;
    int angle = 0;
    BreathStrengths::Value breaths = BreathStrengths::Off;
    // Compares every field exactly, the doubles too: a value has to come back unrounded.
    bool operator==(const Controls&) const = default;
  };
  // Gathers from the engine, the tools and the editing state at once, so equality also shows that
  // these agree after a restart.
  const auto controls = [&] {
    return Controls{.gain = resultOf(engine().getSpeakerGain(first)),
                    .music = tools().repair()->musicDb(),
                    .isEnhanced = tools().velmor()->isAutomatic(),
                    .isPlaced = sound().effects.spatialEnabled,
                    .angle = angle(),
                    .breaths = tools().breaths()->strength()};
  };
  const Controls chosen = controls();
  EXPECT_EQ(chosen.gain, gain);
  EXPECT_TRUE(chosen.isEnhanced && chosen.isPlaced);
  // The commit to which the copy, the restoring and the export below refer.
  const quint64 polished = editing().state().history.currentCommitId.value();
  // The editor is left and the saves are flushed before the window closes; only then is the
  // backend dropped and the program started anew.
  leave();
  resultOf(QuitSaveFlusher::instance().flushAll());
  program.closeWindow();
  program.backend.reset();
  program.startProgram();
  program.openWindow();
  ASSERT_TRUE(edits());
  ASSERT_TRUE(becomes([&] { return controls() == chosen; }));
  EXPECT_EQ(sound().breaths.breaths.front().treatment, "keep");
  openTool("mixer", "autoLevel");
  ASSERT_TRUE(becomes([&] { return !tools().mixer()->isLoading(); }));
  ASSERT_TRUE(becomes([&] { return tools().mixer()->speakers()->rows().at(0).gainDb == gain; }));

  Compositions& compositions = editing().compositions();
  // The copy becomes the current composition, so the resets below fall on it and not on the
  // polished one.
  const auto copy = resultOf(compositions.duplicateCommit(editing().scope(), polished, "Other"));
  ASSERT_TRUE(copy && editing().state().history.currentCommitId == copy);
  // The mixer panel is still open from the check after the restart, so this resets the gains.
  tap("resetPanel");
  ASSERT_TRUE(becomes([&] { return controls().gain == 0; }));
  openTool("velmor", "resetPanel");
  tap("resetPanel");
  ASSERT_TRUE(becomes([&] { return !tools().velmor()->canReset() && !sound().effects.velmorEnabled; }));
  // Going to the polished commit and back to the copy shows that each keeps its own controls.
  EXPECT_EQ(resultOf(compositions.restoreCommit(editing().scope(), polished)), EditResult::Applied);
  ASSERT_TRUE(becomes([&] { return controls() == chosen; }));
  EXPECT_EQ(resultOf(compositions.restoreCommit(editing().scope(), *copy)), EditResult::Applied);
  ASSERT_TRUE(becomes([&] { return controls().gain == 0 && !controls().isEnhanced; }));

  // The file has what is heard: the first speaker stands on the right.
  const QString exported = program.folder.path("exported.wav");
  resultOf(engine().exportNormalized(polished, true, {}, {}, -1, exported, ".wav", 48000, 16, 0));
  // The first 80 bytes are passed over. The rest is read as 16-bit pairs, left before right, as
  // the export was asked for 16 bits.
  const QByteArray bytes = readFile(exported).mid(80);
  const auto* samples = reinterpret_cast<const qint16*>(bytes.constData());
  double left = 0, right = 0;
  // Seconds 7 to 9, frames 336,000 to 431,999, so the export has to last at least nine seconds.
  // The squares add up to the energy of each side.
  for (qsizetype i = 48000 * 7; i < 48000 * 9; ++i) {
    left += double(samples[2 * i]) * samples[2 * i];
    right += double(samples[2 * i + 1]) * samples[2 * i + 1];
  }
  // Three times the energy is about 1.7 times the amplitude.
  EXPECT_GT(right, 3 * left);
  leave();
}

}  // namespace in_the_window
