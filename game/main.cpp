#include "engine/files/folder.h"
#include "game/app/options.h"
#include "game/app/pictures.h"
#include "game/app/window.h"

int main(int count, char** arguments)
{
    std::string fault;
    const auto options = parse_options({arguments + 1, arguments + count}, fault);
    if (!options)
        return fmt::print(stderr, "ludo: {}\n", fault), 1;
    if (options->wants_help)
        return fmt::print("{}", help_text()), 0;
    if (!options->data.empty() && !set_user_folder(options->data))
        return fmt::print(stderr, "ludo: nothing can be written in {}.\n", options->data.string()), 1;
    fault = options->wants_pictures() ? take_pictures(*options) : play(*options);
    if (!fault.empty())
        return fmt::print(stderr, "ludo: {}\n", fault), 1;
    return 0;
}
