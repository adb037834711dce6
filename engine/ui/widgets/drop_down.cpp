/*
 * Holds the items and the index of the chosen one, and shows that item's text and icon on the
 * button itself. Choosing by id, by index or from the popup ends in `choose_index`, which keeps
 * `_chosen` and the button's face in step. Only a choice made in the popup emits `changed`.
 */
#include "engine/ui/widgets/drop_down.h"
#include "engine/base/translation.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"

DropDown::DropDown()
{
    set_text_align(HorizontalAlign::LEFT);
    set_cut(true);
    pressed.connect(this, &DropDown::_open);
}

void DropDown::set_items(std::vector<MenuItem> items)
{
    _items = std::move(items);
    for (int i = 0; i < int(_items.size()); i++)
        if (_items[std::size_t(i)].id < 0)
            _items[std::size_t(i)].id = i;
    // The first item is chosen again, even if the id chosen before is also in the new list.
    choose_index(_items.empty() ? -1 : 0);
    content_changed();
}

void DropDown::add_item(std::string text, int id)
{
    // The size is read before the item is added, so it equals the new item's index: the third item
    // gets id 2.
    _items.push_back({std::move(text), id < 0 ? int(_items.size()) : id});
    content_changed();
    if (_chosen < 0)
        choose_index(0);
}

int DropDown::chosen_id() const
{
    return _chosen < 0 ? -1 : _items[std::size_t(_chosen)].id;
}

void DropDown::choose_id(int id)
{
    // If several items have the same id, the first one is chosen. An unknown id clears the choice.
    const auto found = std::ranges::find(_items, id, &MenuItem::id);
    choose_index(found == _items.end() ? -1 : int(found - _items.begin()));
}

void DropDown::choose_index(int index)
{
    // Keeps `_chosen` at −1 or a valid index, so that other methods may index `_items` after
    // checking the sign alone. With three items, index 3 becomes −1.
    _chosen = index >= 0 && index < int(_items.size()) ? index : -1;
    const bool is_any = _chosen >= 0;
    set_translated(!is_any || _items[std::size_t(_chosen)].is_translated);
    set_text(is_any ? _items[std::size_t(_chosen)].text : "");
    set_icon(is_any ? _items[std::size_t(_chosen)].icon : Icon());
}

void DropDown::_open()
{
    if (_items.empty())
        return;
    PopupMenu& menu = PopupMenu::open(*this, {{}, size()}, _items, chosen_id());
    menu.chosen.connect(this, [this](int id) {
        if (id == chosen_id())
            return;
        // Comes before the signal, so that handlers already read the new choice from `chosen_id`.
        choose_id(id);
        changed.emit(id);
    });
    if (!has_focus())
        return;
    // The player uses the keyboard: the focus moves to the chosen row, and later back.
    menu.all<Button>()[std::size_t(std::max(_chosen, 0))]->grab_focus();
    menu.closed.connect(this, [this] {
        // The focus comes back only if nothing else has taken it meanwhile.
        if (!interface().focused())
            grab_focus();
    });
}

// The arrow is 12 units wide and ends at the right margin, which leaves 14 of these 26 between it
// and the widest text.
static constexpr float ARROW_ROOM = 26;

/// As wide as the widest item, so that a choice doesn't move the neighbours.
float DropDown::content_width() const
{
    float widest = 0;
    const bool has_icons = std::ranges::any_of(_items, [](const MenuItem& item) { return bool(item.icon); });
    // One item with an icon is enough to reserve the room for all.
    const float icon = has_icons ? theme_number("icon_size") + theme_number("gap") : 0;
    for (const MenuItem& item : _items)
        widest = std::max(widest,
            text_size(item.is_translated ? tr(item.text) : item.text, theme_font("text"), theme_number("text_size")).x);
    return icon + std::ceil(widest) + ARROW_ROOM + theme_box("normal").margin.total().x;
}

void DropDown::draw(Canvas& canvas)
{
    Button::draw(canvas);
    const Vec2 middle(size().x - theme_box("normal").margin.right - 6, size().y / 2);
    const Vec2 arrow[] = {middle + Vec2(-6, -3), middle + Vec2(0, 3), middle + Vec2(6, -3)};
    canvas.polyline(arrow, 2, state_color("text"));
}
