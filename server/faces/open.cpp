/*
 * Lets players set, remove and fetch profile pictures. A new picture is decoded from base64 and
 * checked in the background before `Pictures` stores it and gives the ref for the reply. Fetching
 * takes several names at once and stops early when the reply gets too long or the player's share
 * is used up.
 */
#include "server/faces/open.h"
#include "engine/base/base64.h"
#include "game/shared/identity/profile_picture_codec.h"
#include "server/accounts/silences.h"
#include "server/base/call.h"
#include "server/faces/pictures.h"

namespace {

/// Two WebP files in base64.
struct NewPicture {
    std::string full, thumb;
    void read(Given& given)
    {
        given.text("full", full, 0, MOST_BYTES);
        given.text("thumb", thumb, 0, MOST_BYTES);
    }
    // Base64 makes 4 characters of 3 bytes, so 3000 bytes need 4000. The 100 more cover the
    // rounding and what surrounds the texts in the call. The same number limits each text and the
    // call as a whole.
    static constexpr int MOST_BYTES =
        int(ProfilePictureCodec::FULL_MAX_BYTES + ProfilePictureCodec::THUMB_MAX_BYTES) / 3 * 4 + 100;
};

struct PictureNames {
    std::vector<std::string> names; ///< "3b595a9cdebc45c11f0a:thumb"
    void read(Given& given) { given.ids("names", names, 50); }
};

}

/// The back end decodes the pictures itself, just as other players' games will.
static Task<Reply> _set(Call& call, NewPicture picture)
{
    if (std::string silence = Silences::why(call.back_end, call.user_id()); !silence.empty())
        co_return refuse(std::move(silence));
    const std::string full = from_base64(picture.full), thumb = from_base64(picture.thumb);
    // The lambda takes copies, so the background work doesn't depend on the variables of this
    // coroutine.
    const std::string fault = co_await call.in_background([full, thumb] { return Pictures::fault_in(full, thumb); });
    if (!fault.empty())
        co_return refuse(fault);
    co_return call.back_end.calls.together([&] {
        const std::string ref = call.back_end.part<Pictures>().set(call.user_id(), full, thumb);
        return ref.empty() ? refuse("unauthenticated", 401) : Reply{{"avatarUrl", ref}};
    });
}

static Reply _remove(Call& call)
{
    call.back_end.part<Pictures>().remove(call.user_id());
    return {};
}

/// Pictures are long, and reading them holds up all others. A player who asks for more than their share gets the rest
/// later.
static bool _may_read(const Call& call, Pictures::Size size)
{
    // A full picture costs as much of the share as 4 small ones.
    return call.back_end.part<Pictures>().readings.take(
        call.user_id(), call.back_end.clock.milliseconds(), size == Pictures::FULL ? 4 : 1);
}

static Reply _read(Call& call, const PictureNames& wish)
{
    constexpr std::size_t MOST_BYTES = 800'000; // 50 small ones, as games encode them
    Json objects = Json::array();
    std::size_t bytes = 0;
    for (const std::string& name : wish.names) {
        // Without a colon, the whole name is taken as the user id. Names that don't end in ":full"
        // ask for the small picture.
        const std::string user_id = name.substr(0, name.find(':'));
        const Pictures::Size size = name.ends_with(":full") ? Pictures::FULL : Pictures::THUMB;
        auto found = call.back_end.part<Pictures>().find(user_id, size);
        if (!found)
            continue;
        bytes += found->data.size();
        // The length is checked first, so a picture that no longer fits doesn't use up any of the
        // player's share.
        if (bytes > MOST_BYTES || !_may_read(call, size))
            break;
        objects.push_back({{"user_id", user_id}, {"key", size == Pictures::FULL ? "full" : "thumb"},
            {"ref", found->ref}, {"data", std::move(found->data)}});
    }
    return {{"objects", std::move(objects)}};
}

void open_faces(BackEnd& back_end)
{
    back_end.start<Pictures>(back_end);
    const Rate changes{1.0 / 60, 10};
    back_end.calls.add("rpc_profile_picture_set", _set,
        {.who = CallRules::ACCOUNTS, .rate = changes, .most_bytes = NewPicture::MOST_BYTES});
    back_end.calls.add("rpc_profile_picture_remove", _remove, {.who = CallRules::ACCOUNTS, .rate = changes});
    back_end.calls.add("read_pictures", _read, {.rate = {10, 100}});
}
