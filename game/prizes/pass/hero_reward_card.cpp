/*
 * Shows one reward of the season, looked up in the pass catalogue by ready(). That method fills in
 * the parts that stay the same and picks between the reward's texts and a message, while refresh()
 * updates only what a claim changes, so it can be called again later. Three conditions decide
 * whether the pawn turns. They meet in _spin(), which has to run again after one of them changes.
 */
#include "game/prizes/pass/hero_reward_card.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/looks/cosmetic_preview.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/prizes/pass/pass_texts.h"
#include "game/prizes/season/season_manager.h"
#include "game/shared/goods/rarity.h"

HeroRewardCard::HeroRewardCard()
    : _row(add<Box>(Box::ROW, 12.f)),
      _stage(_row.add<CosmeticPreview>()),
      _texts(_row.add<Column>(0)),
      _name(_texts.add<Label>("", "BodyM")),
      _rarity(_texts.add<Label>("", "Caption")),
      _tier(_texts.add<Label>("", "Caption")),
      _message(_row.add<Label>("", "BodyS")),
      _obtained(_texts.add<IconLabel>("check", "Obtenue", "Caption"))
{
    auto& arrow = add<GlyphBox>("chevron_right");
    arrow.set_floating(true);
    arrow.place(anchors::RIGHT, {-32, -12, -8, 12});
    set_large(false);
    _texts.set_horizontal(Align::FILL, 1);
    _texts.set_vertical(Align::CENTER);
    // These three get texts that are already in the player's language. _message is left out, as
    // ready() gives it untranslated literals.
    for (Label* text : {&_name, &_rarity, &_tier})
        text->set_translated(false);
    _name.set_wrap(true);
    _message.set_horizontal(Align::FILL, 1);
    _message.set_wrap(true);
    _obtained.set_icon_side(14);
    _obtained.set_tint_token("accent_success");
}

void HeroRewardCard::ready()
{
    const SeasonDefinition& season = service<SeasonManager>().season();
    const PassTierDefinition* tier = PassTierCatalog::shared().find(season.hero_reward_tier);
    _texts.set_visible(tier);
    _message.set_visible(!tier);
    // The pawn stays hidden unless the reward turns out to be a skin with a 3D preview, further
    // down.
    _stage.hide();
    if (!tier) {
        // A tier of 0 or less means that the season names no main reward yet; a positive one
        // without a match is missing from the catalogue.
        _message.set_text(season.hero_reward_tier > 0 ? "Récompense phare introuvable dans le catalogue."
                                                      : "Récompense phare de saison à venir.");
        return refresh();
    }
    const PassRewardPlace place{season.hero_reward_tier, season.is_hero_reward_premium};
    const PassRewardDefinition& reward = tier->reward(place.premium);
    set_rarity(reward.rarity());
    _name.set_text(reward.resolved_label());
    _rarity.set_text(Rarity::display_name(reward.rarity()));
    _rarity.override_theme("text", rarity_color(reward.rarity()));
    _tier.set_text(tier_caption(place));
    if (const auto look = CosmeticPreviewPayload::for_item(reward.item_id);
        reward.preview_3d && look && look->kind == CosmeticPreviewPayload::SKIN) {
        _stage.show();
        _stage.show_look(*look, 0, 0);
    }
    refresh();
    // Comes after the stage has been shown or left hidden, since _spin() reads its visibility.
    _spin();
}

void HeroRewardCard::refresh()
{
    const SeasonDefinition& season = service<SeasonManager>().season();
    const bool is_claimed =
        service<BattlePassManager>().is_claimed({season.hero_reward_tier, season.is_hero_reward_premium});
    _obtained.set_visible(is_claimed);
    set_opacity(is_claimed ? 0.85f : 1);
}

void HeroRewardCard::set_paused(bool paused)
{
    _is_paused = paused;
    _spin();
}

void HeroRewardCard::set_large(bool large)
{
    _row.set_direction(large ? Box::COLUMN : Box::ROW);
    _stage.set_minimum_size(large ? Vec2(0, 200) : Vec2(56, 60));
}

/// Only turns the pawn if needed, as a still picture costs nothing.
void HeroRewardCard::_spin()
{
    _stage.stage().set_auto_spin(_stage.is_visible() && !_is_paused && Motion::loops() ? SPIN_DEGREES_PER_SECOND : 0);
}
