/*
 * Checks the arithmetic of the angles and then the spatial, mixer and macro panels in real scenes.
 * The fixture loads a panel as QML text with its speakers and levels; the tests act with pointer
 * and keys or change the model and `source`, and read what the panel told from `said`. The models
 * stay as the tests set them: a told angle or gain isn't written back.
 */
#include "testing/view_driver.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/panels/mixer/mixer_speakers.h"
#include "ui_kit/views/editor/panels/spatial/spatial_angle.h"
#include "ui_kit/views/editor/panels/spatial/spatial_radar_area.h"

TEST(SpatialAngle, SnapsToSevenPlacesOnTheArc) {
  // The border between 30 and 45 lies at 37.5, so 37 goes down and 38 goes up. What lies beyond
  // the arc goes to its nearer end.
  for (const auto& [degrees, preset] :
       {std::pair{37, 30}, {38, 45}, {100, 45}, {-90, -45}, {7, 0}, {8, 15}, {-1000000000, -45}})
    EXPECT_EQ(SpatialAngle::nearestPreset(degrees), preset) << degrees;
  for (const int preset : SpatialAngle::presets)
    EXPECT_EQ(SpatialAngle::degreesFromPosition(SpatialAngle::positionForDegrees(preset)), preset);
  // Points below the centre count too: 50 to the right and 20 down is about 112 degrees, which
  // ends at 45.
  EXPECT_EQ(SpatialAngle::degreesFromPosition({200, 170}), 45);
  EXPECT_EQ(SpatialAngle::degreesFromPosition({100, 170}), -45);
  // 40 counts as 45, so one step to the left is 30. At the end of the arc a step to the right
  // stays there.
  EXPECT_EQ(SpatialAngle::neighbour(40, -1), 30);
  EXPECT_EQ(SpatialAngle::neighbour(45, 1), 45);
}

// Two speakers in a panel, which writes down what it tells.
struct Panels : testing::Test {
  void load(const char* panel, QObject* speakers) {
    view = std::make_unique<ViewDriver>(
        QByteArray(
            "import QtQuick\nimport Orvo.Kit\nimport Orvo.EditorPanels\nRectangle { id: root; width: "
            "400; height: 500; color: Theme.bg0\nrequired property var speakers; required property var "
            "levels; property string said\n") +
            panel + "}",
        QVariantMap{{"speakers", QVariant::fromValue(speakers)}, {"levels", QVariant::fromValue(&levels)}});
  }
  // Reading also clears the text, so each expectation sees just what was told since the last call.
  QString said() const {
    const QString said = view->root()->property("said").toString();
    view->root()->setProperty("said", QString());
    return said;
  }

  Observable<SpeakerLevels::Levels> source;
  SpeakerLevels levels{source};
  std::unique_ptr<ViewDriver> view;
};

struct SpatialPanel : Panels {
  SpatialPanel() {
    speakers.assign({{"a", "Ann Miller", Qt::red, false, -30}, {"b", "Bob", Qt::green, true, 40}});
    load(
        "SharedSpatialPanel { x: 20; width: 360; speakers: root.speakers; levels: root.levels; "
        "onAngleChanged: (id, degrees) => root.said += id + degrees + ' ' }",
        &speakers);
  }
  // The speakers belong to this struct and would be destroyed before the view in the base, which
  // still shows them. So the view goes first.
  ~SpatialPanel() override { view.reset(); }
  SpatialSpeakers speakers;
};

TEST_F(SpatialPanel, MovesSpeakersByDragKeysAndMenu) {
  const QPoint from = view->middle("avatara"), centre = view->item("radar")->mapToScene({150, 150}).toPoint();
  view->press(from);
  // Straight above the centre is 0 degrees; the next point, 100 to the right and 20 below, is
  // about 101 and ends at 45. The release at the same point tells nothing more.
  view->hover(centre - QPoint(0, 100));
  view->hover(centre + QPoint(100, 20));
  view->release(centre + QPoint(100, 20));
  EXPECT_EQ(said(), "a0 a45 ");

  view->item("avatarb")->forceActiveFocus();
  view->key(Qt::Key_Right);
  // Bob's 40 degrees count as 45, the end of the arc, so there is nothing to tell. To the left
  // comes 30.
  EXPECT_EQ(said(), "");
  view->key(Qt::Key_Left);
  EXPECT_EQ(said(), "b30 ");
  EXPECT_EQ(view->item("radar")->property("selectedId"), "b");

  view->click("anglea");
  EXPECT_EQ(view->item("radar")->property("selectedId"), "a");
  view->shoot("spatial-menu");
  view->click("option15°");
  EXPECT_EQ(said(), "a15 ");
  view->click("anglea");
  ASSERT_TRUE(view->find("option15°"));
  speakers.assign({speakers.rows()[1]});  // The menu goes with its speaker.
  EXPECT_TRUE(view->waitFor([&] { return !view->find("option15°"); }));
}

