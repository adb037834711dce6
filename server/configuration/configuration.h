#pragma once
#include "server/base/back_end.h"

/// The configuration that the operator can change while games run: features that are switched off, versions that are
/// too old, a message of the day. It is in `configuration.json`, which is read again whenever it has changed.
class Configuration final : public FeatureSwitches {
public:
    explicit Configuration(BackEnd& back_end) : _back_end(back_end) { _read_if_changed(); }

    const Json& document() const { return _document; }
    const std::string* why_off(std::string_view feature) override;
    /// Overrides the file until this server ends.
    void switch_off(const std::string& feature, const std::string& message) { _off[feature] = message; }

private:
    void _read_if_changed();

    BackEnd& _back_end;
    Json _document = Json::object();
    std::filesystem::file_time_type _read_at;
    bool _is_gone = false; ///< the file was missing at the last check
    bool _is_unreadable = false; ///< this process may not read the file
    std::string _reason; ///< to which `why_off` points
    std::map<std::string, std::string, std::less<>> _off; ///< by feature, with the message for players
    Alarm _next_check{_back_end, [this] { _read_if_changed(); }};
};
