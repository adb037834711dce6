/*
 * Holds the settings that the back end can change while the game is out: closed features, required
 * versions and a message of the day. `ready` loads the last saved settings, so that questions can
 * be answered before the first reply. Each refresh runs through `_fetch` to `apply_config`, which
 * replaces and saves the settings and emits `config_changed`. The queries read `_config` afresh
 * and fall back on defaults, so an empty configuration closes nothing and asks for no update.
 */
#include "game/connections/online/remote_config.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/files/folder.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/publication.h"
#include "game/interface/display/notices.h"

void RemoteConfig::ready()
{
    _app_version = Publication::load().version;
    auto* device = find_service<Device>();
    const std::string system = device ? device->facts().system : "";
    // Chooses the entry under "platforms" that `update_status` reads. Without a device, or on
    // another system, it is "pc".
    _platform_key = system == "Android" ? "android" : system == "iOS" ? "ios" : "pc";
    // Read before a refresh can start, so that saved settings never replace newer ones.
    _read_cache();
    service<BackendTransport>().online_ready.connect(this, [this](bool success) {
        if (success)
            refresh_async();
    });
    if (device)
        device->focus_gained.connect(this, [this] {
            // Clock time is in milliseconds and the interval in seconds: 90,000 ms give 90.0. A
            // negative `_fetched_at_ms` counts as not fetched yet and skips the wait.
            const double passed = double(tree().clock().milliseconds() - _fetched_at_ms) / 1000;
            if (_fetched_at_ms < 0 || passed >= REFRESH_MIN_INTERVAL_S)
                refresh_async();
        });
}

