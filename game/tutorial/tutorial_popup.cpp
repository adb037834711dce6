/*
 * Shows a tip, first as a small toast, then as a card with the whole text if the toast is pressed.
 * `open` fills both forms at once and starts the timer, and `expand` swaps one for the other. The
 * timer, a press beside the toast and the buttons all end in `close`, which reports the tip's id
 * and whether to leave it out in future.
 */
#include "game/tutorial/tutorial_popup.h"
#include "engine/scene/tree.h"
#include "game/display/responsive.h"
#include "game/theme/tokens.h"
#include "game/widgets/dialogs/sheet.h"
#include "game/widgets/kit/elevation.h"
#include "game/widgets/motion/button_juice.h"
#include "game/widgets/motion/motion.h"

TutorialPopup::TutorialPopup()
{
    set_name("TutorialPopup");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    Elevation::apply(_card, "Surface2", 1, "radius_m");
    for (Label* text : {&_toast_label, &_title, &_body})
        text->set_wrap(true);
    for (Label* text : {&_toast_label, &_title})
        text->set_horizontal(Align::FILL, 1);
    for (Button* button : std::initializer_list<Button*>{&_dont_show, &_rule, &_confirm})
        button->set_cut(true);
    _confirm.set_horizontal(Align::FILL, 1);
    for (Control* part : std::initializer_list<Control*>{&_toast_icon, &_toast_label, &_more, &_title_icon, &_title})
        part->set_vertical(Align::CENTER);
    hide();
}

void TutorialPopup::ready()
{
    _patience.timeout.connect(this, &TutorialPopup::close);
    _toast.pressed.connect(this, &TutorialPopup::expand);
    _confirm.pressed.connect(this, &TutorialPopup::close);
    _rule.pressed.connect(this, &TutorialPopup::press_rule);
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) {
        // Only the toast goes away by a press elsewhere; the card stays until it is closed.
        if (event.kind == InputEvent::Kind::PRESS && is_toast_showing() && !_toast.covers(event.position))
            close();
        return false;
    });
    ButtonJuice::attach(*this);
}

void TutorialPopup::open(
    std::string concept_id, std::string title, std::string body, std::string rule_topic, std::string icon_name)
{
    _concept_id = std::move(concept_id);
    _rule_topic = std::move(rule_topic);
    _title.set_text(title);
    _toast_label.set_text(std::move(title));
    _body.set_text(std::move(body));
    for (GlyphBox* icon : {&_title_icon, &_toast_icon}) {
        icon->set_visible(!icon_name.empty());
        icon->set_icon_name(icon_name);
    }
    _rule.set_visible(!_rule_topic.empty());
    // A toast that merely runs out doesn't count as read, so the tip may come again.
    _dont_show.set_on(false);

    _card.hide();
    _toast.show();
    show();
    _fit();
    _enter(_toast, {0, -SLIDE_OFFSET});
    _patience.start(TOAST_DURATION);
}

/// Whoever reads the whole tip knows it then, unless he says otherwise.
void TutorialPopup::expand()
{
    if (!is_toast_showing())
        return;
    _patience.stop();
    _dont_show.set_on(true);
    _toast.hide();
    _card.show();
    // Only the card belongs to this group, not the toast; `close` leaves it again.
    join_group(Sheet::GROUP);
    _fit();
    _enter(_card, {-SLIDE_OFFSET, 0});
    _confirm.grab_focus();
}

void TutorialPopup::_enter(Control& part, Vec2 from)
{
    part.set_opacity(0);
    // The offset is only visual and ends at zero, where `_fit` has placed the part.
    part.set_visual_offset(from);
    tween(part).opacity(1).offset({}).over(Motion::dur(ENTER_DURATION)).curve(SINE_OUT);
}

void TutorialPopup::confirm(bool dont_show_again)
{
    _dont_show.set_on(dont_show_again);
    close();
}

void TutorialPopup::close()
{
    // Keeps `closed` from being emitted twice for one tip.
    if (!is_visible())
        return;
    _patience.stop();
    leave_group(Sheet::GROUP);
    hide();
    // Comes last, so that a listener can open the next tip at once without having it hidden or its
    // id erased here.
    closed.emit(std::exchange(_concept_id, ""), _dont_show.is_on());
}

void TutorialPopup::press_rule()
{
    if (!is_visible())
        return;
    // Copied first, since a listener of `closed` may open another tip and replace the topic.
    const std::string topic = _rule_topic;
    close();
    if (!topic.empty())
        rule_requested.emit(topic);
}

/// The title keeps to the upper edge, below the buttons of an upright phone; the card moves up where the screen is low.
void TutorialPopup::_fit()
{
    constexpr float GAP = 8;
    const Vec2 view = size();
    const float top = Responsive::safe_insets().top + GAP;
    const float toast_top = top + Responsive::pick(Tokens::number("bar_top_portrait"), 0.f);
    const float toast_width = std::clamp(view.x - 2 * RIGHT_GUTTER, 0.f, TOAST_MAX_WIDTH);
    _toast.place(anchors::TOP, {-toast_width / 2, toast_top, toast_width / 2, toast_top});

    const float width = std::clamp(view.x - LEFT_INSET - RIGHT_GUTTER, 0.f, MAX_WIDTH);
    const float room = view.y - top - GAP;
    // With no height for the text, the card's height is that of everything else. If the room is
    // 344 and the rest takes 120, the text may take 224 before it scrolls.
    _scroll.set_most_height(0);
    _scroll.set_most_height(std::max(room - _card.height_for(width), 0.f));
    // A card that fills the room starts at `top`; a short one stays at `TOP_MARGIN`.
    const float card_top = std::min(TOP_MARGIN, top + room - _card.height_for(width));
    _card.place(anchors::TOP_LEFT, {LEFT_INSET, card_top, LEFT_INSET + width, card_top});
}
