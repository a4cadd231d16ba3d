#pragma once

#include <QtGlobal>

/// A number computed from every operation and every record. The application refuses an engine that has
/// another.
qint32 engineInterfaceHash();
