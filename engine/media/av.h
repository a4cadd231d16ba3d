#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
}

#include <memory>

/// FFmpeg's objects with an owner each.
namespace engine {

struct AvDeleter {
  void operator()(AVFormatContext* value) const { avformat_close_input(&value); }
  void operator()(AVCodecContext* value) const { avcodec_free_context(&value); }
  void operator()(AVPacket* value) const { av_packet_free(&value); }
  void operator()(AVFrame* value) const { av_frame_free(&value); }
  void operator()(SwrContext* value) const { swr_free(&value); }
};

template <class T>
using AvPointer = std::unique_ptr<T, AvDeleter>;

using Packet = AvPointer<AVPacket>;
using Frame = AvPointer<AVFrame>;

}  // namespace engine
