/*
 * Keeps the voice channel in step with the online match. Events of the match or its private room
 * become a list of entries, with which _open_channel() starts a channel or _synchronize() updates
 * the open one; _close_channel() clears what belongs to it. The transport carries the voices and
 * reports back on its peers, which updates _participants and the channel state. Signals to other
 * players travel through MatchLink. Mutes are kept by user id in _muted, and _apply_mute() passes
 * them on to the transport.
 */
#include "game/talk/voice/voice_chat_manager.h"
#include "engine/base/log.h"
#include "engine/files/record.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/matches/lobby_state.h"
#include "game/connections/online/matches/match_link.h"
#include "game/connections/online/remote_config.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"

namespace {

struct VoiceServers {
    Json urls = Json::array();
    void read(Record& from) { from.field("urls", urls); }
};

}

// Gives the servers used until the match sends its own. The result is a list with a single entry
// that holds all addresses: two addresses a and b become [{"urls": [a, b]}].
static Json _default_ice_servers()
{
    return Json::array({{{"urls", load_record<VoiceServers>("resources/voice/VoiceServers").urls}}});
}

// The transport becomes a child node, which owns it from then on; _transport is only a reference
// to that child.
VoiceChatManager::VoiceChatManager(std::unique_ptr<VoiceTransport> transport)
    : _transport(static_cast<VoiceTransport&>(add_child(std::move(transport)))),
      _ice_servers(_default_ice_servers())
{
    _transport.set_name("Transport");
}

void VoiceChatManager::ready()
{
    _connect_transport();
    _follow_settings();
    _connect_match();
    _follow_device();
}

void VoiceChatManager::_connect_match()
{
    auto& events = service<GameEvents>();
    // Makes a handler that closes the channel. The reason is only written to the trace, and the
    // lambda keeps the bare pointer, so it must be a string that outlives the connection, such as
    // a literal.
    const auto close = [this](const char* reason) { return [this, reason] { _close_channel(reason); }; };
    events.net_match_started.connect(this, &VoiceChatManager::_on_match_started);
    events.net_lobby_state.connect(this, &VoiceChatManager::_on_lobby_state);
    events.net_lobby_kicked.connect(this, close("retiré du salon"));
    events.net_game_over.connect(this, close("fin de partie"));
    events.net_player_left.connect(this, &VoiceChatManager::_on_player_left);
    events.net_connection_lost.connect(this, &VoiceChatManager::_lose_connection);
    events.ejected_from_match.connect(this, close("éjecté"));
    events.net_voice_signal.connect(this, &VoiceChatManager::_handle_signal);
    auto& match = service<MatchLink>();
    match.match_joined.connect(this, [this, &match] { // the players may have been reported before
        // An empty start message means that the match hasn't begun, so the players come from the
        // room instead of the seats.
        match.last_match_start().empty() ? _on_lobby_state() : _on_match_started(match.seat_of_user());
    });
    match.match_left.connect(this, close("sortie de partie"));
    service<BackendTransport>().player_changed.connect(this, &VoiceChatManager::_forget_player);
    service<SocialManager>().friends_updated.connect(this, &VoiceChatManager::_follow_blocks);
    service<RemoteConfig>().config_changed.connect(this, [this] {
        if (is_channel_active() && !service<RemoteConfig>().is_enabled("voice_chat"))
            _close_channel("désactivé"); // the button that could close the microphone disappears
    });
}

// Participants ------------------------------------------------------------------------------------------------------

VoiceParticipant* VoiceChatManager::_find(const std::string& user_id)
{
    // The result points into the vector, so it must not be used after a participant has been added
    // or removed.
    const auto found = std::ranges::find(_participants, user_id, &VoiceParticipant::user_id);
    return found != _participants.end() ? &*found : nullptr;
}

const VoiceParticipant* VoiceChatManager::_at(int seat) const
{
    const auto found = std::ranges::find(_participants, seat, &VoiceParticipant::seat);
    // -1 stands for a participant without a seat. Without the check, asking for seat -1 would
    // return the first of those.
    return seat >= 0 && found != _participants.end() ? &*found : nullptr;
}

bool VoiceChatManager::_has_others() const
{
    // An empty list gives false here, because all_of is true for no elements.
    return !std::ranges::all_of(_participants, &VoiceParticipant::is_local);
}

