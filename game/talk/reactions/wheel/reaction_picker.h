#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/talk/reactions/reaction_manager.h"

class Column;
class Grid;
class Label;
class ScrollView;

/// Lists all reactions, to replace one in the player's deck. Some can be bought here with two taps.
class ReactionPicker : public PanelBox {
public:
    static constexpr float PICKER_CELL = 52, PICKER_PADDING = 10, PICKER_SCROLL_W = 14, PICKER_GAP = 10;

    ReactionPicker();
    void open(const ReactionSlot& slot);
    /// Returns the slot of the deck that is being replaced, or -1 if the picker is closed.
    int slot() const { return is_visible() ? _slot : -1; }
    /// Places the picker next to the wheel, or over it if there is no room. All in the parent's coordinates.
    void stand_beside(const Rect& wheel, const Rect& anchor, const Rect& bounds);
    /// A message for the player, already translated.
    Signal<std::string> hint_changed;

private:
    void _fill();
    void _pick(const Reaction& reaction);
    void _ask_price(const Reaction& reaction, const std::string& price);
    Task<> _buy(std::string key, std::string id, std::string label);
    void _show_message(const std::string& text);

    int _slot = -1;
    std::string _wanted; ///< the reaction whose price was shown; one more tap buys it
    std::int64_t _wanted_at_ms = 0;
    bool _is_buying = false;

    Column& _column;
    Label& _hint;
    ScrollView& _scroll;
    Column& _sections;
    std::vector<Grid*> _grids;
};
