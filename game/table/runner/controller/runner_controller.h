#pragma once
#include "engine/base/geometry.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/runner_rules/runner_racers.h"
#include "game/table/runner/controller/runner_pawn_show.h"

/// Drives a race in the match scene. Offline it has the clock, plays the computer racers and decides; online it sends
/// the player's wishes and follows the server, while the player sees them carried out at once. What is seen of a race
/// reads it and listens to it.
///
/// All that is asked without a seat is about the one that this device plays, and counts on the wishes that the server
/// has yet to answer.
class RunnerController : public Node {
public:
    static constexpr int LOCAL_FIRST_CYCLE_DELAY_MS = 1200;

    RunnerController();

    // Beginning. `presenter` shows the pawns; without one nothing is animated. `config` is as it came from the server.
    void setup(BoardModel& board, MatchPresenter* presenter, bool is_online, int seat, const Seats& computer_seats,
        const Json& config = Json::object());
    void begin();
    /// Offline, the race can stand still while the player is elsewhere.
    void hold(bool is_held);
    /// Offline, once the player has come in: the others don't need to be watched.
    bool can_skip_to_end() const;
    void skip_to_end();
    bool online = false;
    bool spectating = false;
    int local_seat = -1; ///< -1 for none
    RunnerSession session;
    Weak<BoardModel> board_manager;
    /// Milliseconds: of the game's clock online; else of the race's own, which can be hurried or held. A test may put
    /// another in its place.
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
    bool is_animating() const { return _show.is_playing(); }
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
    /// Whoever leads comes first.
    std::vector<Row> leaderboard() const;

    // What the player wishes. False, and `move_rejected`, when it can't be.
    bool request_move(int die, int pawn_id);
    bool request_mine(int die, int cell);

    // runner_controller_online.cpp: what the server says
    void apply_server_cycle(const Json& message);
    void apply_server_move(const Json& message);
    void apply_server_state(const Json& message);
    void apply_server_reject(const std::string& reason, const std::string& action);
    void apply_server_mine(const Json& message);
    void apply_server_wave(const Json& message);
    void apply_game_over(const Seats& ranking);

private:
    void process(double seconds) override;
    void _play_computers(std::int64_t now_ms);
    bool _play_local(int seat, int die, int pawn_id, int dest, const std::string& action);
    bool _place_local(int seat, int die, int cell, const std::string& action);
    void _after_move(const RunnerMoveRecord& move);
    void _after_wave(const SwallowedPawns& swallowed);
    Task<> _finish(Seats ranking);

    /// What the server has yet to answer.
    struct Wish {
        std::string action;
        int die = -1;
        int pawn = -1, dest = -1; ///< of a move
        int cell = -1; ///< of a mine
    };
    /// The race as it will be when it has granted them.
    struct Outlook {
        RunnerSession session;
        PawnList pawns;
    };
    Outlook _outlook() const;
    bool _refuse(const std::string& reason);
    std::string _next_action();
    bool _take_wish(const std::string& action);
    void _drop_wishes();
    std::int64_t _received_ms(const Json& message) const { return int_in(message, "_rx_ms", clock()); }

    RunnerPawnShow& _show;
    RunnerRacers _racers;
    bool _running = false;
    double _elapsed = 1; ///< seconds, offline
    bool _over = false;
    int _pawns_lost = 0; ///< of the local seat
    int _action_counter = 0;
    std::vector<Wish> _pending; ///< in the order in which they were sent
    int _last_closed_cycle = 0;
};
