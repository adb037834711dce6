#pragma once
#include "engine/base/curve.h"
#include "engine/ui/control_tween.h"

/// How an entrance or exit differs from the usual one.
struct MotionPlay {
    std::optional<float> distance; ///< instead of the usual `SLIDE_DISTANCE` or `DROP_DISTANCE`
    float tilt_deg = 0;
    Control* scale_node = nullptr; ///< is scaled and tilted instead of the widget, such as the panel of a dialog
    std::optional<double> seconds; ///< instead of the usual duration
    // The pose at rest, if it differs from the widget's present one
    std::optional<float> rest_alpha;
    std::optional<Vec2> rest_scale;
};

/// How far a widget grows and swings in a `pop`, how long that takes, and along which curves.
struct PopSpec {
    float amount = 0.18f;
    float rotation_deg = 5;
    double up_seconds = 0.06, down_seconds = 0.12;
    Curve up = SINE_OUT, down = BACK_OUT;
    bool random_sign = true; ///< swings to a random side
};

/// The animations that all widgets share: the duration and curve of each kind of movement, and the entrances and exits.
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
    /// The longest time that a list may take to appear, in seconds.
    static constexpr double INTERACTION_CEILING = 0.3;

    /// Factors by which animations that respond to the player are faster than the durations above, and by which they
    /// deform widgets more than their callers ask.
    inline static double speed_factor = 1.3;
    inline static double punch_factor = 1.3;

    static double seconds(Row row);
    static Curve curve_of(Row row);
    /// The duration as it is played: shorter for everything but progress, counts and celebrations.
    static double played_seconds(Row row);
    /// The same, but 0 if animations are turned off: `tween(x).….over(time(row)).curve(curve_of(row))`
    static double time(Row row);
    static double quick(double seconds) { return seconds / std::max(speed_factor, 0.1); }
    static float punch(float amount) { return amount * float(std::max(punch_factor, 0.0)); }
    static float punch_scale(float scale) { return std::max(1 + punch(scale - 1), 0.05f); }
    static Vec2 punch_scale(Vec2 scale) { return {punch_scale(scale.x), punch_scale(scale.y)}; }

    // Entrances and exits
    enum Enter { FADE, POPUP, SCALE, SLIDE_UP, SLIDE_DOWN, SLIDE_LEFT, SLIDE_RIGHT, SLAM, DROP, STAMP };
    static constexpr float SLIDE_DISTANCE = 24;
    static constexpr float DROP_DISTANCE = 260;

    /// How a widget looks at one moment of an animation, relative to its pose at rest. The moment `k` goes from 0 to 1.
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
    /// A widget's pose while no animation is running.
    struct Rest {
        float alpha = 1;
        Vec2 offset{0};
        Vec2 scale{1};
        float rotation = 0;
    };
    /// Shows one moment of an animation. Properties that `kind` doesn't use may be animated by something else
    /// meanwhile.
    static void apply_sample(Control& node, Control* scale_node, Enter kind, const Sample& sample, const Rest& rest);
    /// The timing of a celebration; empty for the other kinds.
    static std::optional<Row> celebration_row(Enter kind);
    /// The share of an entrance after which the widget lands.
    static double landing_ratio(Enter kind);
    /// A random angle between the two bounds, to the left or to the right.
    static float random_tilt(float min_deg, float max_deg);

    using Play = MotionPlay;
    /// Plays the entrance or exit of a widget. After an exit, the widget keeps its last pose until it is hidden and
    /// restored. Returns a tween, which doesn't run if animations are turned off; an entrance then ends at once.
    static Tween play_enter(Control& node, Enter kind, const Play& play = {});
    static Tween play_exit(Control& node, Enter kind, const Play& play = {});
    /// Stops the animation and puts the widget back into its pose at rest.
    static void restore(Control& node);
    /// Forgets the pose at rest. Call this when the widget has been placed anew.
    static void forget(Control& node);
    static bool is_playing(const Control& node);

    // Emphasis, for a widget that is already visible. An effect that interrupts itself still returns to the original
    // pose. Returns a tween, which doesn't run if animations are turned off.
    static constexpr PopSpec POP_BUMP{};
    static constexpr PopSpec POP_PULSE{
        .amount = 0.4f, .rotation_deg = 0, .up_seconds = 0.12, .down_seconds = 0.18, .up = BACK_OUT, .down = BACK_IN};
    /// Makes the widget grow for a moment.
    static Tween pop(Control& node, const PopSpec& spec = POP_BUMP);
    static void cancel_pop(Control& node);
    /// Makes the widget grow and shrink gently until the tween is killed.
    static Tween pulse(Control& node, float amount = 0.03f);
    /// Fades to that opacity and back until the tween is killed, even if animations are turned off.
    static Tween breathe(Control& node, float min_opacity);
    /// Shakes the widget as after a blow, by `strength` units at first.
    static Tween impact_shake(Control& node, float strength, double seconds = 0.45, double frequency = 22);
    static void cancel_impact_shake(Control& node);
    /// Runs a number from one value to another. If animations are turned off, it gets there in the next frame.
    static Tween count(Node& owner, std::function<void(double)> setter, double from_value, double to_value,
        double seconds = COUNT_SECONDS, Curve curve = LINEAR);
};
