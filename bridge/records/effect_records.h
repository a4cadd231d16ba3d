// Records about effects, gains and levelling. Fields named extra are the engine's own; nobody else reads
// them.
#pragma once

#include "bridge/wire/wire_types.h"

struct VstHostInfo {
  QString extra1;
  QString extra2;
  double extra3 = 0;
  quint64 extra4 = 0;
  quint64 extra5 = 0;
  quint64 extra6 = 0;
  bool extra7 = false;

  bool operator==(const VstHostInfo&) const = default;
  WIRE_FIELDS(extra1, extra2, extra3, extra4, extra5, extra6, extra7)
};

struct VstParameterInfo {
  quint64 index = 0;
  QString name;
  float extra1 = 0;
  float extra2 = 0;
  float extra3 = 0;
  QString extra4;
  float extra5 = 0;

  bool operator==(const VstParameterInfo&) const = default;
  WIRE_FIELDS(index, name, extra1, extra2, extra3, extra4, extra5)
};

/// The effects of the current composition. Parameters run from 0 to 1.
struct EffectsStateDto {
  bool exciterEnabled = false;
  float exciterParam1 = 0;
  float exciterParam2 = 0;
  float exciterParam3 = 0;
  float exciterParam4 = 0;
  bool compressorEnabled = false;
  float compressorParam1 = 0;
  float compressorParam2 = 0;
  float compressorParam3 = 0;
  float compressorParam4 = 0;
  float compressorParam5 = 0;
  bool plosiveRepairEnabled = false;

  bool operator==(const EffectsStateDto&) const = default;
  WIRE_FIELDS(exciterEnabled, exciterParam1, exciterParam2, exciterParam3, exciterParam4, compressorEnabled,
              compressorParam1, compressorParam2, compressorParam3, compressorParam4, compressorParam5,
              plosiveRepairEnabled)
};

struct ApiSpatialParams {
  double angle = 0;  // degrees, 0 is the centre
  std::optional<double> extra1;

  bool operator==(const ApiSpatialParams&) const = default;
  WIRE_FIELDS(angle, extra1)
};

/// Whether all words are about as loud as each other. Without an amount as strongly as usual.
struct WordLevelling {
  bool enabled = false;
  std::optional<float> amount;

  bool operator==(const WordLevelling&) const = default;
  WIRE_FIELDS(enabled, amount)
};

struct ChannelConfigInfo {
  quint64 extra1 = 0;
  bool extra2 = false;
  bool extra3 = false;
  bool extra4 = false;
  bool extra5 = false;
  bool extra6 = false;
  qint32 extra7 = 0;
  qint32 speechGain = 0;  // whole decibels
  qint32 extra8 = 0;
  qint32 musicGain = 0;

  bool operator==(const ChannelConfigInfo&) const = default;
  WIRE_FIELDS(extra1, extra2, extra3, extra4, extra5, extra6, extra7, speechGain, extra8, musicGain)
};
