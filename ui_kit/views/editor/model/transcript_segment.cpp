/*
 * Writes a segment's start, turning its milliseconds into seconds first.
 */
#include "ui_kit/views/editor/model/transcript_segment.h"

#include "core/values/time_format_utils.h"

QString TranscriptSegment::timestamp() const {
  return TimeFormatUtils::formatAudioTime(Seconds(start).count());
}
