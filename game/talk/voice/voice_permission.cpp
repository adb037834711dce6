/*
 * Hides the differences between systems behind one question, whether the microphone may be used.
 * On Android, answers from the plug-in arrive in _handle_answer, which stores them and emits
 * _answered to wake a waiting request. Elsewhere, request reports GRANTED at once.
 */
#include "game/talk/voice/voice_permission.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/within.h"

static std::string_view _system()
{
    auto* device = find_service<Device>();
    return device ? std::string_view(device->facts().system) : "";
}

VoicePermission::VoicePermission()
{
    auto* plugins = find_service<NativePlugins>();
    _plugin = plugins ? plugins->find("Permissions") : nullptr;
    if (!_plugin)
        return;
    // Connected before "check" is called, because that answer comes at once.
    _plugin->answered.connect(this, &VoicePermission::_handle_answer);
    if (_system() == "Android")
        _plugin->call("check", {ANDROID_PERMISSION});
}

void VoicePermission::_handle_answer(const std::string& name, const std::vector<Json>& values)
{
    if (name != "permission_result" || values.size() < 3
        || (values[0] != ANDROID_PERMISSION && values[0] != "RECORD_AUDIO"))
        return;
    _is_granted = values[1] == true;
    _may_ask_again = values[2] == true;
    _answered.emit();
}

bool VoicePermission::is_mobile() const
{
    return _system() == "Android" || _system() == "iOS";
}

bool VoicePermission::is_granted() const
{
    // On iOS the game can't tell, so this is false there, although request returns GRANTED; other
    // systems count as granted.
    return _system() == "Android" ? _is_granted : _system() != "iOS";
}

Task<VoicePermission::State> VoicePermission::request()
{
    if (_system() != "Android" || _is_granted)
        co_return GRANTED;
    if (!_plugin)
        co_return DENIED_PERMANENTLY;
    const Clock& clock = Tree::current().clock();
    const std::int64_t asked_at = clock.milliseconds();
    // Forgets the earlier answer, so that a request without any answer ends as DENIED_PERMANENTLY.
    _may_ask_again = false;
    // The wait is prepared before the call, so that an immediate answer isn't missed.
    const auto answer = within(REQUEST_TIMEOUT_SEC, _answered, Pace::REAL);
    _plugin->call("request", {ANDROID_PERMISSION});
    co_await answer;
    if (_is_granted)
        co_return GRANTED;
    // For example, a denial after 200 ms is below 350, so it is permanent whatever the plug-in
    // says; after 2000 ms, _may_ask_again decides.
    const bool was_asked = clock.milliseconds() - asked_at >= INSTANT_DENIAL_MS;
    co_return (was_asked && _may_ask_again) ? DENIED : DENIED_PERMANENTLY;
}

bool VoicePermission::open_app_settings()
{
    constexpr std::pair<std::string_view, const char*> PAGES[] = {
        {"Android", "android.settings.APPLICATION_DETAILS_SETTINGS"},
        {"iOS", "app-settings:"},
        {"Windows", "ms-settings:privacy-microphone"},
        {"macOS", "x-apple.systempreferences:com.apple.preference.security?Privacy_Microphone"},
    };
    const auto* page = std::ranges::find(PAGES, _system(), &std::pair<std::string_view, const char*>::first);
    // Without the plug-in nothing can open a page, even on a listed system.
    if (!_plugin || page == std::end(PAGES))
        return false;
    _plugin->call("open_settings", {page->second});
    return true;
}

std::string VoicePermission::settings_hint() const
{
    if (_system() == "Android")
        return tr("Réglages > Applications > Tamo Ludo > Autorisations > Micro");
    if (_system() == "iOS")
        return tr("Réglages > Tamo Ludo > Micro");
    if (_system() == "Windows")
        return tr("Paramètres Windows > Confidentialité > Microphone");
    return tr("les réglages de confidentialité du système");
}
