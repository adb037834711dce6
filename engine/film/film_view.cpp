/*
 * Decodes a film a few frames ahead on a worker and shows each picture when the tree's clock
 * reaches its time. `play` starts a task that opens the file, then keeps `_frames` and the sound
 * stream filled; the first frames to arrive start the clock. From then on `process` takes due
 * frames off the queue, until it is empty after the last read or the film's stated length is
 * reached.
 */
#include "engine/film/film_view.h"
#include "engine/gpu/texture.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"

static constexpr int FRAMES_AHEAD = 6;

void FilmView::play(std::filesystem::path file)
{
    stop();
    _reading = _play(std::move(file));
}

void FilmView::stop()
{
    // The task uses `_reader`, so it is cancelled before that is cleared. A read on the worker
    // holds its own reference to the reader.
    _reading.cancel();
    _player.stop();
    _player.set_volume(0); // a pause has silenced it
    _reader = nullptr;
    _sound = nullptr;
    _frames.clear();
    _began_at = _paused_at = 0;
    _is_read = _has_ended = _begins_paused = false;
    set_process(false);
    set_texture(nullptr);
}

Task<> FilmView::_play(std::filesystem::path file)
{
    _reader = co_await service<Worker>().run([file] { return std::shared_ptr(FilmReader::open(file)); });
    if (!_reader)
        co_return;
    if (_reader->sound_rate() > 0)
        _sound = std::make_shared<SoundStream>(_reader->sound_rate(), _reader->sound_channels(), 4);
    co_await BoundTask(_read_on());
}

Task<> FilmView::_read_on()
{
    while (!_is_read) {
        const int missing = FRAMES_AHEAD - int(_frames.size());
        // While the queue is full, it is checked once a frame. A pause thus also halts the
        // decoding, as `process` then takes nothing.
        if (missing <= 0) {
            co_await next_frame();
            continue;
        }
        FilmReader::Portion portion = co_await service<Worker>().run(
            [reader = _reader, now = position(), missing] { return reader->read(now, missing); });
        std::ranges::move(portion.frames, std::back_inserter(_frames));
        if (_sound)
            _sound->write(portion.sound);
        _is_read = portion.is_over;
        if (_began_at == 0 && !_frames.empty())
            _begin();
    }
    if (_sound)
        _sound->finish();
}

void FilmView::_begin()
{
    _began_at = tree().clock().microseconds();
    if (_sound) {
        _player.set_halts_when_silent(true);
        _player.play(_sound);
    }
    set_process(true);
    // Comes before the pause below, because `process` does nothing while paused and the first
    // picture would not appear.
    process(0);
    if (std::exchange(_begins_paused, false))
        set_paused(true);
}

double FilmView::position() const
{
    if (_began_at == 0)
        return 0;
    const std::int64_t now = _paused_at > 0 ? _paused_at : tree().clock().microseconds();
    return double(now - _began_at) / 1e6;
}

void FilmView::process(double)
{
    if (_paused_at > 0)
        return;
    const double now = position();
    // A frame is dropped once its successor is due: at 1.0 s, of frames from 0.90, 0.95 and 1.05,
    // the second is shown.
    while (_frames.size() > 1 && _frames[1].from <= now)
        _frames.pop_front();
    if (!_frames.empty() && _frames.front().from <= now) {
        _show(_frames.front().picture);
        _frames.pop_front();
    }
    const bool is_past_its_length = length() > 0 && now >= length();
    if (!(_is_read && _frames.empty()) && !is_past_its_length)
        return;
    _reading.cancel();
    _paused_at = tree().clock().microseconds();
    _has_ended = true;
    set_process(false);
    ended.emit();
}

void FilmView::_show(const Image& picture)
{
    if (has_picture())
        texture()->update(picture);
    else
        set_texture(std::make_shared<Texture>(picture));
    queue_redraw();
}

void FilmView::set_paused(bool paused)
{
    if (_began_at == 0)
        _begins_paused = paused && is_reading();
    if (_began_at == 0 || _has_ended || paused == (_paused_at > 0))
        return;
    const std::int64_t now = tree().clock().microseconds();
    // Moves the start by the length of the pause: begun at 10 s, paused at 12 and resumed at 15,
    // it becomes 13, and the position is still 2.
    if (!paused)
        _began_at += now - _paused_at;
    _paused_at = paused ? now : 0;
    _player.set_volume(paused ? SILENT_DB : 0); // it halts when silent
}

void FilmView::set_volume(double decibels)
{
    if (auto* mixer = find_service<Mixer>()) {
        mixer->bus("Film").set_muted(decibels <= SILENT_DB);
        mixer->bus("Film").set_volume(decibels);
    }
}