TEST_F(SpatialPanel, ItsLightsFollowTheLevelsAndThenRest) {
  auto* radar = qobject_cast<SpatialRadarArea*>(view->item("radar"));
  // The radar also runs after loading. It must rest first, or the check after the new level would
  // prove nothing.
  ASSERT_TRUE(view->waitFor([&] { return !radar->isAnimating(); }));
  const QImage silent = radar->picture(1);
  source.set({{"b", 0.8f}});
  EXPECT_TRUE(radar->isAnimating());
  EXPECT_TRUE(view->waitFor([&] { return !radar->isAnimating(); }));
  EXPECT_NE(radar->picture(1), silent);
  source.set({{"b", 0.f}});
  EXPECT_TRUE(view->waitFor([&] { return !radar->isAnimating(); }));
  // The images can be equal to the pixel because the shown level ends at exactly 0 and doesn't
  // just come near it.
  EXPECT_EQ(radar->picture(1), silent);
}

TEST_F(Panels, AFaderFollowsItsGainWithoutTheOthers) {
  MixerSpeakers speakers;
  speakers.assign({{"a", "Ann Miller", Qt::red, false, 0}, {"b", "Bob", Qt::green, true, -12}});
  load(
      "SharedMixerPanel { objectName: 'mixer'; x: 20; y: 20; width: 360; speakers: root.speakers; levels: "
      "root.levels; onGainPreviewed: (id, gain) => root.said = id + gain; onGainCommitted: (id, gain) => "
      "root.said += ' commit ' + id + gain }",
      &speakers);
  const auto gain = [&](const char* fader) { return view->item(fader)->property("value").toDouble(); };
  const QPointF track = view->item("fadera")->mapToScene({0, view->item("fadera")->height() - 6});
  view->press(track.toPoint() + QPoint(200, 0));
  // While Ann's fader is held, the model gets a new gain for Bob; his fader must follow in the
  // middle of the drag.
  auto changed = speakers.rows();
  changed[1].gainDb = -20;
  speakers.assign(changed);
  EXPECT_EQ(gain("faderb"), -20);
  // Left of where the track begins, the gain stops at -60.
  view->hover(track.toPoint() - QPoint(10, 0));
  view->release(track.toPoint() - QPoint(10, 0));
  // Each preview replaces the text and the commit adds to it, so only the last preview is left in
  // front.
  EXPECT_EQ(said(), "a-60 commit a-60");
  source.set({{"a", 0.5f}});
  EXPECT_EQ(view->item("fadera")->property("level"), 0.5);
  // Bob has no entry in the source, which reaches the fader as NaN and not as 0.
  EXPECT_TRUE(std::isnan(view->item("faderb")->property("level").toDouble()));
  view->shoot("mixer");
  view->press(track.toPoint() + QPoint(200, 0));
  // Throws away the preview from the press, so that the release is judged alone.
  said();
  speakers.assign({changed[1]});  // Who is gone gets no gain.
  view->release(track.toPoint());
  EXPECT_EQ(said(), "");
  speakers.assign({});
  view->item("mixer")->setProperty("isLoading", true);
  EXPECT_TRUE(view->item("panelSpinner")->isVisible());
}

TEST_F(Panels, AMacroShowsOnlyWhatItIsGiven) {
  load(
      "SharedVelmorPanel { id: panel; width: 380; subliftKnob { title: 'Sublift'; value: 0.555 } exciterKnob "
      "{ "
      "title: 'Exciter' } dravelorKnob { title: 'Master' } onSubliftTurned: value => root.said = value }",
      nullptr);
  // 0.555 is rounded to whole percent.
  EXPECT_EQ(view->item("percent")->property("text"), "56%");
  const QPoint knob = view->item("sublift")->mapToScene({36, 36}).toPoint();
  view->drag(knob, knob + QPoint(40, 0));
  EXPECT_EQ(said(), "0.76");
  // The turn was only told. The value given is still 0.555, so the text stays.
  EXPECT_EQ(view->item("percent")->property("text"), "56%");
}
