/*
 * Turns the sound of a media file into a WAV file in the working form, with two channels of 24-bit
 * samples. Where packet times are exact, one thread reads packets and cuts them into stretches
 * that worker threads decode and resample side by side; otherwise one decoder goes through the
 * file in order. Results are written straight to their place in the output, so the order of
 * completion doesn't matter, and levels are summed on the way. Once the writers are done, these
 * levels decide whether the file is gone over again; the header comes last.
 */
#include "engine/media/normalise.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <exception>
#include <limits>
#include <memory>
#include <mutex>
#include <numeric>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "engine/media/channel_levels.h"
#include "engine/media/engine_error.h"
#include "engine/media/media_file.h"
#include "engine/media/resampler.h"
#include "engine/media/wav.h"

namespace engine {

namespace {

constexpr char kCancelled[] = "Audio conversion cancelled";
constexpr int64_t kEndless = std::numeric_limits<int64_t>::max();
constexpr int kRunOutPackets = 2;  ///< decoded past a stretch's end, to empty the filter
constexpr int64_t kStretchSeconds = 20;
constexpr size_t kBufferFrames = 1 << 17;
constexpr uint64_t kWriteBackBytes = 32 << 20;
constexpr int64_t kLongestSeconds = 24 * 3600;

[[noreturn]] void failTooLong() { throw EngineError("The sound is longer than 24 hours"); }

/// Consecutive packets of one file, and the samples from `from` to `to` (at the file's own rate) that are
/// wanted of them.
struct Stretch {
  std::vector<Packet> packets;
  // So many packets at the front only settle the decoder and the filter. Their samples lie before
  // `from`, and keep() drops them.
  size_t runUp = 0;
  int64_t from = 0;
  int64_t to = kEndless;
};

/// Of each channel, and of both together.
using Levels = std::array<ChannelLevel, kWorkingChannels + 1>;

// The third level is that of the mean of both channels, in which opposite signals cancel out.
void addTo(Levels& levels, int left16, int right16) {
  levels[0].add(left16);
  levels[1].add(right16);
  levels[2].add((left16 + right16) / 2);
}

ChannelActivity activityOf(const Levels& levels, uint64_t frames) {
  return {frames, {levels.begin(), levels.end() - 1}, levels.back()};
}

/// The file being written, filled from several threads.
class WorkingFile {
 public:
  WorkingFile(File& file, Job& job, double gain) : file_(file), job_(job), gain_(gain) {}

  /// By which factor the level of what is written differs from the source's.
  double gain() const { return gain_; }

  // Puts frames at their place, counted from the end of the header. Stretches don't overlap, so
  // the write itself needs no lock; only end_ is guarded. The length is checked first, so that a
  // damaged time can't make the file huge.
  void write(const uint8_t* bytes, size_t frames, int64_t firstFrame) {
    if (firstFrame + int64_t(frames) > kLongestSeconds * kWorkingRate) failTooLong();
    const uint64_t count = frames * kWorkingFrameBytes;
    file_.write(bytes, count, kWavHeaderBytes + uint64_t(firstFrame) * kWorkingFrameBytes);
    const uint64_t before = written_.fetch_add(count);
    // True for the one write that crosses a multiple of 32 MiB: from 30 MiB, 3 more take the
    // quotient from 0 to 1. fetch_add gives each thread its own range, so no two see the same
    // crossing.
    if (before / kWriteBackBytes != (before + count) / kWriteBackBytes) file_.startWriteBack();
    job_.advance(frames);
    std::lock_guard lock(mutex_);
    // The furthest end, not a sum: stretches finish in any order, and holes count as sound.
    end_ = std::max(end_, firstFrame + int64_t(frames));
  }

  void add(const Levels& levels) {
    std::lock_guard lock(mutex_);
    for (size_t i = 0; i < levels.size(); ++i) levels_[i].add(levels[i]);
  }

  // Read without the lock, as is frames(), so both may be called only when no thread writes any
  // more.
  ChannelActivity activity() const { return activityOf(levels_, frames()); }
  uint64_t frames() const { return uint64_t(end_); }

