#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

namespace ProgressSpinnerSizes {
Q_NAMESPACE
QML_NAMED_ELEMENT(ProgressSpinnerSize)
/// 12, 16, 24 and 32 pixels.
enum Value { XxSmall, XSmall, Small, Medium };
Q_ENUM_NS(Value)
}  // namespace ProgressSpinnerSizes

/// How far one step of a longer piece of work has come.
namespace PipelineStepStates {
Q_NAMESPACE
QML_NAMED_ELEMENT(PipelineStepState)
enum Value { Pending, Active, Completed, Error };
Q_ENUM_NS(Value)
}  // namespace PipelineStepStates

using ProgressSpinnerSize = ProgressSpinnerSizes::Value;
using PipelineStepState = PipelineStepStates::Value;
