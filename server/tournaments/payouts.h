#pragma once
#include "server/tournaments/tournaments.h"

/// What organisers are given for tournaments in which many have played: gems and looks two days after the end, unless
/// somebody looks into it, and money where whoever runs the game pays some. He sends it himself; this keeps the list.
class Payouts {
public:
    explicit Payouts(BackEnd& back_end);

    enum Kind { GEMS, CASH };
    struct Payout {
        std::string tournament_id;
        Kind kind = GEMS;
        int tier = 0; ///< the players it takes
        int amount = 0; ///< gems, or FCFA
        std::string status = {}; ///< "PENDING", "HELD", "PAID" or "REFUSED"
        std::string note = {}; ///< the reference of what was sent, or why it was refused
        std::int64_t due_at = 0; ///< Unix seconds
    };
    std::vector<Payout> of_tournament(const std::string& tournament_id) const;
    /// What waits for somebody to decide or to pay.
    std::vector<Payout> open() const;
    /// False when there is none, or when it was paid before.
    bool decide(const Payout& payout, const std::string& status, const std::string& note);
    static constexpr char WITHDRAWN[] = "delisted"; ///< a note
    void refuse_all(const Tournament& tournament);

    static constexpr std::int64_t DAY = 24 * 3600, GEMS_DELAY = 2 * DAY;
    static constexpr int CASH_DELAY_DAYS = 14, MONTHLY_CASH = 50'000;

    // Money
    struct CashTier {
        int players = 0, amount = 0;
    };
    std::vector<CashTier> cash_tiers() const; ///< none: no money is paid
    void set_cash_tiers(const std::vector<CashTier>& tiers);
    /// Where it is sent. Nobody but its owner and whoever pays ever reads it.
    struct Account {
        std::string name, phone, provider; ///< "FLOOZ" or "TMONEY"
        std::string masked_phone() const;
    };
    std::optional<Account> account_of(const std::string& user_id) const;
    void set_account(const std::string& user_id, const Account& account);

private:
    void _note_over(const Tournament& tournament);
    void _add(const Tournament& tournament, const Payout& payout);
    void _give(const Payout& payout);
    void _pay_due();

    BackEnd& _back_end;
    Database& _database;
    Alarm _next_due{_back_end, [this] { _pay_due(); }};
};
