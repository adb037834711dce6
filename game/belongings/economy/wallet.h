#pragma once
#include "game/belongings/economy/economy_bar.h"
#include "game/belongings/economy/energy_chip.h"

/// The player's coins, gems, experience and energy, for the top bar of a screen.
class Wallet : public Row {
public:
    Wallet() : Row(8) { set_vertical(Align::CENTER); }
    EconomyBar& economy_bar() const { return _economy_bar; }
    EnergyChip& energy_chip() const { return _energy_chip; }

private:
    EconomyBar& _economy_bar = add<EconomyBar>();
    EnergyChip& _energy_chip = add<EnergyChip>();
};
