#include "tools/gallery/workshop/shockwave/tuning_lines.h"
#include "engine/base/text.h"

void tuning_lines::copy(const BoardTuning& from, BoardTuning& to)
{
    to.shockwave_height = from.shockwave_height;
    to.shockwave_duration = from.shockwave_duration;
    to.shockwave_stretch_scale = from.shockwave_stretch_scale;
    to.shockwave_squash_scale = from.shockwave_squash_scale;
    to.shockwave_tilt_degrees = from.shockwave_tilt_degrees;
    to.shockwave_far_amplitude = from.shockwave_far_amplitude;
    to.shockwave_delay_per_cell = from.shockwave_delay_per_cell;
}

std::string tuning_lines::written(const std::string& record, const BoardTuning& tuning)
{
    const auto vector = [](Vec3 scale) { return fmt::format("[{:.6g}, {:.6g}, {:.6g}]", scale.x, scale.y, scale.z); };
    const std::pair<std::string, std::string> values[] = {
        {"shockwave_height", fmt::format("{:.6g}", tuning.shockwave_height)},
        {"shockwave_duration", fmt::format("{:.6g}", tuning.shockwave_duration)},
        {"shockwave_stretch_scale", vector(tuning.shockwave_stretch_scale)},
        {"shockwave_squash_scale", vector(tuning.shockwave_squash_scale)},
        {"shockwave_tilt_degrees", fmt::format("{:.6g}", tuning.shockwave_tilt_degrees)},
        {"shockwave_far_amplitude", fmt::format("{:.6g}", tuning.shockwave_far_amplitude)},
        {"shockwave_delay_per_cell", fmt::format("{:.6g}", tuning.shockwave_delay_per_cell)},
    };
    const char* end = record.find("\r\n") != record.npos ? "\r\n" : "\n";
    std::vector<std::string> lines = split(record, end);
    for (const auto& [name, value] : values) {
        const std::string line = name + " = " + value;
        const auto existing =
            std::ranges::find_if(lines, [&](const std::string& other) { return other.starts_with(name + " = "); });
        if (existing != lines.end()) {
            *existing = line;
            continue;
        }
        auto last = lines.end();
        while (last != lines.begin() && trimmed(*std::prev(last)).empty())
            --last;
        lines.insert(last, line);
    }
    return fmt::format("{}", fmt::join(lines, end));
}
