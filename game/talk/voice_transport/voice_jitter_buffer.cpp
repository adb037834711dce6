/*
 * Queues received frames by packet number and hands them out in order. `push()` sorts out late and
 * repeated packets, and `pull()` decides when to start, wait or skip. `_next` links the two: it is
 * the number that `pull()` takes next and by which `push()` judges lateness.
 */
#include "game/talk/voice_transport/voice_jitter_buffer.h"
#include <algorithm>

using VoiceCodec::seq_diff;

// Needs at least one frame. The map's own order is wrong when numbers wrap: it puts 2 before
// 65535, although 65535 is older.
int VoiceJitterBuffer::_oldest() const
{
    const auto comes_before = [](const auto& a, const auto& b) { return seq_diff(a.first, b.first) < 0; };
    return std::ranges::min_element(_frames, comes_before)->first;
}

void VoiceJitterBuffer::clear()
{
    _frames.clear();
    _next = -1;
    _is_playing = _is_ended = false;
}

void VoiceJitterBuffer::push(int seq, Samples samples, int flags, std::int64_t now_ms)
{
    _pushed_at = now_ms;
    const int lead = _next < 0 ? 0 : seq_diff(seq, _next);
    if (std::abs(lead) > RESET_GAP)
        clear();
    else if (lead < 0 && _is_playing) {
        dropped_late++;
        return;
    }
    if (!_frames.try_emplace(seq, std::move(samples)).second)
        return;
    // Until playing starts, an earlier packet can still move the beginning back.
    if (_next < 0 || (lead < 0 && !_is_playing))
        _next = seq;
    _is_ended = _is_ended || flags & VoiceCodec::FLAG_END;
    while (int(_frames.size()) > MAX_QUEUED_FRAMES) {
        _frames.erase(_oldest());
        _next = _oldest();
        dropped_overflow++;
    }
}

std::vector<VoiceJitterBuffer::Samples> VoiceJitterBuffer::pull(int generator_fill_samples, std::int64_t now_ms)
{
    int fill = generator_fill_samples;
    if (_frames.empty()) {
        _is_playing = _is_playing && fill > 0;
        return {};
    }
    // The end flag lets a short utterance play that never reaches three frames.
    if (!_is_playing && int(_frames.size()) < PREBUFFER_FRAMES && !_is_ended && now_ms - _pushed_at < STALE_MS)
        return {};
    _is_playing = true;
    std::vector<Samples> ready;
    while (fill < TARGET_AHEAD_SAMPLES && !_frames.empty()) {
        auto frame = _frames.extract(_next);
        if (frame.empty()) {
            // With more than one frame still to play, there is time to wait. Otherwise, it goes on
            // with the oldest frame there is, and the whole gap counts once in `concealed`.
            if (fill > VoiceCodec::FRAME_SAMPLES)
                return ready; // the packet may still arrive
            _next = _oldest();
            concealed++;
            continue;
        }
        fill += int(frame.mapped().size());
        ready.push_back(std::move(frame.mapped()));
        _next = (_next + 1) & 65'535;
    }
    // The next utterance has to collect frames again before it starts.
    if (_frames.empty() && _is_ended)
        _is_playing = _is_ended = false;
    return ready;
}
