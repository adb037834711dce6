#pragma once
#include "engine/images/image.h"
#include <filesystem>
#include <memory>
#include <vector>

/// Reads an Ogg Theora film with its Vorbis sound, piece by piece. Can be used on any thread, but only on one at a
/// time. Whatever the file contains, the worst result is that the film ends.
class FilmReader {
public:
    static constexpr int MOST_SIDE = 1920, MOST_PIXELS = 1920 * 1088, MOST_FRAMES_A_SECOND = 60;

    /// Returns null if the file isn't a film or exceeds these limits.
    static std::unique_ptr<FilmReader> open(const std::filesystem::path& file);
    ~FilmReader();

    int width() const { return _width; }
    int height() const { return _height; }
    double frames_a_second() const { return _frames_a_second; }
    /// The length according to the file, or 0 if it gives none.
    double seconds() const { return _seconds; }
    int sound_rate() const { return _sound_rate; } ///< in hertz; 0: a silent film
    int sound_channels() const { return _sound_channels; }

    struct Frame {
        double from = 0; ///< when it is due, in seconds since the film's beginning
        Image picture;
    };
    struct Portion {
        std::vector<Frame> frames;
        std::vector<float> sound; ///< interleaved channels
        bool is_over = false; ///< there are no more frames
    };
    /// Returns the next frames, and the sound until a second after `now`, which is the position in seconds. Frames that
    /// end before `now` are left out, except for the last one.
    Portion read(double now, int most_frames);

private:
    struct Streams;

    FilmReader();
    bool _read_headers();
    bool _prepare_pictures();
    void _prepare_sound();
    double _read_length(const std::filesystem::path& file) const;
    bool _decode_frame();
    Image _picture() const;
    void _read_sound(double until, std::vector<float>& sound);

    const std::unique_ptr<Streams> _streams;
    int _width = 0, _height = 0, _sound_rate = 0, _sound_channels = 0;
    double _frames_a_second = 0, _seconds = 0;
    std::int64_t _frames_read = 0, _sound_read = 0;
    bool _has_picture = false;
};
