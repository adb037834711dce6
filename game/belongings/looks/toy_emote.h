#pragma once
#include "game/belongings/looks/emote_effect.h"
#include "game/belongings/looks/toy.h"

/// An emote whose model and animation are defined by its record.
class ToyEmote : public EmoteEffect {
public:
    explicit ToyEmote(const ToyPlan& plan);

private:
    void set_up(const Context& context) override;
    void pose(double time) override { _toy->pose(time); }

    const ToyPlan& _plan;
    Toy* _toy = nullptr;
};

/// Adds a scene for each emote that is defined by its record.
void add_toy_emotes();
