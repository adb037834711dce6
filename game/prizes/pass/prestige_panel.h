#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

class Button;
class Label;
class ProgressTrack;

/// What goes on behind the last tier: coins, again and again.
class PrestigePanel : public PanelBox {
public:
    PrestigePanel();
    /// `is_busy`: some of it is being claimed.
    void refresh(bool is_busy);
    Button& claim_button() const { return _claim; }

    Signal<> claim_requested;

private:
    Column& _column;
    Label& _title;
    ProgressTrack& _track;
    Label& _caption;
    Button& _claim;
    bool _is_shown = false;
};
