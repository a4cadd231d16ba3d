/*
 * Holds the latest output levels, loudness and clip mark as properties for QML, refreshed from a
 * source while `playing` is set. Stopping drops the levels to zero but keeps the loudness and the
 * mark. A new source changes none of the values until its first reading.
 */
#pragma once

#include <QPointer>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/model/page/output_meter_source.h"

/// Reads the output's level while it plays. Once it was too loud it says so until clearClip().
class OutputMeter : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(OutputMeterSource* source READ source WRITE setSource NOTIFY sourceChanged)
  Q_PROPERTY(bool playing READ isPlaying WRITE setPlaying NOTIFY playingChanged)
  /// From 0 to 1.
  Q_PROPERTY(double left READ left NOTIFY levelChanged)
  Q_PROPERTY(double right READ right NOTIFY levelChanged)
  Q_PROPERTY(bool clipped READ isClipped NOTIFY clippedChanged)
  /// In LUFS, as people read it.
  Q_PROPERTY(QString shortTerm READ shortTerm NOTIFY loudnessChanged)
  Q_PROPERTY(QString integrated READ integrated NOTIFY loudnessChanged)

 public:
  // QML creates the element through this one; the other takes a clock of the caller's choice.
  explicit OutputMeter(QObject* parent = nullptr) : OutputMeter(SystemClock::instance(), parent) {}
  explicit OutputMeter(Clock& clock, QObject* parent = nullptr) : QObject(parent), clock_(clock) {}

  OutputMeterSource* source() const { return source_; }
  void setSource(OutputMeterSource* source);
  bool isPlaying() const { return playing_; }
  void setPlaying(bool playing);

  double left() const { return left_; }
  double right() const { return right_; }
  bool isClipped() const { return clipped_; }
  QString shortTerm() const { return formatLufs(shortTerm_); }
  QString integrated() const { return formatLufs(integrated_); }
  // Returns at once; the mark goes when the source has finished its reset.
  Q_INVOKABLE void clearClip() { launch(clear(), "clearing the mark of clipping"); }

  /// "−23.5", and a dash for nothing.
  static QString formatLufs(std::optional<double> loudness);

 Q_SIGNALS:
  void sourceChanged();
  void playingChanged();
  // Sent for each reading, even if the levels are the same. The clip and loudness signals wait for
  // a change.
  void levelChanged();
  void clippedChanged();
  void loudnessChanged();

 private:
  Task<> read();
  Task<> clear();
  void show(const ApiOutputMeter& reading);
  void showLevels(double left, double right);
  void setClipped(bool clipped);

  // Not owned, so it must outlive the meter.
  Clock& clock_;
  // Turns null when the source is destroyed, and reads then end at once.
  QPointer<OutputMeterSource> source_;
  // Holds the repeating timer while playing, and an empty one otherwise.
  Clock::Timer reads_;
  // `isReading_` is set from the start of a read until it resumes, so that reads don't overlap.
  bool playing_ = false, isReading_ = false, clipped_ = false;
  double left_ = 0, right_ = 0;
  // Empty until a reading brings a value, which shows as a dash.
  std::optional<double> shortTerm_, integrated_;
};
