#pragma once
#include "game/ludo/rules/board_config.h"
#include "server/matches/online_match.h"
#include <map>

/// Knows how strong players are. Provided by the room that ranks them; without it all are alike.
class Strengths {
public:
    virtual int strength_of(const std::string& user_id) = 0;

protected:
    ~Strengths() = default;
};

/// A private room, which begins when its host likes; `variant` is one of `FreestyleVariant`, or "".
OnlineMatch::Plan plan_of_room(int size, const std::string& variant);

/// All matches under way, and the ways into them: for whoever wants to play at once, by the code of a private room, or
/// by the search for ranked matches.
class Matches : public Object {
public:
    /// Private rooms are open again, under the same code, when the former back end has ended in the middle.
    explicit Matches(BackEnd& back_end);
    ~Matches() override { cut_ties(); }

    OnlineMatch* find(const std::string& id);
    /// The room that goes by this code; nothing when it is closed. When its match is over, whoever has played in it
    /// opens the room anew by asking for it.
    OnlineMatch* find_room(const std::string& code, const std::string& user_id);
    struct Found {
        OnlineMatch* match;
        std::string refusal; ///< in one word; then there is no match
    };
    /// Where others wait for one more player, who want to play the same; a new one when nobody does.
    Found find_quick(const std::string& user_id, OnlineMatch::Plan plan);
    /// Why he could not come into a match of that kind, were it opened for him; "" when he could.
    std::string why_not(const std::string& user_id, const OnlineMatch::Plan& plan) const;
    struct Room {
        std::string code;
        OnlineMatch* match;
    };
    Room open_room(OnlineMatch::Plan plan);
    /// Codes must not be guessed: from each address a few wrong ones at once, then one every five seconds.
    Allowances guesses{Rate{0.2, 20}};

    // Ranked: so many players of like strength who search at the same time meet, and the longer one waits, the less
    // alike. Whoever has waited long enough meets computer players.
    std::string search(Line& line, int size);
    void stop_search(const std::string& ticket);

    // A line is in one match at a time.
    /// Why not, in one word; "" when he is in.
    std::string join(Line& line, OnlineMatch& match, const std::string& watched_id = "");
    /// The same for a player whose game has ended in the middle of the match: his seat is kept as long as his line.
    std::string come_back(Line& line, OnlineMatch& match);
    void leave(const Line& line, const std::string& match_id);
    void take(const Line& line, const std::string& match_id, int op, const Json& data);

    // Another machine is to take over
    /// From now on no match begins: whoever waits for one goes on waiting here, and then there.
    void pause();
    /// How many have begun and are not over. Once there is none, the rooms are kept as they are now.
    int count_under_way();

private:
    /// What goes by a code. It outlives its matches for a while, so that their players find each other again.
    struct KnownRoom {
        std::string match_id; ///< the latest
        std::vector<std::string> people = {}; ///< who have played the last one that is over; none: nobody knows
        OnlineMatch::Plan next = {}; ///< for them
        std::int64_t kept_until = 0;
    };
    /// Whoever is sent to a quick match has a seat there until he comes, or for a while.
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
    void _bring_together();

    BackEnd& _back_end;
    std::unordered_map<std::string, std::unique_ptr<OnlineMatch>> _matches;
    std::vector<std::string> _abandoned;
    std::map<std::string, KnownRoom> _rooms; ///< by code
    std::int64_t _rooms_cleared_at = 0;
    std::vector<OpenMatch> _waiting; ///< quick matches that have not begun, oldest first
    std::unordered_map<std::string, std::int64_t> _sent; ///< when, for players who have not come since
    std::unordered_map<const Line*, std::string> _match_of_line; ///< "" when it has left
    std::vector<Search> _searches; ///< oldest first
    bool _is_paused = false;
    Alarm _clearance{_back_end, [this] { _clear_abandoned(); }};
    Alarm _end_of_patience{_back_end, [this] { _bring_together(); }};
};
