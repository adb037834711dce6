/*
 * Makes the address of a legal page from the site kept in a record; without a site it is empty,
 * not a bare path.
 */
#include "game/menus/terms/legal_links.h"
#include "engine/files/record.h"

namespace {

struct PublicSite {
    std::string site;
    void read(Record& from) { from.field("site", site); }
};

}

std::string LegalLinks::_page(std::string_view path)
{
    const std::string site = load_record<PublicSite>("resources/legal/LegalLinks").site;
    return site.empty() ? "" : site + std::string(path);
}
