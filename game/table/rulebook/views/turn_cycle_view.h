#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_records.h"

class Button;
class Label;
class PanelBox;

/// The steps of a turn, one below the other; on request each lights up in its turn.
class TurnCycleView : public Column {
public:
    explicit TurnCycleView(const std::vector<const RulebookEntry*>& steps);
    /// -1 while none is lit.
    int active_step() const { return _active; }
    void play() { _play(); }
    void stop();

private:
    struct Step {
        PanelBox* row;
        PanelBox* badge;
        Label* number;
    };
    void ready() override;
    void _add_step(const RulebookEntry& entry);
    void _highlight(int step);
    Task<> _play();

    std::vector<Step> _steps;
    Button* _button;
    Generation _runs;
    int _active = -1;
};
