/*
 * Keeps a picture and a name in step with the player's identity and with the size of the screen.
 * _refresh fills both again on either change; ready() never calls it directly, so the first fill
 * relies on the binding to Responsive.
 */
#include "game/community/profile/account_card.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/part.h"

AccountCard::AccountCard()
    : Button("", "AccountCard"),
      _row(add<Row>(8)),
      _avatar(add_part<Avatar>(_row, "Avatar")),
      _name(add_part<Label>(_row, "NameLabel", "", "BodyM"))
{
    set_tooltip("Profil");
    // A name is data, so it must not be taken for a text to translate.
    _name.set_translated(false);
    _name.set_cut(true);
    // The name gets the width that the picture leaves, and is cut there.
    _name.set_horizontal(Align::FILL, 1);
    _name.set_vertical(Align::CENTER);
}

void AccountCard::ready()
{
    service<PlayerIdentity>().identity_changed.connect(this, &AccountCard::_refresh);
    Responsive::bind(this, &AccountCard::_refresh);
}

void AccountCard::_refresh()
{
    const std::string name = service<PlayerIdentity>().my_display_name();
    _avatar.set_identity(name);
    _avatar.set_user_id(service<NetworkManager>().get_user_id());
    _name.set_text(name);
    // On phones, the bar has no room for a whole name. The profile, which the picture opens, shows it.
    _name.set_visible(!Responsive::is_compact() && Responsive::height_class() != DisplayMetrics::COMPACT);
}
