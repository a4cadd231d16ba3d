/*
 * Offers three named stepper looks to QML through one registered enum.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

namespace ControlStepperVariants {
Q_NAMESPACE
QML_NAMED_ELEMENT(ControlStepperVariant)
enum Value { Filled, Popover, Subtle };
Q_ENUM_NS(Value)
}  // namespace ControlStepperVariants
