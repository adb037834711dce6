#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/hud/dice/dice_pool_backdrop.h"
#include "game/table/hud/turn/turn_note.h"
#include "game/table/hud/turn/turn_validation_bar.h"
#include "game/table/hud/turn/win_format_badge.h"

/// The turn along the screen's lower edge: whose it is, what he can do, his dice, and how he confirms it.
///
/// It keeps to the edge, so that the board has the room: a tall phone has the text above the dice, in the middle; other
/// upright screens beside them; in wide ones all stands in the right corner. Where the dice go from seat to seat, the
/// text follows them to their side of the board.
class LowerBar : public Container {
public:
    LowerBar();

    /// Puts the turn into a bar above, or back without one. What the player can do is told here all the same.
    void fold_turn_info(Container* upper_bar);
    /// What the match is played for is told where there is room.
    void show_win_format(bool shown);
    void set_helper(std::string text);
    /// Keeps the text apart from what stands around the board, which it lies on where the screen is upright.
    void shade_text();
    /// The dice have come or gone.
    void align();
    /// Has a bag stand by the dice, and beside the text a button that comes when the player can do nothing.
    void hold(Control& bag, Control& way_out);
    bool has_bag() const { return _bag != nullptr; }
    /// How much higher the text stands in the corner with it.
    float raised_by_bag() const;
    /// How large a die may be here.
    float die_size() const;
    /// How long the row of dice may become: more than two grow smaller before anything has to give way.
    float dice_room() const;
    /// What it keeps for the turn, whatever that shows at the moment: the board never moves for a third die or a button
    /// that comes and goes. In the interface's coordinates.
    std::vector<Rect> places() const;
    /// In landscape, the smallest phones have so little room beside the board that dice, bag and text take one side of
    /// it; empty on others.
    Rect side() const;
    static bool is_tight();
    /// Where a wide, low screen has the text, `is_left`: on that side of the board.
    void set_side(bool is_left);

    Box& turn_info = add_part<Box>(*this, "TurnInfoBox", Box::COLUMN, 2.f);
    Label& turn_label = add_part<Label>(turn_info, "TurnLabel", "", "HudTurnLabel");
    DicePoolBackdrop& tray = add_part<DicePoolBackdrop>(*this, "DicePoolBackdrop");
    DiceRow& dice_row = add_part<DiceRow>(tray, "DicePoolRow");
    TurnValidationBar& validation_bar = add_part<TurnValidationBar>(*this, "TurnValidationBar");
    /// Kept free of what stands beside the board, on both sides of it.
    Control& text_line = add_part<Control>(*this, "TextLine");

private:
    enum class Form { ABOVE, BESIDE, CORNER };
    Form _form() const;
    void ready() override;
    void arrange() override;
    bool _keeps_buttons() const;
    /// In the line of the dice, else in that of the text.
    bool _has_bag_by_dice() const;
    bool _is_folded() const { return turn_info.parent() != this; }
    void _keep_places(float left, float right, float bottom);

    Label& _helper = add_part<Label>(turn_info, "TurnHelperLabel", "", "HudTurnHelper");
    /// Below the two, which it never hides.
    TurnNote& _note = add_part<TurnNote>(turn_info, "TurnNote");
    WinFormatBadge& _win_format = add_part<WinFormatBadge>(turn_info, "WinFormatBadge");
    /// Says what the helper says, while that is out of sight.
    Label& _prompt = add_part<Label>(*this, "DicePrompt", "", "HudTurnHelper");
    Panel* _shade = nullptr;
    Control* _bag = nullptr;
    Control* _way_out = nullptr;
    float _text_height = 0;
    std::vector<Rect> _places;
    bool _is_left = false;
    bool _shows_win_format = true;
};
