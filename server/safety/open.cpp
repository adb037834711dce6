#include "server/safety/open.h"
#include "server/safety/sanctions.h"

void open_safety(BackEnd& back_end)
{
    back_end.provide<Silences>(back_end.start<Sanctions>(back_end));
}
