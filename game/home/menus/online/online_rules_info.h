#pragma once
#include "engine/ui/widgets/panel.h"

/// Shows the rules of all online matches.
class OnlineRulesInfo : public PanelBox {
public:
    static constexpr char RULES_LABEL[] = "Tamo Ludo", WIN_LABEL[] = "Premier arrivé";

    OnlineRulesInfo();
    /// Returns "Tamo Ludo · Premier arrivé".
    static std::string summary_text();
};
