/*
 * Turns JSON from the back end into event definitions, and rank rewards into text for the player.
 * `to_definitions` passes each entry to `to_definition`, which rejects it without an id and both
 * times, and otherwise fills every field with a usable value. The small readers above them handle
 * one nested record each and share the same approach: a bad value falls back to a default instead
 * of failing the whole event.
 */
#include "game/prizes/events/remote_event_parser.h"
#include "engine/base/translation.h"
#include "game/connections/online/calls/reading.h"

/// Returns the index of the text among `names`; `missing` if there is no text, `unknown` for any other text.
template <class Choice>
static Choice _choice_in(
    const Json& object, const char* key, std::initializer_list<std::string_view> names, Choice missing, Choice unknown)
{
    const std::string name = text_in(object, key);
    const auto* found = std::ranges::find(names, name);
    // The position in `names` is cast to the enum, so callers must list the names in the order of
    // its values. "OFFICIAL" in the list of tiers is at position 1 and becomes `Tier(1)`.
    return found != names.end() ? Choice(found - names.begin()) : name.empty() ? missing : unknown;
}

// Negative amounts become 0, so -50 coins count as no coins.
static int _amount_in(const Json& object, const char* key)
{
    return std::max(0, int32_in(object, key));
}

/// Also accepts colours such as "F96" and "FF9966FF".
static std::optional<Color> _color_in(const Json& object, const char* key)
{
    const std::string text = text_in(object, key);
    // `starts_with` yields 0 or 1, which is just the number of characters to skip.
    const std::string_view digits = std::string_view(text).substr(text.starts_with('#'));
    std::string written = "#";
    // Fewer than six digits are taken as the short form, and each is doubled: "F96" becomes
    // "#FF9966". Longer texts are copied digit by digit.
    for (const char digit : digits)
        written.append(digits.size() < 6 ? 2 : 1, digit);
    return Color::parse(written);
}

static EventAccessRule _rule_in(const Json& rule)
{
    return {text_in(rule, "rule_type", "NONE"), int32_in(rule, "int_param"), text_in(rule, "label")};
}

static EventSponsorDefinition _sponsor_in(const Json& sponsor)
{
    using Tier = EventSponsorDefinition::Tier;
    // A sponsor with a missing or unknown tier counts as a partner.
    return {text_in(sponsor, "sponsor_name"),
        _choice_in(sponsor, "tier", {"PRIMARY", "OFFICIAL", "PARTNER"}, Tier::PARTNER, Tier::PARTNER),
        int32_in(sponsor, "display_order"), text_in(sponsor, "logo_url"), text_in(sponsor, "banner_url"),
        trimmed(text_in(sponsor, "click_url"))};
}

static EventRankReward _prize_in(const Json& prize)
{
    const Json& reward = dictionary_in(prize, "reward");
    // Without `rank_to`, the prize is for a single rank: a `rank_from` of 1 alone gives ranks 1 to
    // 1.
    const int from = int32_in(prize, "rank_from");
    return {from, int32_in(prize, "rank_to", from), trimmed(text_in(prize, "label")), _amount_in(reward, "coins"),
        _amount_in(reward, "gems"), _amount_in(reward, "xp"), text_in(reward, "item_id")};
}

static std::vector<EventRewardDefinition> _rewards_in(const Json& event)
{
    // A reward of unknown kind is left out, since no default would tell what to hand out. -1 can't
    // clash with a kind, because those are positions from 0.
    constexpr int NONE = -1;
    std::vector<EventRewardDefinition> rewards;
    for (const Json& reward : list_in(event, "rewards"))
        if (const int kind = _choice_in(reward, "kind", {"COINS", "XP", "COSMETIC"}, NONE, NONE); kind != NONE)
            rewards.push_back({text_in(reward, "tier_id"), _amount_in(reward, "points_required"),
                EventRewardDefinition::Kind(kind), _amount_in(reward, "amount"), text_in(reward, "item_id"),
                _amount_in(reward, "bonus_coins"), text_in(reward, "label"), int32_in(reward, "rarity")});
    return rewards;
}

