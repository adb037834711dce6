/*
 * Lays out the banner of the daily offer and fills it in. The constructor sets up the fixed parts,
 * resize() adapts the margins to the width, and show_offer() sets picture, name, remaining time
 * and price from the offer and the player's ownership.
 */
#include "game/belongings/shop/daily_offer_banner.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/connections/online/calls/reading.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/lamp.h"

/// The colours of an evening sky.
static StyleBox _dusk(float light)
{
    StyleBox sky = StyleBox::flat(Color::hex("#7A2F5E").lightened(light), 20);
    sky.has_gradient = true;
    sky.fill_below = Color::hex("#C9603A").lightened(light);
    sky.border = Sides::all(2.5f);
    sky.border_color = ink::DARK;
    return sky;
}

DailyOfferBanner::DailyOfferBanner() : Button("", "CardButton")
{
    for (const auto& [state, light] : {std::pair("normal", 0.f), {"hover", 0.04f}, {"pressed", 0.1f}})
        override_theme(state, _dusk(light));
    _picture.set_minimum_size({136, 124});
    // _look was already added by its member initializer, so the lamp has to be moved in front of
    // it in the list of children.
    _picture.move_child(_picture.add<Lamp>(Lamp::WARM), 0);
    _look.set_floating(true); // as large as the banner is high
    _look.place(anchors::FULL, {-12, -12, 12, 12});
    _texts.set_horizontal(Align::FILL, 1);
    _texts.set_vertical(Align::CENTER);
    _name.set_wrap(true);
    _time_left.set_icon_side(18);
    _pill.set_horizontal(Align::START);
    _pill.set_theme(on_paper());
    for (Control* part : std::initializer_list<Control*>{&_picture, &_pill})
        part->set_pointer_mode(PointerMode::IGNORE);
}

/// Keeps the picture and the price next to each other in the middle of a wide screen.
void DailyOfferBanner::resize()
{
    constexpr float MIN_MARGIN = 16, CONTENT_WIDTH = 400;
    // At a width of 1000 each side gets 300, which leaves 400 for the content. Below 432 the
    // margin stays at 16 and the content shrinks.
    const float side = std::max(MIN_MARGIN, (size().x - CONTENT_WIDTH) / 2);
    _frame.set_margins({side, 12, side, 12});
}

void DailyOfferBanner::show_offer(const ShopItemDefinition& offer)
{
    _look.show_look(offer.goes_with);
    _name.set_text(offer.display_name);
    const bool is_owned = service<ShopManager>().is_owned(offer.id), in_gems = offer.price_gems > 0;
    // An owned offer gets no countdown, and an empty text hides the whole line. For the price,
    // gems take precedence over coins.
    const std::string time_left = is_owned ? "" : countdown(offer.expires_at, tree().clock().unix_seconds());
    _time_left.set_visible(!time_left.empty());
    _time_left.set_text(time_left);
    _price.set_icon(is_owned ? "check" : in_gems ? "gem" : "coin");
    _price.set_text(is_owned ? "Possédé" : amount_text(in_gems ? offer.price_gems : offer.price_coins));
}

std::string DailyOfferBanner::countdown(const std::string& expires_at, std::int64_t unix_seconds)
{
    if (expires_at.empty())
        return "";
    const std::int64_t left = iso_to_unix_ms(expires_at) / 1000 - unix_seconds;
    if (left <= 0)
        return tr("Offre expirée");
    // Only the two largest units are shown: 190000 seconds are 2 days, 4 hours and 46 minutes, and
    // the text names just the days and hours.
    const std::int64_t days = left / 86400, hours = left % 86400 / 3600, minutes = left % 3600 / 60;
    if (days > 0)
        return tr("%d j %d h restantes", days, hours);
    if (hours > 0)
        return tr("%d h %02d restantes", hours, minutes);
    // Anything below two minutes reads as 1, so the last seconds never show 0.
    return minutes < 2 ? tr("%d min restante", 1) : tr("%d min restantes", minutes);
}