std::vector<VoiceParticipant> VoiceChatManager::get_roster() const
{
    std::vector<VoiceParticipant> others;
    std::ranges::copy_if(_participants, std::back_inserter(others), std::not_fn(&VoiceParticipant::is_local));
    std::ranges::sort(others, {}, &VoiceParticipant::seat);
    return others;
}

std::optional<VoiceParticipant> VoiceChatManager::get_participant_for_seat(int seat) const
{
    const VoiceParticipant* found = _at(seat);
    if (!found)
        return {};
    VoiceParticipant participant = *found;
    // _muted decides who is muted. The flag in the stored participant isn't updated with it, so
    // the copy gets the current answer.
    participant.muted = is_muted(participant.user_id);
    return participant;
}

std::optional<VoiceParticipant> VoiceChatManager::get_local_participant() const
{
    const auto self = std::ranges::find_if(_participants, &VoiceParticipant::is_local);
    return self != _participants.end() ? std::optional(*self) : std::nullopt;
}

bool VoiceChatManager::is_available() const
{
    return _pretends
        || (service<GameSetup>().mode == GameSetup::ONLINE && service<MatchLink>().is_connected_to_match()
            && is_supported() && service<RemoteConfig>().is_enabled("voice_chat"));
}

bool VoiceChatManager::_may_open() const
{
    return !service<GameSetup>().spectating && service<RemoteConfig>().is_enabled("voice_chat")
        && service<MatchLink>().is_connected_to_match();
}

// Called when a match starts and also when this device joins one that is already running. It keeps
// the channel if that was opened in the private room of the same match, and otherwise replaces it.
// Bots get no entry, as nobody could answer there.
void VoiceChatManager::_on_match_started(const std::map<std::string, int>& seat_of_user)
{
    if (service<GameSetup>().mode != GameSetup::ONLINE || !_may_open())
        return;
    auto& match = service<MatchLink>();
    const Json start = match.last_match_start();
    std::vector<Entry> entries;
    for (const auto& [user_id, seat] : seat_of_user)
        if (!match.is_bot_seat(seat))
            entries.push_back({user_id, seat, text_in(dictionary_in(start, "displayNames"), std::to_string(seat))});
    // The check for an empty id keeps two missing ids from passing as the same match.
    if (is_channel_active() && !_match_id.empty() && _match_id == match.match_id) {
        _synchronize(entries);
        _trace("partie lancée : canal du salon conservé ({} pair(s))", get_roster().size());
        // The others from the room may be gone by now, for example when only bots fill the
        // remaining seats.
        if (!_has_others())
            _close_channel("plus personne en face");
        return;
    }
    if (is_channel_active())
        _close_channel("nouvelle partie");
    _open_channel(entries);
}

// Opens the channel as soon as a second player is in a private room, follows those who come and
// go, and closes it when the player is alone again. Once there is a start message,
// _on_match_started() is in charge and this does nothing.
void VoiceChatManager::_on_lobby_state()
{
    auto& match = service<MatchLink>();
    if (!_may_open() || !match.last_match_start().empty())
        return;
    const auto lobby = LobbyState::from_payload(match.last_lobby_state);
    if (lobby.empty || lobby.mode != LobbyState::MODE_PRIVATE)
        return;
    // Asked from the back end, because _self_id is only set when a channel opens.
    const std::string self_id = service<BackendTransport>().get_user_id();
    std::vector<Entry> entries;
    for (const std::string& user_id : lobby.occupants)
        if (!user_id.empty())
            entries.push_back({user_id, lobby.projected_seat(user_id), lobby.name_of(user_id)});
    // Counted from the new entries, since _participants is still empty or belongs to another
    // channel at this point.
    const bool has_others = !std::ranges::all_of(entries, [&](const Entry& entry) { return entry.user_id == self_id; });
    if (is_channel_active() && _match_id == match.match_id) {
        _synchronize(entries);
        if (!_has_others())
            _close_channel("seul dans le salon");
        return;
    }
    if (!has_others)
        return;
    if (is_channel_active())
        _close_channel("nouveau salon");
    _open_channel(entries);
    _trace("salon privé : canal vocal ouvert avant la partie");
}

