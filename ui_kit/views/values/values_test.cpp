/*
 * Checks the value controls on two levels. SliderScale and PeakHold are called directly with plain
 * numbers, while sliders, knob and meter are loaded from QML and driven by mouse, wheel, keys or
 * the accessibility interface. Several views append their signals to a string, so one comparison
 * covers the order, number and values of a gesture's start, changes and end. Where a handler
 * doesn't write the value back, the control has to keep track of its gesture by itself.
 */
#include <gtest/gtest.h>

#include <QAccessible>
#include <QQmlPropertyMap>
#include <QQuickItem>
#include <QSignalSpy>

#include "core/waiting/clock.h"
#include "testing/view_driver.h"
#include "ui_kit/views/values/level_meter_bar.h"
#include "ui_kit/views/values/peak_hold.h"
#include "ui_kit/views/values/slider_scale.h"

TEST(SliderScale, WritesValuesAsPeopleDo) {
  const SliderScale halves{-60, 6, 0.5, "dB"}, fives{0, 100, 5, "%"}, words{4, 16, 1};
  EXPECT_EQ(halves.format(-6), "-6 dB");
  EXPECT_EQ(halves.format(-5.5), "-5.5 dB");
  // A negative zero must not show its sign.
  EXPECT_EQ(halves.format(-0.0), "0 dB");
  EXPECT_EQ(fives.format(45), "45 %");
  EXPECT_EQ(words.format(7), "7");
}

TEST(SliderScale, SnapsToStepsInsideTheRange) {
  const SliderScale scale{-12, 12, 0.5};
  // 2.3 is 28.6 steps above -12; 29 steps give 2.5.
  EXPECT_EQ(scale.normalize(2.3), 2.5);
  EXPECT_EQ(scale.normalize(99), 12);
  EXPECT_EQ(scale.position(0), 0.5);
}

TEST(SliderScale, AFaderRestsOnZeroDecibels) {
  const SliderScale fader{-60, 6, 0.5, "dB", -1, &DbCurve::standard()};
  // Place 0.7 already gives 0 dB, although 0 dB has its own place at 0.74. The two directions
  // aren't exact inverses here.
  EXPECT_EQ(fader.valueAt(0.7), 0);
  EXPECT_DOUBLE_EQ(fader.position(0), 0.74);
}

TEST(PeakHold, SinksToTheLevelAndRestsThere) {
  PeakHold hold;
  hold.feed(0.8);
  hold.feed(0.5);
  // 1.2 seconds take off a tenth, from 0.8 to 0.7. The 10 seconds below would take off 0.83, but
  // the level of 0.5 stops the peak.
  hold.advance(1.2);
  EXPECT_DOUBLE_EQ(hold.peak(), 0.7);
  hold.advance(10);
  EXPECT_EQ(hold.peak(), 0.5);
  EXPECT_FALSE(hold.isSinking());
  hold.feed(std::nullopt);
  EXPECT_EQ(hold.peak(), 0);
}

// What a slider tells, as text: "start -6, -5.5, -5, end -5".
struct ControlSliderView : testing::Test {
  // The handlers write a log and don't store the value. The alias to loader.active lets a test
  // destroy the slider while root, which holds the log, lives on.
  ViewDriver view{R"(
    import QtQuick
    import Orvo.Kit
    Item {
      id: root
      property string told
      property alias there: loader.active
      Loader {
        id: loader
        x: 20; y: 40
        focus: true
        sourceComponent: ControlSlider {
          objectName: "slider"
          width: 220; min: -12; max: 12; step: 0.5; unit: "dB"; showNotch: true; notch: 0; focus: true
          onChangeStart: value => root.told += "start " + value
          onChanged: value => root.told += ", " + value
          onChangeEnd: value => root.told += ", end " + value
        }
      }
    })",
                  {},
                  QSize(300, 100)};
  QString told() const { return view.root()->property("told").toString(); }
  // On the track, so many pixels from its left end.
  QPoint at(int x) const { return {20 + x, 40 + 6}; }
};

// Start carries the value before the first step, and the second step builds on the first although
// nobody stored it. The end comes by itself after a pause, hence the wait.
TEST_F(ControlSliderView, ARunOfKeysIsOneGesture) {
  view.item("slider")->setProperty("value", -6);
  view.key(Qt::Key_Right);
  view.key(Qt::Key_Right);
  EXPECT_EQ(told(), "start -6, -5.5, -5");
  EXPECT_TRUE(view.waitFor([&] { return told() == "start -6, -5.5, -5, end -5"; }));
}

TEST_F(ControlSliderView, ADragSnapsToTheNotchNearIt) {
  // Zero lies in the middle of the 220 pixels. On an even track pixel 114 would be about 0.44,
  // which rounds to 0.5, so the 0 shows the pull of the notch.
  view.drag(at(219), at(114), 1);
  EXPECT_EQ(told(), "start 0, 12, 0, end 0");
}

