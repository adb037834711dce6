/*
 * Looks up how pawns that share a cell are placed and shrunk, and fills every value of BoardTuning
 * from a Record. Each key equals its member's name, so renaming only one of them cuts the member
 * off from its stored value. A number after a member is its lowest value, and a second one its
 * highest. The two lookups depend on what read() has stored, since the offset lists and scales are
 * fields too.
 */
#include "game/table/board/board_tuning.h"

// Gives a zero offset, the middle of the cell, for a count other than 2, 3 or 4 and for a slot
// outside the list. With the defaults, count 2 and slot 1 give (0.05, 0, 0), while count 5 gives
// (0, 0, 0).
Vec3 BoardTuning::stack_offset_for(int count, int slot_index) const
{
    const std::vector<Vec3>* offsets = count == 2 ? &stack_offsets_2
        : count == 3                              ? &stack_offsets_3
        : count == 4                              ? &stack_offsets_4
                                                  : nullptr;
    // The null test must come first, because the size is read through the pointer. The list's real
    // size is checked rather than `count`, since read() can replace a list with one of another
    // length.
    if (!offsets || slot_index < 0 || slot_index >= int(offsets->size()))
        return Vec3(0);
    return (*offsets)[std::size_t(slot_index)];
}

double BoardTuning::stack_scale_for(int count) const
{
    // A pawn alone on its cell keeps its full size, as does one in a count that has no list of
    // offsets.
    return count == 2 ? stack_scale_2 : count == 3 ? stack_scale_3 : count == 4 ? stack_scale_4 : 1;
}

