#pragma once
#include "engine/base/geometry.h"
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

/// The options of the command line.
struct Options {
    struct Tap {
        Vec2 place; ///< in pixels of the window or picture
        double at;
    };

    std::string scene; ///< the home screen if empty
    Vec2 size{1280, 720};
    double density = 0; ///< a phone's dots per inch; 0: 160 for a picture with a phone's shape, else a desktop computer
    std::string locale; ///< the player's choice if empty
    std::filesystem::path data; ///< if empty, the player's own folder or, for pictures, an empty one
    std::string server; ///< the address of the server; the usual one if empty
    std::vector<std::string> links; ///< links with which the system has started the game
    std::vector<Tap> taps;

    std::filesystem::path picture; ///< if set, writes this picture instead of opening a window
    double at = 1;
    std::filesystem::path video; ///< if set, writes numbered pictures to this folder
    double until = 5;
    int rate = 30;

    bool wants_help = false;

    // For developers: set by their program, not by arguments
    bool has_workshop = false; ///< runs its own server inside the game, which grants what developers ask for
    bool ends_itself = false; ///< runs without a window until the scene has taken its pictures and quits

    bool wants_pictures() const { return !picture.empty() || !video.empty() || ends_itself; }
};

/// Returns nothing if an argument is invalid, and writes an error message to `fault`.
std::optional<Options> parse_options(std::span<const char* const> arguments, std::string& fault);
std::string help_text();
