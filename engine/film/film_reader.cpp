/*
 * Decodes an Ogg film with Theora pictures and optional Vorbis sound, a portion at a time. Opening
 * reads the headers, sets up the decoders and finds the length, in this order, as each step uses
 * the results of the one before. Later, `read` decodes frames up to the current time and sound
 * somewhat beyond it. Both take packets from a single pass through the file: a page that belongs
 * to the other stream is queued there until that stream needs it.
 */
#include "engine/film/film_reader.h"
#include <algorithm>
#include <bit>
#include <fstream>
#include <theora/theoradec.h>
#include <vorbis/codec.h>

namespace {

// Reads a tree from its root, left branch first. A 1 bit is a leaf, followed by its 5-bit value; a
// 0 bit is a fork with two subtrees. So a fork with two leaves takes 1 + 6 + 6 = 13 bits. The
// depth limit ends the recursion on a long run of zeros, which would never reach a leaf to count.
bool is_tree(oggpack_buffer& bits, int& leaves, int depth = 0)
{
    constexpr int MOST_LEAVES = 32, DEEPEST = 32, LEAF_BITS = 5;
    const long is_leaf = oggpackB_read1(&bits); // -1 beyond the end
    if (is_leaf < 0 || depth > DEEPEST)
        return false;
    if (is_leaf)
        return ++leaves <= MOST_LEAVES && oggpackB_read(&bits, LEAF_BITS) >= 0;
    return is_tree(bits, leaves, depth + 1) && is_tree(bits, leaves, depth + 1);
}

/// True if a film's last header is complete. The library of Debian 13 frees memory twice if the Huffman trees in it are
/// damaged, so it must never get such a header. The quantization tables come before the trees and are skipped.
bool is_whole(const ogg_packet& header)
{
    constexpr int NAME_BITS = 56, LEVELS = 64, MATRIX_BITS = 64 * 8, SCALES = 6;
    oggpack_buffer bits;
    oggpackB_readinit(&bits, header.packet, int(header.bytes));
    // Beyond the end the library returns -1, which becomes 0 here so that sizes and loop steps
    // stay valid. The shortage isn't lost: later reads fail as well, and is_tree then rejects the
    // header.
    const auto read = [&bits](int count) { return std::max(0, int(oggpackB_read(&bits, count))); };
    oggpackB_adv(&bits, NAME_BITS);
    // A width comes first, then 64 values of that width: 5 means 320 bits to skip. The next two
    // tables store their width less one, so 9 means 640 bits.
    oggpackB_adv(&bits, LEVELS * read(3));
    oggpackB_adv(&bits, LEVELS * (read(4) + 1));
    oggpackB_adv(&bits, LEVELS * (read(4) + 1));
    // The number of matrices is stored less one. A value of 2 means three matrices, whose indices
    // 0 to 2 take 2 bits.
    const int last_matrix = read(9), matrix_name_bits = std::bit_width(unsigned(last_matrix));
    oggpackB_adv(&bits, (last_matrix + 1) * MATRIX_BITS);
    for (int scale = 0; scale < SCALES; scale++) {
        if (scale > 0 && !read(1)) { // the same as an earlier one
            oggpackB_adv(&bits, scale < SCALES / 2 ? 0 : 1);
            continue;
        }
        oggpackB_adv(&bits, matrix_name_bits);
        // Each range stores its length less one, in just enough bits for the levels that remain,
        // then the matrix at its end. At level 0, up to 62 may follow, so 6 bits are read; a
        // stored 62 leads to level 63 and ends the loop.
        for (int level = 0; level < LEVELS - 1;) {
            level += read(std::bit_width(unsigned(LEVELS - 2 - level))) + 1;
            oggpackB_adv(&bits, matrix_name_bits);
        }
    }
    for (int tree = 0, leaves = 0; tree < TH_NHUFFMAN_TABLES; tree++, leaves = 0)
        if (!is_tree(bits, leaves))
            return false;
    return true;
}

}

/// The state of the Ogg, Theora and Vorbis libraries for an open film.
struct FilmReader::Streams {
    explicit Streams()
    {
        ogg_sync_init(&pages);
        th_info_init(&film);
        th_comment_init(&film_comment);
        vorbis_info_init(&sound);
        vorbis_comment_init(&sound_comment);
    }
    Streams(const Streams&) = delete;
    // The sound decoder refers to `sound`, so it is cleared before it. The packet streams are
    // cleared without a look at `has_sound`, which may have become false after the stream was
    // taken over; clearing an all-zero stream does nothing.
    ~Streams()
    {
        if (has_sound_decoder) {
            vorbis_block_clear(&sound_block);
            vorbis_dsp_clear(&sound_decoder);
        }
        if (decoder)
            th_decode_free(decoder);
        if (setup)
            th_setup_free(setup);
        for (ogg_stream_state* stream : {&film_packets, &sound_packets})
            ogg_stream_clear(stream);
        vorbis_comment_clear(&sound_comment);
        vorbis_info_clear(&sound);
        th_comment_clear(&film_comment);
        th_info_clear(&film);
        ogg_sync_clear(&pages);
    }

