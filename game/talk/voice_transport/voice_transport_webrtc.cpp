/*
 * Keeps one `VoicePeer` for each other player of the match and carries voices between them and the
 * microphone. Messages that the match delivers go through `receive_signal` to the right peer, and
 * what peers want to say goes out by `signal_out`. Captured frames reach `_process_frame`, which
 * lets the voice detection decide and passes them to `_send` for all connected peers. A timer
 * drives `_step`, which polls peers and microphone and retries failed connections. `join_channel`
 * comes first: without a match, no peers are created and no frames are sent.
 */
#include "game/talk/voice_transport/voice_transport_webrtc.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include <chrono>

static std::int64_t _now()
{
    return Tree::current().clock().milliseconds();
}

VoiceTransportWebRTC::VoiceTransportWebRTC(
    std::unique_ptr<PeerConnections> connections, std::shared_ptr<Microphone> microphone)
    : _connections(std::move(connections)),
      _capture(std::move(microphone))
{
}

void VoiceTransportWebRTC::ready()
{
    VoiceCodec::warm_up();
    _capture.frame_captured.connect(this, &VoiceTransportWebRTC::_process_frame);
    _capture.no_signal_detected.connect(
        this, [this] { error_raised.emit("mic_no_signal", "Aucun son ne parvient du micro."); });
    _next_step.timeout.connect(this, &VoiceTransportWebRTC::_step);
}

// Players -----------------------------------------------------------------------------------------------------------

VoicePeer* VoiceTransportWebRTC::_find(const std::string& user_id) const
{
    const auto found = std::ranges::find(_peers, user_id, [](const auto& peer) { return peer->user_id; });
    return found != _peers.end() ? found->get() : nullptr;
}

void VoiceTransportWebRTC::join_channel(const std::string& room_id, const std::string& self_user_id,
    const std::vector<std::string>& peers, const Json& ice_servers)
{
    // This also closes the microphone, forgets who was muted and sets the transmit mode to `OFF`,
    // so callers must set these after joining, not before.
    leave_channel();
    _is_in_room = true;
    _room_id = room_id;
    // Must be known before peers are created: `_create_peer` refuses the player's own id and hands
    // it to each peer.
    _self_id = self_user_id;
    _joined_at = _now();
    if (!ice_servers.empty())
        _ice_servers = ice_servers;
    // All peers are created before the first "hello" goes out, because `receive_signal` drops
    // messages from players it can't find. Only accepted ids are greeted, so an empty or repeated
    // one gets no "hello".
    std::vector<std::string> new_peers;
    std::ranges::copy_if(peers, std::back_inserter(new_peers), [this](const auto& id) { return _create_peer(id); });
    for (const std::string& user_id : new_peers)
        _say_hello(user_id);
    _schedule_next_step();
}

void VoiceTransportWebRTC::leave_channel()
{
    // With the peers gone first, closing the microphone finds nobody to send a last packet to. The
    // output mute, the local info and the ICE servers outlast the match.
    _peers.clear();
    _muted.clear();
    _is_in_room = false;
    _room_id = "";
    _close_microphone();
    _transmit_mode = OFF;
}

void VoiceTransportWebRTC::add_peer(const std::string& user_id)
{
    if (_is_in_room && _create_peer(user_id))
        _say_hello(user_id);
}

// Returns false, and changes nothing, for an empty id, the player's own, or one that already has a
// peer. Callers say "hello" only after true.
bool VoiceTransportWebRTC::_create_peer(const std::string& user_id)
{
    if (user_id.empty() || user_id == _self_id || _find(user_id))
        return false;
    auto instance = std::make_unique<VoicePeer>(*_connections, user_id, _self_id, _ice_servers, DEFAULT_PLAYBACK_BUS);
    VoicePeer& peer = *instance;
    peer.signal_out.connect(this,
        [this](const std::string& to, const std::string& kind, const Json& data) { signal_out.emit(to, kind, data); });
    peer.state_changed.connect(
        this, [this](const std::string& id, PeerState state) { peer_state_changed.emit(id, state); });
    peer.speaking_changed.connect(this,
        [this](const std::string& id, bool speaking, double level) { speaking_changed.emit(id, speaking, level); });
    peer.info_changed.connect(this, [this](const std::string& id, PeerInfo info) { peer_info_changed.emit(id, info); });
    // Brings the next step forward if the timer is still waiting at the slow pace.
    peer.audio_received.connect(this, &VoiceTransportWebRTC::_schedule_next_step);
    // A player may have been muted before being added, so the remembered choice is applied here.
    peer.set_muted(std::ranges::count(_muted, user_id) > 0);
    peer.set_output_muted(_is_output_muted);
    peer.send_info(_local_info);
    _peers.push_back(std::move(instance));
    return true;
}

