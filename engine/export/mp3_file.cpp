#include <lame/lame.h>

#include <atomic>
#include <cmath>
#include <cstring>
#include <map>
#include <memory>

#include "bridge/wire/engine_failures.h"
#include "core/files/media.h"
#include "engine/export/loudness_powers.h"
#include "engine/export/sound_files.h"
#include "engine/export/true_peaks.h"
#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr int64_t kFrameSamples = 1152;
constexpr int64_t kPartFrames = 2500;  ///< a minute: encoded on one thread
constexpr int64_t kTogether = 64;
/// Encoded before a part and thrown away, until the encoder has forgotten that it began there.
constexpr int64_t kRunUp = 12;
constexpr int64_t kRunOut = 3;
constexpr int64_t kEncoderDelay = 576;
constexpr int64_t kDecoderDelay = 529;
constexpr int kAttempts = 3;
constexpr double kBelowCeilingDb = 0.1;

struct Close {
  void operator()(lame_t lame) const { lame_close(lame); }
};
using Encoder = std::unique_ptr<lame_global_flags, Close>;

/// The bit rate is constant and no frame uses room of another one: so parts can be joined.
Encoder makeEncoder(const AudioExport& settings, bool hasTag, float scale = 1) {
  Encoder encoder(lame_init());
  lame_set_in_samplerate(encoder.get(), int(settings.sampleRate));
  lame_set_out_samplerate(encoder.get(), int(settings.sampleRate));
  lame_set_num_channels(encoder.get(), kWorkingChannels);
  lame_set_brate(encoder.get(), int(settings.kilobits));
  lame_set_quality(encoder.get(), 5);
  lame_set_disable_reservoir(encoder.get(), 1);
  lame_set_scale(encoder.get(), scale);
  lame_set_bWriteVbrTag(encoder.get(), hasTag);
  if (lame_init_params(encoder.get()) < 0 || lame_get_version(encoder.get()) != 1 ||
      lame_get_brate(encoder.get()) != int(settings.kilobits)) {
    throw EngineError("An MP3 file can't have this sample rate and bit rate");
  }
  // By itself it makes the sound softer, by another amount for each bit rate.
  const float result = lame_get_scale(encoder.get());
  if (std::abs(result - 1) > 0.001f) return makeEncoder(settings, hasTag, scale / result);
  return encoder;
}

/// Without a target a peak may get as high as players can play it.
float ceilingOf(const AudioExport& settings) {
  return settings.targetLufs ? float(std::pow(10, settings.ceilingDb / 20)) : 1;
}

/// What a player makes of some frames of a file: the highest value, also between the samples, and the
/// loudness.
class HeardFrames {
 public:
  /// What doesn't get above `least` isn't measured.
  HeardFrames(float least, uint32_t rate)
      : decoder_(avcodec_alloc_context3(avcodec_find_decoder_by_name("mp3float"))),
        packet_(av_packet_alloc()),
        sound_(av_frame_alloc()),
        powers_(rate),
        highest_(least) {
    if (avcodec_open2(decoder_.get(), nullptr, nullptr) < 0)
      throw EngineError("The sound can't be decoded from MP3");
  }

  /// One frame of the file. What the decoder only needs to begin `isMeant` not.
  void add(const uint8_t* frame, size_t bytes, bool isMeant) {
    if (av_new_packet(packet_.get(), int(bytes)) < 0) throw std::bad_alloc();
    std::memcpy(packet_->data, frame, bytes);
    avcodec_send_packet(decoder_.get(), packet_.get());
    av_packet_unref(packet_.get());
    while (avcodec_receive_frame(decoder_.get(), sound_.get()) >= 0) {
      samples_.erase(samples_.begin(), samples_.end() - kKept);
      samples_.resize(size_t(kKept + 2 * sound_->nb_samples));
      for (int channel = 0; channel < 2; ++channel) {
        const auto* const heard = reinterpret_cast<const float*>(sound_->extended_data[channel]);
        for (int i = 0; i < sound_->nb_samples; ++i) samples_[size_t(kKept + 2 * i + channel)] = heard[i];
      }
      if (!isMeant) continue;
      powers_.add(&samples_[kKept], size_t(sound_->nb_samples));
      measure(sound_->nb_samples);
    }
  }

  float highest() const { return highest_; }
  const LoudnessPowers& powers() const { return powers_; }

 private:
  static constexpr int kKept = 2 * 2 * TruePeaks::kReach;  ///< samples of the frame before

