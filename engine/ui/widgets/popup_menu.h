#pragma once
#include "engine/ui/icon.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/panel.h"

/// An item of a menu or of a drop-down list.
struct MenuItem {
    std::string text;
    int id = -1; ///< -1: its index in the list
    Icon icon;
    bool is_disabled = false;
    bool is_translated = true;
};

/// A short list that opens above everything else. Closes when an item is chosen or something else is pressed, then
/// frees itself.
class PopupMenu : public Layer {
public:
    /// Opens below `anchor`, a rectangle of `owner`. If the list doesn't fit there, it opens where there is more space.
    /// The item with the id `marked` is highlighted.
    static PopupMenu& open(Control& owner, const Rect& anchor, std::vector<MenuItem> items, int marked = -1);
    void close();

    /// Emits the id of the chosen item. The menu is already hidden then.
    Signal<int> chosen;
    Signal<> closed; ///< the menu is already hidden then

    PopupMenu();

private:
    void _fill(const std::vector<MenuItem>& items, int marked);
    void _place(const Rect& anchor, Vec2 room);
    void _choose(int id);

    Control& _veil;
    PanelBox& _panel;
    bool _is_closed = false;
};
