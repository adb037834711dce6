/*
 * Shows a room while its players gather, and follows it until the match begins or the player
 * leaves. Signals from the network go through _take_state(), which copies the state into _room and
 * runs the countdown, and _refresh(), which rebuilds the display from _room. Commands such as
 * starting, kicking or handing over the room are only sent; the display follows when the network
 * answers. Three flags decide what is still possible: _is_kicked, _is_lost and
 * _is_leaving_for_match. A lost connection is repaired by _return(), and leave() gives up the room
 * unless the player is going into the match or is expected back.
 */
#include "game/community/lobby/private_lobby_screen.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/lobby/way_back.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/remote_config.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/line_watch.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/feedback/voice_notices.h"
#include "game/table/hud/seats/voice_controls.h"
#include "game/table/sound/audio_manager.h"

std::string PrivateLobbyScreen::pending_notice;

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

PrivateLobbyScreen::PrivateLobbyScreen()
    : _layout(_content.add<ScrollView>().add<Narrow>(1080.f).add<Box>(Box::COLUMN, 10.f)),
      _auto_start(add_part<Switch>(_auto_start_row, "AutoStartSwitch"))
{
    place(anchors::FULL);
    _background.place(anchors::FULL);
    _content.place(anchors::FULL);
    // These texts are already translated when they are set, and may contain names.
    _caption.set_translated(false);
    _rules.set_translated(false);
    _status.set_translated(false);
    _status.set_wrap(true);
    _status.set_text_align(HorizontalAlign::CENTER);
    auto& auto_start_label = _auto_start_row.add<Label>("Lancer dès que c'est complet", "BodyS");
    auto_start_label.set_wrap(true);
    auto_start_label.set_horizontal(Align::FILL, 1);
    // The switch is created in the initialiser list, before its label. Moving it to the end puts
    // it after the text.
    _auto_start_row.move_child(_auto_start, -1);
    _start.set_horizontal(Align::FILL, 1);
    _buttons.set_vertical(Align::CENTER);
    _buttons.set_packing(Align::CENTER);
    _status_column.set_vertical(Align::CENTER);
    _chat_panel.set_vertical(Align::FILL, 1);
    IconCatalog::decorate_button(_start, "Lancer", "play", 24);
    _invite.set_tooltip("Inviter des amis");
    // Back has to go through confirm_leave(), so the bar must not navigate by itself.
    _top_bar.set_auto_back(false);
    _top_bar.join_group(MatchChat::AVOID_GROUP);
    ButtonJuice::attach(*this);
}

// Listens first, so that no signal is missed, then catches up with what happened before the screen
// opened. note_match() has to run before the checks of _room.match_id.
void PrivateLobbyScreen::ready()
{
    AudioManager::choose(AudioManager::CLASSEMENT);
    service<GameSetup>().mode = GameSetup::ONLINE;
    _listen();
    _room.note_match();
    if (!_room.match_id.empty())
        service<GameInvitationManager>().begin_hosting(_room.match_id);
    _take_state();
    // The match has already started. Entering it is deferred, because this screen is still being
    // set up.
    if (!_room.match_id.empty() && !_network().last_match_start().empty())
        tree().defer(*this, [this] { _enter_match(); });
    else if (_room.match_id.empty() && !_room.is_searching())
        _lose_connection(); // it was lost before this screen opened
    else
        _refresh();
    // Remembers private rooms so that the player can find the way back; leave() forgets them
    // again.
    if (!_room.match_id.empty() && _room.is_private())
        WayBack::note(_room.match_id);
    // Takes the notice and empties it, so that the next lobby doesn't show it again.
    if (const std::string notice = std::exchange(pending_notice, ""); !notice.empty())
        _notify(notice);
    if (scenes::exists(GameChatManager::PANEL_SCENE))
        add_child(scenes::build(GameChatManager::PANEL_SCENE));
    Responsive::bind(this, &PrivateLobbyScreen::_lay_out);
}

