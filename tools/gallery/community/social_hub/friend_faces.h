#pragma once
#include "engine/scene/node.h"
#include "game/community/faces/avatar_catalog.h"
#include "game/interface/widgets/kit/profile_pictures.h"

/// Gives every player one of the drawn faces.
struct FriendFaces final : Node, ProfilePictures {
    std::shared_ptr<Texture> texture_for(const std::string& user_id, Detail) override
    {
        const std::size_t face = std::hash<std::string>()(user_id) % 44;
        return face < std::size_t(AvatarCatalog::count()) ? AvatarCatalog::thumb_texture(int(face)) : nullptr;
    }
};
