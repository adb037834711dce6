#pragma once
#include "engine/scene/node.h"

class MatchScene;

/// Lets other modules add their parts to each match. They connect when they are opened and are called in that order, so
/// that a module finds what the modules that it uses have added:
///
///     service<MatchOpening>().begun.connect([](MatchScene& match) { match.interface_layer().add<PlayerHUD>(); });
class MatchOpening : public Node {
public:
    /// The scene exists, and `GameSetup` describes this match, even if it was saved. The board is not set up yet.
    Signal<MatchScene&> entered;
    /// All pawns stand where play begins. The first turn has not begun.
    Signal<MatchScene&> prepared;
    /// Emitted in place of the first turn in a variant without turns. The module that runs the variant starts it.
    Signal<MatchScene&> racing;
    /// The first turn has begun. The match can be displayed and commented on.
    Signal<MatchScene&> begun;
    /// Everything that displays the match has been added.
    Signal<MatchScene&> settled;
};