void BoardTuning::read(Record& from)
{
    // The names stand in the order of MoveDurationMode, so a new mode needs its name at the same
    // position. With the defaults, five hops of a fixed total would get 0.5 / 5 = 0.1 s each,
    // which the minimum raises to 0.12, so the move takes 0.6 s. Proportional hops take 5 * 0.35 =
    // 1.75 s.
    from.field("move_duration_mode", move_duration_mode, {"fixed_total", "proportional"});
    from.field("move_total_duration", move_total_duration, 0);
    from.field("move_min_hop_duration", move_min_hop_duration, 0);
    from.field("move_duration_per_cell", move_duration_per_cell, 0);
    from.field("move_transition", move_transition,
        {"linear", "sine_in", "sine_out", "sine_in_out", "quad_in", "quad_out", "quad_in_out", "cubic_in", "cubic_out",
            "cubic_in_out", "expo_in", "expo_out", "expo_in_out", "back_in", "back_out", "back_in_out", "bounce_in",
            "bounce_out", "bounce_in_out", "elastic_in", "elastic_out", "elastic_in_out"});
    from.field("capture_duration", capture_duration, 0);

    from.field("move_tap_boost_enabled", move_tap_boost_enabled);
    from.field("move_tap_boost_max", move_tap_boost_max, 1, 4);
    // Even the lowest step lets taps count: from factor 1 to 2 it takes 20 taps of 0.05, but only
    // one of the default 1.
    from.field("move_tap_boost_step", move_tap_boost_step, 0.05, 3);

    from.field("capture_cinematic_enabled", capture_cinematic_enabled);
    from.field("capture_cinematic_skip_min", capture_cinematic_skip_min, 0, 10);
    from.field("capture_cinematic_skip_max", capture_cinematic_skip_max, 0, 10);
    from.field("capture_cinematic_hold", capture_cinematic_hold, 0, 2);
    from.field("capture_transform_enabled", capture_transform_enabled);

    from.field("capture_sink_enabled", capture_sink_enabled);
    from.field("capture_squash_delay", capture_squash_delay, -0.5, 0.5);
    from.field("capture_squash_duration", capture_squash_duration, 0, 0.5);
    from.field("capture_squash_scale", capture_squash_scale);
    from.field("capture_squash_recover_scale", capture_squash_recover_scale);
    from.field("capture_sink_duration", capture_sink_duration, 0, 0.5);
    from.field("capture_sink_depth", capture_sink_depth, 0, 1);
    from.field("capture_hidden_duration", capture_hidden_duration, 0, 1);
    from.field("capture_emerge_depth", capture_emerge_depth, 0, 1);
    from.field("capture_emerge_duration", capture_emerge_duration, 0, 1);
    from.field("capture_pop_duration", capture_pop_duration, 0, 0.6);
    from.field("capture_pop_scale", capture_pop_scale, 1, 1.5);
    // This range ends at 1 where that of the pop scale begins, so one stays at or below normal
    // size and the other at or above it.
    from.field("capture_pop_undershoot", capture_pop_undershoot, 0.5, 1);

    from.field("shockwave_enabled", shockwave_enabled);
    from.field("shockwave_height", shockwave_height, 0, 0.8);
    from.field("shockwave_duration", shockwave_duration, 0.1, 1.5);
    from.field("shockwave_stretch_scale", shockwave_stretch_scale);
    from.field("shockwave_squash_scale", shockwave_squash_scale);
    from.field("shockwave_tilt_degrees", shockwave_tilt_degrees, 0, 30);
    from.field("shockwave_far_amplitude", shockwave_far_amplitude, 0.2, 1);
    from.field("shockwave_falloff_cells", shockwave_falloff_cells, 1, 30);
    from.field("shockwave_delay_per_cell", shockwave_delay_per_cell, 0, 0.03);
    from.field("shockwave_variation", shockwave_variation, 0, 0.3);

    from.field("sanctuary_peel_duration", sanctuary_peel_duration, 0, 1);
    from.field("sanctuary_spin_turns", sanctuary_spin_turns, 0, 3);
    from.field("sanctuary_bounce_height", sanctuary_bounce_height, 0, 0.3);
    from.field("sanctuary_bounce_duration", sanctuary_bounce_duration, 0, 1);
    from.field("sanctuary_final_celebration_duration", sanctuary_final_celebration_duration, 0, 3);

    from.field("direct_move_enabled", direct_move_enabled);
    from.field("direct_landing_duration", direct_landing_duration, 0, 0.5);
    from.field("direct_jump_duration", direct_jump_duration, 0, 1);
    from.field("direct_jump_height", direct_jump_height, 0, 0.5);
    from.field("direct_capture_step_duration", direct_capture_step_duration, 0, 0.5);

    from.field("jump_style_duration", jump_style_duration, 0.05, 1.5);
    from.field("jump_style_height_per_unit", jump_style_height_per_unit, 0, 0.5);
    from.field("jump_style_max_height", jump_style_max_height, 0, 3);

    from.field("drag_carry_offset_cm", drag_carry_offset_cm, 0, 3);
    from.field("drag_lift_scale", drag_lift_scale, 1, 2);
    from.field("drag_snap_radius_cells", drag_snap_radius_cells, 0.25, 1.5);
    from.field("drag_snap_hysteresis_cells", drag_snap_hysteresis_cells, 0, 0.5);
    from.field("drag_magnet_strength", drag_magnet_strength, 0, 1);
    from.field("drag_start_threshold", drag_start_threshold, 4, 80);
    from.field("drag_shadow_opacity", drag_shadow_opacity, 0, 1);
    from.field("drag_haptics_enabled", drag_haptics_enabled);
    from.field("drag_haptic_duration_ms", drag_haptic_duration_ms, 1, 60);

    from.field("stack_offsets_2", stack_offsets_2);
    // The scales of shared cells range from a tenth to full size, so sharing never enlarges a
    // pawn.
    from.field("stack_scale_2", stack_scale_2, 0.1, 1);
    from.field("stack_offsets_3", stack_offsets_3);
    from.field("stack_scale_3", stack_scale_3, 0.1, 1);
    from.field("stack_offsets_4", stack_offsets_4);
    from.field("stack_scale_4", stack_scale_4, 0.1, 1);
}
