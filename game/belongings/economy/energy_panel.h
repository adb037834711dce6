#pragma once
#include "engine/scene/timer.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// A dialog that shows how much energy there is, when more comes, and how else to get some.
class EnergyPanel : public ModalBase {
public:
    static constexpr int LAYER = 90;

    EnergyPanel();
    void open();

protected:
    void _dismiss() override;

private:
    void ready() override;
    void _refresh();
    Task<> _watch_ad();

    Label& _amount;
    Label& _countdown;
    Label& _quota;
    Timer _next_second;
    bool _is_watching = false; ///< an advertisement is being watched
};
