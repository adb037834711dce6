/*
 * Checks, stores and finds profile pictures, each kept as a large file and a thumbnail under one
 * shared reference. fault_in judges a pair of files without the database, and set doesn't call it,
 * so callers have to do that first. set and remove change the pictures table and then, through
 * _note, the copy of the reference in the player's row, so that both tables agree.
 */
#include "server/faces/pictures.h"
#include "engine/base/base64.h"
#include "engine/base/secrets.h"
#include "engine/images/codec.h"
#include "game/shared/identity/profile_picture_codec.h"
#include "server/accounts/accounts.h"

using Codec = ProfilePictureCodec;

Pictures::Pictures(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The thumbnail comes first, so that SQLite needn't go through the large picture when lists are read.
    _database.lay_out("faces", {R"(
        CREATE TABLE pictures (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            ref TEXT NOT NULL,
            thumb TEXT NOT NULL,
            full_size TEXT NOT NULL);)"});
}

bool Pictures::is_bare(std::string_view file)
{
    // Twelve bytes for RIFF, the file's size and WEBP, then eight for the name and size of the
    // first chunk.
    constexpr std::size_t HEADERS = 20;
    // Reads four bytes, lowest first, and rounds up to even because RIFF pads odd chunks: 05 01 00
    // 00 is 261 and gives 262.
    const auto size_at = [&](std::size_t at) {
        std::size_t size = 0;
        for (std::size_t i = 4; i-- > 0;)
            size = size << 8 | std::uint8_t(file[at + i]);
        return size + size % 2;
    };
    // The length is checked first, since the other tests read up to byte 19. Both sizes must lead
    // exactly to the end, which leaves no room for a second chunk: in a file of 1000 bytes, they
    // are 992 and 980.
    return file.size() > HEADERS && file.substr(12, 4) == "VP8 " && size_at(4) + 8 == file.size()
        && size_at(16) + HEADERS == file.size();
}

std::string Pictures::fault_in(std::string_view full, std::string_view thumb)
{
    for (const auto& [file, side, most] : {std::tuple(full, Codec::FULL_SIDE, Codec::FULL_MAX_BYTES),
             {thumb, Codec::THUMB_SIDE, Codec::THUMB_MAX_BYTES}}) {
        if (file.empty())
            return "invalid_encoding";
        if (file.size() > most)
            return "too_large";
        const ImageInfo info = measure_image(file);
        if (info.format != ImageFormat::WEBP || !is_bare(file))
            return "invalid_format";
        if (info.width != side || info.height != side)
            return "invalid_dimensions";
        // Decoding comes last because it costs the most; by now, the size in bytes and the
        // dimensions are known to be within bounds.
        if (Codec::decode_stored(file, side).is_empty())
            return "invalid_format";
    }
    return "";
}

std::string Pictures::set(const std::string& user_id, std::string_view full, std::string_view thumb)
{
    const auto player = _back_end.part<Accounts>().find(user_id);
    if (!player)
        return "";
    // Games keep the newer one of two references, so this one must be newer even if the clock was set back.
    const std::int64_t ms = std::max(_back_end.clock.unix_milliseconds(), Codec::parse_ref(player->avatar_url).ms + 1);
    const std::string ref = Codec::make_ref(ms, secrets::make_id().substr(0, 16));
    _database.run("INSERT INTO pictures (user_id, ref, thumb, full_size) VALUES ($1, $2, $3, $4) "
                  "ON CONFLICT (user_id) DO UPDATE SET ref = excluded.ref, thumb = excluded.thumb, "
                  "full_size = excluded.full_size",
        user_id, ref, to_base64(thumb), to_base64(full));
    _note(user_id, ref);
    return ref;
}

void Pictures::remove(const std::string& user_id)
{
    _database.run("DELETE FROM pictures WHERE user_id = $1", user_id);
    _note(user_id, "");
}

/// Stores the reference with the player, where everybody finds it.
void Pictures::_note(const std::string& user_id, const std::string& ref)
{
    _database.run("UPDATE users SET avatar_url = $1 WHERE id = $2", ref, user_id);
}

std::optional<Pictures::Stored> Pictures::find(const std::string& user_id, Size size) const
{
    const auto row = _database.first<std::string, std::string>(size == FULL
            ? "SELECT ref, full_size FROM pictures WHERE user_id = $1"
            : "SELECT ref, thumb FROM pictures WHERE user_id = $1",
        user_id);
    return row ? std::optional(Stored{std::get<0>(*row), std::get<1>(*row)}) : std::nullopt;
}
