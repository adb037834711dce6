#pragma once
#include "engine/base/curve.h"
#include "engine/files/record.h"

/// Timings, heights and scales of everything that moves on the board. Seconds and board units unless said otherwise.
struct BoardTuning {
    // Hops from cell to cell
    enum MoveDurationMode {
        FIXED_TOTAL, ///< a move takes `move_total_duration`, but each hop at least `move_min_hop_duration`
        PROPORTIONAL, ///< each hop takes `move_duration_per_cell`
    };
    MoveDurationMode move_duration_mode = FIXED_TOTAL;
    double move_total_duration = 0.5;
    double move_min_hop_duration = 0.12;
    double move_duration_per_cell = 0.35;
    Curve move_transition = BACK_OUT; ///< of each hop, and of a captured pawn's slide
    double capture_duration = 0.5; ///< of that slide, which replaces sinking if `capture_sink_enabled` is false

    // Taps that speed a move up
    bool move_tap_boost_enabled = true;
    double move_tap_boost_max = 2; ///< highest speed factor; below 1 counts as 1
    double move_tap_boost_step = 1; ///< added by each tap; below 0 counts as 0

    // The camera's close-up of a capture
    bool capture_cinematic_enabled = true;
    int capture_cinematic_skip_min = 1; ///< captures without a close-up between two with one; random within this range
    int capture_cinematic_skip_max = 2;
    double capture_cinematic_hold = 0.45; ///< how long the close-up stays after the emote has resumed the capture

    /// Replaces the capturing pawn with its emote while the emote plays.
    bool capture_transform_enabled = true;

    // A captured pawn sinks into the board and emerges in its captor's prison
    bool capture_sink_enabled = true;
    double capture_squash_delay = 0; ///< negative: begins that long before the emote resumes the capture
    double capture_squash_duration = 0.12;
    Vec3 capture_squash_scale{1.15, 0.45, 1.15};
    Vec3 capture_squash_recover_scale{1.05, 0.7, 1.05};
    double capture_sink_duration = 0.16;
    double capture_sink_depth = 0.28;
    double capture_hidden_duration = 0.14;
    double capture_emerge_depth = 0.22;
    double capture_emerge_duration = 0.2;
    double capture_pop_duration = 0.18;
    double capture_pop_scale = 1.1;
    double capture_pop_undershoot = 0.94;

    // The other pawns hop when a hammer hits the board
    bool shockwave_enabled = true;
    double shockwave_height = 0.34;
    double shockwave_duration = 0.7;
    Vec3 shockwave_stretch_scale{0.78, 1.36, 0.78};
    Vec3 shockwave_squash_scale{1.45, 0.48, 1.45};
    double shockwave_tilt_degrees = 14;
    double shockwave_far_amplitude = 0.75; ///< share of the full strength at the falloff distance and beyond
    double shockwave_falloff_cells = 12;
    double shockwave_delay_per_cell = 0.005;
    double shockwave_variation = 0.08; ///< random share of each pawn's duration

    // Pawns that reach the sanctuary
    double sanctuary_peel_duration = 0.28;
    double sanctuary_spin_turns = 1;
    double sanctuary_bounce_height = 0.06;
    double sanctuary_bounce_duration = 0.22;
    double sanctuary_final_celebration_duration = 0.9;

    // Moves to a landing that the player has chosen
    bool direct_move_enabled = true;
    double direct_landing_duration = 0.12;
    double direct_jump_duration = 0.26;
    double direct_jump_height = 0.16;
    double direct_capture_step_duration = 0.14;

    // The jumping motion style
    double jump_style_duration = 0.45;
    double jump_style_height_per_unit = 0.25;
    double jump_style_max_height = 0.7;

    // Pawns carried by the player
    double drag_carry_offset_cm = 1; ///< away from the finger
    double drag_lift_scale = 1.15;
    double drag_snap_radius_cells = 0.7;
    double drag_snap_hysteresis_cells = 0.15;
    double drag_magnet_strength = 1; ///< of the pull towards a landing: 0 for none, 1 for all the way
    double drag_start_threshold = 20; ///< interface units
    double drag_shadow_opacity = 0.4;
    bool drag_haptics_enabled = true;
    int drag_haptic_duration_ms = 12;

    // Pawns that share a cell
    std::vector<Vec3> stack_offsets_2{{-0.05, 0, 0}, {0.05, 0, 0}};
    double stack_scale_2 = 0.55;
    std::vector<Vec3> stack_offsets_3{{0, 0, 0.055}, {-0.0476, 0, -0.0275}, {0.0476, 0, -0.0275}};
    double stack_scale_3 = 0.5;
    std::vector<Vec3> stack_offsets_4{{-0.055, 0, -0.055}, {0.055, 0, -0.055}, {-0.055, 0, 0.055}, {0.055, 0, 0.055}};
    double stack_scale_4 = 0.45;

    /// Returns the offset from the middle of the cell for one of `count` pawns that share it.
    Vec3 stack_offset_for(int count, int slot_index) const;
    double stack_scale_for(int count) const;

    void read(Record& from);
};
