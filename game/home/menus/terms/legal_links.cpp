#include "game/home/menus/terms/legal_links.h"
#include "game/connections/online/public_site.h"

std::string LegalLinks::_page(std::string_view path)
{
    const std::string site = PublicSite::load().site;
    return site.empty() ? "" : site + std::string(path);
}
