/*
 * Lets a test play a match with items through the interface, as a finger would. A test calls
 * `begin` first, which opens the match, places the pawns and fills the bag; only then do `items`,
 * `card` and `item` have anything to read. Touches go through the input queue, one frame at a
 * time, while `session` gives direct access to the rules' state.
 */
#pragma once
#include "game/table/arsenal/hud/arsenal_hud.h"
#include "game/table/arsenal/open.h"
#include "game/table/board/hand/finger_aim.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "tests/table/hud/table.h"

/// A match with items, and simulated touches.
struct BagTable : HudTable {
    using Bag = std::vector<ItemId>;

    BagTable()
    {
        open_arsenal(tree);
        setup->freestyle_variant = FreestyleVariant::ARSENAL;
        settings->reduce_motion_enabled = true;
    }

    /// Opens a match with `pawns` on the board and `bag` in the first seat's bag.
    void begin(const std::vector<Pawn>& pawns, const Bag& bag = {})
    {
        // The match must be open first: the board manager, the pawns and the interface looked up
        // below all belong to it. Each call looks up `items` again, so a test may begin several
        // matches.
        open();
        match->board_manager().apply_scenario(pawns);
        match->pawns().setup(match->board_manager().all_pawns);
        items = match->interface_layer().find<ArsenalHud>("ArsenalHud");
        give(bag);
    }
    void give(const Bag& bag)
    {
        // Slots past the end of `bag` are emptied, so nothing remains of an earlier bag.
        for (int slot = 0; slot < session().inventory.slot_count(); slot++)
            session().inventory.replace(0, slot, slot < int(bag.size()) ? bag[std::size_t(slot)] : ItemId::NONE);
        service<GameEvents>().freestyle_state_changed.emit();
        step(2);
    }
    ArsenalSession& session() const { return dynamic_cast<ArsenalSession&>(*turns().arsenal()); }
    ItemCard& card(int slot) const { return *items->bag().card(slot); }
    ItemId item(int slot) const { return session().inventory.item_at(0, slot); }

    void drag(Vec2 from, Vec2 to, bool lets_go = true)
    {
        // With `lets_go` false the finger stays down, and the caller has to push the release.
        press(from);
        for (const float share : {0.3f, 0.7f, 1.f}) {
            const Vec2 place = glm::mix(from, to, share);
            tree.input().push({.kind = InputEvent::Kind::MOVE, .position = place, .finger = 0, .is_held = true});
            step();
        }
        if (lets_go)
            release(to);
    }
    /// Returns where the finger must be so that the dragged card is over that cell.
    Vec2 finger_for(int ring_index) const
    {
        const Vec3 cell = LudoBoardLayout::center_of(LudoBoardLayout::ring_cell(ring_index));
        return match->camera().project_at_rest(cell) + TOUCH_LIFT;
    }
    Vec2 cell(int ring_index) const { return finger_for(ring_index) - TOUCH_LIFT; }
    void press_button(const Control& panel, std::string_view name)
    {
        auto* button = panel.find<Button>(name);
        ASSERT_TRUE(button && button->is_shown()) << name;
        tap(button->center());
    }

    ArsenalHud* items = nullptr;
};
