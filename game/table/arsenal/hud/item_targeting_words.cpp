/*
 * Chooses the text that the hint pill shows while an item is being aimed, by drag or by tap.
 * _hint() picks one message from the aiming state; it leaves the details to _snapped_text() once a
 * target is chosen, and to _why_not() when the cell under the item is refused. The members of
 * ItemTargeting are only read here, together with the overlay's snapped target and the previews
 * and targets that TurnManager computes.
 */
#include "engine/base/translation.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/arsenal/hud/item_targeting.h"
#include "game/table/arsenal/hud/item_words.h"

// Texts shown while the player aims.

std::string turbo_text(const TurnManager& turns, int slot)
{
    const Json preview = turns.freestyle_preview(slot);
    return fmt::format(
        "{}  →  {}", fmt::join(ints_in(preview, "before"), " + "), fmt::join(ints_in(preview, "after"), " + "));
}

// Needs a current item, as _item is read without a test. The order of the cases is their priority:
// a refused cell comes first, then the dice, then a chosen target, and only then the general
// instructions.
HintPill::Hint ItemTargeting::_hint() const
{
    const ItemWords& words = words_for(_item->id);
    HintPill::Hint hint{.item = _item->id, .can_cancel = _mode == TAP};
    // Only tapping needs a button to confirm, and only once a target is chosen; a dragged item is
    // used by letting go.
    if (_mode == TAP && _tools.overlay.snapped() >= 0)
        hint.confirm = _is_mine_move ? "Déplacer" : words.confirm;
    if (_bad_cell >= 0) {
        hint.text = tr(_why_not(_bad_cell));
        hint.is_bad = true;
    } else if (_is_over_dice)
        hint.text = turbo_text(_turns, _slot);
    else if (_tools.overlay.snapped() >= 0)
        hint.text = _snapped_text();
    else if (_is_mine_move)
        hint.text = tr(_mode == TAP ? "Touche la nouvelle case de ta mine" : "Lâche ta mine sur sa nouvelle case");
    else if (_first_portal >= 0)
        hint.text = tr("Touche la case du second portail\nTouche le premier pour le changer");
    else
        hint.text = tr(_mode == TAP ? words.tap : words.drag);
    return hint;
}

std::string ItemTargeting::_snapped_text() const
{
    const int target = _tools.overlay.snapped();
    if (_item->id == ItemId::REVERSER)
        return _reverse_text();
    if (_item->id == ItemId::GEL && _session().pawn_effects.has_shield(target))
        return tr("Ce pion a un Bouclier : il absorbera le Gel");
    // Only a mine looks up hot cells; for other items the list is empty and nothing is found. The
    // test comes before the one for a moved mine, so the hot-cell message wins.
    const std::vector<int> hot = _item->id == ItemId::MINE ? _hot_cells() : std::vector<int>();
    if (std::ranges::find(hot, target) != hot.end())
        return tr("Bien vu : un adversaire peut s'arrêter ici");
    if (_is_mine_move)
        return tr(_mode == TAP ? "Touche « Déplacer » pour valider" : "Lâche ici pour déplacer ta mine");
    const ItemWords& words = words_for(_item->id);
    return tr(_mode == TAP ? words.tap_ready : words.drag_ready);
}

std::string ItemTargeting::_reverse_text() const
{
    std::string steps_back;
    const Json preview = _turns.freestyle_preview(_slot, _tools.overlay.snapped());
    for (const Json& landing : list_in(preview, "landings")) {
        if (!bool_in(landing, "legal"))
            continue;
        const int value = int32_in(landing, "value");
        if (bool_in(landing, "capture"))
            return tr("Recule de %d et capture !", value);
        // The first value gets a bare minus and later ones a comma too, so legal landings of 2 and
        // 5 give "−2, −5". A legal capture returns before this and replaces the whole list.
        steps_back += (steps_back.empty() ? "−" : ", −") + std::to_string(value);
    }
    return steps_back.empty() ? tr("Aucun recul possible avec ces dés") : tr("Ce pion reculera : %s", steps_back);
}

/// Returns why the item can't be placed on the cell. Never reveals an opponent's mine.
std::string_view ItemTargeting::_why_not(int cell) const
{
    const ItemTurn turn = _turns.item_turn();
    const BoardObjects& objects = _session().objects;
    // Asks only about mines of the seat whose turn it is. A cell with an opponent's mine therefore
    // falls through to the other reasons, which keeps that mine secret.
    const bool has_own_mine = objects.mine_of(turn.seat, cell);
    const bool is_taken = !RuleEngine::get_pawns_on_ring_index(cell, turn.pawns).empty();
    if (_item->id == ItemId::MINE) {
        if (is_taken)
            return "Case occupée par un pion";
        if (objects.box_at(cell))
            return "Item Box : pas de mine ici";
        if (has_own_mine)
            return _is_mine_move ? "Ta mine est ici : choisis une autre case" : "Une mine est déjà là";
        if (RuleEngine::is_protected_ring_index(cell, turn.rules))
            return "Case protégée : pas de mine ici";
        return "Cette case n'est pas valide.";
    }
    if (_first_portal >= 0) {
        const std::vector<int> all = _turns.freestyle_targets(_slot);
        // Tested before the list, which would otherwise call the first portal's own cell too far
        // if it contains it.
        if (cell == _first_portal)
            return "Ton premier portail est ici";
        if (std::ranges::find(all, cell) != all.end())
            return "Trop loin : 13 cases au plus entre les deux portails.";
    }
    if (is_taken)
        return "Case occupée par un pion";
    if (objects.box_at(cell))
        return "Item Box : rien ne s'y pose";
    if (objects.device_at(cell))
        return "Un objet est déjà posé ici";
    return has_own_mine ? "Ta mine est ici" : "Case interdite : départ, entrée ou case protégée";
}
