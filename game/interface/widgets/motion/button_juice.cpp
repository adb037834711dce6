/*
 * Finds the action buttons below the parent, gives each a `ButtonFeel`, and supplies the numbers
 * that those objects animate with. On entering the tree it sweeps the existing buttons and, if
 * asked to, listens for new ones; both ways lead through `_decorate`. The static functions keep no
 * state: they choose a profile from a button's marks and variation, and derive strength, tilt and
 * release poses from it.
 */
#include "game/interface/widgets/motion/button_juice.h"
#include "engine/base/random.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/switch.h"
#include "game/interface/widgets/motion/button_feel.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include <numbers>

using Profile = ButtonJuice::Profile;
using Pose = ButtonJuice::Pose;

/// Scales when hovered, pressed and stretched; smallest and largest tilt; reference length.
static constexpr std::pair<std::string_view, Profile> PROFILES[] = {
    {"cta", {{1.06f, 1.03f}, {1.03f, 0.9f}, {0.985f, 1.06f}, 0.6f, 1.8f, 200}},
    {"icon", {{1.12f, 1.07f}, {1.08f, 0.86f}, {0.94f, 1.11f}, 2, 5, 64}},
    {"badge", {{1.08f, 1.08f}, {1.06f, 0.88f}, {0.95f, 1.08f}, 1, 3, 96}},
    {"tile", {{1.08f, 1.05f}, {1.05f, 0.88f}, {0.96f, 1.08f}, 1, 3, 96}},
    {"flat", {{1.05f, 1.03f}, {1, 0.9f}, {1, 1.06f}, 0, 0, 120}},
    {"tab", {{1, 1}, {1, 0.92f}, {1, 1.04f}, 0, 0, 120}},
    {"die", {{1.06f, 1.06f}, {0.88f, 0.88f}, {1.1f, 1.1f}, 1, 3, 96}},
    {"default", {{1.06f, 1.04f}, {1.04f, 0.9f}, {0.97f, 1.07f}, 1, 3, 120}},
};

static constexpr std::pair<std::string_view, std::string_view> VARIATION_PROFILE[] = {
    {"RollButton", "cta"},
    {"CtaPrimary", "cta"},
    {"CtaSecondary", "cta"},
    {"CtaTertiary", "cta"},
    {"CtaDestructive", "cta"},
    {"IconButton", "icon"},
    {"BackButton", "icon"},
    {"AvatarButton", "badge"},
    {"TierBadgeButton", "badge"},
    {"RailTileButton", "tile"},
    {"FlatButton", "flat"},
    {"SegmentedTab", "tab"},
    {"NavTabButton", "tab"},
};
static constexpr std::string_view VARIATIONS_WITHOUT_JUICE[] = {
    "ListRowButton", "PaperRow", "CardButton", "CardHighlight", "DieButton", "DieButtonSelected"};

bool ButtonJuice::is_action_button(const Button& button)
{
    return !dynamic_cast<const CheckBox*>(&button) && !dynamic_cast<const Switch*>(&button)
        && !dynamic_cast<const DropDown*>(&button);
}

std::string ButtonJuice::profile_name_for(const Button& button)
{
    // The first match decides: `no_juice`, then `juice_profile`, then the variation. A row or card
    // can therefore still get feedback through a `juice_profile` mark, and a variation in neither
    // table gets "default".
    if (const bool* off = button.mark(META_NO_JUICE); off && *off)
        return "";
    if (const auto* chosen = button.mark<std::string>("juice_profile"))
        return *chosen;
    if (std::ranges::find(VARIATIONS_WITHOUT_JUICE, button.variation()) != std::end(VARIATIONS_WITHOUT_JUICE))
        return "";
    const auto* found =
        std::ranges::find(VARIATION_PROFILE, button.variation(), &std::pair<std::string_view, std::string_view>::first);
    return std::string(found == std::end(VARIATION_PROFILE) ? "default" : found->second);
}

Profile ButtonJuice::profile(std::string_view name)
{
    for (const auto& [key, profile] : PROFILES)
        if (key == name)
            return profile;
    // An unknown name falls back to "default". That entry has to stay in PROFILES, or this call
    // would repeat without end.
    return profile("default");
}

