/*
 * Serves the transcript editor from a sample recording in the real engine. The constructor starts
 * open(), which fetches the engine, loads the words and then emits readyChanged. Most edits go
 * through edit(), which runs one engine call at a time and then refreshes the snapshot that the
 * viewer draws. Playback keeps its own state here and polls the engine while it runs. The work is
 * done in coroutines that may resume after the object is gone, so they keep a QPointer and check
 * it before they touch members again.
 */
#include "gallery/transcript/gallery_transcript.h"

#include "gallery/editor/sample_recording.h"
#include "gallery/transcript/gallery_word_timing.h"
#include "ui_kit/views/editor/model/keys/editor_keys.h"
#include "ui_kit/views/editor/word_timing/fix_word_timing_dialog.h"
#include "ui_kit/window/window_services.h"

using namespace std::chrono_literals;

// Returns before the engine is there; what needs it has to wait for readyChanged.
GalleryTranscript::GalleryTranscript(QObject* parent) : TranscriptViewerDelegate(parent) {
  launch(open(), "opening the sample recording");
}

Task<> GalleryTranscript::open() {
  const QPointer self(this);
  const SampleRecording sample = co_await SampleRecording::open(folder_.path());
  if (!self) co_return;
  engine_ = sample.engine;
  cache_ = sample.waveforms;
  cacheChanges_ = cache_.changes();
  // Runs whenever the cache reports a change, so it checks the pointer as well.
  cacheChanges_.listen([self](quint64) {
    if (self) Q_EMIT self->waveformChanged();
  });
  // Comes before the signal, so that those who hear readyChanged find the words already loaded.
  co_await refresh();
  if (self) Q_EMIT readyChanged();
}

// What is shown

Task<> GalleryTranscript::refresh(std::optional<UndoRedoEventType> event) {
  const QPointer self(this);
  // Sends the ids of the blocks already held, so that the answer can refer to those and bring only
  // new ones in full.
  ApiTranscriptBlocks blocks = co_await engine_->getTranscriptBlocks(transcript_.blockIds(), false);
  if (!self) co_return;
  // The samples are chosen once, while there are no topics yet. That needs the whole transcript,
  // so a snapshot is built just for this. Only then can the new blocks be marked and the real
  // snapshot be made from them; blocks that were kept have their marks already.
  if (topics_.isEmpty()) chooseSamples(transcript_.updated(blocks));
  for (ApiTranscriptBlock& block : blocks.newBlocks) addSamples(block);
  transcript_ = transcript_.updated(blocks);
  Q_EMIT dataChanged(event);
}

// Marks words 60 to 65 as music and gives words 2, 72, 142 and 212 a topic, as far as the
// recording has them. Ids are stored and not positions, so a mark stays with its word when edits
// move it.
void GalleryTranscript::chooseSamples(const TranscriptSnapshot& all) {
  for (quint32 i = 60; i < 66 && i < all.size(); i++) music_ << all[i].id();
  const QStringList titles = {"What John Dashwood had", "A cold heart", "Amiability", "The same again"};
  for (int i = 0; i < titles.size(); i++)
    if (const quint32 at = quint32(i) * 70 + 2; at < all.size()) topics_[all[at].id()] = titles[i];
}

void GalleryTranscript::addSamples(ApiTranscriptBlock& block) const {
  const auto size = block.unitIds.size();
  // Makes both lists as long as the units, since the loop writes to them by index; added entries
  // are zero.
  block.flags.resize(size);
  block.topics.resize(size);
  for (qsizetype i = 0; i < size; i++) {
    if (music_.contains(block.unitIds[i])) block.flags[i] |= quint16(TranscriptFlag::Music);
    const QString topic = topics_.value(block.unitIds[i]);
    if (topic.isEmpty()) continue;
    block.names << topic;
    // The size after adding, so one above the topic's position in names: the third name is stored
    // as 3. This leaves 0 free for words without a topic.
    block.topics[i] = quint16(block.names.size());
  }
}

