/*
 * Keeps the preferences in memory and in step with the settings file. Each setting registers
 * itself in _stored when it is constructed, and _load and _save walk that list. An assignment runs
 * the setting's check, then its announcement, then _changed, which schedules a write at most once
 * until that write has succeeded. The flags _is_loading, _is_unread and _is_unsaved decide whether
 * a change counts as the player's, whether the file must be read before it is written, and whether
 * there is anything to write.
 */
#include "game/interface/settings/settings_manager.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/files/config_file.h"
#include "engine/platform/device.h"
#include "game/interface/display/notices.h"
#include "game/interface/settings/localization.h"

// ---------------------------------------------------------------------------------------------------------------------
// Settings

StoredSetting::StoredSetting(SettingsManager& store, std::string_view section, std::string_view key)
    : section(section),
      key(key),
      _store(store)
{
    // The constructors run while SettingsManager is being built, so _stored must stay declared
    // above the settings in that class.
    store._stored.push_back(this);
}

void StoredSetting::_changed()
{
    // During the first load, values come from the file or the device, so they don't count as
    // chosen.
    is_chosen = !_store._is_loading;
    _store._save_soon();
}

std::function<double(double)> SettingsManager::_between(double min, double max)
{
    return [=](double value) { return std::clamp(value, min, max); };
}

std::function<int(int)> SettingsManager::_int_between(int min, int max)
{
    return [=](int value) { return std::clamp(value, min, max); };
}

SettingsManager::SettingsManager(const std::vector<std::string>& arguments)
    : pawn_motion_mode(
          *this, SECTION, "pawn_motion_mode", 0, [this](int) { _announce_pawn_motion(); }, _int_between(0, 1)),
      pawn_motion_speed(
          *this, SECTION, "pawn_motion_speed", 1, [this](double) { _announce_pawn_motion(); },
          PawnMotionStyle::snap_speed),
      drag_magnet_level(
          *this, SECTION, "drag_magnet_level", STRONG,
          [this](int level) {
              if (!_is_loading)
                  drag_magnet_level_changed.emit(level);
          },
          _int_between(NORMAL, MAXIMAL)),
      language_code(
          *this, VIDEO_SECTION, "language_code", std::string(Localization::SOURCE_LANGUAGE),
          [this](const std::string&) { _announce_language(); }, Localization::normalize)
{
    // The initial value is false, but a file without this key gives true. The two differ only for
    // this setting, so a start without a file leaves it off.
    camera_auto_focus_enabled.if_missing = true;
    constexpr std::string_view SERVER = "--server=";
    for (const std::string& argument : arguments)
        if (argument.starts_with(SERVER))
            _server_host = trimmed(std::string_view(argument).substr(SERVER.size()));
}

void SettingsManager::_announce_pawn_motion()
{
    // Mode and speed share one signal that carries both. While loading, one of them may not have
    // been read yet.
    if (!_is_loading)
        pawn_motion_changed.emit(get_pawn_motion_style());
}

void SettingsManager::_announce_language()
{
    // The texts are switched before the signal, so that its receivers already get them in the new
    // language.
    Localization::apply(language_code.get());
    if (std::exchange(_announced_language, language_code) != language_code.get())
        language_changed.emit(language_code);
}

void SettingsManager::set_server_host(std::string_view host)
{
    // Compares after trimming, so adding spaces around the same host emits nothing.
    const std::string former = std::exchange(_server_host, trimmed(host));
    if (_server_host != former)
        server_host_changed.emit(_server_host);
}

std::string SettingsManager::drag_magnet_level_label(int level) const
{
    // Levels above the range are cut: 7 becomes 2 and gives "Maximale".
    const int shown = level < 0 ? drag_magnet_level.get() : std::min<int>(level, MAXIMAL);
    return tr(DRAG_MAGNET_LEVEL_LABELS[std::size_t(shown)]);
}

// ---------------------------------------------------------------------------------------------------------------------
// The file

void SettingsManager::enter()
{
    // Loading comes first, since _save writes what the settings hold at that moment.
    _load();
    _save();
}

void SettingsManager::ready()
{
    _retry_timer.timeout.connect(this, &SettingsManager::_save);
    if (auto* device = find_service<Device>())
        device->paused.connect(this, &SettingsManager::_save); // a phone may end the game without further notice
}

void SettingsManager::leave()
{
    _save();
}

static SettingsManager::GraphicsQuality _tier_of_this_device()
{
    const auto* device = find_service<Device>();
    const Device::Facts facts = device ? device->facts() : Device::Facts();
    return SettingsManager::detect_default_graphics_quality(facts.system, facts.adapter, facts.processors);
}

