#pragma once
#include "engine/base/curve.h"
#include "engine/ui/control_tween.h"

/// How an entrance or exit differs from the usual one.
struct MotionPlay {
    std::optional<float> distance;
    float tilt_deg = 0;
    Control* scale_node = nullptr; ///< scales and tilts instead of the widget: the panel of a dialog
    std::optional<double> seconds; ///< instead of the kind's own length
    std::optional<float> rest_alpha;
    std::optional<Vec2> rest_scale;
};

/// How far a widget grows and swings when it pops, and how it gets there and back.
struct PopSpec {
    float amount = 0.18f;
    float rotation_deg = 5;
    double up_seconds = 0.06, down_seconds = 0.12;
    Curve up = SINE_OUT, down = BACK_OUT;
    bool random_sign = true; ///< swings to either side
};

/// The interface's shared way of moving: how long each kind of movement takes and on which curve, and the entrances and
/// exits that every widget uses.
class MotionPresets {
public:
    // Timing
    enum Row {
        PRESS,
        RELEASE,
        POPUP_OPEN,
        POPUP_CLOSE,
        SHEET,
        TAB_CHANGE,
        TOAST_IN,
        TOAST_OUT,
        PROGRESS,
        COUNT,
        WAIT_PULSE,
        ERROR_SHAKE,
        CELEBRATE_SLAM,
        CELEBRATE_DROP,
        CELEBRATE_STAMP,
    };
    static constexpr double PRESS_SECONDS = 0.06, RELEASE_SECONDS = 0.12;
    static constexpr double POPUP_OPEN_SECONDS = 0.2, POPUP_CLOSE_SECONDS = 0.15, SHEET_SECONDS = 0.25;
    static constexpr double TAB_CHANGE_SECONDS = 0.18, TOAST_IN_SECONDS = 0.25, TOAST_OUT_SECONDS = 0.2;
    static constexpr double PROGRESS_SECONDS = 0.4, COUNT_SECONDS = 0.6, WAIT_PULSE_SECONDS = 1.2;
    static constexpr double ERROR_SHAKE_SECONDS = 0.3, CELEBRATE_SLAM_SECONDS = 0.42, CELEBRATE_DROP_SECONDS = 0.55;
    static constexpr double CELEBRATE_STAMP_SECONDS = 0.32;
    /// The interface's names for its curves.
    struct Easing {
        static constexpr Curve EASE_OUT = SINE_OUT, EASE_IN = SINE_IN, EASE_IN_OUT = SINE_IN_OUT;
        static constexpr Curve EASE_OUT_BACK = BACK_OUT, EASE_OUT_CUBIC = CUBIC_OUT, LINEAR = ::LINEAR;
    };
    /// How long a list may take to come in.
    static constexpr double INTERACTION_CEILING = 0.3;

    /// What answers the player is this much quicker, and deforms this much more, than its table says.
    inline static double speed_factor = 1.3;
    inline static double punch_factor = 1.3;

    static double seconds(Row row);
    static Curve curve_of(Row row);
    /// The length as played: progress, counts and celebrations take their time, the rest is quicker.
    static double played_seconds(Row row);
    /// The same, and 0 for players who want no animations. `tween(x).….over(time(row)).curve(curve_of(row))`
    static double time(Row row);
    static double quick(double seconds) { return seconds / std::max(speed_factor, 0.1); }
    static float punch(float amount) { return amount * float(std::max(punch_factor, 0.0)); }
    static float punch_scale(float scale) { return std::max(1 + punch(scale - 1), 0.05f); }
    static Vec2 punch_scale(Vec2 scale) { return {punch_scale(scale.x), punch_scale(scale.y)}; }

    // Entrances and exits
    enum Enter { FADE, POPUP, SCALE, SLIDE_UP, SLIDE_DOWN, SLIDE_LEFT, SLIDE_RIGHT, SLAM, DROP, STAMP };
    static constexpr float SLIDE_DISTANCE = 24;
    static constexpr float DROP_DISTANCE = 260;

    /// How a widget looks at one moment of its way, seen from its pose at rest.
    struct Sample {
        float alpha = 1;
        Vec2 offset{0};
        Vec2 scale{1};
        float rotation_deg = 0;
    };
    static Sample sample_enter(Enter kind, double k, float distance = SLIDE_DISTANCE, float tilt_deg = 0);
    static Sample sample_exit(Enter kind, double k, float distance = SLIDE_DISTANCE);
    static bool celebrates(Enter kind) { return kind >= SLAM; }
    static bool rotates(Enter kind) { return celebrates(kind); }
    static bool moves(Enter kind) { return (kind >= SLIDE_UP && kind <= SLIDE_RIGHT) || kind == DROP; }
    static bool scales(Enter kind) { return kind == POPUP || kind == SCALE || celebrates(kind); }
    /// A widget's pose while nothing plays on it.
    struct Rest {
        float alpha = 1;
        Vec2 offset{0};
        Vec2 scale{1};
        float rotation = 0;
    };
    /// Shows a moment of that kind. What the kind leaves alone may be moved by something else meanwhile.
    static void apply_sample(Control& node, Control* scale_node, Enter kind, const Sample& sample, const Rest& rest);
    /// How long a celebration takes; nothing for the other kinds.
    static std::optional<Row> celebration_row(Enter kind);
    /// The share of an entrance after which the widget touches down.
    static double landing_ratio(Enter kind);
    /// Left or right, between the two bounds.
    static float random_tilt(float min_deg, float max_deg);

    using Play = MotionPlay;
    /// Brings a widget in, or out: it then stays as the exit left it, until it is hidden and restored. Gives a tween
    /// that does not run when nothing moves; an entrance then stands at rest.
    static Tween play_enter(Control& node, Enter kind, const Play& play = {});
    static Tween play_exit(Control& node, Enter kind, const Play& play = {});
    /// Stops what plays and puts the widget back into its pose at rest.
    static void restore(Control& node);
    /// Stops remembering the pose at rest: the widget has been placed anew.
    static void forget(Control& node);
    static bool is_playing(const Control& node);

    // Emphasis, on a widget that is there already. What interrupts itself still ends at the first pose at rest. Gives a
    // tween that does not run when nothing moves.
    static constexpr PopSpec POP_BUMP{};
    static constexpr PopSpec POP_PULSE{
        .amount = 0.4f, .rotation_deg = 0, .up_seconds = 0.12, .down_seconds = 0.18, .up = BACK_OUT, .down = BACK_IN};
    /// Grows for a moment.
    static Tween pop(Control& node, const PopSpec& spec = POP_BUMP);
    static void cancel_pop(Control& node);
    /// Breathes until the tween is killed.
    static Tween pulse(Control& node, float amount = 0.03f);
    /// Fades to that opacity and back until the tween is killed, whatever the player's wish for calm.
    static Tween breathe(Control& node, float faintest);
    /// Trembles as after a blow, `strength` units at first.
    static Tween impact_shake(Control& node, float strength, double seconds = 0.45, double frequency = 22);
    static void cancel_impact_shake(Control& node);
    /// Runs a number from one value to another; without animations it is there at the next frame.
    static Tween count(Node& owner, std::function<void(double)> setter, double from_value, double to_value,
        double seconds = COUNT_SECONDS, Curve curve = LINEAR);
};
