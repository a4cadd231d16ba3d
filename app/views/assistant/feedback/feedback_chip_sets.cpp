/*
 * Looks up fixed labels by subject and vote in a table that is built on the first call and kept
 * from then on.
 */
#include "app/views/assistant/feedback/feedback_chip_sets.h"

#include <QHash>

QStringList FeedbackChipSets::tags(const QString& context, const QString& signal) {
  struct Sets {
    QStringList positive, negative;
  };
  static const QHash<QString, Sets> kSets{
      {"assistant",
       {{"Accurate edits", "Saved me time", "Easy to use", "Great quality"},
        {"Wrong edits", "Missing context", "Too slow", "Confusing"}}},
      {"mixer",
       {{"Balanced levels", "Easy to use", "Saved me time", "Great quality"},
        {"Levels off", "Hard to control", "Too slow", "Confusing"}}},
      {"velmor",
       {{"Clearer voice", "Great quality", "Easy to use", "Saved me time"},
        {"Sounds unnatural", "Not enough effect", "Too slow", "Confusing"}}},
      {"effects",
       {{"Cleaner sound", "Great quality", "Easy to use", "Saved me time"},
        {"Didn't help", "Too aggressive", "Too slow", "Confusing"}}}};
  // An unknown context gives two empty lists, so a valid vote finds nothing there either. Both
  // keys are compared exactly: "Mixer" is not "mixer", and an empty vote gives no labels.
  const Sets sets = kSets.value(context);
  return signal == u"positive" ? sets.positive : signal == u"negative" ? sets.negative : QStringList();
}