void SettingsManager::_load()
{
    const ConfigFile file{std::string(SETTINGS_PATH)};
    const bool was_unread = std::exchange(_is_unread, user_folder().is_unread(SETTINGS_PATH));
    // Still unreadable after an earlier attempt: the values in memory stay as they are, and the
    // device's defaults aren't assigned again.
    if (was_unread && _is_unread)
        return;
    const bool has_file = !_is_unread && user_folder().exists(SETTINGS_PATH);
    // The language and the graphics quality suit the device until the player has chosen them.
    const auto depends_on_device = [&](const StoredSetting* setting) {
        return (setting == &graphics_quality || setting == &language_code) && !setting->is_chosen
            && !file.has(setting->section, setting->key);
    };
    // A volume that the player changed while the file was unreadable is chosen, so the value in
    // the file doesn't replace it.
    for (StoredSetting* setting : _stored)
        if (has_file && !setting->is_chosen && !depends_on_device(setting))
            setting->load(file.section(setting->section));
    // This is an ordinary assignment, so the language is also applied when there is no file to
    // load it from.
    if (depends_on_device(&language_code))
        language_code = Localization::default_code();
    if (depends_on_device(&graphics_quality))
        graphics_quality = _tier_of_this_device();
    // From here on, assignments mark their setting as chosen and schedule a write.
    _is_loading = false;
}

SettingsManager::GraphicsQuality SettingsManager::detect_default_graphics_quality(
    std::string_view system, std::string_view adapter, int processors)
{
    constexpr std::string_view CAPABLE_GPU_TAGS[] = {"ADRENO (TM) 64", "ADRENO (TM) 65", "ADRENO (TM) 66",
        "ADRENO (TM) 68", "ADRENO (TM) 69", "ADRENO (TM) 7", "ADRENO (TM) 8", "MALI-G76", "MALI-G77", "MALI-G78",
        "MALI-G68", "MALI-G610", "MALI-G615", "MALI-G710", "MALI-G715", "MALI-G720", "MALI-G725", "XCLIPSE",
        "IMMORTALIS"};
    constexpr std::string_view SOFTWARE_TAGS[] = {
        "LLVMPIPE", "SOFTPIPE", "SWRAST", "SWIFTSHADER", "SOFTWARE", "BASIC RENDER", "GDI GENERIC"};
    // The tags are in capitals, so the adapter's name is converted before the search. A tag may
    // match just the start of a model: "Adreno (TM) 740" contains "ADRENO (TM) 7".
    const auto is_one_of = [name = upper(adapter)](std::span<const std::string_view> tags) {
        return std::ranges::any_of(tags, [&](std::string_view tag) { return name.find(tag) != name.npos; });
    };
    // Must come before the test of the system, or a desktop computer that renders in software
    // would get HIGH.
    if (is_one_of(SOFTWARE_TAGS))
        return LOW;
    if (system != "Android")
        return HIGH;
    // Both conditions are needed: a listed adapter with 6 processors still gives LOW.
    return is_one_of(CAPABLE_GPU_TAGS) && processors >= 8 ? MEDIUM : LOW;
}

void SettingsManager::_save_soon()
{
    // If a write is already due, it will include this change too, because _save collects the
    // values only when it runs. After a failed write the flag stays set, and the change waits for
    // the next attempt.
    if (_is_loading || std::exchange(_is_unsaved, true))
        return;
    tree().defer(*this, [this] { _save(); });
}

void SettingsManager::_save()
{
    constexpr double RETRY_SECONDS = 30;
    if (!_is_unsaved)
        return;
    // Reads the file before writing to it. Otherwise the defaults in memory would replace values
    // that couldn't be read earlier.
    if (_is_unread)
        _load();
    ConfigFile file{std::string(SETTINGS_PATH)};
    file.remove(NETWORK_SECTION, "server_host");
    for (const StoredSetting* setting : _stored)
        file.set(setting->section, setting->key, setting->stored());
    _is_unsaved = !file.save();
    if (!_is_unsaved)
        _retry_timer.stop();
    else if (!_retry_timer.is_running()) {
        // Starts only if it isn't running, so a further failure in the meantime, for example when
        // the device pauses, neither delays the next attempt nor repeats the notice.
        _retry_timer.start(RETRY_SECONDS, true, Pace::REAL);
        tree().defer(*this, [] { Notices::saving_failed(); }); // the service that shows notices starts later
    }
}
