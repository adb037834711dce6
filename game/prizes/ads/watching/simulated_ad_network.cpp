/*
 * Covers the screen with a placeholder, one layer above the advertisement dialog, and grants the
 * reward if it stayed open long enough. `show` waits for the corner button's `closed` signal and
 * then compares clock times, so the result doesn't depend on the frame rate.
 */
#include "game/prizes/ads/watching/simulated_ad_network.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/display_metrics.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/prizes/ads/watching/ad_corner.h"
#include "game/prizes/ads/watching/rewarded_ad_modal.h"

namespace {

class SimulatedAd final : public Control {
public:
    // `_lay_out` runs before `_since` is initialised, so it mustn't use the time left. The
    // countdown starts in the body.
    SimulatedAd() : _corner(_lay_out()) { _since = tree_time(); }

    bool has_earned() const { return _left() <= 0; }
    Signal<> closed;

protected:
    void enter() override { set_process(true); }
    void process(double) override { _corner.show_time_left(_left(), SECONDS); }
    void draw(Canvas& canvas) override { canvas.rect({{}, size()}, {0.04f, 0.06f, 0.16f}); }

private:
    static constexpr double SECONDS = 5;

    static std::int64_t tree_time() { return Tree::current().clock().milliseconds(); }
    // After 3,200 ms, 1.8 seconds are left. The value goes below 0 after five seconds, hence the
    // `<=` in `has_earned`.
    double _left() const { return SECONDS - double(tree_time() - _since) / 1000; }
    AdCorner& _lay_out();

    AdCorner& _corner;
    std::int64_t _since = 0;
};

}

AdCorner& SimulatedAd::_lay_out()
{
    constexpr float FROM_EDGE = 16;
    place(anchors::FULL);
    set_pointer_mode(PointerMode::STOP);
    add<Lamp>().place(anchors::FULL);
    auto& middle = add<Center>();
    middle.place(anchors::FULL, {2 * FROM_EDGE, 0, -2 * FROM_EDGE, 0});
    auto& texts = middle.add<Column>(12);
    for (const auto& [text, variation] :
        {std::pair("Publicité simulée", "TitleM"), {"Ici passerait la vidéo d'un réseau publicitaire.", "BodyM"}}) {
        auto& line = texts.add<Label>(text, variation);
        line.set_text_align(HorizontalAlign::CENTER);
        line.set_wrap(true);
    }
    const auto* metrics = find_service<DisplayMetrics>();
    const Sides safe = metrics ? metrics->safe_insets : Sides();
    auto& corner = add<AdCorner>();
    // Offsets are relative to the top right corner: with a safe inset of 20, the button's right
    // edge lies at -36.
    const float right = -FROM_EDGE - safe.right, top = FROM_EDGE + safe.top;
    corner.place(anchors::TOP_RIGHT, {right - AdCorner::SIDE, top, right, top + AdCorner::SIDE});
    corner.pressed.connect(this, [this] { closed.emit(); });
    return corner;
}

Task<bool> SimulatedAdNetwork::show()
{
    // Each load serves one showing; the next needs another `load`.
    _is_ready = false;
    auto& layer = add<Layer>(RewardedAdModal::LAYER + 1);
    auto& ad = layer.add<SimulatedAd>();
    co_await ad.closed;
    // Read before the layer is freed, because the layer owns `ad`.
    const bool has_earned = ad.has_earned();
    layer.queue_free();
    co_return has_earned;
}
