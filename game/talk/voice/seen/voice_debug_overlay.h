#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/layer.h"

class Label;

/// For developers: F8 shows the state of the voice chat.
class VoiceDebugOverlay final : public Layer {
public:
    VoiceDebugOverlay();

private:
    void ready() override;
    void _toggle();
    void _refresh();

    Label& _text;
    Timer _next_refresh;
};
