#pragma once
#include "engine/scene/timer.h"
#include "game/belongings/economy/counter_pill.h"

class EnergyPanel;

/// Shows the player's energy and the time until there is more. Opens the panel with the details.
class EnergyChip : public WalletPill {
public:
    EnergyChip();
    ~EnergyChip() override;
    /// Returns "5h", "29m" or "45s".
    static std::string short_duration(int seconds);

private:
    void ready() override;
    void _refresh();
    void _flash(Color tint);
    void _open_panel();

    Timer _next_refresh;
    Tween _tinting;
    Weak<EnergyPanel> _panel;
};
