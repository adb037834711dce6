#pragma once
#include <memory>
#include <string>

class Texture;

/// The drawn faces, by index. Whoever chooses one uploads its two pictures as those of a photo would be. All of it can
/// be asked on any thread.
class AvatarCatalog {
public:
    static int count();
    static bool is_valid_index(int index) { return index >= 0 && index < count(); }
    /// "avatar_07"
    static std::string id_of(int index);
    /// "f" or "m"; "" when there is no such face.
    static std::string gender_of(int index);

    // Pictures as WebP files; "" when there is no such face
    static std::string full_bytes(int index); ///< 320 pixels square
    static std::string thumb_bytes(int index); ///< 128 pixels square
    struct UploadPair {
        bool ok = false;
        std::string full, thumb;
        std::string error; ///< "empty" or "encode_failed"
    };
    static UploadPair upload_pair(int index);

    /// To choose by; nothing when there is no such face.
    static std::shared_ptr<Texture> thumb_texture(int index);
    static void clear_cache();
};
