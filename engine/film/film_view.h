#pragma once
#include "engine/film/film_reader.h"
#include "engine/sound/sound_player.h"
#include "engine/ui/widgets/picture.h"
#include <deque>

/// Shows an Ogg Theora film, and plays its sound on a bus of its own.
///
/// The film is read ahead on another thread. If the device is too slow to show all frames, some are skipped.
class FilmView : public Picture {
public:
    FilmView() : Picture(nullptr, COVER) { }

    /// The first picture appears some frames later. None appears if the file isn't a film.
    void play(std::filesystem::path file);
    void stop();
    void set_paused(bool paused);
    /// In decibels. At SILENT_DB, the film continues without sound.
    void set_volume(double decibels);

    /// True from `play` until the whole file has been read. If there is no picture by then, the file isn't a film.
    bool is_reading() const { return _reading.is_running(); }
    bool has_picture() const { return texture() != nullptr; }
    double position() const; ///< in seconds
    double length() const { return _reader ? _reader->seconds() : 0; } ///< 0: unknown
    /// The film is over. Its last picture stays.
    Signal<> ended;

protected:
    void process(double) override;
    void leave() override { stop(); }

private:
    Task<> _play(std::filesystem::path file);
    Task<> _read_on();
    void _begin();
    void _show(const Image& picture);

    std::shared_ptr<FilmReader> _reader;
    Task<> _reading;
    std::deque<FilmReader::Frame> _frames; ///< not shown yet
    std::shared_ptr<SoundStream> _sound;
    SoundPlayer _player{"Film"};
    std::int64_t _began_at = 0, _paused_at = 0; ///< in microseconds; 0: not started, not paused
    bool _is_read = false; ///< `_frames` holds the last frames of the film
    bool _has_ended = false;
    bool _begins_paused = false; ///< it was paused before its first picture was there
};
