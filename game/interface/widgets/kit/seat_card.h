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

/// A seat of a match that is being prepared: its player, its state, and what can be changed. The seat can be recognised
/// by its colour and its sign.
class SeatCard : public PanelBox {
public:
    static constexpr float MIN_HEIGHT_PORTRAIT = 56, MIN_HEIGHT_LANDSCAPE = 48;

    explicit SeatCard(int seat_id = 0);
    /// Removes the player set by `set_player`. An empty title is replaced by the name of the seat's colour.
    void set_seat(int seat_id, std::string title = "", std::string subtitle = "");
    /// Shows a player's name as the title, untranslated, with the photo or the first letters, and the flag.
    void set_player(std::string name, std::string user_id = "");
    /// Shows an icon and a short text, such as "bot" and "IA" for a computer player.
    void set_state(std::string glyph, std::string text, Icon icon = {});
    /// Empty `glyph`: no button.
    void set_action(std::string glyph, std::string tooltip = "", Icon icon = {});
    /// Empty `tabs`: no choice of difficulty.
    void set_difficulty(std::vector<std::string> tabs, std::vector<std::string> short_tabs, int index = 0);
    int difficulty_index() const;
    /// Fades the card, for a player who has declined.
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
