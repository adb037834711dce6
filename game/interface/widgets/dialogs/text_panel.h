#pragma once
#include "engine/ui/widgets/panel.h"

/// The room at the right edge in which a scroll bar stands, so that what scrolls ends where all else does.
inline constexpr float BAR_ROOM = 12;

/// A surface for texts: as wide as it is made, however long they are.
class TextPanel : public PanelBox {
public:
    TextPanel(std::string variation, float width) : PanelBox(std::move(variation)) { set_minimum_size({width, 0}); }

protected:
    float content_natural_width() const override { return content_width(); }
};