Task<TranscriptSnapshot> GalleryTranscript::getOriginalTranscript() {
  const ApiTranscriptBlocks blocks = co_await engine_->getTranscriptBlocks({}, true);
  // Starts from an empty snapshot and adds no samples, so the original has neither the music nor
  // the topics, and transcript_ stays as it is.
  co_return TranscriptSnapshot().updated(blocks);
}

Task<QHash<QString, SpeakerContact>> GalleryTranscript::loadSpeakerContacts(QSet<QString> speakerIds) {
  co_return SampleRecording::contactsOf(speakerIds);
}

QColor GalleryTranscript::getSpeakerColor(const QString& speakerId,
                                          const std::optional<SpeakerContact>&) const {
  return SampleRecording::colorOf(speakerId);
}

// Playback

void GalleryTranscript::togglePlayback() { launch(play(!isPlaying_), "playing"); }

// The engine is told first, and the state changes when it has answered. While playing, a timer
// polls ten times a second; assigning an empty timer ends that. Also called from poll() when the
// engine has stopped by itself.
Task<> GalleryTranscript::play(bool plays) {
  const QPointer self(this);
  if (plays)
    co_await engine_->playAudio();
  else
    co_await engine_->pauseAudio();
  if (!self) co_return;
  isPlaying_ = plays;
  if (plays) sync_.resumePlaybackFollow();
  poll_ = plays ? SystemClock::instance().every(100ms, [this] { launch(poll(), "following playback"); })
                : Clock::Timer();
  Q_EMIT isPlayingChanged();
}

void GalleryTranscript::showPosition(Seconds position, std::optional<qint64> stateIndex, bool isSeek) {
  if (isSeek) return showSeek(position, stateIndex);
  position_ = position;
  // Stores the new word and compares it with the old one. Polls that find words 20, 20 and 21 emit
  // twice and not three times.
  if (std::exchange(stateIndex_, stateIndex) != stateIndex) Q_EMIT playbackTicked(stateIndex);
}

// Only records what somebody else's player does: it neither calls the engine nor starts the timer,
// unlike play().
void GalleryTranscript::showPlaying(bool plays) {
  if (std::exchange(isPlaying_, plays) != plays) Q_EMIT isPlayingChanged();
}

Task<> GalleryTranscript::poll() {
  const QPointer self(this);
  const PlaybackSnapshot now = co_await engine_->playbackSnapshot();
  // Playback may have been paused while the engine answered. A late answer must not move the
  // position after that.
  if (!self || !isPlaying_) co_return;
  const auto word = now.currentUnitIndex ? std::optional(qint64(*now.currentUnitIndex)) : std::nullopt;
  showPosition(Seconds(now.positionSeconds), word, false);
  // The engine came to a stop without being told, for example at the end, so the state and the
  // timer have to follow.
  if (!now.isPlaying) co_await play(false);
}

// Turns the word's index into its start in the edited recording, seeks there and only then reports
// the new place. If the object is gone by then, the result is Cancelled and playback isn't
// started.
Task<EditResult> GalleryTranscript::goToStateIndex(qint64 stateIndex, bool startPlayback) {
  const QPointer self(this);
  const double start = co_await engine_->getUnitCumulativeStartTime(quint64(stateIndex));
  co_await engine_->seekAudio(start);
  if (!self) co_return EditResult::Cancelled;
  showSeek(Seconds(start), stateIndex);
  if (startPlayback) co_await play(true);
  co_return EditResult::Applied;
}

void GalleryTranscript::showSeek(Seconds position, std::optional<qint64> stateIndex) {
  position_ = position;
  stateIndex_ = stateIndex;
  // Sent even if the word is the same as before, since the position within it may differ.
  Q_EMIT seeked(position, stateIndex);
}

// Edits

