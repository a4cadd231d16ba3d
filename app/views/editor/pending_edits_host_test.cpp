/*
 * Puts one proposed correction into the ten-word recording, shows `PendingEditsHost` bound to it
 * and to a stub assistant, and checks that the view keeps its height once the assistant works,
 * although the button for applying the edits disappears.
 */
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editor_page/page_pending_edits.h"
#include "app/state/open_recording/editor_assistant.h"
#include "testing/view_driver.h"

namespace {

struct BusyAssistant : EditorAssistant {
  // A plain flag that tells nobody when it is set, so the test has to emit `workingChanged` itself
  // before the bindings read it again.
  bool works = false;

  bool isWorking() const override { return works; }
  QStringList unviewedPanelChanges() const override { return {}; }
  void markEditorPanelViewed(const QString&) override {}
  void setCurrentSelection(std::optional<TimeRange>) override {}
};

struct ProposedEdits : TenWordRecording {};

TEST_F(ProposedEdits, KeepTheRoomOfTheirBarWhileTheAssistantWorks) {
  resultOf(editing->corrections().replaceAtIndices(me(), {0}, "Hello", false));
  PagePendingEdits edits(editing);
  BusyAssistant assistant;
  ViewDriver view("EditorViews", "PendingEditsHost",
                  {{"edits", QVariant::fromValue(&edits)},
                   {"assistant", QVariant::fromValue<EditorAssistant*>(&assistant)}});
  const double height = view.root()->implicitHeight();
  EXPECT_GT(height, 0);
  EXPECT_TRUE(view.item("pending-edits-apply-all")->isVisible());
  assistant.works = true;
  Q_EMIT assistant.workingChanged();
  // `item` is asked only after `find` has found something, so a button that was taken out of the
  // view passes just as a hidden one does.
  EXPECT_FALSE(view.find("pending-edits-apply-all") && view.item("pending-edits-apply-all")->isVisible());
  EXPECT_EQ(view.root()->implicitHeight(), height) << "the last lines would jump under the hand";
}

}  // namespace
