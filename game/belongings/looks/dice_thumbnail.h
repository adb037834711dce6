#pragma once
#include "engine/gpu/texture.h"
#include "game/shared/goods/looks.h"

/// The picture of a dice skin: a five, seen from above.
struct DiceThumbnail {
    static constexpr int SIZE = 96;

    /// Drawn once for each skin and its colours. Nothing without a skin.
    static std::shared_ptr<Texture> for_skin(const DiceSkinDefinition* skin);
    static Image draw(const DiceSkinDefinition& skin);
};
