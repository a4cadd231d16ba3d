/*
 * Stands in for the document, compositions, notices, sync state, host and output meter around the
 * editor. Getters answer from public fields that a test sets, while commands go to the log of
 * their own class. Most commands change no field, so a test that wants an effect sets the field
 * and emits the signal itself; select and resetOutputClip are the exceptions. The logs are
 * separate, so they show no order between calls to different parts, and a hold on one doesn't
 * delay the others.
 */
#pragma once

#include "ui_kit/views/editor/model/page/editor_compositions.h"
#include "ui_kit/views/editor/model/page/editor_document.h"
#include "ui_kit/views/editor/model/page/editor_host.h"
#include "ui_kit/views/editor/model/page/editor_notices.h"
#include "ui_kit/views/editor/model/page/output_meter_source.h"
#include "ui_kit/views/editor/model/page/sync_source.h"
#include "ui_kit/views/editor/model/testing/call_log.h"

// The application as the editor's view sees it. Each part notes what it is asked for: "rename 7 Teaser".
// After a change of what one answers, emit its signal. FakeTimelineDelegate has the levels.

class FakeEditorDocument : public EditorDocument {
 public:
  CallLog log;
  QString name = QStringLiteral("Interview"), hint;
  // undo and redo don't look at these flags and don't change them.
  bool loading = false, undoable = false, redoable = false;
  // What playInContext answers for any range; empty unless a test sets it.
  std::optional<Milliseconds> previewLength;

  QString title() const override { return name; }
  bool isLoading() const override { return loading; }
  QString loadingHint() const override { return hint; }
  bool canUndo() const override { return undoable; }
  bool canRedo() const override { return redoable; }
  // Answers log.result without touching the document. With log.hold set, the answer waits until
  // the hold completes.
  Task<EditResult> undo() override { return log.answer(log.result, "undo"); }
  Task<EditResult> redo() override { return log.answer(log.result, "redo"); }
  Task<> save() override {
    log.add("save");
    // save has no value to give, so it does the steps of CallLog::answer itself: note the call,
    // then wait for the hold.
    if (auto until = log.hold) co_await *until;
  }
  void reportPosition(Seconds position, std::optional<qint64> stateIndex, bool isSeek) override {
    // A position of 2 seconds without a state index and without a seek gives "reportPosition 2
    // none false".
    log.add("reportPosition", position, stateIndex, isSeek);
  }
  void reportPlaying(bool playing) override { log.add("reportPlaying", playing); }
  void takePlayback() override { log.add("takePlayback"); }
  Task<std::optional<Milliseconds>> playInContext(TimeRange range) override {
    return log.answer(previewLength, "playInContext", range);
  }
  Task<> endPlayInContext() override {
    // Ends at once even while log.hold is set, unlike playInContext.
    log.add("endPlayInContext");
    co_return;
  }
};

class FakeEditorCompositions : public EditorCompositions {
 public:
  CallLog log;
  QList<EditorComposition> all{{QStringLiteral("0"), QStringLiteral("Original"), 0, true}};
  // Matches the id of the one composition in the default list, so activeName starts as "Original".
  // Change both together.
  QString active = QStringLiteral("0");

  QList<EditorComposition> list() const override { return all; }
  QString activeId() const override { return active; }
  QString activeName() const override {
    for (const EditorComposition& composition : all)
      if (composition.id == active) return composition.name;
    // Reached when no composition has the active id, for instance after a test replaced the list
    // but not active.
    return {};
  }
  Task<EditResult> select(QString id) override {
    // The id isn't looked up in all, so an unknown one can be selected; activeName is then empty.
    const EditResult result = co_await log.answer(log.result, "select", id);
    // A refused edit leaves the old composition active. The field is set before the signal, so a
    // listener that asks for activeId gets the final value.
    if (result == EditResult::Applied) active = id;
    Q_EMIT activeChanged();
    co_return result;
  }
  Task<EditResult> rename(QString id, QString name) override {
    // Leaves the list as it is, as duplicate and remove do. A test that expects a new name there
    // has to edit all itself.
    return log.answer(log.result, "rename", id, name);
  }
  Task<EditResult> duplicate(QString id) override { return log.answer(log.result, "duplicate", id); }
  Task<EditResult> remove(QString id) override { return log.answer(log.result, "remove", id); }
};

class FakeEditorNotices : public EditorNotices {
 public:
  CallLog log;
  BusyNotice notice;
  double part = 0;
  QString reason;

  BusyNotice busy() const override { return notice; }
  double progress() const override { return part; }
  QString failure() const override { return reason; }
  // The notice stays until a test changes it, and the same holds for reason after dismissFailure.
  void cancel() override { log.add("cancel"); }
  void dismissFailure() override { log.add("dismissFailure"); }
};

class FakeSyncSource : public SyncSource {
 public:
  // This source takes no commands and so has no log: set a flag, then emit the signal.
  bool online = true, uploading = false, unsaved = false;

  bool isOnline() const override { return online; }
  bool isUploading() const override { return uploading; }
  bool isUnsaved() const override { return unsaved; }
};

class FakeEditorHost : public EditorHost {
 public:
  CallLog log;
  double size = 16, level = 50;
  bool expanded = true, imports = true;
  QList<EditorHelp> helps{EditorHelp::UserGuide, EditorHelp::SendFeedback};

  double textSize() const override { return size; }
  double outputLevel() const override { return level; }
  // Neither the preview nor the commit changes level, so outputLevel goes on giving the value the
  // test set.
  void previewOutputLevel(double percent) override { log.add("previewOutputLevel", percent); }
  void commitOutputLevel(double percent) override { log.add("commitOutputLevel", percent); }
  void refreshOutputs() override { log.add("refreshOutputs"); }
  bool isTimelineExpanded() const override { return expanded; }
  // Noted only; isTimelineExpanded answers from expanded, which stays the same.
  void setTimelineExpanded(bool expands) override { log.add("setTimelineExpanded", expands); }
  bool canImport() const override { return imports; }
  void importAudio() override { log.add("importAudio"); }
  void importBackgroundMusic() override { log.add("importBackgroundMusic"); }
  void exportComposition(const QString& id) override { log.add("exportComposition", id); }
  void exportRange(TimeRange range) override { log.add("exportRange", range); }
  void changeSpeakerOf(UnitRange words, const TranscriptSegment& segment, QQuickItem*, QRectF) override {
    // An empty range is noted as "nameSpeaker" with the speaker alone, any other as
    // "changeSpeakerOf" with the words first. The item and the rectangle are left out of the log.
    words.isEmpty() ? log.add("nameSpeaker", segment.speakerId)
                    : log.add("changeSpeakerOf", words, segment.speakerId);
  }
  bool hasHelp(EditorHelp help) const override { return helps.contains(help); }
  // Noted as the enum's number, as CallLog has no overload for the enum itself.
  void openHelp(EditorHelp help) override { log.add("openHelp", int(help)); }
};

class FakeOutputMeterSource : public OutputMeterSource {
 public:
  CallLog log;
  std::optional<ApiOutputMeter> reading;

  Task<std::optional<ApiOutputMeter>> readOutputMeter() override {
    // The reading is copied at the call, so a read that is held still answers the old value after
    // resetOutputClip.
    return log.answer(reading, "readOutputMeter");
  }
  Task<> resetOutputClip() override {
    log.add("resetOutputClip");
    // Later reads answer nothing until a test sets a new reading.
    reading.reset();
    co_return;
  }
};
