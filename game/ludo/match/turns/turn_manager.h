#pragma once
#include "game/ludo/match/board_model.h"
#include "game/ludo/match/dice_roll_timing.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/match/turns/turn_journal.h"
#include "game/ludo/match/turns/turn_presentation_queue.h"
#include "game/ludo/rules/freestyle_session.h"
#include "game/ludo/rules/turn.h"

/// The result of a request to change a running match.
enum class RequestAnswer {
    APPLIED,
    PENDING, ///< will be applied at the next safe moment
    UNCHANGED,
    REFUSED,
};

/// Why a pawn can't move, as the codes of MoveResult.
struct MoveRefusal {
    std::string_view reason; ///< empty if it can move
    int blocking_ring_index = -1; ///< the cell of the barrier in its way, -1 for none on the ring
};

/// The state of a match between two turns, from which it can be continued.
struct TurnStart {
    int active_player = 0;
    RankingSnapshot ranking;
    PawnList pawns;
};

/// A place to which a pawn can be dragged back. This undoes all moves since the pawn was there.
struct UndoReturn {
    PawnState new_state = PawnState::MAISON;
    int new_progress = -1;
    int undo_index = 0; ///< for undo_moves_from()
};

/// Runs the turns of a match: who plays, which dice are left, what follows a move.
///
/// It decides at once and emits the decision on GameEvents. The presentation queue then shows it; steps that would come
/// too early wait for the queue. Requests that are refused return false and change nothing. The match is over when its
/// board leaves the tree. Since any listener may cause that, the code checks `_board` again after emitting a signal.
class TurnManager : public Node {
public:
    TurnManager();

    // Used when a match opens
    bool online = false;
    bool runner_active = false; ///< a race is played instead, in which nobody rolls
    MatchPreferences preferences;
    /// Treats pawns in the same place as one choice. The guided tutorial switches this off.
    bool merge_interchangeable_pawns = true;
    /// How long a roll is shown. Development tools shorten it.
    double DICE_ROLL_ANIMATION_WAIT_SECONDS = 1.6 / DiceRollTiming::SPEED;

    void setup(DiceSystem& dice, BoardModel& board, MatchPresenter* presenter = nullptr);
    void start_new_game();
    /// Starts a match from the current places of the pawns.
    void start_from_scenario(int active_player = 0);
    /// Like start_from_scenario(), with the ranking and the rules of a saved game.
    void start_from_save(int active_player, const RankingSnapshot& ranking, const MatchRules& saved_rules);

    // State
    TurnState state() const { return _state; }
    int active_player() const { return _turn.seat; }
    const MatchRules& rules() const { return _rules; }
    /// The dice that are left to play.
    const DicePool& dice_pool() const { return _turn.pool; }
    /// All dice of the turn in the order in which they came, including those already played.
    const DicePool& turn_dice() const { return _turn_dice; }
    const Ids& locked_pawn_ids() const { return _turn.locked_pawn_ids; }
    bool double_six_active_this_turn() const { return _turn.double_six_active; }
    RankingSnapshot get_ranking_snapshot() const { return _ranking; }
    // Null if no match is open
    BoardModel* board_manager() const { return _board.get(); }
    DiceSystem* dice_system() const { return _dice.get(); }
    MatchPresenter* pawn_controller() const { return _presenter.get(); }

    bool is_presenting() const { return _queue.is_busy(); }
    bool is_presenting_motion() const { return _queue.is_motion_playing(); }
    /// Emitted before each motion, except those that this device has missed. The roll before it has been shown by then.
    Signal<>& motion_started() { return _queue.motion_started; }
    /// Waits until the board has shown everything that was decided. Returns false if the match has ended or been
    /// replaced in the meantime.
    Task<bool> all_shown();
    /// False online, in a variant, and before and after the match. A loaded match starts the current turn again.
    bool can_save() const;
    /// Returns the state to save, or nothing if the match can't be saved.
    std::optional<TurnStart> turn_start() const { return can_save() ? std::optional(_turn_start) : std::nullopt; }