// Connects the services, the two timers and the controls to the methods below. Called once, from
// ready().
void PrivateLobbyScreen::_listen()
{
    auto& events = service<GameEvents>();
    events.net_lobby_state.connect(this, [this] {
        _take_state();
        _refresh();
    });
    events.net_ranked_matched.connect(this, [this] {
        _room.note_match();
        _refresh();
    });
    events.net_match_started.connect(this, &PrivateLobbyScreen::_enter_match);
    events.net_connection_lost.connect(this, &PrivateLobbyScreen::_lose_connection);
    // Runs on every new connection; _return() does nothing unless the room was lost.
    _network().socket_connected.connect(this, [this] { _return(); });
    _network().player_changed.connect(this, [this] {
        if (_network().get_user_id().empty()) // the player has signed out, and so left the room
            _go_back();
    });
    events.net_line_waiting.connect(this, &PrivateLobbyScreen::_refresh_status);
    events.net_lobby_kicked.connect(this, [this] { _on_kicked(); });
    // Sorts rejections into three groups: a public match that started without the player leads to
    // a new search, the reasons in ENDS close the screen like a kick but with their own text, and
    // the rest are refused commands after which the player stays in the room.
    events.net_lobby_rejected.connect(this, [this](const std::string& reason) {
        if (reason == "lobby_was_away" && !_room.is_private())
            return _lose_connection(); // the search goes on
        static constexpr std::pair<std::string_view, const char*> ENDS[] = {
            {"lobby_joined_elsewhere", "Ce salon est maintenant ouvert sur un autre appareil."},
            {"lobby_event_over", "Cette partie n'aura pas lieu : son heure est passée."},
            {"lobby_was_away", "Ta connexion était coupée : la partie a commencé sans toi."}};
        for (const auto& [end, text] : ENDS)
            if (reason == end) {
                _on_kicked(text);
                return;
            }
        const bool is_for_host = reason == "lobby_not_host" || reason == "lobby_not_private";
        _notify(tr(is_for_host                     ? "Seul l'hôte du salon peut faire ça."
                : reason == "lobby_unknown_player" ? "Ce joueur a déjà quitté le salon."
                                                   : "Commande refusée."));
        // A press has already disabled the start button or moved the switch. This sets both back
        // to the room's state.
        _refresh_controls();
    });
    if (auto* voice = find_service<VoiceNotices>())
        voice->notice_raised.connect(this, [this](const std::string& text) { _notify(tr(text)); });
    service<GameInvitationManager>().outgoing_invitation_answered.connect(
        this, [this](const std::string&, const std::string& user_id, const std::string& name, bool is_accepted) {
            _on_invitation_answered(user_id, name, is_accepted);
        });
    service<PresenceManager>().presence_changed.connect(this, [this] {
        if (_invite_panel.is_open())
            _invite_panel.refresh(_room.state);
    });
    // Counts down between two states from the network and stops at 0, because -1 means that there
    // is no countdown.
    _second.timeout.connect(this, [this] {
        _room.state.countdown_sec = std::max(0, _room.state.countdown_sec - 1);
        _refresh_status();
    });
    _next_end.timeout.connect(this, &PrivateLobbyScreen::_refresh);

    _code.copied.connect(this, [this](const std::string& message) { _notify(message); });
    _start.pressed.connect(this, [this] {
        // Prevents a second command before the answer; the next _refresh_controls() decides
        // whether the button is enabled again.
        _start.set_disabled(true);
        _network().send_start_now();
    });
    _auto_start.toggled.connect(this, [](bool is_on) { _network().send_lobby_auto_start(is_on); });
    _leave_button.pressed.connect(this, &PrivateLobbyScreen::confirm_leave);
    _top_bar.back_pressed.connect(this, &PrivateLobbyScreen::confirm_leave);
    _invite.pressed.connect(this, &PrivateLobbyScreen::_offer_invitations);
    _table.occupant_tapped.connect(this, &PrivateLobbyScreen::_offer_actions);
    _table.invite_tapped.connect(this, &PrivateLobbyScreen::_offer_invitations);
    _invite_panel.invitations_sent.connect(this, &PrivateLobbyScreen::_refresh);
    _invite_panel.share_requested.connect(this, [this] { _code.share(); });
    _seat_actions.transfer_requested.connect(
        this, [](const std::string& user_id) { _network().send_lobby_transfer_host(user_id); });
    _seat_actions.kick_requested.connect(this, [](const std::string& user_id) { _network().send_lobby_kick(user_id); });
    _leave_confirm.confirmed.connect(this, &PrivateLobbyScreen::_go_back);
    service<GameChatManager>().message_received.connect(
        this, [this](const GameChatMessage& message) { _table.wake(message.sender_id); });
    _chat.expand_requested.connect(this, [] { service<GameChatManager>().toggle_panel(); });
}

