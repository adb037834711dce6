#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"

/// Counts what players do. Provided as a service by devices that support it; on others, nothing is counted.
class DesignEvents {
public:
    virtual void design_event(const std::string& id) = 0;

protected:
    ~DesignEvents() = default;
};

/// Reports what players use, as events such as "economy:coins_earned:match_reward". These never contain who the players
/// are, or any amounts.
class AnalyticsManager : public Node {
public:
    /// Only "source" and "detail" of `params` are reported.
    void log_event(std::string_view event, const Json& params = Json::object());
};
