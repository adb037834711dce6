/*
 * Connects the codecs with storage: `load_image` decodes an asset under the default limits, and
 * `save_image` encodes a picture and writes it through `Folder`.
 */
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"

Image load_image(std::string_view asset)
{
    const auto file = assets::read(asset);
    if (!file)
        return stand_in_image();
    Image image = decode_image(*file);
    if (!image.is_empty())
        return image;
    log_warning("Image illisible : {}", asset);
    return stand_in_image();
}

bool save_image(const Image& image, const std::filesystem::path& path)
{
    const std::string kind = path.extension().string();
    // The extension must match exactly, including its case. Any other one gives an empty string,
    // which is handled like a failed encoding.
    const std::string file = kind == ".png" ? encode_png(image)
        : kind == ".jpg"                    ? encode_jpeg(image)
        : kind == ".webp"                   ? encode_webp(image)
                                            : "";
    if (file.empty()) {
        log_warning("Impossible d'écrire l'image {}", path.string());
        return false;
    }
    // Made absolute first, because a bare file name has no parent path.
    return Folder(std::filesystem::absolute(path).parent_path()).write(path.filename().string(), file);
}
