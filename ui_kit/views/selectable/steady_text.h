#pragma once

#include "ui_kit/views/selectable/seen_words.h"

class TranscriptSurface;

/// Keeps the text in place while it changes: the word in somebody's hand, or else the line at the top. Where
/// words have to move, a press that was on its way means what stood there.
class SteadyText {
 public:
  SteadyText(TranscriptSurface& surface, TranscriptFlow& flow, Clock& clock);

  /// Lets something change how the same words are laid out.
  template <class Change>
  void keep(Change change) {
    const Anchor top = anchorAt(topWord());
    change();
    keepAt(top);
  }
  /// Shows other words, and tells where they differ.
  ShownTranscript::Differences setTranscript(const ShownTranscript& next);
  SeenWords& seen() { return seen_; }

 private:
  /// A word, and how far below its line the view begins.
  struct Anchor {
    std::optional<int> word;
    double above = 0;
    double height = 0;  ///< of all the text
  };
  /// How the text stood before an edit, and after it.
  struct Step {
    QList<quint64> blocks;  ///< The older text itself may take many megabytes.
    int words = 0;
    double from = 0, to = 0;
  };

  std::optional<int> heldWord();
  std::optional<int> topWord();
  Anchor anchorAt(std::optional<int> word);
  void keepAt(const Anchor& anchor);
  void goBack(const ShownTranscript& older, double before);

  TranscriptSurface& surface_;
  TranscriptFlow& flow_;
  SeenWords seen_;
  std::vector<Step> steps_;
};
