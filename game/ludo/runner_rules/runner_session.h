#pragma once
#include "engine/base/random.h"
#include "game/ludo/rules/position.h"
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/runner_rules/runner_config.h"
#include "game/ludo/runner_rules/runner_records.h"

/// The state and the rules of a race. In each cycle, all seats play the same dice at the same time, each in its own
/// order, on a ring with mines and bonuses. Nobody is captured. From the third cycle on, a wave advances on each seat's
/// path and swallows pawns.
///
/// A session has neither a clock nor random numbers of its own, so the same calls give the same race. The pawns belong
/// to the caller, who passes them to each function. Times are in milliseconds of the caller's clock.
class RunnerSession {
public:
    enum Phase { PHASE_WAITING, PHASE_OPEN, PHASE_OVER };
    /// As `dest`: accepts the move wherever the die leads.
    static constexpr int NO_DEST = -999;
    static constexpr int TURBO_STEPS = 3;
    /// How far a bonus is beyond a start cell.
    static constexpr int BONUS_MIN_DISTANCE = 2, BONUS_MAX_DISTANCE = 11;
    static constexpr int WAVE_END_PROGRESS = BoardConfig::HOME_ENTRY_PROGRESS - 1;
    static constexpr int NEUTRAL = -1; ///< the owner of mines that hit the pawns of all seats
    static constexpr int MAX_DICE = 9; ///< of one seat, including an extra die

    explicit RunnerSession(RunnerConfig race_config = {}) : config(std::move(race_config)) { }

    // The state of the race
    RunnerConfig config;
    Phase phase = PHASE_WAITING;
    int cycle = 0; ///< 0 before the first
    DieValues dice; ///< shared by all seats
    std::int64_t opens_at_ms = 0;
    std::int64_t ends_at_ms = 0;
    Seats seats;
    std::array<Ids, 4> used; ///< dice that each seat has spent in this cycle
    std::array<std::vector<std::string>, 4> actions; ///< requests that were accepted in this cycle
    Seats finish_order;
    Seats departed;
    Few<RunnerMine, BoardConfig::RING_SIZE> mines; ///< oldest first
    std::array<int, 4> waves{-1, -1, -1, -1}; ///< progress of each seat's wave, -1 before it starts
    Few<RunnerBonus, BoardConfig::RING_SIZE> bonuses;
    Ids shields; ///< ids of the pawns that have a shield
    Seats extra_owed; ///< seats that get an extra die in the next cycle
    std::array<int, 4> extra_dice{}; ///< value of each seat's extra die in this cycle, 0 for none

    // Running the race
    void start(const Seats& racing_seats, std::int64_t now_ms, std::int64_t first_delay_ms);
    struct Tick {
        int closed_cycle = 0; ///< 0 for none
        SwallowedPawns swallowed;
        int opened_cycle = 0;
    };
    /// Closes and opens cycles when it is time. `resting` are seats that could play but don't want to: a cycle that can
    /// end early doesn't wait for them.
    Tick tick(std::int64_t now_ms, Random& rng, PawnList& pawns, const Seats& resting = {});
    void open_cycle(std::int64_t now_ms, Random& rng, const PawnList& pawns);
    SwallowedPawns close_cycle(std::int64_t now_ms, PawnList& pawns);
    /// Returns when tick() has something to do if nobody plays until then. Returns nothing once the race is over.
    std::optional<std::int64_t> next_event_ms() const;

    // Actions of players. An action that is refused changes nothing.
    template <class Record> struct Outcome {
        std::string reason; ///< why the action was refused; empty on success
        Record record;
        bool ok() const { return reason.empty(); }
    };
    using MoveOutcome = Outcome<RunnerMoveRecord>;
    using MineOutcome = Outcome<RunnerMineRecord>;
    /// `dest` is the progress at which the player expects the pawn to land. Each `action` is accepted only once.
    MoveOutcome move(int seat, int in_cycle, int die, int pawn_id, int dest, const std::string& action,
        std::int64_t now_ms, PawnList& pawns);
    MineOutcome place_mine(int seat, int in_cycle, int die, int cell, const std::string& action, std::int64_t now_ms,
        const PawnList& pawns);
    /// Both functions return the seats that were ranked as a consequence.
    Seats seat_left(int seat);
    Seats settle_if_decided();

