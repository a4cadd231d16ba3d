/*
 * Converts decoded audio frames of one form to stereo at the working rate with the swresample
 * library. The constructor sets up the context from the first frame and, where needed, its own
 * mixing matrix; convert() then feeds frames through it into a buffer that is used again. The
 * context holds back some samples between calls, so a stream must be given in order and ended with
 * a call without a frame.
 */
#include "engine/media/resampler.h"

#include <cmath>

#include "engine/media/engine_error.h"
#include "engine/media/working_form.h"

namespace engine {

namespace {

/// How much of each input channel goes to the left and to the right. The library's own table makes mono 3 dB
/// quieter and speech in the centre of a surround recording more than 10 dB: we keep their loudness.
std::vector<double> stereoMatrix(const AVChannelLayout& layout) {
  const int channels = layout.nb_channels;
  // One row for each output channel: first the weights of all inputs for the left, then those for
  // the right. swr_set_matrix() gets the number of inputs as the length of a row.
  std::vector<double> matrix(size_t(2 * channels), 0);
  double* left = matrix.data();
  double* right = left + channels;
  for (int i = 0; i < channels; ++i) {
    // A single channel counts as one without a place, whatever its label, and goes to both sides
    // in full.
    switch (channels == 1 ? AV_CHAN_NONE : av_channel_layout_channel_from_index(&layout, unsigned(i))) {
      case AV_CHAN_NONE:
        left[i] = right[i] = 1;
        break;
      case AV_CHAN_FRONT_LEFT:
      case AV_CHAN_STEREO_LEFT:
        left[i] = 1;
        break;
      case AV_CHAN_FRONT_RIGHT:
      case AV_CHAN_STEREO_RIGHT:
        right[i] = 1;
        break;
      case AV_CHAN_SIDE_LEFT:
      case AV_CHAN_BACK_LEFT:
      case AV_CHAN_FRONT_LEFT_OF_CENTER:
        left[i] = M_SQRT1_2;
        break;
      case AV_CHAN_SIDE_RIGHT:
      case AV_CHAN_BACK_RIGHT:
      case AV_CHAN_FRONT_RIGHT_OF_CENTER:
        right[i] = M_SQRT1_2;
        break;
      case AV_CHAN_LOW_FREQUENCY:
      case AV_CHAN_LOW_FREQUENCY_2:
        // The bass channel is left out: its weights stay 0.
        break;
      default:
        // The centre and every other channel not named above go to both sides, each 3 dB lower.
        left[i] = right[i] = M_SQRT1_2;
    }
  }
  return matrix;
}

constexpr int kLowestRate = 2000;
constexpr int kHighestRate = 768'000;

}  // namespace

Resampler::Resampler(const AVFrame& frame, double gain)
    : rate_(frame.sample_rate), format_(frame.format), channels_(frame.ch_layout.nb_channels) {
  // Bytes would become thousands of times as many, or the filter as long.
  if (rate_ < kLowestRate || rate_ > kHighestRate)
    throw EngineError("No recording has " + std::to_string(rate_) + " samples a second");
  AVChannelLayout input = {};
  av_channel_layout_copy(&input, &frame.ch_layout);
  // Such a layout tells just the number of channels; the usual layout for that number is assumed,
  // so that the matrix can tell left from right.
  if (input.order == AV_CHANNEL_ORDER_UNSPEC) {
    const int channels = input.nb_channels;
    av_channel_layout_uninit(&input);
    av_channel_layout_default(&input, channels);
  }
  AVChannelLayout output = {};
  av_channel_layout_default(&output, int(kWorkingChannels));
  SwrContext* context = nullptr;
  const auto format = AVSampleFormat(frame.format);
  int result = swr_alloc_set_opts2(&context, &output, AV_SAMPLE_FMT_S32, int(kWorkingRate), &input, format,
                                   frame.sample_rate, 0, nullptr);
  // Owned before the result is looked at, so that the context is freed when this constructor
  // throws.
  context_.reset(context);
  const bool isStereo = av_channel_layout_compare(&input, &output) == 0;
  // Plain stereo at a gain of 1 needs no matrix of ours. The gain is part of the matrix, so it
  // costs no extra pass over the samples.
  if (result >= 0 && (!isStereo || gain != 1)) {
    std::vector<double> matrix = stereoMatrix(input);
    for (double& part : matrix) part *= gain;
    // The matrix has to be set before swr_init(), which builds the mixing from it.
    result = swr_set_matrix(context, matrix.data(), input.nb_channels);
  }
  if (result >= 0) result = swr_init(context);
  // Released before the throw below, which would skip it.
  av_channel_layout_uninit(&input);
  if (result < 0) throw EngineError("The audio can't be converted");
}

int Resampler::convert(const AVFrame* frame) {
  const int samples = frame == nullptr ? 0 : frame->nb_samples;
  // The room covers what the context still holds from earlier calls as well as the new samples.
  const int room = swr_get_out_samples(context_.get(), samples) + 64;
  if (buffer_.size() < size_t(room) * kWorkingChannels) buffer_.resize(size_t(room) * kWorkingChannels);
  auto* target = reinterpret_cast<uint8_t*>(buffer_.data());
  const auto* const* source = frame == nullptr ? nullptr : const_cast<const uint8_t**>(frame->extended_data);
  // No source and 0 samples tell the library to give out what it has held back.
  const int frames = swr_convert(context_.get(), &target, room, const_cast<const uint8_t**>(source), samples);
  if (frames < 0) throw EngineError("The audio can't be converted");
  return frames;
}

}  // namespace engine
