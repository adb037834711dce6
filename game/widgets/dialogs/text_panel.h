#pragma once
#include "engine/ui/panel.h"

/// A surface for texts: as wide as it is made, however long they are.
class TextPanel : public PanelBox {
public:
    TextPanel(std::string variation, float width) : PanelBox(std::move(variation)) { set_minimum_size({width, 0}); }

protected:
    float content_natural_width() const override { return content_width(); }
};
