#pragma once
#include "engine/ui/widgets/button.h"

/// An on/off switch. Theme: boxes "track", "track_on"; colour "knob"; numbers "track_width", "track_height".
class Switch : public Button {
public:
    Switch();

protected:
    float content_width() const override;
    float content_natural_width() const override { return content_width(); }
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    std::string_view theme_type() const override { return "Switch"; }
};
