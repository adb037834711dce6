/*
 * Provides the sign-in pages only if the settings say development.
 */
#include "server/providers/open.h"
#include "server/providers/providers.h"

void open_providers(BackEnd& back_end)
{
    if (back_end.settings.is_development)
        back_end.provide<Pages>(back_end.start<Providers>(back_end));
}
