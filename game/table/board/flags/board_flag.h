#pragma once
#include "engine/world/sprite3d.h"
#include "game/table/board/flags/board_flag_tuning.h"

/// A text or picture that floats over the board.
///
/// It bobs for a while and then rests, so that a waiting match costs nothing.
class BoardFlag : public Node3D {
public:
    enum Mode {
        STATIC,
        PULSE, ///< fades out and in until the mode changes
    };

    explicit BoardFlag(const BoardFlagTuning& tuning);

    void set_text(std::string text, Color color = {});
    void set_icon(std::shared_ptr<Texture> image);
    void set_mode(Mode mode);
    /// Scales the text or picture; 1 is the size that the tuning sets.
    void set_size(float size);
    /// Blinks to draw attention.
    void play_blink_burst(int cycles = 3);
    /// Grows, fades out and deletes itself.
    void vanish();

private:
    void ready() override;
    void _show(Sprite3D& visual);
    void _fade(double opacity) { _visual->set_opacity(float(opacity)); }
    Tween _blink(double half_duration, int loops);

    const BoardFlagTuning _tuning;
    Text3D& _label;
    Sprite3D& _icon;
    Sprite3D* _visual; ///< `_label` or `_icon`, whichever is shown
    Tween _pulsing;
    Tween _blinking;
};
