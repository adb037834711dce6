#pragma once
#include "engine/ui/icon.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/panel.h"

/// One line of a menu or of a drop-down list.
struct MenuItem {
    std::string text;
    int id = -1; ///< its place in the list unless given
    Icon icon;
    bool is_disabled = false;
    bool is_translated = true;
};

/// A short list that opens over everything and closes with a choice or a press elsewhere; then it frees itself.
class PopupMenu : public Layer {
public:
    /// Opens below `anchor`, a rectangle of `owner`, or above it where there is more room.
    static PopupMenu& open(Control& owner, const Rect& anchor, std::vector<MenuItem> items, int marked = -1);
    void close();

    /// The id of what was chosen; the menu is closed by then.
    Signal<int> chosen;
    Signal<> closed;

    PopupMenu();

private:
    void _fill(const std::vector<MenuItem>& items, int marked);
    void _place(const Rect& anchor, Vec2 room);
    void _choose(int id);

    Control& _veil;
    PanelBox& _panel;
    bool _is_closed = false;
};
