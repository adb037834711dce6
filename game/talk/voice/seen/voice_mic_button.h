#pragma once
#include "game/interface/widgets/kit/icon_button.h"
#include "game/table/hud/seats/voice_controls.h"

/// The button for the player's own microphone. A tap opens or closes the microphone; with push-to-talk, the player
/// holds the button while talking. A ring around it shows the input level.
class VoiceMicButton final : public MicrophoneButton {
public:
    static constexpr std::string_view GROUP = "microphone_buttons";

    /// `require_channel`: the button is hidden while nobody is connected by voice.
    explicit VoiceMicButton(bool require_channel);

    /// Returns "hidden", "off", "enabling", "on", "ptt", "talking" or "error".
    std::string_view get_visual_state() const;
    bool is_in_use() const override;

private:
    void ready() override;
    void leave() override;
    void draw_over(Canvas& canvas) override;
    void _follow_level(double level);
    float content_width() const override { return IconButton::TOUCH; }
    float content_height(float) const override { return IconButton::TOUCH; }
    void refresh();
    std::string_view _state() const;
    void _press();
    void _hold(bool is_held);
    bool _is_blocked() const;

    const bool _require_channel;
    IconButton& _button;
    std::string_view _shown = "off";
    float _level = 0; ///< 0 to 1
};
