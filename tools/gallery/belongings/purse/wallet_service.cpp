/*
 * Holds three balances and translates between currencies and their names. Whatever is neither gems
 * nor fragments is treated as coins.
 */
#include "tools/gallery/belongings/purse/wallet_service.h"

std::string WalletService::key_of(Currency currency)
{
    return currency == GEMS ? "gems" : currency == FRAGMENTS ? "fragments" : "coins";
}

WalletService::Currency WalletService::currency_of(std::string_view key)
{
    return key == "gems" ? GEMS : key == "fragments" ? FRAGMENTS : COINS;
}

std::int64_t WalletService::get_balance(Currency currency) const
{
    return currency == GEMS ? gems : currency == FRAGMENTS ? fragments : coins;
}

bool WalletService::debit(std::int64_t amount, Currency currency)
{
    // With a balance of 50, a debit of 50 succeeds and leaves 0, while one of 51 fails.
    if (!can_afford(amount, currency))
        return false;
    adjust_raw(currency, -amount);
    return true;
}

// The conditional yields the chosen member itself, so `+=` changes it in place, even to below 0.
void WalletService::adjust_raw(Currency currency, std::int64_t delta)
{
    (currency == GEMS ? gems : currency == FRAGMENTS ? fragments : coins) += delta;
}

Json WalletService::to_dict() const
{
    return {{"coins", coins}, {"gems", gems}, {"fragments", fragments}};
}

void WalletService::load_from_dict(const Json& saved)
{
    coins = int_in(saved, "coins");
    gems = int_in(saved, "gems");
    fragments = int_in(saved, "fragments");
}
