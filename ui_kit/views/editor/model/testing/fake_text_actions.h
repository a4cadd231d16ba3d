/*
 * Takes the requests that the transcript's text makes and notes them, with prepared answers for
 * those that return something. Edits share one helper that answers log.result, while questions
 * about takes, trims and the clipboard are answered from public fields. No request changes these
 * fields, so a test has to set up each state before it asks. Requests without an answer to wait
 * for are noted at once and ignore log.hold.
 */
#pragma once

#include "ui_kit/views/editor/model/testing/call_log.h"
#include "ui_kit/views/editor/model/text_actions.h"

/// Notes what the text asks for: "deleteWords 3-5".
class FakeTextActions : public TextActions {
 public:
  CallLog log;
  bool copiedUnits = false;
  bool clipboardText = false;
  bool resettable = true;
  // The count that correctAllOccurrences gives for any text.
  int occurrences = 1;
  QHash<GroupId, EditorPreviewState> previews;
  QHash<GroupId, TranscriptDeletionTrim> trims;
  // Answered for every group and take alike; while it is empty, playTake reports no range.
  std::optional<TimeRange> takeRange;

  void wordTapped(int word) override { log.add("wordTapped", word); }
  // Leaves no trace in the log, so expected lists of calls don't have to mention it.
  void interactionBegins() override {}
  // Only the word is noted, not the point, so checks don't depend on layout.
  void showMusicTooltip(QPointF, int word) override { log.add("showMusicTooltip", word); }
  void explainPendingEdit() override { log.add("explainPendingEdit"); }

  // Noted with the first and last word, as in "deleteWords 3-5". The transcript is not touched,
  // and the answer is log.result.
  Task<EditResult> deleteWords(WordRange words) override { return edit("deleteWords", words); }
  Task<EditResult> copyWords(WordRange words) override { return edit("copyWords", words); }
  Task<EditResult> cutWords(WordRange words) override { return edit("cutWords", words); }
  bool hasCopiedUnits() const override { return copiedUnits; }
  bool hasClipboardText() const override { return clipboardText; }
  Task<EditResult> pasteAfter(WordRange words) override { return edit("pasteAfter", words); }
  Task<EditResult> pasteViaSpeechAfter(WordRange words) override {
    return edit("pasteViaSpeechAfter", words);
  }
  Task<EditResult> insertSilence(WordRange words) override { return edit("insertSilence", words); }
  Task<EditResult> resizeSilence(int word, Milliseconds length) override {
    // Word 4 resized to 300 milliseconds gives "resizeSilence 4 300".
    return edit("resizeSilence", word, length);
  }
  bool canReset() const override { return resettable; }
  Task<EditResult> reset(WordRange words) override { return edit("reset", words); }
  void fixWordTiming(WordRange words) override { log.add("fixWordTiming", words); }
  void changeSpeaker(WordRange words, QRectF) override { log.add("changeSpeaker", words); }
  void exportClip(WordRange words) override { log.add("exportClip", words); }
  // Any range gets a default span and never an empty optional, so the case without a span can't be
  // set up through this fake.
  std::optional<VolumeSpan> volumeSpan(WordRange) const override { return VolumeSpan(); }

  Task<EditResult> correct(WordRange words, QString text, bool regenerateAudio) override {
    // The new text is noted without quotes, between the range and the flag: "correct 3-5 good day
    // true".
    return edit("correct", words, text, regenerateAudio);
  }
  void expectSpeech(WordRange words) override { log.add("expectSpeech", words); }
  Task<EditResult> correctAll(QString from, QString to, bool regenerateAudio) override {
    return edit("correctAll", from, to, regenerateAudio);
  }
  Task<int> correctAllOccurrences(QString text) override {
    return log.answer(occurrences, "correctAllOccurrences", text);
  }

  void selectGroup(GroupId group) override { log.add("selectGroup", group); }
  void acceptGroup(GroupId group) override { log.add("acceptGroup", group); }
  void discardGroup(GroupId group) override { log.add("discardGroup", group); }
  // Holds for every change, so restoring is on offer wherever the caller asks.
  bool canRestore(ChangeId) const override { return true; }
  void restoreChange(ChangeId change) override { log.add("restoreChange", change); }

  std::optional<EditorPreviewState> takes(GroupId group) const override {
    const auto found = previews.constFind(group);
    // Keeps a group without an entry apart from one with a default state; the former gives an
    // empty optional. Looking up with constFind also adds no entry.
    return found == previews.constEnd() ? std::nullopt : std::optional(*found);
  }
  // The choice is noted, but the state in previews stays as it was. To show another take as
  // selected, change the entry there.
  void selectTake(GroupId group, int take) override { log.add("selectTake", group, take); }
  void regenerateTakes(GroupId group) override { log.add("regenerateTakes", group); }
  Task<std::optional<TimeRange>> playTake(GroupId group, int take) override {
    return log.answer(takeRange, "playTake", group, take);
  }
  Task<> endTakes(GroupId group) override {
    // Ends without waiting for log.hold, whereas playTake does wait.
    log.add("endTakes", group);
    co_return;
  }

  std::optional<TranscriptDeletionTrim> deletionTrim(GroupId group) const override {
    const auto found = trims.constFind(group);
    // Same lookup as in takes: a group without an entry has no trim to show.
    return found == trims.constEnd() ? std::nullopt : std::optional(*found);
  }
  // Moves and the end of a drag carry the words reached so far, and a cancelled one only the
  // group. None of them alters trims.
  void trimMoved(GroupId group, UnitRange words) override { log.add("trimMoved", group, words); }
  void trimEnded(GroupId group, UnitRange words) override { log.add("trimEnded", group, words); }
  void trimCancelled(GroupId group) override { log.add("trimCancelled", group); }

 private:
  template <class... Parts>
  Task<EditResult> edit(const char* name, const Parts&... parts) {
    // The way for all edits of this fake, so setting log.result to a refusal makes every one of
    // them fail, and log.hold keeps them waiting.
    return log.answer(log.result, name, parts...);
  }
};