  void measure(int64_t frames) {
    for (int64_t from = 0; from < frames; from += TruePeaks::kPart) {
      const int64_t count = std::min(TruePeaks::kPart, frames - from);
      const auto peaks = peaks_.above(highest_, &samples_[size_t(2 * (TruePeaks::kReach + from))], count);
      if (peaks) highest_ = std::max(highest_, *std::max_element(peaks->begin(), peaks->begin() + count));
    }
  }

  const AvPointer<AVCodecContext> decoder_;
  const AvPointer<AVPacket> packet_;
  const AvPointer<AVFrame> sound_;
  const TruePeaks peaks_;
  LoudnessPowers powers_;
  std::vector<float> samples_ = std::vector<float>(kKept);
  float highest_;
};

class PartEncoder {
 public:
  PartEncoder(const ExportSound& sound, const AudioExport& settings, Job& job)
      : settings_(settings), job_(job), sound_(sound), reader_(sound, settings.sampleRate) {}

  /// By how many decibels the last part is to be held lower, so that players stay below the ceiling with it.
  double excess() const {
    const float ceiling = ceilingOf(settings_);
    return peak_ > ceiling ? 20 * std::log10(peak_ / ceiling) + kBelowCeilingDb : 0;
  }

  const LoudnessPowers& powers() const { return powers_; }

  /// The frames from `first` up to `last` of the file.
  std::vector<uint8_t> encode(int64_t first, int64_t last) {
    const Encoder encoder = makeEncoder(settings_, false);
    const int64_t begin = std::max<int64_t>(0, first - kRunUp);
    std::vector<uint8_t> bytes;
    for (int64_t frame = begin; frame < last + kRunOut; frame += kTogether) {
      job_.throwIfCancelled(kExportCancelled);
      const int64_t samples = std::min(kTogether, last + kRunOut - frame) * kFrameSamples;
      const float* sound = reader_.read(frame * kFrameSamples, size_t(samples));
      append(bytes, [&](uint8_t* place, int room) {
        return lame_encode_buffer_interleaved_ieee_float(encoder.get(), sound, int(samples), place, room);
      });
      job_.advance(uint64_t(samples) * kWorkingRate / settings_.sampleRate);
    }
    append(bytes, [&](uint8_t* place, int room) { return lame_encode_flush(encoder.get(), place, room); });
    return cut(bytes, first - begin, last - first);
  }
  /// The same part once more, held lower by its excess.
  std::vector<uint8_t> encodeLower(int64_t first, int64_t last) {
    std::vector<uint8_t> bytes;
    double limit = *sound_.ceilingDb;
    for (int attempt = 0; attempt < kAttempts && excess() > 0; ++attempt) {
      reader_.limitTo(limit -= excess());
      bytes = encode(first, last);
    }
    reader_.limitTo(*sound_.ceilingDb);
    return bytes;
  }

 private:
  template <class Encode>
  void append(std::vector<uint8_t>& bytes, Encode encode) {
    constexpr size_t kRoom = kTogether * kFrameSamples * 5 / 4 + 7200;  // The encoder asks for that.
    const size_t used = bytes.size();
    bytes.resize(used + kRoom);
    const int count = encode(&bytes[used], int(kRoom));
    if (count < 0) throw EngineError("The sound can't be encoded as MP3");
    bytes.resize(used + size_t(count));
  }

  std::vector<uint8_t> cut(const std::vector<uint8_t>& bytes, int64_t first, int64_t count) {
    HeardFrames heard(ceilingOf(settings_), settings_.sampleRate);
    size_t at = 0;
    size_t start = 0;
    for (int64_t frame = 0; frame < first + count; ++frame) {
      if (frame == first) start = at;
      if (at + 4 > bytes.size() || bytes[at] != 0xFF) throw EngineError("The sound can't be encoded as MP3");
      const bool isPadded = bytes[at + 2] & 2;
      const size_t length = 144 * 1000 * settings_.kilobits / settings_.sampleRate + isPadded;
      if (at + length <= bytes.size()) heard.add(&bytes[at], length, frame >= first);
      at += length;
    }
    peak_ = heard.highest();
    powers_ = heard.powers();
    return {bytes.begin() + ptrdiff_t(start), bytes.begin() + ptrdiff_t(std::min(at, bytes.size()))};
  }

  const AudioExport& settings_;
  Job& job_;
  const ExportSound& sound_;
  ExportReader reader_;
  // Of the last part:
  float peak_ = 0;  ///< at least the ceiling
  LoudnessPowers powers_;
};

/// Writes parts in their order, whenever they come.
class PartWriter {
 public:
  PartWriter(File& file, uint64_t from) : file_(file), end_(from) {}