template <class Change>
Task<EditResult> GalleryTranscript::edit(Change change) {
  // One edit at a time: a second one is refused and not queued. This line has to stay above the
  // guard, or a refused call would clear the flag of the edit that is still running.
  if (std::exchange(isEditing_, true)) co_return EditResult::Refused;
  const QPointer self(this);
  // Clears the flag on every way out, an exception included, and only if the object still exists.
  const auto ended = qScopeGuard([self] {
    if (self) self->isEditing_ = false;
  });
  const OrvoEditorHandle engine = *engine_;
  const quint64 composition = (co_await engine.getActiveCommitId()).value_or(0);
  bool worked = true;
  try {
    // The change was taken by value, so the lambda with its captures lives in this coroutine until
    // the engine is done.
    co_await change(engine, composition);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("The engine refused an edit"), error);
    worked = false;
  }
  // Done after a failure too, so that the view shows what the engine really holds. The flag is
  // still set meanwhile.
  if (self) co_await refresh();
  co_return worked ? EditResult::Applied : EditResult::Failed;
}

Task<EditResult> GalleryTranscript::deleteAtIndices(UnitRange words, std::optional<qint64>) {
  return edit([=](const auto& engine, quint64 composition) {
    return engine.deleteRangeAndCommit(words.first, words.last(), composition);
  });
}

Task<SpeechResult> GalleryTranscript::replaceAtIndices(UnitRange words, QString text, bool regenerateAudio) {
  const QPointer self(this);
  // Doesn't go through edit(): the engine answers with a group of pending changes, which is
  // accepted or discarded later. Without a group the replacement has failed.
  const auto group = co_await engine_->textOnlyReplace(words.first, words.last(), text);
  if (!self || !group) co_return SpeechResult{.outcome = EditResult::Failed};
  // Nobody speaks here: there are takes to choose from, but they all sound alike.
  if (regenerateAudio) takes_[{*group}] = {.groupId = {*group}, .count = 3, .replacedWordCounts = {1, 2, 1}};
  co_await refresh();
  co_return SpeechResult();
}

Task<EditResult> GalleryTranscript::resetUnits(QList<UnitId> originals, UnitRange words) {
  return edit([=, units = valuesOf(originals)](const auto& engine, quint64 composition) {
    return engine.resetRangeAndCommit(words.first, words.last(), units, composition);
  });
}

Task<EditResult> GalleryTranscript::restoreUnits(TranscriptRestoreTarget target) {
  const auto at = quint32(target.insertAtStateIndex);
  // Without a range to replace, the words are inserted: a target at 12 gives the empty range from
  // 12 to 12.
  const UnitRange replaced = target.replaceRange.value_or(UnitRange{at, at});
  return edit([=, words = valuesOf(target.unitIds)](const auto& engine, quint64 composition) {
    return engine.restoreWordsAndCommit(words, replaced.first, replaced.end, composition);
  });
}

Task<EditResult> GalleryTranscript::insertSilence(qint64 stateIndex) {
  return edit([=](const auto& engine, quint64 composition) {
    return engine.insertSilenceAndCommit(stateIndex, 500, composition);
  });
}

Task<EditResult> GalleryTranscript::resizeSilence(qint64 stateIndex, Milliseconds length) {
  return edit([=](const auto& engine, quint64 composition) {
    return engine.resizeSilenceAndCommit(stateIndex, length.count(), composition);
  });
}

Task<EditResult> GalleryTranscript::setParagraphStart(qint64 stateIndex, bool starts) {
  return edit([=](const auto& engine, quint64 composition) {
    return engine.setParagraphStartAndCommit(stateIndex, starts, composition);
  });
}

Task<EditResult> GalleryTranscript::separateMusic(UnitRange words) {
  // The engine isn't asked for anything; the words just lose their mark. Their ids have to be read
  // before the snapshot is emptied below.
  for (quint32 i = words.first; i < words.end; i++) music_.remove(transcript_[i].id());
  // An empty snapshot holds no block ids, so the refresh gets every block as new and marks it
  // again. Otherwise the kept blocks would go on showing the music.
  transcript_ = TranscriptSnapshot();
  co_await refresh();
  co_return EditResult::Applied;
}

Task<> GalleryTranscript::openFixWordTimingDialog(qint64 stateIndex) {
  const QPointer self(this);
  // Shared, because the dialog and this coroutine both use it across the waits. It gets the
  // snapshot as it is now.
  const auto word = std::make_shared<GalleryWordTiming>(*engine_, transcript_, quint32(stateIndex));
  connect(this, &GalleryTranscript::waveformChanged, word.get(),
          &FixWordTimingDialogActions::waveformChanged);
  co_await word->load();
  // Without a result nothing is applied. The refresh follows in either case.
  if (const auto result = co_await showFixWordTimingDialog(word)) co_await word->apply(*result);
  if (self) co_await refresh();
}

