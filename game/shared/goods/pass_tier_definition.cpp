/*
 * Loads the tiers of the pass and works out where an amount of XP stands among them. Tiers are
 * kept in one vector, by rising index and XP, and the lookups by XP build on next_at(), which
 * relies on that order. Rewards take their label and rarity from the good they give, unless they
 * have their own.
 */
#include "game/shared/goods/pass_tier_definition.h"
#include "engine/base/translation.h"
#include "engine/files/assets.h"
#include "engine/files/config_file.h"
#include "engine/files/record.h"
#include "game/shared/goods/good.h"

// A label of its own comes first, then the amount of coins if there is no item, then the good's
// name. An id that no catalog knows is shown as it is.
std::string PassRewardDefinition::resolved_label() const
{
    if (!label.empty())
        return tr(label);
    if (item_id.empty())
        return tr("%d pièces", coin_value);
    const Good* good = find_good(item_id);
    return good ? tr(good->display_name) : item_id;
}

int PassRewardDefinition::rarity() const
{
    // A negative value stands for no rarity of its own, so 0, which is COMMON, still counts as a
    // choice.
    if (own_rarity >= 0)
        return own_rarity;
    const Good* good = find_good(item_id);
    return good ? good->rarity : Rarity::COMMON;
}

void PassRewardDefinition::read(Record& record)
{
    record.field("coins", coin_value, 0);
    record.field("item", item_id);
    record.field("label", label);
    auto rarity_value = Rarity::Value(own_rarity);
    record.field("rarity", rarity_value, {"COMMON", "RARE", "SUPER_RARE", "EPIC", "LEGENDARY", "MYTHIC"});
    own_rarity = rarity_value;
    record.field("icon", icon);
    record.field("preview_3d", preview_3d);
    if (coin_value == 0 && item_id.empty())
        record.fault("elle ne donne rien");
}

void PassTierDefinition::read(Record& record)
{
    record.field("xp_required", xp_required, 0);
    record.field("is_milestone", is_milestone);
    record.field("free", free_reward);
    record.field("premium", premium_reward);
}

// ---------------------------------------------------------------------------------------------------------------------

const PassTierCatalog& PassTierCatalog::shared()
{
    // A file that can't be read gives an empty text and so a catalog without tiers, which the
    // lookups below handle.
    static const PassTierCatalog catalog(assets::read("resources/goods/pass_tiers.cfg").value_or(""));
    return catalog;
}

PassTierCatalog::PassTierCatalog(std::string_view text)
{
    const Json sections = parse_config(text).value_or(Json::object());
    for (const auto& [name, fields] : sections.items()) {
        if (name.empty())
            continue;
        PassTierDefinition tier{.tier_index = std::atoi(name.c_str())};
        Record record("pass_tiers : " + name, fields);
        record.read_into(tier);
        // The first tier must be 1, and each later one must raise the index by exactly 1 and need
        // more XP. Equal XP would leave a step of zero length, by which ratio_at() could not
        // divide.
        const bool follows = _tiers.empty()
            ? tier.tier_index == 1
            : tier.tier_index == _tiers.back().tier_index + 1 && tier.xp_required > _tiers.back().xp_required;
        if (!follows)
            record.fault("il ne suit pas le palier précédent");
        _tiers.push_back(std::move(tier));
    }
}

const PassTierDefinition* PassTierCatalog::find(int tier_index) const
{
    const auto found = std::ranges::find(_tiers, tier_index, &PassTierDefinition::tier_index);
    return found == _tiers.end() ? nullptr : &*found;
}

// The comparison is strict, so a tier is reached at exactly its xp_required. Null means that no
// tier is left.
const PassTierDefinition* PassTierCatalog::next_at(std::int64_t xp) const
{
    const auto next = std::ranges::find_if(_tiers, [&](const auto& tier) { return tier.xp_required > xp; });
    return next == _tiers.end() ? nullptr : &*next;
}

int PassTierCatalog::tier_at(std::int64_t xp) const
{
    const PassTierDefinition* next = next_at(xp);
    if (!next)
        return _tiers.empty() ? 0 : _tiers.back().tier_index;
    // The tier before `next` is the last one reached; stepping back is valid because the front is
    // handled first. With tiers at 100 and 300, 250 XP gives tier 1 and 50 XP gives 0.
    return next == &_tiers.front() ? 0 : (next - 1)->tier_index;
}

double PassTierCatalog::ratio_at(std::int64_t xp) const
{
    const PassTierDefinition* next = next_at(xp);
    if (!next)
        return 1;
    // Progress towards the first tier starts from 0 XP. With tiers at 100 and 300, 250 XP gives
    // (250 - 100) / (300 - 100) = 0.75.
    const int base = next == &_tiers.front() ? 0 : (next - 1)->xp_required;
    return double(xp - base) / (next->xp_required - base);
}
