#pragma once
#include "server/base/call.h"

/// An amount that is paid or charged.
struct Worth {
    std::int64_t coins = 0, gems = 0, fragments = 0;
    std::int64_t xp = 0; ///< experience, for the season pass
    std::string item = {}; ///< the id of a good from game/shared/goods
};
/// In the form for clients.
Json as_json(const Worth& worth);

/// Keeps the ledger of all payments. Every coin moves between a player's purse and a named place, such as "shop" or
/// "match", so that all purses and places always add up to zero. All modules pay and charge here, and keep no money of
/// their own:
///
///     economy.pay(winner_id, {.coins = 180}, "stakes", match.id);
///     if (economy.charge(call.user_id(), {.gems = 500}, "pass", season_id) == Economy::REFUSED)
///         return refuse("insufficient_funds");
///     return economy.answer(call);
///
/// `place` and `reference` identify one event in a player's life. Repeating it, from another device or after a lost
/// connection, changes nothing. In a call or a MatchExtra, payments take effect together with everything else, or not
/// at all.
class Economy {
public:
    explicit Economy(BackEnd& back_end);

    enum Outcome {
        DONE,
        REPEATED, ///< it had already happened
        REFUSED, ///< the player has too little; nothing has changed
    };
    Outcome pay(const std::string& user_id, const Worth& reward, std::string_view place, std::string_view reference);
    /// If `price` has an item, the player receives it in return.
    Outcome charge(const std::string& user_id, const Worth& price, std::string_view place, std::string_view reference);
    /// Takes away the items that the player has got from this place, but no money.
    void take_back_items(const std::string& user_id, std::string_view place);
    /// Keeps a reward until the player claims it. `title` is French.
    Outcome grant(const std::string& user_id, const Worth& reward, const std::string& title, std::string_view place,
        std::string_view reference);

    /// Returns what the grant was worth, however often the player claims it, or nothing if there is none.
    std::optional<Worth> claim_grant(const std::string& user_id, const std::string& grant_id);

    /// Returns the player's coins, gems, fragments and experience. `item` is empty.
    Worth purse(const std::string& user_id);
    /// Returns the players who have any experience.
    std::vector<std::string> experienced() const;
    /// Includes the goods that everybody has.
    bool owns(const std::string& user_id, std::string_view item);

    /// Everything that the player owns and can claim, in the form for clients: `economy` and `grants`.
    Json state(const std::string& user_id);
    /// The reply to a call that has changed the player's state: the new state and `more`. The player's other devices
    /// are told, too.
    Reply answer(const Call& call, const Json& more = Json::object());
    /// Sends the state to all devices of the player, after a change without a call.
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

/// Lets another module add its part to `economy`, by the names that clients know: the season pass its tiers, missions
/// what is claimed.
class EconomyViewPart {
public:
    virtual void describe(const std::string& user_id, Json& economy) = 0;

protected:
    ~EconomyViewPart() = default;
};
