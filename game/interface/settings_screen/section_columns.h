#pragma once
#include "engine/ui/container.h"

/// Places cards of any height in as many columns as there is space for, each card in the shortest column so far.
class SectionColumns : public Container {
public:
    explicit SectionColumns(float min_width, float gap = 20) : _min_width(min_width), _gap(gap) { }

protected:
    void arrange() override;
    float content_width() const override { return widest_minimum(); }
    float content_natural_width() const override { return widest_natural(); }
    float content_height(float width) const override;

private:
    /// Calls `place` with each card and its space. Returns the total height.
    template <class Place> float _place_cards(float width, Place place) const;

    float _min_width, _gap;
};
