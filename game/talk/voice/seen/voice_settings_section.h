#pragma once
#include "engine/base/flow.h"
#include "game/interface/settings_screen/settings_section.h"
#include "game/interface/widgets/kit/progress_track.h"

/// The settings of the voice chat, where the player can also test the microphone.
class VoiceSettingsSection final : public SettingsSection {
public:
    VoiceSettingsSection();

private:
    void ready() override;
    void leave() override;
    void language_change() override;
    void _refresh_status();
    Task<> _begin_test();
    void _end_test();
    void _show_level(double level);
    void _on_error(const std::string& code);

    Control* _sensitivity = nullptr; ///< the slider's row
    Button* _test = nullptr;
    ProgressTrack* _level = nullptr;
    Label* _status = nullptr;
    Control* _device_settings = nullptr; ///< the button's row
    bool _is_testing = false; ///< or waits for the permission
    Generation _tests;
    bool _has_heard = false; ///< in the current test
};
