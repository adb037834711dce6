#pragma once
#include <filesystem>
#include <memory>
#include <span>

struct OggVorbis_File;

/// Reads an Ogg Vorbis file piece by piece.
class VorbisReader {
public:
    /// Returns null if the file can't be read as Ogg Vorbis.
    static std::unique_ptr<VorbisReader> open(const std::filesystem::path& file);
    ~VorbisReader();

    int rate() const { return _rate; }
    int channels() const { return _channels; }
    int length() const { return _length; } ///< in frames
    /// Fills `samples` with interleaved channels, or a part of it at the end of the file. Returns the number of frames.
    /// 0: the file is over, or damaged from here on.
    int read(std::span<float> samples);

private:
    VorbisReader() = default;

    std::unique_ptr<OggVorbis_File> _file;
    int _rate = 0, _channels = 0, _length = 0;
};
