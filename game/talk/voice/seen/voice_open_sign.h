#pragma once
#include "engine/ui/layer.h"

class Control;

/// A sign at the top of the screen, shown while others can hear the player but the microphone button isn't visible:
/// because it is below a dialog, outside the screen, or not there yet.
class VoiceOpenSign final : public Layer {
public:
    VoiceOpenSign();

private:
    void ready() override;
    void _refresh();

    Control& _sign;
};
