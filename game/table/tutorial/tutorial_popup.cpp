#include "game/table/tutorial/tutorial_popup.h"
#include "engine/scene/tree.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/hud/player_hud.h"

TutorialPopup::TutorialPopup()
{
    set_name("TutorialPopup");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    Elevation::apply(_card, "Surface2", 1, "radius_m");
    for (Label* text : {&_toast_label, &_toast_body, &_title, &_body})
        text->set_wrap(true);
    for (Control* text : std::initializer_list<Control*>{&_toast_texts, &_title})
        text->set_horizontal(Align::FILL, 1);
    for (Button* button : std::initializer_list<Button*>{&_dont_show, &_rule, &_confirm})
        button->set_cut(true);
    _confirm.set_horizontal(Align::FILL, 1);
    for (Control* part : std::initializer_list<Control*>{&_toast_icon, &_toast_texts, &_more, &_title_icon, &_title})
        part->set_vertical(Align::CENTER);
    hide();
}

void TutorialPopup::ready()
{
    _toast_timer.timeout.connect(this, [this] {
        close();
        _grace.start(GRACE);
    });
    _toast.pressed.connect(this, &TutorialPopup::expand);
    _confirm.pressed.connect(this, &TutorialPopup::close);
    _rule.pressed.connect(this, &TutorialPopup::press_rule);
    tree().frame_started.connect(this, [this] {
        if (is_toast_showing())
            _fit_toast();
    });
    tree().input().listen(*this, Input::FIRST,
        [this](const InputEvent& event) { return event.kind == InputEvent::Kind::PRESS && _on_press(event.position); });
    ButtonJuice::attach(*this);
}

void TutorialPopup::stand_over(PlayerHUD& hud)
{
    _hud = hud;
}

/// Returns true if nothing else should react to the press.
bool TutorialPopup::_on_press(Vec2 point)
{
    const bool is_on_toast = _toast.covers(point);
    if (is_toast_showing() && !is_on_toast)
        close();
    return !is_visible() && _grace.is_running() && is_on_toast;
}

void TutorialPopup::open(
    std::string concept_id, std::string title, std::string body, std::string rule_topic, std::string icon_name)
{
    _concept_id = std::move(concept_id);
    _rule_topic = std::move(rule_topic);
    _title.set_text(title);
    _toast_label.set_text(std::move(title));
    _toast_body.set_text(body);
    _toast_body.set_visible(_rule_topic.empty());
    _more.set_visible(!_rule_topic.empty());
    _body.set_text(std::move(body));
    for (GlyphBox* icon : {&_title_icon, &_toast_icon}) {
        icon->set_visible(!icon_name.empty());
        icon->set_icon_name(icon_name);
    }
    _rule.set_visible(!_rule_topic.empty());
    _dont_show.set_on(false);

    _card.hide();
    _toast.show();
    show();
    _fit();
    toast_moved.emit();
    _enter(_toast, {0, -SLIDE_OFFSET});
    _toast_timer.start(TOAST_DURATION, false, Pace::REAL);
}

/// After reading the whole tip, the player knows it, so the box is checked at first.
void TutorialPopup::expand()
{
    if (!is_toast_showing())
        return;
    _toast_timer.stop();
    _dont_show.set_on(true);
    _toast.hide();
    _card.show();
    join_group(Sheet::GROUP);
    _fit();
    toast_moved.emit();
    _enter(_card, {-SLIDE_OFFSET, 0});
    _confirm.grab_focus();
}

void TutorialPopup::_enter(Control& part, Vec2 from)
{
    part.set_opacity(0);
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
    if (!is_visible())
        return;
    _toast_timer.stop();
    leave_group(Sheet::GROUP);
    hide();
    toast_moved.emit();
    closed.emit(std::exchange(_concept_id, ""), _dont_show.is_on());
}

void TutorialPopup::press_rule()
{
    if (!is_visible())
        return;
    const std::string topic = _rule_topic;
    close();
    if (!topic.empty())
        rule_requested.emit(topic);
}

static constexpr float GAP = 8;

static Rect _players_on(const PlayerHUD& hud)
{
    Rect all;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        if (const Rect chip = hud.chip_global_rect(seat); !chip.is_empty())
            all = all.is_empty() ? chip : all.merged(chip);
    return all;
}

