/*
 * Decides how a reward is drawn and draws it. An icon named by the reward wins, then a look that
 * the base class draws, and last an icon found through the item's id. Whether _icon is set tells
 * draw which of the two ways to take.
 */
#include "game/prizes/pass/reward_picture.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/table/nameplate/plate_look.h"

std::optional<CosmeticPreviewPayload> close_look_at(const PassRewardDefinition& reward)
{
    const auto payload = CosmeticPreviewPayload::for_item(reward.item_id);
    return payload ? payload : CosmeticPreviewPayload::for_die(reward.item_id);
}

static Icon _icon_of(const std::string& id)
{
    if (id.empty())
        return IconCatalog::get_icon("coin");
    if (Icon plate = plate_icon(id))
        return plate;
    // An id without an icon of its own swaps its prefix: "throw_rose" becomes "emoji_rose".
    // Without an underscore, npos + 1 wraps to 0 and the whole id is kept.
    return IconCatalog::get_icon(IconCatalog::has_icon(id) ? id : "emoji_" + id.substr(id.find('_') + 1));
}

RewardPicture::RewardPicture(const PassRewardDefinition& reward)
{
    show_reward(reward);
}

void RewardPicture::show_reward(const PassRewardDefinition& reward)
{
    _icon = reward.icon.empty() ? Icon() : IconCatalog::get_icon(reward.icon);
    const bool stands_on_board = !_icon && close_look_at(reward);
    if (!_icon && !stands_on_board)
        _icon = _icon_of(reward.item_id);
    show_look(stands_on_board ? reward.item_id : "");
    queue_redraw();
}

void RewardPicture::draw(Canvas& canvas)
{
    if (!_icon)
        return LookPicture::draw(canvas);
    // The smaller ratio fits the whole icon in without distortion: a 50×50 icon in a 200×100
    // control is scaled by 2, not 4.
    const float scale = std::min(size().x / _icon.size.x, size().y / _icon.size.y);
    canvas.push(Transform2D::make(size() / 2.f, 0, Vec2(scale)));
    _icon.draw(canvas, {_icon.size / -2.f, _icon.size}, {});
    canvas.pop();
}
