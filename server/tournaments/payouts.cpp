/*
 * Turns the end of a tournament into rows of the payouts table and settles them there. The
 * finished signal leads to _add_payouts(), which writes PENDING rows for gems and cash. The alarm
 * _next_due runs _pay_due(), which sends due gem rows through decide(), and a gem row that becomes
 * PAID there goes on to _give(). Cash rows are not touched by the alarm: they change when decide()
 * or refuse_all() is called. The state is in the database, so the alarm finds waiting rows again
 * after a restart.
 */
#include "server/tournaments/payouts.h"
#include "game/shared/goods/tournament_pay.h"

Payouts::Payouts(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The primary key allows one row for each tournament, kind and tier. The partial index holds
    // the same two statuses that open() asks for, so both must change together.
    _database.lay_out("payouts", {R"(
        CREATE TABLE payouts (
            tournament_id TEXT NOT NULL REFERENCES tournaments (id) ON DELETE CASCADE,
            kind BIGINT NOT NULL,
            tier BIGINT NOT NULL,
            amount BIGINT NOT NULL,
            status TEXT NOT NULL,
            note TEXT NOT NULL,
            due_at BIGINT NOT NULL,
            PRIMARY KEY (tournament_id, kind, tier));
        CREATE INDEX open_payouts ON payouts (due_at) WHERE status IN ('PENDING', 'HELD');
        CREATE TABLE cash_tiers (
            players BIGINT PRIMARY KEY,
            amount BIGINT NOT NULL);
        CREATE TABLE cash_accounts (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            name TEXT NOT NULL,
            phone TEXT NOT NULL,
            provider TEXT NOT NULL);)"});
    back_end.part<Tournaments>().finished.connect([this](const Tournament& tournament) { _add_payouts(tournament); });
    // Runs _pay_due() soon after the start, for gems that fell due while the server was down.
    _next_due.set(0);
}

// ---------------------------------------------------------------------------------------------------------------------
// Payouts

static std::vector<Payouts::Payout> _as_payouts(
    const std::vector<std::tuple<std::string, int, int, int, std::string, std::string, std::int64_t>>& rows)
{
    std::vector<Payouts::Payout> payouts;
    // Kinds are stored as numbers, so GEMS and CASH must keep their order in the enum. The names
    // here follow the column order of both SELECTs.
    for (const auto& [tournament_id, kind, tier, amount, status, note, due_at] : rows)
        payouts.push_back({tournament_id, Payouts::Kind(kind), tier, amount, status, note, due_at});
    return payouts;
}

std::vector<Payouts::Payout> Payouts::of_tournament(const std::string& tournament_id) const
{
    return _as_payouts(_database.all<std::string, int, int, int, std::string, std::string, std::int64_t>(
        "SELECT tournament_id, kind, tier, amount, status, note, due_at FROM payouts WHERE tournament_id = $1 "
        "ORDER BY kind, tier",
        tournament_id));
}

std::vector<Payouts::Payout> Payouts::open() const
{
    return _as_payouts(_database.all<std::string, int, int, int, std::string, std::string, std::int64_t>(
        "SELECT tournament_id, kind, tier, amount, status, note, due_at FROM payouts "
        "WHERE status IN ('PENDING', 'HELD') ORDER BY due_at, tournament_id, kind, tier"));
}

void Payouts::_add(const Tournament& tournament, const Payout& payout)
{
    // Status and note of the payout passed in are ignored: a new row starts as PENDING with an
    // empty note.
    _database.run("INSERT INTO payouts (tournament_id, kind, tier, amount, status, note, due_at) "
                  "VALUES ($1, $2, $3, $4, 'PENDING', '', $5)",
        tournament.id, int(payout.kind), payout.tier, payout.amount, payout.due_at);
}

void Payouts::_add_payouts(const Tournament& tournament)
{
    if (tournament.organizer_id.empty())
        return;
    // Every tier reached gives a row of its own: with tiers at 20 and 50 players, 60 qualified
    // players earn both.
    for (const auto& reward : TournamentPay::shared().organizers)
        if (tournament.qualified >= reward.players)
            _add(tournament,
                {.kind = GEMS,
                    .tier = reward.players,
                    .amount = reward.gems,
                    .due_at = tournament.ends_at + GEMS_DELAY});
    const std::int64_t due_at = tournament.ends_at + CASH_DELAY_DAYS * DAY;
    for (const auto& [players, amount] : cash_tiers()) {
        // Summed anew for each tier, so that the row just added for a smaller tier counts too.
        // With tiers of 30,000 and 40,000 and nothing before, the first adds 30,000 and the second
        // only the 20,000 left of MONTHLY_CASH. Refused payouts free their share again.
        const int this_month = _database
                                   .first<int>("SELECT COALESCE(SUM(amount), 0) FROM payouts p, tournaments t "
                                               "WHERE p.tournament_id = t.id AND t.organizer_id = $1 AND p.kind = $2 "
                                               "AND p.status <> 'REFUSED' AND p.due_at > $3",
                                       tournament.organizer_id, int(CASH), due_at - 30 * DAY)
                                   .value_or(0);
        if (tournament.qualified >= players && this_month < MONTHLY_CASH)
            _add(tournament,
                {.kind = CASH,
                    .tier = players,
                    .amount = std::min(amount, MONTHLY_CASH - this_month),
                    .due_at = due_at});
    }
    _next_due.set(0);
}

void Payouts::_give(const Payout& payout)
{
    const auto tournament = _back_end.part<Tournaments>().find(payout.tournament_id);
    const auto& rewards = TournamentPay::shared().organizers;
    // The item comes from the reward table as it is now, while the gems are the amount stored in
    // the row.
    const auto reward = std::ranges::find(rewards, payout.tier, &TournamentPay::OrganizerReward::players);
    if (!tournament || tournament->organizer_id.empty() || reward == rewards.end())
        return;
    auto& economy = _back_end.part<Economy>();
    // The last argument joins tournament and tier, such as "abc:50", and so differs for each gem
    // payout.
    economy.grant(tournament->organizer_id, {.gems = payout.amount, .item = reward->item}, "Récompense d'organisateur",
        Tournaments::PLACE, fmt::format("{}:{}", tournament->id, payout.tier));
    economy.tell(tournament->organizer_id);
}

bool Payouts::decide(const Payout& payout, const std::string& status, const std::string& note)
{
    // Checking for PAID within the UPDATE makes payment final: a second call changes no row,
    // returns false and doesn't reach _give(). A REFUSED or HELD payout can still be decided anew.
    if (!_database.run("UPDATE payouts SET status = $1, note = $2 WHERE tournament_id = $3 AND kind = $4 AND tier = $5 "
                       "AND status <> 'PAID'",
            status, note, payout.tournament_id, int(payout.kind), payout.tier))
        return false;
    // For cash only the row changes, as the money is sent outside the server.
    if (payout.kind == GEMS && status == "PAID")
        _give(payout);
    return true;
}

void Payouts::refuse_all(const Tournament& tournament)
{
    // Goes through payouts of both kinds. Those already paid stay as they are, because decide()
    // leaves them alone.
    for (const Payout& payout : of_tournament(tournament.id))
        decide(payout, "REFUSED", WITHDRAWN);
}

void Payouts::_pay_due()
{
    constexpr double HOUR = 3600;
    // Pays nothing while the back end reports doubt, and tries again when that time is over.
    if (const double doubt = _back_end.seconds_in_doubt(); doubt > 0)
        return _next_due.set(doubt);
    _back_end.calls.together([&] {
        // HELD rows are open too but are passed over here, which is how a payout is stopped until
        // somebody decides it.
        for (const Payout& payout : open())
            if (payout.kind == GEMS && payout.status == "PENDING" && payout.due_at <= _back_end.clock.unix_seconds())
                decide(payout, "PAID", "");
        return Reply();
    });
    // The alarm is set again after each run. Gems can therefore come up to about an hour after
    // due_at.
    _next_due.set(HOUR);
}

// ---------------------------------------------------------------------------------------------------------------------
// Money

std::vector<Payouts::CashTier> Payouts::cash_tiers() const
{
    std::vector<CashTier> tiers;
    // Ascending order matters to _add_payouts(), where smaller tiers use up the monthly limit
    // first.
    for (const auto& [players, amount] :
        _database.all<int, int>("SELECT players, amount FROM cash_tiers ORDER BY players"))
        tiers.push_back({players, amount});
    return tiers;
}

void Payouts::set_cash_tiers(const std::vector<CashTier>& tiers)
{
    // The new list replaces the old one entirely. If it names the same number of players twice,
    // the later amount stays. Payouts already added keep the amount in their own row.
    _database.run("DELETE FROM cash_tiers");
    for (const auto& [players, amount] : tiers)
        _database.run("INSERT INTO cash_tiers (players, amount) VALUES ($1, $2) "
                      "ON CONFLICT (players) DO UPDATE SET amount = excluded.amount",
            players, amount);
}

std::string Payouts::Account::masked_phone() const
{
    // Shows the last two characters: "90123456" ends in 56. The minimum keeps the start position
    // from wrapping around when the number is shorter than that.
    return "•• •• •• " + phone.substr(phone.size() - std::min<std::size_t>(phone.size(), 2));
}

std::optional<Payouts::Account> Payouts::account_of(const std::string& user_id) const
{
    const auto found = _database.first<std::string, std::string, std::string>(
        "SELECT name, phone, provider FROM cash_accounts WHERE user_id = $1", user_id);
    if (!found)
        return {};
    const auto& [name, phone, provider] = *found;
    return Account{name, phone, provider};
}

void Payouts::set_account(const std::string& user_id, const Account& account)
{
    // Each user has one account, and saving another overwrites all its fields.
    _database.run("INSERT INTO cash_accounts (user_id, name, phone, provider) VALUES ($1, $2, $3, $4) "
                  "ON CONFLICT (user_id) DO UPDATE SET name = excluded.name, phone = excluded.phone, "
                  "provider = excluded.provider",
        user_id, account.name, account.phone, account.provider);
}
