#pragma once
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// A badge on a player's plate: the place of a racer who has arrived, or that the player has left.
class RunnerMedal : public PanelBox {
public:
    RunnerMedal();
    /// 0 if the player has left.
    void set_place(int place);
    std::string text() const { return _label.shown_text(); }

private:
    Label& _label = add<Label>("", "Caption");
    int _place = -1;
};
