/*
 * Turns the command line into an Options and writes the help text, both from the table ALL. Each
 * row pairs a name with a reader that checks a text and stores it. A reader may store before it
 * refuses, but parse_options then returns nothing, so half-filled Options never reach the caller.
 * help_text also starts a whole Program, because the scenes it lists are registered only while one
 * is being built.
 */
#include "game/program/app/options.h"
#include "engine/base/number.h"
#include "engine/base/text.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/scenes.h"
#include "game/program/app/program.h"
#include <cmath>

// Fails if the text is no number or one beyond a billion either way. `number` may already be
// overwritten when this returns false.
template <class T> static bool _read(std::string_view text, T& number)
{
    const auto read = decimal_number(text);
    // The limit keeps the cast below within the range of an int; a conversion out of range would
    // be undefined behaviour.
    if (!read || std::abs(*read) > 1e9)
        return false;
    number = T(*read);
    // An integer has to survive the round trip: 29.5 is cut to 29, differs from what was read and
    // is refused. A float may round, so 0.1 passes.
    return double(number) == *read || !std::is_integral_v<T>;
}

/// Reads a text such as "1280x720" with the `separator` "x".
static bool _read_pair(std::string_view text, std::string_view separator, float& first, float& second)
{
    const auto parts = split(text, separator);
    return parts.size() == 2 && _read(parts[0], first) && _read(parts[1], second);
}

static bool _read_tap(std::string_view text, Options& options)
{
    const auto parts = split(text, "@");
    Options::Tap tap{};
    if (parts.size() != 2 || !_read_pair(parts[0], ",", tap.place.x, tap.place.y) || !_read(parts[1], tap.at))
        return false;
    options.taps.push_back(tap);
    return true;
}

static bool _read_size(std::string_view text, Vec2& size)
{
    constexpr float LARGEST = 8192;
    // Comparing with the floor admits whole pixels only: 640.5x480 fails. Each side must be from 1
    // to 8192.
    return _read_pair(text, "x", size.x, size.y) && size == glm::floor(size) && size.x >= 1 && size.y >= 1
        && size.x <= LARGEST && size.y <= LARGEST;
}

/// A web address such as "https://example.org/" would be looked up as if it were a host's name.
static bool _read_server(std::string_view text, Options& options)
{
    options.server = text;
    return !text.empty() && text.find_first_of("/ ") == text.npos;
}

static bool _read_picture(std::string_view text, Options& options)
{
    options.picture = text;
    // The comparison is case-sensitive, so "a.PNG" is refused.
    const auto format = options.picture.extension();
    return format == ".png" || format == ".jpg" || format == ".webp";
}

namespace {

// `value` is the placeholder shown in the help and in error messages. `read` returns false to
// refuse a text.
struct Option {
    std::string_view name;
    std::string_view value;
    std::string_view description;
    bool (*read)(std::string_view text, Options& options);
};

}

/// The first of the options for pictures.
static constexpr std::string_view PICTURES = "--picture";

// The order of the rows is the order in the help, and everything from PICTURES on appears under
// its second heading. The defaults in brackets are typed by hand and must change together with
// those in Options.
static constexpr Option ALL[] = {
    {"--scene", "PATH", "start with that scene instead of the home screen",
        [](std::string_view text, Options& options) { return !(options.scene = text).empty(); }},
    {"--size", "WxH", "size of the window or picture in pixels, 8192 at most (1280x720)",
        [](std::string_view text, Options& options) { return _read_size(text, options.size); }},
    {"--locale", "fr|en", "language",
        [](std::string_view text, Options& options) {
            options.locale = text;
            return text == "fr" || text == "en";
        }},
    {"--data", "FOLDER", "folder for settings and saved games",
        [](std::string_view text, Options& options) { return !(options.data = text).empty(); }},
    {"--server", "HOST", "back end for online matches; HOST:PORT for one without a certificate", _read_server},
    {PICTURES, "FILE.png", "save a picture of the game instead of opening a window", _read_picture},
    {"--at", "SECONDS", "when to take the picture, after the start of the scene (1)",
        [](std::string_view text, Options& options) { return _read(text, options.at) && options.at >= 0; }},
    {"--tap", "X,Y@SECONDS", "tap that pixel at that time; can be repeated", _read_tap},
    {"--density", "DPI", "simulate a phone with that pixel density (160 for pictures in the shape of a phone)",
        [](std::string_view text, Options& options) { return _read(text, options.density) && options.density > 0; }},
    {"--video", "FOLDER", "save numbered pictures",
        [](std::string_view text, Options& options) { return !(options.video = text).empty(); }},
    {"--until", "SECONDS", "length of the video (5)",
        [](std::string_view text, Options& options) { return _read(text, options.until) && options.until > 0; }},
    {"--rate", "N", "pictures per second, 60 at most (30)",
        [](std::string_view text, Options& options) {
            return _read(text, options.rate) && options.rate >= 1 && options.rate <= 60;
        }},
};

std::optional<Options> parse_options(std::span<const char* const> arguments, std::string& fault)
{
    Options options;
    for (std::size_t i = 0; i < arguments.size(); i++) {
        const std::string_view argument = arguments[i];
        // Without "=", find returns npos and the name is the whole argument; "--at=2" gives
        // "--at".
        const std::string_view name = argument.substr(0, argument.find('='));
        if (name == "--help" || name == "-h") {
            // Parsing goes on, so a bad argument after --help is still reported.
            options.wants_help = true;
            continue;
        }
        if (!argument.starts_with('-') && argument.find("://") != argument.npos) {
            options.links.emplace_back(argument);
            continue;
        }
        const auto* option = std::ranges::find(ALL, name, &Option::name);
        if (option == std::end(ALL)) {
            fault = fmt::format("there is no option {}; --help lists them.", name);
            return {};
        }
        // "--at=2" carries its value after the sign, while "--at 2" takes the next argument, which
        // advancing `i` keeps from being parsed again. If the option comes last, the value stays
        // empty.
        std::string_view value;
        if (name.size() < argument.size())
            value = argument.substr(name.size() + 1);
        else if (++i < arguments.size())
            value = arguments[i];
        if (!option->read(value, options)) {
            fault = fmt::format("{} wants {}, not \"{}\".", name, option->value, value);
            return {};
        }
    }
    // Tested after the loop, so that the order of the two options doesn't matter.
    if (!options.picture.empty() && !options.video.empty()) {
        fault = "--picture and --video can't be combined.";
        return {};
    }
    return options;
}

std::string help_text()
{
    std::string text = "ludo: a board game for two to four players, on one device, against the computer or online.\n\n"
                       "  tamoludo://join/CODE     join that private room, also if the game is already running\n";
    for (const Option& option : ALL) {
        if (option.name == PICTURES)
            text += "\nWith or without a display:\n";
        text += fmt::format("  {:24} {}\n", fmt::format("{} {}", option.name, option.value), option.description);
    }
    // Declared before the program, which keeps a reference to it and so must be destroyed first.
    ScriptedDevice device;
    const Program program(device, {}); // its modules add the scenes
    text += "\nScenes (scenes/main is a match):\n";
    for (const std::string& path : scenes::all())
        if (!scenes::about(path).is_part)
            text += fmt::format("  {}\n", path);
    return text;
}