    // Returns false at the end of the file. The page points into the buffer of `pages`, so it must
    // be passed on before the next page is fetched.
    bool next_page(ogg_page& page)
    {
        constexpr long PART = 32 * 1024;
        int found = 0;
        while ((found = ogg_sync_pageout(&pages, &page)) != 1) {
            if (found < 0)
                continue; // skipped bytes that belong to no page
            char* room = ogg_sync_buffer(&pages, PART);
            if (!room)
                return false;
            file.read(room, PART);
            if (file.gcount() <= 0)
                return false;
            ogg_sync_wrote(&pages, long(file.gcount()));
        }
        return true;
    }
    /// Adds the page to the stream that it belongs to. Pages of other streams are ignored.
    void add_page(ogg_page& page)
    {
        const int serial = ogg_page_serialno(&page);
        if (has_film && serial == film_packets.serialno)
            ogg_stream_pagein(&film_packets, &page);
        else if (has_sound && serial == sound_packets.serialno)
            ogg_stream_pagein(&sound_packets, &page);
    }
    // Fetches pages until this stream has a complete packet. A gap in the data is skipped, not
    // treated as the end. The packet points into the stream's memory and is valid only until the
    // next one is taken.
    bool next_packet(ogg_stream_state& stream, ogg_packet& packet)
    {
        ogg_page page;
        int found = 0;
        while ((found = ogg_stream_packetout(&stream, &packet)) != 1)
            if (found == 0) { // below 0: data is missing before the next packet
                if (!next_page(page))
                    return false;
                add_page(page);
            }
        return true;
    }
    /// Takes the first page of a stream, which shows whether it is the film, its sound or something else.
    void add_stream(ogg_page& page)
    {
        ogg_stream_state stream{};
        ogg_packet packet;
        if (ogg_stream_init(&stream, ogg_page_serialno(&page)) != 0)
            return;
        const bool has_begun = ogg_stream_pagein(&stream, &page) == 0 && ogg_stream_packetout(&stream, &packet) == 1;
        // Copying the struct hands over its buffers, so `stream` is cleared only if nobody took
        // it. The first packet is used up here, which is why _read_headers goes on with the
        // second.
        if (has_begun && !has_film && th_decode_headerin(&film, &film_comment, &setup, &packet) > 0) {
            film_packets = stream;
            has_film = true;
        } else if (has_begun && !has_sound && vorbis_synthesis_headerin(&sound, &sound_comment, &packet) == 0) {
            sound_packets = stream;
            has_sound = true;
        } else
            ogg_stream_clear(&stream);
    }

    std::ifstream file;
    ogg_sync_state pages{};

    bool has_film = false;
    ogg_stream_state film_packets{};
    th_info film{};
    th_comment film_comment{};
    th_setup_info* setup = nullptr;
    th_dec_ctx* decoder = nullptr;

    bool has_sound = false, has_sound_decoder = false;
    ogg_stream_state sound_packets{};
    vorbis_info sound{};
    vorbis_comment sound_comment{};
    vorbis_dsp_state sound_decoder{};
    vorbis_block sound_block{};
};

FilmReader::FilmReader() : _streams(std::make_unique<Streams>()) { }
FilmReader::~FilmReader() = default;

// ---------------------------------------------------------------------------------------------------------------------
// Headers

std::unique_ptr<FilmReader> FilmReader::open(const std::filesystem::path& file)
{
    std::unique_ptr<FilmReader> reader(new FilmReader);
    reader->_streams->file.open(file, std::ios::binary);
    if (!reader->_read_headers() || !reader->_prepare_pictures())
        return nullptr;
    reader->_prepare_sound();
    reader->_seconds = reader->_read_length(file);
    return reader;
}

