#include "game/app/window.h"
#include "game/app/options.h"

std::string play(const Options&)
{
    return "there is no window yet; --picture shows a scene.";
}