TEST_F(ControlSliderView, AKeyInTheMiddleOfADragLosesNoValue) {
  QTest::mousePress(&view.window(), Qt::LeftButton, {}, at(1));
  view.key(Qt::Key_Right);
  // The button is still down while the key's gesture ends at -11.5. The move after it must be told
  // all the same, with an end of its own.
  ASSERT_TRUE(view.waitFor([&] { return told().endsWith("end -11.5"); }));
  QTest::mouseMove(&view.window(), at(219));
  QTest::mouseRelease(&view.window(), Qt::LeftButton, {}, at(219));
  EXPECT_TRUE(told().endsWith("12, end 12")) << told().toStdString();
}

TEST_F(ControlSliderView, RemovedInTheMiddleOfAGestureItStillTellsTheLastValue) {
  view.key(Qt::Key_End);
  // Unloads the slider before its gesture has ended; the end must still reach the log, with the
  // value that the key set.
  view.root()->setProperty("there", false);
  EXPECT_TRUE(view.waitFor([&] { return told() == "start 0, 12, end 12"; }, 100)) << told().toStdString();
}

TEST(Sliders, TellTheirLastValueAlsoWhenTheWholeViewAroundThemGoes) {
  for (const QByteArray slider : {"ControlSlider { step: 0.25", "OrvoVolumeSlider { step: 0.25"}) {
    // A log in the view would die with it, so the last value goes into a map. It is declared
    // before the view and therefore outlives it.
    QQmlPropertyMap store;
    ViewDriver view("import QtQuick\nimport Orvo.Kit\nItem { id: root; property QtObject store\n" + slider +
                        "; focus: true; onChangeEnd: value => root.store.last = value } }",
                    {{"store", QVariant::fromValue(&store)}}, QSize(300, 100));
    store.insert("last", 0);
    view.key(Qt::Key_Right);
    // Deletes the root right after the key, with the gesture still open. One step from 0 is the
    // expected 0.25.
    delete view.root();
    EXPECT_EQ(store["last"], 0.25) << slider.toStdString();
  }
}

TEST(Sliders, AKeyThatIsHeldIsOneGestureWhichTheNextKeyEnds) {
  for (const QByteArray slider : {"ControlSlider", "OrvoVolumeSlider"}) {
    SCOPED_TRACE(slider.toStdString());
    ViewDriver view("import QtQuick\nimport Orvo.Kit\n" + slider +
                        " { property int ends; step: 0.125; focus: true; onChangeEnd: ends++ }",
                    {}, QSize(300, 100));
    const auto ends = [&] { return view.root()->property("ends").toInt(); };
    bool repeats = false;
    // 400 ms is longer than the 150 ms that end a run of single steps. A held key must get past
    // that without an end.
    const auto untilItRepeats =
        SystemClock::instance().startTimer(std::chrono::milliseconds(400), [&] { repeats = true; });
    QTest::keyPress(&view.window(), Qt::Key_Right);
    ASSERT_TRUE(view.waitFor([&] { return repeats; }));
    // A repeating key sends pairs of release and press, both flagged as repeats. Such a release
    // must not count as letting go.
    for (const auto type : {QEvent::KeyRelease, QEvent::KeyPress}) {
      QKeyEvent repeated(type, Qt::Key_Right, {}, {}, true);
      QCoreApplication::sendEvent(&view.window(), &repeated);
    }
    EXPECT_EQ(ends(), 0);
    // A real release doesn't end the gesture at once, but the next key, even a lone Ctrl, does. An
    // undo shortcut thus finds the value already set.
    QTest::keyRelease(&view.window(), Qt::Key_Right);
    EXPECT_EQ(ends(), 0) << "one may press it again";
    view.key(Qt::Key_Control);
    EXPECT_EQ(ends(), 1) << "Ctrl+Z takes back what was set";
  }
}

TEST(Sliders, AreReadAndMovedByScreenReadersAndSayWhenTheyCantBeUsed) {
  // The handler stores each change in the slider, which lets the readings below show the result of
  // the action before them. The knob gets no step here, yet must move by 0.01 as well.
  for (const QByteArray control :
       {"ControlSlider { min: 0; max: 1; step: 0.01;", "OrvoVolumeSlider { step: 0.01;", "ControlKnob {"}) {
    SCOPED_TRACE(control.toStdString());
    ViewDriver view(
        "import QtQuick\nimport Orvo.Kit\nItem { " + control +
            " objectName: 'slider'; value: 0.5; id: slider; onChanged: value => slider.value = value } }",
        {}, QSize(300, 100));
    // Asks for the same interface that a screen reader gets, so the checks cover what is announced
    // and not just the QML properties.
    QAccessibleInterface* told = QAccessible::queryAccessibleInterface(view.item("slider"));
    QAccessibleValueInterface* value = told->valueInterface();
    EXPECT_EQ(value->maximumValue(), 1);
    told->actionInterface()->doAction(QAccessibleActionInterface::increaseAction());
    EXPECT_DOUBLE_EQ(value->currentValue().toDouble(), 0.51);
    value->setCurrentValue(0.2);
    EXPECT_DOUBLE_EQ(value->currentValue().toDouble(), 0.2);
    EXPECT_FALSE(told->state().disabled);
    view.item("slider")->setEnabled(false);
    EXPECT_TRUE(told->state().disabled);
  }
}

