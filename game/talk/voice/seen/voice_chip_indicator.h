#pragma once
#include "engine/scene/timer.h"
#include "game/table/hud/seats/voice_controls.h"

/// Shows on a player's chip whether the player is speaking, could speak, or can't be heard. The chip's tooltip says the
/// same.
class VoiceChipIndicator final : public VoiceBadge {
public:
    static constexpr float DIAMETER = 18, ICON = 12;

    void show_seat(int seat) override;
    int seat() const { return _seat; }
    /// Returns "speaking", "mic", "mic_off", "muted", "connecting" or "unreachable", or "" if there is nobody to hear.
    std::string_view get_kind() const { return _kind; }

private:
    void ready() override;
    void draw(Canvas& canvas) override;
    void refresh();

    int _seat = -1;
    std::string_view _kind;
    float _level = 0; ///< 0 to 1, as last reported
    Timer _pulse;
};
