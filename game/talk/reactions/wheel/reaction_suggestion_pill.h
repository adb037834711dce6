#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/button.h"

/// Offers a reaction beside the button that holds them all, while a line runs down. A tap sends it.
class ReactionSuggestionPill : public Button {
public:
    static constexpr float HEIGHT = 48, GAP = 8;

    ReactionSuggestionPill();
    /// Both in the interface's coordinates.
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