/// The left end of the buttons in the upper bar, or of the text about the turn before them.
static float _buttons_on(const PlayerHUD& hud)
{
    float left = hud.size().x;
    if (const auto* turn = hud.find<Control>("TurnInfoBox"); turn->is_shown() && hud.turn_text_global_rect().is_empty())
        left = turn->interface_rect().position.x;
    for (const char* name : {"TurnPenaltyView", "TurnTimerLabel", "ViewModeToggleButton", "HistoryToggleButton"})
        if (const auto* part = hud.find<Control>(name); part->is_shown() && part->size().x > 0)
            left = std::min(left, part->interface_rect().position.x);
    return left;
}

/// The dice that the player can roll, which lie on the table, or those that have been rolled.
static Rect _dice_on(const PlayerHUD& hud, const Tree& tree)
{
    const auto* table = BoardDice3D::find_active(tree);
    return table && service<TurnManager>().can_local_player_roll() ? table->resting_rect()
                                                                   : hud.dice_tray_global_rect();
}

/// In the upper bar beside the players. If there is too little room, the toast is below them: above the banner that
/// announces a new turn if it fits there, otherwise on top of the banner. If it would cover the dice, it is beside them
/// or below the board.
Rect TutorialPopup::_toast_place() const
{
    constexpr float LEAST_WIDTH = 280;
    const auto stand_at = [this](float left, float top, float width) {
        return Rect{{left, top}, {width, _toast.height_for(width)}};
    };
    const float top = Responsive::safe_insets().top + GAP;
    const float width = std::clamp(size().x - 2 * RIGHT_GUTTER, 0.f, TOAST_MAX_WIDTH);
    const Rect players = _hud ? _players_on(*_hud) : Rect();
    Rect place = stand_at((size().x - width) / 2, top, width);
    if (players.is_empty())
        return place;
    const Rect dice = _dice_on(*_hud, tree());
    const auto hides_dice = [&] { return !place.intersection(dice).is_empty(); };
    const float beside = players.end().x + GAP, room = _buttons_on(*_hud) - GAP - beside;
    if (room >= LEAST_WIDTH) {
        const Rect centred = std::exchange(place, stand_at(beside, top, std::min(width, room)));
        if (!hides_dice())
            return place;
        place = centred;
    }
    const float announcement = YourTurnOverlay::BANNER_TOP_RATIO * size().y;
    const float room_before = announcement - players.end().y - place.size.y;
    if (room_before >= 0) {
        place.position.y = players.end().y + std::min(room_before / 2, GAP);
    } else {
        place.position.y = std::max(players.end().y + GAP, announcement);
        place.size.y = std::max(place.size.y, YourTurnOverlay::BANNER_HEIGHT);
    }
    // In landscape, it is on the board. Players in the upper half, who have their dice there, need to see their pawns.
    if (Responsive::is_landscape() && !dice.is_empty() && dice.center().y < size().y / 2)
        place.position.y = size().y - Responsive::safe_insets().bottom - GAP - place.size.y;
    if (hides_dice() && Responsive::is_landscape())
        place.position.x = dice.center().x < size().x / 2 ? dice.end().x + GAP : dice.position.x - GAP - place.size.x;
    else if (hides_dice())
        place.position.y =
            std::max(top, _hud->find<Control>("TurnInfoBox")->interface_rect().position.y - GAP - place.size.y);
    return place;
}

/// Called in each frame, as the dice move from seat to seat.
void TutorialPopup::_fit_toast()
{
    const Rect place = _toast_place();
    if (std::exchange(_toast_rect, place) == place)
        return;
    _toast.place(anchors::TOP_LEFT, {place.position.x, place.position.y, place.end().x, place.end().y});
    toast_moved.emit();
}

/// On a low screen, the card is higher up.
void TutorialPopup::_fit()
{
    const Vec2 view = size();
    const float top = Responsive::safe_insets().top + GAP;
    _fit_toast();

    const bool is_narrow = Responsive::is_narrow(); // the buttons don't fit side by side
    _actions.set_direction(is_narrow ? Box::COLUMN : Box::ROW);
    _actions.move_child(_confirm, is_narrow ? 0 : -1);
    const float width = std::clamp(view.x - LEFT_INSET - RIGHT_GUTTER, 0.f, MAX_WIDTH);
    const float room = view.y - top - GAP;
    _scroll.set_max_height(0);
    _scroll.set_max_height(std::max(room - _card.height_for(width), 0.f));
    const float card_top = std::min(TOP_MARGIN, top + room - _card.height_for(width));
    _card.place(anchors::TOP_LEFT, {LEFT_INSET, card_top, LEFT_INSET + width, card_top});
}
