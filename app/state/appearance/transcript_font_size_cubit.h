/*
 * Makes the text size the cubit's whole state, which QML reads and writes through one property.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include "core/state/cubit.h"
#include "core/state/preferences.h"

/// The size of the transcript's text in pixels.
class TranscriptFontSizeCubit : public Cubit<double> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(double fontSize READ fontSize WRITE setFontSize NOTIFY stateChanged)

 public:
  // 16 holds until load() finds a usable size or somebody sets another.
  explicit TranscriptFontSizeCubit(Preferences& preferences) : Cubit(16.0), preferences_(preferences) {}

  double fontSize() const { return state(); }
  void load();
  void setFontSize(double size);

 private:
  Preferences& preferences_;
};
