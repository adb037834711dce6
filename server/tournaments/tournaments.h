#pragma once
#include "game/shared/identity/notification_code.h"
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"
#include "server/tournaments/rounds.h"

/// All tournaments of players: their members, and how each goes on by itself until its podium is known and its pot is
/// paid.
///
/// Players pay when they join. The pot goes to the first three if at least four players have really taken part;
/// otherwise everybody gets their fee back.
class Tournaments final : public MatchExtra {
public:
    explicit Tournaments(BackEnd& back_end);

    // Finding tournaments
    std::optional<Tournament> find(const std::string& id) const;
    std::optional<Tournament> find_by_code(const std::string& code) const;
    /// Latest first.
    std::vector<Tournament> organized_by(const std::string& user_id) const;
    std::vector<Tournament> joined_by(const std::string& user_id) const;
    /// Public tournaments that aren't over, the next one first. If there are too many, those of partners come before
    /// others, and then those that begin at about this time.
    std::vector<Tournament> open_to_all() const;

    // Members
    struct Member {
        std::string user_id;
        std::string device; ///< the hash of the player's phone; "" if it isn't known
        bool is_present = false; ///< the player has checked in shortly before the first round
        int place = 0; ///< once the tournament is over
        int prize = 0; ///< coins
    };
    /// In the order in which they joined; once the podium is known, best first.
    std::vector<Member> members(const Tournament& tournament) const { return _members(tournament, false); }
    /// The best players, once the podium is known.
    std::vector<Member> first_ones(const Tournament& tournament, int most) const
    {
        return _members(tournament, false, 1, most);
    }
    std::optional<Member> member(const Tournament& tournament, const std::string& user_id) const;
    /// Also true for players who have left after the beginning: they may come back without paying again.
    bool has_paid(const Tournament& tournament, const std::string& user_id) const;
    int member_count(const Tournament& tournament) const;
    int present_count(const Tournament& tournament) const;
    /// True if the player has hardly ever played. Such accounts can be made by the dozen.
    bool is_newcomer(const std::string& user_id) const;

    /// Creates a tournament, which its organiser joins. Returns nothing if the organiser can't pay the fee.
    std::optional<Tournament> found(Tournament plan, const std::string& device);
    /// Returns false if the player can't pay the fee.
    bool join(const Tournament& tournament, const std::string& user_id, const std::string& device);
    /// Before the beginning, the player gets the fee back. Returns true if there was one.
    bool leave(const Tournament& tournament, const std::string& user_id);
    void check_in(const Tournament& tournament, const std::string& user_id);
    /// Everybody gets their fee back. `state` is CANCELLED or WITHDRAWN.
    void call_off(Tournament tournament, Tournament::State state, const std::string& reason = "");

    static constexpr char PLACE[] = "tournaments"; ///< in the ledger

    Rounds& rounds() { return _rounds; }
    /// Emitted when the members or the stage of any tournament have changed.
    Signal<> changed;
    /// Emitted when a tournament's podium is known.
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
    /// Tournaments that have to go on by then, in Unix seconds.
    std::vector<Tournament> _due(std::int64_t time) const;
    void _store(const Tournament& tournament);
    std::int64_t _now() const { return _back_end.clock.unix_seconds(); }

    // tournament_course.cpp
    bool _is_complete(const Tournament& tournament) const;
    void _recover();
    void _go_on();
    void _set_alarm();
    void _go_on_with(Tournament tournament);
    void _begin_round(Tournament& tournament);
    struct Result {
        std::vector<Member> order; ///< best first
        std::size_t qualified = 0, taken_part = 0; ///< how many players at the beginning of `order`
        std::vector<Member> gone; ///< players who were qualified as well, and have left since
    };
    Result _result_of(const Tournament& tournament) const;
    void _finish(Tournament& tournament);
    void _pay_prizes(const Tournament& tournament, const Result& result);
    void _refund_all(const Tournament& tournament);
    void _refund_some();
    void _refund(const Tournament& tournament, const std::string& user_id, const std::string& entry);
    void _tell(const Tournament& tournament, const std::string& user_id, const char* subject,
        NotificationCode code = NotificationCode::EVENT, Json content = Json::object());
    void _give_title(const Tournament& tournament, const std::string& user_id, const std::string& title);

    std::string _why_not_in_round(const Tournament& tournament, const MatchFacts& match, const Member& player) const;
    void _forget_match(const MatchFacts& match);
    bool _is_playing(const Tournament& tournament, const std::string& user_id) const;
    void _end_vain_wait(Tournament tournament, const std::string& user_id);
    void _end_if_decided(Tournament& tournament);
    static constexpr char HAS_WAITED[] = "« %s » : ton adversaire n'est pas venu, ce tour est à toi";

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
    Rounds _rounds;
    std::map<std::string, std::set<std::string>> _matches; ///< matches in progress or about to begin, by tournament
    bool _has_recovered = false;
    Alarm _next_step{_back_end, [this] { _go_on(); }};
    Alarm _next_refunds{_back_end, [this] { _refund_some(); }};
};
