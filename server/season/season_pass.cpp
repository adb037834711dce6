/*
 * Pays the rewards of the season pass and moves all players from one season to the next. Claims
 * compare a player's experience with the tiers, and `taken_tiers` and `passes` remember what was
 * paid, so that nothing is paid twice. Neither table names a season, so both must be emptied
 * between two seasons. The functions with a `Season` parameter serve the current season as well as
 * a former one, which the constructor settles from its stored records before the new one is used.
 */
#include "server/season/season_pass.h"
#include "engine/files/assets.h"
#include "server/notifications/notifications.h"

SeasonPass::SeasonPass(BackEnd& back_end)
    : _back_end(back_end),
      _database(back_end.database),
      _economy(back_end.part<Economy>())
{
    _database.lay_out("season", {R"(
        CREATE TABLE seasons (
            id TEXT PRIMARY KEY,
            record TEXT NOT NULL,
            tiers TEXT NOT NULL);
        CREATE TABLE passes (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            is_premium BIGINT NOT NULL,
            prestige BIGINT NOT NULL);
        CREATE TABLE taken_tiers (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            tier BIGINT NOT NULL,
            is_premium BIGINT NOT NULL,
            PRIMARY KEY (user_id, tier, is_premium));)"});
    // Needs the tables above, and comes before any claim can reach this object.
    _change_season();
}

bool SeasonPass::is_premium(const std::string& user_id) const
{
    // A row alone proves nothing: claiming prestige also creates one, with `is_premium` 0.
    return _database.first<int>("SELECT 1 FROM passes WHERE user_id = $1 AND is_premium = 1", user_id).has_value();
}

int SeasonPass::_prestige_of(const std::string& user_id) const
{
    return _database.first<int>("SELECT prestige FROM passes WHERE user_id = $1", user_id).value_or(0);
}

void SeasonPass::describe(const std::string& user_id, Json& economy)
{
    economy["premium"] = is_premium(user_id);
    economy["prestigeClaimed"] = _prestige_of(user_id);
    // Sorts the claimed tiers by track, each list ascending, for example "free": [1, 2, 3] and
    // "premium": [1]. A track without claims adds no list here.
    for (const auto& [tier, is_of_premium] :
        _database.all<int, int>("SELECT tier, is_premium FROM taken_tiers WHERE user_id = $1 ORDER BY tier", user_id))
        economy["passClaimed"][is_of_premium ? "premium" : "free"].push_back(tier);
}

// ---------------------------------------------------------------------------------------------------------------------
// Claiming rewards

/// Returns false if the player has claimed it before.
bool SeasonPass::_claim(const std::string& user_id, const Season& season, const PassTierDefinition& tier, bool premium)
{
    const PassRewardDefinition& reward = tier.reward(premium);
    // The insertion is also the check: if the row exists, no row is changed and nothing is paid.
    // Asking first and inserting afterwards would need two steps that have to agree.
    if (!_database.run("INSERT INTO taken_tiers (user_id, tier, is_premium) VALUES ($1, $2, $3) "
                       "ON CONFLICT (user_id, tier, is_premium) DO NOTHING",
            user_id, tier.tier_index, premium))
        return false;
    // The reference names the season, the tier and the track, so that the same tier in another
    // season is a different payment.
    _economy.pay(user_id, {.coins = reward.coin_value, .item = reward.item_id}, "pass",
        fmt::format("{}:{}:{}", season.about.id, tier.tier_index, premium ? "premium" : "free"));
    return true;
}

SeasonPass::Outcome SeasonPass::claim(const std::string& user_id, const PassTierDefinition& tier, bool premium)
{
    // Experience is checked first, so a player who lacks both it and the premium track gets
    // NOT_REACHED.
    if (_economy.purse(user_id).xp < tier.xp_required)
        return NOT_REACHED;
    if (premium && !is_premium(user_id))
        return NOT_PREMIUM;
    return _claim(user_id, _season, tier, premium) ? DONE : REPEATED;
}

std::vector<PassReward> SeasonPass::_claim_all(const std::string& user_id, const Season& season)
{
    std::vector<PassReward> claimed;
    const std::int64_t xp = _economy.purse(user_id).xp;
    const bool has_premium = is_premium(user_id);
    // `_claim` stands last in the condition because it pays; the cheaper checks must have passed
    // by then. The results point to the season's tiers instead of copying them, so they mustn't be
    // used after that season is gone.
    for (const PassTierDefinition& tier : season.tiers.all())
        for (const bool premium : {false, true})
            if (xp >= tier.xp_required && (has_premium || !premium) && _claim(user_id, season, tier, premium))
                claimed.push_back({&tier, premium});
    return claimed;
}

std::vector<PassReward> SeasonPass::claim_all(const std::string& user_id)
{
    return _claim_all(user_id, _season);
}

void SeasonPass::_claim_prestige(const std::string& user_id, const Season& season)
{
    // With 2 steps claimed and 5 reached, the loop pays steps 3, 4 and 5, and then 5 is stored. If
    // no further step was reached, nothing is paid or written.
    const int claimed = _prestige_of(user_id),
              reached =
                  season.about.get_prestige_steps_reached(_economy.purse(user_id).xp, season.tiers.get_max_tier_xp());
    for (int step = claimed + 1; step <= reached; step++)
        _economy.pay(user_id, {.coins = season.about.prestige_reward_coins}, "prestige",
            fmt::format("{}:{}", season.about.id, step));
    // The 0 for `is_premium` applies to a new row only; an existing one keeps its premium track.
    if (reached > claimed)
        _database.run("INSERT INTO passes (user_id, is_premium, prestige) VALUES ($1, 0, $2) "
                      "ON CONFLICT (user_id) DO UPDATE SET prestige = excluded.prestige",
            user_id, reached);
}

void SeasonPass::claim_prestige(const std::string& user_id)
{
    _claim_prestige(user_id, _season);
}

bool SeasonPass::unlock_premium(const std::string& user_id)
{
    // The gems are taken before the track is opened. Any result but REFUSED goes on, and setting
    // the flag again changes nothing.
    if (_economy.charge(user_id, {.gems = _season.about.premium_price_gems}, "premium", _season.about.id)
        == Economy::REFUSED)
        return false;
    // An existing row keeps its prestige.
    _database.run("INSERT INTO passes (user_id, is_premium, prestige) VALUES ($1, 1, 0) "
                  "ON CONFLICT (user_id) DO UPDATE SET is_premium = 1",
        user_id);
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// From one season to the next

void SeasonPass::_change_season()
{
    if (_season.about.id.empty())
        return; // its record is damaged, which is no reason to end the current season
    // The table holds one row, the season that was current at the last start. On the very first
    // start there is none, and nothing has to end.
    const auto row = _database.first<std::string, std::string, std::string>("SELECT id, record, tiers FROM seasons");
    _back_end.calls.together([&] {
        // The former season is built from the stored texts, so players are paid by its own tiers
        // and prices, not by those of the new records.
        if (row && std::get<0>(*row) != _season.about.id)
            _end({SeasonDefinition::from_text(std::get<1>(*row)), PassTierCatalog(std::get<2>(*row))});
        // Stores the rewards as they are now: when the season ends, the records are those of the next one.
        _database.run("DELETE FROM seasons");
        // Written at each start, even if the season is the same, so changes made to the records
        // during a season apply at its end too.
        _database.run("INSERT INTO seasons (id, record, tiers) VALUES ($1, $2, $3)", _season.about.id,
            assets::read("resources/goods/season.cfg").value_or(""),
            assets::read("resources/goods/pass_tiers.cfg").value_or(""));
        return Reply();
    });
}

void SeasonPass::_end(const Season& season)
{
    // The order matters: both claims depend on the experience, so it is taken away after them.
    // Someone who had reached tier 5 and claimed up to tier 3 receives tiers 4 and 5, and then
    // starts from zero.
    for (const std::string& user_id : _economy.experienced()) {
        _claim_all(user_id, season);
        _claim_prestige(user_id, season);
        _economy.charge(user_id, {.xp = _economy.purse(user_id).xp}, "season", season.about.id);
        _back_end.part<Notifications>().send(user_id,
            {.code = NotificationCode::REWARD,
                .subject = "Une nouvelle saison commence",
                .content = {{"body", "Le pass repart de zéro. Tout ce que tu avais atteint est à toi."},
                    {"actionType", "OPEN_REWARD"}}});
    }
    // Emptied only after the loop, which still needs these rows to know what was claimed and who
    // has the premium track.
    _database.run("DELETE FROM taken_tiers");
    _database.run("DELETE FROM passes");
}
