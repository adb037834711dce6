/*
 * Turns the mode and speed of pawn movement into message values and labels, and back. Both
 * directions force values into range, so from_wire and to_wire yield one of the two modes and one
 * of SPEEDS.
 */
#include "game/interface/settings/pawn_motion_style.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include <algorithm>
#include <cmath>

static constexpr std::string_view MODE_KEYS[] = {"step", "jump"};
static constexpr std::string_view MODE_LABELS[] = {"Case par case", "Saut direct"};

double PawnMotionStyle::snap_speed(double value)
{
    if (std::isnan(value))
        return DEFAULT_SPEED;
    // SPEEDS ascends and min_element keeps the first of equal distances, so 2.5 gives 2.0 and 9
    // gives 3.0.
    return *std::ranges::min_element(SPEEDS, {}, [value](double choice) { return std::abs(choice - value); });
}

std::string_view PawnMotionStyle::mode_key(int mode)
{
    return MODE_KEYS[std::clamp<int>(mode, STEP, JUMP)];
}

int PawnMotionStyle::mode_from_key(std::string_view key)
{
    // An unknown or empty key counts as STEP.
    return key == MODE_KEYS[JUMP] ? JUMP : STEP;
}

Json PawnMotionStyle::to_wire() const
{
    return {{"mode", mode_key(mode)}, {"speed", snap_speed(speed)}};
}

PawnMotionStyle PawnMotionStyle::from_wire(const Json& data)
{
    return {mode_from_key(text_in(data, "mode")), snap_speed(real_in(data, "speed", DEFAULT_SPEED))};
}

std::string PawnMotionStyle::mode_label(int mode)
{
    return tr(MODE_LABELS[std::clamp<int>(mode, STEP, JUMP)]);
}

std::string PawnMotionStyle::speed_label(double speed)
{
    // 2.0 is shown without a decimal, 1.5 with one.
    const bool is_whole = std::abs(speed - std::round(speed)) < 1e-5;
    return decimal_text(speed, is_whole ? 0 : 1) + "×";
}
