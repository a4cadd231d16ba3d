// An engine from another build: all that it can do is say so.
#include "bridge/entry_points.h"

extern "C" ENGINE_EXPORT qint32 orvo_engine_content_hash() { return 12345; }
