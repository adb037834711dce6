#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

class Button;

/// Gives all action buttons below its parent the same feedback: they grow and tilt a little under the pointer, are
/// squashed by a press, and spring back when released.
///
/// The strength of the feedback depends on the button's look and size. Marks on a button change its feedback, even
/// later: `no_juice` (true) turns it off, `juice_profile` (a string) selects another profile, and `juice_visual` (a
/// string) is the path of a child that moves instead of the button. Check boxes, switches, drop-down lists, rows and
/// cards have feedback of their own.
class ButtonJuice : public Node {
public:
    static constexpr std::string_view META_NO_JUICE = "no_juice";

    /// `watch_additions`: also gives the feedback to buttons that are added later.
    explicit ButtonJuice(bool watch_additions = true) : _watches_additions(watch_additions) { }
    static ButtonJuice& attach(Node& root, bool watch_additions = true);
    /// Adds the feedback to buttons that don't have it yet.
    void sweep();

    bool hover_enabled = true; ///< always off on phones
    std::string hover_sfx; ///< the name of a sound slot

    // How a button moves
    struct Profile {
        Vec2 hover, press, stretch; ///< scales at full strength
        float min_tilt, max_tilt; ///< in degrees
        float reference; ///< buttons up to this length move at full strength
    };
    struct Pose {
        Vec2 scale{1};
        float rotation = 0;
    };
    static bool is_action_button(const Button& button);
    /// Returns "" for a button without feedback.
    static std::string profile_name_for(const Button& button);
    static Profile profile(std::string_view name);
    static float power_for(float length, float reference);
    /// In radians, to a random side.
    static float pick_tilt(const Profile& profile, float power);
    // The phases of the animation after a press is released
    static constexpr double STRETCH_SECONDS = 0.09, REBOUND_SECONDS = 0.085, SETTLE_SECONDS = 0.085;
    static constexpr double RELEASE_CYCLE_SECONDS = STRETCH_SECONDS + REBOUND_SECONDS + SETTLE_SECONDS;
    /// The pose at the share `k` of that animation: it overshoots the target, swings back beyond it, and rests there.
    static Pose sample_release(double k, const Pose& from, const Pose& apex, const Pose& target);

private:
    void enter() override;
    void _decorate(Node& node);

    bool _watches_additions;
};
