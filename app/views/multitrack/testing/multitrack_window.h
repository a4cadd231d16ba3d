#pragma once

#include "app/testing/account_in_use.h"
#include "bridge/engine_bridge.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"
#include "testing/shoot_both.h"

/// The real engine. It needs a process of its own.
struct EngineInUse {
  EngineInUse() { resultOf(EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so")))); }
};

/// Files of some seconds, each with another part of the talk.
inline QStringList speakInTurns(const TemporaryFolder& folder, int tracks, int seconds) {
  QStringList paths;
  for (int i = 0; i < tracks; i++) {
    const QString path = folder.path(QStringLiteral("Guest %1.wav").arg(i + 1));
    const QString turns =
        QStringLiteral("volume=0.001:enable='eq(mod(floor((t+%1)/4),2),0)'").arg(i % 2 * 4 + i % 3);
    if (i < 4)
      QProcess::execute("ffmpeg", {"-v", "error", "-y", "-f", "g722", "-ss", QString::number(i), "-i",
                                   "/usr/share/asterisk/sounds/en_US_f_Allison/demo-instruct.g722", "-t",
                                   QString::number(seconds), "-af", turns, path});
    else
      QFile::copy(paths[i % 4], path);
    paths << path;
  }
  return paths;
}

/// The multitrack page in a window, for tracks in which somebody talks in turns.
struct MultitrackWindow : EngineInUse, AccountInUse {
  std::unique_ptr<ViewDriver> page;

  MultitrackCubit& multitrack() { return *account->multitrack(); }

  void import(const QStringList& paths) {
    if (const auto failure = resultOf(multitrack().importFiles(paths, {})))
      throw std::runtime_error(failure->toStdString());
  }
  void openPage(QSize size = {1300, 768}) {
    page = std::make_unique<ViewDriver>("MultitrackViews", "MultitrackEditorPage",
                                        QVariantMap{{"account", QVariant::fromValue(account.get())}}, size);
    if (!page->waitFor([this] { return multitrack().isReady(); }, 60'000))
      throw std::runtime_error("the tracks didn't open");
  }
  /// Until every lane in view has its waveform.
  bool draws() {
    return page->waitFor(
        [this] {
          const auto peaks = multitrack().peaks()->peaksOf(multitrack().tracks().first().id);
          return !peaks.waveform.isEmpty() &&
                 std::ranges::all_of(peaks.waveform, [](const TimelineWaveformSlot& slot) {
                   return slot.status == TimelineWaveformStatus::Ready;
                 });
        },
        30'000);
  }
};
