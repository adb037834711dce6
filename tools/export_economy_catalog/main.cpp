// Exports prices, rewards and times from the records, for servers written in another language. Our own server reads the
// records themselves.
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/event_plan.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/mission_definition.h"
#include "game/shared/goods/pass_tier_definition.h"
#include "game/shared/goods/season_definition.h"
#include "game/shared/goods/shop_item_definition.h"

/// JSON that keeps its keys sorted.
using Sorted = nlohmann::json;

static constexpr const char* HELP =
    R"(Exports prices, rewards and times as a TypeScript module, for game servers in that language.

    ./tool.sh export_economy_catalog            writes server/src/economy_catalog_data.ts
    ./tool.sh export_economy_catalog FILE       writes another file
    ./tool.sh export_economy_catalog --check    writes nothing, and exits with 1 if the file doesn't match the records
)";

// Gathers values from three records into one flat object. The keys are an interface: the written
// module declares its data as EconomyCatalog, so a key renamed here must be renamed in that type
// too.
static Sorted _config()
{
    const EconomyConfig& config = EconomyConfig::shared();
    return {{"startingCoins", config.starting_coins}, {"startingGems", config.starting_gems},
        {"winCoinReward", config.win_coin_reward}, {"lossCoinReward", config.loss_coin_reward},
        {"winRewardAdMultiplier", config.win_reward_ad_multiplier}, {"adRewardCoins", AdPay::shared().coins},
        {"premiumPriceGems", SeasonDefinition::shared().premium_price_gems}};
}

static Sorted _season()
{
    const SeasonDefinition& season = SeasonDefinition::shared();
    Sorted values{{"id", season.id}};
    // Without a positive step both prestige keys are left out rather than written as 0, so readers
    // must treat them as optional.
    if (season.prestige_xp_step > 0)
        values.update({{"prestigeXpStep", season.prestige_xp_step}, {"prestigeCoins", season.prestige_reward_coins}});
    return values;
}

static Sorted _items()
{
    // Starts as an object, so that without any entry it is written as {} and not as null. The
    // functions below do the same, with an array where order counts.
    Sorted items = Sorted::object();
    // All catalogues share one object with the id as the key. If two goods had the same id, the
    // one added last would replace the other, so ids must differ across catalogues.
    const auto add = [&](const char* kind, const Good& good) {
        items[good.id] = {{"kind", kind}, {"priceCoins", good.price_coins}, {"priceGems", good.price_gems},
            {"defaultOwned", good.is_default_owned()}, {"expiresAt", good.expires_at}};
    };
    using enum ShopItemDefinition::Category;
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all())
        add("emote", emote);
    // Packs of coins and gems are left out. Items of the category EMOTE get the same kind as those
    // of the EmoteCatalog, so readers needn't know which record an emote comes from.
    for (const ShopItemDefinition& item : ShopCatalog::shared().all())
        if (item.category != COINS_PACK && item.category != GEMS_PACK)
            add(item.category == EMOTE ? "emote" : "shop", item);
    for (const Good& yard : YardSkinCatalog::shared().all())
        add("yard", yard);
    for (const Good& item : CustomizationCatalog::shared().all())
        add("identity", item);
    for (const Good& die : DiceCatalog::shared().all())
        add("dice", die);
    for (const Good& sticker : StickerCatalog::shared().all())
        add("sticker", sticker);
    // Throwables and animated emotes both become "reaction"; the kind doesn't tell them apart.
    for (const Good& throwable : ThrowableCatalog::shared().all())
        add("reaction", throwable);
    for (const Good& emote : AnimatedEmoteCatalog::shared().all())
        add("reaction", emote);
    return items;
}

static Sorted _missions()
{
    // Indexed by the value of `period`, so the names must keep the order of that enum, and a new
    // period needs its name at the matching place. Otherwise missions get a wrong period or the
    // lookup runs past the end.
    constexpr std::array PERIODS{"DAILY", "WEEKLY", "SEASON", "PERMANENT"};
    Sorted missions = Sorted::object();
    // Disabled missions are exported as well, with `enabled` as false; leaving them out is up to
    // the reader.
    for (const MissionDefinition& mission : MissionCatalog::shared().all())
        missions[mission.id] = {{"period", PERIODS[mission.period]}, {"coins", mission.reward_coins},
            {"xp", mission.reward_xp}, {"itemId", mission.reward_item_id}, {"seasonId", mission.season_id},
            {"startsAt", mission.starts_at}, {"endsAt", mission.ends_at}, {"enabled", mission.enabled}};
    return missions;
}

