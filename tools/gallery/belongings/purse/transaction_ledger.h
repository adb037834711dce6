#pragma once
#include "engine/base/json.h"
#include <set>

/// The journal of a purse. Each transaction has a unique reference, so that a repeated one is recognised.
class TransactionLedger {
public:
    enum TxType { CREDIT, DEBIT };
    enum TxReason {
        ONLINE_MATCH_FEE,
        MISSION_REWARD,
        SHOP_PURCHASE,
        BATTLE_PASS_REWARD,
        REWARDED_AD,
        DEBUG_ADJUSTMENT,
        BATTLE_PASS_PREMIUM_UNLOCK,
        MATCH_REWARD,
        EVENT_REWARD,
        WHEEL_REWARD,
    };
    /// Returns the name that the journal uses.
    static std::string name_of(TxType type);
    static std::string name_of(TxReason reason);

    bool has_reference(const std::string& reference_id) const { return _references.contains(reference_id); }
    /// `transaction` consists of `reference_id`, `type`, `reason`, `currency`, `amount`, `balance_before`,
    /// `balance_after`, `metadata`, `timestamp` and `status`.
    void record(Json transaction);
    /// Removes the newest entry.
    void rollback_last();

    /// Returns the entries, the oldest first.
    const Json& get_entries() const { return _entries; }
    void load_from_array(const Json& saved);

private:
    Json _entries = Json::array();
    std::set<std::string> _references;
};
