#pragma once
#include "engine/base/signal.h"
#include <memory>
#include <string>

class Texture;

/// Provides the players' photos. Implemented by another module; without it, there are none.
class ProfilePictures {
public:
    enum Detail { THUMB, FULL };
    /// Returns null while there is no photo. FULL may return the small photo until the large one has been loaded.
    virtual std::shared_ptr<Texture> texture_for(const std::string& user_id, Detail detail) = 0;
    /// Passes on the reference to a player's photo that the back end has sent, so that it needn't be requested.
    virtual void learn_ref(const std::string& /*user_id*/, const std::string& /*raw_ref*/) { }
    /// Emits the id of a player who has a new photo.
    Signal<std::string> picture_changed;

protected:
    ~ProfilePictures() = default;
};
