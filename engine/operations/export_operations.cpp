// Exports: sound, transcripts, and timelines for video editors. Each writes its own snapshot of the edit,
// while the user goes on.
#include "bridge/wire/engine_failures.h"
#include "engine/export/audio_export.h"
#include "engine/export/cut_list.h"
#include "engine/export/transcript_export.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

using Composition = std::optional<quint64>;

// Called from the capture lists of the pool tasks below, so the snapshot exists before the pool
// takes over and later edits do not reach it.
Snapshot editToExport(const Project& project, Composition composition) {
  const Editor& editor = project.editor();
  return composition ? editor.snapshotOf(*composition) : editor.snapshot();
}

// No range stays no range, which the sound export reads as the whole edit. At 48 frames per
// millisecond, for example, 1500 to 2000 ms would become frames 72000 to 96000.
std::optional<std::pair<uint64_t, uint64_t>> framesOf(const std::optional<ExportRange>& range) {
  if (!range) return std::nullopt;
  return std::pair(range->startMs * kFramesPerMillisecond, range->endMs * kFramesPerMillisecond);
}

// The text must match exactly, with its dot and in lower case: both "mp3" and ".WAV" throw.
AudioExport::Format formatOf(const QString& extension) {
  if (extension == QStringLiteral(".wav")) return AudioExport::Format::Wav;
  if (extension == QStringLiteral(".mp3")) return AudioExport::Format::Mp3;
  throw EngineError("Sound is exported as .wav or .mp3");
}

void fillInAudioExport(EngineDispatch& engine) {
  using namespace editor_operation;
  // The job is known from the moment of the call, so that it can be cancelled before it has begun.
  engine.on<exportNormalized>(
      Lane::Immediate, [](const std::shared_ptr<Project>& project, Composition composition, bool,
                          const std::optional<ExportRange>& range, std::optional<double> targetLufs,
                          double ceilingDb, const QString& path, const QString& format, quint32 sampleRate,
                          quint32 bitDepth, quint32 kilobits, Reply<NormalizedExportSource> reply) {
        // The settings are complete before the job is started, so an unknown format throws without
        // leaving a job behind.
        const AudioExport settings = {.format = formatOf(format),
                                      .sampleRate = sampleRate,
                                      .bitsPerSample = quint16(bitDepth),
                                      .kilobits = kilobits,
                                      .targetLufs = targetLufs,
                                      .ceilingDb = ceilingDb,
                                      .range = framesOf(range)};
        // `startJob` runs while this lambda is being made, within the call itself. The snapshot is
        // taken when the body runs, so edits made up to then are part of the export.
        inTurn(project, reply, [=, job = project->startJob(Project::Work::Export)] {
          // The edit, effects and stems are read from the project here, on the way into the pool.
          // The body below works with these captures and does not touch the project.
          inPool(reply, [=, edit = editToExport(*project, composition), effects = project->exportEffects(),
                         stems = project->stems()] {
            const auto [from, to] = settings.range.value_or(std::pair<uint64_t, uint64_t>(0, edit.frames()));
            // What is rendered is the snapshot that the stems return for this span, not `edit`
            // itself. Both steps get the same job, so one cancellation can reach either of them.
            const Snapshot whole = stems->complete(edit, from, to, *job, kExportCancelled);
            const ExportedAudio result = exportAudio(whole, settings, pathOf(path), *job, effects);
            // Sample rate and bit depth repeat the request, while length and loudness come from
            // the result. Without a target loudness the reply carries 0 in its place.
            reply({path, secondsOf(result.frames), sampleRate, kWorkingChannels, quint16(bitDepth),
                   result.sourceLufs, result.gainDb, result.resultLufs, ceilingDb, targetLufs.value_or(0)});
          });
        });
      });
  // Progress and cancelling find the job by its kind of work, so the caller needs no id.
  engine.on<getExportProgress>(
      Lane::Immediate, [](Project& project) { return project.job(Project::Work::Export)->fraction(); });
  engine.on<cancelExportRender>(Lane::Immediate,
                                [](Project& project) { project.job(Project::Work::Export)->cancel(); });
}
ENGINE_OPERATIONS(fillInAudioExport)

void fillInTextExports(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<exportSubtitles>(
      Lane::Ordered,
      [](const std::shared_ptr<Project>& project, Composition composition, const QString& format,
         const QString& path, quint32 mostWords, const WireMap& speakerColors,
         const std::optional<ExportRange>& range, Reply<quint32> reply) {
        // Whatever is not "srt" must be "txt"; the check comes before a snapshot is taken.
        const bool isSubtitles = format == QStringLiteral("srt");
        if (!isSubtitles && format != QStringLiteral("txt"))
          throw EngineError("Transcripts are exported as srt or txt");
        const TranscriptExport settings = {
            .format = isSubtitles ? TranscriptExport::Format::Subtitles : TranscriptExport::Format::Text,
            .mostWords = mostWords,
            .speakerColors = speakerColors,
            .range = framesOf(range)};
        // The speaker names are handed over beside the snapshot. Both are taken in the same step,
        // so a later renaming does not get into this transcript.
        inPool(reply, [=, edit = editToExport(*project, composition),
                       names = project->editor().state().speakerNames] {
          // The whole text is made in memory before the file is replaced, so a failure while
          // making it leaves an existing file as it was. The reply comes last and thus means that
          // the file is written.
          const ExportedTranscript transcript = exportTranscript(edit, names, settings);
          replaceFile(pathOf(path), transcript.text.toStdString());
          reply(transcript.parts);
        });
      });
  engine.on<exportCutList>(
      Lane::Ordered, [](const std::shared_ptr<Project>& project, Composition composition,
                        double framesPerSecond, const QString& videoPath, const QString& audioFileName,
                        const QString& path, Reply<CutListExportResult> reply) {
        inPool(reply, [=, edit = editToExport(*project, composition)] {
          // `videoPath` and `audioFileName` are just handed to the cut list; the one file written
          // here is `path`.
          const CutList cuts = makeCutList(edit, framesPerSecond, videoPath, audioFileName);
          replaceFile(pathOf(path), cuts.timeline.toStdString());
          reply({path, cuts.clips, cuts.gaps, cuts.seconds});
        });
      });
}
ENGINE_OPERATIONS(fillInTextExports)

}  // namespace

}  // namespace engine