void VoiceTransportWebRTC::remove_peer(const std::string& user_id)
{
    // The mute is forgotten too: a player who comes back can be heard.
    std::erase(_muted, user_id);
    std::erase_if(_peers, [&](const auto& peer) { return peer->user_id == user_id; });
}

VoiceTransport::PeerState VoiceTransportWebRTC::get_peer_state(const std::string& user_id) const
{
    const VoicePeer* peer = _find(user_id);
    return peer ? peer->state : DISCONNECTED;
}

// Connecting --------------------------------------------------------------------------------------------------------

void VoiceTransportWebRTC::set_ice_servers(const Json& ice_servers)
{
    _ice_servers = ice_servers;
    for (const auto& peer : _peers)
        peer->set_ice_servers(ice_servers);
}

// Exactly one side of a pair should make offers. The offering side takes "hello" and "answer", the
// other one "offer", and both take "ice"; a message for the wrong role is ignored.
void VoiceTransportWebRTC::receive_signal(const std::string& from_user_id, const std::string& kind, const Json& data)
{
    VoicePeer* peer = _find(from_user_id);
    if (!peer)
        return;
    if (kind == "hello") {
        // The count starts anew only after giving up. If each "hello" reset it, the retries of the
        // other side, which are "hello" messages too, could keep this side from ever reaching
        // `MAX_ATTEMPTS`.
        if (std::exchange(peer->gave_up, false))
            peer->attempts = 0, peer->next_retry_ms = 0;
        // The player has just joined. If there was a connection, its other end is gone.
        if (peer->is_offerer
            && (!peer->has_connection() || _now() - peer->negotiation_started_ms > OFFER_WAIT_FOR_HELLO_MS))
            peer->start_offer();
    } else if (kind == "offer" && !peer->is_offerer)
        peer->handle_offer(text_in(data, "sdp"));
    else if (kind == "answer" && peer->is_offerer)
        peer->handle_answer(text_in(data, "sdp"));
    else if (kind == "ice")
        peer->handle_ice(list_in(data, "c"));
}

bool VoiceTransportWebRTC::_needs_retry(const VoicePeer& peer) const
{
    const std::int64_t now = _now();
    // The offering side waits 3000 ms for a "hello", the other side 6000 ms, so that the offer has
    // a chance to come first. The time counts from this player's own joining: for somebody added
    // 10 seconds later, both waits are already over.
    if (!peer.has_connection() && now - _joined_at >= (peer.is_offerer ? 1 : 2) * OFFER_WAIT_FOR_HELLO_MS)
        return true;
    // A failure is retried without a grace period, a lost connection after 4000 ms, and a slow
    // attempt after 15,000 ms.
    return peer.state == FAILED
        || (peer.state == DISCONNECTED && peer.has_connection() && now - peer.state_since_ms >= DISCONNECTED_GRACE_MS)
        || (peer.state == CONNECTING && now - peer.negotiation_started_ms >= CONNECT_TIMEOUT_MS);
}

void VoiceTransportWebRTC::_supervise(VoicePeer& peer)
{
    if (peer.state == CONNECTED || peer.gave_up || !_needs_retry(peer) || _now() < peer.next_retry_ms)
        return;
    // `gave_up` keeps later steps from trying again or repeating the error, until a "hello" clears
    // it.
    if (peer.attempts >= MAX_ATTEMPTS) {
        peer.gave_up = true;
        peer.close();
        peer.set_state(FAILED);
        error_raised.emit("peer_unreachable", tr("Liaison vocale impossible avec %s", peer.user_id));
        return;
    }
    // The wait grows with the attempts: 2000 ms at 0, 4000 at 1, 8000 at 2, 16,000 at 3.
    // `std::min` keeps the index within the table even if `MAX_ATTEMPTS` is raised.
    peer.next_retry_ms = _now() + RETRY_BACKOFF_MS[std::size_t(std::min(peer.attempts, 3))];
    if (peer.is_offerer) {
        peer.start_offer();
        return;
    }
    // This side can't offer, so it asks the other one to do so with another "hello".
    peer.attempts++;
    _say_hello(peer.user_id);
}

// Regular steps -----------------------------------------------------------------------------------------------------

