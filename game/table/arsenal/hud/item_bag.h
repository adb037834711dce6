#pragma once
#include "engine/ui/containers.h"
#include "game/table/arsenal/hud/item_card.h"

/// The player's items, in a frame of the seat's colour.
class ItemBag : public PanelBox {
public:
    ItemBag();
    void set_slot_count(int count);
    /// -1 for no seat.
    void set_seat(int seat);
    void set_card_height(float height);
    const std::vector<ItemCard*>& cards() const { return _cards; }
    /// Null if the bag has no such slot.
    ItemCard* card(int slot) const
    {
        return slot >= 0 && slot < int(_cards.size()) ? _cards[std::size_t(slot)] : nullptr;
    }
    /// Returns the card at a point of the interface, or null. `reach` is how far beside a card a point still counts.
    ItemCard* card_at(Vec2 point, float reach = 0) const;

    /// Emitted for each new card, so that its signals can be connected.
    Signal<ItemCard&> card_added;

private:
    Row& _row;
    std::vector<ItemCard*> _cards;
    int _seat = -2; ///< differs from -1, so that the constructor's `set_seat(-1)` takes effect
    float _card_height = 72;
};
