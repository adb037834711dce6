/*
 * Provides the drawn avatars as encoded files for uploading and as textures for display, both
 * found by index. The encoded pictures are made anew at each call, while textures are kept in a
 * cache that is shared by all threads behind a mutex.
 */
#include "game/community/faces/avatar_catalog.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include <fmt/format.h>
#include <map>
#include <mutex>

// One letter for each avatar, in the order of the indices. Its length is also the number of
// avatars, so a new picture needs a letter here.
static constexpr std::string_view GENDERS = "fmffmfmffmmmmffffmmfmfmfmfmmmmmfmffm";

namespace {

struct Thumbs {
    std::mutex mutex;
    std::map<int, std::shared_ptr<Texture>> textures;
};

}

static Thumbs& _thumb_cache()
{
    // Created at the first call; C++ guarantees that this happens once even if several threads
    // arrive together.
    static Thumbs thumbs;
    return thumbs;
}

int AvatarCatalog::count()
{
    return int(GENDERS.size());
}

std::string AvatarCatalog::id_of(int index)
{
    return fmt::format("avatar_{:02}", index);
}

std::string AvatarCatalog::gender_of(int index)
{
    return is_valid_index(index) ? std::string(1, GENDERS[std::size_t(index)]) : "";
}

static Image _picture(std::string_view folder, int index)
{
    return load_image(fmt::format("pictures/{}/{}.png", folder, AvatarCatalog::id_of(index)));
}

std::string AvatarCatalog::full_bytes(int index)
{
    return is_valid_index(index) ? encode_webp(_picture("faces", index)) : "";
}

std::string AvatarCatalog::thumb_bytes(int index)
{
    return is_valid_index(index) ? encode_webp(_picture("face_thumbs", index)) : "";
}

AvatarCatalog::UploadPair AvatarCatalog::upload_pair(int index)
{
    if (!is_valid_index(index))
        return {.error = "empty"};
    UploadPair pair{true, full_bytes(index), thumb_bytes(index)};
    // An upload needs both pictures, so if one is empty, the other is dropped as well.
    return pair.full.empty() || pair.thumb.empty() ? UploadPair{.error = "encode_failed"} : pair;
}

std::shared_ptr<Texture> AvatarCatalog::thumb_texture(int index)
{
    if (!is_valid_index(index))
        return nullptr;
    Thumbs& thumbs = _thumb_cache();
    // Held while the picture loads, so two threads that want the same avatar share one texture
    // instead of loading it twice.
    const std::lock_guard lock(thumbs.mutex);
    auto& texture = thumbs.textures[index];
    if (!texture)
        texture = std::make_shared<Texture>(_picture("face_thumbs", index), TextureOptions{.has_mipmaps = true});
    return texture;
}

void AvatarCatalog::clear_cache()
{
    Thumbs& thumbs = _thumb_cache();
    const std::lock_guard lock(thumbs.mutex);
    // Only drops the cache's own references. A texture that is still displayed lives on with its
    // holder.
    thumbs.textures.clear();
}
