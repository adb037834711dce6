/*
 * Turns a path or web address into a texture without making the caller wait. `picture_at` queues
 * an unknown place and returns null, one run of `_fetch_all` empties the queue, and `arrived`
 * tells callers to ask again.
 */
#include "game/prizes/events/event_pictures.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "engine/net/network.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"

static constexpr ImageLimits LIMITS{.side = 4096, .pixels = 8'000'000, .scans = 30, .enough = 1200};

static bool _is_address(std::string_view place)
{
    return place.starts_with("https://") || place.starts_with("http://");
}

std::shared_ptr<Texture> EventPictures::picture_at(const std::string& place)
{
    if (place.empty())
        return nullptr;
    // The null entry marks the place as requested, so asking again while it loads doesn't queue it
    // twice.
    const auto [entry, is_new] = _known.emplace(place, nullptr);
    if (is_new) {
        _wanted.push_back(place);
        if (!_is_busy)
            tree().defer_once(*this, "fetch", [this] { _fetch_all(); });
    }
    return entry->second;
}

Task<> EventPictures::_fetch_all()
{
    // Only one loop runs at a time. Places added meanwhile are picked up by it, since it checks
    // the queue again after each picture.
    if (std::exchange(_is_busy, true))
        co_return;
    while (!_wanted.empty()) {
        const std::string place = _wanted.front();
        _wanted.pop_front();
        const Image image = _is_address(place) ? co_await _fetch(place)
                                               : co_await service<Worker>().run([place] { return load_image(place); });
        if (image.is_empty()) {
            // Without this, the null entry would stay and the picture would never be queued again.
            _known.erase(place);
            continue;
        }
        _known[place] = std::make_shared<Texture>(image, TextureOptions{.has_mipmaps = true});
        arrived.emit();
    }
    _is_busy = false;
}

/// Returns an empty image on failure. The next request for the picture tries again.
Task<Image> EventPictures::_fetch(std::string address)
{
    const std::string path = MEDIA_DIR + secrets::fingerprint(address);
    auto& worker = service<Worker>();
    // A file that is missing or can't be decoded gives an empty image, which leads on to the
    // download.
    Image image = co_await worker.run([path] { return decode_image(user_folder().read(path).value_or(""), LIMITS); });
    auto* network = find_service<Network>();
    if (!image.is_empty() || !network)
        co_return image;
    const HttpReply reply = co_await network->fetch({.address = address, .patience = MEDIA_TIMEOUT_S});
    const bool is_ok = reply.status >= 200 && reply.status < 300;
    if (is_ok)
        image = co_await worker.run([file = reply.body] { return decode_image(file, LIMITS); });
    if (image.is_empty())
        log_warning("EventManager: visuel {} indisponible (result={}, http={}).", address, reply.error, reply.status);
    else
        worker.finish([path, file = reply.body] { user_folder().write(path, file); });
    co_return image;
}
