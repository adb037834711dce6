#pragma once
#include "server/accounts/accounts.h"
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"
#include "server/matches/match_play.h"
#include "server/matches/match_talk.h"

/// Knows who may watch whose matches, or hear of their victories. Provided by the module for friends; without it,
/// nobody may watch.
class SpectatorRules {
public:
    /// Returns the reason as a code, such as "spectate_not_friends", or "" if the viewer may watch.
    virtual std::string why_not(const std::string& viewer_id, const std::string& player_id) = 0;
    /// True if everybody may read on the home screen that the player has won.
    virtual bool announces_victories_of(const std::string& player_id) = 0;

protected:
    ~SpectatorRules() = default;
};

/// A match between players, from the lobby in which they wait for each other to the time after its end. It knows who
/// takes part and on which line, and passes on their messages. The game itself with its rules is a `MatchPlay`.
class OnlineMatch : public Object, private GameTable, private MatchAudience {
public:
    enum class Kind { QUICK, PRIVATE, RANKED };
    struct Plan {
        Kind kind = Kind::QUICK;
        int size = 4;
        bool fills_up = true; ///< computer players take the empty seats when the match begins
        int least_people = 1; ///< the match waits for so many people before it begins
        PlayPlan play = {};
        std::vector<std::string> player_ids = {}; ///< the only players who may join; empty if everybody may
        std::string event_id = {}, table = {}; ///< what a quick match was searched for
        // For private rooms
        std::string code = {};
        bool begins_when_full = true;
        std::vector<std::string> kicked_ids = {}; ///< players whom the host has removed
        std::string host_id = {}; ///< "": the first player who comes
        /// The last three settings as JSON, for the next back end.
        Json wishes() const;
        void take_wishes(const Json& wishes);
    };
    OnlineMatch(BackEnd& back_end, std::string id, Plan plan);
    ~OnlineMatch() override;

    const std::string id;
    const Plan plan;

    std::string_view mode() const;
    MatchFacts facts() const;
    bool has_begun() const { return _play != nullptr; }
    /// True if the match has begun, or begins so soon that players who are sent there now would come too late.
    bool is_about_to_begin() const { return has_begun() || (_is_counting_down && _alarm.seconds_left() < 1.5); }
    bool is_full() const { return int(_players.size()) >= plan.size; }
    bool has_player(const std::string& user_id) const;
    bool has_people() const;
    int player_count() const { return int(_players.size()); }
    /// Returns why the player can't play here, as a code, or "" if they can or already do.
    std::string why_not(const std::string& user_id) const;
    std::string why_not_watch(const std::string& user_id, const std::string& player_id) const;
    bool is_watched_on(const Line& line) const;
    const MatchTalk& talk() const { return _talk; }
    const MatchPlay* play() const { return _play.get(); }
    /// The match is deleted this many seconds after its end.
    static constexpr double KEPT_AFTER_END = 600;
    bool is_over() const { return _is_over; }
    Signal<> finished;
    /// Emitted when the last player has left.
    Signal<> abandoned;

    // For the next match in the same room
    const std::vector<std::string>& people() const { return _people; }
    /// Includes everything that the host has decided.
    Plan next_plan() const;
    /// Keeps the match from beginning, and tells the players who wait for it.
    void pause();

    // Both return the reason for a refusal as a code, or "" if the line has joined.
    std::string join(Line& line);
    std::string watch(Line& line, const std::string& player_id);
    /// True if a player who has lost their line in the middle of the match can come back.
    bool keeps_seat_of(const std::string& user_id) const { return has_begun() && !_is_over && has_player(user_id); }
    void come_back(Line& line);
    void leave(const Line& line);
    /// Call this when a line has ended. Its player may come back: a private room whose last player is lost stays open
    /// for a while.
    void lose(const Line& line);
    /// Call this when a line has lost its connection or has got a new one. The others are told, and a player who is
    /// back is sent what they have missed.
    void note_away(const Line& line);
    /// Call this before the match is deleted: its lines don't belong to it any more.
    void release_lines();
    /// A player whom the host has removed may join again if the host invites them.
    void note_invitation(const std::string& sender_id, const std::string& user_id);
    void take(const Line& line, int op, const Json& data);

private:
    /// A connection counts as lost after so many seconds of silence, and the player needs a new one.
    static constexpr double PATIENCE = 4.5;

