/*
 * Converts a race's settings to JSON and back and checks them. Two tables link keys to members,
 * and the code that writes, reads and, for numbers, checks them loops over the rows, while mines
 * and bonus types are handled apart. parse_config() reports no errors but falls back to defaults;
 * validate_config() lists what is wrong.
 */
#include "game/ludo/runner_rules/runner_session.h"
#include <fmt/format.h>

using Cells = std::vector<int>;

static constexpr struct {
    std::string_view key;
    int RunnerConfig::* value;
    // A row without limits accepts 0 to INT_MAX. A row with one number, such as cycle_ms, sets the
    // lower limit alone.
    int lowest = 0, highest = INT_MAX;
} NUMBERS[] = {
    {"dice_per_cycle", &RunnerConfig::dice_per_cycle, 1, RunnerSession::MAX_DICE - 1},
    {"cycle_ms", &RunnerConfig::cycle_ms, 3000},
    {"between_cycles_ms", &RunnerConfig::between_cycles_ms},
    {"first_cycle_delay_ms", &RunnerConfig::first_cycle_delay_ms},
    {"max_mines_per_player", &RunnerConfig::max_mines_per_player, 1, 10},
    {"wave_start_cycle", &RunnerConfig::wave_start_cycle, 1},
    {"wave_speed", &RunnerConfig::wave_speed, 1, 20},
    {"bonus_every", &RunnerConfig::bonus_every},
    {"bonus_lifetime", &RunnerConfig::bonus_lifetime, 1},
};
static constexpr std::pair<std::string_view, bool RunnerConfig::*> FLAGS[] = {
    {"own_barriers_block", &RunnerConfig::own_barriers_block},
    {"early_close", &RunnerConfig::early_close},
    {"placed_mines", &RunnerConfig::placed_mines},
    {"wave", &RunnerConfig::wave},
};

Json as_json(const RunnerConfig& config)
{
    Json record{{"mines", config.mines}, {"bonus_types", config.bonus_types}};
    for (const auto& number : NUMBERS)
        record[number.key] = config.*number.value;
    for (const auto& [key, flag] : FLAGS)
        record[key] = config.*flag;
    return record;
}

static void _validate_mines(const Cells& mines, std::vector<std::string>& errors)
{
    const Cells forbidden = RunnerSession::forbidden_mine_cells();
    for (auto mine = mines.begin(); mine != mines.end(); ++mine) {
        // A mine yields at most one error, for the first check that it fails. The last check
        // searches only the mines before it, so if 5 is allowed, the list 5, 9, 5 reports the
        // second 5 and not the first.
        if (*mine < 0 || *mine >= BoardConfig::RING_SIZE)
            errors.push_back(fmt::format("mine_out_of_ring:{}", *mine));
        else if (std::find(forbidden.begin(), forbidden.end(), *mine) != forbidden.end())
            errors.push_back(fmt::format("mine_on_forbidden_cell:{}", *mine));
        else if (std::find(mines.begin(), mine, *mine) != mine)
            errors.push_back(fmt::format("mine_duplicate:{}", *mine));
    }
}

std::vector<std::string> RunnerSession::validate_config(const RunnerConfig& config)
{
    std::vector<std::string> errors;
    for (const auto& number : NUMBERS)
        if (const int value = config.*number.value; value < number.lowest || value > number.highest)
            errors.push_back(std::string(number.key));
    _validate_mines(config.mines, errors);
    if (config.bonus_types.empty())
        errors.push_back("bonus_types");
    for (const std::string& type : config.bonus_types)
        if (bonus_type_of(type) == NO_BONUS)
            errors.push_back("bonus_type:" + type);
    return errors;
}

RunnerConfig RunnerSession::parse_config(const Json& raw)
{
    RunnerConfig config;
    for (const auto& number : NUMBERS)
        config.*number.value = int32_in(raw, number.key, config.*number.value);
    for (const auto& [key, flag] : FLAGS)
        config.*flag = bool_in(raw, key, config.*flag);
    if (raw.contains("mines") && raw["mines"].is_array())
        config.mines = ints_in(raw, "mines");
    if (raw.contains("bonus_types") && raw["bonus_types"].is_array()) {
        // A given list replaces the default types. An empty one stays empty, fails the check below
        // and leads to the default config.
        config.bonus_types.clear();
        // Entries that aren't strings are kept as their JSON text, so 7 becomes "7" and
        // validate_config() judges it like any other name.
        for (const Json& type : raw["bonus_types"])
            config.bonus_types.push_back(type.is_string() ? type.get<std::string>() : type.dump());
    }
    if (validate_config(config).empty())
        return config;
    // If only the mines are invalid, keep all other settings.
    if (!validate_config({.mines = config.mines}).empty())
        config.mines = RunnerConfig().mines;
    // One bad number discards everything: with cycle_ms at 2000, below its limit of 3000, the
    // caller gets the defaults even if the mines and flags were valid.
    return validate_config(config).empty() ? config : RunnerConfig();
}
