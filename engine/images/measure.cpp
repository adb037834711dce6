/*
 * Reads the size, orientation and number of scans from the bytes of picture files, without
 * decoding pixels. `measure_image` recognises the format by its first bytes and passes the file to
 * the function for it. Access goes through `Bytes`, which answers reads beyond the end with 0, so
 * that truncated files need few checks of their own. The three JPEG queries share `_walk_jpeg`,
 * which steps from segment to segment and lets a visitor decide when to stop.
 */
#include "engine/images/codec.h"

namespace {

/// Reads numbers at any position of a file. They are 0 if they would extend beyond its end.
class Bytes {
public:
    explicit Bytes(std::string_view data) : _data(data) { }

    std::size_t size() const { return _data.size(); }
    int byte(std::size_t at) const { return at < size() ? std::uint8_t(_data[at]) : 0; }
    std::uint32_t number(std::size_t at, int count, bool is_little) const
    {
        if (at + std::size_t(count) > size())
            return 0;
        std::uint32_t value = 0;
        // Takes the most significant byte first, which is the last one in little-endian order: the
        // bytes 34 12 (hexadecimal) give 0x1234 if `is_little`, otherwise 0x3412.
        for (int i = 0; i < count; i++)
            value = value << 8 | std::uint32_t(byte(at + std::size_t(is_little ? count - 1 - i : i)));
        return value;
    }
    int big(std::size_t at, int count) const { return _whole(number(at, count, false)); }
    int little(std::size_t at, int count) const { return _whole(number(at, count, true)); }
    /// Returns the next position of that byte, or the end of the file if there is none.
    std::size_t find(int byte, std::size_t from) const { return std::min(_data.find(char(byte), from), size()); }
    bool has(std::size_t at, std::string_view text) const
    {
        // `substr` throws if it begins beyond the end, hence the first test. Near the end it
        // returns a shorter text, which doesn't match.
        return at <= size() && _data.substr(at, text.size()) == text;
    }

private:
    // Larger numbers become the largest int rather than negative, so a huge width still exceeds
    // the limits.
    static int _whole(std::uint32_t value) { return int(std::min(value, 0x7FFFFFFFu)); }

    std::string_view _data;
};

}

static ImageInfo _measure_png(const Bytes& file)
{
    // Width and height follow the name of the first chunk and end at byte 24.
    if (file.size() < 24 || !file.has(12, "IHDR"))
        return {ImageFormat::PNG};
    return {ImageFormat::PNG, file.big(16, 4), file.big(20, 4)};
}

static ImageInfo _measure_webp(const Bytes& file)
{
    ImageInfo info{ImageFormat::WEBP};
    if (file.size() < 30)
        return info;
    if (file.has(12, "VP8 ") && file.has(23, "\x9D\x01\x2A")) {
        // The size has 14 bits; the two bits above it are a scaling hint and are masked out.
        info.width = file.little(26, 2) & 0x3FFF;
        info.height = file.little(28, 2) & 0x3FFF;
    } else if (file.has(12, "VP8L") && file.byte(20) == 0x2F) {
        // Both sides are stored minus one, in 14 bits each: 100 × 50 is 99 + (49 << 14).
        const int sizes = file.little(21, 4);
        info.width = 1 + (sizes & 0x3FFF);
        info.height = 1 + (sizes >> 14 & 0x3FFF);
    } else if (file.has(12, "VP8X")) {
        info.width = 1 + file.little(24, 3);
        info.height = 1 + file.little(27, 3);
    }
    return info;
}

static constexpr int START_OF_SCAN = 0xDA;

