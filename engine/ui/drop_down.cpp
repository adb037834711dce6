/*
 * Offers a choice from a list: a button that shows the chosen item, and a menu that opens above or
 * below it. A press runs `DropDown::_open`, which hands the items to `PopupMenu::open`; the pick
 * comes back as an id through `chosen`, and the button then updates itself and emits `changed`.
 * The menu belongs to the interface rather than to the button, and frees itself after closing.
 */
#include "engine/ui/drop_down.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "engine/ui/panel.h"
#include "engine/ui/scroll_view.h"

// The list ------------------------------------------------------------------------------------------------------------

PopupMenu::PopupMenu() : Layer(500), _veil(add<Control>()), _panel(_veil.add<PanelBox>("Menu"))
{
    _veil.place(anchors::FULL);
    _veil.set_pointer_mode(PointerMode::STOP);
    _veil.pointed.connect(this, [this](const InputEvent& event) {
        if (event.kind == InputEvent::Kind::PRESS && !_panel.covers(_veil.to_interface() * event.position))
            close();
    });
}

// The rows are filled in before `_place`, which measures them. The menu frees itself once closed,
// so callers must not keep the reference beyond that.
PopupMenu& PopupMenu::open(Control& owner, const Rect& anchor, std::vector<MenuItem> items, int marked)
{
    Interface& interface = owner.interface();
    auto& menu = interface.add<PopupMenu>();
    menu._fill(items, marked);
    owner.leaving.connect(&menu, &PopupMenu::close);
    owner.tree().input().listen(menu, Input::FIRST, [&menu](const InputEvent& event) {
        const bool is_escape = event.kind == InputEvent::Kind::KEY_DOWN && event.key == Key::ESCAPE;
        if (is_escape)
            menu.close();
        return is_escape;
    });
    menu._place(around(owner.to_interface(), anchor), interface.size());
    return menu;
}

void PopupMenu::_fill(const std::vector<MenuItem>& items, int marked)
{
    auto& rows = _panel.add<ScrollView>().add<Column>(2);
    for (const MenuItem& item : items) {
        auto& row = rows.add<Button>(item.text, "MenuRow");
        row.set_translated(item.is_translated);
        row.set_text_align(HorizontalAlign::LEFT);
        row.set_icon(item.icon);
        row.set_disabled(item.is_disabled);
        const int id = item.id >= 0 ? item.id : row.index();
        row.set_on(id == marked);
        row.pressed.connect(this, [this, id] { _choose(id); });
    }
}

void PopupMenu::_place(const Rect& anchor, Vec2 room)
{
    constexpr float GAP = 4;
    const Control& rows = static_cast<Control&>(_panel.child(0).child(0));
    const Vec2 margins = _panel.theme_box("panel").margin.total();
    const float width = std::min(std::max(anchor.size.x, rows.natural_width() + margins.x), room.x - 2 * GAP);
    const float wanted = rows.height_for(width - margins.x) + margins.y;
    const float below = room.y - anchor.end().y - 2 * GAP;
    const float above = anchor.position.y - 2 * GAP;
    // In a room 600 high, an anchor from 500 to 530 leaves 62 below and 492 above. A list of 200
    // therefore goes above, at 500 - 4 - 200 = 296. If it fits on neither side, it takes the
    // larger one and is cut to that height, and the scroll view gives access to the rest.
    const bool is_below = wanted <= below || below >= above;
    const float height = std::min(wanted, is_below ? below : above);
    // `std::clamp` requires that the lower limit doesn't exceed the upper one, which rounding
    // could bring about if the panel fills the room.
    const float x = std::clamp(anchor.position.x, GAP, std::max(GAP, room.x - width - GAP));
    const float y = is_below ? anchor.end().y + GAP : anchor.position.y - GAP - height;
    _panel.place(anchors::TOP_LEFT, {x, y, x + width, y + height});
}

void PopupMenu::_choose(int id)
{
    // Hiding the veil takes the list off the screen before the handlers run. One of them may
    // destroy the menu, hence the weak reference.
    const Weak<PopupMenu> self(this);
    _veil.hide();
    chosen.emit(id);
    if (self)
        close();
}

void PopupMenu::close()
{
    // Escape, a press outside, a choice and the owner's leaving can all lead here, even while
    // `closed` is being emitted. Just the first call counts.
    if (std::exchange(_is_closed, true))
        return;
    const Weak<PopupMenu> self(this);
    closed.emit();
    if (self)
        queue_free();
}

// The button ----------------------------------------------------------------------------------------------------------

DropDown::DropDown()
{
    set_text_align(HorizontalAlign::LEFT);
    set_cut(true);
    pressed.connect(this, &DropDown::_open);
}

void DropDown::set_items(std::vector<MenuItem> items)
{
    _items = std::move(items);
    // Ids of -1, 7 and -1 become 0, 7 and 2. They are settled here so that `chosen_id` and the
    // menu's rows agree.
    for (int i = 0; i < int(_items.size()); i++)
        if (_items[std::size_t(i)].id < 0)
            _items[std::size_t(i)].id = i;
    choose_index(_items.empty() ? -1 : 0);
    content_changed();
}

void DropDown::add_item(std::string text, int id)
{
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
    const auto found = std::ranges::find(_items, id, &MenuItem::id);
    choose_index(found == _items.end() ? -1 : int(found - _items.begin()));
}

// An index out of range clears the choice. No `changed` is emitted here; that signal follows picks
// from the menu.
void DropDown::choose_index(int index)
{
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
        // Chosen before emitting, so that handlers already read the new item.
        choose_id(id);
        changed.emit(id);
    });
}

static constexpr float ARROW_ROOM = 26;

/// As wide as its widest item, so that a choice does not move its neighbours.
float DropDown::content_width() const
{
    float widest = 0;
    for (const MenuItem& item : _items)
        widest = std::max(widest,
            text_size(item.is_translated ? tr(item.text) : item.text, theme_font("text"), theme_number("text_size")).x);
    return std::ceil(widest) + ARROW_ROOM + theme_box("normal").margin.total().x;
}

void DropDown::draw(Canvas& canvas)
{
    Button::draw(canvas);
    const Vec2 middle(size().x - theme_box("normal").margin.right - 6, size().y / 2);
    // In a button of 200 by 40 with a right margin of 10, the middle is (184, 20), and the arrow
    // runs from (178, 17) down to (184, 23) and up to (190, 17), where the margin begins.
    const Vec2 arrow[] = {middle + Vec2(-6, -3), middle + Vec2(0, 3), middle + Vec2(6, -3)};
    canvas.polyline(arrow, 2, state_color("text"));
}
