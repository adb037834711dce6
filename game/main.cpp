#include "game/app/pictures.h"
#include "game/app/start.h"
#include "game/app/window.h"

int main(int count, char** arguments)
{
    return start({arguments + 1, arguments + count},
        [](const Options& options) { return options.wants_pictures() ? take_pictures(options) : play(options); });
}
