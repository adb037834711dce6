#include "game/community/people/friend_row.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/countries/player_country_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/profile_pictures.h"

static Row& _add_line(Row& row)
{
    return row.add<Column>(0).add<Row>(8);
}

/// The button stands below the name, which may be long.
FriendRow::FriendRow(FoundPlayer player)
    : Margin(Sides{12, 8, 12, 8}),
      _player(std::move(player)),
      _avatar(add_part<Avatar>(add<Row>(12), "Avatar")),
      _flag(add_part<CountryFlag>(_add_line(*_avatar.above<Row>()), "Flag")),
      _name(add_part<Label>(*_flag.parent(), "NameLabel", "", "RowTitle")),
      _handle(add_part<Label>(_flag.parent()->parent()->add<Row>(8), "StatusLabel", "", "Caption")),
      _add(add_part<Button>(*_handle.parent(), "PrimaryButton"))
{
    for (Control* part : std::initializer_list<Control*>{&_avatar, &_flag, &_handle})
        part->set_vertical(Align::CENTER);
    _flag.above<Column>()->set_horizontal(Align::FILL, 1);
    for (Label* label : {&_name, &_handle}) {
        label->set_translated(false);
        label->set_cut(true);
        label->set_horizontal(Align::FILL, 1);
    }
    _add.pressed.connect(this, &FriendRow::_ask);
}

void FriendRow::ready()
{
    service<PlayerCountryManager>().learn(_player.id, _player.country);
    if (auto* pictures = find_service<ProfilePictures>())
        pictures->learn_ref(_player.id, _player.avatar_url);
    const std::string name =
        service<PlayerIdentity>().resolve_entry(_player.id, _player.username, _player.display_name);
    _avatar.set_identity(name);
    _avatar.set_user_id(_player.id);
    _flag.set_user_id(_player.id);
    _name.set_text(name);
    _handle.set_text(PlayerIdentity::handle_for(name, _player.username));
    _refresh();
}

void FriendRow::_refresh(bool is_asked)
{
    const bool is_known = is_asked || service<SocialManager>().existing_relation_state(_player.id) >= 0;
    const bool refuses = !is_known && !_player.accepts_friend_requests;
    _add.set_text(is_known ? "En attente" : refuses ? "Indisponible" : "Ajouter");
    _add.set_tooltip(refuses ? "Ce joueur n'accepte pas les demandes d'ami." : "");
    _add.set_disabled(is_known || refuses);
    _add.set_variation(_add.is_disabled() ? "FlatButton" : "CtaSecondary");
}

Task<> FriendRow::_ask()
{
    _add.set_disabled(true);
    const CallResult sent = co_await service<SocialManager>().send_friend_request_async(_player.id);
    _refresh(sent.ok); // they may not have been read anew
    asked.emit(explain(sent));
}

std::string FriendRow::explain(const CallResult& request)
{
    if (request.ok)
        return "";
    return request.error == "account_required" ? "Un compte est requis pour ajouter des amis."
                                               : "Impossible d'envoyer la demande pour le moment.";
}
