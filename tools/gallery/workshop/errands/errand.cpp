/*
 * Holds the options, the help texts and the exit code in variables shared by the whole file.
 * `take` replaces the options, so the lookups find nothing before it runs. `number` and `list`
 * build on `text`, which compares plain beginnings, and `help` joins what the `add` calls have
 * collected so far.
 */
#include "tools/gallery/workshop/errands/errand.h"
#include "engine/base/text.h"
#include "engine/images/codec.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"

static std::vector<std::string> given_options, descriptions;
static int code = 0;

void errand::take(std::vector<std::string> options)
{
    given_options = std::move(options);
}

bool errand::has(std::string_view option)
{
    return std::ranges::find(given_options, option) != given_options.end();
}

std::string errand::text(std::string_view beginning, std::string otherwise)
{
    for (const std::string& option : given_options)
        if (option.starts_with(beginning))
            otherwise = option.substr(beginning.size());
    return otherwise;
}

double errand::number(std::string_view beginning, double otherwise)
{
    // A line break stands for "not given", so an empty text still counts as given: "reps=" yields
    // 0 and not `otherwise`.
    const std::string given = text(beginning, "\n");
    return given == "\n" ? otherwise : std::strtod(given.c_str(), nullptr);
}

std::vector<std::string> errand::list(std::string_view beginning)
{
    std::vector<std::string> parts;
    // "only=a,,b" yields "a" and "b". Without the option the list is empty.
    for (const std::string_view part : split(text(beginning), ","))
        if (!part.empty())
            parts.emplace_back(part);
    return parts;
}

void errand::add(std::string options, std::string description)
{
    descriptions.push_back(fmt::format("  -- {}\n      {}\n", options, description));
}

void errand::add(std::string path, std::string options, std::string description, scenes::Factory factory)
{
    descriptions.push_back(
        fmt::format("  {}{}{}\n      {}\n", path, options.empty() ? "" : " -- ", options, description));
    scenes::add(path, std::move(factory));
}

std::string errand::help()
{
    return "\nOptions for scenes, after a lone \"--\":\n" + fmt::format("{}", fmt::join(descriptions, ""));
}

bool errand::ends_itself(std::string_view scene)
{
    return scene.starts_with("scenes/tools/") || !text("--shot=").empty();
}

bool errand::take_picture(const std::filesystem::path& file)
{
    return save_image(service<Interface>().take_picture(), file);
}

void errand::end(int with_code)
{
    // Stored before the request to quit, so that `exit_code` has it however soon the program ends.
    code = with_code;
    service<Device>().quit();
}

int errand::exit_code()
{
    return code;
}
