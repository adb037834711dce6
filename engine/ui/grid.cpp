/*
 * Arranges parts row by row in columns that share the width. The parts of a column are joined into
 * one claim, and `share_out` turns the claims into widths. Rows can claim their heights only after
 * that, as a part's height depends on its width. `content_height` and `arrange` both take this
 * path, so they agree on the rows for the same width.
 */
#include "engine/ui/containers.h"

void Grid::set_columns(int columns)
{
    // With at least one column, the claims can be indexed modulo their count.
    columns = std::max(columns, 1);
    if (std::exchange(_columns, columns) != columns)
        content_changed();
}

void Grid::set_gaps(Vec2 gaps)
{
    if (std::exchange(_gaps, gaps) != gaps)
        content_changed();
}

static float _gaps_between(std::size_t count, float gap)
{
    // Three columns have two gaps. The check keeps 0 - 1 from wrapping around in the unsigned
    // count.
    return count > 1 ? gap * float(count - 1) : 0;
}

std::vector<Claim> Grid::_column_claims() const
{
    const auto& all = parts();
    // Two parts in five columns make two claims, so unused columns take neither width nor gaps.
    // Without parts the list is empty, and the loop with its modulo never runs.
    std::vector<Claim> claims(std::min(std::size_t(_columns), all.size()));
    for (std::size_t i = 0; i < all.size(); i++)
        claims[i % claims.size()].join({all[i]->minimum_width(), all[i]->natural_width(), all[i]->horizontal_share()});
    return claims;
}

std::vector<Claim> Grid::_row_claims(const std::vector<float>& widths) const
{
    const auto& all = parts();
    std::vector<Claim> claims;
    for (std::size_t i = 0; i < all.size(); i++) {
        if (i % widths.size() == 0)
            claims.emplace_back();
        const float height = height_in(*all[i], widths[i % widths.size()]);
        claims.back().join({height, height, all[i]->vertical_share()});
    }
    return claims;
}

std::vector<float> Grid::_widths_in(float width) const
{
    const auto claims = _column_claims();
    return share_out(claims, width - _gaps_between(claims.size(), _gaps.x));
}

float Grid::content_width() const
{
    const auto claims = _column_claims();
    float width = _gaps_between(claims.size(), _gaps.x);
    for (const Claim& claim : claims)
        width += claim.least;
    return width;
}

float Grid::content_natural_width() const
{
    const auto claims = _column_claims();
    float width = _gaps_between(claims.size(), _gaps.x);
    for (const Claim& claim : claims)
        width += claim.natural;
    return width;
}

float Grid::content_height(float width) const
{
    const auto claims = _row_claims(_widths_in(width));
    float height = _gaps_between(claims.size(), _gaps.y);
    for (const Claim& claim : claims)
        height += claim.least;
    return height;
}

void Grid::arrange()
{
    const auto widths = _widths_in(size().x);
    const auto claims = _row_claims(widths);
    const auto heights = share_out(claims, size().y - _gaps_between(claims.size(), _gaps.y));
    Vec2 at(0);
    for (std::size_t i = 0; i < parts().size(); i++) {
        // With three columns, part 5 goes to column 2 of row 1, both counted from 0.
        const std::size_t column = i % widths.size(), row = i / widths.size();
        put(*parts()[i], {at, {widths[column], heights[row]}});
        at.x += widths[column] + _gaps.x;
        if (column + 1 == widths.size())
            at = {0, at.y + heights[row] + _gaps.y};
    }
}
