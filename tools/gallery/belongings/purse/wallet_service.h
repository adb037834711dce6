#pragma once
#include "engine/base/json.h"

/// The money in a purse.
class WalletService {
public:
    enum Currency { COINS, GEMS, FRAGMENTS };
    /// Returns the name that files use, such as "coins".
    static std::string key_of(Currency currency);
    /// Returns COINS for unknown names.
    static Currency currency_of(std::string_view key);

    std::int64_t coins = 0, gems = 0, fragments = 0;

    std::int64_t get_balance(Currency currency = COINS) const;
    bool can_afford(std::int64_t amount, Currency currency = COINS) const { return amount <= get_balance(currency); }
    void credit(std::int64_t amount, Currency currency = COINS) { adjust_raw(currency, amount); }
    /// Returns false and changes nothing if the balance is too low.
    bool debit(std::int64_t amount, Currency currency = COINS);
    /// Adds `delta` without any check.
    void adjust_raw(Currency currency, std::int64_t delta);

    Json to_dict() const;
    void load_from_dict(const Json& saved);
};
