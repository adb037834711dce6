#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"

class Avatar;
class Label;

/// The player's face and name on the home screen: the way to his page.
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
