/*
 * Works out how a widget looks at each moment of an entrance or exit, and plays this on the
 * widget. `sample_enter` and `sample_exit` turn the moment `k` into a pose relative to rest, and
 * `apply_sample` combines it with the pose at rest. `play_enter` and `play_exit` note that pose in
 * a `Run`, stored as a mark on the widget, and a tween then sends `k` through the sampling
 * function to `Run::show`. The mark outlives the animation, so `restore` can undo an exit until
 * `forget` clears it or the next run replaces it.
 */
#include "engine/base/random.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include <numbers>

using Presets = MotionPresets;

// Scales during entrances and exits, to which `punch_scale` is applied
static constexpr float POPUP_FROM_SCALE = 0.92f, POPUP_PEAK_SCALE = 1.05f, POPUP_EXIT_SCALE = 0.96f;
// Both the start of a SCALE entrance and the end of its exit. With a `punch_factor` of 1.3 it
// becomes 1 - 1.3 * 0.15 = 0.805.
static constexpr float SCALE_FROM = 0.85f;
static constexpr Vec2 SLAM_SQUASH{1.16f, 0.8f}, SLAM_STRETCH{0.95f, 1.08f};
static constexpr Vec2 STAMP_SQUASH{1.12f, 0.86f}, STAMP_STRETCH{0.97f, 1.04f};
static constexpr Vec2 DROP_SQUASH{1.2f, 0.78f}, DROP_STRETCH{0.94f, 1.08f};
// The scales at which widgets start to fall onto the screen
static constexpr float SLAM_FROM_SCALE = 2.1f, STAMP_FROM_SCALE = 1.7f;
/// The share of an entrance in which a popup grows, before it shrinks to its size.
static constexpr double POPUP_RISE_RATIO = 0.6;
/// How high a dropped widget bounces, as a share of the height from which it falls.
static constexpr float DROP_BOUNCE_RATIO = 0.09f;

// ---------------------------------------------------------------------------------------------------------------------
// The pose at each moment

namespace {

/// A pose that is reached at the share `at` of the duration, along a curve from the previous pose.
struct KeyPose {
    // Poses must be listed by rising `at`.
    double at;
    Vec2 pose;
    Curve curve = LINEAR;
};

}

// Mixes the first pose that lies beyond `k` with the one before it; `from` is the pose at 0.
// Between poses at 0.5 and 0.6, k = 0.55 gives a share of 0.05 / 0.1 = 0.5, which the curve then
// bends.
static Vec2 _along(double k, Vec2 from, std::initializer_list<KeyPose> poses)
{
    double begun = 0;
    for (const KeyPose& next : poses) {
        if (k < next.at)
            return glm::mix(from, next.pose, float(shape((k - begun) / (next.at - begun), next.curve)));
        begun = next.at;
        from = next.pose;
    }
    // The last pose is held. Those of DROP end at 0.9, so the widget rests for the final tenth.
    return from;
}

/// The direction of a slide.
static Vec2 _direction(Presets::Enter kind)
{
    // y grows downwards. An exit moves in this direction, and an entrance starts on the opposite
    // side.
    switch (kind) {
    case Presets::SLIDE_UP:
        return {0, -1};
    case Presets::SLIDE_DOWN:
        return {0, 1};
    case Presets::SLIDE_LEFT:
        return {-1, 0};
    case Presets::SLIDE_RIGHT:
        return {1, 0};
    default:
        return {0, 0};
    }
}

/// Falls onto the screen from in front of it, is squashed, stretches and comes to rest.
static Vec2 _fall_scale(double k, float from, Vec2 squash, Vec2 stretch)
{
    // The widget lands at 0.32, which `landing_ratio` repeats: change both together. Unlike the
    // squash and stretch, `from` isn't passed through `punch_scale`.
    return _along(k, Vec2(from),
        {{0.32, {1, 1}, QUAD_IN}, {0.45, Presets::punch_scale(squash), SINE_OUT},
            {0.7, Presets::punch_scale(stretch), SINE_IN_OUT}, {1, {1, 1}, SINE_IN_OUT}});
}

