/*
 * Presents one reward in a dialog, with an entrance that grows with its rarity. open_reward fills
 * in the texts and buttons, picks either the turning preview or the flat picture, shows the dialog
 * and starts the entrance, which runs on its own. The primary button merely records whether to
 * equip. The wish is acted on in _dismiss, after the effects have been stopped and the owner has
 * been told that the dialog is closed.
 */
#include "game/prizes/pass/reward_spotlight_modal.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/belongings/looks/cosmetic_preview.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/effects/screen_flash.h"
#include "game/interface/widgets/effects/shockwave_ring.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/prizes/pass/pass_texts.h"
#include "game/prizes/pass/reward_picture.h"
#include "game/shared/goods/rarity.h"
#include "game/table/nameplate/rarity_frame.h"

RewardSpotlightModal::RewardSpotlightModal()
    : _column(lay_out().add<Column>(4)),
      _visual(_column.add<Control>()),
      _stage(_visual.add<CosmeticPreview>()),
      _picture(_visual.add<RewardPicture>()),
      _rarity(_column.add<Label>("", "BodyM")),
      _kind(_column.add<Label>("", "BodyS")),
      _tier(_column.add<Label>("", "Caption")),
      _flash(add<ScreenFlash>()),
      _ring(add<ShockwaveRing>()),
      _confetti(add<CelebrationFx>())
{
    _stage.place(anchors::FULL);
    _picture.place(anchors::FULL);
    _flash.place(anchors::FULL);
    _confetti.place(anchors::FULL);
    // These texts are translated or put together before they are set, so the labels must not
    // translate them again.
    for (Label* text : {&_rarity, &_kind, &_tier}) {
        text->set_translated(false);
        text->set_text_align(HorizontalAlign::CENTER);
        text->set_wrap(true);
    }
    find<Label>(TITLE_NODE)->set_text_align(HorizontalAlign::CENTER);
    find<Label>(TITLE_NODE)->set_translated(false);
    primary_pressed.connect(this, [this] {
        // The primary button reads "CONTINUER" when the item can't be equipped, so a press counts
        // as a wish to equip only if _can_equip is set.
        _equip_chosen = _can_equip;
        dismiss();
    });
}

bool RewardSpotlightModal::should_spotlight(PassRewardPlace reward)
{
    // The tier must exist in the catalog. A milestone gets the spotlight whatever the rarity of
    // its reward.
    return PassTierCatalog::shared().find(reward.tier_index)->is_milestone
        || Rarity::triggers_spotlight(definition_of(reward).rarity());
}

void RewardSpotlightModal::open_reward(PassRewardPlace place)
{
    const PassRewardDefinition& reward = definition_of(place);
    const int rarity = reward.rarity();
    _item_id = reward.item_id;
    // Coins have no item id, and an item that is already worn needs no offer. Both leave a single
    // button.
    _can_equip =
        !_item_id.empty() && CosmeticEquipService::can_equip(_item_id) && !CosmeticEquipService::is_equipped(_item_id);
    _equip_chosen = false;
    set_header(reward.resolved_label());
    set_actions(_can_equip ? "ÉQUIPER" : "CONTINUER", _can_equip ? "CONTINUER" : "");
    _rarity.set_text(upper(Rarity::display_name(rarity)));
    _rarity.override_theme("text", rarity_color(rarity));
    _tier.set_text(tier_caption(place));
    // This uses _can_equip for the height of the stage, so it has to come after the buttons have
    // been decided.
    _show_look(reward);
    show();
    _clamp_panel();
    _reveal(rarity);
}

/// Returns the height that the texts and buttons leave for the reward itself.
static float _stage_height_for(float viewport_height, bool has_two_buttons)
{
    constexpr float CHROME_HEIGHT = 168, INFO_HEIGHT = 120, STAGE_MIN_HEIGHT = 96, STAGE_MAX_HEIGHT = 220;
    const float second = has_two_buttons ? 56 : 0; // on a narrow screen, it is below the first
    const float panel = ModalBase::MAX_HEIGHT_RATIO * viewport_height;
    // A panel of 500 leaves 212 for the reward with one button and 156 with two. A panel of 350
    // would leave 62, which is raised to 96, and a very tall one stops at 220.
    return std::clamp(panel - CHROME_HEIGHT - INFO_HEIGHT - second, STAGE_MIN_HEIGHT, STAGE_MAX_HEIGHT);
}

