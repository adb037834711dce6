#pragma once
#include "engine/scene/timer.h"
#include "game/belongings/economy/counter_pill.h"

class EnergyPanel;

/// The player's energy, and how long until there is more. It leads to the panel that tells more of it.
class EnergyChip : public WalletPill {
public:
    EnergyChip();
    ~EnergyChip() override;
    /// "5h", "29m" or "45s".
    static std::string short_duration(int seconds);

private:
    void ready() override;
    void _refresh();
    void _flash(Color tint);
    void _open_panel();

    Timer _next_look;
    Tween _tinting;
    Weak<EnergyPanel> _panel;
};
