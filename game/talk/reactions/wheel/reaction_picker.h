#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/talk/reactions/reaction_manager.h"

class Column;
class Grid;
class Label;
class ScrollView;

/// All reactions there are, one of which takes a place in the player's deck. Some can be bought here, by two taps.
class ReactionPicker : public PanelBox {
public:
    static constexpr float PICKER_CELL = 52, PICKER_PADDING = 10, PICKER_SCROLL_W = 14, PICKER_GAP = 10;

    ReactionPicker();
    void open(const ReactionSlot& slot);
    /// The place of the deck that is to change, -1 for none.
    int slot() const { return is_visible() ? _slot : -1; }
    /// Beside the wheel where there is room, else over it; all in the coordinates of the parent.
    void stand_beside(const Rect& wheel, const Rect& anchor, const Rect& bounds);
    /// For the player, in his language.
    Signal<std::string> told;

private:
    void _fill();
    void _pick(const Reaction& reaction);
    void _ask_price(const Reaction& reaction, int coins, int gems);
    Task<> _buy(std::string key, std::string id, std::string label);
    void _tell(const std::string& text);

    int _slot = -1;
    std::string _wanted; ///< whose price was told: one more tap buys it
    std::int64_t _wanted_at_ms = 0;
    bool _is_buying = false;

    Column& _column;
    Label& _hint;
    ScrollView& _scroll;
    Column& _sections;
    std::vector<Grid*> _grids;
};
