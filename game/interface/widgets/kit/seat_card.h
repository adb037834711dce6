#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/icon.h"
#include "engine/ui/widgets/panel.h"

class Avatar;
class Button;
class CountryFlag;
class IconLabel;
class Label;
class SegmentedTabs;

/// One seat of a match that is being prepared: who sits there, in what state, and what can be changed. A seat is told
/// by its colour and its sign together.
class SeatCard : public PanelBox {
public:
    static constexpr float MIN_HEIGHT_PORTRAIT = 56, MIN_HEIGHT_LANDSCAPE = 48;

    explicit SeatCard(int seat_id = 0);
    /// Whoever `set_player` has put there is gone. The seat's colour stands in for an empty title.
    void set_seat(int seat_id, std::string title = "", std::string subtitle = "");
    /// The title is a player's name, as it was written, with the photo or first letters, and the flag.
    void set_player(std::string name, std::string user_id = "");
    /// "bot", "IA"
    void set_state(std::string glyph, std::string text, Icon icon = {});
    /// No button for an empty glyph.
    void set_action(std::string glyph, std::string tooltip = "", Icon icon = {});
    /// No choice of difficulty for an empty list.
    void set_difficulty(std::vector<std::string> tabs, std::vector<std::string> short_tabs, int index = 0);
    int difficulty_index() const;
    /// Faded, for a player who has refused.
    void set_dimmed(bool dimmed);
    Avatar& avatar() const { return _avatar; }
    CountryFlag& flag() const { return _flag; }

    Signal<> action_pressed;
    Signal<int> difficulty_selected;

protected:
    void enter() override;

private:
    void _lay_out();
    void _show_player(const std::string& name, const std::string& user_id);

    Margin& _content;
    Row& _row;
    Avatar& _avatar;
    CountryFlag& _flag;
    Label& _title;
    Label& _subtitle;
    IconLabel& _state;
    Button& _action;
    Row& _difficulty_row;
    SegmentedTabs& _difficulty;
    bool _has_player = false;
};
