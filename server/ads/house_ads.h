#pragma once
#include "server/ads/campaign_folder.h"
#include "server/ads/countries_by_address.h"
#include "server/base/back_end.h"
#include "server/base/pages.h"

/// Publishes the advertising campaigns in the folder "ads", and counts how often they are seen. The folder is read
/// again once it has changed and nobody is working in it any more.
class HouseAds final : public Pages {
public:
    explicit HouseAds(BackEnd& back_end);

    Page answer(const PageRequest& request) override;
    /// Replaces the published campaigns until the folder changes.
    void publish(CampaignFolder found);
    /// Returns how often each campaign was seen in the last `days`.
    Json figures(int days) const;

private:
    void _read_if_changed();
    /// Stores what a device has counted so far on each day, which replaces its previous report.
    Reply _note_views(const Json& report, const std::string& address);
    std::string _day(int days_ago) const;

    BackEnd& _back_end;
    const std::filesystem::path _folder; ///< empty if the back end stores nothing on disk
    CampaignFolder _published;
    std::string _seen, _read; ///< state of the folder at the last check, and when it was last read
    CountriesByAddress _countries;
    // Rate limits per IP address, which a whole town may share
    Allowances _readings{{20, 1000}}; ///< requests of any kind
    Allowances _rows{{5, 2000}}; ///< days and campaigns in reports
    Alarm _next_check{_back_end, [this] { _read_if_changed(); }};
};
