#pragma once
#include "game/interface/widgets/kit/icon_button.h"

/// Mutes the music or the sound effects and turns them on again. Can be placed on any screen.
class AudioMuteButton : public IconButton {
public:
    enum Channel { MUSIC, SFX };
    static constexpr Color TINT_MUTED{1, 1, 1, 0.35f};

    explicit AudioMuteButton(Channel channel = MUSIC);
    void set_channel(Channel channel);
    Channel channel() const { return _channel; }
    /// "music" or "sfx", then ":muted" or ":on".
    std::string get_visual_state() const;

private:
    void ready() override;
    void _refresh();

    Channel _channel;
};