float ButtonJuice::power_for(float length, float reference)
{
    constexpr float MIN_POWER = 0.25f;
    // With a reference of 200, a length of 400 gives 0.5, 1000 gives 0.25 instead of 0.2, and 100
    // gives 1. A length of 0 counts as full strength and avoids the division.
    return length <= 0 ? 1 : std::clamp(reference / length, MIN_POWER, 1.f);
}

float ButtonJuice::pick_tilt(const Profile& profile, float power)
{
    constexpr float MAX_TILT_DEG = 4;
    if (profile.max_tilt <= 0)
        return 0;
    const float drawn = float(chance().between(double(profile.min_tilt), double(profile.max_tilt)));
    // The limit applies after the power and `punch`, and still in degrees; the next line converts
    // to radians and draws the side.
    const float tilt = std::min(MotionPresets::punch(drawn * power), MAX_TILT_DEG);
    return tilt * float(std::numbers::pi / 180) * (chance().below(2) ? 1.f : -1.f);
}

static Pose _mixed(const Pose& from, const Pose& to, double k)
{
    // `k` may lie outside 0 to 1, which continues the line beyond either pose. `sample_release`
    // relies on this for its counter-swing.
    return {glm::mix(from.scale, to.scale, float(k)), std::lerp(from.rotation, to.rotation, float(k))};
}

Pose ButtonJuice::sample_release(double k, const Pose& from, const Pose& apex, const Pose& target)
{
    // The phases of 0.09, 0.085 and 0.085 seconds put the apex at a share of about 0.35 and the
    // counter-swing at about 0.67. With a target scale of 1 and an apex of 1.06, the counter pose
    // is 1 - 0.4 * 0.06 = 0.976.
    constexpr double APEX_AT = STRETCH_SECONDS / RELEASE_CYCLE_SECONDS;
    constexpr double COUNTER_AT = APEX_AT + REBOUND_SECONDS / RELEASE_CYCLE_SECONDS;
    constexpr double REBOUND_RATIO = 0.4;
    if (k >= 1)
        return target;
    k = std::max(k, 0.0);
    const Pose counter = _mixed(target, apex, -REBOUND_RATIO);
    if (k < APEX_AT)
        return _mixed(from, apex, shape(k / APEX_AT, SINE_OUT));
    if (k < COUNTER_AT)
        return _mixed(apex, counter, shape((k - APEX_AT) / (COUNTER_AT - APEX_AT), SINE_IN_OUT));
    return _mixed(counter, target, shape((k - COUNTER_AT) / (1 - COUNTER_AT), SINE_IN_OUT));
}

// ---------------------------------------------------------------------------------------------------------------------

ButtonJuice& ButtonJuice::attach(Node& root, bool watch_additions)
{
    auto& juice = root.add<ButtonJuice>(watch_additions);
    juice.set_name("ButtonJuice");
    return juice;
}

void ButtonJuice::enter()
{
    // This comes before the sweep, so hovering is already off when the first button is connected.
    if (const auto* device = find_service<Device>(); device && device->facts().is_phone)
        hover_enabled = false;
    sweep();
    if (_watches_additions)
        tree().node_added.connect(this, &ButtonJuice::_decorate);
}

void ButtonJuice::sweep()
{
    for (Button* button : parent() ? parent()->all<Button>() : std::vector<Button*>())
        _decorate(*button);
}

void ButtonJuice::_decorate(Node& node)
{
    auto* button = dynamic_cast<Button*>(&node);
    if (!button || !parent() || !parent()->is_ancestor_of(*button) || !is_action_button(*button))
        return;
    // A button marked `no_juice` at this moment gets no `ButtonFeel`, so removing the mark later
    // has no effect until another sweep. Buttons that already have one keep it, which allows
    // repeated sweeps.
    const bool* off = button->mark(META_NO_JUICE);
    if (!(off && *off) && !button->has_mark(ButtonFeel::MARK))
        button->set_mark(ButtonFeel::MARK, std::make_shared<ButtonFeel>(*this, *button));
}