 private:
  File& file_;
  Job& job_;
  const double gain_;
  std::atomic<uint64_t> written_ = 0;
  std::mutex mutex_;
  int64_t end_ = 0;
  Levels levels_;
};

/// Decodes one stretch and writes it at its place.
class StretchWriter {
 public:
  StretchWriter(const MediaFile& media, WorkingFile& target, int64_t from = 0, int64_t to = kEndless,
                bool hasRunUp = false)
      : media_(media),
        target_(target),
        decoder_(media.makeDecoder()),
        frame_(av_frame_alloc()),
        exact_(media.hasExactTimes()),
        hasRunUp_(hasRunUp) {
    // The ratio of the rates in lowest terms. From 44100 to 48000 the common divisor is 300, so
    // 147 samples become 160 frames.
    const int64_t rate = media.audio().codecpar->sample_rate;
    const int64_t common = std::gcd(rate, int64_t(kWorkingRate));
    inputStep_ = rate / common;
    outputStep_ = kWorkingRate / common;
    keepFrom_ = outputFrameAt(from);
    keepTo_ = to == kEndless ? kEndless : outputFrameAt(to);
    // While a video shows only its picture the file stays a hole, which is silence.
    nextSample_ = media.samplesBehindPicture();
    nextFrame_ = outputFrameAt(nextSample_);
  }

  // A null packet tells the decoder that no more will come, and brings out the frames it still
  // holds. Frames are taken until there are none, so that the decoder has room for the next
  // packet.
  void decode(const AVPacket* packet) {
    if (avcodec_send_packet(decoder_.get(), packet) < 0) return;  // A damaged packet: the rest may be fine.
    while (receiveFrame(*decoder_, *frame_)) {
      place(*frame_);
      av_frame_unref(frame_.get());
    }
  }

  // The order matters: the decoder's last frames go into the resampler, the resampler's rest into
  // the buffer, and the buffer into the file. Without a single decoded frame there is no resampler
  // to empty. Levels are handed over once, which keeps the shared lock short.
  void finish() {
    decode(nullptr);
    if (resampler_) empty();
    flush();
    target_.add(levels_);
  }

 private:
  void empty() {
    resampler_->convert(nullptr, [this](const int32_t* samples, int frames) { keep(samples, frames); });
  }

  // The first output frame at or after a sample, rounded up. With steps 147 and 160, sample 1000
  // gives 1088.4 and so 1089. Neighbouring stretches put their common border through the same sum,
  // so no frame is missing or written twice.
  int64_t outputFrameAt(int64_t sample) const { return (sample * outputStep_ + inputStep_ - 1) / inputStep_; }

  // Finds where a frame belongs before it is resampled. Without exact times it simply follows the
  // one before, and no gap is ever seen. The resampler is made from the first frame, since only
  // that tells the format the decoder really gives.
  void place(AVFrame& frame) {
    const bool isTimed = exact_ && frame.pts != AV_NOPTS_VALUE;
    int64_t sample = isTimed ? std::max<int64_t>(0, media_.sampleAt(frame.pts)) : nextSample_;
    if (!resampler_) {
      if (hasRunUp_) {
        // A stretch may begin only where the samples of both rates coincide.
        const int64_t skipped = (inputStep_ - sample % inputStep_) % inputStep_;
        // With an input step of 147, a run-up that starts at sample 1000 skips 29 and begins at
        // 1029, which is exactly output frame 1120. A frame that ends before such a point is left
        // out whole, and the next one is tried.
        if (skipped >= frame.nb_samples) return;
        dropStart(frame, int(skipped));
        sample += skipped;
        nextSample_ = sample;
        nextFrame_ = sample / inputStep_ * outputStep_;
      }
      resampler_.emplace(frame, target_.gain());
    }
    if (sample > nextSample_) fillGap(frame, sample - nextSample_);
    convert(frame);
  }

