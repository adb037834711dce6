/*
 * Runs the connection to one other player: negotiates it, plays the received voice and sends
 * packets. Descriptions and candidates leave through `signal_out`, and the answers come in through
 * the `handle_` methods. Voice packets go from `_receive()` into the jitter buffer, from where
 * `poll()` moves them to the sound stream and detects speaking. `poll()` also sends collected
 * candidates and ends speaking after a pause, so neither happens without it. Small messages on the
 * control channel tell the other side about the microphone and deafness.
 */
#include "game/talk/voice_transport/voice_peer.h"
#include "engine/scene/tree.h"

static std::int64_t _now()
{
    return Tree::current().clock().milliseconds();
}

// The comparison uses `this->user_id`, because the parameter of that name has been moved from.
// This relies on `user_id` being declared before `is_offerer`. As both devices compare the same
// two ids the other way round, exactly one of them offers.
VoicePeer::VoicePeer(PeerConnections& connections, std::string user_id, const std::string& self_user_id,
    Json ice_servers, std::string bus_name)
    : user_id(std::move(user_id)),
      is_offerer(self_user_id < this->user_id),
      _connections(connections),
      _ice_servers(std::move(ice_servers)),
      _playback(std::move(bus_name))
{
}

VoicePeer::~VoicePeer()
{
    cut_ties();
}

// Connecting --------------------------------------------------------------------------------------------------------

bool VoicePeer::_connect()
{
    constexpr std::size_t MOST_CANDIDATES = 64;
    // Replaces the connection of an earlier attempt. What belonged to that one is reset below, so
    // that its candidates aren't mixed with the new ones.
    _connection = _connections.make(_ice_servers);
    if (!_connection) {
        set_state(State::FAILED);
        return false;
    }
    _connection->described.connect(this,
        [this](const std::string& type, const std::string& sdp) { signal_out.emit(user_id, type, {{"sdp", sdp}}); });
    // The first candidate of a batch sets the time for sending, and those of the next 150
    // milliseconds go along. Each is an array of media id, index and line, which is the form
    // `handle_ice()` expects.
    _connection->candidate_found.connect(this, [this](const PeerConnection::Candidate& found) {
        if (_own_candidates.empty())
            _send_candidates_at = _now() + ICE_BATCH_MS;
        if (_own_candidates.size() < MOST_CANDIDATES)
            _own_candidates.push_back({found.media_id, found.media_index, found.line});
    });
    _connection->state_changed.connect(this, &VoicePeer::_on_connection_changed);
    _connection->received.connect(this, &VoicePeer::_receive);
    _is_described = _has_sent_info = false;
    _early_candidates.clear();
    _own_candidates.clear();
    attempts++;
    negotiation_started_ms = _now();
    set_state(State::CONNECTING);
    return true;
}

bool VoicePeer::start_offer()
{
    if (!_connect())
        return false;
    _connection->make_offer();
    return true;
}

// Each offer starts a new connection, even if there is one already. If `_connect()` fails, it has
// set the state itself.
void VoicePeer::handle_offer(const std::string& sdp)
{
    if (_connect() && !_take_description("offer", sdp))
        set_state(State::FAILED);
}

void VoicePeer::handle_answer(const std::string& sdp)
{
    if (_connection && !_is_described)
        _take_description("answer", sdp); // if it answers an earlier offer, the right one follows
}

// Candidates can only be used once the description is known, so those that came earlier are added
// now. If the description is refused, they stay queued.
bool VoicePeer::_take_description(const char* type, const std::string& sdp)
{
    if (!_connection->set_remote_description(type, sdp))
        return false;
    _is_described = true;
    for (const auto& candidate : std::exchange(_early_candidates, {}))
        _connection->add_candidate(candidate);
    return true;
}

// Entries of the wrong form are skipped one by one, without losing the others. A missing media id
// becomes "", and an index that isn't a whole number becomes 0.
void VoicePeer::handle_ice(const Json& candidates)
{
    for (const Json& entry : candidates)
        if (entry.is_array() && entry.size() == 3 && entry[2].is_string())
            _add_candidate({entry[0].is_string() ? entry[0].get<std::string>() : "",
                int(whole_number(entry[1]).value_or(0)), entry[2].get<std::string>()});
}

