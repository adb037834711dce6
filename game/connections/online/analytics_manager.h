#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// Counts what players do, on devices whose makers offer that. Provided by such a device; elsewhere nothing is counted.
class DesignEvents {
public:
    virtual void design_event(const std::string& id) = 0;

protected:
    ~DesignEvents() = default;
};

/// Tells what players use: "economy:coins_earned:match_reward". Neither who they are nor how much leaves the game.
class AnalyticsManager : public Node {
public:
    /// Of `params`, "source" and "detail" alone are told.
    void log_event(std::string_view event, const Json& params = Json::object());
};
