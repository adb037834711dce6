#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

class Texture;

/// The disc that stands for a player: the photo, else an icon, else two letters on the seat's colour. A player with a
/// seat also has the seat's sign. A dot can show whether the player is online.
class Avatar : public Control {
public:
    enum Size { S24 = 24, S32 = 32, S40 = 40, S60 = 60, S96 = 96, S120 = 120 };
    enum Status { NONE, ONLINE, OFFLINE, IN_GAME, AWAY };

    explicit Avatar(Size size = S40);
    void set_avatar_size(Size size);
    Size avatar_size() const { return _size; }
    /// 0 to 3; -1: no seat.
    void set_seat_id(int seat_id);
    /// The name whose first letters are shown.
    void set_identity(std::string identity);
    void set_icon_name(std::string icon_name);
    void set_status(Status status);
    /// The player whose photo is shown; empty: no photo.
    void set_user_id(std::string user_id);

    bool is_showing_photo() const { return _photo != nullptr; }
    /// The letters that are shown if there is neither a photo nor an icon.
    std::string initials() const;

protected:
    void enter() override;
    void ready() override;
    void draw(Canvas& canvas) override;
    void language_change() override { queue_redraw(); }

private:
    void _picture_changed(const std::string& user_id);
    void _refresh_photo(bool animate);
    Color _fill() const;
    std::string_view _icon_key() const;
    void _draw_photo(Canvas& canvas) const;
    void _draw_letters(Canvas& canvas, Color ink) const;
    void _draw_sign(Canvas& canvas) const;

    Size _size;
    int _seat_id = -1;
    std::string _identity, _icon_name, _user_id;
    Status _status = NONE;
    std::shared_ptr<Texture> _photo;
    float _photo_opacity = 1;
};
