#pragma once
#include "engine/scene/timer.h"
#include "game/table/hud/seats/voice_controls.h"

/// Shows at a player's chip whether he speaks, could speak, or can't be heard, and tells it in the chip's tooltip.
class VoiceChipIndicator final : public VoiceBadge {
public:
    static constexpr float DIAMETER = 18, ICON = 12;

    void show_seat(int seat) override;
    int seat() const { return _seat; }
    /// "speaking", "mic", "mic_off", "muted", "connecting", "unreachable"; "" where nobody is to be heard.
    std::string_view get_kind() const { return _kind; }

private:
    void ready() override;
    void draw(Canvas& canvas) override;
    void refresh();

    int _seat = -1;
    std::string_view _kind;
    float _level = 0; ///< 0 to 1, as last told
    Timer _pulse;
};
