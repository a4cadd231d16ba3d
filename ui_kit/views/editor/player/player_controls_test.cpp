/*
 * Tests the volume model on its own, then several player controls in real QML scenes. For a scene,
 * load() wraps a snippet of QML in a root that has a `level`, which stands for the application's
 * value, and a list `said`, to which the snippet's signal handlers append. The test then clicks,
 * drags or types through the view and compares what said() hands over. As said() also empties the
 * list, a check sees only what was told since the last read.
 */
#include <QAccessible>
#include <QSignalSpy>

#include "testing/view_driver.h"
#include "ui_kit/views/editor/player/volume/output_level.h"

// 37.6 rounds to 38, 250 and -3 are clamped to 100 and 0, and NaN counts as silence. The cases 50
// and 51 pin the border between the low and the full icon.
TEST(OutputLevel, ShowsWholePercentsOfWhatTheApplicationSays) {
  const struct {
    double source;
    const char *text, *icon;
  } cases[] = {{37.6, "38%", "volume_low"},        {250, "100%", "volume_full"}, {-3, "0%", "volume_mute"},
               {51, "51%", "volume_full"},         {50, "50%", "volume_low"},    {1, "1%", "volume_low"},
               {std::nan(""), "0%", "volume_mute"}};
  for (const auto& [source, text, icon] : cases) {
    OutputLevel level;
    level.setSource(source);
    EXPECT_EQ(level.text(), text) << source;
    EXPECT_EQ(level.icon(), icon) << source;
  }
}

// The remembered level starts at 50, so the first toggle gives 50. After 70 has come from the
// source, muting shows 0 but leaves 70 remembered for the next toggle. Each toggle commits once
// and setSource() doesn't commit, hence 3.
TEST(OutputLevel, SilenceEndsAtWhatWasLastHeard) {
  OutputLevel level;
  QSignalSpy committed(&level, &OutputLevel::committed);
  level.toggleMute();  // It has only ever been silent.
  EXPECT_EQ(level.percent(), 50);
  level.setSource(70);
  level.toggleMute();
  EXPECT_EQ(level.percent(), 0);
  level.toggleMute();
  EXPECT_EQ(level.percent(), 70);
  EXPECT_EQ(committed.count(), 3);
  EXPECT_EQ(committed.last().first(), 70);
}

// A scene whose controls write down what they tell.
struct PlayerControls : testing::Test {
  // The snippet lands inside the root, so it can use `root.level` and root.say(); the root's
  // closing brace is added here. say() puts a blank between name and value, so an empty value
  // leaves one at the end, as in "opened ".
  void load(const QByteArray& control) {
    view = std::make_unique<ViewDriver>(
        "import QtQuick\nimport Orvo.Kit\nimport Orvo.EditorPlayer\nRectangle { id: root; width: 700; "
        "height: 300; color: Theme.bg0; property real level: 70; property list<string> said: []\n"
        "function say(what, value) { root.said = Array.from(root.said).concat([what + ' ' + value]) }\n" +
        control + "}");
  }
  // Keep the result if several checks need it: a second call returns an empty list.
  QStringList said() {
    const auto said = view->root()->property("said").toStringList();
    view->root()->setProperty("said", QStringList());
    return said;
  }
  std::unique_ptr<ViewDriver> view;
};