    struct Player {
        KnownPlayer profile;
        Weak<Line> line; ///< null for a computer player
        bool is_computer = false;
        bool is_guest = false;
        bool is_away = false; ///< for so long that the others have been told
        int seat = -1;
        Json motion_style = nullptr;
    };
    using Players = std::vector<Player>;
    using Watchers = std::vector<Weak<Line>>;

    // Finding players
    Players::iterator _player_on(const Line& line);
    Players::iterator _player_at(int seat) { return std::ranges::find(_players, seat, &Player::seat); }
    Players::iterator _player_named(const std::string& user_id);
    const Player* _host() const;

    // online_match.cpp: messages
    void _tell(const Weak<Line>& line, MatchOp op, const Json& data);
    void _tell_all(MatchOp op, const Json& data, const Line* but = nullptr);
    void _reject(const Player& player, MatchOp op, std::string_view reason, const Json& more = Json::object());
    void _tell_watcher_count();
    void _show_table(const Weak<Line>& line, int seat);
    void _bring_up_to_date(const Weak<Line>& line, int seat);
    void _tell_who_is_away();
    void _refresh_profile(Player& player);
    void _take_motion_style(Player& player, const Json& data);
    /// Removes a player who leaves or has to leave.
    void _remove(Players::iterator player, std::string_view reason);

    // online_match_lobby.cpp
    void _lobby_changed();
    std::vector<KnownPlayer> _known_players() const;
    Json _lobby_state() const;
    void _count_down();
    void _ring();
    bool _is_somebody_away() const { return std::ranges::any_of(_players, &Player::is_away); }
    void _begin_without_absent();
    void _remove_unawaited();
    void _take_in_lobby(Player& player, MatchOp op, const Json& data);
    void _kick(const std::string& user_id);
    void _begin();
    Json _match_start() const;

    // online_match_extras.cpp: what other modules add
    MatchFacts _result() const;
    bool _ask_extra(const std::function<void()>& ask) const;
    void _ask_extras(const std::function<void(MatchExtra&)>& ask) const;
    std::string _why_not_by_extras(const std::string& user_id) const;
    void _let_extras_describe(void (MatchExtra::*describe)(const MatchFacts&, Json&),
        std::initializer_list<const char*> expected, Json& message) const;
    bool _let_extras_take(const Player& player, MatchOp op, const Json& data);

    // online_match_talk.cpp
    void _take_chat(const Line& line, const Json& data);

    // online_match_table.cpp: what the game itself uses
    Seats seats() const override;
    bool is_computer(int seat) const override;
    void tell(int seat, MatchOp op, const Json& data) override;
    void tell(const std::string& user_id, MatchOp op, const Json& data) override;
    void tell_all(MatchOp op, const Json& data) override { _tell_all(op, data); }
    void tell_each(MatchOp op, const std::function<Json(int viewer_seat)>& seen_by) override;
    void reject(int seat, MatchOp op, std::string_view reason, const Json& more) override;
    void remove(int seat, const char* reason) override;
    void finish() override;

    BackEnd& _back_end;
    Players _players; ///< in the order of their seats
    Watchers _watchers;
    MatchTalk _talk{_back_end};

    // The lobby
    bool _is_counting_down = false, _is_paused = false;
    bool _begins_when_full = plan.begins_when_full;
    /// Also while the host's line is lost. Meanwhile, the player who came first acts as host.
    std::string _host_id = plan.host_id;
    std::vector<std::string> _kicked = plan.kicked_ids;

    // The match
    std::unique_ptr<MatchPlay> _play;
    std::vector<std::string> _people; ///< all who were there when the match began, including those who have left
    std::vector<MatchFacts::Player> _left; ///< those who left before the end
    std::int64_t _began_at_ms = 0;
    bool _is_over = false;

    Alarm _alarm{_back_end, [this] { _ring(); }}; ///< for the lobby, and for the time after the end
    Alarm _away_notice{_back_end, [this] { _tell_who_is_away(); }};
};
