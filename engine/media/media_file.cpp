/*
 * Opens a media file through FFmpeg, chooses one audio stream, and gives out its description, its
 * packets and decoders for it. The constructor sets the stream, its codec and the sample that
 * counts as the first; the other methods only read these. Several of them follow the stream's
 * pointer without a check, so hasAudio() must hold before they are called. nextPacket() moves the
 * one read position forward, while makeDecoder() gives each caller a decoder of its own, whose
 * frames are then taken with receiveFrame().
 */
#include "engine/media/media_file.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <system_error>

#include "engine/media/engine_error.h"
#include "engine/media/file.h"

namespace engine {

namespace {

AvPointer<AVFormatContext> openFormat(const std::filesystem::path& path) {
  std::error_code error;
  // Asked first, so that a missing file and an empty one get messages of their own instead of the
  // one for an unknown format.
  const auto size = std::filesystem::file_size(path, error);
  if (error) throw EngineError("Failed to open the audio file: " + error.message());
  if (size == 0) throw EngineError("The file is empty");

  auto format = openMedia(textOf(path));
  if (!format) throw EngineError("The file is damaged, or not in a known audio or video format");
  return format;
}

bool hasSound(const AVStream& stream) {
  const AVCodecParameters& parameters = *stream.codecpar;
  return parameters.codec_type == AVMEDIA_TYPE_AUDIO && parameters.sample_rate > 0 &&
         parameters.ch_layout.nb_channels > 0;
}

// Replaces lone spikes in one channel. A sample beyond full scale is judged within a window of 17,
// itself included: when at most two of them reach an eighth of its size, it takes the value before
// it, which is already mended, or 0 at the start. Among samples of 0.5 a 100 goes, since 0.5 * 8
// is only 4, but a 3 stays. Fewer than 17 samples are left as they are.
template <class Real>
void mendSamples(Real* samples, int count, int step) {
  constexpr int kTogether = 17, kAlone = 2;
  constexpr Real kFar = 8;
  for (int i = 0; count >= kTogether && i < count; ++i) {
    Real& sample = samples[i * step];
    if (std::abs(sample) <= 1) continue;  // One that is no number goes on.
    const int first = std::clamp(i - kTogether / 2, 0, count - kTogether);
    // A sample that is no number fails the comparison even with itself, so nothing is alike and it
    // is replaced.
    int alike = 0;
    for (int k = first; k < first + kTogether; ++k)
      alike += std::abs(samples[k * step]) * kFar >= std::abs(sample);
    if (alike <= kAlone) sample = i == 0 ? 0 : samples[(i - 1) * step];
  }
}

}  // namespace

bool receiveFrame(AVCodecContext& decoder, AVFrame& frame) {
  if (avcodec_receive_frame(&decoder, &frame) < 0) return false;
  const auto format = AVSampleFormat(frame.format), packed = av_get_packed_sample_fmt(format);
  // A frame that can't be made writable is still given out, unmended. The planes must be looked up
  // after this call, which may move the samples to another buffer.
  if ((packed != AV_SAMPLE_FMT_FLT && packed != AV_SAMPLE_FMT_DBL) || av_frame_make_writable(&frame) < 0)
    return true;
  const int channels = frame.ch_layout.nb_channels;
  const bool isPlanar = format != packed;
  for (int i = 0; i < channels; ++i) {
    const auto mend = [&]<class Real>(Real* samples) {
      mendSamples(isPlanar ? samples : samples + i, frame.nb_samples, isPlanar ? 1 : channels);
    };
    uint8_t* const plane = frame.extended_data[isPlanar ? i : 0];
    packed == AV_SAMPLE_FMT_FLT ? mend(reinterpret_cast<float*>(plane))
                                : mend(reinterpret_cast<double*>(plane));
  }
  return true;
}

MediaFile::MediaFile(const std::filesystem::path& path, std::optional<int> track)
    : format_(openFormat(path)) {
  avformat_find_stream_info(format_.get(), nullptr);
  for (unsigned i = 0; i < format_->nb_streams; ++i)
    if (hasSound(*format_->streams[i])) audioTracks_.push_back(int(i));
  const int index =
      track ? *track : av_find_best_stream(format_.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
  // Also taken when no stream was found: the negative error code is in no list. audio_ then stays
  // null.
  if (std::ranges::find(audioTracks_, index) == audioTracks_.end()) return;
  AVStream* stream = format_->streams[index];
  audio_ = stream;
  codec_ = avcodec_find_decoder(stream->codecpar->codec_id);
  for (unsigned i = 0; i < format_->nb_streams; ++i) {
    if (int(i) != index) format_->streams[i]->discard = AVDISCARD_ALL;
  }
  // firstSample_ is still 0 while sampleAt() runs here, so the start keeps its place on the file's
  // own time line.
  if (audio_->start_time != AV_NOPTS_VALUE)
    firstSample_ = sampleAt(audio_->start_time) + untoldDelay(*format_, *audio_);
}

AudioFormat MediaFile::audioFormat() const {
  const AVCodecParameters& parameters = *audio_->codecpar;
  AudioFormat format;
  format.sampleRate = uint32_t(parameters.sample_rate);
  format.channels = uint16_t(parameters.ch_layout.nb_channels);
  format.codec = codec_ == nullptr ? "unknown" : avcodec_get_name(parameters.codec_id);
  format.bitsPerSample = uint16_t(std::max(parameters.bits_per_raw_sample, parameters.bits_per_coded_sample));
  // The stream's duration counts in its own time base, the container's in microseconds. With
  // neither, the field stays empty.
  if (audio_->duration != AV_NOPTS_VALUE) {
    format.durationSeconds = std::max(0.0, double(audio_->duration) * av_q2d(audio_->time_base));
  } else if (format_->duration != AV_NOPTS_VALUE) {
    format.durationSeconds = std::max(0.0, double(format_->duration) / AV_TIME_BASE);
  }
  return format;
}

static bool isVideo(const AVStream& stream) {
  const bool isCover = stream.disposition & AV_DISPOSITION_ATTACHED_PIC;
  return stream.codecpar->codec_type == AVMEDIA_TYPE_VIDEO && !isCover;
}

int64_t MediaFile::samplesBehindPicture() const {
  for (unsigned i = 0; i < format_->nb_streams; ++i) {
    const AVStream& stream = *format_->streams[i];
    if (!isVideo(stream) || stream.start_time == AV_NOPTS_VALUE || audio_->start_time == AV_NOPTS_VALUE)
      continue;
    // At 48000 Hz, with the picture at 0 and the first sample at half a second, sampleAt() gives
    // -24000, so the sound is 24000 behind.
    const int64_t behind = -sampleAt(av_rescale_q(stream.start_time, stream.time_base, audio_->time_base));
    // An unknown duration is a negative number; it becomes length 0, and then no delay is
    // accepted.
    const int64_t length =
        av_rescale(std::max<int64_t>(0, format_->duration), audio_->codecpar->sample_rate, AV_TIME_BASE);
    return behind > 0 && behind < length ? behind : 0;  // A damaged time isn't believed.
  }
  return 0;
}

/// Phones leave pictures out when there is little light: the average says less than what was meant.
static double intendedRate(double average, double nominal) {
  static constexpr double kUsual[] = {24000. / 1001, 24, 25, 30000. / 1001, 30, 48, 50, 60000. / 1001, 60,
                                      100,           120};
  // Within 0.05 %, which keeps 24 and 23.976 apart: they differ by 0.024, and only 0.012 is
  // allowed.
  const auto isSame = [](double one, double other) { return std::abs(one - other) < other / 2000; };
  if (average <= 0) return nominal;
  if (isSame(nominal, average) || isSame(nominal, 2 * average)) return average;  // Half pictures count, too.
  // With an average of 27.3 and a nominal 30, the answer is 30. A nominal 90000 is no usual rate,
  // so an average of 29.1 goes to the nearest one, 29.97.
  if (std::ranges::any_of(kUsual, [&](double usual) { return isSame(nominal, usual); })) return nominal;
  return *std::ranges::min_element(kUsual, {}, [&](double usual) { return std::abs(usual - average); });
}

std::optional<double> MediaFile::videoFramesPerSecond() const {
  for (unsigned i = 0; i < format_->nb_streams; ++i) {
    const AVStream& stream = *format_->streams[i];
    if (!isVideo(stream)) continue;
    const auto rateOf = [](AVRational rate) { return rate.num > 0 && rate.den > 0 ? av_q2d(rate) : 0; };
    const double average = rateOf(stream.avg_frame_rate), nominal = rateOf(stream.r_frame_rate);
    if (average > 0 || nominal > 0) return intendedRate(average, nominal);
  }
  return std::nullopt;
}

AvPointer<AVCodecContext> MediaFile::makeDecoder() const {
  if (codec_ == nullptr) throw EngineError("The audio is coded in an unknown way");
  AvPointer<AVCodecContext> decoder(avcodec_alloc_context3(codec_));
  if (!decoder || avcodec_parameters_to_context(decoder.get(), audio_->codecpar) < 0) {
    throw EngineError("The audio can't be decoded");
  }
  decoder->pkt_timebase = audio_->time_base;
  // Work is shared out by giving each thread its own decoder, not by threads within one.
  decoder->thread_count = 1;
  if (avcodec_open2(decoder.get(), codec_, nullptr) < 0) throw EngineError("The audio can't be decoded");
  return decoder;
}

Packet MediaFile::nextPacket() {
  Packet packet(av_packet_alloc());
  while (readPacket(*format_, *packet)) {
    if (packet->stream_index == audio_->index) return packet;
    av_packet_unref(packet.get());
  }
  // A disk or a share that fails looks like the end of the file, but for this.
  const int error = format_->pb == nullptr ? 0 : format_->pb->error;
  if (error < 0 && error != AVERROR_EOF) throw EngineError("The file can't be read to its end");
  return nullptr;
}

// Codec and container must both qualify: FLAC in its own file does, FLAC in an Ogg file doesn't.
// The last codec test lets in those with a fixed number of bits for each sample, such as PCM.
bool MediaFile::hasExactTimes() const {
  static constexpr std::string_view kExact[] = {"wav", "w64", "aiff", "caf", "mp3", "flac"};
  const AVCodecID codec = audio_->codecpar->codec_id;
  const bool isSeparable =
      codec == AV_CODEC_ID_MP3 || codec == AV_CODEC_ID_FLAC || av_get_exact_bits_per_sample(codec) > 0;
  return codec_ != nullptr && isSeparable &&
         std::ranges::find(kExact, std::string_view(format_->iformat->name)) != std::end(kExact);
}

// Negative for a time before the first sample heard, so callers that need a place in the output
// must clamp it.
int64_t MediaFile::sampleAt(int64_t timeStamp) const {
  return av_rescale_q(timeStamp, audio_->time_base, {1, audio_->codecpar->sample_rate}) - firstSample_;
}

}  // namespace engine
