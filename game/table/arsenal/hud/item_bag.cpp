/*
 * Lays out item cards in a frame coloured for a seat, and finds the card at a point. Cards are
 * only ever added, so the index of a slot keeps its meaning and a smaller slot count changes
 * nothing. All cards share one height, which is applied again after cards are added.
 */
#include "game/table/arsenal/hud/item_bag.h"
#include "game/interface/theme/ink.h"
#include "game/ludo/rules/player_palette.h"

ItemBag::ItemBag() : _row(add<Row>(8))
{
    set_name("Sac");
    set_pointer_mode(PointerMode::IGNORE);
    _row.set_pointer_mode(PointerMode::IGNORE);
    set_seat(-1);
}

void ItemBag::set_slot_count(int count)
{
    while (int(_cards.size()) < count) {
        _cards.push_back(&_row.add<ItemCard>());
        card_added.emit(*_cards.back());
    }
    set_card_height(_card_height);
}

void ItemBag::set_card_height(float height)
{
    constexpr float LEAST = 68, MOST = 96, WIDTH = 0.96f; // so that the names stay readable
    // A height of 80 gives cards of 77 by 80; 120 is cut to 96 and gives 92 by 96.
    _card_height = std::round(std::clamp(height, LEAST, MOST));
    for (ItemCard* card : _cards)
        card->set_minimum_size({std::round(WIDTH * _card_height), _card_height});
}

void ItemBag::set_seat(int seat)
{
    if (std::exchange(_seat, seat) == seat)
        return;
    const auto& palette = PlayerPalette::shared();
    // Without a seat the frame takes the colours of seat 0, as the palette is indexed by seat.
    const int shown = std::max(seat, 0);
    StyleBox frame = StyleBox::flat(palette.main(shown).mixed(palette.dark(shown), 0.15f).with_alpha(0.94f), 20);
    frame.border = Sides::all(3);
    frame.border_color = palette.light(shown).with_alpha(0.95f);
    frame.shadow_color = ink::DARK.with_alpha(0.35f);
    frame.shadow_offset = {0, 4};
    frame.margin = Sides::all(8);
    override_theme("panel", frame);
}

ItemCard* ItemBag::card_at(Vec2 point, float reach) const
{
    // Where the enlarged areas of two neighbours overlap, the lower slot wins.
    const auto found = std::ranges::find_if(
        _cards, [&](ItemCard* card) { return card->interface_rect().grown(reach).contains(point); });
    return found == _cards.end() ? nullptr : *found;
}
