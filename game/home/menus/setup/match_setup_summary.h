#pragma once
#include "engine/ui/containers.h"
#include <map>

class Button;
class Label;
class ScrollView;

/// The match as it has been chosen, in a few pills above the button that begins it. Each leads to where it is set.
class MatchSetupSummary : public Column {
public:
    static constexpr float TOUCH = 48;

    MatchSetupSummary();
    /// Pills stand in the order in which they first came.
    void set_pill(const std::string& key, std::string_view icon_name, std::string text);
    /// Nothing for a key without a pill.
    Button* pill(const std::string& key) const;
    std::string pill_text(const std::string& key) const;

    Signal<std::string> pill_pressed;

private:
    void ready() override;
    void draw_over(Canvas& canvas) override;
    void _set_compact(bool compact);
    void _dress(Button& pill) const;
    Button& _add_pill(const std::string& key);

    Label& _caption;
    Flow& _pills; ///< on wide screens
    ScrollView& _strip; ///< upright: one line that can be pushed along
    Row& _row;
    std::vector<std::pair<std::string, Button*>> _known;
    bool _is_compact = false;
};
