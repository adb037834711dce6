#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/hud/dice/dice_pool_backdrop.h"
#include "game/table/hud/turn/turn_note.h"
#include "game/table/hud/turn/turn_validation_bar.h"
#include "game/table/hud/turn/win_format_badge.h"

/// The turn at the screen's lower edge: whose turn it is, what the player can do, their dice, and the buttons that
/// confirm the turn.
///
/// The bar keeps to the edge, to leave room for the board. On tall phones the text is centred above the dice, on other
/// portrait screens it is beside them, and in landscape everything is in the right corner. On a shared table, where the
/// dice move from seat to seat, the text follows them to their side of the board.
class LowerBar : public Container {
public:
    LowerBar();

    /// Moves the turn's text into an upper bar, or back into this one if `upper_bar` is null. What the player can do is
    /// always shown here.
    void fold_turn_info(Container* upper_bar);
    /// Shows how the match is won if this is enough room beside the turn's text.
    void fit_win_format(float room);
    void set_helper(std::string text);
    /// Puts a shade behind the text, which in portrait lies over the decorations around the board.
    void shade_text();
    /// Call when the dice have entered or left the bar.
    void align();
    /// Puts the player's bag of items beside the dice, and beside the text `way_out`, a button that is shown when the
    /// player can't do anything.
    void add_bag(Control& bag, Control& way_out);
    bool has_bag() const { return _bag != nullptr; }
    /// Returns how much height the bag and the buttons need in the corner, in addition to dice and text.
    float extra_height() const;
    /// Returns the largest size of a die in this bar.
    float die_size() const;
    /// Returns the largest length of the row of dice. More than two dice get smaller before anything else has to move.
    float dice_room() const;
    /// Returns the areas kept for the turn, whatever they currently show, so that the board doesn't move for a third
    /// die or for a button that comes and goes. In interface coordinates.
    std::vector<Rect> places() const;
    /// In landscape, the smallest phones have so little room beside the board that dice, bag and text take one side of
    /// it. Returns that side, or an empty area on other devices.
    Rect side() const;
    /// Returns the place of the text above the dice that tells what the player can do, or an empty area if it is
    /// elsewhere.
    Rect prompt() const;
    static bool is_tight();
    /// Sets the side of the board where the text is in landscape.
    void set_side(bool is_left);

    Box& turn_info = add_part<Box>(*this, "TurnInfoBox", Box::COLUMN, 2.f);
    Label& turn_label = add_part<Label>(turn_info, "TurnLabel", "", "HudTurnLabel");
    DicePoolBackdrop& tray = add_part<DicePoolBackdrop>(*this, "DicePoolBackdrop");
    DiceRow& dice_row = add_part<DiceRow>(tray, "DicePoolRow");
    TurnValidationBar& validation_bar = add_part<TurnValidationBar>(*this, "TurnValidationBar");
    /// An invisible line at the height of the text, which the controls beside the board avoid on both sides.
    Control& text_line = add_part<Control>(*this, "TextLine");

private:
    /// Where the text is: above the dice, beside them, or with everything else in a corner of the screen.
    enum class Form { ABOVE, BESIDE, CORNER };
    Form _form() const;
    void ready() override;
    void arrange() override;
    void _clear_panels();
    bool _keeps_buttons() const;
    /// True if there is a bag beside the dice. In the corner, it is above them unless height is scarce; where the
    /// buttons that confirm the turn are beside the dice, it is beside the text.
    bool _has_bag_by_dice() const;
    bool _is_folded() const { return turn_info.parent() != this; }
    bool _has_text() const { return turn_info.is_visible() && !_is_folded(); }

    /// Parts stand on a line: `y` is their lower edge.
    struct Line {
        float left, right, y;
    };
    float _stand(Control* part, const Line& line, float least_height = 0);
    float _keep(const Line& line, float height);
    Vec2 _dice_size() const;
    Vec2 _bag_size() const;
    float _bag_width() const;
    float _way_out_width() const;
    float _buttons_height() const;
    // For each form: `arrange` places the parts, `keep` stores the places that they have with two dice and short texts.
    void _arrange_above(const Line& lowest);
    void _keep_above(const Line& lowest);
    void _arrange_beside(const Line& lowest);
    void _keep_beside(const Line& lowest);
    void _arrange_corner(const Line& lowest);
    void _keep_corner(const Line& lowest);

    Label& _helper = add_part<Label>(turn_info, "TurnHelperLabel", "", "HudTurnHelper");
    /// Below the turn label and the helper, so that it never hides them.
    TurnNote& _note = add_part<TurnNote>(turn_info, "TurnNote");
    WinFormatBadge& _win_format = add_part<WinFormatBadge>(turn_info, "WinFormatBadge");
    /// Shows the helper's text while the helper is hidden.
    Label& _prompt = add_part<Label>(*this, "DicePrompt", "", "HudTurnHelper");
    Panel* _shade = nullptr;
    Control* _bag = nullptr;
    Control* _way_out = nullptr;
    float _text_height = 0;
    std::vector<Rect> _places;
    bool _is_left = false;
    bool _shows_win_format = true;
};
