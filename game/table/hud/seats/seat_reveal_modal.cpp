/*
 * Fills and shows a modal with a coloured dot and the name of the player's colour, then waits for
 * a tap or a timeout. `open` ignores an invalid seat before it touches anything; otherwise it sets
 * the contents first, then marks the modal as open, shows it and starts the timer. The tap and the
 * timeout both call `dismiss`, and `_dismiss` takes back what `open` began.
 */
#include "game/table/hud/seats/seat_reveal_modal.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/rules/player_palette.h"

namespace {

/// A seat's colour and sign.
class SeatDot : public Control {
public:
    explicit SeatDot(float size)
    {
        set_minimum_size(Vec2(size));
        set_horizontal(Align::CENTER);
    }
    void set_seat(int seat)
    {
        _seat = seat;
        queue_redraw();
    }

private:
    void draw(Canvas& canvas) override
    {
        const auto& palette = PlayerPalette::shared();
        const float radius = size().x / 2;
        canvas.disc(size() * 0.5f, radius, palette.main(_seat));
        canvas.ring(size() * 0.5f, radius - 2, 4, palette.light(_seat));
        // The sign is inset by 26% of the width on each side: in a dot of 88, that is about 23,
        // which leaves about 42 for the sign.
        SeatSign::draw(canvas, _seat, Rect{{}, size()}.grown(-0.26f * size().x), Color());
    }

    int _seat = 0;
};

}

SeatRevealModal::SeatRevealModal()
    : _color_dot(add_part<SeatDot>(lay_out(300), "ColorDot", COLOR_DOT_SIZE)),
      _seat_label(add_part<Label>(*content_box(), "SeatLabel", "", "TitleM")),
      _hint_label(add_part<Label>(*content_box(), "HintLabel", "Touche l'écran pour continuer", "BodyS"))
{
    set_name("SeatRevealModal");
    for (Label* label : {&_seat_label, &_hint_label}) {
        label->set_wrap(true);
        label->set_text_align(HorizontalAlign::CENTER);
    }
}

void SeatRevealModal::ready()
{
    _auto_close.timeout.connect(this, &SeatRevealModal::dismiss);
}

void SeatRevealModal::open(int player_id)
{
    if (!BoardConfig::is_seat(player_id))
        return;
    const auto& palette = PlayerPalette::shared();
    // The cast holds because the constructor creates this part as a `SeatDot`.
    static_cast<SeatDot&>(_color_dot).set_seat(player_id);
    _seat_label.set_text(tr("Tu joues les %ss", palette.player_name(player_id)));
    _seat_label.override_theme("text", palette.light(player_id));
    _is_open = true;
    show();
    _auto_close.start(AUTO_CLOSE_DELAY);
    Sounds::play("sfx_notification");
}

bool SeatRevealModal::pointer_event(const InputEvent& event)
{
    // A cancelled tap doesn't close the modal. The result is true for each event, whether it
    // closes the modal or not.
    if (event.is_tap_up() && !event.is_cancelled)
        dismiss();
    return true;
}

void SeatRevealModal::_dismiss()
{
    _auto_close.stop();
    hide();
    // The flag is cleared before the signal goes out, so a second call emits nothing, and a
    // handler that calls `open` again keeps its new flag.
    if (std::exchange(_is_open, false))
        closed.emit();
}