static Sorted _pass_tiers()
{
    const auto reward = [](const PassRewardDefinition& definition) {
        return Sorted{{"coins", definition.coin_value}, {"itemId", definition.item_id}};
    };
    // An array, unlike the items and missions, so the tiers keep the order of their catalogue.
    Sorted tiers = Sorted::array();
    for (const PassTierDefinition& tier : PassTierCatalog::shared().all())
        tiers.push_back({{"tier", tier.tier_index}, {"xpRequired", tier.xp_required},
            {"free", reward(tier.free_reward)}, {"premium", reward(tier.premium_reward)}});
    return tiers;
}

// Turns one tier into a single reward of one kind, where an item goes before XP and XP before
// coins. A tier at 300 points with 50 XP becomes "300", XP, amount 50. With a known item and 20
// coins it becomes COSMETIC with amount 0 and the 20 as bonusCoins.
static Sorted _reward(const EventPlan::Tier& tier)
{
    // An id that find_good doesn't know counts as no item. Since `tierId` is the display name of a
    // known item, renaming the item changes the `tierId` too.
    const Good* good = find_good(tier.item);
    return {{"tierId", good ? good->display_name : std::to_string(tier.points)}, {"pointsRequired", tier.points},
        {"kind",
            good              ? "COSMETIC"
                : tier.xp > 0 ? "XP"
                              : "COINS"},
        {"amount", good ? 0 : std::max(tier.xp, tier.coins)}, {"itemId", tier.item},
        {"bonusCoins", good ? tier.coins : 0}};
}

/// Returns all events of the season.
static Sorted _events()
{
    Sorted events = Sorted::object();
    const SeasonDefinition& season = SeasonDefinition::shared();
    // The events are worked out from the season's start and end, so moving either date can change
    // which ones are exported.
    for (const PlannedEvent& event : planned_events(season.starts_at, season.ends_at)) {
        Sorted rewards = Sorted::array();
        for (const EventPlan::Tier& tier : event.plan->tiers)
            rewards.push_back(_reward(tier));
        events[event.id()] = {{"startsAt", event.starts_at}, {"endsAt", event.ends_at},
            {"pointsPerWin", event.plan->points_per_win},
            {"pointsPerParticipation", event.plan->points_per_participation}, {"rewards", rewards}};
    }
    return events;
}

static Sorted _build_catalog()
{
    // The order here doesn't matter, as the keys are sorted in the output. That also keeps the
    // module the same from run to run, which --check relies on.
    return {{"version", 1}, {"config", _config()}, {"season", _season()}, {"items", _items()},
        {"missions", _missions()}, {"passTiers", _pass_tiers()}, {"events", _events()}};
}

// JSON is also a valid TypeScript literal, so the dump can stand behind the `=` as it is. --check
// compares the whole text, so changing even a comment in this heading makes existing files count
// as outdated.
static std::string _render_ts(const Sorted& catalog)
{
    return "// FICHIER GÉNÉRÉ — ne pas éditer à la main.\n"
           "// Source : game/shared/goods/records, par ./tool.sh export_economy_catalog.\n"
           "// Garde de dérive : ./tool.sh export_economy_catalog --check compare ce fichier aux données.\n"
           "import type { EconomyCatalog } from \"./economy_catalog\";\n"
           "\n"
           "export const ECONOMY_CATALOG_DATA: EconomyCatalog = "
        + catalog.dump(2) + ";\n";
}

int main(int count, char** arguments)
{
    std::filesystem::path file = "server/src/economy_catalog_data.ts";
    bool is_check = false;
    for (const std::string_view argument : std::span(arguments + 1, arguments + count))
        if (argument == "--check")
            is_check = true;
        else if (argument.starts_with("-"))
            return fmt::print("{}", HELP), argument != "--help";
        else
            file = argument;

    // Cleared by any line logged while the capture is in place, whatever its level. The capture
    // must therefore exist before _build_catalog reads the records, or a problem there would still
    // lead to a module.
    bool is_whole = true;
    const LogCapture capture([&](LogLevel, const std::string& line) {
        fmt::print(stderr, "export_economy_catalog: {}\n", line);
        is_whole = false;
    });
    const std::string module = _render_ts(_build_catalog());
    // Stops before the file is touched or compared, so an incomplete catalogue never replaces a
    // good one.
    if (!is_whole)
        return 1;
    const Folder folder(file.has_parent_path() ? file.parent_path() : ".");
    if (is_check) {
        // The comparison is exact, line ends included. The exit code tells scripts whether the
        // records and the file have drifted apart.
        const bool is_current = folder.read(file.filename().string()) == module;
        fmt::print("{} {}\n", file.string(), is_current ? "est à jour." : "n'est plus à jour : relancer sans --check.");
        return is_current ? 0 : 1;
    }
    if (!folder.write(file.filename().string(), module))
        return 1;
    fmt::print("export_economy_catalog: {} écrit.\n", file.string());
}
