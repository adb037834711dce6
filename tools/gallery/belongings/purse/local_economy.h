#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/local_authority.h"
#include "tools/gallery/belongings/purse/transaction_ledger.h"
#include "tools/gallery/belongings/purse/wallet_service.h"

struct WheelReward;

/// Decides on this device what the player has, as the back end does for everybody who plays: the game's services ask it
/// in the same words. It also pays matches and what the wheel has brought.
///
/// Money moves by the journal alone: nothing is paid twice by one reference, nor when it can't be saved. All stands in
/// economy.json.
class LocalEconomy : public Node, public LocalAuthority {
public:
    using Currency = WalletService::Currency;

    /// From now on, with what was saved last.
    void take_over();
    /// As for a new player.
    void reset();
    Json answer(const std::string& rpc, const Json& payload) override;
    const TransactionLedger& ledger() const { return _ledger; }

    // Movements. Each gives true when it is done, or was done before by that reference.
    bool credit_mission_reward(const std::string& mission_id, int coins, const std::string& reference_id);
    bool credit_match_reward(const std::string& match_id, int coins, const std::string& reference_id);
    bool charge_shop_purchase(const std::string& item_id, int cost, const std::string& reference_id,
        Currency currency = WalletService::COINS);
    bool credit_battle_pass_reward(int tier_index, int coins, const std::string& reference_id);
    bool credit_event_reward(const std::string& event_id, int coins, const std::string& reference_id);
    bool credit_wheel_reward(
        Currency currency, int amount, const std::string& reference_id, Json metadata = Json::object());
    bool charge_battle_pass_premium(int gems, const std::string& reference_id);
    bool credit_rewarded_ad(int coins, const std::string& reference_id);
    /// For developers: so much more, or less.
    bool adjust(Currency currency, std::int64_t delta);

private:
    struct Movement {
        TransactionLedger::TxType type;
        TransactionLedger::TxReason reason;
        Currency currency;
        std::int64_t amount;
        std::string reference_id;
        Json metadata = Json::object();
    };

    void ready() override;
    void _load(const Json& profile);
    bool _move(Movement movement);
    void _give(std::int64_t xp, const std::string& item_id);
    bool _save() const;
    void _begin_day();

    // What services ask for
    Json _tell(const Json&) { return Json::object(); }
    Json _purchase(const Json& wish);
    Json _claim_mission(const Json& wish);
    Json _claim_pass(const Json& wish);
    Json _claim_prestige(const Json&);
    Json _unlock_premium(const Json&);
    Json _claim_event(const Json& wish);
    Json _begin_ad(const Json&);
    Json _complete_ad(const Json& ad);
    Json _debug(const Json& wish);

    // What happens without their asking
    void _pay_match(int place);
    int _score(const std::string& event_id, bool has_won);
    void _take_prize(const std::string& transaction_id, const WheelReward& reward);

    WalletService _wallet;
    TransactionLedger _ledger;
    Json _view = Json::object(); ///< all but the money, as the back end would tell it
};