  void write(size_t part, std::vector<uint8_t> bytes, double excess) {
    std::lock_guard lock(mutex_);
    excess_ = std::max(excess_, excess);
    waiting_[part] = std::move(bytes);
    for (auto next = waiting_.begin(); next != waiting_.end() && next->first == next_; ++next_) {
      file_.write(next->second.data(), next->second.size(), end_);
      end_ += next->second.size();
      next = waiting_.erase(next);
    }
    file_.startWriteBack();
  }
  uint64_t end() const { return end_; }
  double excess() const { return excess_; }

 private:
  File& file_;
  std::mutex mutex_;
  std::map<size_t, std::vector<uint8_t>> waiting_;
  size_t next_ = 0;
  uint64_t end_ = 0;
  double excess_ = 0;
};

/// The silent first frame, which tells players the length, and where the sound begins and ends in the first
/// and the last frame.
class InfoFrame {
 public:
  explicit InfoFrame(const AudioExport& settings) : bytes_(4096) {
    // The encoder makes one of a short silence.
    const Encoder encoder = makeEncoder(settings, true);
    const std::vector<float> silence(4 * kFrameSamples * kWorkingChannels);
    std::vector<uint8_t> ignored(kFrameSamples * 10);
    lame_encode_buffer_interleaved_ieee_float(encoder.get(), silence.data(), 4 * kFrameSamples,
                                              ignored.data(), int(ignored.size()));
    lame_encode_flush(encoder.get(), ignored.data(), int(ignored.size()));
    bytes_.resize(lame_get_lametag_frame(encoder.get(), bytes_.data(), bytes_.size()));
    if (bytes_.size() < kTag + 156) throw EngineError("The sound can't be encoded as MP3");
  }

  size_t size() const { return bytes_.size(); }

  const std::vector<uint8_t>& fillIn(uint64_t frames, uint64_t samples, uint64_t fileBytes) {
    put(kTag + 8, frames, 4);
    put(kTag + 12, fileBytes, 4);
    for (size_t i = 0; i < 100; ++i)
      bytes_[kTag + 16 + i] = uint8_t(i * 256 / 100);  // where each percent lies
    const uint64_t padding = frames * kFrameSamples - kEncoderDelay - samples;
    put(kTag + 141, uint64_t(kEncoderDelay) << 12 | padding, 3);
    put(kTag + 148, fileBytes, 4);
    put(kTag + 152, 0, 2);
    put(kTag + 154, checksum(kTag + 154), 2);
    return bytes_;
  }

 private:
  static constexpr size_t kTag = 36;  ///< after the frame's header and its empty side information

  void put(size_t at, uint64_t value, size_t bytes) {
    for (size_t i = 0; i < bytes; ++i) bytes_[at + i] = uint8_t(value >> (8 * (bytes - 1 - i)));
  }
  uint16_t checksum(size_t end) const {
    uint16_t sum = 0;
    for (size_t i = 0; i < end; ++i) {
      sum ^= bytes_[i];
      for (int bit = 0; bit < 8; ++bit) sum = uint16_t(sum & 1 ? sum >> 1 ^ 0xA001 : sum >> 1);
    }
    return sum;
  }

  std::vector<uint8_t> bytes_;
};

}  // namespace

CodedSound writeMp3(const ExportSound& sound, const AudioExport& settings, File& file, Job& job) {
  const auto samples = int64_t(sound.framesAt(settings.sampleRate));
  const int64_t frames = (samples + kEncoderDelay + kDecoderDelay + kFrameSamples - 1) / kFrameSamples;
  InfoFrame info(settings);
  PartWriter writer(file, info.size());
  const auto parts = size_t((frames + kPartFrames - 1) / kPartFrames);
  // Parts that get too high are held lower by themselves. With more than a few the loudness would change.
  const size_t few = settings.targetLufs ? parts / 10 : parts;
  std::atomic<size_t> tooHigh = 0;
  std::vector<LoudnessPowers> powers(parts);
  inParallel(job.threads(), parts, [&] {
    return [&, encoder = PartEncoder(sound, settings, job)](size_t part) mutable {
      const int64_t first = int64_t(part) * kPartFrames, last = std::min(frames, first + kPartFrames);
      std::vector<uint8_t> bytes = encoder.encode(first, last);
      const double excess = encoder.excess();
      if (excess > 0 && ++tooHigh <= few) bytes = encoder.encodeLower(first, last);
      powers[part] = encoder.powers();
      writer.write(part, std::move(bytes), excess);
    };
  });
  const std::vector<uint8_t>& bytes = info.fillIn(uint64_t(frames), uint64_t(samples), writer.end());
  file.write(bytes.data(), bytes.size(), 0);
  return {.excessDb = tooHigh > few ? writer.excess() : 0, .lufs = LoudnessPowers::loudnessOf(powers)};
}

}  // namespace engine
