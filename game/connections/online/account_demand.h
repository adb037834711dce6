#pragma once
#include "game/interface/widgets/kit/empty_state.h"

/// The texts of a page that can't be shown because it needs an account. They offer to sign in or, if the player has an
/// account that can't be reached now, to try again.
///
///     empty.say(AccountDemand::words("Connectez-vous pour retrouver vos conversations."));
///     empty.action_pressed.connect(this, [this] { AccountDemand::answer(empty); });
struct AccountDemand {
    /// `what_for` and `button` are the texts for players without an account.
    static EmptyWords words(std::string what_for, std::string button = "Se connecter");
    /// Call when the button was pressed.
    static Task<> answer(EmptyState& empty);

    // The same for pages that are open to guests: these only need the network.
    static EmptyWords no_network();
    static Task<> try_again(EmptyState& empty);
};
