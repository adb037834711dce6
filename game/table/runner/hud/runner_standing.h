#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

/// The player's place in the race, and how many pawns are home.
class RunnerStanding : public Control {
public:
    struct Figures {
        int place = 0; ///< 0 if the player doesn't take part
        int racers = 0;
        int finished = 0; ///< pawns
        bool has_arrived = false; ///< with all pawns
        bool operator==(const Figures&) const = default;
    };

    RunnerStanding();
    void set_figures(const Figures& figures);
    const Figures& figures() const { return _figures; }

private:
    void draw(Canvas& canvas) override;
    void _draw_place(Canvas& canvas) const;
    bool _is_wide() const { return size().x > 1.4f * size().y; }
    float _letters() const;

    Figures _figures;
    Control& _place;
    Tween _place_bump;
};
