/*
 * Hands the command line, without the program's name, to start(), then takes pictures or plays.
 */
#include "game/program/app/pictures.h"
#include "game/program/app/start.h"
#include "game/program/app/window.h"

int main(int count, char** arguments)
{
    return start({arguments + 1, arguments + count},
        [](const Options& options) { return options.wants_pictures() ? take_pictures(options) : play(options); });
}
