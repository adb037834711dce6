/*
 * Splits the process's command line at its zero bytes; an unreadable file gives no arguments.
 */
#include "engine/platform/own_arguments.h"
#include <fstream>

std::vector<std::string> own_arguments()
{
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    std::vector<std::string> arguments;
    std::string argument;
    // Dropped, as `start_program_anew` puts the program's path in front itself.
    std::getline(file, argument, '\0'); // the program's own name
    while (std::getline(file, argument, '\0'))
        if (argument.find("://") == std::string::npos)
            arguments.push_back(argument);
    return arguments;
}
