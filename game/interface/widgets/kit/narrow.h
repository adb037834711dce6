#pragma once
#include "engine/ui/container.h"

/// Centres its content and limits its width, so that it remains easy to read.
class Narrow : public Container {
public:
    explicit Narrow(float max_width) : _max_width(max_width) { }

protected:
    void arrange() override
    {
        const float width = std::min(size().x, _max_width);
        for (Control* part : parts())
            put(*part, {{std::round((size().x - width) / 2), 0}, {width, size().y}});
    }
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override { return std::min(widest_natural(), _max_width); }
    float content_height(float width) const override { return highest_for(std::min(width, _max_width)); }

private:
    float _max_width;
};
