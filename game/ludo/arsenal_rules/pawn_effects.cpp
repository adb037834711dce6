/*
 * Stores the shields, reversals and freezes of pawns, and answers from them which way a pawn moves
 * and whether it is blocked. Lookups go by pawn id, but expiry goes by owner: on_turn_end() ends
 * the effects of the seat whose turn is over. prune_captured() ends some of them early, judging by
 * the state of the pawns, so it has to run after the pawns have changed. Both collect their events
 * before they remove anything, since the events are built from the entries.
 */
#include "game/ludo/arsenal_rules/pawn_effects.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"

using namespace arsenal_event;

// The result points into the list itself, so use it before entries are added or removed.
template <class Effects> static auto* _on(Effects& effects, int pawn_id)
{
    for (auto& effect : effects)
        if (effect.pawn_id == pawn_id)
            return &effect;
    // Both returns must have the same type for `auto`, hence the cast. decltype doesn't evaluate
    // effects[0], so an empty list is fine.
    return decltype(&effects[0])(nullptr);
}

/// Removes the effects for which `test` is true.
template <class Effects, class Test> static void _remove_if(Effects& effects, Test test)
{
    // Going backwards, a removal can't shift an entry that is still to be tested.
    for (int i = effects.size() - 1; i >= 0; i--)
        if (test(effects[i]))
            effects.remove_at(i);
}

int PawnEffects::direction_for(const Pawn& pawn) const
{
    // A reversal counts only on the ring. Elsewhere the pawn moves forward, although its entry
    // stays until the owner's turn ends.
    return pawn.state == PawnState::RING && is_reversed(pawn.id) ? REVERSE : FORWARD;
}

std::string_view PawnEffects::move_block_reason(const Pawn& pawn) const
{
    return is_frozen(pawn.id) ? "pawn_frozen" : "";
}

bool PawnEffects::has_shield(int pawn_id) const
{
    return _on(shields, pawn_id);
}

bool PawnEffects::is_reversed(int pawn_id) const
{
    return _on(reversed, pawn_id);
}

bool PawnEffects::is_frozen(int pawn_id) const
{
    return _on(frozen, pawn_id);
}

void PawnEffects::add_shield(int pawn_id, int owner, int serial)
{
    // A shield that is already there keeps its serial, so a second one doesn't make it last
    // longer.
    if (!has_shield(pawn_id))
        shields.add({pawn_id, owner, serial});
}

void PawnEffects::add_reverse(int pawn_id, int owner, int serial)
{
    if (Reverse* former = _on(reversed, pawn_id))
        *former = {pawn_id, owner, serial};
    else
        reversed.add({pawn_id, owner, serial});
}

void PawnEffects::freeze(int pawn_id, int owner, int current_seat)
{
    // The end of the current turn already counts for its own seat: 2 becomes 1 then, and 0 after
    // the next turn. For another seat, 1 becomes 0 at the end of its next turn. Freezing a frozen
    // pawn again changes nothing.
    if (!is_frozen(pawn_id))
        frozen.add({pawn_id, owner, owner == current_seat ? 2 : 1});
}

bool PawnEffects::absorb(int pawn_id)
{
    const bool is_absorbed = has_shield(pawn_id);
    _remove_if(shields, [&](const Shield& shield) { return shield.pawn_id == pawn_id; });
    return is_absorbed;
}

Json PawnEffects::on_turn_end(int seat, int serial)
{
    Json events = Json::array();
    const auto add_event = [&](const char* type, int pawn_id) {
        events.push_back({{"type", type}, {"seat", seat}, {"pawn_id", pawn_id}});
    };
    // A shield used in the turn with serial 7 survives the end of that turn, because the serials
    // match. It expires when a turn of its owner ends with another serial.
    const auto is_over = [&](const Shield& shield) {
        return shield.owner == seat && shield.activated_serial != serial;
    };
    for (const Reverse& reverse : reversed)
        if (reverse.owner == seat)
            add_event(REVERSE_ENDED, reverse.pawn_id);
    for (const Shield& shield : shields)
        if (is_over(shield))
            add_event(SHIELD_EXPIRED, shield.pawn_id);
    for (Freeze& freeze : frozen)
        if (freeze.owner == seat && --freeze.owner_turns_left <= 0) {
            add_event(FREEZE_ENDED, freeze.pawn_id);
            events.back()["reason"] = "turn_end";
        }
    _remove_if(reversed, [&](const Reverse& reverse) { return reverse.owner == seat; });
    _remove_if(shields, is_over);
    _remove_if(frozen, [](const Freeze& freeze) { return freeze.owner_turns_left <= 0; });
    return events;
}

Json PawnEffects::prune_captured(const PawnList& all_pawns)
{
    Json events = Json::array();
    const auto has_left = [&](const Freeze& freeze) {
        const Pawn* pawn = all_pawns.find(freeze.pawn_id);
        // Leaving the ring in any way ends a freeze, whereas a shield is lost only by capture.
        // Effects whose pawn isn't in the list are kept.
        return pawn && pawn->state != PawnState::RING;
    };
    for (const Freeze& freeze : frozen)
        if (has_left(freeze))
            events.push_back(
                {{"type", FREEZE_ENDED}, {"seat", freeze.owner}, {"pawn_id", freeze.pawn_id}, {"reason", "captured"}});
    _remove_if(frozen, has_left);
    _remove_if(shields, [&](const Shield& shield) {
        const Pawn* pawn = all_pawns.find(shield.pawn_id);
        return pawn && pawn->state == PawnState::CAPTURED;
    });
    return events;
}

void PawnEffects::clear_seat(int seat)
{
    const auto is_of_seat = [&](const auto& effect) { return effect.owner == seat; };
    _remove_if(shields, is_of_seat);
    _remove_if(reversed, is_of_seat);
    _remove_if(frozen, is_of_seat);
}

Json PawnEffects::to_dict() const
{
    Json all = {{"shields", Json::array()}, {"reversed", Json::array()}, {"frozen", Json::array()}};
    for (const Shield& shield : shields)
        all["shields"].push_back(
            {{"pawn_id", shield.pawn_id}, {"owner", shield.owner}, {"activated_serial", shield.activated_serial}});
    for (const Reverse& reverse : reversed)
        all["reversed"].push_back({{"pawn_id", reverse.pawn_id}, {"owner", reverse.owner}, {"serial", reverse.serial}});
    for (const Freeze& freeze : frozen)
        all["frozen"].push_back(
            {{"pawn_id", freeze.pawn_id}, {"owner", freeze.owner}, {"owner_turns_left", freeze.owner_turns_left}});
    return all;
}

void PawnEffects::load_dict(const Json& effects)
{
    *this = {};
    const auto number = [](const Json& effect, std::string_view key) { return int32_in(effect, key, -1); };
    for (const Json& shield : list_in(effects, "shields"))
        add_shield(number(shield, "pawn_id"), number(shield, "owner"), int32_in(shield, "activated_serial"));
    for (const Json& reverse : list_in(effects, "reversed"))
        add_reverse(number(reverse, "pawn_id"), number(reverse, "owner"), int32_in(reverse, "serial"));
    // Added directly, because freeze() would set the count to 1 or 2 instead of restoring the
    // saved one.
    for (const Json& freeze : list_in(effects, "frozen"))
        frozen.add({number(freeze, "pawn_id"), number(freeze, "owner"), int32_in(freeze, "owner_turns_left")});
}
