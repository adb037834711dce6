/*
 * Stores and copies the values of both kinds of light, and calls `changed` only if the new value
 * differs from the old one.
 */
#include "engine/world/light.h"

void Sun::set_light(const Light& light)
{
    if (light == _light)
        return;
    _light = light;
    changed();
}

std::unique_ptr<Node3D> Sun::copy_self() const
{
    auto copy = std::make_unique<Sun>();
    copy->_light = _light;
    return copy;
}

void PointLight::set_light(const Light& light)
{
    if (light == _light)
        return;
    _light = light;
    changed();
}

std::unique_ptr<Node3D> PointLight::copy_self() const
{
    auto copy = std::make_unique<PointLight>();
    copy->_light = _light;
    return copy;
}
