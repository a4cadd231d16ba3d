/*
 * Sets up and frees the FFmpeg transform that run() calls: complex floats, with size and direction
 * fixed at construction.
 */
#include "engine/listening/transform.h"

#include <new>

extern "C" {
#include <libavutil/tx.h>
}

namespace engine::listening {

Transform::Transform(int size, bool isInverse) : in(size), out(size) {
  const float scale = 1;
  if (av_tx_init(&context_, &function_, AV_TX_FLOAT_FFT, isInverse, size, &scale, 0) < 0)
    throw std::bad_alloc();
}

Transform::~Transform() { av_tx_uninit(&context_); }

}  // namespace engine::listening
