/*
 * Stages a match with pawns in varied places and repeats one gesture seat after seat, with a scene
 * for each gesture and view. The node skips the intro, then loops over the seats for as long as it
 * runs.
 */
#include "engine/scene/scenes.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/intro/match_intro_director.h"
#include "tools/gallery/table/board/open.h"
#include "tools/gallery/table/board/stage.h"

using enum PawnState;

namespace {

/// Makes the same gesture with every seat in turn.
class ShownGesture : public Node {
public:
    explicit ShownGesture(std::string_view move) : _move(move) { }

private:
    void ready() override { _play(); }
    Task<> _play();

    // A copy, so the node does not depend on the caller's text.
    std::string _move;
};

}

Task<> ShownGesture::_play()
{
    auto& match = static_cast<MatchScene&>(*parent());
    co_await frames(2);
    match.intro().skip();
    co_await seconds(0.3);
    // There is no end condition: seats go 0, 1, 2, 3, 0 and so on, and the wait at the bottom is
    // what hands control back between gestures.
    for (int seat = 0;; seat = (seat + 1) % 4) {
        match.pawns().get_gestures().play_seat_emote(
            seat, {_move, _move, _move == "shush" ? "pictures/reactions/anim_shush.png" : ""});
        co_await seconds(0.8);
    }
}

static std::unique_ptr<Node> _build(std::string_view move, bool is_from_above)
{
    // The pawns stand in yards, together on a cell, next to others, in a home lane and at home.
    auto match =
        staged_match({{0, -1, RING, 20}, {1, -1, RING, 20}, {8, -1, RING, 47}, {4, -1, HOME_LANE, 53},
                         {5, -1, HOME_LANE, 54}, {9, -1, FINI, 56}, {10, -1, FINI, 56}, {12, -1, CAPTURED, -1, 0}},
            is_from_above);
    match->add<ShownGesture>(move);
    return match;
}

void add_gesture_gallery()
{
    for (const std::string_view move : {"dance", "tease", "shrug", "shush", "bow", "spin"})
        for (const bool is_from_above : {false, true})
            scenes::add(fmt::format("scenes/test/gesture_{}{}", move, is_from_above ? "_top" : ""),
                [=] { return _build(move, is_from_above); });
}
