#pragma once
#include "engine/ui/layer.h"
#include "game/home/accounts/display_name_modal.h"
#include "game/home/menus/online/player_account.h"
#include "game/interface/navigation/nav_stack.h"

/// What other screens ask of the player's account.
class AccountDesk : public Node, public PlayerAccount {
public:
    Task<std::string> ask_for_name() override { return _names.ask(); }
    Task<bool> sign_out() override;
    /// Friends look for a player by his name: whoever has signed in without one is asked for it, whatever screen comes
    /// next.
    Task<> welcome();

private:
    DisplayNameModal& _names = add<Layer>(NavStack::LAYER).add<DisplayNameModal>();
};