/// In portrait, everything is in one column. In landscape, the code and the chat are beside the table or, on the
/// smallest phones, below it.
void PrivateLobbyScreen::_lay_out()
{
    constexpr float SLIM = 375, NARROW = 350, SMALLEST = 700;
    // A landscape screen that is 640 wide is wide but not beside: the code still moves to the side
    // column, which is then placed below the table.
    const bool is_wide = Responsive::is_landscape(), is_beside = is_wide && size().x >= SMALLEST;
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    ScreenFrame::apply(&_content, &_top_bar, is_wide ? 12 : ScreenFrame::SCREEN_MARGIN);
    _layout.set_direction(is_beside ? Box::ROW : Box::COLUMN);
    _main.set_horizontal(Align::FILL, is_beside ? 1 : 0);
    _main.set_vertical(Align::FILL, 0);
    _side.set_vertical(Align::FILL, is_beside ? 0 : 1);
    _side.set_minimum_size({is_beside ? (is_low ? 270.f : 340.f) : 0.f, 0});
    // This method runs again with each refresh of the seats, so the parts are moved only if they
    // aren't in the right place yet.
    if (Column& place = is_wide ? _side : _main; _code.parent() != &place)
        _code.move_to(place, 0);
    _chat.set_minimum_size({0, Responsive::pick(98.f, 96.f)});
    if (Box& place = is_wide ? _top_bar.actions() : _buttons; _leave_button.parent() != &place)
        _leave_button.move_to(place, 0);
    const bool is_narrow = size().x < NARROW;
    _buttons.set_direction(is_narrow ? Box::COLUMN : Box::ROW);
    // In a narrow column, the start button comes first; in a row, it comes last.
    if (const int place = is_narrow ? 0 : _buttons.child_count() - 1; _start.index() != place)
        _buttons.move_child(_start, place);
    _choices.set_direction(is_wide ? Box::ROW : Box::COLUMN);
    const float text_size = size().x < SLIM || (is_wide && is_low) ? 15.f : 17.f;
    _status.override_theme("text_size", text_size);
    _leave_button.override_theme("text_size", is_wide ? 17.f : text_size);
    _status_column.set_horizontal(Align::FILL, is_wide ? 1 : 0);
    _captions.set_visible(!is_wide);
    // The host has to see the start button without scrolling.
    constexpr float SHORT = 820, SHORTEST = 700;
    // Low screens and rooms for fewer than four show the places in one row. Otherwise there are
    // two in a row, so a room for four takes two rows.
    const bool is_in_one_row = is_low || _room.capacity() < 4;
    const float pawn = is_in_one_row ? 78 : size().y >= SHORT ? 73 : is_narrow ? 40 : 48;
    constexpr float TALL = 860; // for tablets, which have room for larger pawns
    // Adds 0.3 for each unit above 860, up to 90. If the screen isn't compact, a height of 1000
    // gives 42 more, so the pawns of a room for four in two rows grow from 73 to 115 in portrait.
    // The limit is reached at 1160.
    const float more = Responsive::is_compact() ? 0 : std::clamp(0.3f * (size().y - TALL), 0.f, 90.f);
    _table.lay_out(is_in_one_row ? _room.capacity() : 2, is_wide ? 64 : pawn + more);
    _rules.set_visible(size().y >= SHORTEST);
    _table.set_vertical(Align::FILL, is_wide ? 1 : 0);
    Elevation::apply(_code, "Surface2", 1);
    Elevation::apply(_decisions, "Surface2", 2);
}

// ---------------------------------------------------------------------------------------------------------------------
// Display

bool PrivateLobbyScreen::_can_invite() const
{
    // Used for the invite button, the free places and the opening of the panel, so that they
    // agree. The network's own match id is checked, since there is nothing to invite to without a
    // match.
    return _room.is_private() && !_network().match_id.empty() && !_room.state.is_full() && !_is_kicked && !_is_lost;
}

// The first reason that applies wins: a final state hides a lost connection, which hides a waiting
// line, which hides a short notice. The room's normal status comes last.
std::string PrivateLobbyScreen::_status_text() const
{
    if (_is_kicked)
        return _why_kicked;
    if (_is_lost)
        return _why_lost.empty() ? tr("Connexion perdue.") : _why_lost;
    if (LineWatch::is_waiting())
        return tr(LineWatch::TEXT);
    if (!_notice.empty())
        return _notice;
    return _room.status();
}

