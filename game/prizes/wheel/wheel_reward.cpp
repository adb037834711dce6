/*
 * Reads prizes from JSON, describes them in the player's language and decides whether they can be
 * handed over. The table KINDS drives the first two: a type's number is its row, so the enum and
 * the table must change together. Granting credits energy here, while other grantable types merely
 * succeed.
 */
#include "game/prizes/wheel/wheel_reward.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/shared/goods/good.h"

namespace {

// Looks and the unknown kind leave out the last texts, which are then null. Check is_quantity()
// before using them.
struct RewardKind {
    const char *type_key, *icon;
    const char *one, *several; ///< the texts for one and for several, or for a look
    const char* short_label;
};

}

/// In the order of `WheelReward::Type`.
static constexpr std::array<RewardKind, WheelReward::UNKNOWN + 1> KINDS{{
    {"COINS", "coin", "%d pièce", "%d pièces", "%d"},
    {"GEMS", "gem", "%d gemme", "%d gemmes", "%d"},
    {"XP", "xp", "%d XP du Pass", "%d XP du Pass", "%d XP"},
    {"ENERGY", "energy", "%d énergie", "%d énergie", "+%d"},
    {"FRAGMENT", "fragment", "%d éclat", "%d éclats", "%d"},
    {"STICKER", "gift", "Sticker · %s"},
    {"EMOTE", "emote", "Émote · %s"},
    {"SKIN", "pawn", "Skin · %s"},
    {"BADGE", "profile", "%s"},
    {"YARD", "home", "Yard · %s"},
    {"UNKNOWN", "gift", "Récompense"},
}};

// The row found gives the type: "gems" becomes "GEMS", row 1, hence GEMS. A type that isn't in the
// table becomes UNKNOWN instead of failing.
WheelReward WheelReward::from_dict(const Json& d)
{
    const std::string key = upper(text_in(d, "type"));
    const auto kind = std::ranges::find(KINDS, key, &RewardKind::type_key);
    return {kind == KINDS.end() ? UNKNOWN : Type(kind - KINDS.begin()), text_in(d, "id"), int32_in(d, "quantity")};
}

std::string WheelReward::display_name() const
{
    const RewardKind& kind = KINDS[type];
    // 0 and 1 take the singular, as in French.
    if (is_quantity())
        return tr(quantity < 2 ? kind.one : kind.several, quantity);
    if (type == UNKNOWN)
        return tr(kind.one);
    // A look that isn't among the goods is shown by its raw id. A badge's name stands alone.
    const Good* good = find_good(item_id);
    const std::string name = good ? tr(good->display_name) : item_id;
    return type == BADGE ? name : tr(kind.one, name);
}

std::string WheelReward::short_label() const
{
    return is_quantity() ? filled(KINDS[type].short_label, quantity) : "";
}

std::string WheelReward::icon_name() const
{
    // A look without an icon of its own falls back to that of its kind.
    return is_item() && IconCatalog::has_icon(item_id) ? item_id : KINDS[type].icon;
}

// ---------------------------------------------------------------------------------------------------------------------

bool WheelRewardGranter::is_owned(const WheelReward& reward)
{
    return reward.is_item() && CosmeticGrantService::is_owned(reward.item_id);
}

bool WheelRewardGranter::can_grant(const WheelReward& reward)
{
    // Refuses amounts of zero or less. UNKNOWN is neither an amount nor a look, so it is refused
    // too.
    return reward.is_quantity() ? reward.quantity > 0
                                : reward.is_item() && CosmeticGrantService::is_known(reward.item_id);
}

bool WheelRewardGranter::grant(const WheelReward& reward, const std::string& transaction_id)
{
    // Only energy gets as far as the manager; the reference derived from the transaction lets it
    // recognize a repeated call.
    return can_grant(reward)
        && (reward.type != WheelReward::ENERGY
            || service<EnergyManager>().grant_energy(reward.quantity, reference_for(transaction_id), "wheel"));
}
