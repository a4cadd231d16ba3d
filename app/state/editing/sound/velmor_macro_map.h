#pragma once

#include <optional>
#include <vector>

/// How the three macros become parameters of the two effects that the engine hosts. All values run from 0
/// to 1.
namespace velmor {

/// The effects' places in the engine's chain: the exciter with its low end, and the compressor.
enum Host { Velmor = 0, Dravelor = 1 };

struct Parameter {
  Host host;
  int index;
  double value;
  bool operator==(const Parameter&) const = default;
};
using Parameters = std::vector<Parameter>;

// What "Auto" sets.
inline constexpr double kSublift = 0.6, kExciter = 0.55, kDravelor = 0.5;
bool velmorMacrosAtPreset(double sublift, double dravelor, double exciter);

/// Cut to 0 to 1; what is no number becomes 0.
double amountOf(double value);

Parameters subliftFrom(double amount);
Parameters exciterFrom(double amount);
Parameters dravelorFrom(double amount);

}  // namespace velmor
