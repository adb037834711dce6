#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/button.h"

/// Suggests a reaction next to the button of the wheel, while a line shows the remaining time. A tap sends it.
class ReactionSuggestionPill : public Button {
public:
    static constexpr float HEIGHT = 48, GAP = 8;

    ReactionSuggestionPill();
    /// Shows the reaction beside `anchor`, within `bounds`. Both are in interface coordinates.
    void show_for(const std::string& key, const Rect& anchor, const Rect& bounds);
    void hide_now();
    const std::string& get_key() const { return _key; }

private:
    void process(double) override { queue_redraw(); }
    void draw_over(Canvas& canvas) override;

    std::string _key;
    std::int64_t _shown_at_ms = 0;
    Tween _pop;
};
