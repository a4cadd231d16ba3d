#pragma once

#include <array>

#include "engine/listening/testing/mixtures.h"
#include "engine/listening/transform.h"

namespace engine::listening {

/// Four walls, a floor and a ceiling, with somebody who speaks at a distance from a microphone.
struct EchoingRoom {
  double width, depth, height;  ///< in metres, as all lengths
  double echo;                  ///< seconds until it has died away by 60 dB
  double distance;
};

/// What a microphone hears of a short clap. Each wall is a mirror that keeps a part of it, and less of what
/// is high.
inline std::vector<float> clapIn(const EchoingRoom& room) {
  constexpr double kSpeed = 343;
  const double sizes[] = {room.width, room.depth, room.height};
  const double volume = room.width * room.depth * room.height;
  const double walls = 2 * volume * (1 / room.width + 1 / room.depth + 1 / room.height);
  const double kept = std::exp(-0.161 / 2 * volume / walls / room.echo);
  const double longest = kSpeed * std::min(1.0, room.echo);
  std::vector<float> clap(size_t(framesOf(longest / kSpeed)));
  // Along one side: how far away each picture of the speaker is, and how much is left of it.
  const auto pictures = [&](int side) {
    const double size = sizes[side], speaker = size * (0.37 + 0.06 * side);
    const double microphone = speaker + room.distance * (side == 0 ? 0.8 : side == 1 ? 0.6 : 0);
    std::vector<std::pair<double, double>> found;
    const int most = int(longest / size) + 1;
    for (int i = -most; i <= most; ++i)
      found.emplace_back(i * size + (i % 2 == 0 ? speaker : size - speaker) - microphone,
                         std::pow(kept, std::abs(i)));
    return found;
  };
  const auto inWidth = pictures(0), inDepth = pictures(1), inHeight = pictures(2);
  for (const auto& [x, ofWidth] : inWidth)
    for (const auto& [y, ofDepth] : inDepth)
      for (const auto& [z, ofHeight] : inHeight) {
        const double way = std::sqrt(x * x + y * y + z * z);
        if (const auto at = size_t(framesOf(way / kSpeed)); at < clap.size())
          clap[at] += float(ofWidth * ofDepth * ofHeight * room.distance / way);
      }
  float dull = 0;
  for (size_t i = 0; i < clap.size(); ++i)
    clap[i] = dull += (clap[i] - dull) / (1 + 4 * float(i) / float(clap.size()));
  return clap;
}

inline Samples heardIn(const std::vector<float>& clap, const Samples& voice) {
  constexpr size_t kSize = 1 << 17;
  Transform forward(kSize, false), back(kSize, true);
  std::ranges::copy(clap, forward.in.begin());
  forward.run();
  const auto room = forward.out;
  Samples heard(voice.size());
  const size_t together = kSize - clap.size(), frames = voice.size() / 2;
  for (size_t from = 0; from < frames; from += together) {
    // Left and right are the two parts of one complex sound.
    std::ranges::fill(forward.in, 0);
    for (size_t i = 0; i < std::min(together, frames - from); ++i)
      forward.in[i] = {voice[2 * (from + i)], voice[2 * (from + i) + 1]};
    forward.run();
    std::ranges::transform(forward.out, room, back.in.begin(), std::multiplies());
    back.run();
    for (size_t i = 0; i < std::min(kSize, frames - from); ++i) {
      heard[2 * (from + i)] += back.out[i].real() / kSize;
      heard[2 * (from + i) + 1] += back.out[i].imag() / kSize;
    }
  }
  return heard;
}

/// In one of some ordinary rooms, small to large, where a fan runs.
inline Samples inRoom(const Samples& dry, size_t room) {
  constexpr EchoingRoom kRooms[] = {{3.1, 4.3, 2.5, 0.4, 0.9},
                                    {4.6, 5.9, 2.6, 0.6, 1.3},
                                    {6.2, 8.8, 3.1, 0.8, 1.6},
                                    {3.4, 5.1, 2.6, 0.6, 2.2}};
  static std::array<std::vector<float>, std::size(kRooms)> claps;
  room %= std::size(kRooms);
  if (claps[room].empty()) claps[room] = clapIn(kRooms[room]);
  return heardIn(claps[room], dry);
}

/// Noise below a frequency that swells and fades, each time within so many seconds.
inline Samples rumble(double seconds, float hertz, double swell) {
  Samples noise = whiteNoise(seconds);
  float once = 0, twice = 0;
  const float way = 2 * float(M_PI) * hertz / kWorkingRate;
  for (size_t i = 0; i < noise.size(); i += 2) {
    once += way * (noise[i] - once);
    twice += way * (once - twice);
    const double time = double(i / 2) / kWorkingRate / swell;
    noise[i] = noise[i + 1] = twice * float(1.2 + std::sin(2 * M_PI * time) * std::sin(5 * time));
  }
  return noise;
}

/// Many people in a room: all other voices, from elsewhere, with an echo.
inline Samples cafe(const std::vector<Samples>& voices, size_t voice) {
  const size_t size = voices[voice].size();
  Samples people(size);
  for (size_t i = 0; i < 8; ++i) {
    const Samples& other = voices[(voice + 1 + i) % voices.size()];
    for (size_t at = 0; at < size; ++at)
      people[at] += other[(at + (i + 1) * size / 9 / 2 * 2) % other.size()];
  }
  for (const size_t delay : {2 * 1117, 2 * 1867, 2 * 2903})
    for (size_t at = delay; at < size; ++at) people[at] += 0.6f * people[at - delay];
  return people;
}

}  // namespace engine::listening
