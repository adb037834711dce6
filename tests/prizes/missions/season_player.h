#pragma once
#include "server/economy/economy.h"
#include "tests/connections/online/match_table.h"

/// How somebody lives a season.
struct SeasonHabits {
    std::array<int, 7> matches{}; ///< of a week, from Monday on
    bool has_premium = false;
    bool watches_ads = false;
    int club_size = 0, club_active = 0; ///< members, and how many of them play as often as he does
    bool meets_friends = false; ///< always the same three, in a private room
    bool has_second_phone = false; ///< against which he always plays, and which lets him win
    bool has_rivals = true; ///< ten who play for the first places of each weekend's cup
};

/// Somebody who lives a season as the game lets him: what he does is counted on his device, and all that it brings is
/// claimed from a back end of his own. The others are as strong as he is.
class SeasonPlayer : public TablePlayer {
public:
    SeasonPlayer(const SeasonHabits& habits, std::uint64_t seed);

    /// From Monday the 4th of January 2027 on.
    void live(int days);
    /// Plays a match to its end at the back end, against computer players.
    void play_online(bool is_private);

    Worth purse() { return _back_end().part<Economy>().purse(manager->get_user_id()); }
    int coins_from(const char* place) { return _in_books("COALESCE(SUM(coins), 0)", place); }
    int looks_from(const char* place) { return _in_books("COUNT(DISTINCT NULLIF(item, ''))", place); }
    int matches = 0, wins = 0;

private:
    BackEnd& _back_end() { return network.back_end(); }
    int _in_books(const char* what, const char* place);
    template <class T> T _done(const Task<T>& task);
    Json _ask(const char* name, const Json& with = Json::object());

    void _wake_up(int day);
    void _buy_premium();
    void _join_club();

    // Matches that are over at once: the device plays all seats, and the back end is told how it went.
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

    // What it brings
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
    int _asked = 0; ///< number of the last match or wish
};