Presets::Sample Presets::sample_enter(Enter kind, double k, float distance, float tilt_deg)
{
    k = std::clamp(k, 0.0, 1.0);
    Sample sample;
    sample.alpha = float(shape(k, SINE_OUT));
    if (celebrates(kind)) {
        // Celebrations are opaque early, so that the fall itself is seen: DROP has an alpha of 0.5
        // at k = 0.05 and of 1 from 0.1.
        sample.alpha = float(std::min(k / (kind == DROP ? 0.1 : 0.12), 1.0));
        // The tilt is gone by k = 0.85. BACK_OUT overshoots, so the widget swings a little to the
        // other side before it is upright.
        sample.rotation_deg = tilt_deg * float(1 - shape(std::min(k / 0.85, 1.0), BACK_OUT));
    }
    switch (kind) {
    case POPUP:
        sample.scale = _along(k, Vec2(punch_scale(POPUP_FROM_SCALE)),
            {{POPUP_RISE_RATIO, Vec2(punch_scale(POPUP_PEAK_SCALE)), CUBIC_OUT}, {1, {1, 1}, CUBIC_IN_OUT}});
        break;
    case SCALE:
        sample.scale = _along(k, Vec2(punch_scale(SCALE_FROM)), {{1, {1, 1}, BACK_OUT}});
        break;
    case SLAM:
        sample.scale = _fall_scale(k, SLAM_FROM_SCALE, SLAM_SQUASH, SLAM_STRETCH);
        break;
    case STAMP:
        sample.scale = _fall_scale(k, STAMP_FROM_SCALE, STAMP_SQUASH, STAMP_STRETCH);
        break;
    case DROP: {
        // A distance of 0 or less means the usual height. It isn't passed through `punch`, as the
        // distance of a slide is.
        const Vec2 above{0, -(distance > 0 ? distance : DROP_DISTANCE)};
        const Vec2 squash = punch_scale(DROP_SQUASH), stretch = punch_scale(DROP_STRETCH);
        // Lies on the ground from 0.5 to 0.6, then bounces: from a height of 260, up to 260 * 0.09
        // = 23.4 at 0.8, and down again at 0.9. The scale below uses the same moments, so that the
        // squash falls into the time on the ground.
        sample.offset = _along(k, above,
            {{0.5, {0, 0}, QUAD_IN}, {0.6, {0, 0}}, {0.8, above * DROP_BOUNCE_RATIO, QUAD_OUT},
                {0.9, {0, 0}, QUAD_IN}});
        sample.scale = _along(k, {1, 1},
            {{0.5, stretch, QUAD_IN}, {0.6, squash, SINE_OUT}, {0.8, stretch, QUAD_OUT}, {0.9, {1, 1}, QUAD_IN}});
        break;
    }
    default:
        // SLIDE_UP with a distance of 24 starts 24 * 1.3 = 31.2 below its place. FADE has no
        // direction and so stays where it is.
        sample.offset = _along(k, -_direction(kind) * punch(distance), {{1, {0, 0}, CUBIC_OUT}});
    }
    return sample;
}

// The celebrating kinds have no direction and no scale here, so they leave by fading alone.
Presets::Sample Presets::sample_exit(Enter kind, double k, float distance)
{
    k = std::clamp(k, 0.0, 1.0);
    const float gone = float(shape(k, CUBIC_IN));
    Sample sample;
    sample.alpha = float(1 - shape(k, SINE_IN));
    sample.offset = _direction(kind) * punch(distance) * gone;
    if (kind == POPUP || kind == SCALE)
        sample.scale = Vec2(std::lerp(1.0f, punch_scale(kind == POPUP ? POPUP_EXIT_SCALE : SCALE_FROM), gone));
    return sample;
}

std::optional<Presets::Row> Presets::celebration_row(Enter kind)
{
    switch (kind) {
    case SLAM:
        return CELEBRATE_SLAM;
    case DROP:
        return CELEBRATE_DROP;
    case STAMP:
        return CELEBRATE_STAMP;
    default:
        return {};
    }
}

// With the 0.55 seconds of CELEBRATE_DROP, the widget lands after 0.275 seconds. Kinds that don't
// celebrate arrive at the end.
double Presets::landing_ratio(Enter kind)
{
    return kind == DROP ? 0.5 : celebrates(kind) ? 0.32 : 1;
}

float Presets::random_tilt(float min_deg, float max_deg)
{
    // The bounds may come in either order. The side is drawn separately: 4 and 8 give an angle
    // from 4 to 8 or from -8 to -4, never one near 0.
    const auto [least, most] = std::minmax(min_deg, max_deg);
    return float(chance().between(double(least), double(most))) * (chance().below(2) ? 1 : -1);
}

// Opacity and scale are multiplied, offset and rotation added, so a default `Sample` yields
// exactly the pose at rest; `show({})` relies on this. Samples turn in degrees, `rest.rotation` is
// in radians.
void Presets::apply_sample(Control& node, Control* scale_node, Enter kind, const Sample& sample, const Rest& rest)
{
    node.set_opacity(rest.alpha * sample.alpha);
    if (moves(kind))
        node.set_visual_offset(rest.offset + sample.offset);
    if (scale_node && scales(kind))
        scale_node->set_scale(rest.scale * sample.scale);
    if (scale_node && rotates(kind))
        scale_node->set_rotation(rest.rotation + sample.rotation_deg * float(std::numbers::pi / 180));
}

// ---------------------------------------------------------------------------------------------------------------------
// Playing on a widget

