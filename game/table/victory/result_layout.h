#pragma once
#include "engine/ui/container.h"

/// Arranges three children, which are always visible: a header, a picture and the rest. They are one below the other
/// or, on a wide screen, the picture is on the left.
class ResultLayout : public Container {
public:
    explicit ResultLayout(float gap) : _gap(gap) { }
    void set_wide(bool wide);
    bool is_wide() const { return _is_wide; }
    /// Sets the height of the visible part, in which a picture on the left is centred.
    void set_page(float height);
    /// The width of each column if the layout is `width` wide.
    float column_width(float width) const { return _is_wide ? (width - _gap) / 2 : width; }

protected:
    void arrange() override;
    float content_width() const override { return _is_wide ? 2 * widest_minimum() + _gap : widest_minimum(); }
    float content_natural_width() const override { return _is_wide ? 2 * widest_natural() + _gap : widest_natural(); }
    float content_height(float width) const override;

private:
    struct Heights {
        float header, picture, rest;
    };
    Heights _heights(float column) const;

    float _gap;
    bool _is_wide = false;
    float _page = 0;
};