/// Reads the first page of each stream, then two more packets per stream, which describe how to decode it.
bool FilmReader::_read_headers()
{
    constexpr int MOST_STREAMS = 16;
    Streams& streams = *_streams;
    ogg_page page;
    for (int found = 0; streams.next_page(page); found++) {
        // The first pages of all streams come before any other page. The page that ends this part
        // already holds further data, so it must be queued, too.
        if (!ogg_page_bos(&page)) {
            streams.add_page(page);
            break;
        }
        if (found == MOST_STREAMS)
            return false;
        streams.add_stream(page);
    }
    if (!streams.has_film)
        return false;
    ogg_packet packet;
    // is_whole must come before th_decode_headerin in this condition, so that the library doesn't
    // see a third header that fails the test. A result of 0 would mean picture data instead of a
    // header.
    for (int header = 1; header < 3; header++)
        if (!streams.next_packet(streams.film_packets, packet) || (header == 2 && !is_whole(packet))
            || th_decode_headerin(&streams.film, &streams.film_comment, &streams.setup, &packet) <= 0)
            return false;
    // Faulty sound headers don't reject the film; it is then played without sound.
    for (int header = 1; header < 3 && streams.has_sound; header++)
        streams.has_sound = streams.next_packet(streams.sound_packets, packet)
            && vorbis_synthesis_headerin(&streams.sound, &streams.sound_comment, &packet) == 0;
    return true;
}

bool FilmReader::_prepare_pictures()
{
    const th_info& film = _streams->film;
    // Theora frames have sides in multiples of 16, so a picture 1080 high needs a frame of 1088.
    // The extra 15 leave room for this rounding.
    const auto fits = [](std::uint32_t width, std::uint32_t height) {
        return width > 0 && height > 0 && width <= MOST_SIDE + 15u && height <= MOST_SIDE + 15u
            && width * height <= std::uint32_t(MOST_PIXELS);
    };
    // _picture relies on the visible part lying within the frame, as it reads the planes without
    // further checks. The zero tests protect the division below.
    if (!fits(film.frame_width, film.frame_height) || !fits(film.pic_width, film.pic_height)
        || film.pic_x + film.pic_width > film.frame_width || film.pic_y + film.pic_height > film.frame_height
        || film.pixel_fmt == TH_PF_RSVD || film.fps_numerator == 0 || film.fps_denominator == 0)
        return false;
    _frames_a_second = double(film.fps_numerator) / film.fps_denominator;
    if (_frames_a_second < 1 || _frames_a_second > MOST_FRAMES_A_SECOND)
        return false;
    _width = int(film.pic_width);
    _height = int(film.pic_height);
    _streams->decoder = th_decode_alloc(&film, _streams->setup);
    return _streams->decoder != nullptr;
}

void FilmReader::_prepare_sound()
{
    constexpr int LEAST_RATE = 8000, MOST_RATE = 192'000;
    Streams& streams = *_streams;
    const vorbis_info& sound = streams.sound;
    if (!streams.has_sound || sound.channels < 1 || sound.channels > 2 || sound.rate < LEAST_RATE
        || sound.rate > MOST_RATE || vorbis_synthesis_init(&streams.sound_decoder, &streams.sound) != 0)
        return;
    vorbis_block_init(&streams.sound_decoder, &streams.sound_block);
    streams.has_sound_decoder = true;
    _sound_rate = int(sound.rate);
    _sound_channels = sound.channels;
}

/// Computes the film's length from the number of the last frame, which is in its last page.
double FilmReader::_read_length(const std::filesystem::path& file) const
{
    constexpr std::size_t TAIL = 128 * 1024, HEADER = 27, PLACE = 6, SERIAL = 14;
    std::ifstream stream(file, std::ios::binary | std::ios::ate);
    const auto size = std::size_t(std::max<std::streamoff>(stream.tellg(), 0));
    std::string tail(std::min(size, TAIL), '\0');
    stream.seekg(std::streamoff(size - tail.size()));
    stream.read(tail.data(), std::streamsize(tail.size()));
    // The numbers are stored with the lowest byte first, so the loop starts at the highest: the
    // bytes 1, 2 give 2 * 256 + 1 = 513.
    const auto number_at = [&](std::size_t place, int bytes) {
        std::uint64_t number = 0;
        for (int i = bytes; i-- > 0;)
            number = number << 8 | std::uint8_t(tail[place + std::size_t(i)]);
        return number;
    };
    // Searches backwards, as pages of sound may follow the film's last page. At place 0 the search
    // must stop, because `page - 1` would wrap around and start at the end again. Pages in which
    // no packet ends have a negative granule and are passed over. Frames count from 0, so a last
    // frame 299 at 30 frames a second gives 10 seconds. Without a match the length is 0.
    for (std::size_t page = tail.rfind("OggS"); page != tail.npos;
        page = page == 0 ? tail.npos : tail.rfind("OggS", page - 1))
        if (page + HEADER <= tail.size() && int(number_at(page + SERIAL, 4)) == _streams->film_packets.serialno)
            if (const auto granule = std::int64_t(number_at(page + PLACE, 8)); granule >= 0)
                return double(th_granule_frame(_streams->decoder, granule) + 1) / _frames_a_second;
    return 0;
}

// ---------------------------------------------------------------------------------------------------------------------
// Frames and sound

