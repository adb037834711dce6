#pragma once
#include "engine/ui/widgets/button.h"

/// A box to tick, with its text beside it. Theme: boxes "box", "box_on"; number "box_size"; colour "tick".
class CheckBox : public Button {
public:
    explicit CheckBox(std::string text = "");

protected:
    float beside_text() const override;
    void draw(Canvas& canvas) override;
    std::string_view theme_type() const override { return "CheckBox"; }
};
