#pragma once
#include "engine/base/geometry.h"
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

/// What the command line asks for.
struct Options {
    struct Tap {
        Vec2 place; ///< in pixels of the window or picture
        double at;
    };

    std::string scene; ///< the home screen when empty
    Vec2 size{1280, 720};
    double density = 0; ///< dots an inch of a phone; 0: 160 for a picture of a phone's shape, else a desktop computer
    std::string locale; ///< the player's choice when empty
    std::filesystem::path data; ///< the player's own folder when empty; in pictures, an empty one
    std::string server; ///< the back end's address; the usual one when empty
    std::vector<std::string> links; ///< by which the system has started the game
    std::vector<Tap> taps;

    std::filesystem::path picture; ///< set: writes that picture instead of opening a window
    double at = 1;
    std::filesystem::path video; ///< set: writes numbered pictures there
    double until = 5;
    int rate = 30;

    bool wants_help = false;

    // For developers: their program sets it, and no argument can
    bool has_workshop = false; ///< plays with a back end within, which grants what developers ask for
    bool ends_itself = false; ///< nobody watches: the scene does its work, takes its pictures and quits

    bool wants_pictures() const { return !picture.empty() || !video.empty() || ends_itself; }
};

/// Nothing, and a sentence in `fault`, when an argument makes no sense.
std::optional<Options> parse_options(std::span<const char* const> arguments, std::string& fault);
std::string help_text();
