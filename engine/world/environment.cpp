/*
 * Stores settings that differ from the current ones, and requests a drawing if shown.
 */
#include "engine/world/environment.h"
#include "engine/scene/tree.h"

void Environment::set_settings(const Settings& settings)
{
    if (settings == _settings)
        return;
    _settings = settings;
    if (is_shown())
        tree().request_draw();
}
