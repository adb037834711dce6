#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/shared/goods/shop_item_definition.h"

/// A banner with the offer of the day, and its price or a note that the player owns it.
class DailyOfferBanner : public Button {
public:
    DailyOfferBanner();
    void show_offer(const ShopItemDefinition& offer);
    /// Returns a text such as "2 j 5 h restantes", translated, or "" if the offer has no end.
    /// `expires_at` is in ISO 8601, and the current time is `unix_seconds`.
    static std::string countdown(const std::string& expires_at, std::int64_t unix_seconds);

private:
    void resize() override;

    Margin& _frame = add<Margin>();
    Row& _row = _frame.add<Row>(16);
    PanelBox& _picture = _row.add<PanelBox>("CardVisual");
    LookPicture& _look = _picture.add<LookPicture>();
    Column& _texts = _row.add<Column>(6);
    Label& _name = _texts.add<Label>("", "TitleM");
    IconLabel& _time_left = _texts.add<IconLabel>("timer", "", "BodyS");
    PanelBox& _pill = _texts.add<PanelBox>("PricePill");
    IconLabel& _price = _pill.add<IconLabel>("", "", "Numeric");
};
