#pragma once
#include "engine/base/geometry.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/runner_rules/runner_racers.h"
#include "game/table/runner/controller/runner_pawn_show.h"

/// Runs a race in the match scene. Offline it keeps the time, applies the rules and plays the computer racers. Online
/// it sends the player's requests to the server and follows the server's messages, but shows the player's moves
/// immediately. The display reads the race from here and listens to the signals.
///
/// Functions without a seat are about the one played on this device. They assume that the server will grant all
/// requests that it hasn't answered yet.
class RunnerController : public Node {
public:
    static constexpr int LOCAL_FIRST_CYCLE_DELAY_MS = 1200;

    RunnerController();

    // Setup. `presenter` shows the pawns; without one nothing is animated. `config` is the one that the server has
    // sent; offline it is empty, and the default rules apply.
    void setup(BoardModel& board, MatchPresenter* presenter, bool is_online, int seat, const Seats& computer_seats,
        const Json& config = Json::object());
    void begin();
    /// Pauses or resumes an offline race.
    void hold(bool is_held);
    /// True in an offline race if the player has arrived and only computers are still racing.
    bool can_skip_to_end() const;
    void skip_to_end();
    bool online = false;
    bool spectating = false;
    int local_seat = -1; ///< -1 for none
    RunnerSession session;
    Weak<BoardModel> board_manager;
    /// The time in milliseconds: online the game's clock, offline the race's own, which can be paused or sped up. Tests
    /// may replace it.
    std::function<std::int64_t()> clock;
    Random rng;

    // Events. The session is ahead of the board: signals with a world position are emitted during the animation.
    Signal<> state_changed; ///< anything may have changed
    Signal<int, DieValues> cycle_opened; ///< cycle, shared dice
    Signal<int> cycle_closed; ///< cycle
    Signal<RunnerMoveRecord> move_applied; ///< before its animation
    Signal<std::string> move_rejected; ///< reason
    Signal<int, int, Vec3> mine_exploded; ///< seat, ring cell, world position
    Signal<int, int> seat_ranked; ///< seat, place
    Signal<RunnerMineRecord> mine_placed;
    Signal<int, int, Vec3> mine_shielded; ///< seat, ring cell, world position
    Signal<SwallowedPawns> wave_advanced; ///< the pawns that were reached; may be empty
    Signal<int, int, BonusType, Vec3> bonus_taken; ///< seat, pawn, kind, world position
    Signal<int, int, bool, Vec3> pawn_swallowed; ///< seat, pawn, whether a shield saved it, world position
    Signal<int, int, Vec3> pawn_arrived; ///< seat, pawn, world position
    Signal<Seats> race_over; ///< ranking

    // The cycle
    RunnerSession::Phase phase() const { return session.phase; }
    bool is_over() const { return _over; }
    bool is_animating() const { return _show.is_playing(); }
    std::int64_t remaining_ms() const; ///< until the open cycle closes; 0 between cycles
    std::int64_t next_cycle_in_ms() const; ///< 0 while a cycle is open
    int cycle_duration_ms() const { return session.config.cycle_ms; }

    // The player's dice, by index
    DieValues dice() const;
    /// Also true while the server hasn't answered the request that uses the die.
    bool is_die_used(int die) const;
    bool can_act() const;
    static constexpr int ALL_DICE = -1;
    RunnerSession::Moves legal_moves_for(int die = ALL_DICE) const;
    /// "none", "used", "needs_six", "barrier", "overshoot" or "mixed"; empty if the die can move a pawn.
    std::string_view die_block_reason(int die) const;

    // Mines, bonuses and waves
    const auto& mines() const { return session.mines; }
    const auto& bonuses() const { return session.bonuses; }
    const Ids& shields() const { return session.shields; }
    /// The progress of a seat's wave, or -1 if it has none or no longer races.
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
        bool departed = false; ///< has left the match
        bool active = false; ///< still racing
    };
    /// Ordered by place, the leader first.
    std::vector<Row> leaderboard() const;

    // Requests of the player, with the index of the die. They return false and emit `move_rejected` if the rules don't
    // allow them.
    bool request_move(int die, int pawn_id);
    bool request_mine(int die, int cell);

    // runner_controller_online.cpp: messages from the server. `action` is the id of the refused request.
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

    /// A request that the server hasn't answered yet.
    struct Request {
        std::string action; ///< the request's id
        int die = -1;
        int pawn = -1, dest = -1; ///< only for moves
        int cell = -1; ///< only for mines
    };
    /// The race as it will be if the server grants all pending requests.
    struct Prediction {
        RunnerSession session;
        PawnList pawns;
    };
    Prediction _predict() const;
    bool _refuse(const std::string& reason);
    std::string _next_action();
    bool _remove_request(const std::string& action);
    void _forget_requests();
    std::int64_t _received_ms(const Json& message) const { return int_in(message, "_rx_ms", clock()); }

    RunnerPawnShow& _show;
    RunnerRacers _racers;
    bool _running = false;
    double _elapsed = 0; ///< seconds, offline
    bool _over = false;
    int _pawns_lost = 0; ///< of the local seat
    int _action_counter = 0;
    std::vector<Request> _pending; ///< in the order in which they were sent
    int _last_closed_cycle = 0;
};