/// Removes participants who have left, adds new ones, and updates seats and names.
void VoiceChatManager::_synchronize(const std::vector<Entry>& entries)
{
    // Collects old and new seats, so that each affected seat is reported once at the end. If a
    // player moves from seat 1 to seat 3, both are reported: one to clear, one to fill.
    std::set<int> touched;
    // Goes through a copy, because _remove() erases from the original.
    for (const VoiceParticipant& participant : std::vector(_participants))
        if (std::ranges::find(entries, participant.user_id, &Entry::user_id) == entries.end()) {
            touched.insert(participant.seat);
            _remove(participant.user_id);
            _trace("pair parti : {}", participant.user_id.substr(0, 8));
        }
    std::vector<std::string> added;
    for (const Entry& entry : entries) {
        VoiceParticipant* participant = _find(entry.user_id);
        if (!participant) {
            participant = &_participants.emplace_back(VoiceParticipant{.user_id = entry.user_id, .seat = entry.seat});
            participant->is_local = entry.user_id == _self_id;
            if (participant->is_local) {
                // The transport reports only on peers, so the local participant gets its state
                // from this class.
                participant->state = VoiceTransport::CONNECTED;
                participant->mic = _mic_state == ACTIVE;
                participant->deaf = !_is_output_enabled;
            } else
                added.push_back(entry.user_id);
        }
        touched.insert({participant->seat, entry.seat});
        participant->seat = entry.seat;
        // An entry without a name leaves the known name in place.
        if (!entry.name.empty())
            participant->name = entry.name;
    }
    roster_changed.emit();
    // New players are only passed on when the list is complete, so that listeners and the
    // transport never meet a half-updated one.
    for (const std::string& user_id : added) {
        _mute_if_blocked(user_id);
        // While _open_channel() runs, the channel is still closed here. It hands all peers to
        // join_channel() later, and needs only the mutes of blocked players from this loop.
        if (!is_channel_active())
            continue;
        _transport.add_peer(user_id);
        if (is_muted(user_id))
            _apply_mute(user_id);
        _trace("pair arrivé : {}", user_id.substr(0, 8));
    }
    for (const int seat : touched)
        participant_changed.emit(seat);
    _refresh_channel_state();
}

// Also forgets the player's mutes, so someone who comes back starts afresh and is muted again only
// if blocked. Returns whether the player was a participant.
bool VoiceChatManager::_remove(const std::string& user_id)
{
    _muted.erase(user_id);
    _unmuted.erase(user_id);
    _transport.remove_peer(user_id);
    return std::erase_if(_participants, [&](const auto& participant) { return participant.user_id == user_id; }) > 0;
}

void VoiceChatManager::_on_player_left(int seat, const std::string& reason)
{
    const VoiceParticipant* found = _at(seat);
    if (!found || found->is_local)
        return;
    // A copy is needed: _remove() erases the participant, after which neither the pointer nor a
    // reference to its id would be valid.
    const std::string user_id = found->user_id;
    _remove(user_id);
    roster_changed.emit();
    participant_changed.emit(seat);
    _trace("pair parti : {} (siège {}, {})", user_id, seat, reason);
    if (_has_others())
        _refresh_channel_state();
    else
        _close_channel("plus personne en face");
}

// The channel -------------------------------------------------------------------------------------------------------

void VoiceChatManager::_open_channel(const std::vector<Entry>& entries)
{
    // The test and any attempt to open the microphone must end first, so that neither changes the
    // microphone's state once the channel has taken over.
    stop_mic_test();
    _openings.end_all();
    _set_mic_state(DISABLED); // a test may have changed it
    auto& match = service<MatchLink>();
    // Must be set before _synchronize(), which compares it with the entries to find the local
    // participant.
    _self_id = service<BackendTransport>().get_user_id();
    _participants.clear();
    // Restores the mutes if the player returns to the same match; for another match they are
    // dropped. This comes before _synchronize(), because _mute_if_blocked() would otherwise mute a
    // blocked player whom the user had unmuted.
    if (Interrupted former = std::exchange(_interrupted, {}); former.match_id == match.match_id) {
        _muted = std::move(former.muted);
        _unmuted = std::move(former.unmuted);
    }
    _synchronize(entries);
    _match_id = match.match_id;

    std::vector<std::string> others;
    for (const VoiceParticipant& player : get_roster())
        others.push_back(player.user_id);
    // The channel must count as active before the transport joins, because signals that it sends
    // are only forwarded to the match while it does.
    _set_channel_state(JOINING);
    _transport.join_channel(_match_id, _self_id, others, _ice_servers);
    // Applied after joining, when the transport has been told about these peers.
    for (const std::string& user_id : _muted)
        _apply_mute(user_id);
    match.send_voice_signal("", "cfg", Json::object());
    _publish_local_info();
    const std::int64_t now = tree().clock().milliseconds();
    // The channel is active now, so _handle_signal() delivers these instead of storing them again.
    // With a limit of 10,000 ms, a signal from 4,000 still counts at 14,000 but not at 14,001.
    // Older ones are dropped.
    for (const EarlySignal& signal : std::exchange(_early_signals, {}))
        if (now - signal.arrived_at <= PENDING_SIGNAL_TTL_MS)
            _handle_signal(signal.from, signal.kind, signal.data);
    // _synchronize() has reported these seats already, but the channel was closed then and
    // is_offered() said no. Listeners have to ask again.
    for (const VoiceParticipant& participant : std::vector(_participants))
        participant_changed.emit(participant.seat);
    _trace("canal ouvert (match {}) : {} pair(s)", _match_id.substr(0, 8), others.size());
    _enable_mic_by_itself();
    _set_transmit_mode();
}

