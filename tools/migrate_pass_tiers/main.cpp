// Converts the tiers of an older season pass to the current format: one reward for each track.
#include "engine/base/text.h"
#include "engine/files/config_file.h"

static constexpr const char* HELP =
    R"(Converts the tiers of an older season pass to the current format: one reward for each track.

    ./tool.sh migrate_pass_tiers         converts game/shared/goods/records/pass_tiers.cfg
    ./tool.sh migrate_pass_tiers FILE    converts another file

Tiers in the current format don't change.
)";

/// Older passes don't name rarities: the rewards of these tiers had them, and all others were common.
static constexpr std::pair<std::string_view, const char*> RARITY_BY_TIER[] = {{"3", "RARE"}, {"6", "EPIC"}};
static constexpr std::string_view MILESTONE_TIERS[] = {"6"}; ///< even if the file doesn't say so

/// Returns `{"coins": 50, "item": "die_menthe", "label": "Dé"}`, read from `free_reward_coins`, `free_reward_item_id`
/// and `free_reward_label`. Returns an empty object if there is neither a coin nor an item.
static Json _reward(const Json& tier, std::string_view name, const std::string& track)
{
    Json reward = Json::object();
    if (const auto coins = int_in(tier, track + "_reward_coins"); coins > 0)
        reward["coins"] = coins;
    if (const std::string item = trimmed(text_in(tier, track + "_reward_item_id")); !item.empty())
        reward["item"] = item;
    if (reward.empty())
        return reward;
    if (const std::string label = trimmed(text_in(tier, track + "_reward_label")); !label.empty())
        reward["label"] = label;
    for (const auto& [index, rarity] : RARITY_BY_TIER)
        if (index == name)
            reward["rarity"] = rarity;
    return reward;
}

int main(int count, char** arguments)
{
    const std::filesystem::path file = count > 1 ? arguments[1] : "game/shared/goods/records/pass_tiers.cfg";
    if (count > 2 || file.string().starts_with("-"))
        return fmt::print("{}", HELP), file != "--help";
    fmt::print("=== Migration des paliers de Pass ===\n\n");
    const Folder folder(file.has_parent_path() ? file.parent_path() : ".");
    const auto text = folder.read(file.filename().string());
    const auto tiers = text ? parse_config(*text) : std::nullopt;
    if (!tiers)
        return fmt::print(stderr, "  {} : chargement impossible.\n", file.string()), 1;

    int migrated = 0, skipped = 0, failed = 0;
    std::string written; // converted line by line, so that comments are kept
    for (const std::string& line : split(trimmed(*text), "\n")) {
        const bool is_heading = line.starts_with('[') && line.find(']') != line.npos;
        const bool is_old = line.starts_with("free_reward_") || line.starts_with("premium_reward_");
        if (!is_old)
            written += line + "\n";
        if (!is_heading)
            continue;
        const std::string name = line.substr(1, line.find(']') - 1);
        const Json& tier = dictionary_in(*tiers, name);
        if (tier.contains("free") && tier.contains("premium")) {
            fmt::print("  {} : déjà migré, ignoré.\n", name);
            skipped++;
            continue;
        }
        bool is_whole = true;
        for (const std::string track : {"free", "premium"})
            if (!tier.contains(track)) {
                const Json reward = _reward(tier, name, track);
                is_whole &= !reward.empty();
                written += track + " = " + to_text(reward) + "\n";
            }
        const bool is_milestone = bool_in(tier, "is_milestone") || std::ranges::count(MILESTONE_TIERS, name) > 0;
        if (is_milestone && !tier.contains("is_milestone"))
            written += "is_milestone = true\n";
        if (is_whole)
            fmt::print("  {} : migré{}.\n", name, is_milestone ? ", palier-phare" : "");
        else
            fmt::print(stderr, "  {} : une de ses pistes ne donne rien.\n", name);
        (is_whole ? migrated : failed)++;
    }
    if (migrated > 0 && failed == 0 && !folder.write(file.filename().string(), written))
        failed = migrated;
    fmt::print("\n=== {} migré(s), {} déjà à jour, {} échec(s) ===\n", failed > 0 ? 0 : migrated, skipped, failed);
    return failed > 0;
}
