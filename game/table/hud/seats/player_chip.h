#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "game/table/nameplate/player_tag_renderer.h"

class AwayBadge;
class GlyphBox;
class Label;
class TweenOnce;

/// The plate of a seat. It shows who plays, how many of their pawns are home, and whether it is their turn.
class PlayerChip : public Button {
public:
    static constexpr float HEIGHT_FULL = 42, HEIGHT_COMPACT = 32;
    enum class Form { WIDE, STACKED, NARROW, COMPACT };

    /// `player_id` is the seat.
    explicit PlayerChip(int player_id);
    int player_id() const { return _player_id; }

    void set_active(bool active);
    /// `finished` of the `total` pawns of the seat are home.
    void set_score(int finished, int total);
    /// Call when it is known who plays, or when this has changed.
    void refresh();
    /// WIDE has the name beside the avatar. STACKED has it below, for narrow plates. NARROW also has smaller digits.
    /// COMPACT has no name.
    void set_form(Form form);
    /// Adds a small control below the plate, such as the items that the seat has. In forms with the name below the
    /// avatar, the control replaces the name.
    void hang(std::unique_ptr<Control> control);
    /// Returns how far that control reaches below the plate, or 0 if it is hidden or replaces the name.
    float hanging_height() const;
    /// Shakes the plate, because one of the seat's pawns was hit.
    void hit();
    /// True while the computer plays for a person who has handed over the seat.
    bool has_ai_badge() const { return _is_handed_over; }
    /// True while the player's connection is gone.
    bool is_away() const;

private:
    void ready() override;
    void _on_hand_off(int seat);
    void _show_player();
    void _dress();
    bool _is_stacked() const { return _form == Form::STACKED || _form == Form::NARROW; }
    void _place_hung();

    const int _player_id;
    Form _form = Form::WIDE;
    bool _is_active = false;
    bool _is_handed_over = false; ///< to the computer

    Column& _column;
    Row& _row;
    PlayerTagRenderer& _plate;
    GlyphBox& _ai_badge;
    Label& _score;
    TweenOnce& _hit_shake;
    AwayBadge& _away;
    Control* _hung = nullptr;
    Tween _lifting;
};
