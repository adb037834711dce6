#pragma once
#include "engine/base/flow.h"
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

/// What the operator of the back end can change for all players at any time: features that are switched off, versions
/// that are too old, and a message of the day. The latest configuration is saved, and is valid until a newer one
/// arrives.
class RemoteConfig : public Node {
public:
    /// The `error` of a reply whose feature is switched off.
    static constexpr std::string_view FEATURE_DISABLED_ERROR = "feature_disabled";
    static constexpr std::string_view RPC_REMOTE_CONFIG = "rpc_remote_config", CACHE_PATH = "remote_config.json";
    static constexpr double REFRESH_MIN_INTERVAL_S = 300;

    Signal<> config_changed;
    /// Fetches the configuration. Calls made while a request is running share its reply.
    Task<Json> refresh_async();
    void apply_config(const Json& raw);
    bool has_config() const { return !_config.empty(); }
    std::int64_t get_revision() const { return int_in(_config, "revision"); }
    /// Converts a Unix time of the server to the clock of this device, which may be wrong by hours.
    std::int64_t device_time_ms(std::int64_t server_time_ms) const { return server_time_ms - _server_offset_ms; }

    // Features: "quick_match", "ranked", "private_match", "events", "voice_chat", "game_chat", "fortune_wheel", "shop",
    // "stakes", "spectate"
    bool is_enabled(std::string_view feature) const;
    std::string disabled_message(std::string_view feature) const;
    /// Returns true if the feature is enabled. Otherwise, shows the player a notice.
    bool guard(std::string_view feature);
    /// Disables the feature that a reply has refused, and returns the text to show.
    std::string note_server_refusal(const Json& res);

    // Versions
    enum class UpdateState { OK, RECOMMENDED, REQUIRED };
    struct UpdateStatus {
        UpdateState state = UpdateState::OK;
        std::string min_version, recommended_version, download_url;
    };
    UpdateStatus update_status() const;
    const std::string& app_version() const { return _app_version; }
    /// "android", "ios" or "pc".
    const std::string& platform_key() const { return _platform_key; }
    /// Returns -1, 0 or 1. 1.10 comes after 1.9, and 1.2 equals 1.2.0.
    static int compare_versions(std::string_view a, std::string_view b);

    // The message of the day
    /// Returns the message to show now. Empty if there is none, or if the player has dismissed it.
    Json current_motd() const;
    void dismiss_motd();

    void set_overrides_for_tests(std::string platform_key, std::string app_version);

private:
    void ready() override;
    Task<Json> _fetch();
    void _read_cache();
    void _save_cache() const;

    std::string _app_version, _platform_key;
    Json _config = Json::object();
    std::int64_t _server_offset_ms = 0; ///< how far the server's clock is ahead of this device's
    std::vector<std::string> _dismissed; ///< keys of messages, the newest last
    std::int64_t _fetched_at_ms = -1;
    OneFlight<Json> _fetching;
};
