#pragma once
#include "engine/scene/node.h"
#include "game/shared/goods/season_definition.h"

/// The season that runs. A new one comes with a new version of the game.
class SeasonManager : public Node {
public:
    const SeasonDefinition& season() const { return SeasonDefinition::shared(); }
    const std::string& get_current_season_id() const { return season().id; }

    // In the player's language
    std::string get_season_name() const;
    std::string get_tagline() const;
    /// "12j 4h"
    std::string get_countdown_text() const;

    /// A picture of 16 to 9; "" when there is none.
    std::string get_key_art() const;
    bool has_started() const;
    /// 0 when it is over.
    std::int64_t get_seconds_until_end() const;
};
