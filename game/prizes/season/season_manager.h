#pragma once
#include "engine/scene/node.h"
#include "game/shared/goods/season_definition.h"

/// The current season. A new one comes with a new version of the game.
class SeasonManager : public Node {
public:
    const SeasonDefinition& season() const { return SeasonDefinition::shared(); }
    const std::string& get_current_season_id() const { return season().id; }

    // In the player's language
    std::string get_season_name() const;
    std::string get_tagline() const;
    /// The time left, such as "12j 4h".
    std::string get_countdown_text() const;

    /// Returns the path of a 16:9 picture, or "" if there is none.
    std::string get_key_art() const;
    bool has_started() const;
    /// Returns 0 if the season is over.
    std::int64_t get_seconds_until_end() const;
};
