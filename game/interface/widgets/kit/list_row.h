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

/// The row of every list: a player, a message, a mission. The whole row is one button; further actions stand behind its
/// overflow button. What is not set takes no room. Rows that belong together lie on a `Tray`.
class ListRow : public Button {
public:
    static constexpr float HEIGHT_PORTRAIT = 56, HEIGHT_LANDSCAPE = 48, TOUCH = 48;
    static constexpr float RAIL_WIDTH = 3, RAIL_INSET = 2;

    explicit ListRow(std::string title = "Titre", std::string subtitle = "", std::string meta = "");
    /// Whoever `set_player` has put there is gone. `meta`, a time or an amount, is left out on narrow screens.
    void set_row(std::string title, std::string subtitle = "", std::string meta = "");
    void set_title(std::string title);
    /// A player's name for a title, as it was written, with the photo or first letters, and the flag.
    void set_player(std::string name, std::string user_id = "");
    void set_subtitle(std::string subtitle);
    void set_meta(std::string meta);
    void set_tag(std::string tag);

    // The disc in front: a seat, a player's photo, the first two letters of `glyph`, or an icon
    void set_seat_id(int seat_id);
    void set_user_id(std::string user_id);
    void set_glyph(std::string glyph);
    void set_icon_name(std::string icon_name);
    /// The flag of that country before the title, where there is no player.
    void set_country_code(std::string country_code);
    Avatar& avatar() const { return _avatar; }

    /// A strip of that colour along the edge; none when transparent.
    void set_rail(Color rail);
    /// Title and dot say that there is something new.
    void set_unread(bool unread);
    void set_badge(int count);
    void set_check(bool checked);
    void set_show_overflow(bool shown);
    void set_show_progress(bool shown);
    /// Shows the track below the texts.
    void set_progress(double ratio, bool animate = true);
    ProgressTrack& progress() const { return _progress; }
    /// For rows that offer nothing to press.
    void make_inert();

    Signal<> overflow_pressed;

protected:
    void enter() override;
    void disabled_change() override;

    Label& title_label() const { return _title; }
    /// Between the texts and the right edge.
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

/// A row that waits for this very player, on white paper of its own: an invitation, a mission.
class PaperRow : public ListRow {
public:
    explicit PaperRow(std::string title = "Titre", std::string subtitle = "", std::string meta = "");
};

/// The row at the end of a list that offers to add something: a dashed outline.
class DashedRow : public ListRow {
public:
    explicit DashedRow(std::string title, std::string icon_name = "add");
    /// In the accent's colour.
    void set_accent(bool accent);

protected:
    void draw(Canvas& canvas) override;

private:
    Color _ink;
};
