#pragma once
#include "engine/base/signal.h"
#include <memory>
#include <string>

class Texture;

/// Players' photos. Provided by whoever keeps them; without it nobody has one.
class ProfilePictures {
public:
    enum Detail { THUMB, FULL };
    /// Nothing while there is none; a smaller one may come before the larger.
    virtual std::shared_ptr<Texture> texture_for(const std::string& user_id, Detail detail) = 0;
    /// What the back end has told of a player: his photo need not be looked up then.
    virtual void learn_ref(const std::string& /*user_id*/, const std::string& /*raw_ref*/) { }
    /// Another photo of that player can be had now.
    Signal<std::string> picture_changed;

protected:
    ~ProfilePictures() = default;
};
