#pragma once
#include "engine/ui/container.h"

/// A surface in the theme's box "panel"; its children stand by their anchors.
class Panel : public Control {
public:
    explicit Panel(std::string variation = "");

protected:
    void draw(Canvas& canvas) override;
    std::string_view theme_type() const override { return "Panel"; }
};

/// A surface that lays its children out within its box's margins.
class PanelBox : public Container {
public:
    explicit PanelBox(std::string variation = "");

protected:
    void arrange() override;
    float content_width() const override;
    float content_natural_width() const override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    std::string_view theme_type() const override { return "Panel"; }
};

/// One colour from edge to edge.
class ColorFill : public Control {
public:
    explicit ColorFill(Color color = {}) : _color(color) { }
    void set_color(Color color);
    Color color() const { return _color; }

protected:
    void draw(Canvas& canvas) override;

private:
    Color _color;
};
