#pragma once
#include "engine/base/random.h"
#include "game/ludo/match/turns/shown_pawn.h"
#include "game/table/feedback/comic_pop.h"

class PawnController;

/// Shows a comic word in the captor's colours at each capture, beside the pawns so that they stay visible.
class ComicPopLayer : public Control {
public:
    static constexpr std::string_view WORDS[] = {
        "BAM !", "PAF !", "BOUM !", "VLAN !", "POW !", "TCHAK !", "WHAM !", "K.O. !"};
    static constexpr float FONT_RATIO = 0.115f;
    static constexpr int FONT_MIN = 40, FONT_MAX = 88;
    static constexpr Vec2 EDGE_MARGIN{2.6f, 1.8f}; ///< from a word's centre to the edges, in font sizes

    ComicPopLayer();
    /// Provides the pawns' positions. If null, words appear at a fixed place.
    Weak<PawnController> pawn_controller;

    /// Shows any word. If `world` is given, the word stays beside that point while the camera moves.
    ComicPop& spawn(std::string word, Color main, Color light, std::optional<Vec3> world = {});

protected:
    void ready() override;
    void process(double seconds) override;

private:
    struct Entry {
        Weak<ComicPop> pop;
        std::optional<Vec3> world;
        Vec2 direction{0, -1}; ///< from that point to the word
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
