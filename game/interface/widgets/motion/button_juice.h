#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

class Button;

/// Gives every action button below its parent the same feel: it grows and tilts a little under the pointer, is squashed
/// by a press, springs back when let go.
///
/// How much depends on the button's look and size. Marks on a button steer it, also later: `no_juice` (true) leaves it
/// alone, `juice_profile` (a string) names another way of moving, `juice_visual` (a string) the path of the child that
/// moves instead. Check boxes, switches, lists, rows and cards have a feel of their own.
class ButtonJuice : public Node {
public:
    static constexpr std::string_view META_NO_JUICE = "no_juice";

    /// `watch_additions`: also for buttons that come later.
    explicit ButtonJuice(bool watch_additions = true) : _watches_additions(watch_additions) { }
    static ButtonJuice& attach(Node& root, bool watch_additions = true);
    /// Looks for buttons that have none yet.
    void sweep();

    bool hover_enabled = true; ///< never on phones
    std::string hover_sfx; ///< the slot of a sound

    // Arithmetic
    struct Profile {
        Vec2 hover, press, stretch; ///< scales at full power
        float least_tilt, most_tilt; ///< in degrees
        float reference; ///< the length up to which the power is full
    };
    struct Pose {
        Vec2 scale{1};
        float rotation = 0;
    };
    static bool is_action_button(const Button& button);
    /// "" for a button without feedback.
    static std::string profile_name_for(const Button& button);
    static Profile profile(std::string_view name);
    static float power_for(float length, float reference);
    /// To either side, in radians.
    static float pick_tilt(const Profile& profile, float power);
    /// On the way back from a press: past the target, back the other way, and there.
    static Pose sample_release(double k, const Pose& from, const Pose& apex, const Pose& target);

private:
    void enter() override;
    void _decorate(Node& node);

    bool _watches_additions;
};
