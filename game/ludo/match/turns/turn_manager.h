#pragma once
#include "game/ludo/match/board_model.h"
#include "game/ludo/match/dice_roll_timing.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/match/turns/turn_journal.h"
#include "game/ludo/match/turns/turn_presentation_queue.h"
#include "game/ludo/rules/freestyle_session.h"
#include "game/ludo/rules/turn.h"

/// What a request to change a running match came to.
enum class RequestAnswer {
    APPLIED,
    PENDING, ///< will be applied at the next safe moment
    UNCHANGED,
    REFUSED,
};

/// Why a pawn can't move, in the words of the rules.
struct MoveRefusal {
    std::string_view reason; ///< empty when it can
    int blocking_ring_index = -1; ///< the barrier on the ring that is in its way
};

/// A match as it stood between two turns: all that it takes to go on from there.
struct TurnStart {
    int active_player = 0;
    RankingSnapshot ranking;
    PawnList pawns;
};

/// A place that a pawn can be dragged back to, which undoes the moves since it stood there.
struct UndoReturn {
    PawnState new_state = PawnState::MAISON;
    int new_progress = -1;
    int undo_index = 0; ///< for undo_moves_from()
};

/// Runs the turns of a match: who plays, which dice are left, what a move leads to.
///
/// It decides at once and announces it on GameEvents; what must be seen goes through the presentation queue, which it
/// waits for where a step would come too early. A refused request answers false and changes nothing. The match is over
/// when its board leaves the tree; a listener may see to that within any announcement, so that whoever has made one
/// looks whether there still is a board.
class TurnManager : public Node {
public:
    TurnManager();

    // For whoever opens the match
    bool online = false;
    bool runner_active = false; ///< a race runs instead: nobody rolls
    MatchPreferences preferences;
    /// Pawns in the same place count as one choice. The guided tutorial switches it off.
    bool merge_interchangeable_pawns = true;
    /// How long a roll is shown. Development tools shorten it.
    double DICE_ROLL_ANIMATION_WAIT_SECONDS = 1.6 / DiceRollTiming::SPEED;

    void setup(DiceSystem& dice, BoardModel& board, MatchPresenter* presenter = nullptr);
    void start_new_game();
    /// Starts from where the pawns stand.
    void start_from_scenario(int active_player = 0);
    /// The same with the ranking and the rules of a saved game.
    void start_from_save(int active_player, const RankingSnapshot& ranking, const MatchRules& rules);

    // How things stand
    TurnState state() const { return _state; }
    int active_player() const { return _turn.seat; }
    const MatchRules& rules() const { return _rules; }
    /// The dice that are left to play.
    const DicePool& dice_pool() const { return _turn.pool; }
    /// All that the turn has had, spent ones included, in the order in which they came.
    const DicePool& turn_dice() const { return _turn_dice; }
    const Ids& locked_pawn_ids() const { return _turn.locked_pawn_ids; }
    bool double_six_active_this_turn() const { return _turn.double_six_active; }
    RankingSnapshot get_ranking_snapshot() const { return _ranking; }
    // Nothing when no match is open
    BoardModel* board_manager() const { return _board.get(); }
    DiceSystem* dice_system() const { return _dice.get(); }
    MatchPresenter* pawn_controller() const { return _presenter.get(); }

    bool is_presenting() const { return _queue.is_busy(); }
    bool is_presenting_motion() const { return _queue.is_motion_playing(); }
    /// Waits until the board has shown what was decided; false when its match is over and gone meanwhile.
    Task<bool> all_shown();
    /// Not online, in a variant, or once the match is over. A turn that is under way will begin anew.
    bool can_save() const;
    /// What is saved. Nothing where a match can't be.
    std::optional<TurnStart> turn_start() const { return can_save() ? std::optional(_turn_start) : std::nullopt; }

    // Rolling
    bool can_local_player_roll() const;
    void request_roll();

    // Choosing a pawn and a die, for the person whose turn it is
    bool can_local_player_select() const;
    int get_active_pawn_id() const { return _active_pawn_id; }
    bool set_active_pawn(int pawn_id);
    void clear_active_pawn();
    /// Plays the die on the active pawn; without one, a six finds its own.
    bool tap_die(int pool_id);
    /// While a move is under way the die is queued for the same pawn.
    bool apply_die_to_active_pawn(int pool_id);
    /// Why that die can't move the pawn, or, for -1, why not every die that is left can: by the barrier in its way
    /// where there is one.
    MoveRefusal why_refused(int pawn_id, int die_id = -1) const;
    /// When no die moves any pawn: the reason that the rules give, if all that are left wait for a six.
    std::string_view why_six_is_needed() const;
    std::vector<Destination> get_pawn_destinations(int pawn_id) const;
    /// Plays as many dice as it takes.
    bool play_pawn_to_landing(int pawn_id, PawnState landing_state, int landing_progress);
    void play_ai_choice(int die_id, int pawn_id);

    // Undoing and confirming
    bool is_validation_active() const { return _journal.has_value(); }
    /// What `turn_validation_changed` last told.
    ValidationView validation_view() const;
    /// A turn that is to be confirmed has a move that came after its last roll.
    bool has_moved_since_roll() const { return _journal && _journal->size() > _journal_floor; }
    bool can_undo() const;
    bool can_validate() const;
    bool undo_last_move();
    /// Undoes that move of the turn and all after it.
    bool undo_moves_from(int from_index);
    std::vector<UndoReturn> get_undo_returns(int pawn_id) const;
    bool validate_turn();

    // Changing the win format during the match
    RequestAnswer request_win_format_change(int format);
    /// -1 when none waits.
    int get_pending_win_format() const { return _pending_win_format; }
    bool can_apply_win_format_now() const;

