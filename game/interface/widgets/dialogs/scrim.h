#pragma once
#include "engine/ui/control.h"

/// Darkens everything beneath the dialog or sheet that contains it. Also removes the keyboard focus from there, since
/// Enter would otherwise press the button that opened the dialog once more.
class Scrim : public Control {
public:
    Scrim();

    /// True for half a second after the scrim has appeared. A tap outside the dialog is then the second of a double tap
    /// on the button that opened the dialog, and must not close it.
    bool has_just_appeared() const;

protected:
    void draw(Canvas& canvas) override;

private:
    std::int64_t _appeared_at_ms = 0;
};
