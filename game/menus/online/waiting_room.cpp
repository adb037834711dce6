/*
 * Shows who is in the lobby until the match begins, the player is removed or the connection is
 * lost. Lobby events carry no data into this screen: they make it read the network manager's last
 * lobby state and rebuild from that. Between two states a timer counts the seconds down locally.
 * Entering the match sets a flag that keeps leave() from giving up the match.
 */
#include "game/menus/online/waiting_room.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "game/display/responsive.h"
#include "game/match/game_events.h"
#include "game/menus/online/online_rules_info.h"
#include "game/navigation/nav_stack.h"
#include "game/online/match_entry.h"
#include "game/online/network_manager.h"
#include "game/sound/audio_manager.h"
#include "game/widgets/kit/seat_card.h"
#include "game/widgets/motion/button_juice.h"

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

/// To be read out sign by sign.
static std::string _spaced(std::string_view code)
{
    // Puts a thin space between the signs, but none before the first: "AB12" becomes A, B, 1 and 2
    // with three spaces. It goes byte by byte, so the code must consist of ASCII signs.
    std::string text;
    for (const char sign : code)
        text += (text.empty() ? "" : "\u2009") + std::string(1, sign);
    return text;
}

WaitingRoom::WaitingRoom()
{
    place(anchors::FULL);
    _content.place(anchors::FULL);
    for (Label* label : {&_code, &_rules, &_status})
        label->set_text_align(HorizontalAlign::CENTER);
    _rules.set_wrap(true);
    _status.set_wrap(true);
    // The code is not a text in any language, so it must not be looked up as one.
    _code.set_translated(false);
    _code.override_theme("text_size", 34.f);
    _start.pressed.connect(this, [this] {
        // Disabled at once, so that one press sends one request. The next lobby state decides anew
        // whether it can be pressed.
        _start.set_disabled(true);
        _network().send_start_now();
    });
    _second.timeout.connect(this, [this] {
        // Only an estimate between two lobby states. It stops at 0, since a negative number would
        // mean that there is no countdown.
        _countdown = std::max(0, _countdown - 1);
        _status.set_text(_status_text());
    });
    ButtonJuice::attach(*this);
}

void WaitingRoom::ready()
{
    AudioManager::choose(AudioManager::CLASSEMENT);
    service<GameSetup>().mode = GameSetup::ONLINE;
    auto& events = service<GameEvents>();
    events.net_lobby_state.connect(this, &WaitingRoom::_refresh);
    events.net_ranked_matched.connect(this, &WaitingRoom::_refresh);
    events.net_lobby_rejected.connect(this, &WaitingRoom::_refresh);
    events.net_match_started.connect(this, &WaitingRoom::_enter_match);
    events.net_connection_lost.connect(this, &WaitingRoom::_lose_connection);
    events.net_lobby_kicked.connect(this, [this] {
        _is_kicked = true;
        _refresh();
    });
    _refresh();
    // The match may have started before this screen was connected to the events, and then no event
    // will tell of it. Entering is deferred until ready() is through, as it leads away from this
    // screen.
    if (!_network().match_id.empty() && !_network().last_match_start().empty())
        tree().defer(*this, [this] { _enter_match(); });
}

void WaitingRoom::resize()
{
    ScreenFrame::apply(&_content, &_top_bar);
    _players.set_columns(Responsive::is_landscape() ? 2 : 1);
}

/// Unless the match begins, leaving the room means leaving the others.
void WaitingRoom::leave()
{
    if (_is_entering)
        return;
    _network().cancel_ranked_queue_async();
    _network().leave_match_async();
}

void WaitingRoom::_refresh()
{
    _lobby = LobbyState::from_payload(_network().last_lobby_state);
    _countdown = _lobby.countdown_sec;
    // A negative number stands for no countdown. Each state that has one starts the timer anew, so
    // that the seconds are counted from the new value.
    _countdown >= 0 ? _second.start(1, true) : _second.stop();
    // While there is no lobby, as during a ranked search, the number of cards comes from the size
    // of the party that is sought.
    const int size = _lobby.empty ? _network().ranked_party_size : _lobby.target_size;
    _top_bar.set_title(OnlineMatchType::label(_network().match_kind));
    _code.set_text(_spaced(_network().private_match_code));
    _code.set_visible(!_network().private_match_code.empty());
    _rules.set_text(tr("%s · %d joueurs", OnlineRulesInfo::summary_text(), size));
    _players.free_children();
    // There is a card for each place, taken or not. With a size of 4 and two occupants, cards 0
    // and 1 show players, while 2 and 3 are half transparent and say that someone is awaited.
    for (int i = 0; i < size; i++) {
        const bool is_here = i < int(_lobby.occupants.size());
        const std::string id = is_here ? _lobby.occupants[std::size_t(i)] : "";
        const int seat = is_here ? _lobby.projected_seat(id) : -1;
        auto& card = _players.add<SeatCard>(seat);
        if (is_here)
            card.set_player(_name_of(id), id);
        else
            card.set_seat(seat, tr("En attente…"));
        card.set_minimum_size({240, 0});
        card.set_horizontal(Align::FILL, 1);
        card.set_opacity(is_here ? 1.f : 0.5f);
    }
    const bool is_host = _lobby.is_host(_network().get_user_id());
    _start.set_visible(is_host && !_is_kicked);
    // Only the host sees the button, and it takes two players to use it.
    _start.set_disabled(_lobby.player_count < 2);
    _status.set_text(_status_text());
}

std::string WaitingRoom::_name_of(const std::string& user_id) const
{
    const std::string name = _lobby.name_of(user_id);
    // Without a name, the player himself is called "Toi" and the others "Joueur".
    return !name.empty() ? name : tr(user_id == _network().get_user_id() ? "Toi" : "Joueur");
}

std::string WaitingRoom::_status_text() const
{
    const int count = _lobby.player_count, size = _lobby.target_size;
    // The first case that applies wins, so the order counts. A lost connection hides everything
    // else, and a ranked search is tested before the empty lobby, which would otherwise be shown
    // as connecting.
    if (_is_lost)
        return tr("Connexion perdue.");
    if (_is_kicked)
        return tr("L'hôte t'a retiré du salon.");
    if (_network().match_id.empty() && _network().is_searching_ranked())
        return tr("Recherche d'adversaires de ton niveau…");
    if (_lobby.empty)
        return tr("Connexion au salon…");
    if (_countdown >= 0)
        return tr("La partie démarre dans %d…", _countdown);
    if (_lobby.mode != LobbyState::MODE_PRIVATE)
        return tr("Recherche d'adversaires — %d/%d", count, size);
    if (!_lobby.is_host(_network().get_user_id()))
        return tr("En attente de l'hôte — %d/%d joueurs", count, size);
    // Only the host of a private lobby without a countdown gets this far.
    return count < 2 ? tr("Il faut être au moins deux pour lancer la partie.")
                     : tr("%d/%d joueurs — lance quand tu veux.", count, size);
}

void WaitingRoom::_enter_match()
{
    // Both the event and the deferred call from ready() can lead here; only the first one may go
    // on. The flag is set before the screen changes, because leave() looks at it.
    if (std::exchange(_is_entering, true))
        return;
    MatchEntry::enter_started_match();
}

void WaitingRoom::_lose_connection()
{
    // Set before the text is made, since _status_text() reads it.
    _is_lost = true;
    _second.stop();
    _start.set_disabled(true);
    _status.set_text(_status_text());
}
