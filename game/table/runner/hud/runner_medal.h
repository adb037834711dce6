#pragma once
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// What a seat's plate tells of a racer who has arrived, or has left.
class RunnerMedal : public PanelBox {
public:
    RunnerMedal();
    /// 0: he has left.
    void set_place(int place);
    std::string text() const { return _label.shown_text(); }

private:
    Label& _label = add<Label>("", "Caption");
    int _place = -1;
};
