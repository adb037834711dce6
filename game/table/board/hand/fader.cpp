/*
 * Stores the opacity that the meshes have at construction and multiplies it by each new share, so
 * that repeated fades do not accumulate.
 */
#include "game/table/board/hand/fader.h"

Fader::Fader(Node3D& root)
{
    if (auto* own = dynamic_cast<MeshInstance*>(&root))
        _parts.emplace_back(*own, own->tint().a);
    for (MeshInstance* part : root.all<MeshInstance>())
        _parts.emplace_back(*part, part->tint().a);
}

void Fader::set_opacity(float share)
{
    for (const auto& [part, opacity] : _parts)
        if (part)
            part->set_opacity(opacity * share);
}
