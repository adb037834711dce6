#pragma once
#include "engine/ui/container.h"

/// Cards of any height in as many columns as have room, each put where there is most room left.
class SectionColumns : public Container {
public:
    explicit SectionColumns(float least_width, float gap = 20) : _least_width(least_width), _gap(gap) { }

protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override { return widest_natural(); }
    float content_height(float width) const override;

private:
    /// Calls `place` with each card's room; gives the height of all.
    template <class Place> float _lay(float width, Place place) const;

    float _least_width, _gap;
};
