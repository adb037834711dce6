#pragma once
#include "engine/base/geometry.h"
#include "game/match/board_model.h"
#include "game/match/turns/match_presenter.h"
#include "game/runner_rules/runner_session.h"
#include <deque>
#include <functional>
#include <map>

/// Drives a race in the match scene. Offline it has the clock, plays the computer racers and decides; online it sends
/// the player's wishes and follows the server. What is seen of a race reads it and listens to it.
///
/// All that is asked without a seat is about the one that this device plays.
class RunnerController : public Node {
public:
    static constexpr int LOCAL_FIRST_CYCLE_DELAY_MS = 1200;
    static constexpr int AI_MIN_MS = 700, AI_MAX_MS = 1700; ///< between two actions of a computer racer

    RunnerController() { set_name("RunnerController"); }

    // Beginning. `presenter` shows the pawns; without one nothing is animated. `config` is as it came from the server.
    void setup(BoardModel& board, MatchPresenter* presenter, bool is_online, int seat, const Seats& computer_seats,
        const Json& config = Json::object());
    void begin();
    bool online = false;
    bool spectating = false;
    int local_seat = -1; ///< -1 for none
    Seats ai_seats; ///< offline
    RunnerSession session;
    /// Milliseconds; the game's own clock, unless a test puts another in its place.
    std::function<std::int64_t()> clock;
    Random rng;

    // What has happened. The session is ahead of what the board shows: places in the world come during the animation.
    Signal<> state_changed; ///< anything may look different
    Signal<int, DieValues> cycle_opened; ///< cycle, shared dice
    Signal<int> cycle_closed; ///< cycle
    Signal<RunnerMoveRecord> move_applied; ///< before its animation
    Signal<std::string> move_rejected; ///< reason
    Signal<int, int, Vec3> mine_exploded; ///< seat, ring cell, where
    Signal<int, int> seat_ranked; ///< seat, place
    Signal<RunnerMineRecord> mine_placed;
    Signal<int, int, Vec3> mine_shielded; ///< seat, ring cell, where
    Signal<SwallowedPawns> wave_advanced; ///< whom they reached, if anybody
    Signal<int, int, BonusType, Vec3> bonus_taken; ///< seat, pawn, kind, where
    Signal<int, int, bool, Vec3> pawn_swallowed; ///< seat, pawn, whether a shield saved it, where
    Signal<int, int, Vec3> pawn_arrived; ///< seat, pawn, where
    Signal<Seats> race_over; ///< ranking

    // The cycle
    RunnerSession::Phase phase() const { return session.phase; }
    bool is_over() const { return _over; }
    bool is_animating() const;
    std::int64_t remaining_ms() const;
    std::int64_t next_cycle_in_ms() const;
    int cycle_duration_ms() const { return session.config.cycle_ms; }

    // The player's dice, by their numbers
    DieValues dice() const;
    /// Or on its way to the server.
    bool is_die_used(int die) const;
    bool can_act() const;
    static constexpr int ALL_DICE = -1;
    RunnerSession::Moves legal_moves_for(int die = ALL_DICE) const;
    /// "none", "used", "needs_six", "barrier", "overshoot" or "mixed"; empty when it can move a pawn.
    std::string_view die_block_reason(int die) const;

    // Mines, bonuses and waves
    const auto& mines() const { return session.mines; }
    const auto& bonuses() const { return session.bonuses; }
    const Ids& shields() const { return session.shields; }
    /// Of a racing seat: how far its wave has come, -1 for none.
    int wave_of(int seat) const;
    int wave_speed() const { return session.config.wave ? session.config.wave_speed : 0; } ///< 0 without waves
    bool is_mine_active_for(int seat, int cell) const { return session.is_mine_active_for(seat, cell); }
    bool mines_enabled() const { return session.config.placed_mines; }
    std::vector<int> free_mine_cells() const;
    bool can_place_mine(int die) const;
    int my_mine_count() const;
    const Pawn* pawn_by_id(int pawn_id) const;

    struct Row {
        int seat = -1;
        int finished = 0; ///< pawns
        int rank = 0; ///< 0 while racing
        int progress = 0; ///< steps of all pawns
        double distance = 0; ///< how much of the way is done, 0 to 1
        bool departed = false;
        bool active = false;
    };
    /// Who leads comes first.
    std::vector<Row> leaderboard() const;

    // What the player wishes. False, and `move_rejected`, when it can't be.
    bool request_move(int die, int pawn_id);
    bool request_mine(int die, int cell);

    // What the server says
    void apply_server_cycle(const Json& message);
    void apply_server_move(const Json& message);
    void apply_server_state(const Json& message);
    void apply_server_reject(const std::string& reason, const std::string& action);
    void apply_server_mine(const Json& message);
    void apply_server_wave(const Json& message);
    void apply_game_over(const Seats& ranking);

private:
    void process(double seconds) override;

    Weak<BoardModel> _board;
    Weak<MatchPresenter> _presenter;
    bool _running = false;
    bool _over = false;
};