// Ends the channel for any reason and forgets its mutes, signals and participants. It may also be
// called without an open channel; it then still clears early signals, but writes no trace.
void VoiceChatManager::_close_channel(const char* reason)
{
    _openings.end_all();
    _transport.leave_channel();
    _is_push_to_talk_pressed = false;
    _muted.clear();
    _unmuted.clear();
    _early_signals.clear();
    _match_id.clear();
    _set_mic_state(DISABLED);
    // The list is emptied before anything is emitted, so listeners that ask for a seat find
    // nobody. The old copy supplies the seats to report.
    const auto former = std::exchange(_participants, {});
    if (!former.empty())
        roster_changed.emit();
    for (const VoiceParticipant& participant : former)
        participant_changed.emit(participant.seat);
    // Has to come before the state changes to CLOSED, or the trace would never be written.
    if (is_channel_active())
        _trace("canal fermé ({})", reason);
    _set_channel_state(CLOSED);
}

void VoiceChatManager::_lose_connection()
{
    // The mutes must be saved before _close_channel() clears them. If the channel is closed
    // already, what an earlier loss has saved stays as it is.
    if (is_channel_active())
        _interrupted = {_match_id, _muted, _unmuted};
    _close_channel("connexion perdue");
}

void VoiceChatManager::_refresh_channel_state()
{
    if (!is_channel_active())
        return;
    // One connected peer is enough for OPEN. When the last of them drops out, the channel goes
    // back to JOINING and doesn't close.
    const bool is_open = std::ranges::any_of(_participants,
        [](const auto& player) { return !player.is_local && player.state == VoiceTransport::CONNECTED; });
    _set_channel_state(is_open ? OPEN : JOINING);
}

void VoiceChatManager::_set_channel_state(ChannelState state)
{
    // The exchange returns the former state, so setting the same state twice emits nothing.
    if (std::exchange(_channel_state, state) != state)
        channel_state_changed.emit(state);
}

void VoiceChatManager::_forget_player()
{
    // The id is set when the first channel opens, and cleared below.
    if (_self_id.empty())
        return; // there was no voice chat yet
    _close_channel("remise à zéro");
    // The saved mutes belong to the former player and must not reach the next one, even in the
    // same match.
    _interrupted = {};
    stop_mic_test();
    _permission_state = VoicePermission::UNKNOWN;
    _self_id.clear();
    _ice_servers = _default_ice_servers();
    _noticed_at.clear();
    roster_changed.emit();
}

/// The match carries what players need to connect to each other. The servers for that are only accepted from the back
/// end.
void VoiceChatManager::_handle_signal(const std::string& from, const std::string& kind, const Json& data)
{
    if (kind == "cfg") {
        if (!from.empty() || !data.contains("iceServers") || !data["iceServers"].is_array())
            return;
        _ice_servers = data["iceServers"];
        _transport.set_ice_servers(_ice_servers);
        _trace("serveurs ICE reçus : {}", _ice_servers.size());
        return;
    }
    if (!is_channel_active()) {
        // Another player's channel may open first and send signals at once. They wait here until
        // _open_channel() replays them; the 49th pushes out the oldest. Server settings don't get
        // this far, since they are taken at any time.
        _early_signals.push_back({tree().clock().milliseconds(), from, kind, data});
        if (_early_signals.size() > PENDING_SIGNAL_MAX)
            _early_signals.erase(_early_signals.begin());
        return;
    }
    // Signals from anyone who isn't a participant, and the player's own, are dropped.
    if (const VoiceParticipant* sender = _find(from); sender && !sender->is_local)
        _transport.receive_signal(from, kind, data);
}

