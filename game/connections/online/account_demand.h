#pragma once
#include "game/interface/widgets/kit/empty_state.h"

/// What stands in place of a page that takes an account: a way to one, or a way to try again for whoever has one that
/// can't be reached now.
///
///     empty.say(AccountDemand::words("Connectez-vous pour retrouver vos conversations."));
///     empty.action_pressed.connect(this, [this] { AccountDemand::answer(empty); });
struct AccountDemand {
    /// `what_for` is for those who have none, as is `way`, the word on the button that leads there.
    static EmptyWords words(std::string what_for, std::string way = "Se connecter");
    /// The button was pressed.
    static Task<> answer(EmptyState& empty);

    // Where guests are welcome, too, whoever is not signed in lacks nothing but the network.
    static EmptyWords no_network();
    static Task<> try_again(EmptyState& empty);
};
