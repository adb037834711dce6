#pragma once
#include "engine/ui/widgets/panel.h"

/// The space for a scroll bar at the right edge, so that scrolling content ends at the same margin as everything else.
inline constexpr float BAR_ROOM = 12;

/// A panel for texts. Its width is fixed, however long the texts are.
class TextPanel : public PanelBox {
public:
    TextPanel(std::string variation, float width) : PanelBox(std::move(variation)) { set_minimum_size({width, 0}); }

protected:
    float content_natural_width() const override { return content_width(); }
};
