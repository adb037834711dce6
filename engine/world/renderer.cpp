/*
 * Answers each draw request with false, whatever the arguments are.
 */
#include "engine/world/renderer.h"

bool WorldRenderer::draw(const WorldView&, const Camera&, const Picture&)
{
    return false;
}
