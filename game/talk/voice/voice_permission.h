#pragma once
#include "engine/platform/native_plugins.h"

/// The permission to use the microphone. Only Android needs a request from the game; iOS asks the player by itself when
/// the microphone is opened.
///
/// On Android, the plug-in "Permissions" answers with "permission_result", which has the permission's name, whether it
/// is granted, and whether the player may be asked again. It answers "check" at once, and "request" when the player has
/// decided. "open_settings" takes the address of a page of the system's settings.
class VoicePermission : public Object {
public:
    enum State { UNKNOWN, GRANTED, DENIED, DENIED_PERMANENTLY };
    static constexpr const char* ANDROID_PERMISSION = "android.permission.RECORD_AUDIO";
    static constexpr double REQUEST_TIMEOUT_SEC = 60;
    static constexpr int INSTANT_DENIAL_MS = 350; ///< if the denial comes sooner, the player wasn't asked at all

    VoicePermission();

    bool is_mobile() const;
    /// Doesn't ask the player.
    bool is_granted() const;
    Task<State> request();
    /// Opens the system's page where the player can change the permission. Returns false if that is impossible.
    bool open_app_settings();
    /// Returns the way to that page, for use in a sentence.
    std::string settings_hint() const;

private:
    void _handle_answer(const std::string& name, const std::vector<Json>& values);

    NativePlugin* _plugin = nullptr;
    bool _is_granted = false, _may_ask_again = false;
    Signal<> _answered;
};