bool FilmReader::_decode_frame()
{
    ogg_packet packet;
    if (!_streams->next_packet(_streams->film_packets, packet))
        return false;
    // After a damaged packet, the previous picture stays.
    _has_picture |= th_decode_packetin(_streams->decoder, &packet, nullptr) == 0;
    // Damaged packets count as well, so the times of later frames stay right.
    _frames_read++;
    return true;
}

Image FilmReader::_picture() const
{
    const th_info& film = _streams->film;
    th_ycbcr_buffer planes;
    Image picture(_width, _height);
    if (th_decode_ycbcr_out(_streams->decoder, planes) != 0)
        return picture;
    // The colour planes may have half the resolution in one or both directions. With both halved,
    // the pixel at row 5, column 7 uses the colour at row 2, column 3. The offset of the visible
    // part is added before halving, as the planes cover the whole frame.
    const std::uint32_t across = film.pixel_fmt == TH_PF_444 ? 0 : 1, down = film.pixel_fmt == TH_PF_420 ? 1 : 0;
    const auto byte = [](int value) { return std::uint8_t(std::clamp(value >> 8, 0, 255)); };
    for (int y = 0; y < _height; y++) {
        const std::uint32_t row = film.pic_y + std::uint32_t(y);
        const auto row_of = [&](int plane, std::uint32_t at) {
            return planes[plane].data + std::ptrdiff_t(at) * planes[plane].stride;
        };
        const unsigned char *light = row_of(0, row), *blue = row_of(1, row >> down), *red = row_of(2, row >> down);
        std::uint8_t* pixel = picture.at(0, y);
        for (int x = 0; x < _width; x++, pixel += 4) {
            const std::uint32_t column = film.pic_x + std::uint32_t(x);
            // Converts from video range in 256ths, with 128 added for rounding. Without colour, a
            // brightness of 16 gives 0 and 235 gives 65390 >> 8 = 255. A brightness of 255 would
            // give 278, hence the clamping in `byte`.
            const int level = 298 * (light[column] - 16) + 128;
            const int b = blue[column >> across] - 128, r = red[column >> across] - 128;
            pixel[0] = byte(level + 409 * r);
            pixel[1] = byte(level - 100 * b - 208 * r);
            pixel[2] = byte(level + 516 * b);
            pixel[3] = 255;
        }
    }
    return picture;
}

void FilmReader::_read_sound(double until, std::vector<float>& sound)
{
    Streams& streams = *_streams;
    // Takes all samples that are ready before it decodes another packet. A packet may yield none,
    // so the loop goes on until `until` is reached or the film ends. Samples are stored
    // interleaved, but `_sound_read` counts them once for all channels. Damaged packets are
    // skipped.
    while (_sound_rate > 0 && double(_sound_read) / _sound_rate < until) {
        float** channels = nullptr;
        const int count = vorbis_synthesis_pcmout(&streams.sound_decoder, &channels);
        for (int i = 0; i < count; i++)
            for (int channel = 0; channel < _sound_channels; channel++)
                sound.push_back(channels[channel][i]);
        vorbis_synthesis_read(&streams.sound_decoder, count);
        _sound_read += count;
        ogg_packet packet;
        if (count > 0)
            continue;
        if (!streams.next_packet(streams.sound_packets, packet))
            return;
        if (vorbis_synthesis(&streams.sound_block, &packet) == 0)
            vorbis_synthesis_blockin(&streams.sound_decoder, &streams.sound_block);
    }
}

FilmReader::Portion FilmReader::read(double now, int most_frames)
{
    constexpr double SOUND_AHEAD = 1;
    constexpr int MOST_AT_ONCE = 12; // a single call must not take long, as the film may have been closed meanwhile
    Portion portion;
    for (int i = 0; i < MOST_AT_ONCE && int(portion.frames.size()) < most_frames && !portion.is_over; i++) {
        portion.is_over = !_decode_frame();
        // A frame is due if it ends at or after `now`. At 25 frames a second and a time of 1, this
        // begins with the 25th frame, shown from 0.96 to 1. Earlier frames must still be decoded,
        // as later ones build on them.
        const bool is_due = !portion.is_over && double(_frames_read) / _frames_a_second >= now;
        const bool is_last = portion.is_over || i == MOST_AT_ONCE - 1;
        // If no frame was due when the call has to stop, the latest picture is returned anyway, so
        // a viewer that lags behind still sees progress. After the end, this is the film's last
        // picture.
        if (_has_picture && (is_due || (is_last && portion.frames.empty())))
            portion.frames.push_back({double(_frames_read - 1) / _frames_a_second, _picture()});
    }
    _read_sound(now + SOUND_AHEAD, portion.sound);
    return portion;
}
