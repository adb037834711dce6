/*
 * Shows the opponent at a seat, with buttons to mute them and to ask them to be friends. One card
 * serves several seats in turn: open_for_seat() replaces `_player`, and the refresh methods
 * rebuild their parts from it. Signals from the mute and country services call the same methods,
 * so that changes made elsewhere show up too. These services are optional, and without them their
 * rows are hidden. _befriend() awaits a call, during which the card may turn to another player.
 */
#include "game/community/people/player_card_modal.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/lobby/match_friend_targets.h"
#include "game/community/people/add_friend_modal.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/hud/seats/seat_mutes.h"

PlayerCardModal::PlayerCardModal()
    : _avatar(add_part<Avatar>(lay_out(440), "Avatar")),
      _seat(add_part<Label>(*content_box(), "SeatLabel", "", "TitleS")),
      _country_row(add_part<Row>(*content_box(), "CountryRow", 8.f)),
      _flag(add_part<CountryFlag>(_country_row, "CountryFlag")),
      _country(add_part<Label>(_country_row, "CountryLabel", "", "BodyM")),
      _voice_row(add_part<Flow>(*content_box(), "VoiceRow", Vec2(12, 0))),
      _voice(add_part<Label>(_voice_row, "VoiceStatusLabel", "", "BodyM")),
      _voice_mute(add_part<Button>(_voice_row, "VoiceMuteButton", "", "FlatButton")),
      _reaction_mute(add_part<Button>(*content_box(), "ReactionMuteButton", "", "FlatButton")),
      _error(add_part<Label>(*content_box(), "ErrorLabel", "", "BodyS"))
{
    hide();
    set_header("");
    expect_name_in_header();
    for (Control* part : std::initializer_list<Control*>{&_avatar, &_seat, &_country_row})
        part->set_horizontal(Align::CENTER);
    _flag.set_vertical(Align::CENTER);
    _voice_row.set_packing(Align::CENTER);
    _voice.set_vertical(Align::CENTER);
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));

    set_actions("Ajouter");
    primary_pressed.connect(this, &PlayerCardModal::_befriend);
    // Shared by both mute buttons, which pass their own service. It is looked up at each press, as
    // it may be missing. The new state is the opposite of the one the service holds, not of the
    // one shown.
    const auto toggle = [this](SeatMutes* mutes) {
        if (mutes)
            mutes->set_seat_muted(_player.seat, !mutes->is_seat_muted(_player.seat));
        _refresh_mutes();
    };
    _voice_mute.pressed.connect(this, [toggle] { toggle(find_service<VoiceMutes>()); });
    _reaction_mute.pressed.connect(this, [toggle] { toggle(find_service<ReactionMutes>()); });
}

void PlayerCardModal::ready()
{
    for (SeatMutes* mutes :
        std::initializer_list<SeatMutes*>{find_service<VoiceMutes>(), find_service<ReactionMutes>()})
        if (mutes)
            mutes->seat_changed.connect(this, &PlayerCardModal::_refresh_mutes);
    if (auto* countries = find_service<PlayerCountries>())
        countries->country_changed.connect(this, &PlayerCardModal::_refresh_country);
    service<GameEvents>().game_over.connect(this, [this] {
        // The card stays in the scene while hidden, so the signal also arrives when there is
        // nothing to close.
        if (is_visible())
            dismiss(); // the result is more important, and shows all players
    });
}

void PlayerCardModal::open_for_seat(int seat)
{
    _player = MatchFriendTargets::opponent_at_seat(seat);
    // A negative seat means that there is no opponent to show, so the card isn't opened.
    if (_player.seat < 0)
        return;
    const std::string name = service<PlayerIdentity>().resolve(_player.user_id, _player.name);
    set_header(name);
    _avatar.set_avatar_size(Responsive::height_class() == DisplayMetrics::COMPACT ? Avatar::S60 : Avatar::S96);
    _avatar.set_seat_id(seat);
    _avatar.set_identity(name);
    _avatar.set_user_id(_player.user_id);
    // The name and colour come from the seat, not from the player, so that the card can be matched
    // with the board.
    _seat.set_text(PlayerPalette::shared().player_name(seat));
    _seat.override_theme("text", PlayerPalette::shared().light(seat));
    set_optional_text(_error, "");
    _refresh_country();
    _refresh_mutes();
    // Comes after the other two since it clamps the panel, and they show or hide rows.
    _refresh();
    show();
}

void PlayerCardModal::_refresh()
{
    const auto action = MatchFriendTargets::action_state(_player);
    primary_button()->set_text(action.text);
    primary_button()->set_disabled(!action.enabled);
    // A bot can't become a friend, so the button is hidden rather than disabled.
    primary_button()->set_visible(!_player.is_bot);
    _clamp_panel();
}

void PlayerCardModal::_refresh_country()
{
    auto* countries = find_service<PlayerCountries>();
    // The code is "" if the service is missing or knows no country. A code that isn't empty
    // therefore proves that `countries` isn't null, which the last line relies on.
    const std::string code = countries ? countries->country_for(_player.user_id) : "";
    _country_row.set_visible(!code.empty());
    _flag.set_user_id(_player.user_id);
    _country.set_text(code.empty() ? "" : countries->flag_icon(code).name);
}

void PlayerCardModal::_refresh_mutes()
{
    const auto* voices = find_service<VoiceMutes>();
    const auto* reactions = find_service<ReactionMutes>();
    _voice_row.set_visible(voices && voices->is_offered(_player.seat));
    _reaction_mute.set_visible(reactions && reactions->is_offered(_player.seat));
    if (voices && _voice_row.is_visible()) {
        const bool is_muted = voices->is_seat_muted(_player.seat);
        // The player's own mute hides the state that the service reports. The inner text is
        // translated before it goes into the outer one: a muted seat gives "Vocal : coupé par
        // toi", next to a button "Réactiver sa voix".
        _voice.set_text(tr("Vocal : %s", tr(is_muted ? "coupé par toi" : voices->voice_state(_player.seat))));
        IconCatalog::decorate_button(
            _voice_mute, is_muted ? "Réactiver sa voix" : "Couper sa voix", is_muted ? "volume_on" : "speaker_off", 22);
    }
    if (reactions && _reaction_mute.is_visible())
        IconCatalog::decorate_button(_reaction_mute,
            reactions->is_seat_muted(_player.seat) ? "Réafficher ses réactions" : "Couper ses réactions", "emote", 22);
}

Task<> PlayerCardModal::_befriend()
{
    primary_button()->set_disabled(true);
    // A copy, because `_player` changes if the card is opened for another seat during the wait.
    // With a request sent from seat 1 and the card now at seat 2, the ids differ, and the answer
    // must not alter the button or the error of seat 2.
    const std::string user_id = _player.user_id;
    const CallResult sent = co_await service<SocialManager>().send_friend_request_async(user_id);
    if (user_id != _player.user_id)
        co_return; // the card shows another player now
    // _refresh() derives the button from `_player`, so the relation is updated first. After a
    // failure too, it replaces the disabled state set above with the one that fits the relation.
    _player.relation = service<SocialManager>().existing_relation_state(user_id);
    // Set before _refresh(), which clamps the panel to the new content.
    set_optional_text(_error, AddFriendModal::explain(sent));
    _refresh();
}
