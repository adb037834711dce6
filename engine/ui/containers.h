#pragma once
#include "engine/ui/claims.h"
#include "engine/ui/container.h"

/// Children in a row or a column; can turn while shown.
class Box : public Container {
public:
    enum Direction { ROW, COLUMN };

    explicit Box(Direction direction = ROW, float gap = 8) : _direction(direction), _gap(gap) { }
    void set_direction(Direction direction);
    Direction direction() const { return _direction; }
    void set_gap(float gap);
    float gap() const { return _gap; }
    /// Where the children stand when none of them claims the room left over.
    void set_packing(Align packing);

protected:
    void arrange() override;
    float content_width() const override;
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    /// The width of each part when the row is that wide.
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

/// Children in rows of `columns` cells; each column is as wide as its widest, each row as high as its highest.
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
    /// What each column and, at those widths, each row needs.
    std::vector<Claim> _column_claims() const;
    std::vector<Claim> _row_claims(const std::vector<float>& widths) const;
    std::vector<float> _widths_in(float width) const;

    int _columns;
    Vec2 _gaps;
};

/// Children side by side, wrapped into as many rows as it takes.
class Flow : public Container {
public:
    explicit Flow(Vec2 gaps = Vec2(8)) : _gaps(gaps) { }
    void set_gaps(Vec2 gaps);
    /// Where the children of a row stand in it.
    void set_packing(Align packing);

protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override;
    float content_height(float width) const override;

private:
    /// Calls `put` with each part's room; gives the height of all.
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

/// Holds its children in the middle, no larger than they wish to be.
class Center : public Container {
protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override { return widest_natural(); }
    float content_height(float width) const override;
};
