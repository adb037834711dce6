#pragma once
#include "engine/ui/container.h"

/// Lays out a header, a picture and the rest: one below the other, or the picture on the left where there is more width
/// than height. All three are always shown.
class ResultLayout : public Container {
public:
    explicit ResultLayout(float gap) : _gap(gap) { }
    void set_wide(bool wide);
    bool is_wide() const { return _is_wide; }
    /// The height of the part in sight, where the picture on the left then stands.
    void set_page(float height);
    /// That of each column when the layout is that wide.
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
