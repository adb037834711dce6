#include "game/app/scenes.h"
#include "tools/gallery/gallery.h"

void add_scenes()
{
    add_gallery();
}
