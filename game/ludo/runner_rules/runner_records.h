#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/board_config.h"

// The parts of a race, and records of what happens in it. as_json() defines their keys in messages.

/// The bonuses on the ring. The first pawn that lands on one takes it.
enum BonusType {
    NO_BONUS,
    BONUS_TURBO, ///< three more steps at once
    BONUS_EXTRA_DIE, ///< an extra die in the next cycle, only for that player
    BONUS_SHIELD, ///< the pawn survives one mine or one wave
};
/// Returns "turbo", "extra_die", "shield" or, for NO_BONUS, an empty text.
std::string_view name_of(BonusType type);
BonusType bonus_type_of(std::string_view name);

struct RunnerMine {
    int cell = -1;
    int owner = -1; ///< the seat whose pawns it doesn't hit, RunnerSession::NEUTRAL for none
    bool operator==(const RunnerMine&) const = default;
};

struct RunnerBonus {
    int cell = -1;
    BonusType type = NO_BONUS;
    int until = 0; ///< removed when this cycle opens
    bool operator==(const RunnerBonus&) const = default;
};

/// A place on a seat's path.
struct RunnerPlace {
    PawnState state = PawnState::MAISON;
    int progress = -1;
    bool operator==(const RunnerPlace&) const = default;
};

/// A legal move.
struct RunnerMove {
    int die = -1; ///< its index in RunnerSession::dice_for
    int value = 0;
    int pawn = -1;
    PawnState state = PawnState::MAISON; ///< where it leads
    int progress = -1;
    int mine = -1; ///< the ring cell where a mine would hit the pawn, -1 for none
    BonusType bonus = NO_BONUS; ///< the bonus on that cell
    bool operator==(const RunnerMove&) const = default;
};

/// A move that was played.
struct RunnerMoveRecord {
    int seat = -1;
    int cycle = 0;
    int die = -1; ///< its index in RunnerSession::dice_for
    int value = 0;
    int pawn = -1;
    RunnerPlace from;
    RunnerPlace landed; ///< where the die has moved the pawn
    RunnerPlace to; ///< where the pawn is in the end
    std::optional<RunnerPlace> turbo; ///< where the bonus has pushed the pawn
    int mine = -1; ///< ring cell of the mine that hit the pawn, -1 for none
    BonusType bonus = NO_BONUS; ///< the bonus that was taken
    bool shielded = false; ///< a shield has absorbed the mine
    bool finished_pawn = false;
    int rank = 0; ///< the seat's place if this was its last pawn, else 0
    Seats auto_ranked; ///< the seats that were ranked as a consequence
    std::string action; ///< id of the request, chosen by the player's device
};

/// A mine that was laid.
struct RunnerMineRecord {
    int seat = -1;
    int cycle = 0;
    int die = -1; ///< its index in RunnerSession::dice_for
    int value = 0;
    int cell = -1;
    int removed = -1; ///< ring cell of the seat's oldest mine if it was removed to make room, else -1
    std::string action;
};

/// A pawn that a wave has reached.
struct SwallowedPawn {
    int seat = -1;
    int pawn = -1;
    int progress = -1; ///< where the wave has reached the pawn
    bool shielded = false; ///< a shield has saved the pawn, which stays there
    bool operator==(const SwallowedPawn&) const = default;
};
using SwallowedPawns = Few<SwallowedPawn, 16>;

Json as_json(const RunnerPlace& place);
Json as_json(const RunnerMine& mine);
Json as_json(const RunnerBonus& bonus);
Json as_json(const RunnerMoveRecord& move);
Json as_json(const RunnerMineRecord& mine);
Json as_json(const SwallowedPawn& pawn);
RunnerMoveRecord runner_move_in(const Json& message);
RunnerMineRecord runner_mine_in(const Json& message);
SwallowedPawns swallowed_pawns_in(const Json& message, std::string_view key);