    // Rolling
    bool can_local_player_roll() const;
    void request_roll();

    // Choosing a pawn and a die, for the person whose turn it is
    bool can_local_player_select() const;
    int get_active_pawn_id() const { return _active_pawn_id; }
    bool set_active_pawn(int pawn_id);
    void clear_active_pawn();
    /// Plays the die on the active pawn. If there is none, a six chooses its pawn itself: see
    /// PawnMovePlanner::plan_six().
    bool tap_die(int pool_id);
    /// While a move is in progress, the die is queued for the same pawn.
    bool apply_die_to_active_pawn(int pool_id);
    /// Returns why the die can't move the pawn. With a `die_id` of -1, returns why one of the remaining dice can't,
    /// preferably one that is stopped by a barrier.
    MoveRefusal why_refused(int pawn_id, int die_id = -1) const;
    /// Call when no die can move any pawn. Returns the rules' reason if all pawns left need a six, else "".
    std::string_view why_six_is_needed() const;
    std::vector<Destination> get_pawn_destinations(int pawn_id) const;
    /// Moves the pawn there with as many dice as it takes.
    bool play_pawn_to_landing(int pawn_id, PawnState landing_state, int landing_progress);
    void play_ai_choice(int die_id, int pawn_id);

    // Undoing and confirming
    bool is_validation_active() const { return _journal.has_value(); }
    /// Returns the state that `turn_validation_changed` reports.
    ValidationView validation_view() const;
    /// True if the turn must be confirmed and has a move after its last roll.
    bool has_moved_since_roll() const { return _journal && _journal->size() > _journal_floor; }
    bool can_undo() const;
    bool can_validate() const;
    bool undo_last_move();
    /// Undoes the move with that index in the turn, and all later ones.
    bool undo_moves_from(int from_index);
    std::vector<UndoReturn> get_undo_returns(int pawn_id) const;
    bool validate_turn();

    // Changing the win format during the match
    RequestAnswer request_win_format_change(int format);
    /// Returns -1 if none is pending.
    int get_pending_win_format() const { return _pending_win_format; }
    bool can_apply_win_format_now() const;

    // Handing a seat to the computer and taking it back
    Seats get_ai_handoff_candidates() const;
    bool can_hand_seat_to_ai(int seat) const { return get_ai_handoff_candidates().contains(seat); }
    bool is_ai_takeover_pending() const { return _ai_takeover_pending; }
    RequestAnswer hand_seat_to_ai(int seat, AiDifficulty difficulty);
    Seats get_ai_reclaim_candidates() const;
    bool can_reclaim_seat(int seat) const { return get_ai_reclaim_candidates().contains(seat); }
    RequestAnswer reclaim_seat_from_ai(int seat);

    // Items of a variant, for the seat whose turn it is. All results are empty without a variant. See FreestyleSession
    // for the meaning of the functions.
    /// Null without a variant. Arsenal is the only variant that is played in turns.
    FreestyleSession* arsenal() const { return _freestyle.get(); }
    bool is_freestyle() const { return _freestyle || runner_active; }
    /// Only valid while a match is open.
    ItemTurn item_turn() const;
    /// Returns why the item in the slot can't be used now, or an empty text if it can.
    std::string freestyle_check_activation(int slot, bool by_ai = false) const;
    std::vector<int> freestyle_targets(int slot) const;
    std::vector<int> freestyle_hot_cells(int slot) const;
    std::vector<int> freestyle_portal_partner_cells(int slot, int first_cell) const;
    Json freestyle_preview(int slot, int target = -1) const;
    ItemResult freestyle_activate(int slot, int target = -1, bool by_ai = false, int second_target = -1);
    /// Returns the ring cell of the mine that was laid this turn, or -1 if it can't be moved.
    int freestyle_movable_mine_cell(bool by_ai = false) const;
    std::vector<int> freestyle_mine_move_targets() const;
    ItemResult freestyle_move_mine(int target);
    /// True if no die can move a pawn, but an item could change that: the seat must use one or pass.
    bool is_freestyle_stuck() const;
    std::vector<int> freestyle_rescue_slots() const;
    bool freestyle_pass_turn(bool by_ai = false);
    // Answers to `freestyle_choice_requested` and `freestyle_portal_requested`
    bool freestyle_resolve_pickup(std::string_view action, int slot = -1);
    bool freestyle_resolve_portal(bool traverse);