  void convert(const AVFrame& frame) {
    nextSample_ += frame.nb_samples;
    // The format may change in the middle of a file. What the old resampler still holds must come
    // out before it is replaced, or those frames would be lost and all later ones would move
    // forward.
    if (!resampler_->fits(frame)) {
      empty();
      resampler_.emplace(frame, target_.gain());
    }
    resampler_->convert(&frame, [this](const int32_t* samples, int frames) { keep(samples, frames); });
  }

  // Moves the plane pointers instead of the samples; the frame's buffers still own the memory.
  // Packed samples share one plane, so a step there spans all channels: 29 samples of 16-bit
  // stereo are 116 bytes. `samples` must be less than the frame holds.
  static void dropStart(AVFrame& frame, int samples) {
    if (samples == 0) return;
    const auto format = AVSampleFormat(frame.format);
    const bool isPlanar = av_sample_fmt_is_planar(format);
    const int planes = isPlanar ? frame.ch_layout.nb_channels : 1;
    const int step = av_get_bytes_per_sample(format) * (isPlanar ? 1 : frame.ch_layout.nb_channels);
    for (int i = 0; i < planes; ++i) frame.extended_data[i] += samples * step;
    frame.nb_samples -= samples;
  }

  /// What couldn't be decoded becomes silence, so that everything after it keeps its time.
  void fillGap(const AVFrame& like, int64_t samples) {
    // A gap of 10000 goes in as 4096, 4096 and 1808 samples. The silence passes through convert(),
    // so that the filter sees one unbroken signal and both counters move on.
    while (samples > 0) {
      AvPointer<AVFrame> silence(av_frame_alloc());
      silence->format = like.format;
      silence->sample_rate = like.sample_rate;
      silence->nb_samples = int(std::min<int64_t>(samples, 4096));
      av_channel_layout_copy(&silence->ch_layout, &like.ch_layout);
      if (av_frame_get_buffer(silence.get(), 0) < 0) throw std::bad_alloc();
      // Zero bytes wouldn't do for every format: silence in unsigned 8-bit samples lies at 128.
      av_samples_set_silence(silence->extended_data, 0, silence->nb_samples, like.ch_layout.nb_channels,
                             AVSampleFormat(like.format));
      convert(*silence);
      samples -= silence->nb_samples;
    }
  }

  // Cuts resampled frames to the wanted part and gathers them. When 256 frames arrive at 900 and
  // those from 1000 to 1100 are wanted, indices 100 to 199 are kept. nextFrame_ also counts what
  // is dropped, or the rest would land too early.
  void keep(const int32_t* samples, int frames) {
    const int64_t first = std::clamp<int64_t>(keepFrom_ - nextFrame_, 0, frames);
    const int64_t last = std::clamp<int64_t>(keepTo_ - nextFrame_, first, frames);
    for (int64_t at = first; at < last;) {
      // One start is enough for the whole buffer: once the resampler exists, nextFrame_ only moves
      // on by what came out, so kept frames are consecutive.
      if (used_ == 0) usedFrom_ = nextFrame_ + at;
      const size_t count = std::min(size_t(last - at), kBufferFrames - used_);
      pack(samples + at * kWorkingChannels, count);
      at += int64_t(count);
      if (used_ == kBufferFrames) flush();
    }
    nextFrame_ += frames;
  }

  void pack(const int32_t* samples, size_t frames) {
    uint8_t* target = bytes_.get() + used_ * kWorkingFrameBytes;
    for (size_t i = 0; i < frames * kWorkingChannels; ++i) {
      // The upper 24 of 32 bits are stored, lowest byte first on a little-endian machine:
      // 0x12345678 becomes 56 34 12, and then a zero. The levels below take the upper 16 bits.
      const uint32_t sample = uint32_t(samples[i]) >> 8;
      std::memcpy(target + i * 3, &sample, 4);  // The fourth byte is overwritten by the next sample.
    }
    for (size_t i = 0; i < frames; ++i) addTo(levels_, samples[2 * i] >> 16, samples[2 * i + 1] >> 16);
    used_ += frames;
  }

  void flush() {
    if (used_ > 0) target_.write(bytes_.get(), used_, usedFrom_);
    used_ = 0;
  }

