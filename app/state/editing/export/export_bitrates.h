#pragma once

#include <QStringList>
#include <array>

/// Of MP3 files, in kbit/s.
inline constexpr std::array kExportBitrates = {128, 192, 256, 320};

/// As people read it.
inline QString bitrateLabel(qint64 kbps) { return QStringLiteral("%1 kbps").arg(kbps); }
