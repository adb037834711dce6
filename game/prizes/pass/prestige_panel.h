#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

class Button;
class Label;
class ProgressTrack;

/// Progress beyond the last tier, where each step pays coins.
class PrestigePanel : public PanelBox {
public:
    PrestigePanel();
    /// `is_busy`: a claim is in progress.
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
