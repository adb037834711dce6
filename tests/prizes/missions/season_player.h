#pragma once
#include "server/economy/economy.h"
#include "tests/connections/online/match_table.h"

/// How a player spends a season.
struct SeasonHabits {
    std::array<int, 7> matches{}; ///< for each day of the week, from Monday on
    bool has_premium = false;
    bool watches_ads = false;
    int club_size = 0, club_active = 0; ///< the number of members, and how many of them play as often as the player
    bool meets_friends = false; ///< plays with the same three friends, in a private room
    bool has_second_phone = false; ///< always plays against the player's own second phone, which lets the player win
    bool has_rivals = true; ///< ten players compete for the first places of each weekend cup
};

/// Plays through a season as the game allows it. The device counts what the player does, and a back end pays all
/// rewards. All opponents are as strong as the player.
class SeasonPlayer : public TablePlayer {
public:
    SeasonPlayer(const SeasonHabits& habits, std::uint64_t seed);

    /// Begins on Monday, 4 January 2027.
    void live(int days);
    /// Plays a whole match on the back end, against computer players.
    void play_online(bool is_private);

    Worth purse() { return _back_end().part<Economy>().purse(manager->get_user_id()); }
    int coins_from(const char* place) { return _in_books("COALESCE(SUM(coins), 0)", place); }
    int looks_from(const char* place) { return _in_books("COUNT(DISTINCT NULLIF(item, ''))", place); }
    int matches = 0, wins = 0;

private:
    BackEnd& _back_end() { return network.back_end(); }
    int _in_books(const char* column, const char* place);
    template <class T> T _done(const Task<T>& task);
    Json _ask(const char* name, const Json& with = Json::object());

    void _wake_up(int day);
    void _buy_premium();
    void _join_club();

    // Simulated matches: the device plays all seats, and the back end is told the result.
    struct Occasion {
        OnlineMatchType::Kind kind;
        std::string event_id;
        int size;
    };
    Occasion _choose_match(int weekday);
    void _play(const Occasion& occasion);
    bool _move();
    void _tell_of_barriers();
    void _note_end(const std::string& user_id, const Occasion& occasion, bool has_won);
    void _play_computer();
    void _let_regulars_play();

    // Rewards
    void _spin_wheel();
    void _watch_ad(const Json& purpose);
    void _watch_ad_for_spin();
    void _claim_all();
    void _claim_events();
    void _open_chests();

    const SeasonHabits _habits;
    std::vector<std::string> _strangers, _mates, _regulars;
    std::array<Ids, 4> _barriers;
    SeededCup _cup{7};
    Random _random;
    int _asked = 0; ///< the number of the last match or request
};
