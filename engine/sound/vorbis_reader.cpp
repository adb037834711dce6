/*
 * Decodes Ogg Vorbis with libvorbisfile. open() accepts a file only if its format and length suit
 * the rest of the class; read() then continues where the last call ended and interleaves the
 * separate channels it gets.
 */
#include "engine/sound/vorbis_reader.h"
#include <algorithm>
#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

std::unique_ptr<VorbisReader> VorbisReader::open(const std::filesystem::path& file)
{
    auto opened = std::make_unique<OggVorbis_File>();
    if (ov_fopen(file.c_str(), opened.get()) != 0)
        return nullptr;
    std::unique_ptr<VorbisReader> reader(new VorbisReader);
    // From here on the reader owns the open file, so the early return below closes it through the
    // destructor.
    reader->_file = std::move(opened);
    const vorbis_info* info = ov_info(reader->_file.get(), -1);
    const ogg_int64_t length = ov_pcm_total(reader->_file.get(), -1);
    // A negative length is an error code. The upper limit lets the number of samples, at two
    // channels, still fit into an int.
    if (!info || info->rate <= 0 || info->channels < 1 || info->channels > 2 || length < 0 || length > INT32_MAX / 2)
        return nullptr;
    reader->_rate = int(info->rate);
    reader->_channels = info->channels;
    reader->_length = int(length);
    return reader;
}

VorbisReader::~VorbisReader()
{
    ov_clear(_file.get());
}

int VorbisReader::read(std::span<float> samples)
{
    const int wanted = int(samples.size()) / _channels;
    int done = 0;
    while (done < wanted) {
        float** channels = nullptr;
        // This may return fewer frames than asked for, hence the loop. A gap in the data is
        // skipped.
        const long count = ov_read_float(_file.get(), &channels, wanted - done, nullptr);
        if (count == OV_HOLE)
            continue;
        // A file may continue with another sound in another format. The game's own files never do.
        if (count <= 0 || ov_info(_file.get(), -1)->channels != _channels)
            break;
        for (int i = 0; i < count; i++, done++)
            for (int channel = 0; channel < _channels; channel++)
                samples[std::size_t(done * _channels + channel)] = channels[channel][i];
    }
    return done;
}
