/*
 * Builds a list of buttons inside a panel on a full-size veil and sets it beside an anchor. open()
 * fills the menu before placing it, because the placement measures the rows. A chosen row, a press
 * outside the panel, Escape, a resize and the owner's leaving all end in close(), which takes
 * effect once and queues the menu for freeing.
 */
#include "engine/ui/widgets/popup_menu.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/scroll_view.h"

PopupMenu::PopupMenu() : Layer(500), _veil(add<Control>()), _panel(_veil.add<PanelBox>("Menu"))
{
    _veil.place(anchors::FULL);
    _veil.set_pointer_mode(PointerMode::STOP);
    _veil.pointed.connect(this, [this](const InputEvent& event) {
        if (event.kind == InputEvent::Kind::PRESS && !_panel.covers(_veil.to_interface() * event.position))
            close();
    });
}

PopupMenu& PopupMenu::open(Control& owner, const Rect& anchor, std::vector<MenuItem> items, int marked)
{
    Interface& interface = owner.interface();
    auto& menu = interface.add<PopupMenu>();
    menu._fill(items, marked);
    owner.leaving.connect(&menu, &PopupMenu::close);
    interface.resized.connect(&menu, &PopupMenu::close); // the owner may have moved
    owner.tree().input().listen(menu, Input::FIRST, [&menu](const InputEvent& event) {
        const bool is_escape = event.kind == InputEvent::Kind::KEY_DOWN && event.key == Key::ESCAPE;
        if (is_escape)
            menu.close();
        // Escape is reported as handled; other events pass on.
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
        row.set_cut(true);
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
    // At least as wide as the anchor, but never wider than the room less a gap on both sides.
    const float width = std::min(std::max(anchor.size.x, rows.natural_width() + margins.x), room.x - 2 * GAP);
    const float natural_height = rows.height_for(width - margins.x) + margins.y;
    const float below = room.y - anchor.end().y - 2 * GAP;
    const float above = anchor.position.y - 2 * GAP;
    // In a room 600 high with an anchor from 400 to 440, `below` is 152 and `above` 392. A list
    // 300 high therefore opens above, at y = 400 - 4 - 300 = 96.
    const bool is_below = natural_height <= below || below >= above;
    const float height = std::min(natural_height, is_below ? below : above);
    // The inner max keeps the upper bound from falling under GAP, since std::clamp requires
    // ordered bounds.
    const float x = std::clamp(anchor.position.x, GAP, std::max(GAP, room.x - width - GAP));
    const float y = is_below ? anchor.end().y + GAP : anchor.position.y - GAP - height;
    _panel.place(anchors::TOP_LEFT, {x, y, x + width, y + height});
}

void PopupMenu::_choose(int id)
{
    // A handler of `chosen` may free the menu, so `this` is used again only if the weak reference
    // still holds.
    const Weak<PopupMenu> self(this);
    _veil.hide();
    chosen.emit(id);
    if (self)
        close();
}

void PopupMenu::close()
{
    // The flag is set before `closed` is emitted, so a handler that calls close() again returns
    // here.
    if (std::exchange(_is_closed, true))
        return;
    const Weak<PopupMenu> self(this);
    _veil.hide();
    closed.emit();
    if (self)
        queue_free();
}
