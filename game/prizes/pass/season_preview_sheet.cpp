/*
 * Fills a scrolling page with what the season offers. populate empties the gallery and builds it
 * again from the season and the tier catalog: name and tagline, main reward, milestones, then the
 * totals by rarity. One pass over the tiers both adds the milestone rows and counts the rarities,
 * so the totals are complete only after it.
 */
#include "game/prizes/pass/season_preview_sheet.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/prizes/pass/pass_texts.h"
#include "game/prizes/season/season_manager.h"
#include "game/shared/goods/rarity.h"
#include "game/table/nameplate/rarity_frame.h"

SeasonPreviewSheet::SeasonPreviewSheet() : _gallery(add<Column>(12))
{
    set_vertical(Align::FILL, 1);
}

/// `text` is already in the player's language.
static Label& _add_text(Node& parent, std::string text, const char* variation)
{
    auto& label = parent.add<Label>(std::move(text), variation);
    label.set_translated(false);
    label.set_wrap(true);
    return label;
}

void SeasonPreviewSheet::populate()
{
    const auto& season = service<SeasonManager>();
    // Without this, a second call would add the whole page again below the first.
    _gallery.free_children();
    _add_text(_gallery, season.get_season_name(), "TitleS");
    if (const std::string tagline = season.get_tagline(); !tagline.empty())
        _add_text(_gallery, tagline, "Caption");

    const PassTierCatalog& tiers = PassTierCatalog::shared();
    const int hero_tier = season.season().hero_reward_tier;
    // A tier of 0 or less means that the season names no main reward.
    if (hero_tier > 0) {
        _add_section("RÉCOMPENSE PHARE");
        // _add_reward needs a tier that exists, so a number that the catalog doesn't know adds no
        // row.
        if (tiers.find(hero_tier))
            _add_reward({hero_tier, season.season().is_hero_reward_premium});
    }
    _add_section("PALIERS-PHARES");
    // One counter for each rarity, indexed by its value, which is why the size is the highest
    // value plus one.
    std::array<int, Rarity::MYTHIC + 1> counts{};
    for (const PassTierDefinition& tier : tiers.all())
        for (const bool premium : {false, true}) {
            counts[std::size_t(tier.reward(premium).rarity())]++;
            // The tier of the main reward is left out on both tracks, yet both its rewards are
            // counted above.
            if (tier.is_milestone && tier.tier_index != hero_tier)
                _add_reward({tier.tier_index, premium});
        }
    _add_section("RARETÉS DE LA SAISON");
    std::vector<std::string> rarities;
    // Runs from the rarest down and skips rarities without rewards. Counts of 2 mythic, 0
    // legendary and 5 epic give two entries.
    for (int rarity = Rarity::MYTHIC; rarity >= Rarity::COMMON; rarity--)
        if (const int count = counts[std::size_t(rarity)]; count > 0)
            rarities.push_back(fmt::format("{} ×{}", Rarity::display_name(rarity), count));
    _add_text(_gallery, fmt::format("{}", fmt::join(rarities, " · ")), "BodyS");
}

void SeasonPreviewSheet::_add_section(const char* title)
{
    // Unlike the texts from _add_text, a title is a key that the label translates itself.
    _gallery.add<Label>(title, "Caption").override_theme("text", Color().with_alpha(0.55f));
}

void SeasonPreviewSheet::_add_reward(PassRewardPlace place)
{
    const PassRewardDefinition& reward = definition_of(place);
    auto& row = _gallery.add<Row>(12);
    auto& frame = row.add<RarityFrame>(reward.rarity());
    frame.set_minimum_size(Vec2(44));
    frame.set_vertical(Align::CENTER);
    frame.add<GlyphBox>(reward.item_id.empty() ? "coin" : "gift", 28.f);
    auto& texts = row.add<Column>(0);
    texts.set_horizontal(Align::FILL, 1);
    _add_text(texts, reward.resolved_label(), "BodyS");
    _add_text(texts, tier_and_rarity(place), "Caption");
}
