#include "backend/processing/speech_audio.h"

#include <QFileInfo>
#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <utility>

#include "core/files/files.h"
#include "core/files/media.h"

namespace {

constexpr int kLowestRate = 2000, kHighestRate = 768'000;
constexpr qint64 kLongestSeconds = 24 * 3600;
constexpr int kInaudible = 8;  ///< -72 dB: the editor takes what stays below for silence, too.

/// With the system's reason for what it has just refused.
[[noreturn]] void failToWrite() { throw FileError("converted sound can't be written", errno); }
[[noreturn]] void failTooLong() { throw UnreadableSound("The sound is longer than 24 hours"); }

/// Two channels become one. Where they are opposite, and would cancel each other out, the louder one is
/// taken.
void mixDown(SpeechSamples& samples) {
  constexpr double kMuchLess = 1. / 16;
  std::array<double, 3> energy{};  // left, right, both
  for (size_t i = 0; i + 1 < samples.size(); i += 2) {
    const double left = samples[i], right = samples[i + 1], both = (left + right) / 2;
    energy[0] += left * left;
    energy[1] += right * right;
    energy[2] += both * both;
  }
  const size_t louder = energy[1] > energy[0] ? 1 : 0;
  const bool cancelOut = energy[2] < energy[louder] * kMuchLess;
  for (size_t i = 0; i < samples.size() / 2; i++)
    samples[i] =
        cancelOut ? samples[2 * i + louder] : qint16((int(samples[2 * i]) + int(samples[2 * i + 1])) / 2);
  samples.resize(samples.size() / 2);
}

/// Reads one track of a file, by itself the main one, and writes it as samples of one channel.
class Converter {
 public:
  Converter(const QString& source, QFile& target, int rate, int track = -1)
      : rate_(rate), target_(target), format_(openMedia(QFile::encodeName(source).toStdString())) {
    if (!format_) throw UnreadableSound("The file is damaged, or not in a known audio or video format");
    AVFormatContext* const format = format_.get();
    avformat_find_stream_info(format, nullptr);
    const AVCodec* codec = nullptr;
    stream_ = av_find_best_stream(format, AVMEDIA_TYPE_AUDIO, track, -1, &codec, 0);
    if (stream_ < 0 || !codec) throw UnreadableSound("The file holds no sound");
    // A head that was written before its sound claims any length.
    const double seconds = double(format->duration) / AV_TIME_BASE,
                 bitRate = double(std::max<int64_t>(1, format->streams[stream_]->codecpar->bit_rate));
    if (std::min(seconds, 8 * double(QFileInfo(source).size()) / bitRate) > kLongestSeconds) failTooLong();
    decoder_.reset(avcodec_alloc_context3(codec));
    if (avcodec_parameters_to_context(decoder_.get(), format->streams[stream_]->codecpar) < 0 ||
        avcodec_open2(decoder_.get(), codec, nullptr) < 0)
      throw UnreadableSound("The file's sound can't be decoded");
  }

  /// All that can be heard.
  std::vector<int> tracks() const {
    std::vector<int> tracks;
    for (int i = 0; i < int(format_->nb_streams); i++)
      if (const AVCodecParameters& sound = *format_->streams[i]->codecpar;
          sound.codec_type == AVMEDIA_TYPE_AUDIO && avcodec_find_decoder(sound.codec_id))
        tracks.push_back(i);
    return tracks;
  }
  /// Once it has run.
  bool isSilent() const { return loudest_ < kInaudible; }

  void run(const std::function<bool()>& isCancelled) {
    const AvPointer<AVPacket> packet(av_packet_alloc());
    while (!isCancelled() && readPacket(*format_, *packet)) {
      // A damaged packet is skipped, as players do.
      if (packet->stream_index == stream_ && avcodec_send_packet(decoder_.get(), packet.get()) >= 0)
        takeFrames();
      av_packet_unref(packet.get());
    }
    avcodec_send_packet(decoder_.get(), nullptr);
    takeFrames();
    if (resampler_) convert(nullptr, 0);
  }

 private:
  using Form = std::array<int, 3>;

  void takeFrames() {
    while (avcodec_receive_frame(decoder_.get(), frame_.get()) >= 0) {
      // Streams that were joined change their form on the way.
      const Form form{frame_->format, frame_->sample_rate, frame_->ch_layout.nb_channels};
      if (std::exchange(form_, form) != form) startResampler();
      convert(const_cast<const uint8_t**>(frame_->extended_data), frame_->nb_samples);
    }
  }

