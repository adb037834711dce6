#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"

/// Figures side by side, each over what it counts.
class FigureRow : public Row {
public:
    struct Figure {
        std::string value, caption;
        bool is_player = false; ///< the caption is somebody's name
    };
    explicit FigureRow(float text_size = 22) : Row(8), _text_size(text_size) { }
    void show_figures(const std::vector<Figure>& figures);
    /// How somebody plays; dashes while that is not known.
    void show_career(const std::optional<PlayerStats>& stats);

private:
    const float _text_size;
};
