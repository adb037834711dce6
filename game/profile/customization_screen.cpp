/*
 * Lays a top bar and a margin over a full-size panel, then hands both to ScreenFrame; the country
 * picker sits in a Narrow of 880.
 */
#include "game/profile/customization_screen.h"
#include "engine/ui/widgets/panel.h"
#include "game/countries/country_picker.h"
#include "game/navigation/top_bar.h"
#include "game/widgets/kit/narrow.h"

CustomizationScreen::CustomizationScreen()
{
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& content = add<Margin>();
    content.place(anchors::FULL);
    content.add<Narrow>(880.f).add<CountryPicker>();
    ScreenFrame::apply(&content, &add<TopBar>("Mon identité"));
}
