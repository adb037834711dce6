#pragma once
#include "engine/ui/claims.h"
#include "engine/ui/container.h"

/// Places its children in a row or a column. The direction can change while the box is shown.
class Box : public Container {
public:
    enum Direction { ROW, COLUMN };

    explicit Box(Direction direction = ROW, float gap = 8) : _direction(direction), _gap(gap) { }
    void set_direction(Direction direction);
    Direction direction() const { return _direction; }
    void set_gap(float gap);
    float gap() const { return _gap; }
    /// Where the children stand if none of them claims the space left over.
    void set_packing(Align packing);

protected:
    void arrange() override;
    float content_width() const override;
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    /// The width of each child if the row is `width` wide.
    std::vector<float> _widths_in(float width) const;
    std::vector<float> _heights_in(Vec2 size) const;
    float _gaps() const { return _gap * float(std::max<std::size_t>(parts().size(), 1) - 1); }

    Direction _direction;
    float _gap;
    Align _packing = Align::START;
};
class Row : public Box {
public:
    explicit Row(float gap = 8) : Box(ROW, gap) { }
};
class Column : public Box {
public:
    explicit Column(float gap = 8) : Box(COLUMN, gap) { }
};

/// Places its children in rows of `columns` cells. Each column is as wide as its widest child, each row as high as its
/// highest.
class Grid : public Container {
public:
    explicit Grid(int columns = 1, Vec2 gaps = Vec2(8)) : _columns(std::max(columns, 1)), _gaps(gaps) { }
    void set_columns(int columns);
    int columns() const { return _columns; }
    void set_gaps(Vec2 gaps);

protected:
    void arrange() override;
    float content_width() const override;
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    /// What each column needs, and what each row needs at these column widths.
    std::vector<Claim> _column_claims() const;
    std::vector<Claim> _row_claims(const std::vector<float>& widths) const;
    std::vector<float> _widths_in(float width) const;

    int _columns;
    Vec2 _gaps;
};

/// Places its children side by side and wraps them into as many rows as necessary.
class Flow : public Container {
public:
    explicit Flow(Vec2 gaps = Vec2(8)) : _gaps(gaps) { }
    void set_gaps(Vec2 gaps);
    /// How the children of a row are aligned in it.
    void set_packing(Align packing);

protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    /// Calls `put` with each child and its space. Returns the total height.
    template <class Put> float _flow(float width, Put put) const;

    Vec2 _gaps;
    Align _packing = Align::START;
};

/// Keeps its children away from its edges.
class Margin : public Container {
public:
    explicit Margin(const Sides& margins = {}) : _margins(margins) { }
    explicit Margin(float width) : _margins(Sides::all(width)) { }
    void set_margins(const Sides& margins);
    const Sides& margins() const { return _margins; }

protected:
    void arrange() override;
    float content_width() const override;
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    Sides _margins;
};

/// Centres its children, which get at most their natural size.
class Center : public Container {
protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override { return widest_natural(); }
    float content_height(float width) const override;
};