void PrivateLobbyScreen::_take_state()
{
    _room.note_state();
    // Clears the notice only when the countdown begins. While the timer is running, further states
    // leave a newer notice alone.
    if (_room.state.has_countdown() && !_second.is_running())
        _notice.clear(); // the countdown is more important
    _room.state.has_countdown() ? _second.start(1, true) : _second.stop();
}

void PrivateLobbyScreen::_refresh()
{
    _top_bar.set_title(_room.title());
    // Keeps the last known code in the room, because _return() has to give it back to the network
    // after a lost connection.
    if (const std::string& code = _network().private_match_code; !code.empty())
        _room.code = code;
    // A lost connection alone doesn't hide the code. It disappears when a return has failed and
    // _why_lost says why.
    _code.set_code(_room.is_private() && _why_lost.empty() ? _room.code : "");
    _invite_panel.knows_code = !_code.code().empty();
    _rules.set_text(_room.rules());
    _caption.set_text(tr("JOUEURS · %d/%d", _room.state.player_count, _room.capacity()));
    // The seats come before the announcements: they fill _names, and they compare with the former
    // occupants, which _announce_changes() then replaces.
    _refresh_seats();
    _announce_changes();
    _refresh_status();
    _refresh_controls();
    _chat.set_available(!_room.is_searching() && !_is_lost && !_is_kicked);
    if (_invite_panel.is_open())
        _invite_panel.refresh(_room.state);
}

void PrivateLobbyScreen::_refresh_seats()
{
    const LobbyState& state = _room.state;
    std::vector<LobbySeatTag::Occupant> occupants;
    std::map<std::string, Color> colors;
    const bool has_voices = find_service<VoiceControls>() && service<RemoteConfig>().is_enabled("voice_chat");
    // The host can act on others in any room. Other players can at most mute someone, and here
    // only in a private room with voices enabled.
    const bool can_act = _room.is_host() || (_room.is_private() && has_voices);
    for (const std::string& id : state.occupants) {
        const bool is_me = service<PlayerIdentity>().is_me(id);
        // Until the first state has been taken in, nobody counts as new, so players who were
        // already there don't arrive as newcomers.
        const bool is_new = _has_announced && std::ranges::find(_former_occupants, id) == _former_occupants.end();
        const int seat = state.projected_seat(id);
        // Entries are kept when a player leaves, so that the line about the departure can still
        // name them.
        _names[id] = _room.name_of(id);
        colors[id] = PlayerPalette::shared().light(seat);
        occupants.push_back({id, seat, _names[id], state.skin_of(id), plate_items(dictionary_in(state.identity, id)),
            state.is_host(id), is_me, can_act && !is_me && !_is_kicked && !_is_lost, is_new, state.is_away(id)});
    }
    std::vector<std::string> invited;
    _next_end.stop();
    if (_room.is_private())
        for (const auto& invitation : service<GameInvitationManager>().get_outgoing()) {
            if (invitation.status != "DECLINED")
                invited.push_back(invitation.user_name);
            const std::int64_t left_ms = invitation.expires_at_ms - tree().clock().unix_milliseconds();
            // The first invitation that hasn't ended sets the timer. With 30 and 50 seconds left,
            // it runs for 30; the refresh that follows starts it again for the remaining 20. It
            // uses real time because the end is a time of the clock.
            if (left_ms > 0 && !_next_end.is_running()) // they end in the order in which they were sent
                _next_end.start(double(left_ms) / 1000, false, Pace::REAL);
        }
    _table.seat(occupants, invited, _room.capacity(), _can_invite());
    _chat.set_name_colors(std::move(colors));
    // The layout depends on the room's capacity, which may have changed with the state.
    _lay_out();
}

