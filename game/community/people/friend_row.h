#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/avatar.h"

class Button;
class CountryFlag;
class Label;

/// Somebody who was found by his name, and the button that asks him to be a friend.
class FriendRow : public Margin {
public:
    explicit FriendRow(FoundPlayer player);
    /// Why he could not be asked, for the player; "" when he was.
    Signal<std::string> asked;
    static std::string explain(const CallResult& request);

private:
    void ready() override;
    /// `is_asked`: he was just now, whatever the player's lists say.
    void _refresh(bool is_asked = false);
    Task<> _ask();

    const FoundPlayer _player;
    Avatar& _avatar;
    CountryFlag& _flag;
    Label& _name;
    Label& _handle;
    Button& _add;
};
