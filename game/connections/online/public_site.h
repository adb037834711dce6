#pragma once
#include "engine/files/record.h"

/// The game's public website, which the publisher sets in `resources/online/LegalLinks`.
struct PublicSite {
    std::string site; ///< such as "https://example.com"; "" if there is none

    void read(Record& from) { from.field("site", site); }
    std::string host() const { return site.substr(site.find("://") == site.npos ? 0 : site.find("://") + 3); }
    static PublicSite load() { return load_record<PublicSite>("resources/online/LegalLinks"); }
};
