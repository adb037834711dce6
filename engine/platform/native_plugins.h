#pragma once
#include "engine/base/json.h"
#include "engine/base/object.h"
#include "engine/base/signal.h"

/// Access to something that only the device's own system can do, written for that system. Methods are called by name
/// and reply later.
class NativePlugin : public Object {
public:
    virtual void call(std::string method, std::vector<Json> arguments) = 0;
    /// The name of the reply and its values.
    Signal<std::string, std::vector<Json>> answered;
};

/// The plug-ins that come with the game, by name. This service only exists on phones.
class NativePlugins {
public:
    /// Returns null if there is no plug-in of that name. A plug-in lives as long as the game.
    virtual NativePlugin* find(std::string_view name) = 0;

protected:
    ~NativePlugins() = default;
};
