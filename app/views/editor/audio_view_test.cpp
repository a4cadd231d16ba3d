/*
 * Lets the engine fail while a recording is being saved, and checks that AudioView then reports
 * left(false) and shows a single message about it.
 */
#include "app/views/editor/audio_view.h"

#include <QSignalSpy>

#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editor_actions/testing/quiet_output.h"
#include "app/testing/account_in_use.h"
#include "packages/desktop_sign_in/sign_in_errors.h"
#include "testing/wait_for.h"

namespace {

Task<QString> noToken() {
  throw NoCredentials();
  // Never reached, but it makes this function a coroutine: the exception goes into the task and
  // appears where that is awaited, not at the call.
  co_return QString();
}

struct TheWayToTheTracks : ScriptedRecording {
  std::optional<AccountInUse> user;
  std::shared_ptr<QuietOutput> quiet = std::make_shared<QuietOutput>();
  std::shared_ptr<EditorAssistantCubit> assistant = EditorAssistantCubit::create(
      editing, std::make_shared<AudioSettingsCubit>(quiet, quiet), {.accessToken = &noToken});

  void SetUp() override {
    user.emplace();
    ScriptedRecording::SetUp();
  }
  void TearDown() override {
    assistant->close();
    ScriptedRecording::TearDown();
  }
};

TEST_F(TheWayToTheTracks, EndsAtOnceWhenTheRecordingCantBeSaved) {
  // It is enough to fail at the question whether there are changes: the save then counts as
  // failed.
  engine.on<editor_operation::hasUnsavedProjectChanges>(
      [](Project&) -> bool { throw EngineException("the disk is full"); });
  AudioView view(editing, *user->account, assistant, nullptr);
  QSignalSpy left(&view, &AudioView::left);
  view.open();
  ASSERT_TRUE(waitFor([&] { return !left.isEmpty(); }));
  // The argument is `toApp`; false means that the editor stays open.
  EXPECT_EQ(left.first().first(), false);
  EXPECT_EQ(notices(), QStringList("Your latest changes could not be saved."));
}

}  // namespace
