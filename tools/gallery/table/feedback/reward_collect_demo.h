/*
 * Declares a demo screen with an economy bar, two rows of amounts to collect and a reset button.
 * _add_button() takes the collecting task as a member pointer, so both rows can share it, and the
 * screen runs its reset as soon as it is ready.
 */
#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "game/belongings/economy/economy_bar.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/feedback/feedback_layer.h"

/// Credits real amounts, which fly from the pressed button to the counter above.
class RewardCollectDemo : public Control {
public:
    RewardCollectDemo();

private:
    void ready() override { _reset(); }
    void _add_button(Row& row, const char* icon, int amount, Task<> (RewardCollectDemo::*collect)(Weak<Button>, int));
    Task<> _reset();
    Task<> _collect_coins(Weak<Button> from, int amount);
    Task<> _collect_xp(Weak<Button> from, int amount);

    Panel& _ground = add<Panel>("Surface0");
    EconomyBar& _bar = add_part<EconomyBar>(*this, "EconomyBar");
    Center& _middle = add<Center>();
    // Members are initialized in declaration order, so each parent must stay declared above the
    // members that are added to it.
    Column& _column = _middle.add<Column>(24.f);
    Row& _coins = add_part<Row>(_column, "CoinRow", 12.f);
    Row& _xp = add_part<Row>(_column, "XpRow", 12.f);
    Button& _again = add_part<Button>(_column, "ResetButton", "Réinitialiser", "CtaSecondary");
    FeedbackLayer& _feedback = add_part<FeedbackLayer>(*this, "FeedbackLayer");
};
