#pragma once
#include "engine/ui/widgets/panel.h"

/// Tells by which rules all online tables play.
class OnlineRulesInfo : public PanelBox {
public:
    static constexpr char RULES_LABEL[] = "Tamo Ludo", WIN_LABEL[] = "Premier arrivé";

    OnlineRulesInfo();
    /// "Tamo Ludo · Premier arrivé"
    static std::string summary_text();
};
