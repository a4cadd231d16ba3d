/*
 * Builds the tables that turn an 8-bit control value into a fraction of 2^31, and the detector's
 * curve for small levels. Three tables send a few listed points through the monotone curve helper,
 * which supplies the entries between them; the gain table joins its points by straight lines
 * instead. The four tables live in one object, built on the first call of dravelorTables() and
 * shared by later callers. The detector's curve is worked out at compile time and needs no call.
 */
#include "effect_plugins/marlisk/dravelor_tables.h"

#include <cmath>

#include "effect_plugins/tables/monotone_curve.h"

namespace {

using Table = std::array<int32_t, 256>;

/// `first` is what the curve's first value belongs to; the entries before it keep theirs.
void fill(Table& table, size_t first, const std::vector<double>& values, double step) {
  // Rounds to the nearest multiple of `step`: 1 gives whole numbers, 65536 leaves the low 16 bits
  // clear. `first` plus the number of values must stay within 256.
  for (size_t i = 0; i < values.size(); ++i) table[first + i] = int32_t(std::round(values[i] / step) * step);
}

Table thresholdTable() {
  Table table{};  // Entry 0 hears nothing.
  fill(table, 1,
       monotoneExponentialCurve({{1, 1638400},
                                 {2, 2490368},
                                 {3, 3342336},
                                 {16, 15466496},
                                 {32, 33357824},
                                 {64, 80936960},
                                 {85, 123273216},
                                 {96, 150077440},
                                 {128, 251789312},
                                 {160, 406257664},
                                 {192, 655753216},
                                 {224, 1109458944},
                                 {254, 2091253760}}),
       65536);
  // The curve's 254 values end at entry 254, so the last one is set by hand; at 32765 * 65536 it
  // keeps to the table's step.
  table[255] = 2147287040;
  return table;
}

Table attackTable() {
  // The initialiser sets entry 0 alone; the other 255 start as zeros and are overwritten by the
  // curve from 1 to 255.
  Table table{225591296};
  fill(table, 1,
       monotoneExponentialCurve({{1, 102526484},
                                 {2, 101728256},
                                 {3, 99884072},
                                 {16, 84800307},
                                 {32, 57522913},
                                 {64, 21992570},
                                 {96, 8408924},
                                 {127, 3312189},
                                 {128, 3215851},
                                 {160, 1266155},
                                 {192, 467927},
                                 {224, 215613},
                                 {254, 77987},
                                 {255, 73400}}),
       1);
  return table;
}

Table releaseTable() {
  Table table{};
  fill(table, 0,
       monotoneExponentialCurve({{0, 1966080},
                                 {1, 1900544},
                                 {2, 1849684},
                                 {3, 1815170},
                                 {16, 1420984},
                                 {32, 1051581},
                                 {64, 576701},
                                 {95, 323187},
                                 {96, 317219},
                                 {128, 175454},
                                 {160, 97986},
                                 {192, 55677},
                                 {224, 32542},
                                 {254, 20500},
                                 {255, 20195}}),
       1);
  return table;
}

/// Straight lines between the make-up gains of whole decibels.
Table gainTable() {
  // The entries have 64 bits because the product below outgrows 32: (1961013347 - 1624287911) * 28
  // is about 9.4 * 10^9.
  constexpr struct {
    int index;
    int64_t entry;
  } corners[] = {{0, 0},
                 {1, 3684222},
                 {2, 23026393},
                 {25, 128947803},
                 {54, 278412665},
                 {82, 442506185},
                 {111, 633696654},
                 {139, 831823496},
                 {170, 1068154071},
                 {198, 1329717579},
                 {227, 1624287911},
                 {255, 1961013347}};
  Table table{};
  for (size_t corner = 0; corner + 1 < std::size(corners); ++corner) {
    const auto &from = corners[corner], &to = corners[corner + 1];
    // Inner corners are written twice with the same number; the closing <= lets the last line
    // reach entry 255. Entry 56 lies 2 of 28 steps past corner 54: 278412665 + 164093520 * 2 / 28
    // gives 290133630, with the fraction cut off.
    for (int i = from.index; i <= to.index; ++i)
      table[i] = int32_t(from.entry + (to.entry - from.entry) * (i - from.index) / (to.index - from.index));
  }
  return table;
}

constexpr std::array<float, 113> makeDetectorCurve() {
  constexpr int steps[] = {
      0,    0,    0,    1,    3,    4,    6,    8,    11,   14,   17,   21,   24,   29,   33,   38,   43,
      48,   54,   60,   67,   73,   80,   88,   95,   103,  112,  120,  129,  138,  148,  158,  168,  179,
      190,  201,  212,  224,  236,  249,  261,  274,  288,  302,  316,  330,  345,  360,  375,  391,  407,
      423,  439,  456,  474,  491,  509,  527,  546,  565,  584,  603,  623,  643,  664,  684,  705,  727,
      749,  771,  793,  816,  839,  862,  885,  909,  934,  958,  983,  1008, 1034, 1060, 1086, 1112, 1139,
      1166, 1194, 1222, 1250, 1278, 1307, 1336, 1365, 1395, 1425, 1455, 1486, 1517, 1548, 1580, 1612, 1644,
      1677, 1709, 1743, 1776, 1810, 1844, 1879, 1913, 1949, 1984, 2020};
  // A longer list would otherwise lose its tail unnoticed, since the loop stops at 113.
  static_assert(std::size(steps) == 113);
  std::array<float, 113> curve{};
  for (size_t i = 0; i < curve.size(); ++i) curve[i] = float(steps[i]) / 4096;
  return curve;
}

}  // namespace

const DravelorTables& dravelorTables() {
  // The order must follow the struct's members: the four tables have the same type, so a swap
  // would still compile.
  static const DravelorTables tables{thresholdTable(), attackTable(), releaseTable(), gainTable()};
  return tables;
}

// The header's extern declaration gives this constant external linkage; without it a constexpr at
// namespace scope would be private to this source file.
constexpr std::array<float, 113> detectorCurve = makeDetectorCurve();
