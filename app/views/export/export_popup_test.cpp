/*
 * Drives the export dialog as a person would: opens it in a view of its own, clicks and presses
 * keys by object name, reads texts back and takes pictures in both themes. Opening launches a
 * coroutine that waits inside the dialog until it ends and then sets a flag, which is how the
 * tests learn that it closed. Questions for a file are answered by a handler that each test keeps
 * in a local while the dialog may ask.
 */
#include "app/state/export/export_popup.h"

#include "app/state/editing/testing/stored_recording.h"
#include "packages/file_picker/file_picker.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

/// The dialog over an empty window.
struct ExportPopupTest : StoredRecording {
  AudioExportService audio{editor, clock};
  CutListExportService timeline{editor, clock};
  ViewDriver view{QByteArray("import QtQuick\nItem {}"), {}, QSize(1000, 800)};
  bool isClosed = false;

  void SetUp() override {
    StoredRecording::SetUp();
    ASSERT_TRUE(opens());
  }
  // Takes the opening by value, so it lives in the coroutine's frame for as long as the dialog is
  // shown. The flag turns true after the awaited dialog has finished, not when a button is
  // clicked.
  static Task<> follow(ExportPopupTest* test, ExportOpening opening) {
    co_await ExportPopup::show(opening, {test->preferences, test->audio, test->timeline});
    test->isClosed = true;
  }
  // Returns once the start button can be found, so tests may look up items straight away. The flag
  // is cleared before the launch, since clearing it later could wipe out a dialog that had already
  // ended.
  void open(std::optional<ExportRange> clip = {}) {
    isClosed = false;
    launch(follow(this, {.editing = editing,
                         .people = AudioService(
                             ContactRepository(account.database()),
                             [] { return std::optional<QString>("ann"); }, "talk"),
                         .title = "The boats of the old harbour",
                         .clipRange = clip}),
           "the dialog");
    view.waitFor([&] { return view.find("startExport"); });
  }
  // The theme is one shared instance, so it is put back to dark after the light picture; later
  // clicks and pictures start from the same look.
  void shoot(const QString& name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view.shoot("export-" + name + (dark ? "-dark" : "-light"));
    }
    Theme::instance().setDark(true);
  }
  QString text(const QString& name) const { return view.item(name)->property("text").toString(); }
  void choose(const QString& setting, const QString& option) {
    view.click("choose " + setting);
    view.click("option" + option);
  }
};

TEST_F(ExportPopupTest, ShowsTheSettingsOfEachKind) {
  open();
  shoot("audio");
  EXPECT_EQ(text("exportFact0"), "MP3");
  EXPECT_TRUE(view.item("choose Bitrate")->isEnabled());
  choose("Preset", "SoundCloud");
  EXPECT_EQ(text("exportFact0"), "WAV");
  EXPECT_FALSE(view.item("choose Bit Depth")->isEnabled());
  shoot("preset");

  // Clicks at a fraction of the row's width, halfway down: on a row 300 wide, 0.5 clicks at 150
  // and 0.9 at 270. The click needs window coordinates, hence the mapping.
  const auto kind = [&](double at) {
    const QQuickItem* row = view.item("exportType");
    view.click(row->mapToScene({row->width() * at, row->height() / 2}).toPoint());
  };
  kind(0.5);
  choose("Format", "SRT");
  shoot("transcript");
  EXPECT_EQ(text("exportFact0"), "SRT");
  EXPECT_EQ(text("wordsOnScreen"), "10");

  // Remembered before the switch, to check that the row of kinds stays in place when the settings
  // below it change.
  const QPoint kinds = view.middle("exportType");
  kind(0.9);
  shoot("timeline");
  EXPECT_EQ(view.middle("exportType"), kinds);
  writeFileAtomically(folder.path("harbour.mov"), "no video");
  const auto person =
      FilePicker::answerWith([&](const FileQuestion&) { return QStringList(folder.path("harbour.mov")); });
  view.click("videoDropZone");
  ASSERT_TRUE(view.waitFor([&] { return text("frameRate") == "30 fps"; }));
  EXPECT_EQ(text("videoName"), "harbour.mov");
  shoot("video");
  view.window().resize(800, 600);
  shoot("small");
  view.click("cancelExport");
  EXPECT_TRUE(view.waitFor([&] { return isClosed; }));
}

TEST_F(ExportPopupTest, SaysThatProposedEditsAreExported) {
  open();
  EXPECT_FALSE(view.item("proposalsNote")->isVisible());
  const EditScope scope = editing->scope();
  // The dialog is already open when the edit is made, so the note has to follow the session and
  // can't be settled at opening.
  resultOf(editing->session().engine(scope).deleteRange(0, 0));
  resultOf(editing->session().refresh(scope));
  EXPECT_TRUE(view.item("proposalsNote")->isVisible());
  shoot("proposals");
}

TEST_F(ExportPopupTest, ExportsASelectionWithEnter) {
  // The range is in milliseconds: 1200 shows as 00:01.2 in the note.
  open(ExportRange{0, 1200});
  shoot("clip");
  EXPECT_EQ(text("clipNote"), "Exporting selected clip (00:01.2)");
  QString proposed;
  // Keeps the name that the dialog proposes and saves under that same name in the test's folder.
  const auto person = FilePicker::answerWith([&](const FileQuestion& question) {
    proposed = question.name;
    return QStringList(folder.path(question.name));
  });
  view.key(Qt::Key_Return);
  ASSERT_TRUE(view.waitFor([&] { return notices().contains("Export successful!"); }, 20'000));
  EXPECT_EQ(proposed, "The boats of the old harbour - clip.mp3");
  EXPECT_TRUE(isClosed);
}
