#pragma once
#include <filesystem>
#include <memory>
#include <span>

struct OggVorbis_File;

/// Reads an Ogg Vorbis file piece by piece.
class VorbisReader {
public:
    /// Nothing when it cannot be read as such.
    static std::unique_ptr<VorbisReader> open(const std::filesystem::path& file);
    ~VorbisReader();

    int rate() const { return _rate; }
    int channels() const { return _channels; }
    int length() const { return _length; } ///< in frames
    /// Fills `samples`, less at the file's end; tells how many frames there were. 0: it is over, or damaged from here.
    int read(std::span<float> samples);

private:
    VorbisReader() = default;

    std::unique_ptr<OggVorbis_File> _file;
    int _rate = 0, _channels = 0, _length = 0;
};
