#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/board_config.h"

// What a race is made of and what happens in one. In messages the records have the keys that as_json() gives them.

/// What can lie on the ring for the first who lands there.
enum BonusType {
    NO_BONUS,
    BONUS_TURBO, ///< three more steps at once
    BONUS_EXTRA_DIE, ///< one more die in the next cycle, for that racer alone
    BONUS_SHIELD, ///< the pawn survives one mine or one wave
};
/// "turbo", "extra_die", "shield"; empty for none.
std::string_view name_of(BonusType type);
BonusType bonus_type_of(std::string_view name);

struct RunnerMine {
    int cell = -1;
    int owner = -1; ///< the seat that it spares, RunnerSession::NEUTRAL for none
    bool operator==(const RunnerMine&) const = default;
};

struct RunnerBonus {
    int cell = -1;
    BonusType type = NO_BONUS;
    int until = 0; ///< gone when that cycle opens
    bool operator==(const RunnerBonus&) const = default;
};

/// A place on a seat's way.
struct RunnerPlace {
    PawnState state = PawnState::MAISON;
    int progress = -1;
    bool operator==(const RunnerPlace&) const = default;
};

/// A move that a racer may play.
struct RunnerMove {
    int die = -1;
    int value = 0;
    int pawn = -1;
    PawnState state = PawnState::MAISON; ///< where it leads
    int progress = -1;
    int mine = -1; ///< the ring cell where a mine would hit the pawn, -1 for none
    BonusType bonus = NO_BONUS; ///< to be had there
    bool operator==(const RunnerMove&) const = default;
};

/// A move that was played.
struct RunnerMoveRecord {
    int seat = -1;
    int cycle = 0;
    int die = -1;
    int value = 0;
    int pawn = -1;
    RunnerPlace from;
    RunnerPlace landed; ///< where the die took the pawn
    RunnerPlace to; ///< where it stands in the end
    std::optional<RunnerPlace> turbo; ///< where the bonus pushed it
    int mine = -1; ///< the ring cell of the mine that hit it, -1 for none
    BonusType bonus = NO_BONUS; ///< taken
    bool shielded = false; ///< a shield took the mine's blast
    bool finished_pawn = false;
    int rank = 0; ///< the seat's place when this was its last pawn
    Seats auto_ranked; ///< who was ranked along with it
    std::string action; ///< the number that the player's device gave the move
};

/// A mine that was laid.
struct RunnerMineRecord {
    int seat = -1;
    int cycle = 0;
    int die = -1;
    int value = 0;
    int cell = -1;
    int removed = -1; ///< the ring cell of the seat's oldest one, which made room; -1 for none
    std::string action;
};

/// A pawn that a wave has reached.
struct SwallowedPawn {
    int seat = -1;
    int pawn = -1;
    int progress = -1; ///< where
    bool shielded = false; ///< it stays there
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
