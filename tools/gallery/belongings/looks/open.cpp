/*
 * Registers sheets, close-ups and scenes in play, in that order.
 */
#include "tools/gallery/belongings/looks/open.h"
#include "tools/gallery/belongings/looks/sheets.h"

void open_gallery_looks(Tree&)
{
    add_sheets();
    add_looks_in_play();
}
