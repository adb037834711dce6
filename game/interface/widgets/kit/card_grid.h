#pragma once
#include "engine/ui/container.h"

/// Children of equal width from edge to edge, as many side by side as have room; each row as high as its highest.
class CardGrid : public Container {
public:
    /// None gets narrower than `least_width` for the sake of another beside it.
    explicit CardGrid(float least_width = 0, float gap = 12, int most_columns = 100)
        : _least_width(least_width),
          _gap(gap),
          _most_columns(most_columns)
    {
    }
    /// How many stand side by side in that width.
    int columns_in(float width) const;

protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    float _cell_width(float width) const;
    float _row_height(int row, float width) const;

    float _least_width, _gap;
    int _most_columns;
};