namespace {

/// An entrance or exit of a widget, with the pose to return to. Stored by the widget.
struct Run {
    Weak<Control> node;
    Weak<Control> scale_node;
    Presets::Enter kind;
    Presets::Rest rest;
    Tween tween;
    // Once this is set, `_begin` takes the widget as it stands for its pose at rest. After an
    // exit, call `restore` before the next entrance, or the faded pose is taken.
    bool is_done = false;

    void show(const Presets::Sample& sample) const
    {
        if (node)
            Presets::apply_sample(*node, scale_node.get(), kind, sample, rest);
    }
};

}

// Entrances and exits share this key, so a widget has one run at most.
static constexpr std::string_view RUN = "_mp_run";

static std::shared_ptr<Run> _run_of(const Control& node)
{
    const auto* run = node.mark<std::shared_ptr<Run>>(RUN);
    return run ? *run : nullptr;
}

/// If another animation is interrupted, the widget first returns to its pose at rest.
static std::shared_ptr<Run> _begin(Control& node, Presets::Enter kind, const Presets::Play& play)
{
    if (const auto former = _run_of(node); former && !former->is_done) {
        former->tween.kill();
        former->show({});
    }
    Control& scaled = play.scale_node ? *play.scale_node : node;
    // Read after the former run has been rewound; otherwise a half-faded opacity would become the
    // one to return to.
    const Presets::Rest rest{play.rest_alpha.value_or(node.opacity()), node.visual_offset(),
        play.rest_scale.value_or(scaled.scale()), scaled.rotation()};
    auto run = std::make_shared<Run>(Run{node, scaled, kind, rest});
    node.set_mark(RUN, run);
    return run;
}

// Celebrations come first because DROP also counts as moving and would otherwise get the timing of
// SHEET.
static Presets::Row _entrance_row(Presets::Enter kind)
{
    if (const auto celebration = Presets::celebration_row(kind))
        return *celebration;
    return Presets::moves(kind) ? Presets::SHEET : kind == Presets::POPUP ? Presets::POPUP_OPEN : Presets::TAB_CHANGE;
}

// `run` must already be the mark of `node`, because the weak pointer is taken from there.
static Tween _play(Control& node, Run& run, double length, std::function<Presets::Sample(double)> sample)
{
    // Shown at once, so that the widget isn't seen at rest before the first step of the tween.
    run.show(sample(0));
    // The run holds the tween, whose functions would keep the run alive if they held it strongly.
    // Steps that come after `forget` find no run and do nothing.
    const std::weak_ptr<Run> weak = _run_of(node);
    run.tween = tween(node)
                    .value(0, 1,
                        [weak, sample](double k) {
                            if (const auto run = weak.lock())
                                run->show(sample(k));
                        })
                    .over(length);
    run.tween.finished().connect([weak] {
        if (const auto run = weak.lock())
            run->is_done = true;
    });
    return run.tween;
}

Tween Presets::play_enter(Control& node, Enter kind, const Play& play)
{
    if (!node.is_in_tree())
        return {};
    const auto run = _begin(node, kind, play);
    if (Motion::reduced()) {
        // Needed even without an animation, since `play` may give a pose at rest that differs from
        // the present one.
        run->show({});
        run->is_done = true;
        return {};
    }
    const double base = play.seconds.value_or(seconds(_entrance_row(kind)));
    const float distance = play.distance.value_or(kind == DROP ? DROP_DISTANCE : SLIDE_DISTANCE);
    const float tilt = play.tilt_deg;
    // Celebrations keep their full duration; a POPUP takes 0.2 / 1.3 = 0.15 seconds.
    return _play(node, *run, celebrates(kind) ? base : quick(base),
        [kind, distance, tilt](double k) { return sample_enter(kind, k, distance, tilt); });
}

Tween Presets::play_exit(Control& node, Enter kind, const Play& play)
{
    if (!node.is_in_tree())
        return {};
    const auto run = _begin(node, kind, play);
    if (Motion::reduced()) {
        run->is_done = true;
        return {};
    }
    const float distance = play.distance.value_or(SLIDE_DISTANCE);
    // Exits of every kind share the duration of POPUP_CLOSE unless `play` gives another.
    return _play(node, *run, quick(play.seconds.value_or(seconds(POPUP_CLOSE))),
        [kind, distance](double k) { return sample_exit(kind, k, distance); });
}

void Presets::restore(Control& node)
{
    const auto run = _run_of(node);
    if (!run)
        return;
    // The tween is stopped first, so that it can't overwrite the pose at rest. This also works
    // after the animation has ended.
    run->tween.kill();
    run->show({});
    forget(node);
}

void Presets::forget(Control& node)
{
    node.clear_mark(RUN);
}

bool Presets::is_playing(const Control& node)
{
    const auto run = _run_of(node);
    return run && run->tween.is_running();
}
