#pragma once
#include "server/tournaments/tournaments.h"

/// Rewards organisers of tournaments with many players: with gems and items two days after the end, unless somebody
/// looks into it, and with money if the operator pays any. The operator sends the money; this class keeps the list.
class Payouts {
public:
    explicit Payouts(BackEnd& back_end);

    enum Kind { GEMS, CASH };
    struct Payout {
        std::string tournament_id;
        Kind kind = GEMS;
        int tier = 0; ///< the number of players that the tournament needed for it
        int amount = 0; ///< gems, or FCFA
        std::string status = {}; ///< "PENDING", "HELD", "PAID" or "REFUSED"
        std::string note = {}; ///< the reference of the payment, or why it was refused
        std::int64_t due_at = 0; ///< Unix seconds
    };
    std::vector<Payout> of_tournament(const std::string& tournament_id) const;
    /// Payouts that wait to be decided or paid.
    std::vector<Payout> open() const;
    /// Returns false if there is no such payout, or if it was paid before.
    bool decide(const Payout& payout, const std::string& status, const std::string& note);
    static constexpr char WITHDRAWN[] = "delisted"; ///< the note of those that were refused with their tournament
    void refuse_all(const Tournament& tournament);

    static constexpr std::int64_t DAY = 24 * 3600, GEMS_DELAY = 2 * DAY;
    static constexpr int CASH_DELAY_DAYS = 14;
    static constexpr int MONTHLY_CASH = 50'000; ///< the most that an organiser gets within 30 days, in FCFA

    // Money
    struct CashTier {
        int players = 0; ///< the least number of players
        int amount = 0; ///< FCFA
    };
    std::vector<CashTier> cash_tiers() const; ///< empty if no money is paid
    void set_cash_tiers(const std::vector<CashTier>& tiers);
    /// Where the money is sent. Only its owner and the operator can read this.
    struct Account {
        std::string name, phone, provider; ///< "FLOOZ" or "TMONEY"
        std::string masked_phone() const;
    };
    std::optional<Account> account_of(const std::string& user_id) const;
    void set_account(const std::string& user_id, const Account& account);

private:
    void _add_payouts(const Tournament& tournament);
    void _add(const Tournament& tournament, const Payout& payout);
    void _give(const Payout& payout);
    void _pay_due();

    BackEnd& _back_end;
    Database& _database;
    Alarm _next_due{_back_end, [this] { _pay_due(); }};
};
