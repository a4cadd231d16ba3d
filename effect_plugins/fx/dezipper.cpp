/*
 * Multiplies sound by a gain that moves a fixed share of the remaining way to its target with each
 * sample. That share depends on the sample rate and is computed ahead, so that a block just loads
 * it.
 */
#include "effect_plugins/fx/dezipper.h"

#include <algorithm>
#include <cmath>

DezipperControlBase::DezipperControlBase(double timeConstant) : timeConstant_(timeConstant) {
  computeCoefficients(sampleRate.get());
}

void DezipperControlBase::setSampleRate(double rate) {
  sampleRate.set(rate);
  computeCoefficients(rate);
}

void DezipperControlBase::computeCoefficients(double rate) {
  double towards = 0;  // Without a rate the gain stays where it is.
  if (timeConstant_ == 0) {
    towards = 1;
  } else if (rate != 0) {
    // At 48 kHz and 20 ms this is cos(1/960) and gives a share of about 0.00104: after 960 samples
    // some 37% of the way remains.
    const double cosine = std::cos(1 / (rate / updateInterval.get() * timeConstant_));
    towards = std::sqrt(cosine * cosine - 4 * cosine + 3) + cosine - 1;
  }
  coefficients_.store({float(towards), float(1 - towards)});
}

void DezipperControlBase::processMono(const float* in, float* out, int samples) {
  process(&in, &out, 1, samples);
}

void DezipperControlBase::processStereo(const float* inLeft, const float* inRight, float* outLeft,
                                        float* outRight, int samples) {
  const float* in[] = {inLeft, inRight};
  float* out[] = {outLeft, outRight};
  process(in, out, 2, samples);
}

void DezipperControlBase::process(const float* const* in, float* const* out, int channels, int samples) {
  const bool ramps = gain != target.get();
  const auto by = coefficients();
  // At rest on 0 or 1 no multiplication is needed, and in place a gain of 1 leaves nothing to do.
  if (!ramps && (gain == 0 || gain == 1)) {
    for (int channel = 0; channel < channels; ++channel) {
      if (gain == 0) std::fill_n(out[channel], samples, 0.0f);
      if (gain == 1 && in[channel] != out[channel]) std::copy_n(in[channel], samples, out[channel]);
    }
    return;
  }
  for (int sample = 0; sample < samples; ++sample) {
    // Once per sample, ahead of the channels, so that they share one gain.
    if (ramps) step(by);
    for (int channel = 0; channel < channels; ++channel) out[channel][sample] = in[channel][sample] * gain;
  }
}
