#pragma once
#include "engine/ui/widgets/button.h"

/// Ends the turn of a player who has no move and doesn't want to use an item.
class PassButton : public Button {
public:
    PassButton();
    void set_seat(int seat);

protected:
    void draw_over(Canvas& canvas) override;
};
