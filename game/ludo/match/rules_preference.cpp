/*
 * Reads and writes the player's last choice of rules in a small configuration file.
 */
#include "game/ludo/match/rules_preference.h"
#include "engine/base/log.h"
#include "engine/files/config_file.h"
#include <cerrno>
#include <cstring>

static constexpr char PATH[] = "match_rules.cfg";

RulesPreference RulesPreference::load_choice()
{
    const ConfigFile file(PATH);
    const Json& section = file.section("rules");
    // The inner call is the fallback for a "custom" stored as a number: 1 counts as true, 0 or a
    // missing entry as false.
    return {MatchRules::from_dict(dictionary_in(section, "rules")),
        bool_in(section, "custom", real_in(section, "custom") != 0)};
}

void RulesPreference::save_choice() const
{
    ConfigFile file(PATH);
    file.set("rules", "rules", rules.to_dict());
    file.set("rules", "custom", custom);
    if (!file.save())
        log_warning("RulesPreference: préférence non enregistrée ({})", std::strerror(errno));
}