TEST_F(PlayerControls, TheVolumeButtonOpensASliderThatTellsTheApplication) {
  load(
      "TransportVolumeButton { objectName: 'volume'; x: 300; y: 250; level: root.level; onOpened: "
      "root.say('opened', ''); onPreviewed: percent => root.say('preview', percent); onCommitted: percent => "
      "root.say('commit', percent) }");
  view->click("volume");
  ASSERT_TRUE(view->find("transport_volume_value"));
  EXPECT_TRUE(said().contains("opened "));
  view->click("transport_volume_mute");
  EXPECT_EQ(said(), QStringList({"preview 0", "commit 0"}));
  const QPoint middle = view->middle("transport_volume_slider");
  // Up by 20 pixels, as y grows downwards.
  view->drag(middle, middle - QPoint(0, 20));
  const QStringList dragged = said();
  EXPECT_GT(dragged.size(), 2);
  EXPECT_EQ(dragged.filter("commit").size(), 1);
  // The entry before the commit must carry the same value: what is kept is what was last heard.
  EXPECT_EQ(dragged.last(), QStringLiteral("commit ") + dragged.at(dragged.size() - 2).section(' ', 1));
  view->root()->setProperty("level", 20);  // The application's word counts while it is open too.
  EXPECT_EQ(view->item("transport_volume_value")->property("text"), "20%");
  view->shoot("player-volume");
  view->click("volume");
  // The popup needn't vanish within the click, so its end is waited for.
  EXPECT_TRUE(view->waitFor([&] { return !view->find("transport_volume_value"); }));
}

TEST_F(PlayerControls, ADragOfTheVolumeIsNotDisturbed) {
  load(
      "TransportVolumeSlider { objectName: 'slider'; width: 330; level: root.level; onCommitted: percent => "
      "root.say('commit', percent) }");
  const QPoint middle = view->middle("slider");
  view->press(middle);
  view->hover(middle + QPoint(30, 0));
  const auto shown = [&] { return view->item("slider")->property("valueText").toString(); };
  const QString held = shown();
  view->root()->setProperty("level", 5);
  EXPECT_EQ(shown(), held);
  view->release(middle + QPoint(30, 0));
  // The text ends in a percent sign, which chopped(1) takes off: "58%" would be told as "commit
  // 58".
  EXPECT_EQ(said(), QStringList("commit " + held.chopped(1)));
  // Not 5 again: the root already has that, and a QML property set to its own value tells nobody.
  view->root()->setProperty("level", 6);
  EXPECT_EQ(shown(), "6%");
}

TEST_F(PlayerControls, AGainPopupFollowsTheSpeakerAndKeepsWhatIsSet) {
  load(
      "SpeakerGainPopup { id: popup; objectName: 'popup'; speakerName: 'Mary Ann Smith'; speakerColor: "
      "'#30A763'; gainDb: root.level - 70; onPreviewed: gain => root.say('preview', gain); onCommitted: gain "
      "=> root.say('commit', gain) }");
  auto* slider = view->item("speakerGain");
  // The popup's gain is bound to `level` less 70, so 58 gives -12 dB. One press of the right key
  // then adds half a decibel.
  view->root()->setProperty("level", 58);
  EXPECT_EQ(slider->property("value"), -12.0);
  slider->forceActiveFocus();
  view->key(Qt::Key_Right);
  EXPECT_EQ(slider->property("value"), -11.5);
  // Reads the property itself, because said() would empty the list at each look and the count
  // might never reach 2.
  EXPECT_TRUE(view->waitFor([&] { return view->root()->property("said").toStringList().size() == 2; }));
  EXPECT_EQ(said(), QStringList({"preview -11.5", "commit -11.5"}));
  view->shoot("player-speaker-gain");
}

TEST_F(PlayerControls, PlayStaysInTheMiddleWhateverStandsAtTheEnds) {
  load(
      "PlaybackTransport { objectName: 'transport'; width: 700; position: 65; duration: 3725; canPlay: "
      "root.level > 0; onPlayPause: root.say('play', ''); leading: Rectangle { width: 200; height: 20 } }");
  // Half of the width of 700, though only the leading end holds something, 200 wide.
  EXPECT_EQ(view->middle("playPause").x(), 350);
  view->click("playPause");
  view->shoot("player-transport");
  view->root()->setProperty("level", 0);
  // With `level` at 0 `canPlay` is false, so this click adds no second "play ".
  view->click("playPause");
  EXPECT_EQ(said(), QStringList("play "));
}
