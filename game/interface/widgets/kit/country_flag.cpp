/*
 * Shows a flag looked up through the PlayerCountries service and hides itself if there is none.
 * Changes of id, code, language or enabled state end in _refresh, which looks the flag up anew.
 * Outside the tree it finds no flag, so enter refreshes again.
 */
#include "game/interface/widgets/kit/country_flag.h"
#include "engine/scene/tree.h"

CountryFlag::CountryFlag()
{
    set_vertical(Align::CENTER);
    set_flag_height(HEIGHT);
    hide();
}

void CountryFlag::enter()
{
    if (auto* countries = find_service<PlayerCountries>())
        countries->country_changed.connect(this, &CountryFlag::_on_country_changed);
    _refresh();
}

void CountryFlag::set_user_id(std::string user_id)
{
    // The exchange returns the old id, which is compared with the new one, so setting the same id
    // again costs no lookup.
    if (std::exchange(_user_id, std::move(user_id)) != _user_id)
        _refresh();
}

void CountryFlag::set_country_code(std::string country_code)
{
    if (std::exchange(_country_code, std::move(country_code)) != _country_code)
        _refresh();
}

void CountryFlag::set_flag_height(float flag_height)
{
    flag_height = std::clamp(flag_height, 8.f, 64.f);
    // A height of 16 gives 21.33, rounded to a width of 21.
    set_minimum_size({std::round(flag_height * ASPECT), flag_height});
}

void CountryFlag::set_enabled(bool enabled)
{
    _is_enabled = enabled;
    _refresh();
}

void CountryFlag::_on_country_changed(const std::string& user_id)
{
    if (user_id == _user_id)
        _refresh();
}

void CountryFlag::_refresh()
{
    auto* countries = is_in_tree() && _is_enabled ? find_service<PlayerCountries>() : nullptr;
    // Cleared first, so an old flag doesn't stay when the service is missing or flags are
    // disabled.
    _flag = {};
    if (countries)
        _flag = countries->flag_icon(_user_id.empty() ? _country_code : countries->country_for(_user_id));
    set_visible(bool(_flag));
    set_tooltip(_flag.name);
    queue_redraw();
}

void CountryFlag::draw(Canvas& canvas)
{
    _flag.draw(canvas, {{}, size()}, {});
}
