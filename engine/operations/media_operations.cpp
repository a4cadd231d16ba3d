// Probes, and the conversion of media files.
#include <map>

#include "engine/media/channel_levels.h"
#include "engine/media/media_file.h"
#include "engine/media/normalise.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

/// The audio jobs that the application follows by an id of its own.
class AudioJobs {
 public:
  // The first call makes the object. If several threads arrive at once, the language lets one of
  // them make it while the others wait.
  static AudioJobs& instance() {
    static auto* jobs = new AudioJobs;  // Never destroyed: a job may outlast the application's end.
    return *jobs;
  }

  // A second start with the same id puts a new job in the place of the old one. Whoever holds the
  // old job keeps it, but it can no longer be found by its id.
  std::shared_ptr<Job> start(const QString& id) {
    std::lock_guard lock(mutex_);
    return jobs_[id] = std::make_shared<Job>();
  }
  std::shared_ptr<Job> find(const QString& id) {
    std::lock_guard lock(mutex_);
    // Looked up with `find`, because `jobs_[id]` would add an empty entry for an unknown id.
    const auto job = jobs_.find(id);
    return job == jobs_.end() ? nullptr : job->second;
  }
  // Drops the map's pointer and nothing else. A running task holds its own and goes on, but
  // progress and cancelling by id no longer reach it. Entries stay in the map until this is
  // called.
  void forget(const QString& id) {
    std::lock_guard lock(mutex_);
    jobs_.erase(id);
  }

 private:
  std::mutex mutex_;
  std::map<QString, std::shared_ptr<Job>> jobs_;
};

// A file without sound and one that fails with EngineError give the same answer, none. Other
// exceptions pass through to the caller.
std::optional<AudioMetadata> probeAudio(const QString& path) {
  try {
    const MediaFile media(pathOf(path));
    if (!media.hasAudio()) return std::nullopt;
    const AudioFormat format = media.audioFormat();
    return AudioMetadata{format.sampleRate, format.channels, QString::fromStdString(format.codec),
                         format.bitsPerSample, format.durationSeconds};
  } catch (const EngineError&) {
    return std::nullopt;
  }
}

std::optional<double> probeFramesPerSecond(const QString& path) {
  try {
    return MediaFile(pathOf(path)).videoFramesPerSecond();
  } catch (const EngineError&) {
    return std::nullopt;
  }
}

QString nameOf(ChannelActivity::Layout layout) {
  switch (layout) {
    case ChannelActivity::Layout::AllActive:
      return QStringLiteral("all_active");
    case ChannelActivity::Layout::DeadChannel:
      return QStringLiteral("dead_channel");
    case ChannelActivity::Layout::AllDead:
      return QStringLiteral("all_dead");
  }
  // Reached just for a value outside the enumeration. The switch has no default, which lets a
  // compiler warn when a new layout has no name here.
  return {};
}

std::optional<ChannelActivityInfo> probeChannels(const QString& path, Job& job) {
  try {
    const ChannelActivity activity = measureChannels(pathOf(path), job);
    ChannelActivityInfo info = {.channels = quint16(activity.levels.size()),
                                .totalFrames = activity.frames,
                                .liveChannel = activity.liveChannel(),
                                .layout = nameOf(activity.layout()),
                                .summary = QString::fromStdString(activity.summary())};
    // The subtraction relies on the live channel being 0 or 1: if 0 is live, 1 is dead, and the
    // other way round. With no live channel, `deadChannel` is left unset.
    if (info.liveChannel) info.deadChannel = 1 - *info.liveChannel;
    // One entry per channel, in the order of the levels; the third value is 0 for each of them.
    for (size_t i = 0; i < activity.levels.size(); ++i) {
      info.channelStats.append({float(activity.peakDecibels(i)), float(activity.averageDecibels(i)), 0});
    }
    return info;
  } catch (const CancelledError&) {
    // Handlers are tried in order, so a cancellation leaves here before the next one could turn it
    // into an empty answer.
    throw;  // No answer would mean a file without sound.
  } catch (const EngineError&) {
    return std::nullopt;
  }
}

void fillInMedia(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.whenEnding(&Job::cancelAll);
  // The two quick probes take no job id, so they have neither progress nor a way to be cancelled.
  engine.on<probeAudioMetadata>(Lane::Pool, probeAudio);
  engine.on<probeVideoFps>(Lane::Pool, probeFramesPerSecond);
  // A job is known from the moment of the call, so that it can be cancelled before it has begun.
  engine.on<probeChannelActivity>(Lane::Immediate, [](const QString& path, const QString& jobId,
                                                      Reply<std::optional<ChannelActivityInfo>> reply) {
    // `start` runs in the capture, before the pool takes over. The task owns a share of the job,
    // so `*job` stays valid even if the id is forgotten while the channels are measured.
    inPool(reply, [=, job = AudioJobs::instance().start(jobId)] { reply(probeChannels(path, *job)); });
  });
  engine.on<normalizeAudioToWorkingWav>(Lane::Immediate, [](const QString& input, const QString& output,
                                                            const QString& jobId, Reply<void> reply) {
    inPool(reply, [=, job = AudioJobs::instance().start(jobId)] {
      // The reply below is reached only when the conversion has returned without an exception.
      normaliseAudio(pathOf(input), pathOf(output), *job);
      reply();
    });
  });
  engine.on<audioJobProgress>(Lane::Immediate, [](const QString& jobId) -> std::optional<AudioJobProgress> {
    const auto job = AudioJobs::instance().find(jobId);
    // An unknown or forgotten id gives no progress at all, which differs from a job that has done
    // 0 so far.
    if (!job) return std::nullopt;
    return AudioJobProgress{job->done(), job->total()};
  });
  engine.on<cancelAudioJob>(Lane::Immediate, [](const QString& jobId) {
    // Cancelling an id that is not in the map does nothing, so a late cancel after
    // `forgetAudioJob` is no error.
    if (const auto job = AudioJobs::instance().find(jobId)) job->cancel();
  });
  engine.on<forgetAudioJob>(Lane::Immediate,
                            [](const QString& jobId) { AudioJobs::instance().forget(jobId); });

  // The same for a sound that is added to an open project.
  engine.on<transcodeToEditorWorkingWav>(
      Lane::Immediate, [](const std::shared_ptr<Project>& project, const QString& input,
                          const QString& output, Reply<void> reply) {
        // This job belongs to the project and not to AudioJobs, so `getImportProgress` finds it
        // without an id.
        inPool(reply, [=, job = project->startJob(Project::Work::Conversion)] {
          normaliseAudio(pathOf(input), pathOf(output), *job);
          reply();
        });
      });
  engine.on<getImportProgress>(Lane::Immediate, [](Project& project) {
    const auto job = project.job(Project::Work::Conversion);
    return ImportProgress{job->done(), job->total()};
  });
}
ENGINE_OPERATIONS(fillInMedia)

}  // namespace

}  // namespace engine
