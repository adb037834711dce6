#pragma once
#include "game/shared/identity/notification_code.h"
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"
#include "server/tournaments/rounds.h"

/// All tournaments of players: who is in, and how each goes on by itself until its podium stands and its pot is paid.
///
/// Whoever comes in pays at once; the pot goes to the first three when four or more have really taken part, and else
/// back.
class Tournaments final : public MatchExtra {
public:
    explicit Tournaments(BackEnd& back_end);

    // Which there are
    std::optional<Tournament> find(const std::string& id) const;
    std::optional<Tournament> find_by_code(const std::string& code) const;
    /// The latest first.
    std::vector<Tournament> organized_by(const std::string& user_id) const;
    std::vector<Tournament> joined_by(const std::string& user_id) const;
    /// Those that anybody may join and that aren't over, the next one first. When there are too many: all of partners,
    /// and of the others those that begin about now.
    std::vector<Tournament> open_to_all() const;

    // Who is in
    struct Member {
        std::string user_id;
        std::string device; ///< the print of his phone; "" when it isn't known
        bool is_present = false; ///< he has said so shortly before the first round
        int place = 0; ///< once it is over
        int prize = 0; ///< coins
    };
    /// In the order in which they came; once its podium stands, the first one first.
    std::vector<Member> members(const Tournament& tournament) const { return _members(tournament, false); }
    /// Once its podium stands.
    std::vector<Member> first_ones(const Tournament& tournament, int most) const
    {
        return _members(tournament, false, 1, most);
    }
    std::optional<Member> member(const Tournament& tournament, const std::string& user_id) const;
    int member_count(const Tournament& tournament) const;
    int present_count(const Tournament& tournament) const;
    /// He has hardly ever played. Such accounts can be made by the dozen.
    bool is_newcomer(const std::string& user_id) const;

    /// With its organiser in it. Nothing when he can't pay.
    std::optional<Tournament> found(Tournament plan, const std::string& device);
    /// False when he can't pay.
    bool join(const Tournament& tournament, const std::string& user_id, const std::string& device);
    /// Before it begins, he has his fee back; true when there was one.
    bool leave(const Tournament& tournament, const std::string& user_id);
    void check_in(const Tournament& tournament, const std::string& user_id);
    /// Everybody has his fee back. `state` is CANCELLED or WITHDRAWN.
    void call_off(Tournament tournament, Tournament::State state, const std::string& reason = "");

    static constexpr char PLACE[] = "tournaments"; ///< in the books

    Rounds& rounds() { return _rounds; }
    /// Who is in one, or how far it is.
    Signal<> changed;
    /// Its podium stands.
    Signal<Tournament> finished;

    // tournament_matches.cpp
    bool has_event(const std::string& event_id) override { return find(event_id).has_value(); }
    int people_for(const std::string& event_id) override { return find(event_id) ? 2 : 1; }
    std::vector<std::string> party_for(const std::string& event_id, const std::string& user_id) override;
    std::string why_not(const MatchFacts& match, const std::string& user_id) override;
    void describe_lobby(const MatchFacts& match, Json& lobby_state) override;
    void begins(const MatchFacts& match) override;
    void ended(const MatchFacts& match) override;

private:
    template <class... Values>
    std::vector<Tournament> _all(const std::string& condition, const Values&... values) const;
    std::vector<Member> _members(
        const Tournament& tournament, bool have_left, int first_place = 0, int last_place = INT_MAX) const;
    /// With whom something has to happen by then, in Unix seconds.
    std::vector<Tournament> _due(std::int64_t time) const;
    void _store(const Tournament& tournament);
    std::int64_t _now() const { return _back_end.clock.unix_seconds(); }

    // tournament_course.cpp
    bool _waits_for_nobody(const Tournament& tournament) const;
    void _recover();
    double _doubt_left();
    void _go_on();
    void _set_alarm();
    void _go_on_with(Tournament tournament);
    void _begin_round(Tournament& tournament);
    struct Result {
        std::vector<Member> order; ///< the first one first
        std::size_t qualified = 0, taken_part = 0; ///< how many of the first ones
        std::vector<Member> gone; ///< were qualified, too, and have left since
    };
    Result _result_of(const Tournament& tournament) const;
    void _finish(Tournament& tournament);
    void _pay_prizes(const Tournament& tournament, const Result& result);
    void _send_all_home(const Tournament& tournament);
    void _send_some_home();
    void _send_home(const Tournament& tournament, const std::string& user_id, const std::string& entry);
    void _tell(const Tournament& tournament, const std::string& user_id, const char* subject,
        NotificationCode code = NotificationCode::EVENT, Json content = Json::object());
    void _give_title(const Tournament& tournament, const std::string& user_id, const std::string& title);

    std::string _why_not_in_round(const Tournament& tournament, const MatchFacts& match, const Member& player) const;
    void _forget_match(const MatchFacts& match);
    void _spare_waiting(Tournament tournament, const std::string& user_id);
    void _end_if_decided(Tournament& tournament);
    static constexpr char HAS_WAITED[] = "« %s » : ton adversaire n'est pas venu, ce tour est à toi";

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
    Rounds _rounds;
    std::map<std::string, std::set<std::string>> _played; ///< matches under way or about to begin, by tournament
    bool _has_recovered = false;
    std::int64_t _began_at = 0, _in_doubt_until = 0; ///< by the machine's clock; by the back end's, in seconds
    Alarm _next_step{_back_end, [this] { _go_on(); }};
    Alarm _next_way_home{_back_end, [this] { _send_some_home(); }};
};
