#pragma once
#include "engine/gpu/texture.h"
#include "engine/scene/node.h"
#include <deque>
#include <map>

/// Loads the pictures of events: the game's own, and those for which the back end sends an address. Each is fetched on
/// first use, one after the other, and kept on the device.
class EventPictures : public Node {
public:
    static constexpr char MEDIA_DIR[] = "event_media/"; ///< in the player's folder
    static constexpr double MEDIA_TIMEOUT_S = 20;

    /// `place` is the path of an asset or a web address. Returns null until the picture has been loaded.
    std::shared_ptr<Texture> picture_at(const std::string& place);
    Signal<> arrived; ///< another picture has been loaded

private:
    Task<> _fetch_all();
    Task<Image> _fetch(std::string address);

    std::map<std::string, std::shared_ptr<Texture>> _known; ///< null while a picture is being loaded
    std::deque<std::string> _wanted;
    bool _is_busy = false;
};
