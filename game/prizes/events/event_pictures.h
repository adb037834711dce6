#pragma once
#include "engine/gpu/texture.h"
#include "engine/scene/node.h"
#include <deque>
#include <map>

/// The pictures of events: the game's own, and those that the back end names by their address. Each is fetched when it
/// is first asked for, one after the other, and kept on the device.
class EventPictures : public Node {
public:
    static constexpr double MEDIA_TIMEOUT_S = 20;

    /// `place` is a picture of `assets` or a web address. Nothing until it is here.
    std::shared_ptr<Texture> picture_at(const std::string& place);
    Signal<> arrived;

private:
    Task<> _fetch_all();
    Task<Image> _fetch(std::string address);

    std::map<std::string, std::shared_ptr<Texture>> _known; ///< nothing for those that are being fetched
    std::deque<std::string> _wanted;
    bool _is_busy = false;
};
