#pragma once
#include "engine/scene/node.h"

class MatchScene;

/// How other rooms add to each match. They connect when they are opened and are heard in that order, so that a room
/// finds what those that it uses have added:
///
///     service<MatchOpening>().begun.connect([](MatchScene& match) { match.interface_layer().add<PlayerHUD>(); });
class MatchOpening : public Node {
public:
    /// The scene stands and the set-up is that of this match, be it a saved one; the board is not set up yet.
    Signal<MatchScene&> entered;
    /// All pawns stand where play begins; the first turn has not begun.
    Signal<MatchScene&> prepared;
    /// Instead of a first turn, in a variant without turns: whoever drives it begins.
    Signal<MatchScene&> racing;
    /// The first turn has begun: the match can be shown and commented on.
    Signal<MatchScene&> begun;
    /// Whatever shows the match is there too.
    Signal<MatchScene&> settled;
};
