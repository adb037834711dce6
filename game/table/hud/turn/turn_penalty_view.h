#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

/// Shows how often the player of an online match has let their time run out. At the last pip, the server removes them
/// from the match.
class TurnPenaltyView : public PanelBox {
public:
    static constexpr int PIP_COUNT = 5;

    TurnPenaltyView();

private:
    void ready() override;
    void _show_strikes(int strikes);

    Row& _pips = add<Row>(4);
};
