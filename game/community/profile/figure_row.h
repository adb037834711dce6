#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"

/// Shows figures side by side, each above its caption.
class FigureRow : public Row {
public:
    struct Figure {
        std::string value, caption;
        bool is_player = false; ///< the caption is a player's name
    };
    explicit FigureRow(float text_size = 22) : Row(8), _text_size(text_size) { }
    void show_figures(const std::vector<Figure>& figures);
    /// Shows a player's statistics, or dashes if they aren't known.
    void show_career(const std::optional<PlayerStats>& stats);

private:
    const float _text_size;
};
