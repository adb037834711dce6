#pragma once
#include "engine/ui/containers.h"
#include <map>

class Button;
class Label;
class ScrollView;

/// A summary of the chosen match, as pills above the button that starts it. Pressing a pill leads to
/// the section for its setting.
class MatchSetupSummary : public Column {
public:
    static constexpr float TOUCH = 48;

    MatchSetupSummary();
    /// Adds or changes a pill. Pills are in the order in which they were added.
    void set_pill(const std::string& key, std::string_view icon_name, std::string text);
    /// Returns null if there is no pill with that key.
    Button* pill(const std::string& key) const;
    std::string pill_text(const std::string& key) const;

    Signal<std::string> pill_pressed; ///< its key

private:
    void ready() override;
    void draw_over(Canvas& canvas) override;
    void _set_compact(bool compact);
    void _style(Button& pill) const;
    Button& _add_pill(const std::string& key);

    Label& _caption;
    Flow& _pills; ///< on wide screens
    ScrollView& _strip; ///< in portrait: one line that can be scrolled
    Row& _row;
    std::vector<std::pair<std::string, Button*>> _pills_by_key;
    bool _is_compact = false;
};