    // What the seats can do
    Seats active_seats() const;
    bool is_active(int seat) const;
    bool is_over() const { return phase == PHASE_OVER; }
    std::int64_t remaining_ms(std::int64_t now_ms) const;
    bool can_play(int seat) const { return phase == PHASE_OPEN && is_active(seat); }
    /// Returns the shared dice, then the seat's extra die.
    DieValues dice_for(int seat) const;
    const Ids& used_by(int seat) const { return used[std::size_t(seat)]; }
    /// Returns the indices of the dice that the seat can still play.
    Ids free_dice(int seat) const;
    using Moves = Few<RunnerMove, MAX_DICE * BoardConfig::PAWNS_PER_PLAYER>;
    /// Returns the moves sorted by die, then in the order of the pawns.
    Moves legal_moves(int seat, const PawnList& pawns) const;
    /// Also true if the seat can only place a mine.
    bool has_any_move(int seat, const PawnList& pawns) const;
    bool any_move_left(const PawnList& pawns, const Seats& resting = {}) const;
    /// Returns the pawns that can block the given pawn.
    PawnList pawns_for(int seat, const Pawn& pawn, const PawnList& pawns) const;

    // The ring
    static int ring_of(int seat, int progress) { return BoardConfig::ring_index_of(seat, progress); }
    const RunnerMine* mine_at(int cell) const;
    const RunnerBonus* bonus_at(int cell) const;
    int mine_count(int seat) const;
    bool is_mine_active_for(int seat, int cell) const;
    bool is_cell_free(int cell, const PawnList& pawns) const;
    std::vector<int> free_mine_cells(const PawnList& pawns) const;
    bool has_shield(int pawn_id) const { return shields.contains(pawn_id); }
    bool consume_shield(int pawn_id) { return shields.remove(pawn_id); }

    // Settings. Mines and bonuses are never on a start cell or on the cell before it.
    static std::vector<int> forbidden_mine_cells();
    /// Returns what is wrong with the settings, or an empty list.
    static std::vector<std::string> validate_config(const RunnerConfig& config);
    /// Always returns valid settings: invalid ones are replaced by the defaults.
    static RunnerConfig parse_config(const Json& raw);

    // Saving and sending the race
    Json snapshot() const;
    void restore(const Json& snapshot);
    /// Returns the state that the server sends to everybody.
    Json public_view(std::int64_t now_ms) const;
    void restore_public(const Json& view, std::int64_t now_ms);
    // Messages with the decisions of the server, which also move the pawns. The caller must have checked their seats.
    void mirror_cycle(const Json& message, std::int64_t received_ms);
    void mirror_move(const RunnerMoveRecord& move, PawnList& pawns);
    void mirror_mine(const RunnerMineRecord& mine);
    SwallowedPawns mirror_wave(const Json& message, PawnList& pawns);

private:
    std::string_view _check_turn(int seat, int in_cycle, int die, const std::string& action, std::int64_t now_ms) const;
    void _spend(int seat, int die, const std::string& action);
    void _land(Pawn& pawn, const MoveResult& step, RunnerMoveRecord& record);
    void _take_bonus(Pawn& pawn, const PawnList& pawns, RunnerMoveRecord& record);
    void _grant(RunnerBonus bonus, const Pawn& pawn);
    void _spawn_bonuses(Random& rng, const PawnList& pawns);
    SwallowedPawns _advance_waves(PawnList& pawns);
    void _clear_mines(int cell);
    CellSet _free_cells(const PawnList& pawns) const;
    Json _common_state() const;
    void _restore_common_state(const Json& state);
};
