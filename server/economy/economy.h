#pragma once
#include "server/base/call.h"

/// What is paid and charged.
struct Worth {
    std::int64_t coins = 0, gems = 0, fragments = 0;
    std::int64_t xp = 0; ///< experience, for the pass
    std::string item = {}; ///< something of game/shared/goods
};
/// As games read it.
Json as_json(const Worth& worth);

/// The books. Every coin comes from a named place and goes to one, "shop" or "match"; players' purses and these places
/// always add up to nothing. All rooms pay and charge here, and keep no money of their own:
///
///     economy.pay(winner_id, {.coins = 180}, "stakes", match.id);
///     if (economy.charge(call.user_id(), {.gems = 500}, "pass", season_id) == Economy::REFUSED)
///         return refuse("insufficient_funds");
///     return economy.answer(call);
///
/// `place` and `reference` name one event in a player's life. Whoever asks for it again, on another device or after a
/// cut line, changes nothing. In a call or a MatchExtra all happens together with what else they do, or not at all.
class Economy {
public:
    explicit Economy(BackEnd& back_end);

    enum Outcome {
        DONE,
        REPEATED, ///< it had been done before
        REFUSED, ///< he has too little; nothing has happened
    };
    Outcome pay(const std::string& user_id, const Worth& reward, std::string_view place, std::string_view reference);
    /// An item in `price` is what he gets for the rest.
    Outcome charge(const std::string& user_id, const Worth& price, std::string_view place, std::string_view reference);
    /// What that place has given him is his no more; money stays where it is.
    void take_back_items(const std::string& user_id, std::string_view place);
    /// Lets a reward wait until he claims it. `title` is French.
    Outcome grant(const std::string& user_id, const Worth& reward, const std::string& title, std::string_view place,
        std::string_view reference);

    /// What that grant was worth, however often he claims it; nothing when there is none.
    std::optional<Worth> claim_grant(const std::string& user_id, const std::string& grant_id);

    /// Without an item.
    Worth purse(const std::string& user_id);
    /// Whoever has any experience.
    std::vector<std::string> experienced() const;
    /// Also what everybody has.
    bool owns(const std::string& user_id, std::string_view item);

    /// All that he has and all that waits for him, as games are told: `economy` and `grants`.
    Json state(const std::string& user_id);
    /// Answers a call that has changed it by the state and `more`. His other devices hear it, too.
    Reply answer(const Call& call, const Json& more = Json::object());
    /// Tells him on all devices, when it has changed without a call of his.
    void tell(const std::string& user_id, const Json& more = Json::object());

private:
    Outcome _move(const std::string& user_id, const Worth& change, std::string_view place, std::string_view reference);
    Outcome _enter(const std::string& user_id, const Worth& change, std::string_view place, std::string_view reference);
    bool _open_purse(const std::string& user_id);
    Json _inventory(const std::string& user_id);
    void _notify(const std::string& user_id, const Json& content, const std::string& but_session = "");

    BackEnd& _back_end;
    Database& _database;
};

/// What another room adds to `economy`, by the names that games read: the pass its tiers, missions what is claimed.
class EconomyViewPart {
public:
    virtual void describe(const std::string& user_id, Json& economy) = 0;

protected:
    ~EconomyViewPart() = default;
};
