/*
 * Turns a photo file into two square WebP files, reads stored pictures back, and builds and parses
 * the references that name them. load_source() checks and decodes the photo into a working image,
 * crop_square() cuts out a square, such as the one from centered_square(), and build_upload()
 * scales and encodes it. Failures are returned as error codes inside the results, and
 * error_message() turns these into text for the player. The functions keep no state between calls.
 */
#include "game/shared/identity/profile_picture_codec.h"
#include "engine/base/translation.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include <fmt/format.h>

// ---------------------------------------------------------------------------------------------------------------------
// A photo

ProfilePictureCodec::Format ProfilePictureCodec::sniff_format(std::string_view file)
{
    constexpr std::string_view BRANDS[] = {"heic", "heix", "hevc", "hevx", "mif1", "msf1", "heim", "heis", "avif"};
    // `substr` throws if `at` lies beyond the end of the file, so each check at an offset above 0
    // has to follow a check of the size. At offset 0 a short file merely compares unequal.
    const auto has = [&](std::size_t at, std::string_view text) { return file.substr(at, text.size()) == text; };
    if (file.size() >= 8 && has(0, "\x89PNG"))
        return PNG;
    if (has(0, "\xFF\xD8\xFF"))
        return JPEG;
    if (file.size() >= 12 && has(0, "RIFF") && has(8, "WEBP"))
        return WEBP;
    if (file.size() >= 6 && has(0, "GIF"))
        return GIF;
    if (has(0, "BM"))
        return BMP;
    // The brand follows "ftyp" at byte 8, which is why 12 bytes are needed. Other files with
    // "ftyp", such as videos of another brand, remain UNKNOWN.
    const bool is_heic = file.size() >= 12 && has(4, "ftyp")
        && std::ranges::any_of(BRANDS, [&](std::string_view brand) { return has(8, brand); });
    return is_heic ? HEIC : UNKNOWN;
}

/// Returns why the file is refused before it is decoded, or "".
static std::string _refusal(std::string_view file, ProfilePictureCodec::Format format)
{
    using Codec = ProfilePictureCodec;
    if (file.empty())
        return Codec::ERR_EMPTY;
    if (file.size() > Codec::MAX_INPUT_BYTES)
        return Codec::ERR_FILE_TOO_LARGE;
    // HEIC has its own code, so that the player can be told how to export the photo. GIF and BMP
    // are recognized as well, but fall under the general refusal below.
    if (format == Codec::HEIC)
        return Codec::ERR_HEIC;
    if (format != Codec::PNG && format != Codec::JPEG && format != Codec::WEBP)
        return Codec::ERR_UNSUPPORTED;
    // The dimensions are checked before anything is decoded, so that a small file that unpacks to
    // a huge image is refused without allocating its pixels.
    const ImageInfo info = measure_image(file);
    if (info.width <= 0 || info.height <= 0)
        return Codec::ERR_CORRUPT;
    // Both limits are needed: 12000 x 4000 is 48 million pixels and passes, while 12000 x 5000 has
    // permitted sides but 60 million pixels.
    if (std::max(info.width, info.height) > Codec::MAX_INPUT_SIDE
        || std::int64_t(info.width) * info.height > Codec::MAX_INPUT_PIXELS)
        return Codec::ERR_TOO_BIG;
    return std::min(info.width, info.height) < Codec::MIN_INPUT_SIDE ? Codec::ERR_TOO_SMALL : "";
}

// Halves the image while that leaves the longer side at 1024 or more, then resizes the rest in one
// step. 6000 x 4000 becomes 3000 x 2000, then 1500 x 1000, and finally 1024 x 683. Small images
// are not enlarged, and an empty one is returned as it is, which load_source() relies on to detect
// a failed decoding.
static Image _reduced(Image image)
{
    constexpr int MOST = ProfilePictureCodec::WORK_MAX_SIDE;
    while (std::max(image.width, image.height) >= 2 * MOST)
        image = halved(image);
    const int longer = std::max(image.width, image.height);
    if (longer <= MOST)
        return image;
    const auto scaled = [&](int side) { return std::max(1, int(std::lround(double(side) * MOST / longer))); };
    return resized(image, scaled(image.width), scaled(image.height), Filter::CUBIC);
}

// Lays the image over a light grey ground, so that transparent areas get a defined color. An image
// that is already opaque is returned without a copy being painted.
static Image _without_transparency(Image image)
{
    constexpr Color MATTE_COLOR{0.93f, 0.94f, 0.95f, 1};
    if (is_opaque(image))
        return image;
    Image ground(image.width, image.height);
    fill(ground, MATTE_COLOR);
    blend(ground, image);
    return ground;
}

