/*
 * Keeps the entries of the journal as JSON and, beside them, a set of their references, so that a
 * lookup needn't search the entries. Recording and rolling back change both together, and loading
 * rebuilds both.
 */
#include "tools/gallery/belongings/purse/transaction_ledger.h"

std::string TransactionLedger::name_of(TxType type)
{
    return type == CREDIT ? "CREDIT" : "DEBIT";
}

std::string TransactionLedger::name_of(TxReason reason)
{
    // Indexed by the value of `TxReason`, so the names must stay in the order of the enum.
    static constexpr const char* NAMES[] = {"ONLINE_MATCH_FEE", "MISSION_REWARD", "SHOP_PURCHASE", "BATTLE_PASS_REWARD",
        "REWARDED_AD", "DEBUG_ADJUSTMENT", "BATTLE_PASS_PREMIUM_UNLOCK", "MATCH_REWARD", "EVENT_REWARD",
        "WHEEL_REWARD"};
    return NAMES[reason];
}

void TransactionLedger::record(Json transaction)
{
    // An entry without a reference is stored too, but `has_reference` can't find it.
    if (std::string reference_id = text_in(transaction, "reference_id"); !reference_id.empty())
        _references.insert(std::move(reference_id));
    _entries.push_back(std::move(transaction));
}

void TransactionLedger::rollback_last()
{
    if (_entries.empty())
        return;
    // Read from the entry before it is erased; afterwards the same reference counts as new.
    _references.erase(text_in(_entries.back(), "reference_id"));
    _entries.erase(_entries.size() - 1);
}

void TransactionLedger::load_from_array(const Json& saved)
{
    _entries = Json::array();
    _references.clear();
    for (const Json& entry : saved)
        record({{"reference_id", text_in(entry, "reference_id")}, {"type", text_in(entry, "type")},
            {"reason", text_in(entry, "reason")}, {"currency", text_in(entry, "currency", "coins")},
            {"amount", int_in(entry, "amount", int_in(entry, "amount_coins"))}, // the key in older profiles
            {"balance_before", int_in(entry, "balance_before")}, {"balance_after", int_in(entry, "balance_after")},
            {"metadata", dictionary_in(entry, "metadata")}, {"timestamp", text_in(entry, "timestamp")},
            {"status", text_in(entry, "status")}});
}
