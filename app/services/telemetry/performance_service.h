/*
 * Wraps an asynchronous operation in a report span without changing what its caller gets. A public
 * track method starts the span through begin, adds the tags or measurements it knows beforehand,
 * and hands span and body to the private track, which awaits the body and ends the span as
 * finished or failed. Quitting works differently: startQuit gives the span itself to the caller,
 * who decides when it ends, and flushForQuit sends what is queued.
 */
#pragma once

#include "core/reports/crash_reporter.h"

/// Measures the long operations that matter to users, and passes their results and failures through
/// unchanged.
///
///   co_await PerformanceService::trackExport([=] { return exporter->run(format); }, "mp3");
class PerformanceService {
 public:
  // Not a coroutine itself: it fills in the span at once and returns the task of track. The other
  // public wrappers do the same, so their reference parameters are read before they return and
  // needn't outlive the call.
  template <class Body>
  static std::invoke_result_t<Body> trackEditorOpen(Body body, bool coldStart) {
    ReportSpan span = begin("editorOpen");
    span.setTag(QStringLiteral("cold_start"), coldStart ? QStringLiteral("true") : QStringLiteral("false"));
    return track(std::move(span), std::move(body));
  }
  template <class Body>
  static std::invoke_result_t<Body> trackOpenProject(Body body, int sessionFiles) {
    ReportSpan span = begin("openProject");
    span.setMeasurement(QStringLiteral("session_file_count"), sessionFiles);
    return track(std::move(span), std::move(body));
  }
  template <class Body>
  static std::invoke_result_t<Body> trackMusicDetection(Body body) {
    return track(begin("musicDetection"), std::move(body));
  }
  template <class Body>
  static std::invoke_result_t<Body> trackAudioTranscode(Body body, const QString& inputFormat,
                                                        qint64 inputBytes) {
    ReportSpan span = begin("audioTranscode");
    span.setTag(QStringLiteral("input_format"), inputFormat);
    // A double holds whole numbers exactly up to 2^53, far above the size of a real file.
    span.setMeasurement(QStringLiteral("input_size_bytes"), double(inputBytes), QStringLiteral("byte"));
    return track(std::move(span), std::move(body));
  }
  template <class Body>
  static std::invoke_result_t<Body> trackRecordingUpload(Body body, qint64 bytes) {
    ReportSpan span = begin("recordingUpload");
    span.setMeasurement(QStringLiteral("file_size_bytes"), double(bytes), QStringLiteral("byte"));
    return track(std::move(span), std::move(body));
  }
  template <class Body>
  static std::invoke_result_t<Body> trackExport(Body body, const QString& outputFormat) {
    ReportSpan span = begin("exportNormalized");
    span.setTag(QStringLiteral("output_format"), outputFormat);
    return track(std::move(span), std::move(body));
  }
  template <class Body>
  static std::invoke_result_t<Body> trackTtsRegeneration(Body body) {
    return track(begin("ttsRegeneration"), std::move(body));
  }

  /// The measurement of the program's end. Always reported.
  static ReportSpan startQuit(const QString& route) {
    ReportSpan span = CrashReporter::instance().startSpan(QStringLiteral("app.quit"),
                                                          QStringLiteral("app.lifecycle"), true);
    span.setTag(QStringLiteral("quit.route"), route);
    return span;
  }
  /// Sends what is queued before the process ends.
  static Task<> flushForQuit() { return CrashReporter::instance().flush(); }

 private:
  static ReportSpan begin(const char* name) {
    return CrashReporter::instance().startSpan(QString::fromLatin1(name), QStringLiteral("task"));
  }
  // Span and body are taken by value so that they live in the coroutine's frame. A lambda's
  // captures belong to the lambda object, and a task made by it may still read them after a
  // suspension, so the body must outlive its task.
  template <class Body>
  static std::invoke_result_t<Body> track(ReportSpan span, Body body) {
    try {
      // A Task<> yields nothing that could be kept in a variable, so it needs a branch of its own.
      if constexpr (std::is_same_v<std::invoke_result_t<Body>, Task<>>) {
        co_await body();
        span.finish();
        co_return;
      } else {
        auto result = co_await body();
        span.finish();
        co_return result;
      }
    } catch (const std::exception& error) {
      // The call of the body lies inside the try as well, so a body that throws before it returns
      // a task is also reported as failed. The bare throw passes on the same exception with its
      // own type.
      span.fail(error);
      throw;
    }
  }
};