// The handler stores the value a billionth off, like a store that rounds. Going from the gesture's
// value to the stored one must not be announced as a second change.
TEST(Sliders, SayTheirNewValueOnceWhenAKeyMovesThem) {
  for (const QByteArray control :
       {"ControlSlider { min: 0; max: 1; step: 0.01;", "OrvoVolumeSlider { step: 0.01;", "ControlKnob {"}) {
    SCOPED_TRACE(control.toStdString());
    ViewDriver view("import QtQuick\nimport Orvo.Kit\nItem { " + control +
                        " objectName: 'slider'; focus: true; value: 0.5; id: slider; "
                        "onChanged: value => slider.value = value + 1e-9 } }",
                    {}, QSize(300, 100));
    QQuickItem* slider = view.item("slider");
    // Qt tells screen readers of a value when the property of this name has changed by a signal of this name.
    const QMetaObject* type = slider->metaObject();
    const QMetaMethod changed = type->property(type->indexOfProperty("value")).notifySignal();
    ASSERT_EQ(changed.name(), "valueChanged");
    const QSignalSpy spy(slider, changed);
    view.key(Qt::Key_Right);
    // The count is taken after the gesture has ended, since that is when the slider falls back to
    // the stored value.
    EXPECT_TRUE(view.waitFor([&] { return !slider->property("dragging").toBool(); })) << "it isn't stored";
    EXPECT_EQ(spy.count(), 1);
    EXPECT_NEAR(QAccessible::queryAccessibleInterface(slider)->valueInterface()->currentValue().toDouble(),
                0.51, 1e-6);
  }
}

TEST(Sliders, SayTheirNumberOnce) {
  // Number and description are read together, so the description should hold just what the number
  // lacks: the unit, or the full text if it has no number, as with "Off". The volume slider's
  // value is a place in its range: 0.5 between -20 and 20 is 0, and 0.06 of 100 is 6.
  const struct {
    QByteArray slider;
    double number;
    const char* beside;
  } cases[] = {
      {"ControlSlider { min: -60; max: 6; step: 0.5; unit: 'dB'; value: -3.5", -3.5, "dB"},
      {"OrvoVolumeSlider { maximumValue: 100; value: 0.06; valueText: '6%'", 6, "%"},
      {"OrvoVolumeSlider { minimumValue: -20; maximumValue: 20; value: 0.5; valueText: '0.0 dB'", 0, "dB"},
      // Read as 3, by whole steps.
      {"OrvoVolumeSlider { maximumValue: 100; step: 0.01; value: 0.034; valueText: '3.4 dB'", 3.4, "3.4 dB"},
      {"OrvoVolumeSlider { value: 0; valueText: 'Off'", 0, "Off"}};
  for (const auto& [slider, number, beside] : cases) {
    SCOPED_TRACE(slider.toStdString());
    ViewDriver view("import QtQuick\nimport Orvo.Kit\nItem { " + slider + "; objectName: 'slider' } }", {},
                    QSize(300, 100));
    QAccessibleInterface* told = QAccessible::queryAccessibleInterface(view.item("slider"));
    EXPECT_DOUBLE_EQ(told->valueInterface()->currentValue().toDouble(), number);
    EXPECT_EQ(told->text(QAccessible::Description), beside);
  }
}

// Both inputs would move an enabled slider, as it starts at 0, away from its minimum of -12.
TEST_F(ControlSliderView, DisabledItTellsNothing) {
  view.item("slider")->setEnabled(false);
  view.click(at(100));
  view.key(Qt::Key_Home);
  EXPECT_EQ(told(), "");
}

struct VolumeSliderView : testing::Test {
  // Nothing stores the value, so it stays at 0.5 unless a test sets it. Signals are joined without
  // a separator, which is why two gestures read "end 0.50start".
  ViewDriver view{R"(
    import QtQuick
    import Orvo.Kit
    OrvoVolumeSlider {
      property string told
      objectName: "slider"
      value: 0.5
      onChangeStart: told += "start"
      onChanged: value => told += " " + value.toFixed(2)
      onChangeEnd: value => told += " end " + value.toFixed(2)
    })",
                  {},
                  QSize(112, 28)};
  QString told() const { return view.root()->property("told").toString(); }
};