void RewardSpotlightModal::_show_look(const PassRewardDefinition& reward)
{
    _visual.set_minimum_size({0, _stage_height_for(interface().size().y, _can_equip)});
    const auto look = close_look_at(reward);
    _stage.set_visible(look.has_value());
    _picture.set_visible(!look);
    // Emotes are shown without turning. Other looks turn at 16 degrees per second, a full circle
    // in 22.5 seconds.
    if (look)
        _stage.show_look(*look, 0, look->kind == CosmeticPreviewPayload::EMOTE ? 0 : SPIN_DEGREES_PER_SECOND);
    else
        _picture.show_reward(reward);
    // An item without a close look gets neither a kind nor an amount here, since the amount is for
    // rewards without an item.
    const std::string coins = reward.item_id.empty() ? tr("+%d pièces", reward.coin_value) : "";
    set_optional_text(_kind, look ? look->kind_label() : coins);
}

// ---------------------------------------------------------------------------------------------------------------------
// Entrance

static const char* _reward_sfx(int rarity)
{
    switch (rarity) {
    case Rarity::COMMON:
        return "sfx_wheel_reward_common";
    case Rarity::RARE:
    case Rarity::SUPER_RARE:
        return "sfx_wheel_reward_rare";
    case Rarity::EPIC:
        return "sfx_wheel_reward_epic";
    default:
        return "sfx_wheel_reward_legendary";
    }
}

Task<> RewardSpotlightModal::_reveal(int rarity)
{
    // An earlier entrance may have left other values behind. With reduced motion these are also
    // the final ones, and only the sound marks the arrival.
    _visual.set_scale(1);
    _visual.set_opacity(1);
    if (!Motion::reduced()) {
        _visual.set_opacity(0);
        co_await frames(2);
        if (rarity >= Rarity::LEGENDARY)
            co_await seconds(HIT_STOP_SECONDS);
        // The dialog may have been dismissed during the waits. Stopping here keeps effects and
        // sound from starting after _dismiss has cleaned up.
        if (!is_visible() || is_closing())
            co_return;
        _visual.set_scale(ARRIVE_FROM_SCALE);
        // The opacity takes half as long as the scale, so the reward is fully visible while it is
        // still growing into place.
        tween(_visual).opacity(1).over(ARRIVE_SECONDS / 2).scale(1).over(ARRIVE_SECONDS).curve(BACK_OUT);
        _celebrate(rarity);
    }
    Sounds::play(_reward_sfx(rarity));
}

void RewardSpotlightModal::_celebrate(int rarity)
{
    // The rarity is used as an index, so it must be from 0 to 5. The count is split over two
    // bursts: 64 gives 32 on each side.
    constexpr std::array CONFETTI_BY_RARITY{24, 32, 40, 64, 96, 128};
    const Color color = rarity_color(rarity);
    const Vec2 center = _visual.center();
    const float step = float(rarity);
    // An empty rectangle puts the ring exactly on the centre of the reward. The layout is run at
    // once so that the ring has this position before it plays.
    _ring.place({}, {center.x, center.y, center.x, center.y});
    interface().lay_out();
    _ring.play(color, 24, 220 + 40 * step, 0.5, 8 + step);
    // The flash has a strength of 0.25 for an epic reward and gains 0.05 with each rank above it.
    if (rarity >= Rarity::EPIC)
        _flash.flash(color.lightened(0.45f), 0.25f + 0.05f * float(rarity - Rarity::EPIC));
    _confetti.palette = {color, color.lightened(0.35f), {1, 0.82f, 0.2f}, ink::WHITE};
    for (const float angle : {-60.f, -120.f})
        _confetti.confetti(
            center, CONFETTI_BY_RARITY[std::size_t(rarity)] / 2, angle, 50, {.stars = 0.15f + 0.04f * step});
    _confetti.glints(center, 6 + 2 * rarity, _visual.size() / 2.f);
}

void RewardSpotlightModal::_dismiss()
{
    hide();
    _confetti.clear();
    _ring.stop();
    _flash.stop();
    _stage.clear();
    // The flag is true only after the primary button was pressed for an item that can be equipped.
    // Closing the dialog in another way therefore equips nothing.
    const bool equips = std::exchange(_equip_chosen, false);
    closed.emit();
    if (equips)
        equip_requested.emit(_item_id);
}
