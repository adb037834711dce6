/*
 * Starts the country manager and also provides it under its PlayerCountries interface.
 */
#include "game/connections/countries/open.h"
#include "engine/scene/tree.h"
#include "game/connections/countries/player_country_manager.h"

void open_countries(Tree& tree)
{
    tree.provide_service<PlayerCountries>(tree.start_service<PlayerCountryManager>());
}
