/*
 * Sums up the premium track in one of two forms. While it is locked, _describe() presents its
 * rewards, coins, rarities and best item; once it is open, refresh() counts what is left to claim
 * and hides the rest. The panel listens to no signal and its labels start empty, so its owner has
 * to call refresh() at first and after each change.
 */
#include "game/prizes/pass/premium_value_panel.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/shared/goods/rarity.h"
#include "game/table/nameplate/rarity_frame.h"

PremiumValuePanel::PremiumValuePanel()
    : Column(4),
      _headline(add<Label>("", "BodyS")),
      _rarities(add<Flow>(Vec2(12, 2))),
      _exclusive(add<Label>("", "BodyS"))
{
    for (Label* text : {&_headline, &_exclusive}) {
        text->set_translated(false);
        text->set_wrap(true);
    }
}

// Adds the French plural unless the name already ends in s: 3 and "Rare" give "3 Rares", but "3
// Rare" in other locales. A count of 0 takes the plural too.
std::string rarity_count_text(int count, int rarity)
{
    std::string name = Rarity::display_name(rarity);
    if (count != 1 && locale().starts_with("fr") && !name.ends_with('s'))
        name += "s";
    return fmt::format("{} {}", count, name);
}

void PremiumValuePanel::refresh()
{
    const auto& pass = service<BattlePassManager>();
    const bool is_open = pass.is_premium_unlocked();
    _rarities.set_visible(!is_open);
    _exclusive.set_visible(!is_open);
    if (!is_open)
        return _describe();
    // Includes tiers that the player hasn't reached yet, so the count is 0 only when the whole
    // track is claimed.
    const auto unclaimed = std::ranges::count_if(
        pass.get_tiers(), [&](const PassTierDefinition& tier) { return !pass.is_claimed({tier.tier_index, true}); });
    _headline.set_text(unclaimed == 0 ? tr("Piste Premium : tout est réclamé")
            : unclaimed == 1          ? tr("Piste Premium : 1 récompense encore à réclamer")
                                      : tr("Piste Premium : %d récompenses encore à réclamer", unclaimed));
}

namespace {

/// What the premium track contains.
struct PremiumValue {
    int coins = 0;
    std::map<int, int, std::greater<>> by_rarity; ///< the number of rewards, the rarest first
    const PassRewardDefinition* top = nullptr; ///< the rarest item, or null if there is none
};

}

// The top of the result points into tiers, so it must not outlive that vector.
static PremiumValue _summarize(const std::vector<PassTierDefinition>& tiers)
{
    PremiumValue value;
    for (const PassTierDefinition& tier : tiers) {
        const PassRewardDefinition& reward = tier.premium_reward;
        value.coins += reward.coin_value;
        value.by_rarity[reward.rarity()]++;
        // With >= the later tier wins a tie: of two items of rarity 3 in the 10th and 40th tier,
        // the second is kept. Rewards without an item count towards the rarities but never become
        // top.
        if (!reward.item_id.empty() && (!value.top || reward.rarity() >= value.top->rarity()))
            value.top = &reward;
    }
    return value;
}

void PremiumValuePanel::_describe()
{
    const auto& tiers = service<BattlePassManager>().get_tiers();
    const auto [coins, by_rarity, top] = _summarize(tiers);
    _headline.set_text(tr("%d récompenses Premium", tiers.size()) + (coins > 0 ? " · " + tr("%d pièces", coins) : "")
        + tr(", y compris sur les paliers déjà atteints."));
    // refresh() may run many times, so the old chips go before new ones are added.
    _rarities.free_children();
    for (const auto& [rarity, count] : by_rarity) {
        auto& chip = _rarities.add<Label>(rarity_count_text(count, rarity), "Caption");
        chip.set_translated(false);
        chip.override_theme("text", rarity_color(rarity));
    }
    // Hides the label that refresh() has just shown if the track holds no item.
    _exclusive.set_visible(top);
    if (!top)
        return;
    _exclusive.set_text(tr("Exclusif : %s (%s)", top->resolved_label(), Rarity::display_name(top->rarity())));
    _exclusive.override_theme("text", rarity_color(top->rarity()));
}