void RemoteConfig::set_overrides_for_tests(std::string platform_key, std::string app_version)
{
    _platform_key = std::move(platform_key);
    _app_version = std::move(app_version);
    config_changed.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// The configuration

Task<Json> RemoteConfig::refresh_async()
{
    co_return co_await _fetching.join([this] { return _fetch(); });
}

Task<Json> RemoteConfig::_fetch()
{
    auto& transport = service<BackendTransport>();
    // Returns before the time is noted, so a later return to the game can try again without
    // waiting for the interval.
    if (!transport.is_authenticated())
        co_return Json{{"ok", false}, {"error", "offline"}};
    const Json reply = co_await transport.economy_rpc_async(std::string(RPC_REMOTE_CONFIG));
    // Noted for failed replies as well, so that switching back and forth doesn't repeat a failing
    // call each time.
    _fetched_at_ms = tree().clock().milliseconds();
    if (bool_in(reply, "ok"))
        apply_config(reply);
    co_return reply;
}

void RemoteConfig::apply_config(const Json& raw)
{
    // Replaces everything, including features that `note_server_refusal` has closed, so the latest
    // reply decides. Parts that are absent from the reply become empty.
    _config = {{"revision", int_in(raw, "revision")}, {"platforms", dictionary_in(raw, "platforms")},
        {"features", dictionary_in(raw, "features")}, {"motd", dictionary_in(raw, "motd")}};
    // How far the server's clock is ahead of the device's: 1,700,000,005,000 against
    // 1,700,000,000,000 gives 5,000. A reply without a time leaves the earlier offset in use.
    if (const std::int64_t server_time_ms = int_in(raw, "serverTimeMs"); server_time_ms != 0)
        _config["server_offset_ms"] = _server_offset_ms = server_time_ms - tree().clock().unix_milliseconds();
    _save_cache();
    config_changed.emit();
}

void RemoteConfig::_read_cache()
{
    // A file that can't be read gives a null value, which isn't an object, so the game starts with
    // the defaults.
    const Json cache = user_folder().read_json(CACHE_PATH).value_or(Json());
    if (!cache.is_object())
        return;
    _config = dictionary_in(cache, "config");
    _server_offset_ms = int_in(_config, "server_offset_ms");
    for (const Json& key : list_in(cache, "dismissed_motd"))
        if (key.is_string())
            _dismissed.push_back(key);
}

void RemoteConfig::_save_cache() const
{
    // A failure is just logged, since the settings in memory remain usable for this run.
    if (!user_folder().write_json(CACHE_PATH, {{"config", _config}, {"dismissed_motd", _dismissed}}))
        log_warning("RemoteConfig: impossible d'écrire {}", CACHE_PATH);
}

// ---------------------------------------------------------------------------------------------------------------------
// Features

static constexpr std::pair<std::string_view, const char*> DEFAULT_MESSAGES[] = {
    {"quick_match", "La Partie rapide est momentanément indisponible. Réessaie un peu plus tard."},
    {"ranked", "Le mode Classé est momentanément indisponible. Réessaie un peu plus tard."},
    {"private_match", "Les parties privées sont momentanément indisponibles."},
    {"events", "Les événements sont momentanément indisponibles."},
    {"voice_chat", "Le chat vocal est momentanément désactivé."},
    {"game_chat", "Le chat de partie est momentanément désactivé."},
    {"fortune_wheel", "La roue est momentanément indisponible. Tes tours t'attendent."},
    {"shop", "La boutique est momentanément fermée. Reviens un peu plus tard."},
    {"stakes", "Les tables à mise sont momentanément fermées. La Partie rapide reste ouverte."},
};
static constexpr char OTHER_MESSAGE[] = "Cette fonction est momentanément indisponible.";

bool RemoteConfig::is_enabled(std::string_view feature) const
{
    // A feature without an entry counts as enabled, so the back end needs to name just those that
    // it closes.
    return bool_in(dictionary_in(dictionary_in(_config, "features"), feature), "enabled", true);
}

std::string RemoteConfig::disabled_message(std::string_view feature) const
{
    const Json& entry = dictionary_in(dictionary_in(_config, "features"), feature);
    // The back end's own message comes first, unless it is blank. Next come the default for this
    // feature and the general text, both translated.
    if (const std::string message = trimmed(text_in(entry, "message")); !message.empty())
        return message;
    for (const auto& [name, message] : DEFAULT_MESSAGES)
        if (name == feature)
            return tr(message);
    return tr(OTHER_MESSAGE);
}

// For callers that are about to open a feature: on false they must stop, and the player has been
// told why if there are notices.
bool RemoteConfig::guard(std::string_view feature)
{
    if (is_enabled(feature))
        return true;
    if (auto* notices = find_service<Notices>())
        notices->notify_local("Indisponible", disabled_message(feature), "ERROR");
    return false;
}

std::string RemoteConfig::note_server_refusal(const Json& res)
{
    const std::string feature = text_in(res, "feature");
    if (feature.empty())
        return tr(OTHER_MESSAGE);
    // The refusal is newer than the settings held here, so the feature is closed at once, in a
    // copy that then replaces the old entries. The refresh below fetches the full settings, which
    // may open it again.
    Json features = dictionary_in(_config, "features");
    features[feature] = {{"enabled", false}, {"message", text_in(res, "message")}};
    _config["features"] = std::move(features);
    config_changed.emit();
    refresh_async();
    return disabled_message(feature);
}

// ---------------------------------------------------------------------------------------------------------------------
// Versions

/// Removes the first part of the version and returns the number that its digits form.
static std::int64_t _next_number(std::string_view& version)
{
    // Without a dot, `find` returns `npos` and the whole rest is the part. "12.4b.7" gives 12 and
    // leaves "4b.7", which gives 4 and leaves "7".
    const auto end = std::min(version.find('.'), version.size());
    std::int64_t number = 0;
    // Other characters are skipped, and a part without digits gives 0. The cap keeps a long row of
    // digits from overflowing.
    for (const char c : version.substr(0, end))
        if (c >= '0' && c <= '9')
            number = std::min<std::int64_t>(number * 10 + c - '0', 1'000'000'000'000);
    // The 1 skips the dot. The last part has none, and removing more than the size would be
    // undefined.
    version.remove_prefix(std::min(end + 1, version.size()));
    return number;
}

int RemoteConfig::compare_versions(std::string_view a, std::string_view b)
{
    // Goes on until both are used up, with 0 for parts that one of them lacks. So "1.2" equals
    // "1.2.0", and "1.10" is newer than "1.9" because 10 is compared with 9 as a number.
    while (!a.empty() || !b.empty()) {
        const std::int64_t first = _next_number(a), second = _next_number(b);
        if (first != second)
            return first < second ? -1 : 1;
    }
    return 0;
}

RemoteConfig::UpdateStatus RemoteConfig::update_status() const
{
    const Json& platform = dictionary_in(dictionary_in(_config, "platforms"), _platform_key);
    UpdateStatus status{UpdateState::OK, text_in(platform, "min_version"), text_in(platform, "recommended_version"),
        text_in(platform, "download_url")};
    const auto is_older_than = [&](const std::string& version) {
        // If either version is unknown, no update is asked for.
        return !_app_version.empty() && !version.empty() && compare_versions(_app_version, version) < 0;
    };
    // The minimum is tested first because it outweighs the recommendation. With a minimum of 1.2
    // and a recommended 1.4, version 1.1 gives REQUIRED, 1.3 RECOMMENDED and 1.4 OK.
    if (is_older_than(status.min_version))
        status.state = UpdateState::REQUIRED;
    else if (is_older_than(status.recommended_version))
        status.state = UpdateState::RECOMMENDED;
    return status;
}

// ---------------------------------------------------------------------------------------------------------------------
// The message of the day

/// Returns a key that is the same for the same text and period, in every run and on every device.
static std::string _key_of(const Json& motd)
{
    // Worked out here because `std::hash` may give other values in another run, while these keys
    // are saved to disk. Unsigned overflow wraps around, which is well defined. Changing the
    // format or the numbers would bring dismissed messages back.
    std::uint64_t hash = 14695981039346656037u;
    for (const char c : fmt::format("{}|{}|{}|{}", text_in(motd, "title"), text_in(motd, "body"),
             int_in(motd, "starts_at_ms"), int_in(motd, "ends_at_ms")))
        hash = (hash ^ std::uint8_t(c)) * 1099511628211u;
    return std::to_string(hash);
}

Json RemoteConfig::current_motd() const
{
    const Json& motd = dictionary_in(_config, "motd");
    // The offset makes the period follow the server's clock, even if the device's is wrong.
    const std::int64_t now = tree().clock().unix_milliseconds() + _server_offset_ms;
    const std::int64_t starts_at_ms = int_in(motd, "starts_at_ms"), ends_at_ms = int_in(motd, "ends_at_ms");
    // A limit of 0 or less is no limit. The start is included and the end isn't: from 1000 to
    // 2000, the message is due at 1000 and 1999 but not at 2000.
    const bool is_due = (starts_at_ms <= 0 || now >= starts_at_ms) && (ends_at_ms <= 0 || now < ends_at_ms);
    const bool is_shown = bool_in(motd, "enabled") && !text_in(motd, "title").empty() && is_due
        && std::ranges::find(_dismissed, _key_of(motd)) == _dismissed.end();
    return is_shown ? motd : Json::object();
}

void RemoteConfig::dismiss_motd()
{
    constexpr std::size_t MOST_REMEMBERED = 20;
    // The key covers the text and the period, so a message in which either changes is shown again.
    const std::string key = _key_of(dictionary_in(_config, "motd"));
    if (std::ranges::find(_dismissed, key) == _dismissed.end()) {
        _dismissed.push_back(key);
        // New keys go to the end, so the 21st pushes out the oldest at the front.
        if (_dismissed.size() > MOST_REMEMBERED)
            _dismissed.erase(_dismissed.begin());
        _save_cache();
    }
    // Listeners can now ask `current_motd` again and get an empty object.
    config_changed.emit();
}
