#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/prizes/wheel/fortune_wheel_definition.h"

class ColorFill;

/// "12,50 %"
std::string percent_text(double probability);

/// Shows the odds of the wheel: each rarity, each prize with its probability, and where spins come from.
class WheelOddsModal : public ModalBase {
public:
    WheelOddsModal();
    /// If `wheel` is null, says that there is no wheel at the moment.
    void show_for(const WheelPtr& wheel);

private:
    void _add_odds(const FortuneWheelDefinition& wheel);
    void _add_guarantee(const FortuneWheelDefinition& wheel);
    void _add_rewards(const FortuneWheelDefinition& wheel);
    void _add_duplicates(const FortuneWheelDefinition& wheel);
    void _add_spins(const FortuneWheelDefinition& wheel);
    void _add_section(std::string_view title);
    void _add_text(std::string text, std::string variation = "BodyS");
    void _add_row(const std::string& icon, std::string name, double probability, Color pip);
};
