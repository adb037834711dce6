#pragma once
#include "engine/base/random.h"
#include "game/ludo/match/turns/shown_pawn.h"
#include "game/table/feedback/comic_pop.h"

class PawnController;

/// Stamps each capture with a comic word in the captor's colours: beside it, so that all see who was hit.
class ComicPopLayer : public Control {
public:
    static constexpr std::string_view WORDS[] = {
        "BAM !", "PAF !", "BOUM !", "VLAN !", "POW !", "TCHAK !", "WHAM !", "K.O. !"};
    static constexpr float FONT_RATIO = 0.115f;
    static constexpr int FONT_MIN = 40, FONT_MAX = 88;

    ComicPopLayer();
    /// Tells where the pawns are; without one, words appear at a fixed place.
    Weak<PawnController> pawn_controller;

    /// Any word, beside a point of the world if one is given: it stays there while the camera moves.
    ComicPop& spawn(std::string word, Color main, Color light, std::optional<Vec3> world = {});

protected:
    void ready() override;
    void process(double seconds) override;

private:
    struct Entry {
        Weak<ComicPop> pop;
        std::optional<Vec3> world;
        Vec2 way{0, -1}; ///< from that point to the word
        Vec2 nudge{0}; ///< so that words of one move do not cover each other
    };
    void _on_capture_impact(const ShownPawn& captured, const ShownPawn& capturing);
    int _font_size() const;
    void _place(const Entry& entry) const;
    Vec2 _margin() const;
    Vec2 _point_of(const Entry& entry) const;

    std::vector<Entry> _pops;
    std::string_view _last_word;
    Random _random = Random::from_entropy();
};
