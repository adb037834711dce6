/*
 * Moves the shockwave's values between two tunings and into the text of a record. Both functions
 * walk the same table of names and member pointers, and std::visit picks the code for a number or
 * a vector. The rest of the record's text is kept.
 */
#include "tools/gallery/workshop/shockwave/tuning_lines.h"
#include "engine/base/text.h"
#include <variant>

using TuningField = std::variant<double BoardTuning::*, Vec3 BoardTuning::*>;

// A field missing here is neither copied nor saved. The names must match the keys in the record.
static constexpr std::pair<const char*, TuningField> SHOCKWAVE_PROPERTIES[] = {
    {"shockwave_height", &BoardTuning::shockwave_height},
    {"shockwave_duration", &BoardTuning::shockwave_duration},
    {"shockwave_stretch_scale", &BoardTuning::shockwave_stretch_scale},
    {"shockwave_squash_scale", &BoardTuning::shockwave_squash_scale},
    {"shockwave_tilt_degrees", &BoardTuning::shockwave_tilt_degrees},
    {"shockwave_far_amplitude", &BoardTuning::shockwave_far_amplitude},
    {"shockwave_delay_per_cell", &BoardTuning::shockwave_delay_per_cell},
};

// Six significant digits hide rounding noise: 0.30000000000000004 is written as 0.3.
static std::string _as_text(double value)
{
    return fmt::format("{:.6g}", value);
}

static std::string _as_text(Vec3 value)
{
    return fmt::format("[{:.6g}, {:.6g}, {:.6g}]", value.x, value.y, value.z);
}

void tuning_lines::copy(const BoardTuning& from, BoardTuning& to)
{
    for (const auto& [name, property] : SHOCKWAVE_PROPERTIES)
        std::visit([&](auto field) { to.*field = from.*field; }, property);
}

std::string tuning_lines::written(const std::string& record, const BoardTuning& tuning)
{
    const char* end = record.find("\r\n") != record.npos ? "\r\n" : "\n";
    std::vector<std::string> lines = split(record, end);
    for (const auto& [name, property] : SHOCKWAVE_PROPERTIES) {
        // The " = " belongs to the search, so a longer name with the same beginning doesn't match.
        const std::string beginning = std::string(name) + " = ";
        const std::string line = beginning + std::visit([&](auto field) { return _as_text(tuning.*field); }, property);
        const auto existing =
            std::ranges::find_if(lines, [&](const std::string& other) { return other.starts_with(beginning); });
        if (existing != lines.end()) {
            *existing = line;
            continue;
        }
        // Steps back over blank lines, so several new lines follow one another in table order.
        auto last = lines.end();
        while (last != lines.begin() && trimmed(*std::prev(last)).empty())
            --last;
        lines.insert(last, line);
    }
    return fmt::format("{}", fmt::join(lines, end));
}
