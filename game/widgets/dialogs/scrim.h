#pragma once
#include "engine/ui/control.h"

/// Darkens what lies beneath a dialog or a sheet.
class Scrim : public Control {
public:
    Scrim();

protected:
    void draw(Canvas& canvas) override;
};