// On failure `ok` stays false and `error` holds the code, while `format` is still filled in.
ProfilePictureCodec::Source ProfilePictureCodec::load_source(std::string_view file)
{
    Source source{.format = sniff_format(file)};
    source.error = _refusal(file, source.format);
    if (!source.error.empty())
        return source;
    // Reduce the photo before rotating it: rotating 50 million pixels would take all the memory of a phone.
    Image image = _reduced(decode_image(file, {.enough = WORK_MAX_SIDE}));
    if (image.is_empty()) {
        source.error = ERR_CORRUPT;
        return source;
    }
    // Only JPEG files are asked for an orientation; 1 means that the pixels are already upright.
    const int orientation = source.format == JPEG ? read_jpeg_orientation(file) : 1;
    // The size is taken from the file, because `image` has been reduced by now. Orientations 5 to
    // 8 exchange width and height, so a file of 4000 x 3000 with orientation 6 is reported as 3000
    // x 4000.
    const ImageInfo info = measure_image(file);
    source.source_size = {info.width, info.height};
    if (orientation >= 5) // the camera was held on its side
        std::swap(source.source_size.first, source.source_size.second);
    source.image = _without_transparency(apply_orientation(std::move(image), orientation));
    source.ok = true;
    return source;
}

// ---------------------------------------------------------------------------------------------------------------------
// The two pictures

ProfilePictureCodec::Square ProfilePictureCodec::centered_square(const Image& image)
{
    const int side = std::min(image.width, image.height);
    return {(image.width - side) / 2, (image.height - side) / 2, side};
}

// Limits the side first, because the range of x and y depends on it. In an image of 1024 x 683, a
// square at (900, -20) with side 400 moves to (624, 0). The inner `max` keeps the upper bound of
// `clamp` from falling below 0, which `clamp` does not permit.
Image ProfilePictureCodec::crop_square(const Image& image, Square square)
{
    const int side = std::max(std::min({square.side, image.width, image.height}), 1);
    return cropped(image, std::clamp(square.x, 0, std::max(image.width - side, 0)),
        std::clamp(square.y, 0, std::max(image.height - side, 0)), side, side);
}

// Expects a square image, since both sides are set to `side` whatever the proportions were. A side
// of 1024 is halved to 512 and then resized to 320; a side of 96 is enlarged to 320.
static Image _of_side(Image image, int side)
{
    while (std::min(image.width, image.height) >= 2 * side)
        image = halved(image);
    return resized(image, side, side, Filter::LANCZOS);
}

ProfilePictureCodec::Upload ProfilePictureCodec::build_upload(const Image& square)
{
    if (square.is_empty())
        return {.error = ERR_EMPTY};
    // The thumbnail is made from the full picture, not from the source: 320 is halved to 160, then
    // resized to 128.
    const Image full = _of_side(square, FULL_SIDE), thumb = _of_side(full, THUMB_SIDE);
    Upload upload{true, encode_webp(full, FULL_TARGET_BYTES, FULL_MAX_BYTES),
        encode_webp(thumb, THUMB_TARGET_BYTES, THUMB_MAX_BYTES)};
    // Both files are needed. If either could not be encoded within its hard limit, the other is
    // dropped too.
    return upload.full.empty() || upload.thumb.empty() ? Upload{.error = ERR_ENCODE} : upload;
}

// Tries the qualities from best to worst and stops at the first file within `target`. With a
// target of 48 KB and a limit of 96 KB, sizes of 60 and 47 KB return the second file; if the
// smallest of all six has 70 KB, that one is returned.
std::string ProfilePictureCodec::encode_webp(const Image& image, std::size_t target, std::size_t hard_max)
{
    constexpr double QUALITY_STEPS[] = {0.82, 0.74, 0.66, 0.56, 0.46, 0.36};
    std::string smallest;
    for (const double quality : QUALITY_STEPS) {
        // The leading `::` selects the engine's encoder; without it the name would refer to this
        // class's own function. An empty result counts as a failed attempt, and the next quality
        // is tried.
        std::string file = ::encode_webp(image, quality);
        if (!file.empty() && (smallest.empty() || file.size() < smallest.size()))
            smallest = std::move(file);
        if (!smallest.empty() && smallest.size() <= target)
            return smallest;
    }
    return smallest.size() <= hard_max ? smallest : "";
}

Image ProfilePictureCodec::decode_webp(std::string_view file)
{
    return measure_image(file).format == ImageFormat::WEBP ? decode_image(file) : Image();
}

// Checks file size, format and dimensions before decoding, so that a picture from another player
// can't cost more memory than expected. Any `side` other than FULL_SIDE is held to the limit of
// the thumbnail.
Image ProfilePictureCodec::decode_stored(std::string_view file, int side)
{
    const ImageInfo info = measure_image(file);
    const bool is_right = file.size() <= (side == FULL_SIDE ? FULL_MAX_BYTES : THUMB_MAX_BYTES)
        && info.format == ImageFormat::WEBP && info.width == side && info.height == side;
    return is_right ? decode_image(file) : Image();
}

// ---------------------------------------------------------------------------------------------------------------------
// References

