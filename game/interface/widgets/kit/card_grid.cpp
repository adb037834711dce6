/*
 * Spreads children over equal columns and gives each row the height of its highest child. The
 * column count follows from the width, and both measuring and placing take their cell width and
 * row heights from the same helpers, so the height reported by content_height matches what arrange
 * fills at that width.
 */
#include "game/interface/widgets/kit/card_grid.h"

int CardGrid::columns_in(float width) const
{
    // Without children this still gives 1, so later divisions by the column count hold.
    // `_max_columns` must be at least 1.
    const int max_columns = std::clamp(int(parts().size()), 1, _max_columns);
    const float min_width = std::max({widest_minimum(), _min_width, 1.f});
    // One gap is added because the last column has none after it: width 340, minimum 158 and gap
    // 12 give 352 / 170, so 2 columns.
    return std::clamp(int((width + _gap) / (min_width + _gap)), 1, max_columns);
}

float CardGrid::_cell_width(float width) const
{
    const int columns = columns_in(width);
    // Rounded down, so the columns never add up to more than the width.
    return std::floor((width - _gap * float(columns - 1)) / float(columns));
}

float CardGrid::_row_height(int row, float width) const
{
    const int columns = columns_in(width);
    float highest = 0;
    for (int i = row * columns; i < std::min((row + 1) * columns, int(parts().size())); i++)
        highest = std::max(highest, height_in(*parts()[std::size_t(i)], _cell_width(width)));
    return highest;
}

float CardGrid::content_natural_width() const
{
    const float count = float(parts().size());
    return widest_natural() * count + _gap * std::max(count - 1, 0.f);
}

float CardGrid::content_height(float width) const
{
    const int columns = columns_in(width);
    // Rounds up: 5 children in 2 columns need 3 rows.
    const int rows = (int(parts().size()) + columns - 1) / columns;
    float height = _gap * float(std::max(rows - 1, 0));
    for (int row = 0; row < rows; row++)
        height += _row_height(row, width);
    return height;
}

void CardGrid::arrange()
{
    const int columns = columns_in(size().x);
    const float width = _cell_width(size().x);
    float top = 0;
    for (int i = 0; i < int(parts().size()); i += columns) {
        const float height = _row_height(i / columns, size().x);
        for (int column = 0; column < columns && i + column < int(parts().size()); column++)
            put(*parts()[std::size_t(i + column)], {{float(column) * (width + _gap), top}, {width, height}});
        top += height + _gap;
    }
}
