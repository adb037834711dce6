#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/popup_menu.h"

/// A button that shows the chosen item and opens the list of all items. At first, the first item is chosen. An item
/// whose id is -1 gets its index as its id.
class DropDown : public Button {
public:
    DropDown();
    void set_items(std::vector<MenuItem> items);
    void add_item(std::string text, int id = -1);
    const std::vector<MenuItem>& items() const { return _items; }
    /// The id of the chosen item, or -1 if there is none. Choosing an item from code emits no signal.
    int chosen_id() const;
    void choose_id(int id);
    int chosen_index() const { return _chosen; }
    void choose_index(int index);

    /// Emits the id of the item that the player has chosen.
    Signal<int> changed;

protected:
    float content_width() const override;
    void draw(Canvas& canvas) override;
    std::string_view theme_type() const override { return "DropDown"; }

private:
    void _open();

    std::vector<MenuItem> _items;
    int _chosen = -1;
};