void GalleryTranscript::undo() { launch(step(UndoRedoEventType::Undo), "undoing"); }
void GalleryTranscript::redo() { launch(step(UndoRedoEventType::Redo), "redoing"); }

Task<> GalleryTranscript::step(UndoRedoEventType event) {
  const QPointer self(this);
  if (event == UndoRedoEventType::Undo)
    co_await engine_->undo();
  else
    co_await engine_->redo();
  // The event travels with dataChanged, so that listeners can tell an undo or a redo from an edit.
  if (self) co_await refresh(event);
}

// Pending edits

void GalleryTranscript::selectGroup(std::optional<GroupId> group) {
  // Selecting the same group again sends no signal.
  if (group == selected_) return;
  selected_ = group;
  Q_EMIT selectedGroupChanged(group);
}

void GalleryTranscript::proposeDeletion(int first, int last) {
  // Takes all it needs as parameters, which are copied into the coroutine. Captures would be lost
  // with the lambda itself when this function returns, while the task is still running.
  const auto propose = [](GalleryTranscript* self, quint64 from, quint64 to) -> Task<> {
    // The call without a commit leaves a pending group, so the composition isn't needed.
    co_await self->edit([=](const auto& engine, quint64) { return engine.deleteRange(from, to); });
  };
  launch(propose(this, first, last), "proposing a deletion");
}

Task<EditResult> GalleryTranscript::acceptGroup(GroupId group) {
  // The group ends with this edit, so it mustn't stay selected.
  selectGroup({});
  return edit([=](const auto& engine, quint64 composition) {
    return engine.acceptGroupAndCommit(group.value, composition);
  });
}

Task<EditResult> GalleryTranscript::discardGroup(GroupId group) {
  selectGroup({});
  return edit([=](const auto& engine, quint64 composition) {
    return engine.rejectGroupAndCommit(group.value, composition);
  });
}

Task<std::optional<GroupId>> GalleryTranscript::retargetPendingDelete(GroupId group, UnitRange words) {
  const QPointer self(this);
  // There is no call that moves a group: the old one is rejected and a new one made, so the id
  // changes and callers have to go on with the one returned.
  co_await engine_->rejectGroup(group.value);
  const auto moved = co_await engine_->deleteRange(words.first, words.last());
  if (!self) co_return std::nullopt;
  // Before the selection, so that the new group is in the snapshot when listeners look for it. It
  // is also needed when no new group came, since the old one is gone.
  co_await refresh();
  if (!moved) co_return std::nullopt;
  selectGroup(GroupId{*moved});
  co_return GroupId{*moved};
}

void GalleryTranscript::selectTtsPreview(GroupId group, int take) {
  // Creates an entry if the group has none yet.
  takes_[group].selected = take;
  Q_EMIT previewsChanged();
}

Task<SpeechResult> GalleryTranscript::regenerateTtsPreviews(GroupId) {
  co_return SpeechResult{.outcome = EditResult::Failed, .isOffline = true};
}

Task<std::optional<TimeRange>> GalleryTranscript::playTtsPreviewVariant(GroupId, int) {
  // The same two seconds from the start for every group and take.
  co_return TimeRange{Seconds(0), Seconds(2)};
}

Task<> GalleryTranscript::endTtsPreviewSession(GroupId) { co_return; }

// Copying

Task<EditResult> GalleryTranscript::copyUnitsForStateRange(UnitRange words, QString copyId,
                                                           QString textPreview) {
  copied_.clear();
  // Keeps ids, so edits between copying and pasting don't shift what is pasted.
  for (const TranscriptUnit& unit : transcript_.units(words)) copied_ << unit.id();
  copyId_ = copyId;
  copiedText_ = textPreview;
  Q_EMIT copyBufferChanged();
  co_return EditResult::Applied;
}

