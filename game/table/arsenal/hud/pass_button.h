#pragma once
#include "engine/ui/widgets/button.h"

/// Ends the turn of a player whom no die helps and who keeps his items.
class PassButton : public Button {
public:
    PassButton();
    void set_seat(int seat);

protected:
    void draw_over(Canvas& canvas) override;
};
