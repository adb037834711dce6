#pragma once
#include "game/ludo/arsenal_rules/board_objects.h"
#include "game/ludo/arsenal_rules/item_catalog.h"
#include "game/ludo/arsenal_rules/item_inventory.h"
#include "game/ludo/arsenal_rules/pawn_effects.h"
#include "game/ludo/rules/freestyle_session.h"
#include "game/ludo/rules/freestyle_variant.h"
#include "game/ludo/rules/rule_engine.h"

/// A match of the arsenal: the items of each seat, the objects on the ring, and the effects on pawns. A copy is an
/// independent match; rules that use the `pawn_effects` of the original must then be given its own.
class ArsenalSession : public FreestyleSession {
public:
    explicit ArsenalSession(ArsenalConfig settings = ArsenalConfig::load_default());

    ArsenalConfig config;
    ItemInventory inventory;
    BoardObjects objects;
    PawnEffects pawn_effects;
    Random rng; ///< for draws of items only
    Few<double, 16> forced_units; ///< numbers from 0 to 1 that draw the next items, instead of `rng`
    int turn_serial = 0; ///< 1 in the first turn
    int current_seat = -1;
    int items_used_this_turn = 0;

    const Seats& active_seats() const { return _active_seats; }
    /// Returns the number of turns in a cycle.
    int cycle_length() const { return std::max(_active_seats.size(), 1); }
    /// Returns the number of steps from the seat's start cell to the ring cell.
    static int progress_on_ring(int seat, int ring_index);

    // The match
    Json start(const Seats& seats, int seed = -1) override;
    void set_active_seats(const Seats& seats) override { _active_seats = seats; }
    Json seat_finished(int seat) override;
    Json begin_turn(int seat) override;
    Json end_turn(int seat) override;
    Json on_pawn_landed(Pawn& pawn, PawnList& all_pawns, const MatchRules& rules) override;
    const MoveModifiers* get_move_modifiers() const override { return &pawn_effects; }

    Json config_dict() const override { return config.to_dict(); }
    void configure(const Json& overrides) override;
    void restore(const Json& snapshot) override;
    Json snapshot(int viewer_seat = ALL_SEATS) const override;
    Json seen_by(int viewer_seat, Json events) const override;

    // Items
    std::string check_activation(const ItemTurn& turn, int slot) const override;
    bool has_usable_item(const ItemTurn& turn) const override;
    std::vector<int> targets_for(const ItemTurn& turn, int slot) const override;
    std::vector<int> hot_cells(const ItemTurn& turn, int slot) const override;
    std::vector<int> portal_partner_cells(const ItemTurn& turn, int slot, int first_cell) const override;
    Json preview(const ItemTurn& turn, int slot, int target) const override;
    std::vector<int> rescue_slots(const ItemTurn& turn) const override;
    ItemResult activate(const ItemTurn& turn, int slot, int target, int second_target, DicePool& dice_pool) override;

    std::string check_mine_move(const ItemTurn& turn) const override;
    std::vector<int> mine_move_targets(const ItemTurn& turn) const override;
    ItemResult move_mine(const ItemTurn& turn, int target) override;

    // Questions that a landing raises
    std::optional<Choice> pending_choice() const override { return _pending_choice; }
    std::optional<Portal> pending_portal(const PawnList& pawns) const override;
    ItemResult resolve_choice(std::string_view action, int slot) override;
    ItemResult resolve_portal(bool traverse, PawnList& pawns) override;

    // Computer players: see ArsenalAi.
    std::optional<Activation> choose_activation(
        const ItemTurn& turn, AiDifficulty difficulty, Random& random) const override;
    bool choose_portal_traverse(const Pawn& pawn, const PawnList& pawns, const MatchRules& rules) const override;
    int choose_replacement(int seat, const std::string& item_id) const override;

private:
    bool _is_asking() const { return _pending_choice || _portal_pawn_id >= 0; }
    ItemId _draw();
    void _grant(int seat, ItemId item, const char* source, Json& events);

    // arsenal_session_landing.cpp
    void _trigger_mine(Pawn& pawn, int ring_index, const MatchRules& rules, Json& events);
    void _trigger_device(Pawn& pawn, int ring_index, PawnList& pawns, const MatchRules& rules, Json& events);
    void _push(Pawn& pawn, ItemId kind, int steps, PawnList& pawns, const MatchRules& rules, Json& events);
    std::string_view _portal_obstacle(const Pawn& pawn, int to_ring, const PawnList& pawns) const;
    void _offer_portal(const Pawn& pawn, const BoardObjects::Device& portals, const PawnList& pawns, Json& events);
    void _open_box(int seat, int ring_index, Json& events);

    Seats _active_seats;
    std::optional<Choice> _pending_choice;
    int _portal_pawn_id = -1; ///< the pawn that may go through a portal, -1 for none
};

/// Creates the sessions of the arsenal.
class ArsenalSessions : public FreestyleSessions {
public:
    std::unique_ptr<FreestyleSession> create_session(std::string_view variant) override;
};
