#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_records.h"

class Button;
class Label;
class PanelBox;

/// The steps of a turn, one below the other. They can be highlighted one after the other.
class TurnCycleView : public Column {
public:
    explicit TurnCycleView(const std::vector<const RulebookEntry*>& steps);
    /// -1 if none is highlighted.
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
