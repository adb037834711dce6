#pragma once
#include "game/ludo/rules/board_config.h"
#include "server/matches/online_match.h"
#include <map>

/// Knows how strong players are. Provided by the module that ranks them; without it all players count as equal.
class Strengths {
public:
    virtual int strength_of(const std::string& user_id) = 0;

protected:
    ~Strengths() = default;
};

/// The plan of a private room, which begins when its host decides. `variant` is one of `FreestyleVariant`, or "".
OnlineMatch::Plan plan_of_room(int size, const std::string& variant);

/// All current matches, and the ways to join them: quick matches for players who want to play at once, private rooms by
/// their code, and the search for ranked matches.
class Matches : public Object {
public:
    /// Reopens the private rooms that were open when the previous back end ended, with the same codes.
    explicit Matches(BackEnd& back_end);
    ~Matches() override { cut_ties(); }

    OnlineMatch* find(const std::string& id);
    /// Returns the match in the room with this code, or null if the room is closed. If the match is over, a player who
    /// has taken part in it reopens the room by this call.
    OnlineMatch* find_room(const std::string& code, const std::string& user_id);
    struct Found {
        OnlineMatch* match;
        std::string refusal; ///< a code; if it isn't empty, there is no match
    };
    /// Returns a match that waits for one more player and is what this player wants to play, or a new match.
    Found find_quick(const std::string& user_id, OnlineMatch::Plan plan);
    /// Returns why the player couldn't join a new match of that kind, or "" if they could.
    std::string why_not(const std::string& user_id, const OnlineMatch::Plan& plan) const;
    struct Room {
        std::string code;
        OnlineMatch* match;
    };
    Room open_room(OnlineMatch::Plan plan);
    /// Prevents guessing of codes: each address may try 20 wrong ones at once, then one every five seconds.
    Allowances guesses{Rate{0.2, 20}};

    // Ranked matches: players of similar strength who search at the same time meet. The longer a player waits, the
    // larger the difference may be. After some time, computer players take the remaining seats.
    /// Returns a ticket for `stop_search`. The line is told when a match is found.
    std::string search(Line& line, int size);
    void stop_search(const std::string& ticket);

    // A line is in one match at a time.
    /// Returns why the player can't join, as a code, or "" if they have joined. If `watched_id` is given, they join as
    /// a spectator of that player.
    std::string join(Line& line, OnlineMatch& match, const std::string& watched_id = "");
    /// The same for a player whose game ended in the middle of the match. The seat is kept as long as the player's
    /// line.
    std::string come_back(Line& line, OnlineMatch& match);
    void leave(const Line& line, const std::string& match_id);
    void take(const Line& line, const std::string& match_id, int op, const Json& data);

    // Handing over to another server
    /// From now on no match begins. Players who wait for one go on waiting here, and then on the other server.
    void pause();
    /// Returns the number of matches in progress. Once there is none, also stores the current settings of the private
    /// rooms.
    int count_under_way();

private:
    // All times are in milliseconds of the back end's clock.
    /// A private room. It outlives its matches for a while, so that their players can meet again.
    struct KnownRoom {
        std::string match_id; ///< the latest
        std::vector<std::string> people = {}; ///< who played the last finished match; empty if that isn't known
        OnlineMatch::Plan next = {}; ///< for their next match
        std::int64_t kept_until = 0;
    };
    /// A quick match that waits for players. Those who are sent there have a seat until they come, or for a while.
    struct OpenMatch {
        struct Expected {
            std::string user_id;
            std::int64_t until = 0;
        };
        std::string match_id;
        std::vector<Expected> expected = {};
    };
    struct Search {
        std::string ticket;
        Weak<Line> line;
        int size = 4;
        int strength = 0;
        std::int64_t since = 0;
    };

    OnlineMatch& _open(OnlineMatch::Plan plan);
    OnlineMatch& _open(const std::string& id, OnlineMatch::Plan plan);
    void _reopen_rooms();
    void _forget_room(const std::string& match_id);
    void _clear_abandoned();
    bool _suits(const OpenMatch& open, const std::string& user_id, const OnlineMatch::Plan& plan);
    void _note_joined(Line& line, const OnlineMatch& match);
    void _note_closed(const Line& line);
    void _keep_room(const OnlineMatch& match);
    bool _may_meet(const std::vector<Search>& group, const std::string& user_id) const;
    std::vector<Search> _group_around(const Search& first) const;
    void _group_searches();

    BackEnd& _back_end;
    std::unordered_map<std::string, std::unique_ptr<OnlineMatch>> _matches;
    std::vector<std::string> _abandoned;
    std::map<std::string, KnownRoom> _rooms; ///< by code
    std::int64_t _rooms_cleared_at = 0;
    std::vector<OpenMatch> _waiting; ///< quick matches that have not begun, oldest first
    /// When players were sent to a match that they haven't joined yet.
    std::unordered_map<std::string, std::int64_t> _sent;
    std::unordered_map<const Line*, std::string> _match_of_line; ///< "" after the line has left its match
    std::vector<Search> _searches; ///< oldest first
    bool _is_paused = false;
    Alarm _clearance{_back_end, [this] { _clear_abandoned(); }};
    Alarm _next_grouping{_back_end, [this] { _group_searches(); }};
};
