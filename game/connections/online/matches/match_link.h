#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/match/online_match_type.h"

/// The player's part in online matches: joining and leaving them, sending the player's intents, and announcing the
/// match's messages on GameEvents.
///
/// Once a match has started, its messages are held until the match scene is ready to show them.
class MatchLink : public BackendTransport, public MatchServer {
public:
    using Op = MatchOp;
    static constexpr int MAX_QUICK_MATCH_PLAYERS = 4, MOTION_SEND_INTERVAL_MS = 500;
    static constexpr double SPECTATE_SNAPSHOT_TIMEOUT_SEC = 5;
    static constexpr char SUPPORTED_FREESTYLE_VARIANTS[] = "arsenal,runner";

    // The match that the player has joined
    std::string match_id; ///< "" if there is none
    OnlineMatchType::Kind match_kind = OnlineMatchType::UNKNOWN;
    std::string match_event_id;
    std::string private_match_code;
    int local_seat = -1;
    Json last_match_start() const override { return _last_match_start; }
    /// For players who join in the middle of a match.
    void set_match_start(Json start) { _last_match_start = std::move(start); }
    /// Emits `GameEvents::net_match_started`.
    void announce_match_start() const;
    /// Returns the seats of all players, including computers. Empty before the match starts.
    std::map<std::string, int> seat_of_user() const;
    Json last_lobby_state = Json::object();
    int spectator_count = 0;
    int ranked_party_size = MAX_QUICK_MATCH_PLAYERS; ///< of the last ranked search
    /// Returns the match's id, even while the player is still joining it, since its messages may arrive earlier.
    const std::string& coming_match_id() const { return _joining_id.empty() ? match_id : _joining_id; }
    bool is_connected_to_match() const { return is_socket_connected() && !match_id.empty(); }
    bool is_bot_seat(int seat) const;
    bool is_bot_user_id(const std::string& user_id) const;
    /// Returns an empty object if nothing is at stake.
    Json get_match_stake() const;
    Signal<> match_joined; ///< messages of the match may have arrived earlier
    Signal<> match_left;
    Signal<int> spectator_count_changed;

    // Joining a match. A player who leaves in the meantime isn't in it afterwards.
    struct Joined {
        bool ok = false;
        std::string error; ///< a code for why joining failed; "no_socket" if the back end can't be reached
    };
    Task<bool> find_quick_match_async(
        int party_size = MAX_QUICK_MATCH_PLAYERS, std::string event_id = "", std::string table = "");
    /// Returns the code of the new room, or "" on failure. `scenario` (the position to start from) and `dev_bots`
    /// (computer players fill the room) only have an effect in debug builds.
    Task<std::string> create_private_match_async(int size = MAX_QUICK_MATCH_PLAYERS, Json scenario = Json::object(),
        std::string variant = "", bool dev_bots = false);
    Task<Joined> join_match_by_code_async(std::string code);
    Task<Joined> join_match_by_id_async(
        std::string target_match_id, OnlineMatchType::Kind kind = OnlineMatchType::PRIVATE);
    /// Returns true if the search has started. `net_ranked_matched` is emitted when it has found a match.
    Task<bool> find_ranked_match_async(int party_size = MAX_QUICK_MATCH_PLAYERS);
    bool is_searching_ranked() const { return !_ranked_matchmaker_ticket.empty() || _ranked_joining; }
    Task<> cancel_ranked_queue_async();
    /// Returns why joining has failed, as a text for the player. Each reason is only returned once.
    std::string take_join_error_message(const std::string& fallback);
    Task<> leave_match_async();

    struct Watched {
        bool ok = false;
        std::string error; ///< text for the player
        Json snapshot = Json::object();
    };
    Task<Watched> spectate_async(std::string spectate_match_id, std::string target_user_id);
    /// False if the last attempt to join a match got no reply, or if the player has given it up.
    bool is_join_refused() const { return _is_join_refused; }
    /// Takes the player back to their seat, after the game was closed in the middle of the match. Returns the snapshot
    /// for `enter_match_again()`, or null if the seat is gone. The player may use any screen until then. Further calls
    /// return the current state of the match.
    Task<Json> return_to_match_async(std::string former_match_id, OnlineMatchType::Kind kind, std::string event_id);

