#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/local_authority.h"
#include "tools/gallery/belongings/purse/transaction_ledger.h"
#include "tools/gallery/belongings/purse/wallet_service.h"

struct WheelReward;

/// Manages the player's possessions on this device instead of the back end, and answers the same requests of the game's
/// services. Also pays the rewards of matches and the prizes of the wheel.
///
/// Money only changes through the journal. The same reference is never paid twice, and nothing is paid if it can't be
/// saved. Everything is stored in economy.json.
class LocalEconomy : public Node, public LocalAuthority {
public:
    using Currency = WalletService::Currency;

    /// Replaces the back end from now on, and loads what was saved last.
    void take_over();
    /// Starts again as for a new player.
    void reset();
    Json answer(const std::string& rpc, const Json& payload) override;
    const TransactionLedger& ledger() const { return _ledger; }

    // Transactions. They return true if they succeed, or have already been carried out with that reference.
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
    /// Adds the amount for a developer; it can be negative.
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

    // Requests of the services
    Json _get_state(const Json&) { return Json::object(); } // `answer` adds the state to every reply
    Json _purchase(const Json& wish);
    Json _claim_mission(const Json& wish);
    Json _claim_pass(const Json& wish);
    Json _claim_prestige(const Json&);
    Json _unlock_premium(const Json&);
    Json _claim_event(const Json& wish);
    Json _begin_ad(const Json&);
    Json _complete_ad(const Json& ad);
    Json _debug(const Json& wish);

    // Reactions to the game's signals
    void _pay_match(int place);
    int _score(const std::string& event_id, bool has_won);
    void _take_prize(const std::string& transaction_id, const WheelReward& reward, const std::string& outcome);

    WalletService _wallet;
    TransactionLedger _ledger;
    Json _view = Json::object(); ///< everything but the money, in the form in which the back end sends it
};
