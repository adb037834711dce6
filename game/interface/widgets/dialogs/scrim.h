#pragma once
#include "engine/ui/control.h"

/// Darkens what lies beneath the dialog or sheet that it stands in, and takes the keyboard's focus from there: Enter
/// would press again what opened the dialog.
class Scrim : public Control {
public:
    Scrim();

    /// Whoever taps twice on a button means what it has opened, not the place beside that.
    bool has_just_come() const;

protected:
    void draw(Canvas& canvas) override;

private:
    std::int64_t _came_at_ms = 0;
};