void VoiceTransportWebRTC::_step()
{
    const auto begin = std::chrono::steady_clock::now();
    bool is_any_speaking = false;
    for (const auto& peer : _peers) {
        peer->poll();
        is_any_speaking = is_any_speaking || peer->speaking;
        _supervise(*peer);
    }
    // Uses what the peers have just reported, and is set before the capture is polled. In `OPEN`
    // mode the detection doesn't decide what is sent, so no margin is needed.
    const bool may_hear_itself = _reduces_echo && is_any_speaking && _transmit_mode == VOICE_ACTIVATED;
    _vad.echo_margin_db = may_hear_itself ? ECHO_MARGIN_DB : 0;
    if (_capture.is_lost()) {
        // Closing comes first, because `set_microphone_enabled(true)` returns at once while the
        // microphone still counts as open.
        _close_microphone();
        set_microphone_enabled(true);
    }
    _capture.poll();
    const std::chrono::duration<double, std::micro> passed = std::chrono::steady_clock::now() - begin;
    _busy_microseconds += std::int64_t(passed.count());
    _next_step.stop();
    _schedule_next_step();
}

/// Steps are only frequent while there is something to play or to send.
void VoiceTransportWebRTC::_schedule_next_step()
{
    constexpr double OFTEN = VoiceCodec::FRAME_SEC, SELDOM = 0.1;
    // Outside a match, and with the microphone closed, the steps end. Joining or opening the
    // microphone starts them again.
    if (!_is_in_room && !_is_microphone_enabled)
        return _next_step.stop();
    const bool is_busy =
        _is_microphone_enabled || std::ranges::any_of(_peers, [](const auto& peer) { return peer->is_busy(); });
    const double wait = is_busy ? OFTEN : SELDOM;
    // A running timer is only brought forward, never put off. With 80 ms left and frames of 20 ms,
    // arriving audio restarts it; with 10 ms left it stays, so frequent calls can't delay the
    // step.
    if (!_next_step.is_running() || _next_step.time_left() > wait)
        _next_step.start(wait, false, Pace::REAL);
}

// The player's voice ------------------------------------------------------------------------------------------------

Task<bool> VoiceTransportWebRTC::set_microphone_enabled(bool enabled)
{
    if (!enabled) {
        _close_microphone();
        co_return true;
    }
    if (_is_microphone_enabled)
        co_return true;
    // The microphone may be closed while this waits, for example by `leave_channel`.
    // `_close_microphone` ends all openings, so a late success returns false instead of marking
    // the microphone as open.
    const auto opening = _openings.now();
    const bool is_open = co_await _capture.start();
    if (!opening.is_current())
        co_return false;
    if (!is_open) {
        error_raised.emit("mic_start_failed", "Le micro n'a pas pu être ouvert.");
        co_return false;
    }
    _vad.reset();
    _preroll.clear();
    _is_sending = false;
    _is_microphone_enabled = true;
    _schedule_next_step();
    co_return true;
}

void VoiceTransportWebRTC::_close_microphone()
{
    _openings.end_all();
    // No captured frame will follow to carry `FLAG_END`, so a blank one does.
    if (std::exchange(_is_sending, false))
        _send(VoiceCodec::Samples(VoiceCodec::FRAME_SAMPLES), VoiceCodec::FLAG_END);
    _capture.stop();
    _preroll.clear();
    // The steps above also serve an opening that is still under way. Only a microphone that was
    // really open has a speaking state and level to take back.
    if (!std::exchange(_is_microphone_enabled, false))
        return;
    _set_speaking(false);
    _report_level(0);
}

void VoiceTransportWebRTC::_process_frame(VoiceCodec::Samples frame, double level_db)
{
    // Runs in every mode, so that the background noise is learned even while nothing is sent.
    const bool has_voice = _vad.process_level(level_db);
    const bool is_sent = _is_microphone_enabled && _is_in_room
        && (_transmit_mode == OPEN || (_transmit_mode == VOICE_ACTIVATED && has_voice));
    const bool was_sending = std::exchange(_is_sending, is_sent);
    if (is_sent) {
        // Speech is detected at the second loud frame. The first one waits in `_preroll` with the
        // quiet one before it, and both go out ahead of the current frame, in their order.
        for (const auto& earlier : std::exchange(_preroll, {}))
            _send(earlier, 0);
        _send(frame, 0);
    } else {
        // The first frame after speech still goes out, marked as the end.
        if (was_sending)
            _send(frame, VoiceCodec::FLAG_END);
        _preroll.push_back(std::move(frame));
        if (_preroll.size() > PREROLL_FRAMES)
            _preroll.erase(_preroll.begin());
    }
    // Must precede `_set_speaking`, which emits this level.
    _input_level = VoiceCodec::db_to_meter(level_db);
    _set_speaking(is_sent && has_voice);
    // With frames of 20 ms, this is about every fourth one: 60 ms is too early, 80 ms is enough.
    if (_now() - _level_reported_at >= LEVEL_EMIT_INTERVAL_MS)
        _report_level(_input_level);
}

