#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"

class Avatar;
class Label;

/// Shows the player's picture and name on the home screen, and opens their profile.
class AccountCard : public Button {
public:
    AccountCard();

private:
    void ready() override;
    void _refresh();

    Row& _row;
    Avatar& _avatar;
    Label& _name;
};