// Muting ------------------------------------------------------------------------------------------------------------

void VoiceChatManager::_mute_if_blocked(const std::string& user_id)
{
    // Only records the mute and emits nothing. The caller has to apply it once the transport knows
    // the peer.
    if (!_unmuted.contains(user_id) && service<SocialManager>().is_blocked(user_id))
        _muted.insert(user_id);
}

void VoiceChatManager::_follow_blocks()
{
    if (!is_channel_active())
        return;
    for (const VoiceParticipant& player : get_roster()) {
        // A player who was unmuted on purpose stays audible although blocked. Lifting a block
        // doesn't unmute anybody, but the _apply_mute() below then ends the exclusion.
        if (!_unmuted.contains(player.user_id) && service<SocialManager>().is_blocked(player.user_id))
            mute_player(player.user_id);
        _apply_mute(player.user_id); // a muted player may have been blocked since
    }
}

/// Muted players who are also blocked don't hear this player, either.
void VoiceChatManager::_apply_mute(const std::string& user_id)
{
    // Three cases follow from this. Muted only: this player doesn't hear the other. Muted and
    // blocked: neither hears the other. Blocked but unmuted by hand: both do.
    _transport.set_peer_muted(user_id, is_muted(user_id));
    _transport.set_peer_excluded(user_id, is_muted(user_id) && service<SocialManager>().is_blocked(user_id));
}

void VoiceChatManager::mute_player(const std::string& user_id)
{
    // The insertion doubles as the check for a repeated mute: it fails if the id is already there,
    // and nothing is emitted.
    if (user_id.empty() || user_id == _self_id || !_muted.insert(user_id).second)
        return;
    _apply_mute(user_id);
    peer_muted_changed.emit(user_id, true);
    if (const VoiceParticipant* participant = _find(user_id))
        participant_changed.emit(participant->seat);
    _trace("sourdine locale : {}", user_id);
}

void VoiceChatManager::unmute_player(const std::string& user_id)
{
    if (_muted.erase(user_id) == 0)
        return;
    // Remembered so that the next update of the friends doesn't mute this player again.
    if (service<SocialManager>().is_blocked(user_id))
        _unmuted.insert(user_id);
    _apply_mute(user_id);
    peer_muted_changed.emit(user_id, false);
    if (const VoiceParticipant* participant = _find(user_id))
        participant_changed.emit(participant->seat);
}

void VoiceChatManager::toggle_player_muted(const std::string& user_id)
{
    is_muted(user_id) ? unmute_player(user_id) : mute_player(user_id);
}

bool VoiceChatManager::is_offered(int seat) const
{
    const VoiceParticipant* participant = _at(seat);
    return is_channel_active() && participant && !participant->is_local;
}

bool VoiceChatManager::is_seat_muted(int seat) const
{
    const VoiceParticipant* participant = _at(seat);
    return participant && is_muted(participant->user_id);
}

void VoiceChatManager::set_seat_muted(int seat, bool muted)
{
    // Toggles only if the wanted state differs from the current one, so repeating a call has no
    // effect. An unknown seat is ignored.
    if (const auto participant = get_participant_for_seat(seat); participant && participant->muted != muted)
        toggle_player_muted(participant->user_id);
}

std::string VoiceChatManager::voice_state(int seat) const
{
    const VoiceParticipant* participant = _at(seat);
    if (!participant)
        return "";
    switch (participant->state) {
    case VoiceTransport::FAILED:
        return "injoignable (réseau)";
    case VoiceTransport::CONNECTED:
        // Speaking goes before an open microphone, as it is the more precise answer.
        return participant->speaking ? "parle" : participant->mic ? "micro ouvert" : "micro coupé";
    default:
        return "connexion…";
    }
}

// Events of the transport -------------------------------------------------------------------------------------------