/// Calls `visit(marker, place, length)` for the segments of a JPEG file until it returns true or the picture ends.
template <class Visitor> static void _walk_jpeg(const Bytes& file, Visitor visit)
{
    std::size_t at = 2;
    // Searching for the next 0xFF also leads across the compressed pixels after a scan header,
    // whose length doesn't include them. Without another 0xFF, `find` returns the size and the
    // loop ends.
    while ((at = file.find(0xFF, at)) + 4 < file.size()) {
        const int marker = file.byte(at + 1);
        const bool is_fill = marker == 0xFF;
        // Markers without a length, such as those within the pixels.
        const bool is_bare = marker <= 0x01 || (marker >= 0xD0 && marker <= 0xD8);
        if (is_fill || is_bare) {
            // After a fill byte only one byte is skipped, because the second 0xFF may itself begin
            // a marker.
            at += is_fill ? 1 : 2;
            continue;
        }
        const int length = file.big(at + 2, 2);
        // The length includes its own two bytes, so less than 2 is invalid and ends the walk. The
        // end marker is tested first, as it has no length.
        if (marker == 0xD9 || length < 2 || visit(marker, at, std::size_t(length)))
            return;
        at += 2 + std::size_t(length);
    }
}

static ImageInfo _measure_jpeg(const Bytes& file)
{
    ImageInfo info{ImageFormat::JPEG};
    _walk_jpeg(file, [&](int marker, std::size_t at, std::size_t) {
        // These markers begin a frame, except C4, C8 and CC, which lie in the same range but have
        // other uses. A thumbnail within an Exif segment isn't mistaken for the picture, because
        // the walk jumps over the whole segment.
        const bool is_frame = marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
        if (is_frame && at + 9 < file.size()) {
            info.height = file.big(at + 5, 2);
            info.width = file.big(at + 7, 2);
        }
        return is_frame;
    });
    return info;
}

ImageInfo measure_image(std::string_view data)
{
    const Bytes file(data);
    ImageInfo info;
    if (file.size() >= 8 && file.has(0, "\x89PNG"))
        info = _measure_png(file);
    else if (file.has(0, "\xFF\xD8\xFF"))
        info = _measure_jpeg(file);
    else if (file.has(0, "RIFF") && file.has(8, "WEBP"))
        info = _measure_webp(file);
    // Callers can rely on both sides being 0 if either is missing.
    if (info.width == 0 || info.height == 0)
        info.width = info.height = 0;
    return info;
}

/// Returns the orientation from the Exif block that begins at `at`, or 0 if it has none.
static int _exif_orientation(const Bytes& file, std::size_t at, std::size_t end)
{
    const bool is_little = file.has(at, "II");
    if (at + 8 > end || (!is_little && !file.has(at, "MM")))
        return 0;
    // Offsets in Exif data count from the byte order mark at `at`, not from the start of the file.
    const std::size_t directory = at + file.number(at + 4, 4, is_little);
    if (directory + 2 > end)
        return 0;
    const std::uint32_t count = file.number(directory, 2, is_little);
    for (std::uint32_t i = 0; i < count; i++) {
        // An entry takes 12 bytes: tag, type, count, and from byte 8 the value. Tag 274 is the
        // orientation.
        const std::size_t entry = directory + 2 + 12 * i;
        if (entry + 12 > end)
            return 0;
        if (file.number(entry, 2, is_little) != 274)
            continue;
        const std::uint32_t orientation = file.number(entry + 8, 2, is_little);
        // A value out of range counts as upright. Unlike 0, it also ends the search in
        // `read_jpeg_orientation`.
        return orientation >= 1 && orientation <= 8 ? int(orientation) : 1;
    }
    return 0;
}

int read_jpeg_orientation(std::string_view data)
{
    const Bytes file(data);
    int orientation = 0;
    if (file.has(0, "\xFF\xD8\xFF"))
        _walk_jpeg(file, [&](int marker, std::size_t at, std::size_t length) {
            // The Exif block begins after the marker, the length and six bytes of identifier: 2 +
            // 2 + 6 = 10. Its end is that of the segment or of the file, whichever comes first.
            if (marker == 0xE1 && file.has(at + 4, "Exif"))
                orientation = _exif_orientation(file, at + 10, std::min(file.size(), at + 2 + length));
            return orientation != 0 || marker == START_OF_SCAN;
        });
    return std::max(orientation, 1);
}

int jpeg_scans(std::string_view data)
{
    int count = 0;
    // Never stops early, since a progressive file has scans up to its end.
    _walk_jpeg(Bytes(data), [&](int marker, std::size_t, std::size_t) {
        count += marker == START_OF_SCAN;
        return false;
    });
    return count;
}
