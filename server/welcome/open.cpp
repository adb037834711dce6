/*
 * Starts the invitation pages and provides them to others as `Pages`.
 */
#include "server/welcome/open.h"
#include "server/welcome/welcome.h"

void open_welcome(BackEnd& back_end)
{
    back_end.provide<Pages>(back_end.start<Welcome>(back_end));
}