  const MediaFile& media_;
  WorkingFile& target_;
  AvPointer<AVCodecContext> decoder_;
  AvPointer<AVFrame> frame_;
  std::optional<Resampler> resampler_;
  const bool exact_;
  const bool hasRunUp_;
  int64_t inputStep_ = 1;
  int64_t outputStep_ = 1;
  int64_t keepFrom_ = 0;
  int64_t keepTo_ = kEndless;
  int64_t nextSample_ = 0;
  int64_t nextFrame_ = 0;
  // The extra byte takes the fourth byte of the last sample when the buffer is full.
  std::unique_ptr<uint8_t[]> bytes_ =
      std::make_unique_for_overwrite<uint8_t[]>(kBufferFrames * kWorkingFrameBytes + 1);
  size_t used_ = 0;
  int64_t usedFrom_ = 0;
  Levels levels_;
};

/// Worker threads that take stretches from a short queue. The first failure ends them all.
class StretchWorkers {
 public:
  // The queue holds one stretch more than there are threads. This keeps workers supplied, yet a
  // fast reader can't bring a whole file into memory.
  StretchWorkers(const MediaFile& media, WorkingFile& target, const Job& job)
      : media_(media), target_(target), job_(job), room_(size_t(job.threads()) + 1) {
    for (int i = 0; i < job.threads(); ++i) threads_.emplace_back([this] { run(); });
  }

  // Also runs when the reader throws. Waiting stretches are thrown away and those in work are
  // ended first; threads must be joined before the members they use go.
  ~StretchWorkers() {
    {
      std::lock_guard lock(mutex_);
      isClosed_ = true;
      stretches_.clear();
    }
    changed_.notify_all();
    for (std::thread& thread : threads_) thread.join();
  }

  void add(Stretch stretch) {
    std::unique_lock lock(mutex_);
    // A failure ends the wait too, and is thrown again here, on the reader's thread.
    changed_.wait(lock, [this] { return failure_ || stretches_.size() < room_; });
    if (failure_) std::rethrow_exception(failure_);
    stretches_.push_back(std::move(stretch));
    changed_.notify_all();
  }

  /// Waits for the last stretch.
  void finish() {
    std::unique_lock lock(mutex_);
    // An empty queue isn't enough, as the last stretches may still be in work. run() takes a
    // stretch and raises busy_ under one lock, so there is no moment at which both look done.
    changed_.wait(lock, [this] { return failure_ || (stretches_.empty() && busy_ == 0); });
    if (failure_) std::rethrow_exception(failure_);
  }

 private:
  void run() {
    std::unique_lock lock(mutex_);
    while (true) {
      changed_.wait(lock, [this] { return isClosed_ || !stretches_.empty(); });
      // Empty after the wait means closed: the thread ends.
      if (stretches_.empty()) return;
      Stretch stretch = std::move(stretches_.front());
      stretches_.pop_front();
      ++busy_;
      lock.unlock();
      // There is room in the queue now. Reader and workers wait on the same condition, so waking
      // just one could wake the wrong one.
      changed_.notify_all();
      std::exception_ptr failure;
      try {
        write(stretch);
      } catch (...) {
        // An exception that left the thread's function would end the process. It is kept for add()
        // or finish() to throw, and only the first one counts.
        failure = std::current_exception();
      }
      lock.lock();
      --busy_;
      if (failure && !failure_) failure_ = failure;
      changed_.notify_all();
    }
  }

  void write(const Stretch& stretch) {
    StretchWriter writer(media_, target_, stretch.from, stretch.to, stretch.runUp > 0);
    for (const Packet& packet : stretch.packets) {
      job_.throwIfCancelled(kCancelled);
      writer.decode(packet.get());
    }
    writer.finish();
  }

