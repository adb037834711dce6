#pragma once
#include "server/ads/campaign_folder.h"
#include "server/ads/countries_by_address.h"
#include "server/base/back_end.h"
#include "server/base/pages.h"

/// Gives games the campaigns that stand in the folder "ads", and counts how often they are seen. The folder is read
/// anew once it has changed and nobody is at work in it any more.
class HouseAds final : public Pages {
public:
    explicit HouseAds(BackEnd& back_end);

    Page answer(const PageRequest& request) override;
    /// In place of those that it had, until the folder changes.
    void publish(CampaignFolder found);
    /// What was seen in the last `days`, by campaign.
    Json figures(int days) const;

private:
    void _look();
    /// What a device has counted so far on each day; takes the place of what it said before.
    Reply _note_views(const Json& report, const std::string& address);
    std::string _day(int days_ago) const;

    BackEnd& _back_end;
    const std::filesystem::path _folder; ///< none where all stays in memory
    CampaignFolder _published;
    std::string _seen, _read; ///< states of the folder
    CountriesByAddress _countries;
    // For each address, behind which a whole town may sit
    Allowances _readings{{20, 1000}};
    Allowances _rows{{5, 2000}}; ///< of what was seen
    Alarm _next_look{_back_end, [this] { _look(); }};
};
