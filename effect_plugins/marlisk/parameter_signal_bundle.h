#pragma once

#include "effect_plugins/fx/observable_value.h"

/// The compressor's settings in the units that a person reads.
struct ParameterSignalBundle {
  ObservableValue<bool> enabled{false};
  ObservableValue<float> threshold{-20};  ///< dB, -60 to 0
  ObservableValue<float> ratio{2};        ///< to one, 1.5 to 4.5
  ObservableValue<float> attack{1};       ///< ms, 0.1 to 10
  ObservableValue<float> release{20};     ///< ms, 5 to 200
  ObservableValue<float> gain{2};         ///< dB, 0 to 9
};
