/*
 * Encodes small Ogg files with Theora video and, if wanted, Vorbis sound, entirely in memory.
 * MadeFilm holds the wishes, and its `make` passes a copy to a FilmMaker, which does the encoding.
 * Packets go into one Ogg stream for the film and one for the sound, and `_write` moves their
 * finished pages to the result. The headers of both streams come first, then all frames, then all
 * of the sound.
 */
#pragma once
#include <cmath>
#include <string>
#include <theora/theoraenc.h>
#include <vorbis/vorbisenc.h>

/// Creates films for tests: each frame is grey and slightly lighter than the one before, and the sound is a tone.
struct MadeFilm {
    int width = 64, height = 48, frames = 30, frames_a_second = 30;
    int sound_rate = 48'000; ///< 0 for no sound

    // Goes from 30 to 225 and starts again every 40 frames: frame 39 has 225, frame 40 has 30.
    // That stays within the video range of 16 to 235.
    static int grey_of(int frame) { return 30 + frame * 5 % 200; }
    /// Returns the content of the file.
    std::string make() const;
};

// Inherits the wishes so that they can be used like its own fields. The encoders are set up by the
// `_begin` methods and released by the `_add` methods, so these must be called in pairs.
class FilmMaker : MadeFilm {
public:
    explicit FilmMaker(const MadeFilm& wishes) : MadeFilm(wishes) { }

    std::string make()
    {
        _file.clear();
        ogg_stream_state film, sound;
        // The serial numbers tell the two streams apart within the file, so they must differ.
        ogg_stream_init(&film, 1);
        ogg_stream_init(&sound, 2);
        _begin_film(film);
        if (sound_rate > 0)
            _begin_sound(sound);
        // Flushes the remaining headers, so that the first frame and the first sound start on new
        // pages. Without sound, the second call finds nothing to write.
        _write(film, true);
        _write(sound, true);
        for (int frame = 0; frame < frames; frame++)
            _add_frame(film, frame);
        _write(film, true);
        if (sound_rate > 0)
            _add_sound(sound);
        _write(sound, true);
        ogg_stream_clear(&film);
        ogg_stream_clear(&sound);
        return _file;
    }

private:
    void _write(ogg_stream_state& stream, bool all)
    {
        ogg_page page;
        // Flushing also gives out a page that is not full yet. `ogg_stream_pageout` waits until
        // enough data has gathered.
        while (all ? ogg_stream_flush(&stream, &page) : ogg_stream_pageout(&stream, &page)) {
            _file.append(reinterpret_cast<const char*>(page.header), std::size_t(page.header_len));
            _file.append(reinterpret_cast<const char*>(page.body), std::size_t(page.body_len));
        }
    }

    // The first packet of each stream gets a page of its own, before all other pages.
    void _begin_film(ogg_stream_state& stream)
    {
        th_info info;
        th_info_init(&info);
        // Theora needs frame sizes that are multiples of 16, so they are rounded up: 60 becomes 64
        // and 44 becomes 48. The picture size below keeps the real values, and players cut off the
        // rest.
        info.frame_width = std::uint32_t((width + 15) & ~15);
        info.frame_height = std::uint32_t((height + 15) & ~15);
        info.pic_width = std::uint32_t(width);
        info.pic_height = std::uint32_t(height);
        info.fps_numerator = std::uint32_t(frames_a_second);
        info.fps_denominator = 1;
        info.pixel_fmt = TH_PF_420;
        info.quality = 48;
        _encoder = th_encode_alloc(&info);
        th_info_clear(&info);
        th_comment comment;
        th_comment_init(&comment);
        ogg_packet packet;
        for (bool is_first = true; th_encode_flushheader(_encoder, &comment, &packet) > 0; is_first = false) {
            ogg_stream_packetin(&stream, &packet);
            if (is_first)
                _write(stream, true);
        }
        th_comment_clear(&comment);
    }

    void _add_frame(ogg_stream_state& stream, int frame)
    {
        const std::size_t across = std::size_t((width + 15) & ~15), down = std::size_t((height + 15) & ~15);
        // Colour has half the resolution in both directions, hence a quarter of the pixels: 64 ×
        // 48 gives 3072 and 768. 128 is the neutral value, which makes the picture grey.
        std::string light(across * down, char(grey_of(frame))), color(across * down / 4, char(128));
        const auto plane = [](std::string& pixels, std::size_t across, std::size_t down) {
            return th_img_plane{int(across), int(down), int(across), reinterpret_cast<unsigned char*>(pixels.data())};
        };
        // Both colour planes can share one buffer because their content is the same.
        th_ycbcr_buffer planes = {
            plane(light, across, down), plane(color, across / 2, down / 2), plane(color, across / 2, down / 2)};
        th_encode_ycbcr_in(_encoder, planes);
        ogg_packet packet;
        // The last frame has to be announced, so that its packet marks the end of the stream.
        while (th_encode_packetout(_encoder, frame == frames - 1, &packet) > 0)
            ogg_stream_packetin(&stream, &packet);
        _write(stream, false);
        if (frame == frames - 1)
            th_encode_free(_encoder);
    }

    void _begin_sound(ogg_stream_state& stream)
    {
        vorbis_info_init(&_sound);
        vorbis_encode_init_vbr(&_sound, 1, sound_rate, 0.2f);
        vorbis_analysis_init(&_analysis, &_sound);
        vorbis_block_init(&_analysis, &_block);
        vorbis_comment comment;
        vorbis_comment_init(&comment);
        ogg_packet headers[3];
        vorbis_analysis_headerout(&_analysis, &comment, &headers[0], &headers[1], &headers[2]);
        for (ogg_packet& header : headers) {
            ogg_stream_packetin(&stream, &header);
            // True for the first header only, since the loop walks through the array by reference.
            if (&header == headers)
                _write(stream, true);
        }
        vorbis_comment_clear(&comment);
    }

    void _add_sound(ogg_stream_state& stream)
    {
        constexpr float PITCH = 440, FULL_TURN = 6.2832f;
        // Makes the sound as long as the film: 48,000 * 30 / 30 is 48,000 samples, or one second.
        const int count = sound_rate * frames / frames_a_second;
        float** samples = vorbis_analysis_buffer(&_analysis, count);
        for (int i = 0; i < count; i++)
            samples[0][i] = 0.5f * std::sin(float(i) / float(sound_rate) * PITCH * FULL_TURN);
        vorbis_analysis_wrote(&_analysis, count);
        // Writing zero samples tells the encoder that the sound is over. Without it, the last
        // blocks would not come out.
        vorbis_analysis_wrote(&_analysis, 0);
        ogg_packet packet;
        // Each block is analysed and handed to the bitrate management, which then gives out the
        // finished packets.
        while (vorbis_analysis_blockout(&_analysis, &_block) == 1) {
            vorbis_analysis(&_block, nullptr);
            vorbis_bitrate_addblock(&_block);
            while (vorbis_bitrate_flushpacket(&_analysis, &packet))
                ogg_stream_packetin(&stream, &packet);
        }
        // Released in the reverse order of their creation, because each one refers to the next.
        vorbis_block_clear(&_block);
        vorbis_dsp_clear(&_analysis);
        vorbis_info_clear(&_sound);
    }

    std::string _file;
    th_enc_ctx* _encoder = nullptr;
    vorbis_info _sound;
    vorbis_dsp_state _analysis;
    vorbis_block _block;
};

inline std::string MadeFilm::make() const
{
    return FilmMaker(*this).make();
}