TEST_F(VolumeSliderView, AClickSetsThePlaceAtOnce) {
  // The expected places fit a track from pixel 6 to pixel 106: (31 - 6) / 100 is 0.25.
  view.click(QPoint(31, 14));
  EXPECT_EQ(told(), "start 0.25 end 0.25");
}

TEST_F(VolumeSliderView, TheWheelStepsOnceWhateverItsStrengthAndEndsByItself) {
  // Eight notches of a usual wheel and an eighth of one each count as a single step of 0.05. No
  // end is told right after them, as more steps could follow.
  view.wheel("slider", {0, -960});
  view.wheel("slider", {0, -15});
  EXPECT_EQ(told(), "start 0.45 0.40");
  EXPECT_TRUE(view.waitFor([&] { return told().endsWith("end 0.40"); }));
}

TEST_F(VolumeSliderView, ADragShowsItsOwnPlaceUntilItEnds) {
  // Pixel 56 is the place of the current value, so the press alone tells no change and the log
  // begins with 1.00.
  QTest::mousePress(&view.window(), Qt::LeftButton, {}, {56, 14});
  QTest::mouseMove(&view.window(), {106, 14});
  EXPECT_EQ(view.root()->property("position").toDouble(), 1);
  QTest::mouseRelease(&view.window(), Qt::LeftButton, {}, {106, 14});
  EXPECT_EQ(told(), "start 1.00 end 1.00");
  // After the release the slider shows its stored value again, and that is still 0.5.
  EXPECT_EQ(view.root()->property("position").toDouble(), 0.5);
}

TEST_F(VolumeSliderView, SnapsIntoItsNotchAndNoStepLeapsOverIt) {
  view.root()->setProperty("notch", 0.5);
  // Both clicks lie three pixels from the notch, one on each side, and both must land on it.
  for (const int pixels : {53, 59}) view.click(QPoint(pixels, 14));
  EXPECT_EQ(told(), "start 0.50 end 0.50start 0.50 end 0.50");
  view.root()->setProperty("value", 0.48);
  view.root()->setProperty("told", QString());
  // From 0.48 a full step would reach 0.53 and pass the notch. It stops at 0.50, and the second
  // step goes on to 0.55.
  view.wheel("slider", {0, 120});
  view.wheel("slider", {0, 120});
  EXPECT_EQ(told(), "start 0.50 0.55");
}

TEST(ControlKnob, TurnsRightAndUpOverTwoHundredPixels) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
      ControlKnob { id: knob; objectName: "knob"; x: 10; y: 150; value: 0.2; onChanged: value => knob.value = value }
    })",
                  {}, QSize(400, 300));
  const QPoint from = view.middle("knob");
  // 100 of 200 pixels are half the range: 0.2 becomes 0.7. In the next drag 50 to the right and 50
  // down cancel out.
  view.drag(from, from + QPoint(100, 0));
  EXPECT_DOUBLE_EQ(view.item("knob")->property("value").toDouble(), 0.7);
  view.drag(from, from + QPoint(50, 50), 1);
  EXPECT_DOUBLE_EQ(view.item("knob")->property("value").toDouble(), 0.7);
  // Past the end and back: it leaves the end at once.
  QTest::mousePress(&view.window(), Qt::LeftButton, {}, from);
  // 140 pixels up would add 0.7 and is held at 1. The 20 pixels back then take off 0.1, counted
  // from the end and not from the overshoot.
  QTest::mouseMove(&view.window(), from - QPoint(0, 140));
  QTest::mouseMove(&view.window(), from - QPoint(0, 120));
  EXPECT_DOUBLE_EQ(view.item("knob")->property("value").toDouble(), 0.9);
  QTest::mouseRelease(&view.window(), Qt::LeftButton, {}, from);
}

TEST(LevelMeterBar, RestsOnceItsMarkHasReachedTheLevel) {
  ViewDriver view("import Orvo.Kit\nLevelMeterBar { objectName: 'bar'; width: 200; level: 0.5 }");
  auto* bar = qobject_cast<LevelMeterBar*>(view.item("bar"));
  EXPECT_FALSE(bar->isAnimating());
  // The peak stays at 0.5 and needs 0.12 seconds, about four ticks, to sink by 0.01. It then takes
  // over the level itself, so the exact comparison below holds.
  bar->setLevel(0.49);
  EXPECT_TRUE(bar->isAnimating());
  EXPECT_TRUE(view.waitFor([&] { return !bar->isAnimating(); }));
  EXPECT_EQ(bar->peak(), 0.49);
}
