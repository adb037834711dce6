#pragma once
#include "engine/scene/node.h"
#include "game/community/faces/avatar_catalog.h"
#include "game/interface/widgets/kit/profile_pictures.h"

/// Gives most players one of the drawn faces, and the others no picture.
struct FriendFaces final : Node, ProfilePictures {
    std::shared_ptr<Texture> texture_for(const std::string& user_id, Detail) override
    {
        const int count = AvatarCatalog::count(),
                  face = int(std::hash<std::string>()(user_id) % std::size_t(count + 8));
        return face < count ? AvatarCatalog::thumb_texture(face) : nullptr;
    }
};
