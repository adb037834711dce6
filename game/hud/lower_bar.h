#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/hud/dice/dice_pool_backdrop.h"
#include "game/hud/turn/turn_note.h"
#include "game/hud/turn/turn_validation_bar.h"
#include "game/hud/turn/win_format_badge.h"
#include "game/widgets/kit/part.h"

/// The turn along the screen's lower edge: whose it is, what he can do, his dice, and how he confirms it.
///
/// It keeps to the edge, so that the board has the room: a tall phone has the text above the dice, in the middle; other
/// upright screens beside them; in wide ones all stands in the right corner.
class LowerBar : public Container {
public:
    LowerBar();

    /// Puts the turn into a bar above, or back without one. What the player can do is told here all the same.
    void fold_turn_info(Container* upper_bar);
    void set_helper(std::string text);
    /// How large a die may be here.
    float die_size() const;

    Box& turn_info = add_part<Box>(*this, "TurnInfoBox", Box::COLUMN, 2.f);
    Label& turn_label = add_part<Label>(turn_info, "TurnLabel", "", "HudTurnLabel");
    DicePoolBackdrop& tray = add_part<DicePoolBackdrop>(*this, "DicePoolBackdrop");
    Row& dice_row = add_part<Row>(tray, "DicePoolRow", 6.f);
    TurnNote& note = add_part<TurnNote>(*this, "TurnNote");
    TurnValidationBar& validation_bar = add_part<TurnValidationBar>(*this, "TurnValidationBar");

private:
    enum class Form { ABOVE, BESIDE, CORNER };
    static Form _form();
    void ready() override;
    void arrange() override;
    void _align();

    Label& _helper = add_part<Label>(turn_info, "TurnHelperLabel", "", "HudTurnHelper");
    WinFormatBadge& _win_format = add_part<WinFormatBadge>(turn_info, "WinFormatBadge");
    /// Says what the helper says, while that is out of sight.
    Label& _prompt = add_part<Label>(*this, "DicePrompt", "", "HudTurnHelper");
};
