#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "core/files/media.h"

namespace engine {

using Packet = AvPointer<AVPacket>;

/// What a file says about its audio.
struct AudioFormat {
  uint32_t sampleRate = 0;
  uint16_t channels = 0;
  std::string codec;  ///< "unknown" when nothing here can decode it
  uint16_t bitsPerSample = 0;
  std::optional<double> durationSeconds;

  bool operator==(const AudioFormat&) const = default;
};

/// The next frame that a decoder has ready, if there is one. In floating point a damaged bit makes a sample
/// as loud as no sound is: one that stands alone beyond full scale is replaced.
bool receiveFrame(AVCodecContext& decoder, AVFrame& frame);

/// An audio or video file, read packet by packet. Only files of known media formats are opened, and none that
/// would make us read another file or the network.
class MediaFile {
 public:
  /// Without a track, the main one is taken. Throws EngineError when the file is missing, empty, or of no
  /// known format.
  explicit MediaFile(const std::filesystem::path& path, std::optional<int> track = {});

  bool hasAudio() const { return audio_ != nullptr; }
  /// Of a file with several: films have one for each language, and recorded screens one for each source.
  const std::vector<int>& audioTracks() const { return audioTracks_; }
  AudioFormat audioFormat() const;
  std::optional<double> videoFramesPerSecond() const;

  const AVStream& audio() const { return *audio_; }

  /// A decoder for the audio, for use by one thread. Throws EngineError when there is none.
  AvPointer<AVCodecContext> makeDecoder() const;

  /// How many samples the sound of a video begins later than its picture.
  int64_t samplesBehindPicture() const;

  /// The next packet of audio, or none at the end of the file. Throws EngineError when reading fails.
  Packet nextPacket();

  /// Whether each packet's time is exact to the sample, so that stretches can be decoded apart and joined
  /// again.
  bool hasExactTimes() const;
  /// The sample at which a time stamp lies, counted from the first one heard.
  int64_t sampleAt(int64_t timeStamp) const;

 private:
  AvPointer<AVFormatContext> format_;
  std::vector<int> audioTracks_;
  AVStream* audio_ = nullptr;
  const AVCodec* codec_ = nullptr;
  int64_t firstSample_ = 0;
};

}  // namespace engine
