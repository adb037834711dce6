#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/ai_strategy.h"
#include <memory>

/// The state of the current turn, from which a variant decides which items can be used.
struct ItemTurn {
    int seat = -1;
    std::string_view phase; ///< one of FreestyleSession::PHASE_…; empty while no item may be used
    const PawnList& pawns;
    const DicePool& dice_pool;
    const Ids& locked_pawn_ids;
    const MatchRules& rules;
};

/// Appends the events of `more` to `events`.
void add_events(Json& events, const Json& more);

/// The result of using an item, moving a mine or answering a pending question.
struct ItemResult {
    bool ok = false;
    std::string reason; ///< why it was refused; empty on success
    bool pending = false; ///< the server will send the result
    Json events = Json::array();
};

/// A variant that is played on top of the normal turns. This base class has no items, mines or devices.
///
/// Sessions report what has happened as events: a JSON array of objects, each with a "type".
class FreestyleSession {
public:
    static constexpr std::string_view PHASE_PRE_ROLL = "pre_roll";
    static constexpr std::string_view PHASE_SELECTION = "selection";

    virtual ~FreestyleSession() = default;

    // The match
    /// With the same `seed` of 0 or more, all random draws are the same.
    virtual Json start(const Seats& seats, int seed = -1) { return Json::array(); }
    virtual void set_active_seats(const Seats& seats) { }
    virtual Json seat_finished(int seat) { return Json::array(); }
    virtual Json begin_turn(int seat) { return Json::array(); }
    virtual Json end_turn(int seat) { return Json::array(); }
    /// Call when a pawn's move has ended. The effects of its cell, such as a mine, change the pawns immediately.
    virtual Json on_pawn_landed(Pawn& pawn, PawnList& all_pawns, const MatchRules& rules) { return Json::array(); }
    /// Owned by the session. Null if the variant doesn't change how pawns move.
    virtual const MoveModifiers* get_move_modifiers() const { return nullptr; }

    // Online, where the client's session follows the server's
    /// Returns the settings that clients need before the match begins, for their configure().
    virtual Json config_dict() const { return Json::object(); }
    virtual void configure(const Json& config) { }
    virtual void restore(const Json& snapshot) { }
    /// As `viewer_seat`: leaves nothing out.
    static constexpr int ALL_SEATS = -1;
    /// Returns the state for restore(): all of it, or only what the viewer's seat may know. With a seat that doesn't
    /// exist, such as 4, this is what all players may know.
    virtual Json snapshot(int viewer_seat = ALL_SEATS) const { return Json::object(); }
    /// Returns the events without what the viewer's seat may not know.
    virtual Json seen_by(int viewer_seat, Json events) const { return events; }

    // Items, by their slots in the bag of the seat whose turn it is
    /// Returns why the item can't be used now, or an empty text if it can.
    virtual std::string check_activation(const ItemTurn& turn, int slot) const { return "empty_slot"; }
    virtual bool has_usable_item(const ItemTurn& turn) const { return false; }
    /// Returns ring cells or pawn ids, depending on the item.
    virtual std::vector<int> targets_for(const ItemTurn& turn, int slot) const { return {}; }
    /// Returns the targets that an opponent can reach with one die. Empty for all items but a mine.
    virtual std::vector<int> hot_cells(const ItemTurn& turn, int slot) const { return {}; }
    /// Returns the cells where the second portal can be if the first one is on `first_cell`.
    virtual std::vector<int> portal_partner_cells(const ItemTurn& turn, int slot, int first_cell) const { return {}; }
    /// Returns what the item would do, with keys that depend on the item.
    virtual Json preview(const ItemTurn& turn, int slot, int target) const { return Json::object(); }
    /// Returns the slots of the items that could make a move possible.
    virtual std::vector<int> rescue_slots(const ItemTurn& turn) const { return {}; }
    /// Uses the item. Changes at most the dice: pawns are only moved when one lands.
    virtual ItemResult activate(const ItemTurn& turn, int slot, int target, int second_target, DicePool& dice_pool)
    {
        return {.reason = "empty_slot"};
    }

    /// The mine that was laid this turn and may still be moved, -1 for none.
    int fresh_mine_cell = -1;
    /// Returns why that mine can't be moved now, or an empty text if it can.
    virtual std::string check_mine_move(const ItemTurn& turn) const { return "no_fresh_mine"; }
    virtual std::vector<int> mine_move_targets(const ItemTurn& turn) const { return {}; }
    virtual ItemResult move_mine(const ItemTurn& turn, int target) { return {.reason = "no_fresh_mine"}; }

    // Questions that a player must answer after a landing
    struct Choice {
        int seat = -1;
        std::string item_id; ///< the new item, which the full bag can't hold
        int ring_index = -1;
    };
    struct Portal {
        int pawn_id = -1;
        int from_ring = -1;
        int to_ring = -1;
    };
    virtual std::optional<Choice> pending_choice() const { return {}; }
    virtual std::optional<Portal> pending_portal(const PawnList& pawns) const { return {}; }
    /// `action` is "replace", which discards the item in `slot`, or "refuse", which discards the new one.
    virtual ItemResult resolve_choice(std::string_view action, int slot) { return {.reason = "no_choice_pending"}; }
    virtual ItemResult resolve_portal(bool traverse, PawnList& pawns) { return {.reason = "no_portal_pending"}; }

    /// Answers all pending questions as a computer player would. Returns the resulting events.
    Json answer_for_computer(PawnList& pawns, const MatchRules& rules);

    // Decisions of computer players
    struct Activation {
        int slot = -1;
        int target = -1;
        int second_target = -1;
    };
    virtual std::optional<Activation> choose_activation(
        const ItemTurn& turn, AiDifficulty difficulty, Random& random) const
    {
        return {};
    }
    virtual bool choose_portal_traverse(const Pawn& pawn, const PawnList& pawns, const MatchRules& rules) const
    {
        return false;
    }
    /// Returns the slot whose item is replaced, or -1 to refuse the new item.
    virtual int choose_replacement(int seat, const std::string& item_id) const { return -1; }
};

/// Creates the sessions of variants. The module of a variant provides it as a service.
class FreestyleSessions {
public:
    virtual ~FreestyleSessions() = default;
    /// Returns null if the variant has no session: without a variant, and for a race.
    virtual std::unique_ptr<FreestyleSession> create_session(std::string_view variant) = 0;
};
