#pragma once
#include "engine/base/random.h"
#include "game/ludo/rules/position.h"
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/runner_rules/runner_config.h"
#include "game/ludo/runner_rules/runner_records.h"

/// A race: in each cycle all seats play the same dice at the same time, each in its own order, on a ring with mines and
/// bonuses. Nobody is captured, but from the third cycle on a wave sweeps each seat's way.
///
/// It has no clock and draws nothing by itself: equal calls make equal races. The pawns belong to whoever runs the
/// race, who hands them in. Times are in milliseconds of his clock.
class RunnerSession {
public:
    enum Phase { PHASE_WAITING, PHASE_OPEN, PHASE_OVER };
    /// For a move that goes wherever its die leads.
    static constexpr int NO_DEST = -999;
    static constexpr int TURBO_STEPS = 3;
    static constexpr int BONUS_MIN_DISTANCE = 2, BONUS_MAX_DISTANCE = 11;
    static constexpr int WAVE_END_PROGRESS = BoardConfig::HOME_ENTRY_PROGRESS - 1;
    static constexpr int NEUTRAL = -1;
    static constexpr int MAX_DICE = 9;

    explicit RunnerSession(RunnerConfig race_config = {}) : config(std::move(race_config)) { }

    // The race as it stands
    RunnerConfig config;
    Phase phase = PHASE_WAITING;
    int cycle = 0; ///< 0 before the first
    DieValues dice; ///< which all share
    std::int64_t opens_at_ms = 0;
    std::int64_t ends_at_ms = 0;
    Seats seats;
    std::array<Ids, 4> used; ///< dice that each seat has spent in this cycle
    std::array<std::vector<std::string>, 4> actions; ///< wishes of this cycle that were granted
    Seats finish_order;
    Seats departed;
    Few<RunnerMine, BoardConfig::RING_SIZE> mines; ///< oldest first
    std::array<int, 4> waves{-1, -1, -1, -1}; ///< how far each seat's has come on its way, -1 before it sets out
    Few<RunnerBonus, BoardConfig::RING_SIZE> bonuses;
    Ids shields; ///< pawns that have one
    Seats extra_owed; ///< who gets one more die in the next cycle
    std::array<int, 4> extra_dice{}; ///< its value in this one, 0 for none

    // Running it
    void start(const Seats& racing_seats, std::int64_t now_ms, std::int64_t first_delay_ms);
    struct Tick {
        int closed_cycle = 0; ///< 0 for none
        SwallowedPawns swallowed;
        int opened_cycle = 0;
    };
    /// Closes and opens cycles when it is time. Nobody waits for those who are `resting`.
    Tick tick(std::int64_t now_ms, Random& rng, PawnList& pawns, const Seats& resting = {});
    void open_cycle(std::int64_t now_ms, Random& rng, const PawnList& pawns);
    SwallowedPawns close_cycle(std::int64_t now_ms, PawnList& pawns);
    /// When `tick` has something to do next, if nobody plays until then; nothing once the race is over.
    std::optional<std::int64_t> next_event_ms() const;

    // What racers do. A refusal changes nothing and says why.
    template <class Record> struct Outcome {
        std::string reason; ///< empty when it was done
        Record record;
        bool ok() const { return reason.empty(); }
    };
    using MoveOutcome = Outcome<RunnerMoveRecord>;
    using MineOutcome = Outcome<RunnerMineRecord>;
    /// `dest`: the progress that the player saw the move lead to. `action` can be granted once.
    MoveOutcome move(int seat, int in_cycle, int die, int pawn_id, int dest, const std::string& action,
        std::int64_t now_ms, PawnList& pawns);
    MineOutcome place_mine(int seat, int in_cycle, int die, int cell, const std::string& action, std::int64_t now_ms,
        const PawnList& pawns);
    /// Both give the seats that are ranked thereby.
    Seats seat_left(int seat);
    Seats settle_if_decided();

    // Who may do what
    Seats active_seats() const;
    bool is_active(int seat) const;
    bool is_over() const { return phase == PHASE_OVER; }
    std::int64_t remaining_ms(std::int64_t now_ms) const;
    bool can_play(int seat) const { return phase == PHASE_OPEN && is_active(seat); }
    /// The shared ones, then the seat's own.
    DieValues dice_for(int seat) const;
    const Ids& used_by(int seat) const { return used[std::size_t(seat)]; }
    /// Dice by their numbers.
    Ids free_dice(int seat) const;
    using Moves = Few<RunnerMove, MAX_DICE * BoardConfig::PAWNS_PER_PLAYER>;
    /// By dice, then in the order of the pawns.
    Moves legal_moves(int seat, const PawnList& pawns) const;
    bool has_any_move(int seat, const PawnList& pawns) const;
    bool any_move_left(const PawnList& pawns, const Seats& resting = {}) const;
    /// Those that can be in that pawn's way.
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

    // By what it is run. Mines and bonuses keep away from where pawns set out and turn off.
    static std::vector<int> forbidden_mine_cells();
    /// What is wrong, empty for a sound one.
    static std::vector<std::string> validate_config(const RunnerConfig& config);
    /// Sound whatever comes in.
    static RunnerConfig parse_config(const Json& raw);

    // On the way
    Json snapshot() const;
    void restore(const Json& snapshot);
    /// What the server tells everybody.
    Json public_view(std::int64_t now_ms) const;
    void restore_public(const Json& view, std::int64_t now_ms);
    // What the server has decided, message by message; pawns follow. Seats must be some.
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
