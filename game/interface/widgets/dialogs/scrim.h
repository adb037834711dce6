#pragma once
#include "engine/ui/control.h"

/// Darkens everything beneath the dialog or sheet that contains it, and takes the keyboard focus away from there.
/// Otherwise Enter would press the button again that has opened the dialog.
class Scrim : public Control {
public:
    Scrim();

    /// True for half a second after it has appeared. A tap outside the dialog is then the second of a double tap on the
    /// button that has opened it, and must not close it.
    bool has_just_appeared() const;

protected:
    void draw(Canvas& canvas) override;

private:
    std::int64_t _appeared_at_ms = 0;
};
