/*
 * Lets tests of advertisements run the game against a site that lives in memory. AdSite stands in
 * front of the network that was there before, answers the addresses containing "/ads/" from its
 * map of files and passes the rest on. The constructor of Cinema registers the site and the
 * notices before it opens the advertisements and goes online. A test then builds campaigns with
 * poster or reel, which also put the media on the site, and hands them to publish, which replaces
 * the manifest and makes the game load it.
 */
#pragma once
#include "engine/base/log.h"
#include "engine/images/codec.h"
#include "engine/sound/mixer.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/notices.h"
#include "game/prizes/ads/campaigns/house_ad_manager.h"
#include "game/prizes/ads/open.h"
#include "game/prizes/ads/watching/house_ad_view.h"
#include "game/prizes/ads/watching/rewarded_ad_modal.h"
#include "game/shared/campaigns/house_ad_video_file.h"
#include "tests/home/menus/desk.h"

/// The site that provides the advertisements. All other requests go to the back end.
struct AdSite final : Network {
    explicit AdSite(Network& others) : others(others) { }

    Task<HttpReply> fetch(HttpRequest request) override
    {
        // The marker is found anywhere in the address, so the host does not matter. The rest of
        // the address, from the marker on, is the key in files.
        const auto place = request.address.find("/ads/");
        if (place == std::string::npos)
            co_return co_await others.fetch(std::move(request));
        const std::string path = request.address.substr(place);
        // Noted before the delay and the lookup, so requests that end in a 404 are counted, too.
        paths.push_back(path);
        bodies.push_back(request.body);
        co_await seconds(delay, Pace::REAL);
        // Looked up after the delay: a file that a test erases during the wait is already gone.
        const auto found = files.find(path);
        if (found == files.end())
            co_return HttpReply{404};
        if (found->second.size() > request.most_bytes)
            co_return HttpReply{.fault = "body limit exceeded"};
        // Without a target file the content is the body of the reply. Otherwise it is written to
        // disk and the reply has only a status.
        if (request.file.empty())
            co_return HttpReply{200, found->second};
        Folder(request.file.parent_path()).write(request.file.filename().string(), found->second);
        co_return HttpReply{200};
    }
    std::unique_ptr<WebSocket> open_socket(HttpRequest request) override
    {
        return others.open_socket(std::move(request));
    }
    int count(std::string_view path) const { return int(std::ranges::count(paths, path)); }

    Network& others;
    std::map<std::string, std::string> files{{"/ads/manifest", "[]"}, {"/ads/country", "{}"}, {"/ads/telemetry", "{}"}};
    std::vector<std::string> paths, bodies;
    double delay = 0.05;
};

struct HeardNotices : Notices {
    void notify_local(const std::string& title, const std::string& text, const std::string&) override
    {
        told.push_back(title + " " + text);
    }
    std::vector<std::string> told;
};

/// A player who is online, and a site with campaigns.
struct Cinema : Desk {
    Cinema()
    {
        tree.start_service<Mixer>();
        open_economy(tree);
        site = &tree.start_service<AdSite>(*network);
        tree.provide_service<Network>(*site);
        tree.provide_service<Notices>(notices);
        open_ads(tree);
        ads = &service<HouseAdManager>();
        service<NetworkManager>().ensure_online_ready_async();
        step(60);
    }
    /// Publishes these campaigns on the site, and makes the game load them.
    void publish(const std::vector<Json>& campaigns)
    {
        site->files["/ads/manifest"] = to_text(Json(campaigns));
        ads->refresh_async();
        step(200);
    }
    /// Returns a campaign with a picture of its own.
    Json poster(const std::string& name, const Json& more = Json::object())
    {
        const std::string address = "/ads/media/" + name + ".png";
        // Keeps a file that a test has already put at this address.
        site->files.try_emplace(address, encode_png(Image(9, 16)));
        Json campaign{{"campaign_id", name}, {"media_url", address}, {"reward_amount", 20}, {"min_watch_seconds", 3}};
        // Values in more replace the defaults above, which is how reel turns a poster into a
        // video.
        campaign.update(more);
        return campaign;
    }
    /// Returns a campaign with a video.
    Json reel(const std::string& film, const Json& more = Json::object())
    {
        // The name is the hash of the very bytes served, so even a damaged film has a matching
        // name.
        const std::string address = "/ads/media/" + HouseAdVideoFile::hash_of(film) + ".ogv";
        site->files[address] = film;
        Json campaign = poster("reel", {{"media_type", "video"}, {"media_url", address}});
        campaign.update(more);
        return campaign;
    }
    std::vector<std::string> media() const
    {
        std::vector<std::string> names;
        for (const auto& entry : user_folder().list("house_ads_media"))
            names.push_back(entry.name);
        return names;
    }
    HouseAdView& view() { return *tree.root().all<HouseAdView>().at(0); }
    void press_corner() { view().find<Button>("Corner")->press(); }

    AdSite* site;
    HouseAdManager* ads;
    HeardNotices notices;
};
