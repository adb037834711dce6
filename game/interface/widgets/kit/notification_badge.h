#pragma once
#include "engine/ui/control.h"

/// A small red disc at the upper right corner of its parent. Shows a count, or just a dot for something new.
class NotificationBadge : public Control {
public:
    static constexpr int MAX_DISPLAY = 9;
    static constexpr float DIAMETER = 18, DIAMETER_WIDE = 20;
    static constexpr float CORNER_BITE = 4; ///< how far the disc extends beyond the parent's corner

    NotificationBadge();
    /// Hidden for 0; "9+" above 9.
    void set_count(int n);
    void set_dot(bool active);
    const std::string& text() const { return _text; }
    float diameter() const { return _text.size() > 1 ? DIAMETER_WIDE : DIAMETER; }

protected:
    void draw(Canvas& canvas) override;

private:
    void _show(bool shown, std::string text);

    std::string _text;
};
