#pragma once
#include "engine/ui/container.h"

/// Places its children in columns of equal width, from edge to edge and as many as there is space for. Each row is as
/// high as its highest child.
class CardGrid : public Container {
public:
    /// There are never so many columns that a child gets narrower than `min_width`.
    explicit CardGrid(float min_width = 0, float gap = 12, int max_columns = 100)
        : _min_width(min_width),
          _gap(gap),
          _max_columns(max_columns)
    {
    }
    /// The number of columns at that width.
    int columns_in(float width) const;

protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    float _cell_width(float width) const;
    float _row_height(int row, float width) const;

    float _min_width, _gap;
    int _max_columns;
};