  const MediaFile& media_;
  WorkingFile& target_;
  const Job& job_;
  const size_t room_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<Stretch> stretches_;
  int busy_ = 0;
  bool isClosed_ = false;
  std::exception_ptr failure_;
  std::vector<std::thread> threads_;
};

/// How many packets are decoded before a stretch begins, until decoder and filter have settled. An MP3 frame
/// uses data of those before it.
size_t runUpPackets(const MediaFile& media) {
  return media.audio().codecpar->codec_id == AV_CODEC_ID_MP3 ? 12 : 4;
}

/// Reads the packets and hands them out in stretches. The last packets of each are shared with the next one.
void writeInStretches(MediaFile& media, WorkingFile& target, const Job& job) {
  StretchWorkers workers(media, target, job);
  const int64_t length = kStretchSeconds * media.audio().codecpar->sample_rate;
  const size_t runUp = runUpPackets(media);
  Stretch current;
  std::optional<Stretch> ending;  // Complete but for its last few packets.
  int runOut = 0;
  while (Packet packet = media.nextPacket()) {
    // A packet without a time gets -1, which can't reach the length below, so no stretch is cut
    // there.
    const int64_t sample = packet->pts == AV_NOPTS_VALUE ? -1 : media.sampleAt(packet->pts);
    if (ending) {
      ending->packets.emplace_back(av_packet_clone(packet.get()));
      if (++runOut >= kRunOutPackets) {
        workers.add(std::move(*ending));
        ending.reset();
      }
    }
    // A cut needs enough packets of the stretch's own to give the next one its run-up, and at
    // least one more. With a run-up of 4, a later stretch must hold 9 or more.
    if (sample - current.from >= length && current.packets.size() > current.runUp + runUp) {
      Stretch next;
      next.runUp = runUp;
      for (size_t i = current.packets.size() - runUp; i < current.packets.size(); ++i) {
        next.packets.emplace_back(av_packet_clone(current.packets[i].get()));
      }
      // The border is the time of the packet just read. That packet goes into both stretches: as
      // the first run-out of the old one, and as the first wanted packet of the new one.
      next.from = current.to = sample;
      current.packets.emplace_back(av_packet_clone(packet.get()));
      runOut = 1;
      // Nothing is overwritten in `ending`: it is handed over with the very next packet, long
      // before another cut is possible.
      ending = std::exchange(current, std::move(next));
    }
    current.packets.push_back(std::move(packet));
  }
  // The file ended before the run-out was full; the stretch goes with what it has.
  if (ending) workers.add(std::move(*ending));
  workers.add(std::move(current));
  // Can't be left to the destructor, which would throw away the stretches still waiting.
  workers.finish();
}

void writeAtOnce(MediaFile& media, WorkingFile& target, const Job& job) {
  StretchWriter writer(media, target);
  while (const Packet packet = media.nextPacket()) {
    job.throwIfCancelled(kCancelled);
    writer.decode(packet.get());
  }
  writer.finish();
}

/// Takes out what is slower than any sound, and tells how loud the rest is. A soft voice would be clipped
/// against its recorder's offset once an export makes both louder.
ChannelActivity removeOffset(File& file, uint64_t frames, const Job& job) {
  constexpr uint64_t kFrames = 1 << 18;
  constexpr double kKept = 1 - 2 * M_PI * 5 / kWorkingRate;  // -3 dB at 5 Hz, -0.1 at 30
  std::vector<uint8_t> bytes(kFrames * kWorkingFrameBytes + 2);
  std::vector<float> samples(kFrames * kWorkingChannels);
  double before[kWorkingChannels] = {}, after[kWorkingChannels] = {};
  Levels levels;
  for (uint64_t at = 0; at < frames; at += kFrames) {
    job.throwIfCancelled(kCancelled);
    const uint64_t offset = kWavHeaderBytes + at * kWorkingFrameBytes;
    const size_t count = std::min(kFrames, frames - at);
    file.read(bytes.data(), count * kWorkingFrameBytes, offset);
    unpackSamples(bytes.data(), count * kWorkingChannels, samples.data());
    // A constant 0.1 thus gives 0 from the first sample on, not a jump that fades.
    if (at == 0) std::copy_n(samples.begin(), kWorkingChannels, before);  // As if it had begun long ago.
    for (size_t i = 0; i < count * kWorkingChannels; ++i) {
      const size_t channel = i % kWorkingChannels;
      after[channel] = samples[i] - before[channel] + kKept * after[channel];
      before[channel] = samples[i];
      // Only what is written is limited; the filter goes on with the unlimited value.
      samples[i] = float(std::clamp(after[channel], -1.0, 1.0));
    }
    for (size_t i = 0; i < count; ++i)
      addTo(levels, int(samples[2 * i] * 32767), int(samples[2 * i + 1] * 32767));
    packSamples(samples.data(), count * kWorkingChannels, 3, bytes.data());
    file.write(bytes.data(), count * kWorkingFrameBytes, offset);
  }
  return activityOf(levels, frames);
}

/// Copies the live channel over the other one.
void copyChannel(File& file, uint64_t frames, uint32_t live, const Job& job) {
  constexpr uint64_t kFrames = 1 << 18;
  std::vector<uint8_t> bytes(kFrames * kWorkingFrameBytes);
  for (uint64_t at = 0; at < frames; at += kFrames) {
    job.throwIfCancelled(kCancelled);
    const uint64_t offset = kWavHeaderBytes + at * kWorkingFrameBytes;
    const size_t count = file.read(bytes.data(), std::min(kFrames, frames - at) * kWorkingFrameBytes, offset);
    for (size_t i = 0; i + kWorkingFrameBytes <= count; i += kWorkingFrameBytes) {
      // With channel 1 live, bytes 3 to 5 of each frame go over bytes 0 to 2.
      std::memcpy(&bytes[i + (1 - live) * 3], &bytes[i + live * 3], 3);
    }
    file.write(bytes.data(), count, offset);
  }
}

}  // namespace

void normaliseAudio(const std::filesystem::path& input, File& output, Job& job) {
  MediaFile media = openAudibleTrack(input, job);
  if (!media.hasAudio()) throw EngineError("The file has no audio");
  const double seconds = media.audioFormat().durationSeconds.value_or(0);
  // A head that was written before its sound claims any length.
  const double bitRate = double(std::max<int64_t>(1, media.audio().codecpar->bit_rate));
  // Both estimates must be too long to fail here. A head that claims 30 hours passes if 10 MB at
  // 128 kbit/s make only 625 seconds. An unknown bit rate counts as 1, which leaves the decision
  // to the stated length; WorkingFile::write() checks the real one.
  if (std::min(seconds, 8 * double(std::filesystem::file_size(input)) / bitRate) > kLongestSeconds)
    failTooLong();
  job.expect(uint64_t(seconds * kWorkingRate));
  job.throwIfCancelled(kCancelled);

  // Floating point holds what is louder than whole numbers can be: it is made quieter, not clipped.
  const bool isReal = media.audioFormat().codec.starts_with("pcm_f");
  // The peak is read through a second MediaFile, because packets taken from `media` would be
  // missing later.
  const double peak = isReal ? peakOf(MediaFile(input, media.audio().index), job) : 1;
  // A peak of 4 gives a gain of 0.25, one of 0.5 gives 1: sound is never made louder.
  WorkingFile target(output, job, 1 / std::max(1.0, peak));
  if (media.hasExactTimes()) {
    writeInStretches(media, target, job);
  } else {
    writeAtOnce(media, target, job);
  }

  const uint64_t frames = target.frames();
  // Nothing decoded is an error only where the file had promised a length.
  if (frames == 0 && job.total() > 0) throw EngineError("The audio can't be decoded: the file is damaged");
  ChannelActivity activity = target.activity();
  // The offset goes first, as the live channel is then judged by the new levels.
  if (activity.hasOffset()) activity = removeOffset(output, frames, job);
  if (const auto live = activity.liveChannel()) copyChannel(output, frames, *live, job);
  // The header needs the final count of frames. Its place at the front was left free by every
  // write.
  const WavHeader header = makeWavHeader({}, frames);
  output.write(header.data(), header.size(), 0);
}

void normaliseAudio(const std::filesystem::path& input, const std::filesystem::path& output, Job& job) {
  PendingFile pending(output);
  normaliseAudio(input, pending.file(), job);
  pending.commit();
  // The expected total came from the stated length and may differ from what was written; this
  // brings the progress to its end, after the file is in place.
  job.finish();
}

}  // namespace engine