/// Doesn't announce players who were already there when this player came.
void PrivateLobbyScreen::_announce_changes()
{
    // Without a state, the empty list would look as if everyone had left.
    if (_room.state.empty)
        return;
    const auto& identity = service<PlayerIdentity>();
    const auto is_among = [](const std::vector<std::string>& ids, const std::string& id) {
        return std::ranges::find(ids, id) != ids.end();
    };
    // Stores the new state even if nothing is announced, so that the next comparison starts from
    // it. If A and B become B and C, the chat says that C has joined and A has left.
    const auto former = std::exchange(_former_occupants, _room.state.occupants);
    const std::string former_host = std::exchange(_former_host, _room.state.host_user_id);
    // The first state only serves as the basis for later comparisons.
    if (!std::exchange(_has_announced, true))
        return;
    for (const std::string& id : _room.state.occupants)
        if (!is_among(former, id) && !identity.is_me(id))
            _chat.add_system_line(tr("%s a rejoint le salon.", _names[id]));
    for (const std::string& id : former)
        if (!is_among(_room.state.occupants, id) && !identity.is_me(id))
            _chat.add_system_line(tr("%s a quitté le salon.", _names.contains(id) ? _names[id] : tr("Un joueur")));
    // A host is announced only as the successor of another one, not when the first host becomes
    // known or the room has none.
    if (former_host.empty() || !_room.state.has_host() || former_host == _room.state.host_user_id)
        return;
    const std::string message = _room.is_host()
        ? tr("Tu es maintenant l'hôte du salon.")
        : tr("%s est maintenant l'hôte.", _room.name_of(_room.state.host_user_id));
    _chat.add_system_line(message);
    _notify(message);
}

void PrivateLobbyScreen::_refresh_status()
{
    _status.set_text(_status_text());
    if (_room.state.has_countdown())
        _status.override_theme("text", Tokens::color("accent_primary"));
    else
        _status.clear_override<Color>("text");
}

// Shows a text in the status line for a while. It may be called again during that time: the
// earlier call then finds that it is no longer current and leaves the newer text in place. A kick,
// a lost connection or a waiting line still hides the notice.
Task<> PrivateLobbyScreen::_notify(std::string text)
{
    const auto showing = _notices.begin();
    _notice = text;
    _refresh_status();
    co_await seconds(NOTICE_SECONDS);
    if (!showing.is_current())
        co_return;
    _notice.clear();
    _refresh_status();
}

void PrivateLobbyScreen::_refresh_controls()
{
    const bool is_off = _is_kicked || _is_lost;
    const bool is_enough = _room.state.is_enough();
    _start.set_visible(_room.is_host());
    // This also enables the button again after a press, if the room still allows a start.
    _start.set_disabled(is_off || !is_enough || _room.is_paused);
    _start.set_tooltip(is_enough ? "" : "Il faut être au moins deux pour lancer la partie.");
    _auto_start_row.set_visible(_room.is_host());
    // Shows what the room's state says, not what was last tapped.
    _auto_start.set_on(_room.state.auto_start);
    _auto_start.set_disabled(is_off);
    _invite.set_visible(_room.is_private());
    _invite.set_disabled(!_can_invite());
    _leave_button.set_text(_room.is_private() ? "Quitter le salon" : "Quitter");

    // The group tells confirm_leave() whether to ask. There is no question once the countdown
    // runs, the match is being entered or the room is already lost to the player.
    const bool must_confirm = _room.is_private() && !_is_leaving_for_match && !is_off && !_room.state.has_countdown();
    if (must_confirm)
        join_group(NavStack::CONFIRM_GROUP);
    else
        leave_group(NavStack::CONFIRM_GROUP);
}

// ---------------------------------------------------------------------------------------------------------------------
// Events

void PrivateLobbyScreen::_offer_invitations()
{
    // Checked again here, since the room may have filled up or been lost after the control was
    // shown.
    if (_can_invite())
        _invite_panel.open_for(_room.state);
}

void PrivateLobbyScreen::_offer_actions(const std::string& user_id)
{
    if (!_is_kicked && !service<PlayerIdentity>().is_me(user_id))
        _seat_actions.open(user_id, _names[user_id], _room.is_host());
}

void PrivateLobbyScreen::_on_invitation_answered(const std::string& user_id, std::string name, bool is_accepted)
{
    if (!user_id.empty())
        name = service<PlayerIdentity>().resolve(user_id, name);
    // An accepted invitation needs no notice here, because _announce_changes() reports the player
    // who joins.
    if (!is_accepted && !name.empty())
        _notify(tr("%s a refusé l'invitation.", name));
    _refresh_seats();
    if (_invite_panel.is_open())
        _invite_panel.refresh(_room.state);
}

// Shows why the player is out of the room and leaves after a delay, so that the text can be read.
// The first reason stays if another one follows.
Task<> PrivateLobbyScreen::_on_kicked(const char* why)
{
    if (std::exchange(_is_kicked, true))
        co_return;
    _why_kicked = tr(why);
    // Ends the countdown in the copied state, so that the status loses its accent colour and the
    // timer has nothing left to count.
    _room.state.countdown_sec = -1;
    _second.stop();
    _refresh();
    co_await seconds(KICKED_LEAVE_DELAY_SECONDS);
    // If a match was entered during the delay, going back would interrupt it.
    if (!_is_leaving_for_match)
        _go_back();
}

