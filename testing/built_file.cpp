#include "testing/built_file.h"

QString builtFile(const char* place) { return QStringLiteral(BUILD_FOLDER "/") + QString::fromUtf8(place); }
