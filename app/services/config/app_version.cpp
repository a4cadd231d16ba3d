/*
 * Returns the version and build number compiled in as string literals.
 */
#include "app/services/config/app_version.h"

QString AppVersion::ensure() { return QStringLiteral(TAMBREL_VERSION); }
QString AppVersion::buildProvenance() { return QStringLiteral(TAMBREL_BUILD); }
