#pragma once
#include "engine/ui/widgets/button.h"
#include "game/belongings/wardrobe/collection.h"

class Label;

/// A look in the grid of the wardrobe: its picture, its name, whether it is locked or worn.
class CollectionCell : public Button {
public:
    static constexpr float LEAST_WIDTH = 76;

    /// `place` is "skin", "yard" or "die". `seat` is the seat whose colours are used.
    CollectionCell(std::string_view place, const CollectionEntry& entry, int seat);
    const std::string& item_id() const { return _id; }
    /// Sets the height in relation to the width.
    void set_ratio(float ratio);
    void show_state(bool is_selected, bool is_worn);

protected:
    float content_width() const override { return LEAST_WIDTH; }
    float content_natural_width() const override { return LEAST_WIDTH; }
    float content_height(float width) const override { return std::round(width * _ratio); }

private:
    const std::string _id;
    const int _seat, _rarity;
    float _ratio = 1.18f;
    Control& _picture;
    Label& _name;
    Control& _worn;
};
