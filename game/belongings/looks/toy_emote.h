#pragma once
#include "game/belongings/looks/emote_effect.h"
#include "game/belongings/looks/toy.h"

/// An emote that is built and moves as its record says.
class ToyEmote : public EmoteEffect {
public:
    explicit ToyEmote(const ToyPlan& plan);

private:
    void set_up(const Context& context) override;
    void pose(double time) override { _toy->pose(time); }

    const ToyPlan& _plan;
    Toy* _toy = nullptr;
};

/// A scene for each that is built by its record.
void add_toy_emotes();
