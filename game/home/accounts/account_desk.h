#pragma once
#include "engine/ui/layer.h"
#include "game/home/accounts/display_name_modal.h"
#include "game/home/menus/online/player_account.h"
#include "game/interface/navigation/nav_stack.h"

/// The functions of the player's account that other screens use.
class AccountDesk : public Node, public PlayerAccount {
public:
    Task<std::string> ask_for_name() override { return _names.ask(); }
    Task<bool> sign_out() override;
    /// Call after signing in. Asks for a display name if the player has none, on whatever screen comes next: friends
    /// search for players by name.
    Task<> welcome();

private:
    DisplayNameModal& _names = add<Layer>(NavStack::LAYER).add<DisplayNameModal>();
};