/// Encodes the frame only once for all players.
void VoiceTransportWebRTC::_send(const VoiceCodec::Samples& frame, int flags)
{
    std::string packet;
    for (const auto& peer : _peers) {
        if (peer->state != CONNECTED)
            continue;
        if (packet.empty())
            packet = VoiceCodec::build_packet(_seq, flags, frame);
        peer->send_audio(packet);
    }
    // If nobody is connected, the sequence number stays, so unsent frames leave no gaps in it.
    if (packet.empty())
        return;
    // Wraps to 16 bits: 0 follows 65,535.
    _seq = (_seq + 1) & 65'535;
    _frames_sent++;
}

void VoiceTransportWebRTC::_set_speaking(bool speaking)
{
    if (std::exchange(_is_speaking, speaking) != speaking)
        speaking_changed.emit(_self_id, speaking, speaking ? _input_level : 0);
}

void VoiceTransportWebRTC::_report_level(double level)
{
    _input_level = level;
    _level_reported_at = _now();
    input_level_changed.emit(level);
}

void VoiceTransportWebRTC::set_echo_reduction(bool enabled)
{
    _reduces_echo = enabled;
    _capture.wants_no_echo = enabled;
}

void VoiceTransportWebRTC::set_local_info(const PeerInfo& info)
{
    _local_info = info;
    for (const auto& peer : _peers)
        peer->send_info(info);
}

void VoiceTransportWebRTC::set_peer_excluded(const std::string& user_id, bool excluded)
{
    // Unlike a mute, this isn't remembered for players who have no peer yet.
    if (VoicePeer* peer = _find(user_id))
        peer->set_excluded(excluded);
}

// The other players' voices -----------------------------------------------------------------------------------------

void VoiceTransportWebRTC::set_peer_muted(const std::string& user_id, bool muted)
{
    // Erasing first keeps each id in the list at most once.
    std::erase(_muted, user_id);
    if (muted)
        _muted.push_back(user_id);
    if (VoicePeer* peer = _find(user_id))
        peer->set_muted(muted);
}

void VoiceTransportWebRTC::set_output_muted(bool muted)
{
    _is_output_muted = muted;
    for (const auto& peer : _peers)
        peer->set_output_muted(muted);
}

void VoiceTransportWebRTC::set_output_volume(double linear)
{
    // Acts on the bus that all peers are given, so later ones are covered too. Without a mixer,
    // nothing happens.
    if (auto* mixer = find_service<Mixer>())
        mixer->bus(DEFAULT_PLAYBACK_BUS).set_volume(decibels(std::clamp(linear, 0.0, 1.0)));
}

Json VoiceTransportWebRTC::get_debug_info() const
{
    // Indexed by `TransmitMode`, so the order must match that enum.
    constexpr const char* MODES[] = {"OFF", "OPEN", "VOICE_ACTIVATED"};
    const auto rounded = [](double value, double step) { return std::round(value / step) * step; };
    Json peers = Json::object();
    for (const auto& peer : _peers)
        peers[peer->user_id] = peer->get_debug_info();
    return {{"backend", "webrtc"}, {"in_channel", _is_in_room}, {"room", _room_id},
        {"mic_capturing", _capture.is_active()}, {"mic_heard_signal", _capture.has_heard_signal()},
        {"transmit_mode", MODES[_transmit_mode]}, {"vad_open", _vad.is_open()},
        {"vad_threshold_db", rounded(_vad.threshold_db(), 0.1)},
        {"noise_floor_db", rounded(_vad.noise_floor_db(), 0.1)}, {"speaking", _is_speaking},
        {"input_level", rounded(_input_level, 0.01)}, {"frames_sent", _frames_sent}, {"cpu_usec", _busy_microseconds},
        {"output_muted", _is_output_muted}, {"ice_servers", _ice_servers.size()}, {"peers", peers}};
}