void PrivateLobbyScreen::_lose_connection()
{
    _is_lost = true;
    _room.state.countdown_sec = -1;
    _second.stop();
    _refresh();
    // With the socket still connected, no signal about a new connection will follow, so the return
    // has to start here.
    if (_network().is_socket_connected()) // only the match that was found can't be reached
        _return();
}

/// Returns to the room after the connection was lost: the phone may have slept while the player was sending the code to
/// a friend, or it has changed the network.
Task<> PrivateLobbyScreen::_return()
{
    if (!_is_lost || _is_kicked || _is_leaving_for_match)
        co_return;
    // Marks this attempt as the current one. An older attempt that is still waiting gives up when
    // it continues, so two answers don't overwrite each other.
    const auto returning = _returns.begin();
    const auto joined = co_await _network().join_match_by_id_async(_room.match_id, _room.kind);
    // A public room that can't be joined is replaced by a new search. A private one isn't, because
    // the player wanted that room, and neither is one that failed for lack of a socket.
    const bool is_in = joined.ok || (joined.error != "no_socket" && !_room.is_private() && co_await _search_again());
    // The state may have changed during the wait. If the socket is gone, the next connection
    // starts a new attempt.
    if (!returning.is_current() || !_network().is_socket_connected())
        co_return;
    if (joined.error == "no_socket") { // this says nothing about the room
        co_await seconds(1);
        // Tries again after a second, unless a newer attempt has begun, the socket is gone or a
        // match is already coming. The room remains marked as lost until then.
        if (returning.is_current() && _network().is_socket_connected() && _network().coming_match_id().empty())
            _return();
        co_return;
    }
    _is_lost = !is_in;
    if (is_in) {
        _network().private_match_code = _room.code;
        _network().match_event_id = _room.event_id;
        _why_lost.clear();
        // A search may have led to another match, so its id is noted before its state is taken.
        _room.note_match();
        _take_state();
    } else
        _why_lost = _network().take_join_error_message(
            tr(_room.is_private() ? "Ce salon n'existe plus." : "Aucune partie disponible pour le moment."));
    _refresh();
}

/// Called if the other players are already in their match, or if there were none.
Task<bool> PrivateLobbyScreen::_search_again()
{
    // The players of the new match were there before this one, so they must not be announced as
    // arrivals.
    _has_announced = false;
    return _room.kind == OnlineMatchType::RANKED
        ? _network().find_ranked_match_async(_room.capacity())
        : _network().find_quick_match_async(_room.capacity(), _room.event_id, _room.table);
}

void PrivateLobbyScreen::_enter_match()
{
    // Both ready() and the network's signal can lead here, but the match must be entered only
    // once.
    if (std::exchange(_is_leaving_for_match, true))
        return;
    // Runs after the flag is set, so that the screen leaves the confirmation group and the change
    // to the match isn't held up by a question.
    _refresh_controls();
    MatchEntry::enter_started_match();
}

void PrivateLobbyScreen::confirm_leave()
{
    if (is_in_group(NavStack::CONFIRM_GROUP))
        _leave_confirm.open(_room.is_host(), _room.state.player_count <= 1);
    else
        _go_back();
}

void PrivateLobbyScreen::_go_back()
{
    // Prevents a second press from going back twice.
    _leave_button.set_disabled(true);
    service<NavStack>().back();
}

/// Leaving the screen also leaves the room, unless the match begins. A player who is called to another room is already
/// there.
void PrivateLobbyScreen::leave()
{
    const bool is_ended_by_system = _room.is_private() && service<Device>().wants_quit();
    // Also keeps the note for the way back and the invitations, which the lines below would
    // discard. A private room that the system closes is treated the same way.
    if (_is_leaving_for_match || is_ended_by_system) // the player will return to the room
        return;
    WayBack::forget();
    _network().cancel_ranked_queue_async();
    // If this room is m1 and the network is already in m2, leaving now would leave m2, and
    // clearing would drop its invitations.
    if (!_network().match_id.empty() && _network().match_id != _room.match_id)
        return;
    service<GameInvitationManager>().clear_outgoing();
    _network().leave_match_async();
}