void VoicePeer::_add_candidate(const PeerConnection::Candidate& candidate)
{
    constexpr std::size_t MOST_EARLY = 64;
    if (_connection && _is_described)
        _connection->add_candidate(candidate);
    else if (_early_candidates.size() < MOST_EARLY)
        _early_candidates.push_back(candidate);
}

void VoicePeer::_send_candidates()
{
    // The list is emptied before the signal is emitted, so the next candidate begins a new batch
    // with its own delay.
    if (!_own_candidates.empty() && _now() >= _send_candidates_at)
        signal_out.emit(user_id, "ice", {{"c", std::exchange(_own_candidates, Json::array())}});
}

void VoicePeer::_on_connection_changed()
{
    switch (_connection->state()) {
    case PeerConnection::NEW:
    case PeerConnection::CONNECTING:
        return set_state(State::CONNECTING);
    case PeerConnection::CONNECTED:
        // A connection without open channels can't carry voice yet, so it still counts as
        // connecting.
        set_state(_connection->has_channels() ? State::CONNECTED : State::CONNECTING);
        // Makes up for a `send_info()` that came before the channels were open.
        if (_own_info && !_has_sent_info)
            send_info(*_own_info);
        return;
    case PeerConnection::FAILED:
        return set_state(State::FAILED);
    default:
        set_state(State::DISCONNECTED);
    }
}

// Setting the same state again changes nothing, so `state_since_ms` keeps the time at which the
// state began. The fields are updated before the signal, so handlers see the new state.
void VoicePeer::set_state(State next)
{
    if (state == next)
        return;
    state = next;
    state_since_ms = _now();
    if (next == State::CONNECTED) {
        attempts = 0;
        gave_up = false;
    }
    state_changed.emit(user_id, next);
}

void VoicePeer::close()
{
    _connection = nullptr;
    _stop_playing();
    set_state(State::DISCONNECTED);
}

// Receiving ---------------------------------------------------------------------------------------------------------

void VoicePeer::_receive(PeerConnection::Channel channel, const std::string& packet)
{
    if (channel == PeerConnection::CONTROL)
        return _handle_info(packet);
    // Counts muted and invalid packets too. While muted, packets are dropped before decoding, so
    // nothing old is queued when the sound comes back.
    stats.rx++;
    if (_is_muted || _is_output_muted)
        return;
    auto parsed = VoiceCodec::parse_packet(packet);
    if (!parsed) {
        stats.rx_bad++;
        return;
    }
    _jitter.push(parsed->seq, std::move(parsed->samples), parsed->flags, _now());
    audio_received.emit();
}

void VoicePeer::_handle_info(const std::string& text)
{
    const auto message = parse_json(text);
    if (!message || text_in(*message, "t") != "info")
        return;
    const Info info{bool_in(*message, "mic"), bool_in(*message, "deaf")};
    // Repeated messages don't emit a signal.
    if (info == remote_info)
        return;
    remote_info = info;
    info_changed.emit(user_id, info);
}

void VoicePeer::poll()
{
    if (_connection)
        _send_candidates();
    // Has to come before the check for silence, because a loud frame played now renews
    // `_voiced_at`.
    _play_received();
    if (speaking && _now() - _voiced_at > SPEAKING_RELEASE_MS)
        _stop_speaking();
}

/// Returns how many samples are left to play.
int VoicePeer::_samples_left()
{
    // Without subtracting these, the jitter buffer would count them as sound still to be heard,
    // and `left` might not reach 0. With 600 samples in the stream, 350 are left; with 200, none.
    constexpr int FADING_SAMPLES = 250; // kept by the mixer for fading out
    _playback.follow_time();
    // `_stream` is null until the first frame is played, so it is only read while playing.
    return _playback.is_playing() ? std::max(_stream->left() - FADING_SAMPLES, 0) : 0;
}

