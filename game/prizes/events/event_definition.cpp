/*
 * Turns the data of events into texts for players and collects the faults in a definition. A label
 * from the data is used where it says enough; otherwise the text is built from the values of the
 * rule or reward.
 */
#include "game/prizes/events/event_definition.h"
#include "engine/base/translation.h"
#include "game/shared/goods/full_name.h"
#include <set>

static bool _is_blank(std::string_view text)
{
    return trimmed(text).empty();
}

std::string EventAccessRule::resolved_label() const
{
    // A label that is given wins, whatever the type of the rule.
    if (!_is_blank(label))
        return tr(label);
    if (rule_type == "MIN_BATTLE_PASS_TIER")
        return tr("Nécessite le palier %d du Pass de Combat", int_param);
    return rule_type == "MIN_COINS_BALANCE" ? tr("Nécessite %d pièces", int_param) : "";
}

std::string EventRewardDefinition::resolved_label() const
{
    // The back end labels a look only with its name, so add whether it is a badge or a yard, for example.
    if (const Good* good = find_good(item_id); good && (_is_blank(label) || label == good->display_name))
        return full_name(*good);
    if (!_is_blank(label))
        return tr(label);
    // No label and no known item are left at this point, so the id is the only name there is.
    if (kind == COSMETIC)
        return item_id;
    return kind == COINS ? tr("%d pièces", amount) : tr("%d XP de Pass", amount);
}

const EventSponsorDefinition* EventDefinition::primary_sponsor() const
{
    const auto found = std::ranges::find(sponsors, EventSponsorDefinition::PRIMARY, &EventSponsorDefinition::tier);
    return found == sponsors.end() ? nullptr : &*found;
}

std::string EventDefinition::shown_name() const
{
    // Translation could replace a player's own words if they happened to equal a known French
    // text.
    return is_community() ? display_name : tr(display_name);
}

std::string EventDefinition::shown_description() const
{
    return is_community() ? description : tr(description);
}

std::vector<std::string> EventDefinition::validate() const
{
    std::vector<std::string> faults;
    if (_is_blank(display_name))
        faults.push_back(fmt::format("EventDefinition '{}': display_name vide.", id));
    // Equal times pass: both ends are included, so such an event lasts one second.
    if (ends_at < starts_at)
        faults.push_back(
            fmt::format("EventDefinition '{}': fenêtre inversée (ends_at {} < starts_at {}).", id, ends_at, starts_at));
    for (const EventAccessRule& rule : access_rules)
        if (rule.rule_type != "NONE" && rule.int_param < 0)
            faults.push_back(fmt::format(
                "EventAccessRule ({}): int_param ne peut pas être négatif pour rule_type '{}'.", id, rule.rule_type));
    // Claims name a reward by its tier id, so ids must be unique. Blank ids are reported once as
    // blank and never enter the set.
    std::set<std::string> tiers;
    for (const EventRewardDefinition& reward : rewards) {
        if (_is_blank(reward.tier_id))
            faults.push_back(fmt::format("EventRewardDefinition ({}): tier_id vide.", id));
        else if (!tiers.insert(reward.tier_id).second)
            faults.push_back(
                fmt::format("EventDefinition '{}': tier_id de récompense dupliqué '{}'.", id, reward.tier_id));
        if (reward.kind == EventRewardDefinition::COSMETIC && _is_blank(reward.item_id))
            faults.push_back(fmt::format("EventRewardDefinition '{}': kind COSMETIC sans item_id.", reward.tier_id));
        // `resolved_label` looks up the item before it looks at the kind, so a reward of coins
        // with an item id could be shown under the item's name.
        if (reward.kind != EventRewardDefinition::COSMETIC && !_is_blank(reward.item_id))
            faults.push_back(fmt::format(
                "EventRewardDefinition '{}': item_id renseigné pour un kind non COSMETIC.", reward.tier_id));
    }
    for (const EventSponsorDefinition& sponsor : sponsors)
        if (_is_blank(sponsor.sponsor_name))
            faults.push_back(fmt::format("EventSponsorDefinition ({}): sponsor_name vide.", id));
    return faults;
}