    // The player's intents. Outside a match, nothing is sent, and functions with a result return false.
    void send_roll(bool deferred) override;
    void send_select(int die_id, int pawn_id) override;
    void send_validate_turn(const std::vector<MoveIntent>& moves) override;
    void send_start_now();
    void send_lobby_transfer_host(const std::string& user_id);
    void send_lobby_kick(const std::string& user_id);
    void send_lobby_auto_start(bool enabled);
    void send_game_chat_text(const std::string& text);
    void send_game_chat_quick(const std::string& id);
    void send_game_chat_emote(const std::string& id);
    void send_provocation(const std::string& sticker_id);
    bool send_voice_signal(const std::string& to, const std::string& kind, const Json& data);
    bool send_profile_refresh();
    bool send_reaction(const std::string& id, int target = -1); ///< `target`: the seat of a throw, else -1
    bool send_loadout_change(std::optional<std::string> skin = {}, std::optional<std::string> yard = {});
    bool send_motion_style();
    void send_item_activate(int slot, int target = -1, int second_target = -1) override;
    void send_item_choice(std::string_view action, int slot = -1) override;
    void send_pass() override;
    void send_board_open() override;
    void send_runner_move(int cycle, int die, int pawn, int destination, const std::string& action) override;
    void send_runner_mine(int cycle, int die, int cell, const std::string& action) override;
    void send_mine_move(int target) override;
    void send_portal_choice(bool traverse) override;
    Signal<int, std::string> intent_built; ///< op code and exact text, also if nothing can be sent

    bool consume_energy() override;
    void leave_match() override { leave_match_async(); }
    /// Called when the match scene is ready to show the messages that were held.
    void release_gameplay_messages() override;

protected:
    virtual void send_to_match(const Json& message) = 0;
    /// Sets whether a dead line has to be noticed soon, as in a match with others.
    virtual void watch_line(bool closely) = 0;
    /// Checks the line before something depends on it. Returns true if it works, or if a new one does by then.
    virtual Task<bool> confirm_line_async() = 0;
    /// Like socket_call_async(). `late` is called if the call succeeds when nobody waits for it any more.
    virtual Task<BackendAnswer> late_call_async(
        std::string name, Json with, std::function<void(const BackendAnswer&)> late) = 0;

    void _on_received_match_state(const Json& message);
    Task<> _on_received_matchmaker_matched(Json message);
    void _on_socket_lost();
    void _forget_match();
    void _drop_held_gameplay_messages();

private:
    // match_link_joining.cpp. `context` describes the call in the log, `how` holds further arguments for the back end.
    Generation::Run _begin_joining();
    Task<Json> _ask(std::string id, Json payload, std::string context);
    Task<bool> _join(std::string id, OnlineMatchType::Kind kind, Generation::Run joining, std::string context,
        Json how = {{"freestyle", SUPPORTED_FREESTYLE_VARIANTS}});
    /// Returns the current state of the match: null if the player couldn't join, empty if it didn't arrive in time.
    Task<Json> _join_running_match(
        std::string id, OnlineMatchType::Kind kind, Generation::Run joining, std::string context, Json how);
    void _send_leave(const std::string& id);
    bool _note_feature_disabled(const Json& reply);
    void _note_join_failure(const BackendAnswer& answer, const std::string& context);

    // match_link_intents.cpp
    /// Returns false outside a match. With `announces`, also emits `intent_built`.
    bool _send(Op op, const std::string& data, bool announces = true);
    Task<> _flush_motion_style(double wait); ///< in seconds

    // match_link.cpp
    void _apply_match_start(const Json& start);
    void _hold_gameplay_messages();
    void _apply_motion_styles(const Json& start);
    static void _apply_match_freestyle(const Json& start);
    void _emit_gameplay_message(Op op, const Json& payload);
    static void _reject(const Json& payload);
    void _apply_lobby_state(const Json& payload);
    void _on_loadout_changed(const Json& payload);
    void _set_spectator_count(int count);

    Json _last_match_start = Json::object();
    bool _holding_gameplay_messages = false;
    std::vector<std::pair<Op, Json>> _held_gameplay_messages;
    std::int64_t _motion_last_send_ms = -100'000; ///< long ago, so that the first style is sent at once
    bool _motion_send_pending = false;
    bool _expecting_spectate_snapshot = false;
    Json _spectate_snapshot = Json::object();

    Generation _joinings;
    std::string _joining_id; ///< the match that the player is joining; "" if there is none
    std::string _ranked_matchmaker_ticket;
    bool _ranked_joining = false;
    std::string _last_join_denial, _last_disabled_message;
    bool _is_join_refused = false;
};