void VoicePeer::_play_received()
{
    const int left = _samples_left();
    const auto frames = _jitter.pull(left, _now());
    // While the jitter buffer is playing or the player counts as speaking, a short gap doesn't
    // stop the playback.
    if (frames.empty() && left == 0 && !_jitter.is_playing() && !speaking)
        _playback.stop(); // lets the sound device rest while nobody speaks
    for (const auto& frame : frames)
        _play(frame);
}

void VoicePeer::_play(const VoiceCodec::Samples& frame)
{
    if (!_playback.is_playing()) {
        _stream = std::make_shared<SoundStream>(VoiceCodec::SAMPLE_RATE, 1, GENERATOR_BUFFER_SEC);
        _playback.play(_stream);
    }
    // A frame that doesn't fit is dropped as a whole. The stream holds 8,000 samples, while the
    // jitter buffer stops handing out frames at 1,600, so there is normally room. The level is
    // measured in either case.
    if (_stream->room() >= int(frame.size()))
        _stream->write(frame);
    const double db = VoiceCodec::level_db(frame);
    if (db <= SPEAKING_DB)
        return;
    _voiced_at = _now();
    // Anything above -48 decibels gives more than 0.2 here, as (-48 + 60) / 60 = 0.2.
    level = VoiceCodec::db_to_meter(db);
    // Only the beginning is signalled. Later changes of the volume only show in `level`.
    if (!std::exchange(speaking, true))
        speaking_changed.emit(user_id, true, level);
}

// Can be called repeatedly: the signal is only emitted if the player was speaking.
void VoicePeer::_stop_speaking()
{
    level = 0;
    if (std::exchange(speaking, false))
        speaking_changed.emit(user_id, false, 0);
}

/// Stops at once, even if there is something left to play.
void VoicePeer::_stop_playing()
{
    _jitter.clear();
    _playback.stop();
    _stop_speaking();
}

void VoicePeer::set_muted(bool muted)
{
    _is_muted = muted;
    if (muted)
        _stop_playing();
}

void VoicePeer::set_output_muted(bool muted)
{
    _is_output_muted = muted;
    if (muted)
        _stop_playing();
}

// Sending -----------------------------------------------------------------------------------------------------------

bool VoicePeer::send_audio(std::string packet)
{
    // Such packets aren't counted as dropped, as nothing was tried.
    if (state != State::CONNECTED || _is_excluded)
        return false;
    const bool is_sent = _connection->send(PeerConnection::VOICE, std::move(packet));
    (is_sent ? stats.tx : stats.tx_dropped)++;
    return is_sent;
}

void VoicePeer::send_info(const Info& info)
{
    _own_info = info;
    // If the channels aren't open yet, the flag stays false, and `_on_connection_changed()` sends
    // the stored info later.
    _has_sent_info = _connection && _connection->has_channels();
    if (_has_sent_info)
        _connection->send(
            PeerConnection::CONTROL, to_text({{"t", "info"}, {"mic", info.mic && !_is_excluded}, {"deaf", info.deaf}}));
}

void VoicePeer::set_excluded(bool excluded)
{
    // The new value is stored before `send_info()` reads it. The other player is then told that
    // the microphone is off, or its real state again.
    if (std::exchange(_is_excluded, excluded) != excluded && _own_info)
        send_info(*_own_info);
}

Json VoicePeer::get_debug_info() const
{
    // Indexed by `state`, so the names must keep the order of the values in `PeerState`.
    constexpr const char* STATES[] = {"DISCONNECTED", "CONNECTING", "CONNECTED", "FAILED"};
    return {{"state", STATES[state]}, {"offerer", is_offerer}, {"attempts", attempts}, {"muted", _is_muted},
        {"speaking", speaking}, {"remote", {{"mic", remote_info.mic}, {"deaf", remote_info.deaf}}},
        {"jitter_frames", _jitter.queued_frames()}, {"lost", _jitter.concealed}, {"late", _jitter.dropped_late},
        {"stats", {{"rx", stats.rx}, {"rx_bad", stats.rx_bad}, {"tx", stats.tx}, {"tx_dropped", stats.tx_dropped}}}};
}
