/*
 * Prepares a sponsor's picture for sending and gets the banners of sponsors back for display. On
 * the way out, a picture is loaded, cut to a wide shape, shrunk and encoded as WebP, and then sent
 * as base64. On the way in, a banner is looked up by its ref in `_banners`, then in the user
 * folder, and only then requested from the back end, which fills both.
 */
#include "engine/base/base64.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "game/prizes/events/event_pictures.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/shared/identity/profile_picture_codec.h"

// The functions of `CommunityTournaments` that handle the pictures of sponsors.

/// Returns the middle of the picture, in a shape that fits above a page. A picture that is too high becomes a band.
static Image _cut_to_banner(const Image& image)
{
    // The ratios are width to height. 1200 × 100 is 12, so it is cut to 500 × 100, starting at x =
    // 350. 900 × 900 is 1, so it becomes a band of 900 × 300, starting at y = 300. Ratios from 1.5
    // to 5 are left alone.
    constexpr double WIDEST = 5, NARROWEST = 1.5, BAND = 3;
    const double ratio = double(image.width) / std::max(1, image.height);
    if (ratio > WIDEST) {
        const int width = int(image.height * WIDEST);
        return cropped(image, (image.width - width) / 2, 0, width, image.height);
    }
    if (ratio < NARROWEST) {
        const int height = int(image.width / BAND);
        return cropped(image, 0, (image.height - height) / 2, image.width, height);
    }
    return image;
}

CommunityTournaments::PreparedBanner CommunityTournaments::prepare_sponsor_banner(std::string_view file)
{
    const auto source = ProfilePictureCodec::load_source(file);
    if (!source.ok)
        return {.error = source.error.empty() ? "invalid_banner" : source.error};
    Image banner = _cut_to_banner(source.image);
    // The smallest factor wins, so the banner fits both limits and keeps its shape. The 1 prevents
    // small pictures from being enlarged.
    const double scale =
        std::min({1., double(BANNER_MAX_WIDTH) / banner.width, double(BANNER_MAX_HEIGHT) / banner.height});
    if (scale < 1)
        banner = resized(banner, std::max(1, int(banner.width * scale)), std::max(1, int(banner.height * scale)));
    // Checked after cutting and shrinking, as both can push a side below the minimum that the
    // source had met.
    if (banner.width < BANNER_MIN_WIDTH || banner.height < BANNER_MIN_HEIGHT)
        return {.error = "banner_too_small"};
    std::string webp = ProfilePictureCodec::encode_webp(banner, BANNER_TARGET_BYTES, BANNER_MAX_BYTES);
    if (webp.empty())
        return {.error = "banner_too_large"};
    return {true, std::move(webp), banner.width, banner.height, ""};
}

Task<CallResult> CommunityTournaments::propose_sponsor_async(
    std::string event_id, std::string name, std::string link, std::string webp)
{
    return _call("rpc_community_sponsor_propose",
        {{"event_id", event_id}, {"name", trimmed(name)}, {"link", trimmed(link)}, {"banner", to_base64(webp)}});
}

std::shared_ptr<Texture> CommunityTournaments::cached_sponsor_banner(const std::string& banner_ref) const
{
    const auto found = _banners.find(banner_ref);
    return found == _banners.end() ? nullptr : found->second;
}

// Returns nullptr if the ref is empty or the banner can't be had; such a failure isn't remembered,
// so the next call tries again.
Task<std::shared_ptr<Texture>> CommunityTournaments::fetch_sponsor_banner_async(
    std::string event_id, std::string banner_ref)
{
    if (banner_ref.empty() || _banners.contains(banner_ref))
        co_return cached_sponsor_banner(banner_ref);
    constexpr ImageLimits LIMITS{.side = BANNER_MAX_WIDTH};
    const std::string path = fmt::format("{}sp_{}.webp", EventPictures::MEDIA_DIR, secrets::fingerprint(banner_ref));
    auto& worker = service<Worker>();
    // A missing file is read as "", which gives an empty picture, just like a damaged file. Both
    // lead to the request below.
    Image banner = co_await worker.run([=] { return decode_image(user_folder().read(path).value_or(""), LIMITS); });
    if (banner.is_empty()) {
        const CallResult reply = co_await _call("rpc_community_sponsor_banner", {{"event_id", event_id}});
        // The request names only the event, whose banner may have changed meanwhile. Without this
        // check, the new picture would be stored under the old ref.
        if (!reply.ok || text_in(reply.raw, "ref") != banner_ref)
            co_return nullptr;
        const std::string file = from_base64(text_in(reply.raw, "banner"));
        banner = co_await worker.run([=] { return decode_image(file, LIMITS); });
        if (banner.is_empty())
            co_return nullptr;
        // Written only after the bytes could be decoded, and not awaited, so the banner appears
        // without waiting for the disk.
        worker.finish([=] { user_folder().write(path, file); });
    }
    co_return _banners[banner_ref] = std::make_shared<Texture>(banner, TextureOptions{.has_mipmaps = true});
}
