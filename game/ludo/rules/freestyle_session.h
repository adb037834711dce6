#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/ai_strategy.h"
#include <memory>

/// The turn under way as an item sees it.
struct ItemTurn {
    int seat = -1;
    std::string_view phase; ///< of FreestyleSession; empty while no item may be used
    const PawnList& pawns;
    const DicePool& dice_pool;
    const Ids& locked_pawn_ids;
    const MatchRules& rules;
};

/// Adds the events of `more` at the end.
void add_events(Json& events, const Json& more);

/// What came of a wish: an item used, a mine moved, a question answered.
struct ItemResult {
    bool ok = false;
    std::string reason; ///< empty when it worked
    bool pending = false; ///< the server will tell
    Json events = Json::array();
};

/// A variant that is played on top of the turns, with items, mines and devices. This one has none of them.
///
/// It tells what it did in events: a list of records, each with a "type".
class FreestyleSession {
public:
    static constexpr std::string_view PHASE_PRE_ROLL = "pre_roll";
    static constexpr std::string_view PHASE_SELECTION = "selection";

    virtual ~FreestyleSession() = default;

    // The match
    /// A `seed` of 0 or more gives the same draws each time.
    virtual Json start(const Seats& seats, int seed = -1) { return Json::array(); }
    virtual void set_active_seats(const Seats& seats) { }
    virtual Json seat_finished(int seat) { return Json::array(); }
    virtual Json begin_turn(int seat) { return Json::array(); }
    virtual Json end_turn(int seat) { return Json::array(); }
    /// A move has ended here; whatever that sets off happens to the pawns at once.
    virtual Json on_pawn_landed(Pawn& pawn, PawnList& all_pawns, const MatchRules& rules) { return Json::array(); }
    /// Belongs to the session.
    virtual const MoveModifiers* get_move_modifiers() const { return nullptr; }

    // Online the session follows the server.
    /// What a client must know before the match begins.
    virtual Json config_dict() const { return Json::object(); }
    virtual void configure(const Json& config) { }
    virtual void restore(const Json& snapshot) { }
    /// Everything, or what one seat may know. Nobody's seat, such as 4, may know what all see.
    static constexpr int ALL_SEATS = -1;
    virtual Json snapshot(int viewer_seat = ALL_SEATS) const { return Json::object(); }
    /// The same events without what that seat may not know.
    virtual Json seen_by(int viewer_seat, Json events) const { return events; }

    // Items, by their slots in the bag of the seat on turn. A reason is empty when it may be done.
    virtual std::string check_activation(const ItemTurn& turn, int slot) const { return "empty_slot"; }
    virtual bool has_usable_item(const ItemTurn& turn) const { return false; }
    /// Cells of the ring or pawns, depending on the item.
    virtual std::vector<int> targets_for(const ItemTurn& turn, int slot) const { return {}; }
    virtual std::vector<int> hot_cells(const ItemTurn& turn, int slot) const { return {}; }
    virtual std::vector<int> portal_partner_cells(const ItemTurn& turn, int slot, int first_cell) const { return {}; }
    virtual Json preview(const ItemTurn& turn, int slot, int target) const { return Json::object(); }
    /// Those that could make a move possible.
    virtual std::vector<int> rescue_slots(const ItemTurn& turn) const { return {}; }
    /// Changes the dice at most; pawns are moved by landings alone.
    virtual ItemResult activate(const ItemTurn& turn, int slot, int target, int second_target, DicePool& dice_pool)
    {
        return {.reason = "empty_slot"};
    }

    /// The mine that was laid this turn and may still be moved, -1 for none.
    int fresh_mine_cell = -1;
    virtual std::string check_mine_move(const ItemTurn& turn) const { return "no_fresh_mine"; }
    virtual std::vector<int> mine_move_targets(const ItemTurn& turn) const { return {}; }
    virtual ItemResult move_mine(const ItemTurn& turn, int target) { return {.reason = "no_fresh_mine"}; }

    // Questions that a landing raises
    struct Choice {
        int seat = -1;
        std::string item_id; ///< for which the bag has no room
        int ring_index = -1;
    };
    struct Portal {
        int pawn_id = -1;
        int from_ring = -1;
        int to_ring = -1;
    };
    virtual std::optional<Choice> pending_choice() const { return {}; }
    virtual std::optional<Portal> pending_portal(const PawnList& pawns) const { return {}; }
    /// `action`: "replace" what is in the slot, or "refuse".
    virtual ItemResult resolve_choice(std::string_view action, int slot) { return {.reason = "no_choice_pending"}; }
    virtual ItemResult resolve_portal(bool traverse, PawnList& pawns) { return {.reason = "no_portal_pending"}; }

    /// Answers whatever is pending as a computer player would, and returns what came of it.
    Json answer_for_computer(PawnList& pawns, const MatchRules& rules);

    // What a computer player does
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
    /// The slot to give up, -1 to refuse the item.
    virtual int choose_replacement(int seat, const std::string& item_id) const { return -1; }
};

/// Makes the sessions of variants. The room of a variant provides it as a service.
class FreestyleSessions {
public:
    virtual ~FreestyleSessions() = default;
    /// Nothing for a variant that has none: no variant at all, or a race.
    virtual std::unique_ptr<FreestyleSession> create_session(std::string_view variant) = 0;
};
