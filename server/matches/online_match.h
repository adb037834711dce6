#pragma once
#include "server/accounts/accounts.h"
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"
#include "server/matches/match_play.h"
#include "server/matches/match_talk.h"

/// Knows who may watch whose matches. Provided by the room for friends; without it nobody may.
class SpectatorRules {
public:
    /// The reason in one word, as "spectate_not_friends"; "" when he may.
    virtual std::string why_not(const std::string& viewer_id, const std::string& player_id) = 0;

protected:
    ~SpectatorRules() = default;
};

/// A match between players, from the lobby where they wait for each other to the last word. It knows who is there and
/// on which line, and passes on what they say; what is played, and by which rules, is a `MatchPlay`.
class OnlineMatch : public Object, private GameTable, private MatchAudience {
public:
    enum class Kind { QUICK, PRIVATE, RANKED };
    struct Plan {
        Kind kind = Kind::QUICK;
        int size = 4;
        bool fills_up = true; ///< with computer players, when it begins
        int least_people = 1; ///< for whom it waits before
        PlayPlan play = {};
        std::vector<std::string> player_ids = {}; ///< who may come in; everybody when there is none
        std::string event_id = {}, table = {}; ///< for which a quick match was looked for
        // A private room
        std::string code = {};
        bool begins_when_full = true;
        std::vector<std::string> kicked_ids = {}; ///< whom its host has removed
        std::string host_id = {}; ///< "": whoever comes first
        /// These three, for the next back end.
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
    /// Or has begun. Whoever is only now told of it would come too late.
    bool is_about_to_begin() const { return has_begun() || (_is_counting_down && _alarm.seconds_left() < 1.5); }
    bool is_full() const { return int(_players.size()) >= plan.size; }
    bool has_player(const std::string& user_id) const;
    bool has_people() const;
    int player_count() const { return int(_players.size()); }
    /// Why he can't play here, in one word; "" when he can, or does already.
    std::string why_not(const std::string& user_id) const;
    std::string why_not_watch(const std::string& user_id, const std::string& player_id) const;
    bool is_watched_on(const Line& line) const;
    const MatchTalk& talk() const { return _talk; }
    const MatchPlay* play() const { return _play.get(); }
    /// This many seconds after its end, its table is cleared.
    static constexpr double TIME_TO_TALK = 600;
    bool is_over() const { return _is_over; }
    Signal<> finished;
    /// The last player has left.
    Signal<> abandoned;

    // For another match in the same room
    const std::vector<std::string>& people() const { return _people; }
    /// With all that the host has decided.
    Plan next_plan() const;
    /// It does not begin any more; whoever waits is told.
    void pause();

    // Both give why not, in one word; "" when he is in.
    std::string join(Line& line);
    std::string watch(Line& line, const std::string& player_id);
    /// For a player who has lost his line in the middle of the match.
    bool keeps_seat_of(const std::string& user_id) const { return has_begun() && !_is_over && has_player(user_id); }
    void come_back(Line& line);
    void leave(const Line& line);
    /// That line has ended. Its player may come back: the room whose last player is lost stays open for a while.
    void lose(const Line& line);
    /// Its connection is gone for now, or back: the others are told, and he what he has missed.
    void note_away(const Line& line);
    /// The match is to be cleared away: nobody's line belongs to it any more.
    void let_go();
    /// A host who invites somebody whom he has removed wants him back.
    void note_invitation(const std::string& sender_id, const std::string& user_id);
    void take(const Line& line, int op, const Json& data);

private:
    /// Whoever has said nothing for this many seconds has lost his connection, and needs a new one.
    static constexpr double PATIENCE = 4.5;

    struct Player {
        KnownPlayer known;
        Weak<Line> line; ///< nothing for a computer player
        bool is_computer = false;
        bool is_guest = false;
        bool is_away = false; ///< for so long that the others know
        int seat = -1;
        Json motion_style = nullptr;
    };
    using Players = std::vector<Player>;
    using Watchers = std::vector<Weak<Line>>;

    // Who is who
    Players::iterator _player_on(const Line& line);
    Players::iterator _player_at(int seat) { return std::ranges::find(_players, seat, &Player::seat); }
    Players::iterator _player_named(const std::string& user_id);
    const Player* _host() const;

    // online_match.cpp: what is said
    void _tell(const Weak<Line>& line, MatchOp op, const Json& data);
    void _tell_all(MatchOp op, const Json& data, const Line* but = nullptr);
    void _reject(const Player& player, MatchOp op, std::string_view reason, const Json& more = Json::object());
    void _count_watchers();
    void _show_table(const Weak<Line>& line, int seat);
    void _bring_up_to_date(const Weak<Line>& line, int seat);
    void _tell_who_is_away();
    void _refresh_profile(Player& player);
    void _take_motion_style(Player& player, const Json& data);
    /// A player goes, or has to.
    void _remove(Players::iterator player, std::string_view reason);

    // online_match_lobby.cpp
    void _lobby_changed();
    std::vector<KnownPlayer> _known_players() const;
    Json _lobby_state() const;
    void _count_down();
    void _ring();
    bool _is_somebody_away() const { return std::ranges::any_of(_players, &Player::is_away); }
    void _begin_without_absent();
    void _send_home();
    void _take_in_lobby(Player& player, MatchOp op, const Json& data);
    void _kick(const std::string& user_id);
    void _begin();
    Json _match_start() const;

    // online_match_rooms.cpp: what others add
    MatchFacts _result() const;
    bool _ask_room(const std::function<void()>& ask) const;
    void _ask_rooms(const std::function<void(MatchExtra&)>& ask) const;
    std::string _why_not_by_rooms(const std::string& user_id) const;
    void _let_rooms_describe(void (MatchExtra::*describe)(const MatchFacts&, Json&),
        std::initializer_list<const char*> expected, Json& told) const;
    bool _let_rooms_take(const Player& player, MatchOp op, const Json& data);

    // online_match_talk.cpp
    void _take_in_talk(const Line& line, const Json& data);

    // online_match_table.cpp: what is played needs to know and to say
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
    std::string _host_id = plan.host_id; ///< also while his line is lost; then whoever came first stands in for him
    std::vector<std::string> _kicked = plan.kicked_ids;

    // The match
    std::unique_ptr<MatchPlay> _play;
    std::vector<std::string> _people; ///< who have begun it, also those who have left
    std::vector<MatchFacts::Player> _left; ///< before its end
    std::int64_t _began_at_ms = 0;
    bool _is_over = false;

    Alarm _alarm{_back_end, [this] { _ring(); }}; ///< for the lobby, and for the talk after the end
    Alarm _roll_call{_back_end, [this] { _tell_who_is_away(); }};
};
