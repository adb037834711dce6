#pragma once
#include "engine/base/json.h"
#include "engine/base/object.h"
#include "engine/base/signal.h"

/// Something that only the device's own system can do, written for that system. It is asked by name and answers later.
class NativePlugin : public Object {
public:
    virtual void call(std::string method, std::vector<Json> arguments) = 0;
    /// The answer's name, and what it carries.
    Signal<std::string, std::vector<Json>> answered;
};

/// The plug-ins that came with the game, by name: a service where there are any, on phones.
class NativePlugins {
public:
    /// Nothing when there is none of that name; else it lives as long as the game.
    virtual NativePlugin* find(std::string_view name) = 0;

protected:
    ~NativePlugins() = default;
};