Task<EditResult> GalleryTranscript::pasteCopiedUnitsAfter(std::optional<qint64> stateIndex) {
  // Pastes after the given word, else after the one where playback stands, else after word 0. With
  // no index and playback at 37 this is 37.
  const qint64 after = stateIndex.value_or(stateIndex_.value_or(0));
  // The ids are copied into the lambda, so copying something else meanwhile doesn't change this
  // paste.
  return edit([=, units = copied_](const auto& engine, quint64 composition) {
    return engine.copyUnitsToPositionAndCommit(units, after, composition);
  });
}

Task<EditResult> GalleryTranscript::pasteCopiedUnitsReplacing(UnitRange words) {
  return edit([=, units = copied_](const auto& engine, quint64 composition) {
    return engine.replaceWithUnitsAndCommit(words.first, words.last(), units, composition);
  });
}

Task<SpeechResult> GalleryTranscript::pasteInpaintAfter(std::optional<qint64>, QString) {
  co_return SpeechResult{.outcome = EditResult::Failed, .isOffline = true};
}

Task<SpeechResult> GalleryTranscript::pasteInpaintReplacing(UnitRange, QString) {
  co_return SpeechResult{.outcome = EditResult::Failed, .isOffline = true};
}

// Imported sound

void GalleryTranscript::importSound() {
  // Only announces an import; the file is read when a place for it is chosen.
  pendingImport_ = true;
  Q_EMIT pendingImportReady();
}

Task<EditResult> GalleryTranscript::insertStagedAudioAtPosition(qint64 stateIndex) {
  pendingImport_ = false;
  // The sound has to become a unit first, because the insertion below takes that unit's id.
  const quint64 unit = co_await engine_->importAudioAsUnitFromPath(
      folder_.filePath(QStringLiteral("working.wav")), QStringLiteral("Jingle.wav"));
  co_return co_await edit([=](const auto& engine, quint64 composition) {
    return engine.insertUnitAndCommit(unit, stateIndex, composition);
  });
}

Task<EditResult> GalleryTranscript::moveImport(UnitId unit, qint64 stateIndex) {
  return edit([=](const auto& engine, quint64 composition) {
    return engine.moveUnitAndCommit(unit.value, stateIndex, composition);
  });
}

Task<EditResult> GalleryTranscript::removeImport(UnitId unit) {
  return edit([=](const auto& engine, quint64 composition) {
    return engine.removeUnitAndCommit(unit.value, composition);
  });
}

// The window

void GalleryTranscript::serve(EditorTranscriptViewerArea* viewer) {
  std::vector<TranscriptUnitAnnotation> breaths;
  // Words 24, 84, 144 and so on get a breath. The index serves as key, and the word's id ties the
  // note to it.
  for (quint32 i = 24; i < transcript_.size(); i += 60) {
    const QString key = QString::number(i);
    breaths.push_back({.id = {i, {transcript_[i].id()}, key}, .label = QStringLiteral("0.3 s breath")});
  }
  viewer->setAnnotations(std::move(breaths));
  // Comes before the handlers that are added late. While the user types, keys are left to the text
  // field. The handler keeps the viewer's pointer, so its registration is stored here and replaced
  // when another viewer is served.
  keys_ =
      WindowServices::of(viewer->window()).keys->addEarly([this, viewer](const QKeyEvent& key, bool typing) {
        return !typing && useKey(key, viewer->keys());
      });
}

// Undo, redo and playback belong to this object, and every other command goes to the viewer's own.
// A known command counts as used whatever comes of it. A key without a command counts only if it
// types text that the viewer accepts.
bool GalleryTranscript::useKey(const QKeyEvent& key, KeyCommands& keys) {
  const auto command = EditorKeys::commandFor(key);
  if (!command) {
    const QString text = EditorKeys::typedText(key);
    return !text.isEmpty() && keys.handleTypedText(text);
  }
  if (*command == EditorCommand::Undo)
    undo();
  else if (*command == EditorCommand::Redo)
    redo();
  else if (*command == EditorCommand::TogglePlayback)
    togglePlayback();
  else
    keys.run(*command);
  return true;
}
