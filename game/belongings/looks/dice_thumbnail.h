#pragma once
#include "engine/gpu/texture.h"
#include "game/shared/goods/looks.h"

/// The picture of a dice skin: a five, seen from above.
struct DiceThumbnail {
    static constexpr int SIZE = 96;

    /// Returns the picture, which is drawn once for each skin and its colours. Null if `skin` is null.
    static std::shared_ptr<Texture> for_skin(const DiceSkinDefinition* skin);
    static Image draw(const DiceSkinDefinition& skin);
};
