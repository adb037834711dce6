#pragma once
#include "engine/platform/native_plugins.h"

/// Whether the game may listen to the player. Only Android asks him while the game runs; iOS does so by itself when the
/// microphone is opened.
///
/// There, the plug-in "Permissions" answers "permission_result" with a permission's name, whether it is granted, and
/// whether the player may be asked again: to "check" at once, to "request" once he has decided. "open_settings" takes
/// the page's address.
class VoicePermission : public Object {
public:
    enum State { UNKNOWN, GRANTED, DENIED, DENIED_PERMANENTLY };
    static constexpr const char* ANDROID_PERMISSION = "android.permission.RECORD_AUDIO";
    static constexpr double REQUEST_TIMEOUT_SEC = 60;
    static constexpr int INSTANT_DENIAL_MS = 350; ///< nobody is that quick: he was not asked

    VoicePermission();

    bool is_mobile() const;
    /// Without asking him.
    bool is_granted() const;
    Task<State> request();
    /// The system's page where he can change his mind.
    bool open_app_settings();
    /// How he gets there himself, for a sentence.
    std::string settings_hint() const;

private:
    void _hear(const std::string& name, const std::vector<Json>& values);

    NativePlugin* _plugin = nullptr;
    bool _is_granted = false, _may_ask_again = false;
    Signal<> _answered;
};