    // Leaving a seat to the computer and taking it back
    Seats get_ai_handoff_candidates() const;
    bool can_hand_seat_to_ai(int seat) const { return get_ai_handoff_candidates().contains(seat); }
    bool is_ai_takeover_pending() const { return _ai_takeover_pending; }
    RequestAnswer hand_seat_to_ai(int seat, AiDifficulty difficulty);
    Seats get_ai_reclaim_candidates() const;
    bool can_reclaim_seat(int seat) const { return get_ai_reclaim_candidates().contains(seat); }
    RequestAnswer reclaim_seat_from_ai(int seat);

    // A variant's items, for the seat on turn. Without a variant all answers are empty. See FreestyleSession.
    /// The only variant that is played in turns.
    FreestyleSession* arsenal() const { return _freestyle.get(); }
    bool is_freestyle() const { return _freestyle || runner_active; }
    /// While a match is open.
    ItemTurn item_turn() const;
    /// Why the item in that slot can't be used now; empty when it can.
    std::string freestyle_check_activation(int slot, bool by_ai = false) const;
    std::vector<int> freestyle_targets(int slot) const;
    std::vector<int> freestyle_hot_cells(int slot) const;
    std::vector<int> freestyle_portal_partner_cells(int slot, int first_cell) const;
    Json freestyle_preview(int slot, int target = -1) const;
    ItemResult freestyle_activate(int slot, int target = -1, bool by_ai = false, int second_target = -1);
    /// The mine that was laid this turn, -1 when none can be moved.
    int freestyle_movable_mine_cell(bool by_ai = false) const;
    std::vector<int> freestyle_mine_move_targets() const;
    ItemResult freestyle_move_mine(int target);
    /// No die can move a pawn, but an item could change that: the seat uses one or passes.
    bool is_freestyle_stuck() const;
    std::vector<int> freestyle_rescue_slots() const;
    bool freestyle_pass_turn(bool by_ai = false);
    // Answers to `freestyle_choice_requested` and `freestyle_portal_requested`
    bool freestyle_resolve_pickup(std::string_view action, int slot = -1);
    bool freestyle_resolve_portal(bool traverse);

    // What the server of an online match says, in the order in which it says it. Payloads as received.
    void apply_server_roll(const Json& payload);
    void apply_server_move(const Json& payload);
    void apply_server_turn_changed(int previous_player, int next_player, int turn_timer_sec, int strikes);
    void apply_server_turn_timer(int deadline_sec, int strikes);
    /// Somebody has left; the others play on.
    void apply_server_player_left(int seat);
    void apply_server_game_over(const Seats& ranking);
    /// `op` is that of the wish that was refused: see MatchIntents.
    void apply_server_reject(std::string_view reason, int op, int index = -1);
    /// For a spectator, once the match has started: the turn that is under way.
    void restore_live_state(const Json& live);
    void apply_server_arsenal_state(const Json& payload);
    void apply_server_arsenal_private(const Json& payload);
    void apply_server_arsenal_event(const Json& payload);
    void apply_server_dice_pool(const Json& payload);
    /// The player has missed what was said until now.
    void apply_server_caught_up(int deadline_sec, int strikes);

private:
    // turn_manager.cpp: a match begins and ends
    void ready() override;
    FinishVerdict _rank_who_is_home(const Seats& told_order);
    void _start_turn_loop(int starting_player, const Seats& finish_order, const MatchRules& rules, bool is_new = false);
    void _end_waits();
    void _announce_start();
    void _leave_match();
    void _change_state(TurnState state);
    void _on_presentation_busy_changed();
    void _on_pawn_captured(const Pawn& victim, const Pawn& captor);
    void _on_turn_ended(int previous_player);
    bool _is_waiting_for_roll() const;
    /// A person's seat, played on this device.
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
    /// The server, or one that hears nothing.
    static MatchServer& _server();
    bool _is_own_seat(int seat) const;
    void _take_pool(const Json& payload);
    void _choose_again(const Json& payload);
    Seats _seats_in_play(const auto& seats) const;
    Task<> _announce_server_result(Seats ranking);
    // A turn that is played here and confirmed by the server as a whole
    bool _asks_for_deferral() const;
    void _begin_online_journal();
    void _send_validation_batch();
    bool _is_next_of_batch(const Json& payload) const;
    void _confirm_next_of_batch(const Json& payload);
    void _abandon_local_turn(bool reopens = false);

    // turn_manager_freestyle.cpp
    void _setup_freestyle(bool is_new);
    void _announce_items(const Json& events, bool when_shown);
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
    bool _has_begun = false; ///< until then the board is only arriving
    MatchRules _rules;
    RankingSnapshot _ranking;
    int _pending_win_format = -1;
    Generation _matches; ///< whoever waits can tell that his is over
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
    int _direct_move_pawn_id = -1; ///< on its way to a place that the player chose
    bool _awaiting_server_move = false;
    bool _auto_play_suppressed = false;
    int _selection_loop = 0; ///< the loop that is running, 0 for none
    int _last_selection_loop = 0;

    // The journal of a turn that its player will confirm
    std::optional<TurnJournal> _journal;
    int _journal_floor = 0; ///< moves below it can't be undone any more
    bool _validation_ui_announced = false;
    bool _online_batch_sent = false; ///< the server is confirming the journal

    // The variant
    std::unique_ptr<FreestyleSession> _freestyle;
    bool _item_question = false; ///< a player has to say what becomes of an item that his bag has no room for
    bool _portal_question = false; ///< or whether his pawn takes the portal
    Signal<> _question_answered;
    bool _item_in_flight = false; ///< the server has yet to answer a wish
    Json _server_arsenal; ///< as all may know it
    Json _server_bag; ///< what only this device's seat knows
    Json _server_landing; ///< what the move under way sets off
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
