/*
 * Asks SDL to open the folder if there is a display and no phone; a failure is only logged.
 */
#include "engine/platform/show_folder.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include <SDL.h>

void show_folder(const std::filesystem::path& folder)
{
    const auto& facts = service<Device>().facts();
    if (!facts.is_phone && facts.has_display && SDL_OpenURL(folder.c_str()) != 0)
        log_warning("« {} » ne s'ouvre pas : {}", folder.string(), SDL_GetError());
}
