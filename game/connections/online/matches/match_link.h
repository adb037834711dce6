#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/match/online_match_type.h"

/// The player's part in online matches: how he gets into one and out of it, what he wishes for there, and what the
/// match tells him, which is announced on GameEvents.
///
/// From the start of a match on, what happens in it waits until the match scene is ready to show it.
class MatchLink : public BackendTransport, public MatchServer {
public:
    using Op = MatchOp;
    static constexpr int MAX_QUICK_MATCH_PLAYERS = 4, MOTION_SEND_INTERVAL_MS = 500;
    static constexpr double SPECTATE_SNAPSHOT_TIMEOUT_SEC = 5;
    static constexpr char SUPPORTED_FREESTYLE_VARIANTS[] = "arsenal,runner";

    // The match to which the socket belongs
    std::string match_id; ///< empty: none
    OnlineMatchType::Kind match_kind = OnlineMatchType::UNKNOWN;
    std::string match_event_id;
    std::string private_match_code;
    int local_seat = -1;
    Json last_match_start() const override { return _last_match_start; }
    /// For a spectator, who begins in the middle.
    void set_match_start(Json start) { _last_match_start = std::move(start); }
    void announce_match_start() const;
    /// Who plays on which seat, computers included; nobody before the match begins.
    std::map<std::string, int> seat_of_user() const;
    Json last_lobby_state = Json::object();
    int spectator_count = 0;
    int ranked_party_size = MAX_QUICK_MATCH_PLAYERS; ///< of the last ranked search
    /// The same already while the player is on his way into it: messages of it may come before he is there.
    const std::string& coming_match_id() const { return _joining_id.empty() ? match_id : _joining_id; }
    bool is_connected_to_match() const { return is_socket_connected() && !match_id.empty(); }
    bool is_bot_seat(int seat) const;
    bool is_bot_user_id(const std::string& user_id) const;
    /// Empty when nothing is at stake.
    Json get_match_stake() const;
    /// He is in: what came of the match before was sent while he was on his way.
    Signal<> match_joined;
    Signal<> match_left;
    Signal<int> spectator_count_changed;

    // Getting into a match. Whoever leaves meanwhile is not in it afterwards.
    struct Joined {
        bool ok = false;
        std::string error; ///< "no_socket" when there was no answer
    };
    Task<bool> find_quick_match_async(
        int party_size = MAX_QUICK_MATCH_PLAYERS, std::string event_id = "", std::string table = "");
    /// Gives the room's code; "" when there is none.
    Task<std::string> create_private_match_async(int size = MAX_QUICK_MATCH_PLAYERS, Json scenario = Json::object(),
        std::string variant = "", bool dev_bots = false);
    Task<Joined> join_match_by_code_async(std::string code);
    Task<Joined> join_match_by_id_async(
        std::string target_match_id, OnlineMatchType::Kind kind = OnlineMatchType::PRIVATE);
    /// True when the search has begun; `net_ranked_matched` tells when it has found a match.
    Task<bool> find_ranked_match_async(int party_size = MAX_QUICK_MATCH_PLAYERS);
    bool is_searching_ranked() const { return !_ranked_matchmaker_ticket.empty() || _ranked_joining; }
    Task<> cancel_ranked_queue_async();
    /// Why it did not work, for the player; told once.
    std::string take_join_error_message(const std::string& fallback);
    Task<> leave_match_async();

    struct Watched {
        bool ok = false;
        std::string error; ///< for the player
        Json snapshot = Json::object();
    };
    Task<Watched> spectate_async(std::string spectate_match_id, std::string target_user_id);
    /// Back to the player's seat, after his game was ended in the middle of the match. Gives what `enter_match_again`
    /// wants, null when his seat is gone; until then he may be anywhere. Whoever asks again hears how the match stands.
    Task<Json> return_to_match_async(std::string former_match_id, OnlineMatchType::Kind kind, std::string event_id);

    // What the player wishes for. Without a match nothing leaves the device.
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
    bool send_reaction(const std::string& id, int target = -1);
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
    Signal<int, std::string> intent_built; ///< its number and exact text, also when nothing can be sent

    bool consume_energy() override;
    void leave_match() override { leave_match_async(); }
    /// The match scene is ready to show what has happened.
    void release_gameplay_messages() override;

protected:
    virtual void send_to_match(const Json& message) = 0;
    /// Whoever is in a match with others wants to know soon when the line is dead.
    virtual void watch_line(bool closely) = 0;
    /// Before something depends on the line: whether it works, or another one does by now.
    virtual Task<bool> confirm_line_async() = 0;
    /// The same as a call over the socket; `late` hears of a success that nobody waits for any more.
    virtual Task<BackendAnswer> late_call_async(
        std::string name, Json with, std::function<void(const BackendAnswer&)> late) = 0;

    void _on_received_match_state(const Json& message);
    Task<> _on_received_matchmaker_matched(Json message);
    void _on_socket_lost();
    void _forget_match();
    void _drop_held_gameplay_messages();

private:
    // match_link_joining.cpp
    Generation::Run _begin_joining();
    Task<Json> _ask(std::string id, Json payload, std::string context);
    Task<bool> _join(std::string id, OnlineMatchType::Kind kind, Generation::Run joining, std::string context,
        Json how = {{"freestyle", SUPPORTED_FREESTYLE_VARIANTS}});
    /// The match as it stands; null when he is not in.
    Task<Json> _join_under_way(
        std::string id, OnlineMatchType::Kind kind, Generation::Run joining, std::string context, Json how);
    void _send_leave(const std::string& id);
    bool _note_feature_disabled(const Json& reply);
    void _note_join_failure(const BackendAnswer& answer, const std::string& context);

    // match_link_intents.cpp
    bool _send(Op op, const std::string& data, bool tells = true);
    Task<> _flush_motion_style(double wait);

    // match_link.cpp
    void _take_match_start(const Json& start);
    void _hold();
    void _apply_motion_styles(const Json& start);
    static void _apply_match_freestyle(const Json& start);
    void _emit_gameplay_message(Op op, const Json& payload);
    static void _reject(const Json& payload);
    void _take_lobby_state(const Json& payload);
    void _on_loadout_changed(const Json& payload);
    void _set_spectator_count(int count);

    Json _last_match_start = Json::object();
    bool _holding_gameplay_messages = false;
    std::vector<std::pair<Op, Json>> _held_gameplay_messages;
    std::int64_t _motion_last_send_ms = -100'000;
    bool _motion_send_pending = false;
    bool _expecting_spectate_snapshot = false;
    Json _spectate_snapshot = Json::object();

    Generation _joinings;
    std::string _joining_id; ///< its messages may come before the answer does
    std::string _ranked_matchmaker_ticket;
    bool _ranked_joining = false;
    std::string _last_join_denial, _last_disabled_message;
    bool _is_join_refused = false; ///< else no answer came, or he has gone elsewhere
};
