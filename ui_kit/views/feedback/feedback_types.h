/*
 * Makes the two directions of a vote known to QML as an enum.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

namespace FeedbackThumbPolarities {
Q_NAMESPACE
QML_NAMED_ELEMENT(FeedbackThumbPolarity)
enum Value { Positive, Negative };
Q_ENUM_NS(Value)
}  // namespace FeedbackThumbPolarities
