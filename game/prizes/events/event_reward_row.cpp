/*
 * Shows a reward as out of reach, claimable or claimed, and accepts presses only while it is
 * claimable.
 */
#include "game/prizes/events/event_reward_row.h"
#include "engine/base/translation.h"
#include "game/interface/theme/tokens.h"

EventRewardRow::EventRewardRow()
{
    set_icon_name("gift");
    pressed.connect(this, [this] { claim_pressed.emit(_tier_id); });
}

void EventRewardRow::setup(const EventRewardDefinition& reward, int score, bool is_claimed)
{
    // With 100 points required, a score of 99 isn't enough and 100 is.
    const bool is_claimable = !is_claimed && score >= reward.points_required;
    // Read when the row is pressed, so the connection made in the constructor stays right after
    // another `setup`.
    _tier_id = reward.tier_id;
    set_row(reward.resolved_label(), tr("%d pts", reward.points_required));
    set_tag(is_claimed ? "Réclamée" : is_claimable ? "À réclamer" : "");
    set_rail(is_claimable ? Tokens::color("accent_primary") : Color{0, 0, 0, 0});
    set_opacity(is_claimed ? 0.55f : 1);
    _set_pressable(is_claimable);
}

/// Unlike `set_disabled`, this doesn't fade the row.
void EventRewardRow::_set_pressable(bool pressable)
{
    // Pointer and keyboard are switched together, or one could still press the row.
    set_pointer_mode(pressable ? PointerMode::STOP : PointerMode::IGNORE);
    set_focus_mode(pressable ? FocusMode::KEYBOARD : FocusMode::NONE);
}
