/*
 * Edits one pawn through linked controls. The state leads: apply_state() resets the progress
 * range, the value and the captor to suit it, whether the state comes from the list or from
 * set_entry(). entry() reads the controls back into a Pawn.
 */
#include "tools/gallery/workshop/scenario/pawn_entry_row.h"
#include "engine/base/translation.h"
#include "game/ludo/rules/board_config.h"
#include "tools/gallery/workshop/scenario/board_position.h"
#include "tools/gallery/workshop/scenario/seat_choice.h"

/// Indexed by PawnState.
static constexpr const char* STATE_ITEMS[] = {"Maison", "Anneau", "Couloir final", "Fini", "Capturé"};

PawnEntryRow::PawnEntryRow(int pawn_id) : _pawn_id(pawn_id)
{
    const int slot = pawn_id % BoardConfig::PAWNS_PER_PLAYER;
    _name.set_text(tr("  Pion %d", slot));
    _name.set_minimum_size({56, 48});
    for (const char* state : STATE_ITEMS)
        _state.add_item(state);
    _state.changed.connect(this, [this](int state) { apply_state(PawnState(state)); });
    _captured.add<Label>("capturé par :", "BodyS").set_vertical(Align::CENTER);
    _captor = &_captured.add<DropDown>();
    add_seat_items(*_captor);
    // Must come last, because apply_state() uses `_captor` and its items.
    apply_state(PawnState::MAISON);
}

void PawnEntryRow::apply_state(PawnState state)
{
    _state.choose_id(int(state));
    const auto [least, most] = BoardPosition::progress_range(state);
    _progress.set_range(least, most);
    _progress.set_value(least);
    // States with a single possible progress, such as FINI, lock the field.
    _progress.set_editable(least < most);
    _captured.set_visible(state == PawnState::CAPTURED);
    // The default captor is never the pawn's own seat: seat 1 for pawns of seat 0, and seat 0 for
    // the others.
    const bool is_of_first_seat = _pawn_id < BoardConfig::PAWNS_PER_PLAYER;
    _captor->choose_id(is_of_first_seat ? 1 : 0);
}

Pawn PawnEntryRow::entry() const
{
    const auto state = PawnState(_state.chosen_id());
    return {.id = _pawn_id,
        .state = state,
        .progress = _progress.value(),
        .captor_id = state == PawnState::CAPTURED ? _captor->chosen_id() : -1};
}

void PawnEntryRow::set_entry(const Pawn& entry)
{
    // Has to come first, since it resets the progress and the captor that are set below.
    apply_state(entry.state);
    _progress.set_value(entry.progress);
    if (entry.captor_id >= 0)
        _captor->choose_id(entry.captor_id);
}