    // Messages from the server of an online match. Pass them as received, in the order in which they arrive.
    void apply_server_roll(const Json& payload);
    void apply_server_move(const Json& payload);
    void apply_server_turn_changed(int previous_player, int next_player, int turn_timer_sec, int strikes);
    void apply_server_turn_timer(int deadline_sec, int strikes);
    /// A player has left, and the others play on.
    void apply_server_player_left(int seat);
    void apply_server_game_over(const Seats& ranking);
    /// `op` is the number of the request that was refused: see MatchIntents.
    void apply_server_reject(std::string_view reason, int op, int index = -1);
    /// Restores the current turn on a device that joins a running match. Call after the match has started.
    void restore_live_state(const Json& live);
    void apply_server_arsenal_state(const Json& payload);
    void apply_server_arsenal_private(const Json& payload);
    void apply_server_arsenal_event(const Json& payload);
    void apply_server_dice_pool(const Json& payload);
    /// The messages until now were missed by this device: see MatchServer::caught_up.
    void apply_server_caught_up(int deadline_sec, int strikes);

private:
    // turn_manager.cpp: the start and the end of a match
    void ready() override;
    FinishVerdict _rank_finished_seats(const Seats& known_order);
    void _start_turn_loop(int starting_player, const Seats& finish_order, const MatchRules& rules, bool is_new = false);
    void _end_waits();
    void _announce_start();
    void _leave_match();
    void _change_state(TurnState state);
    void _on_presentation_busy_changed();
    void _on_pawn_captured(const Pawn& victim, const Pawn& captor);
    void _on_turn_ended(int previous_player);
    bool _is_waiting_for_roll() const;
    /// True if a person plays the seat on this device.
    bool _is_local_person(int seat) const;

    // turn_manager_roll.cpp
    void _roll();
    void _note_dice();
    void _check_moves();
    bool _has_playable_die() const;
    bool _start_bonus_roll();

    // turn_manager_selection.cpp
    void _enter_selection();
    void _offer_pawns();
    Task<> _show_offer();
    void _clear_selection();
    void _on_pawn_deactivated();
    void _clear_offer();
    Ids _playable_dice(const Pawn& pawn) const;
    Ids _selectable_pawns() const;
    bool _play_forced_move();
    bool _play_queued_die();
    void _drop_queue(int die_id, std::string_view reason);
    bool _play_die(int die_id, bool reports_refusal);
    MoveRefusal _refusal_of(const Pawn& pawn, int die_value) const;
    void _report_refusal(int pawn_id);
    void _play_or_send(Pawn& pawn, const Die& die);

    // turn_manager_moves.cpp
    void _play_pawn(Pawn& pawn, const DicePool& dice);
    void _hold_barrier_change(const PawnList& before);
    void _present_move(
        const Pawn& pawn, const PawnList& before, int value, const MoveResult& result, const Ids& victims);
    template <class... Arguments>
    void _announce_final(
        Signal<Arguments...> GameEvents::* signal, const std::type_identity_t<Arguments>&... arguments);

    // turn_manager_end.cpp: what follows a move
    void _follow_move();
    void _continue_turn();
    Task<> _follow_finisher(int seat);
    Task<bool> _resolve_finisher(int seat);
    void _end_turn();
    bool _apply_pending_win_format();
    Task<> _conclude(Seats ranking);
    void _announce_end(const Seats& ranking);

    // turn_manager_hand_off.cpp
    Task<> _take_over_when_idle(int seat, AiDifficulty difficulty);
    void _take_over(int seat, AiDifficulty difficulty);
    void _dissolve_journal();
    void _restart_selection();

    // turn_manager_validation.cpp
    void _refresh_validation_scope();
    void _send_validation_view();
    void _close_validation_view();
    void _end_turn_or_await_validation();
    void _await_validation();
    bool _rewind_to(int index);
    void _commit();

