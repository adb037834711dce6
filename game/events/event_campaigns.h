#pragma once
#include "engine/base/signal.h"
#include "engine/gpu/texture.h"

/// Advertisements of the house for one event. They take turns on its page. Provided by the room for advertisements;
/// until then there are none.
class EventCampaigns {
public:
    struct Campaign {
        std::string id, click_url;
        std::shared_ptr<Texture> picture;
        std::shared_ptr<Texture> picture_wide; ///< for a place that is very wide; nothing when there is no other
    };
    /// Those whose pictures are here, the heaviest first.
    virtual std::vector<Campaign> campaigns_of(const std::string& event_id) = 0;
    Signal<> campaigns_changed;

    virtual void note_shown(const std::string& campaign_id) = 0;
    virtual void note_click(const std::string& campaign_id) = 0;

protected:
    ~EventCampaigns() = default;
};
