/*
 * Sets up a Label that wraps its lines and starts at the top.
 */
#include "engine/ui/widgets/rich_text.h"

RichText::RichText(std::string variation) : Label("", std::move(variation))
{
    set_wrap(true);
    set_text_vertical(Align::START);
}
