/*
 * Builds the captions of the pass from translated pieces and, where needed, the state of the pass
 * at the moment of the call. Texts with optional pieces collect them in Parts and join them at the
 * end, so a missing piece leaves no stray separator. The results are plain strings that don't
 * follow a later change of language or XP.
 */
#include "game/prizes/pass/pass_texts.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/shared/goods/rarity.h"

using Parts = std::vector<std::string>;

static std::string _joined(const Parts& parts)
{
    return fmt::format("{}", fmt::join(parts, " · "));
}

// The tier must exist in the catalogue, since what find() returns is dereferenced at once.
const PassRewardDefinition& definition_of(PassRewardPlace reward)
{
    return PassTierCatalog::shared().find(reward.tier_index)->reward(reward.premium);
}

std::string tier_caption(PassRewardPlace reward)
{
    return tr("PALIER %d · %s", reward.tier_index, tr(reward.premium ? "PREMIUM" : "GRATUIT"));
}

std::string tier_and_rarity(PassRewardPlace reward)
{
    return tier_caption(reward) + " · " + Rarity::display_name(definition_of(reward).rarity());
}

std::string objective_text(const BattlePassManager::WishlistTarget& target)
{
    Parts parts{tr("OBJECTIF · Palier %d · %s", target.reward.tier_index, target.label)};
    // A claimable target needs no XP text, so this is tested first. If neither case applies, only
    // the heading and perhaps the premium part remain.
    if (target.claimable)
        parts.push_back(tr("à récupérer !"));
    else if (target.xp_remaining > 0)
        parts.push_back(tr("encore %d XP", amount_text(target.xp_remaining)));
    if (target.needs_premium)
        parts.push_back(tr("Pass Premium requis"));
    return _joined(parts);
}

std::string preview_detail(PassRewardPlace reward)
{
    const auto& pass = service<BattlePassManager>();
    if (pass.is_claimed(reward))
        return tr("Déjà réclamé");
    Parts parts;
    if (reward.premium && !pass.is_premium_unlocked())
        parts.push_back(tr("Réservé au Pass Premium"));
    // Is 0 or less once the tier's XP is reached. An unclaimed free reward then has no parts at
    // all, and the caption is empty.
    const auto missing = PassTierCatalog::shared().find(reward.tier_index)->xp_required - pass.get_current_xp();
    if (missing > 0)
        parts.push_back(tr("Encore %d XP", amount_text(missing)));
    return _joined(parts);
}

std::string claim_all_title(std::size_t count)
{
    return count == 1 ? tr("1 récompense récupérée") : tr("%d récompenses récupérées", count);
}

/// Names up to two items. If there are more, only their number is given.
std::string claim_all_summary(const BattlePassManager::Claim& claim)
{
    Parts parts, items;
    for (const PassRewardPlace& reward : claim.claimed)
        if (const PassRewardDefinition& given = definition_of(reward); !given.item_id.empty())
            items.push_back(given.resolved_label());
    if (claim.coins > 0)
        parts.push_back(tr("+%d pièces", claim.coins));
    // Three items and 150 coins give "+150 pièces · 3 objets", while one or two items appear by
    // name.
    if (items.size() > 2)
        parts.push_back(tr("%d objets", items.size()));
    else
        parts.insert(parts.end(), items.begin(), items.end());
    if (!claim.failed.empty())
        parts.push_back(tr("%d à réessayer", claim.failed.size()));
    return _joined(parts);
}
