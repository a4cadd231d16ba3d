#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <memory>
#include <string>

// FFmpeg's objects with an owner each. Who includes this links FFmpeg.

struct AvDeleter {
  void operator()(AVFormatContext* value) const { avformat_close_input(&value); }
  void operator()(AVCodecContext* value) const { avcodec_free_context(&value); }
  void operator()(AVPacket* value) const { av_packet_free(&value); }
  void operator()(AVFrame* value) const { av_frame_free(&value); }
  void operator()(SwrContext* value) const { swr_free(&value); }
};

template <class T>
using AvPointer = std::unique_ptr<T, AvDeleter>;

/// Opens a sound or video file of any format that can be imported, and nothing that would make us read
/// another file or the network. None when it is damaged or something else.
inline AvPointer<AVFormatContext> openMedia(const std::string& path) {
  av_log_set_level(AV_LOG_FATAL);
  AVDictionary* options = nullptr;
  av_dict_set(&options, "format_whitelist",
              "wav,w64,aiff,caf,au,mp3,flac,ogg,mov,mp4,aac,matroska,webm,avi,mpegts,mpeg,asf,wv,ape,amr", 0);
  av_dict_set(&options, "protocol_whitelist", "file", 0);
  av_dict_set(&options, "max_size", "65536", 0);  // WAV: larger packets, less work per sample.
  AVFormatContext* format = nullptr;
  // The "file:" keeps a name with a colon from being read as an address.
  avformat_open_input(&format, ("file:" + path).c_str(), nullptr, &options);
  av_dict_free(&options);
  return AvPointer<AVFormatContext>(format);
}

/// Every MP3 and AAC coder puts some silence before a sound. So many samples of it are usual, where the file
/// doesn't say how many there are.
inline int untoldDelay(const AVFormatContext& format, const AVStream& stream) {
  const std::string name = format.iformat->name;
  if (name == "mp3" && stream.start_time == 0) return 576 + 529;
  return name == "aac" ? stream.codecpar->frame_size : 0;
}

/// Reads the next packet, from which the decoder learns what isn't part of the sound. False at the end.
inline bool readPacket(AVFormatContext& format, AVPacket& packet) {
  if (av_read_frame(&format, &packet) < 0) return false;
  if (packet.pts != 0) return true;
  if (const int delay = untoldDelay(format, *format.streams[packet.stream_index]); delay > 0) {
    constexpr size_t kBytes = 10;  // The first four are what to skip, lowest byte first.
    if (uint8_t* const skip = av_packet_new_side_data(&packet, AV_PKT_DATA_SKIP_SAMPLES, kBytes)) {
      std::fill_n(skip, kBytes, uint8_t(0));
      skip[0] = uint8_t(delay);
      skip[1] = uint8_t(delay >> 8);
    }
  }
  return true;
}
