#pragma once
#include "engine/ui/container.h"

/// A surface drawn with the theme's box "panel". Its children are placed by their anchors.
class Panel : public Control {
public:
    explicit Panel(std::string variation = "");

protected:
    void draw(Canvas& canvas) override;
    std::string_view theme_type() const override { return "Panel"; }
};

/// A panel that fits its children into the margins of its box.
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

/// Fills its rectangle with one colour.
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
