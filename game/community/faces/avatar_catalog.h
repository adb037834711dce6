#pragma once
#include <memory>
#include <string>

class Texture;

/// The drawn avatars, by index. A player who chooses one uploads its two pictures, like those of a photo. All functions
/// can be called from any thread.
class AvatarCatalog {
public:
    static int count();
    static bool is_valid_index(int index) { return index >= 0 && index < count(); }
    /// "avatar_07"
    static std::string id_of(int index);
    /// Returns "f" or "m", or "" if there is no such avatar.
    static std::string gender_of(int index);

    // Pictures as WebP files, or "" if there is no such avatar
    static std::string full_bytes(int index); ///< 320 pixels square
    static std::string thumb_bytes(int index); ///< 128 pixels square
    struct UploadPair {
        bool ok = false;
        std::string full, thumb;
        std::string error; ///< "empty" or "encode_failed"
    };
    static UploadPair upload_pair(int index);

    /// Returns the picture for the selection, or null if there is no such avatar.
    static std::shared_ptr<Texture> thumb_texture(int index);
    static void clear_cache();
};
