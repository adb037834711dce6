#pragma once
#include "engine/ui/control.h"

/// Darkens what lies beneath the dialog or sheet that it stands in, and takes the keyboard's focus from there: Enter
/// would press again what opened the dialog.
class Scrim : public Control {
public:
    Scrim();

protected:
    void draw(Canvas& canvas) override;
};