void VoiceChatManager::_connect_transport()
{
    _transport.peer_state_changed.connect(this, &VoiceChatManager::_on_peer_state);
    _transport.speaking_changed.connect(this, &VoiceChatManager::_on_speaking);
    _transport.peer_info_changed.connect(this, &VoiceChatManager::_on_peer_info);
    _transport.signal_out.connect(this, [this](const std::string& to, const std::string& kind, const Json& data) {
        // Signals that the transport still sends after the channel has closed don't reach the
        // match.
        if (is_channel_active())
            service<MatchLink>().send_voice_signal(to, kind, data);
    });
    _transport.input_level_changed.connect(this, [this](double level) { input_level_changed.emit(level); });
    _transport.error_raised.connect(this, &VoiceChatManager::_on_error);
}

void VoiceChatManager::_on_peer_state(const std::string& user_id, VoiceTransport::PeerState state)
{
    VoiceParticipant* participant = _find(user_id);
    if (!participant || participant->state == state)
        return;
    participant->state = state;
    // A peer who drops out in the middle of a word would otherwise be shown as speaking, so the
    // flag only survives while connected.
    participant->speaking = participant->speaking && state == VoiceTransport::CONNECTED;
    _trace("pair {} (siège {}) : {}", user_id.substr(0, 8), participant->seat, int(state));
    participant_changed.emit(participant->seat);
    _refresh_channel_state();
}

void VoiceChatManager::_on_speaking(const std::string& user_id, bool speaking, double level)
{
    VoiceParticipant* participant = _find(user_id);
    if (!participant)
        return;
    participant->speaking = speaking;
    participant->level = level;
    // Kept in a local variable because a listener of the first signal may change the participants,
    // which would make the pointer invalid for the second.
    const int seat = participant->seat;
    speaking_changed.emit(seat, speaking, level);
    participant_changed.emit(seat);
}

void VoiceChatManager::_on_peer_info(const std::string& user_id, const VoiceTransport::PeerInfo& info)
{
    VoiceParticipant* participant = _find(user_id);
    if (!participant)
        return;
    participant->mic = info.mic;
    participant->deaf = info.deaf;
    participant_changed.emit(participant->seat);
}

void VoiceChatManager::pretend_for_tests(std::vector<VoiceParticipant> participants)
{
    _pretends = true;
    _participants = std::move(participants);
    // The list must contain a local participant, since the result is used without a check here and
    // below.
    _self_id = get_local_participant()->user_id;
    // Needed first, because _refresh_channel_state() does nothing while the channel is closed. It
    // then moves on to OPEN if one of the others is connected.
    _set_channel_state(JOINING);
    if (get_local_participant()->mic)
        _set_mic_state(ACTIVE);
    _refresh_channel_state();
    for (const VoiceParticipant& participant : std::vector(_participants)) {
        // The flag alone has no effect, as is_muted() looks only at the set.
        if (participant.muted)
            _muted.insert(participant.user_id);
        participant_changed.emit(participant.seat);
    }
}

Json VoiceChatManager::get_debug_snapshot() const
{
    // These names are looked up by the value of the enum, so they must keep its order and grow
    // with it.
    constexpr const char* CHANNELS[] = {"CLOSED", "JOINING", "OPEN"};
    constexpr const char* MICS[] = {"DISABLED", "ENABLING", "ACTIVE", "UNAVAILABLE", "ERROR"};
    constexpr const char* STATES[] = {"DISCONNECTED", "CONNECTING", "CONNECTED", "FAILED"};
    Json participants = Json::object();
    // The seat is the key, so of two participants with the same seat only the later one appears.
    // Ids are cut to eight characters, as in most of the traces.
    for (const VoiceParticipant& player : _participants)
        participants[std::to_string(player.seat)] = {{"user", player.user_id.substr(0, 8)}, {"local", player.is_local},
            {"state", STATES[player.state]}, {"mic", player.mic}, {"deaf", player.deaf}, {"speaking", player.speaking},
            {"muted", is_muted(player.user_id)}};
    return {{"supported", is_supported()}, {"available", is_available()}, {"channel", CHANNELS[_channel_state]},
        {"mic", MICS[_mic_state]}, {"mode", MODES[_input_mode]}, {"permission", PERMISSIONS[_permission_state]},
        {"listening", _is_output_enabled}, {"ptt", _is_push_to_talk_pressed}, {"suspended", _is_suspended},
        {"participants", participants}, {"transport", _transport.get_debug_info()}};
}
