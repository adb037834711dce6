/*
 * Builds an event id from the name and up to two parameters, then hands it to the device's
 * counter. Without a counter, or on systems other than Android and iOS, the event only goes to the
 * trace log, there with all its parameters.
 */
#include "game/connections/online/analytics_manager.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"

/// Returns at most 64 characters, with "_" in place of all but letters, digits and some punctuation.
static std::string _id_part(std::string_view text)
{
    constexpr int MOST = 64;
    constexpr std::string_view PUNCTUATION = " -_.()!?";
    std::string part;
    // "Épée d'or" becomes "_p_e d_or": the first byte of É gives the "_", and the second is
    // skipped. A colon is replaced too, so a value can't add levels to the id.
    for (const char c : text_part(text, 0, MOST)) {
        const bool continues = (c & 0xC0) == 0x80; // further bytes of the same character
        const bool is_valid = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9')
            || PUNCTUATION.find(c) != PUNCTUATION.npos;
        if (!continues)
            part += is_valid ? c : '_';
    }
    return part;
}

void AnalyticsManager::log_event(std::string_view event, const Json& params)
{
    const auto* device = find_service<Device>();
    const std::string system = device ? device->facts().system : "";
    auto* events = system == "Android" || system == "iOS" ? find_service<DesignEvents>() : nullptr;
    if (!events)
        return log_trace("[analytics] {} {}", event, params.dump());
    std::string id = "economy:" + _id_part(event);
    // Missing, null and empty values leave no gap, so a lone "detail" directly follows the event.
    for (const char* name : {"source", "detail"})
        if (const Json value = params.value(name, Json()); !value.is_null())
            if (const std::string part = _id_part(value.is_string() ? value.get<std::string>() : value.dump());
                !part.empty())
                id += ":" + part;
    events->design_event(id);
}
