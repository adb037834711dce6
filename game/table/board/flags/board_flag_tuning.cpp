/*
 * Reads the flag settings from a record, field by field, under the same names as the members.
 */
#include "game/table/board/flags/board_flag_tuning.h"

void BoardFlagTuning::read(Record& from)
{
    // The limit of 1 matters for pictures too: BoardFlag multiplies their pixel size by the font
    // size, so 0 would make them vanish.
    from.field("font_size", font_size, 1);
    from.field("outline_size", outline_size, 0);
    from.field("outline_color", outline_color);
    from.field("opacity", opacity, 0, 1);
    from.field("height_offset", height_offset);
    from.field("billboard_enabled", billboard_enabled);
    from.field("low_alpha", low_alpha, 0, 1);
    from.field("pulse_half_duration", pulse_half_duration, 0);
    from.field("blink_half_duration", blink_half_duration, 0);
    from.field("levitate_amplitude", levitate_amplitude);
    from.field("levitate_half_duration", levitate_half_duration, 0);
}
