#pragma once
#include "engine/ui/layer.h"

class Control;

/// Stands at the top of the screen while others can hear the player and the button that tells him so is out of his
/// sight: beneath a dialog, over the edge, or not there yet.
class VoiceOpenSign final : public Layer {
public:
    VoiceOpenSign();

private:
    void ready() override;
    void _refresh();

    Control& _sign;
};