static constexpr std::string_view REF_PREFIX = "tamo-pp://v1/";

/// True if the text consists of these digits, after an optional sign.
static bool _is_number(std::string_view text, std::string_view digits)
{
    if (text.starts_with('-') || text.starts_with('+'))
        text.remove_prefix(1);
    return !text.empty() && text.find_first_not_of(digits) == text.npos;
}

ProfilePictureCodec::Reference ProfilePictureCodec::parse_ref(std::string_view ref)
{
    // 15 characters always fit into 64 bits, so `stoll` below can't overflow.
    constexpr std::size_t LONGEST_TIME = 15, HASH_LENGTH = 16;
    const std::size_t slash = ref.starts_with(REF_PREFIX) ? ref.find('/', REF_PREFIX.size()) : ref.npos;
    if (slash == ref.npos)
        return {};
    const std::string time(ref.substr(REF_PREFIX.size(), slash - REF_PREFIX.size())), hash(ref.substr(slash + 1));
    if (time.size() > LONGEST_TIME || !_is_number(time, "0123456789") || hash.size() != HASH_LENGTH
        || !_is_number(hash, "0123456789abcdef"))
        return {};
    return {true, std::stoll(time), hash};
}

std::string ProfilePictureCodec::sanitize_ref(const Json& value)
{
    // The pointer is null if the value is not a string, so numbers, objects and null all give "".
    const auto* text = value.get_ptr<const std::string*>();
    return text && is_valid_ref(*text) ? *text : "";
}

// False if either reference is invalid, so a caller whose `current` is "" has to handle the first
// picture itself. Equal times are not newer.
bool ProfilePictureCodec::is_newer_ref(std::string_view candidate, std::string_view current)
{
    const Reference one = parse_ref(candidate), other = parse_ref(current);
    return one.valid && other.valid && one.ms > other.ms;
}

// Doesn't check its arguments; a malformed hash gives a reference that parse_ref() rejects.
std::string ProfilePictureCodec::make_ref(std::int64_t ms, std::string_view hash)
{
    return fmt::format("{}{}/{}", REF_PREFIX, ms, hash);
}

// ---------------------------------------------------------------------------------------------------------------------

std::string ProfilePictureCodec::error_message(std::string_view code)
{
    constexpr std::string_view REFUSED = "Le serveur a refusé cette image. Essaie avec une autre.",
                               NOT_SENT = "Envoi impossible. Vérifie ta connexion et réessaie.",
                               OFFLINE = "Connexion au serveur requise.",
                               FORBIDDEN = "Ton compte ne peut pas changer de photo pour le moment.";
    // The limit of 20 MB is written out in the text, so it has to be changed along with
    // MAX_INPUT_BYTES.
    static constexpr std::pair<std::string_view, std::string_view> MESSAGES[] = {
        {ERR_EMPTY, "Ce fichier est vide."},
        {ERR_FILE_TOO_LARGE, "Ce fichier est trop lourd (20 Mo maximum)."},
        {ERR_UNSUPPORTED, "Format non pris en charge. Choisis une image JPEG, PNG ou WebP."},
        {ERR_HEIC, "Les photos HEIC ne sont pas prises en charge. Exporte-la en JPEG, ou fais une capture d'écran."},
        {ERR_CORRUPT, "Cette image est illisible ou endommagée."},
        {ERR_TOO_BIG, "Cette image est trop grande en résolution."},
        {ERR_ENCODE, "Impossible de préparer cette image. Essaie avec une autre."},
        {"read_failed", "Impossible de lire ce fichier."},
        {"picker_unavailable", "Aucun sélecteur de photo n'est disponible sur cet appareil."},
        {"account_required", "Crée un compte pour ajouter une photo de profil."},
        {"muted", FORBIDDEN},
        {"suspended", FORBIDDEN},
        {"rate_limited", "Trop de changements d'affilée. Réessaie dans quelques minutes."},
        {"unauthenticated", OFFLINE},
        {"not_authenticated", OFFLINE},
        {"invalid_format", REFUSED},
        {"invalid_dimensions", REFUSED},
        {"too_large", REFUSED},
        {"invalid_encoding", REFUSED},
        {"payload_too_large", REFUSED},
        {"malformed_payload", REFUSED},
        {"timeout", "Le serveur ne répond pas. Vérifie ta connexion et réessaie."},
        {"network", NOT_SENT},
        {"rpc_failed", NOT_SENT},
        {"storage_failed", NOT_SENT},
        {"busy", "Un envoi est déjà en cours."},
    };
    // Handled apart from the table because this message takes a number.
    if (code == ERR_TOO_SMALL)
        return tr("Cette image est trop petite (%d px minimum de côté).", MIN_INPUT_SIDE);
    const auto found = std::ranges::find(MESSAGES, code, [](const auto& entry) { return entry.first; });
    return tr(found == std::end(MESSAGES) ? "Une erreur est survenue. Réessaie." : found->second);
}
