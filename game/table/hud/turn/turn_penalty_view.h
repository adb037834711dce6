#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

/// How often the player of an online match has let his time run out, of the times that he may.
class TurnPenaltyView : public PanelBox {
public:
    static constexpr int PIP_COUNT = 5;

    TurnPenaltyView();

private:
    void ready() override;
    void _show_strikes(int strikes);

    Row& _pips = add<Row>(4);
};
