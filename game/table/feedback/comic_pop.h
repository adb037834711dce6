#pragma once
#include "engine/ui/control.h"

/// A comic word in a coloured burst, centred on the control's position. It pops up, stays for a moment, fades and
/// deletes itself.
class ComicPop : public Control {
public:
    static constexpr int SPIKES = 12;
    static constexpr double POP_IN = 0.16, HOLD = 0.55, POP_OUT = 0.2;

    ComicPop();
    /// The same seed always creates the same shape.
    void setup(std::string word, int font_size, Color main, Color light, std::uint32_t rng_seed);
    void play();

    const std::string& word() const { return _word; }
    int font_size() const { return _font_size; }
    /// How far the burst extends from its centre.
    Vec2 reach() const { return _reach; }

protected:
    void draw(Canvas& canvas) override;

private:
    void _build_shapes(std::uint32_t seed);

    std::string _word;
    int _font_size = 0;
    Color _main, _light;
    float _tilt = 0;
    Vec2 _reach{0};
    std::vector<Vec2> _burst, _edge, _shadow;
};