std::optional<EventDefinition> RemoteEventParser::to_definition(const Json& event)
{
    using Type = EventDefinition::EventType;
    EventDefinition read;
    read.id = text_in(event, "id");
    read.starts_at = int_in(event, "starts_at");
    read.ends_at = int_in(event, "ends_at");
    // Nothing else is read if one of these is missing. A time that is 0 or negative counts as
    // missing.
    if (read.id.empty() || read.starts_at <= 0 || read.ends_at <= 0)
        return {};
    read.display_name = text_in(event, "display_name", read.id);
    read.description = text_in(event, "description");
    // A missing type and an unknown one differ: the first makes a challenge, the second a
    // tournament.
    read.event_type = _choice_in(event, "event_type", {"TOURNAMENT", "CHALLENGE", "SEASONAL", "COMMUNITY", "SPONSORED"},
        Type::CHALLENGE, Type::TOURNAMENT);
    // A colour that can't be parsed leaves the default of `EventDefinition` in place.
    read.theme_color = _color_in(event, "theme_color").value_or(read.theme_color);
    read.banner_url = text_in(event, "banner_url");
    read.arena_skin_id = text_in(event, "arena_skin_id");
    // Keeps the size from 2 to 4: 7 becomes 4, 1 becomes 2, and a missing value becomes 4.
    read.match_party_size = std::clamp(int32_in(event, "match_party_size", 4), 2, 4);
    read.people = int32_in(event, "people", 2);
    read.points_per_win = _amount_in(event, "points_per_win");
    read.points_per_participation = _amount_in(event, "points_per_participation");
    read.max_counted_matches_per_day = _amount_in(event, "max_counted_matches_per_day");
    read.access_rules = records_in(event, "access_rules", _rule_in);
    read.rewards = _rewards_in(event);
    read.rank_rewards = records_in(event, "rank_rewards", _prize_in);
    read.sponsors = records_in(event, "sponsors", _sponsor_in);
    read.community = dictionary_in(event, "community");
    return read;
}

std::vector<EventDefinition> RemoteEventParser::to_definitions(const Json& events)
{
    std::vector<EventDefinition> read;
    // The first valid event with an id wins. One that was rejected doesn't reserve its id, so a
    // later valid one with the same id is still accepted.
    for (const Json& event : events)
        if (auto one = to_definition(event);
            one && std::ranges::find(read, one->id, &EventDefinition::id) == read.end())
            read.push_back(std::move(*one));
    return read;
}

std::string RemoteEventParser::describe_rank_reward(const EventRankReward& reward)
{
    const auto ordinal = [](int rank) { return rank == 1 ? tr("1er") : tr("%de", rank); };
    // Collects only what the reward really contains, so that zero amounts leave no trace in the
    // text.
    std::vector<std::string> parts;
    if (reward.coins > 0)
        parts.push_back(tr("%d pièces", reward.coins));
    if (reward.gems > 0)
        parts.push_back(tr("%d gemmes", reward.gems));
    if (reward.xp > 0)
        parts.push_back(tr("%d XP", reward.xp));
    if (!reward.item_id.empty())
        parts.push_back(tr("1 objet exclusif"));
    const std::string pieces = fmt::format("{}", fmt::join(parts, " + "));
    const std::string label = tr(reward.label);
    // A single rank is written once, as in "1er"; ranks 2 to 4 become "2e-4e".
    const std::string ranks =
        ordinal(reward.rank_from) + (reward.rank_to == reward.rank_from ? "" : "-" + ordinal(reward.rank_to));
    // Without a label, the contents stand alone, as in "1er : 500 pièces + 20 gemmes". With a
    // label but no contents, the brackets are dropped. With both, the contents follow the label in
    // brackets.
    return tr("%s : %s", ranks, label.empty() ? pieces : parts.empty() ? label : fmt::format("{} ({})", label, pieces));
}
