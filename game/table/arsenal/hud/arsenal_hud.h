#pragma once
#include "game/table/arsenal/hud/choice_panels.h"
#include "game/table/arsenal/hud/event_feed.h"
#include "game/table/arsenal/hud/frozen_badges.h"
#include "game/table/arsenal/hud/item_sheet.h"
#include "game/table/arsenal/hud/item_targeting.h"
#include "game/table/arsenal/hud/mini_bag.h"
#include "game/table/arsenal/hud/pass_button.h"
#include "game/table/arsenal/hud/pickup_flight.h"

class CameraRig;
class GameSetup;
class GameToastLayer;
class PawnController;

/// The arsenal's part of the match display: the player's bag beside the dice, the bags of the others, and all questions
/// and messages about items.
///
/// The match is ahead of the board, so bags only change after the board has shown why.
class ArsenalHud : public Control {
public:
    ArsenalHud(PlayerHUD& player_hud, PawnController& pawns, CameraRig& camera);

    ItemTargeting& targeting() const { return _targeting; }
    ArsenalTargetOverlay& overlay() const { return _overlay; }
    ItemBag& bag() const { return _bag; }
    HintPill& hint() const { return _hint; }
    PassButton& pass_button() const { return _pass; }
    FullBagPanel& choice_panel() const { return _choice; }
    PortalPanel& portal_panel() const { return _portal; }

    ItemSheet& sheet() const { return _sheet; }
    void open_sheet(int seat, int slot);

private:
    void ready() override;
    void resize() override;
    void _follow_events();
    void _connect_card(ItemCard& card);

    // The viewer, and what is shown
    ArsenalSession* _session() const;
    int _find_viewer();
    bool _may_act(int seat) const;
    ItemCard::State _state_of(int slot) const;
    void _refresh_soon();
    void _refresh();
    void _copy_bags();
    void _show_bags();
    void _show_stuck();
    void _guide();
    void _place_panels();
    GameToastLayer* _toasts() const;
    float _end_of_notices() const;
    void _place_notices();
    void _keep_bright();

    // arsenal_hud_hand.cpp
    void _press_card(ItemCard& card, const InputEvent& event);
    /// Returns why the viewer can't use that item, for `reason_text`, or "" if it can be used.
    std::string _why_not_now(int slot) const;
    void _move_press(const InputEvent& event);
    void _end_press(const InputEvent& event);
    void _fill_sheet();
    void _use_from_sheet();

    // arsenal_hud_events.cpp
    void _on_event(const Json& event);
    Task<> _fly(int seat, int slot, ItemId item, int ring_index);
    void _ask_for_room(int seat, ItemId item);
    void _resolve_pickup(std::string_view action, int slot = -1);
    void _close_choice();
    void _uncover(const ItemPanel& question);
    void _ask_about_portal(int seat, int pawn_id, int from, int to);
    void _close_portal();
    void _warn_of_frozen();

    TurnManager& _turns;
    GameSetup& _setup;
    PlayerHUD& _player_hud;
    const CameraRig& _camera;

    FrozenBadges& _badges = add<FrozenBadges>();
    ArsenalTargetOverlay& _overlay = add<ArsenalTargetOverlay>();
    AimLayer& _aim = add<AimLayer>();
    EventFeed& _feed = add<EventFeed>();
    Column& _hint_place = add<Column>();
    HintPill& _hint = _hint_place.add<HintPill>();
    PickupFlight& _flights = add<PickupFlight>();
    ItemSheet& _sheet = add<ItemSheet>();
    FullBagPanel& _choice = add<FullBagPanel>();
    PortalPanel& _portal = add<PortalPanel>();
    ItemBag& _bag = add<ItemBag>();
    PassButton& _pass = add<PassButton>();
    std::map<int, MiniBag*> _minis; ///< by seat
    ItemTargeting& _targeting;

    using Bag = ItemInventory::Bag;
    std::array<Bag, BoardConfig::PLAYER_COUNT> _bags; ///< as shown on the screen
    std::vector<std::pair<int, int>> _in_flight; ///< seats and slots whose item is still flying there
    int _viewer = -1; ///< the seat of the person at the screen, whose bag is shown beside the dice
    int _last_person = -1; ///< the seat of the person who played last; -1 if nobody has
    int _box_cell = -1; ///< of the last box that was opened
    bool _was_chosen = false; ///< the last event was the player's choice of a slot for a new item
    int _sheet_seat = -1, _sheet_slot = -1;

    struct Press {
        int slot;
        Vec2 start;
        bool is_touch;
    };
    std::optional<Press> _press;
};
