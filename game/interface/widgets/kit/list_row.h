#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/kit/avatar.h"

class ColorFill;
class CountryFlag;
class GlyphBox;
class Label;
class NotificationBadge;
class ProgressTrack;

/// The row that all lists use: for a player, a message, a mission. The whole row is one button; further actions are
/// behind its overflow button. Parts that aren't set take no space. Rows that belong together are placed on a `Tray`.
class ListRow : public Button {
public:
    static constexpr float HEIGHT_PORTRAIT = 56, HEIGHT_LANDSCAPE = 48, TOUCH = 48;
    static constexpr float RAIL_WIDTH = 3, RAIL_INSET = 2;
    static constexpr Avatar::Size AVATAR_PORTRAIT = Avatar::S40, AVATAR_LANDSCAPE = Avatar::S32;

    explicit ListRow(std::string title = "Titre", std::string subtitle = "", std::string meta = "");
    /// Removes the player set by `set_player`. `meta`, such as a time or an amount, is hidden on narrow screens.
    void set_row(std::string title, std::string subtitle = "", std::string meta = "");
    void set_title(std::string title);
    /// Shows a player's name as the title, untranslated, with the photo or the first letters, and the flag.
    void set_player(std::string name, std::string user_id = "");
    void set_subtitle(std::string subtitle);
    void set_meta(std::string meta);
    void set_tag(std::string tag);

    // The avatar: a seat, a player's photo, the first two letters of `glyph`, or an icon
    void set_seat_id(int seat_id);
    void set_user_id(std::string user_id);
    void set_glyph(std::string glyph);
    void set_icon_name(std::string icon_name);
    /// Shows the flag of a country before the title if there is no player.
    void set_country_code(std::string country_code);
    Avatar& avatar() const { return _avatar; }

    /// Adds a coloured strip along the left edge. A transparent colour removes it.
    void set_rail(Color rail);
    /// Marks the row as new, by a bold title and a dot.
    void set_unread(bool unread);
    void set_badge(int count);
    void set_check(bool checked);
    void set_show_overflow(bool show_overflow);
    void set_show_progress(bool show_progress);
    /// Shows the progress bar below the texts.
    void set_progress(double ratio, bool animate = true);
    ProgressTrack& progress() const { return _progress; }
    /// For rows that can't be pressed.
    void make_inert();

    Signal<> overflow_pressed;

protected:
    void enter() override;
    void disabled_change() override;

    Label& title_label() const { return _title; }
    /// For further parts between the texts and the right edge.
    Row& row() const { return _row; }

private:
    void _lay_out();
    void _show_player(const std::string& name, std::string user_id);
    void _refresh_avatar();
    void _refresh_badge();

    Margin& _content;
    Row& _row;
    Avatar& _avatar;
    Column& _texts;
    CountryFlag& _flag;
    Label& _title;
    Label& _tag;
    Label& _subtitle;
    ProgressTrack& _progress;
    Label& _meta;
    NotificationBadge& _badge;
    GlyphBox& _check;
    Button& _overflow;
    ColorFill& _rail;
    std::string _glyph, _icon_name, _user_id;
    int _seat_id = -1;
    int _count = 0;
    bool _has_player = false;
    bool _is_unread = false;
};

/// A row on white paper, for something that waits for the player, such as an invitation or a mission.
class PaperRow : public ListRow {
public:
    explicit PaperRow(std::string title = "Titre", std::string subtitle = "", std::string meta = "");
};

/// A row with a dashed outline, which offers to add something at the end of a list.
class DashedRow : public ListRow {
public:
    explicit DashedRow(std::string title, std::string icon_name = "add");
    /// Uses the accent colour.
    void set_accent(bool accent);

protected:
    void draw(Canvas& canvas) override;

private:
    Color _ink;
};
