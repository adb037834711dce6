/*
 * Registers the picture sheets first, then the scenes in play.
 */
#include "tools/gallery/looks/open.h"
#include "tools/gallery/looks/sheets.h"

void open_gallery_looks(Tree&)
{
    add_sheets();
    add_looks_in_play();
}