  void startResampler() {
    if (resampler_) convert(nullptr, 0);
    if (frame_->sample_rate < kLowestRate || frame_->sample_rate > kHighestRate)
      throw UnreadableSound("No recording has " + std::to_string(frame_->sample_rate) + " samples a second");
    isStereo_ = frame_->ch_layout.nb_channels == 2;
    AVChannelLayout made = AV_CHANNEL_LAYOUT_MONO;
    if (isStereo_) made = AV_CHANNEL_LAYOUT_STEREO;
    AVChannelLayout own = frame_->ch_layout;
    if (own.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&own, own.nb_channels);
    SwrContext* resampler = nullptr;
    swr_alloc_set_opts2(&resampler, &made, AV_SAMPLE_FMT_S16, rate_, &own, AVSampleFormat(frame_->format),
                        frame_->sample_rate, 0, nullptr);
    resampler_.reset(resampler);
    if (!resampler || swr_init(resampler) < 0) throw UnreadableSound("The file's sound can't be converted");
  }

  void convert(const uint8_t** input, int count) {
    const size_t channels = isStereo_ ? 2 : 1;
    SpeechSamples samples(channels * size_t(swr_get_out_samples(resampler_.get(), count)));
    uint8_t* output = reinterpret_cast<uint8_t*>(samples.data());
    const int made = swr_convert(resampler_.get(), &output, int(samples.size() / channels), input, count);
    if (made < 0) throw UnreadableSound("The file's sound can't be converted");
    samples.resize(channels * size_t(made));
    if (isStereo_) mixDown(samples);
    for (const qint16 sample : samples) loudest_ = std::max(loudest_, std::abs(int(sample)));
    const qint64 bytes = qint64(made) * 2;
    if (target_.pos() + bytes > kLongestSeconds * rate_ * 2) failTooLong();
    errno = 0;
    if (target_.write(reinterpret_cast<const char*>(samples.data()), bytes) != bytes) failToWrite();
  }

  const int rate_;
  QFile& target_;
  AvPointer<AVFormatContext> format_;
  AvPointer<AVCodecContext> decoder_;
  AvPointer<AVFrame> frame_{av_frame_alloc()};
  AvPointer<SwrContext> resampler_;
  Form form_{};  ///< That the resampler takes.
  bool isStereo_ = false;
  int stream_ = -1;
  int loudest_ = 0;
};

/// Of several tracks the editor plays the first one that isn't silent, or the main one when all are.
void convert(const QString& source, QFile& target, int rate, const std::function<bool()>& isCancelled) {
  Converter main(source, target, rate);
  if (const std::vector<int> tracks = main.tracks(); tracks.size() > 1)
    for (const int track : tracks) {
      Converter other(source, target, rate, track);
      other.run(isCancelled);
      if (!other.isSilent()) return;
      target.resize(0);
      target.seek(0);
    }
  main.run(isCancelled);
}

}  // namespace

SpeechAudio::SpeechAudio(const QString& source, const QString& path, const std::function<bool()>& isCancelled,
                         int samplesPerMs)
    : samplesPerMs_(samplesPerMs), file_(path), microphones_(microphoneTurnsIn(source)) {
  errno = 0;
  if (!file_.open(QIODevice::ReadWrite | QIODevice::Truncate)) failToWrite();
  try {
    convert(source, file_, samplesPerMs * 1000, isCancelled);
    errno = 0;
    if (!file_.flush()) failToWrite();
    if (file_.size() == 0 && !isCancelled()) throw UnreadableSound("The file holds no sound");
  } catch (...) {
    file_.remove();
    throw;
  }
}

SpeechSamples SpeechAudio::read(qint64 first, qint64 end) {
  SpeechSamples samples(size_t(end - first));
  file_.seek(first * 2);
  const qint64 read = file_.read(reinterpret_cast<char*>(samples.data()), qint64(samples.size()) * 2);
  samples.resize(size_t(std::max<qint64>(0, read) / 2));
  return samples;
}

SpeechSamples SpeechAudio::nextStretch(StretchLength length, qint64* start) {
  SpeechSamples samples = read(next_, next_ + length.longest * kSpeechRate);
  samples.resize(endOfStretch(samples, length));
  *start = next_;
  next_ += qint64(samples.size());
  return samples;
}
