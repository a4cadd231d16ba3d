#pragma once

#include "testing/print_text.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/model/testing/fake_editor_page.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"
#include "ui_kit/views/editor/timeline/testing/fake_timeline.h"
#include "ui_kit/views/editor/transcript/testing/editing_delegate.h"

/// The whole editor over fakes: it has no engine, so nothing plays.
struct ShownEditor : testing::Test {
  FakeEditorDocument document;
  FakeEditorCompositions compositions;
  FakeEditorNotices notices;
  FakeSyncSource sync;
  FakeEditorHost host;
  EditingDelegate transcript;
  FakeTimeline timeline;
  std::unique_ptr<ViewDriver> view;
  EditorViewArea* editor = nullptr;

  ~ShownEditor() override { Theme::instance().setDark(true); }

  void open(QSize size = {1300, 768}) {
    load(size);
    ASSERT_TRUE(view->waitFor([&] { return editor->viewer() && editor->lanes(); }));
  }
  /// Doesn't wait for the text.
  void load(QSize size = {1300, 768}, const QString& composition = {}) {
    if (transcript.units.isEmpty()) transcript.show("ann: one two three bob: four five");
    timeline.speak({{"ann", Seconds(40)}, {"bob", Seconds(20)}});
    view = std::make_unique<ViewDriver>("EditorShell", "EditorView",
                                        QVariantMap{{"document", QVariant::fromValue(&document)},
                                                    {"compositions", QVariant::fromValue(&compositions)},
                                                    {"notices", QVariant::fromValue(&notices)},
                                                    {"sync", QVariant::fromValue(&sync)},
                                                    {"host", QVariant::fromValue(&host)},
                                                    {"transcript", QVariant::fromValue(&transcript)},
                                                    {"timeline", QVariant::fromValue(&timeline)},
                                                    {"firstComposition", composition}},
                                        size);
    editor = qobject_cast<EditorViewArea*>(view->root());
  }
  TranscriptSurface& surface() const {
    return *editor->viewer()->property("surface").value<TranscriptSurface*>();
  }
  /// The middle of a word in the window.
  QPoint at(int word) const {
    return surface().mapToScene(surface().fromColumn(surface().flow().wordRect(word)).center()).toPoint();
  }
  void shoot(const char* name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view->shoot(QStringLiteral("%1-%2").arg(name, dark ? "dark" : "light"));
    }
  }
};