    // turn_manager_online.cpp
    /// Returns the server, or without one an object that discards all messages.
    static MatchServer& _server();
    bool _is_own_seat(int seat) const;
    /// True if the server decides each move. Deferred turns are first played on this device.
    bool _sends_to_server() const { return online && !_journal; }
    void _take_pool(const Json& payload);
    void _choose_again(const Json& payload);
    Seats _seats_in_play(const auto& seats) const;
    Task<> _announce_server_result(Seats ranking);
    // Turns that are played on this device and confirmed by the server as a whole
    bool _online_deferral_requested() const;
    void _begin_online_journal();
    void _send_validation_batch();
    bool _echo_matches_next_local_move(const Json& payload) const;
    void _confirm_echoed_move(const Json& payload);
    void _finish_online_batch();
    void _abandon_local_turn(bool reopen_input = false);

    // turn_manager_freestyle.cpp
    void _setup_freestyle(bool is_new);
    void _emit_freestyle(const Json& events, bool when_shown);
    ItemTurn _item_turn(std::string_view phase) const;
    void _resolve_landing(Pawn& pawn);
    Task<> _follow_after_answers();
    void _answer_for_player();
    void _close_item_question(int seat);
    void _close_portal_question(int seat);
    void _restore_session();
    void _follow_server_landing(Pawn& pawn);
    Task<> _ask_for_server(Json event);
    void _ask_again();
    void _follow_item(const Json& payload);

    // turn_manager_items.cpp
    std::string_view _why_no_item(bool by_ai) const;
    ItemResult _await_item_answer();
    void _choose_after_item();
    bool _hold_for_rescue();

    GameEvents& _events;
    GameSetup& _setup;
    Weak<DiceSystem> _dice;
    Weak<BoardModel> _board;
    Weak<MatchPresenter> _presenter;
    TurnPresentationQueue _queue;

    // The match
    TurnState _state = TurnState::WAITING_FOR_ROLL;
    bool _has_begun = false; ///< false while the board is being set up, and during a race
    MatchRules _rules;
    RankingSnapshot _ranking;
    int _pending_win_format = -1;
    Generation _matches; ///< tells waiting tasks whether their match has ended
    struct {
        int captures = 0;
        int pawns_lost = 0;
        int turns = 0;
    } _local_tally;

    // The turn
    TurnStart _turn_start;
    Turn _turn;
    DicePool _turn_dice;
    bool _ai_takeover_pending = false;

    // The choice
    int _active_pawn_id = -1;
    Ids _pending_die_ids; ///< to be played on the active pawn next
    int _direct_move_pawn_id = -1; ///< the pawn that is moving to a place chosen by the player, -1 for none
    bool _awaiting_server_move = false;
    bool _auto_play_suppressed = false;
    int _selection_loop = 0; ///< the number of the running loop, 0 for none
    int _last_selection_loop = 0;

    // The journal of a turn that its player will confirm
    std::optional<TurnJournal> _journal;
    int _journal_floor = 0; ///< moves before this index can't be undone any more
    bool _validation_ui_announced = false;
    bool _online_batch_sent = false; ///< the server is confirming the journal

    // The variant
    std::unique_ptr<FreestyleSession> _freestyle;
    bool _item_question = false; ///< a player must decide about a new item because their bag is full
    bool _portal_question = false; ///< a player must decide whether their pawn takes a portal
    Signal<> _question_answered;
    bool _item_in_flight = false; ///< a request has been sent that the server has not answered yet
    Json _server_arsenal_public; ///< the state that all players may know
    Json _server_arsenal_private; ///< the state that only this device's seat may know
    Json _server_landing; ///< the events that the current move triggers
};

template <class... Arguments>
void TurnManager::_announce_final(
    Signal<Arguments...> GameEvents::* signal, const std::type_identity_t<Arguments>&... arguments)
{
    if (_journal)
        _journal->defer_signal(signal, arguments...);
    else
        (_events.*signal).emit(arguments...);
}
