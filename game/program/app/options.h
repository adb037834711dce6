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
        double at; ///< in seconds after the start of the scene
    };

    std::string scene; ///< the home screen if empty
    Vec2 size{1280, 720};
    /// Dots per inch of the phone to simulate. 0 means 160 for a picture in the shape of a phone, and otherwise a
    /// desktop computer.
    double density = 0;
    std::string locale; ///< the player's choice if empty
    std::filesystem::path data; ///< if empty, the player's own folder or, for pictures, an empty one
    std::string server; ///< the address of the server; the usual one if empty
    std::vector<std::string> links; ///< links with which the system has started the game
    std::vector<Tap> taps;

    std::filesystem::path picture; ///< if set, writes this picture instead of opening a window
    double at = 1; ///< when to take the picture, in seconds after the start of the scene
    std::filesystem::path video; ///< if set, writes numbered pictures to this folder
    double until = 5; ///< length of the video in seconds
    int rate = 30; ///< pictures per second

    bool wants_help = false;

    // For developers: set by their program, not by arguments
    bool has_workshop = false; ///< runs its own server inside the game, which grants what developers ask for
    bool ends_itself = false; ///< runs without a window until the scene has taken its pictures and quits

    bool wants_pictures() const { return !picture.empty() || !video.empty() || ends_itself; }
};

/// Returns nothing if an argument is invalid, and writes an error message to `fault`.
std::optional<Options> parse_options(std::span<const char* const> arguments, std::string& fault);
std::string help_text();
