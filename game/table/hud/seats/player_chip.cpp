/*
 * Shows one seat's player, score and state on a plate, and rearranges it for four forms. Three
 * things interact: the form, a hand-over to the computer, and an optional control hung on the
 * plate. The form decides whether a hand-over appears as a badge or as another picture, and
 * whether the hung control floats below the plate or takes the name's place. Match events for all
 * seats arrive here, and each handler picks out its own seat. A change of form therefore runs
 * _dress() and _place_hung() again.
 */
#include "game/table/hud/seats/player_chip.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/tween_once.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/hud/seats/away_badge.h"
#include "game/table/hud/seats/voice_controls.h"

PlayerChip::PlayerChip(int player_id)
    : _player_id(player_id),
      _column(add<Column>(0)),
      _row(_column.add<Row>(4)),
      _plate(add_part<PlayerTagRenderer>(_row, "Tag", PlayerTagRenderer::MEDIUM)),
      _ai_badge(add_part<GlyphBox>(_row, "AiBadge", "bot", 18.f)),
      _score(add_part<Label>(_row, "ScoreLabel", "", "HudChipScore")),
      _hit_shake(add_part<TweenOnce>(*this, "HitShake", TweenOnce::SHAKE)),
      _away(add<AwayBadge>())
{
    set_name(fmt::format("PlayerChip{}", player_id));
    set_mark(ButtonJuice::META_NO_JUICE);
    _column.set_packing(Align::CENTER);
    _row.set_packing(Align::CENTER);
    _plate.name_label().set_variation("HudChipName");
    _ai_badge.set_vertical(Align::CENTER);
    _ai_badge.hide();
    set_score(0, BoardConfig::PAWNS_PER_PLAYER);
    // Comes last because it arranges all the parts. The player is not looked up yet:
    // `_is_handed_over` is still false, and ready() calls refresh() later.
    set_form(Form::WIDE);
}

void PlayerChip::ready()
{
    auto& events = service<GameEvents>();
    // Hand-off and return share a handler, because refresh() asks GameSetup for the present state
    // instead of trusting the event.
    events.seat_handed_to_ai.connect(this, &PlayerChip::_on_hand_off);
    events.seat_reclaimed_from_ai.connect(this, &PlayerChip::_on_hand_off);
    events.net_player_away.connect(this, [this](int seat, bool is_away) {
        if (seat == _player_id)
            _away.set_visible(is_away);
    });
    events.player_left.connect(this, [this](int seat) {
        if (seat != _player_id)
            return;
        // A player who has left is no longer just away. Only the column's content fades; the
        // plate's own surface keeps its opacity.
        _away.hide();
        _column.set_opacity(0.4f);
    });
    if (VoiceBadge* voice = VoiceControls::add_badge(*this))
        voice->show_seat(_player_id);
    refresh();
}

void PlayerChip::_on_hand_off(int seat)
{
    if (seat == _player_id)
        refresh();
}

void PlayerChip::refresh()
{
    const auto& setup = service<GameSetup>();
    _is_handed_over = setup.is_seat_handed_to_ai(_player_id);
    const bool can_return = _is_handed_over && setup.can_reclaim_handed_seats();
    set_tooltip(can_return ? "Joué par l'IA : touche pour reprendre la main" : _is_handed_over ? "Joué par l'IA" : "");
    _show_player();
}

/// On narrow plates there is no room for the badge of the computer, so its picture replaces the player's.
void PlayerChip::_show_player()
{
    auto player = PlayerTagData::for_seat(_player_id);
    // Adds to the flag and never clears it, so a seat that the computer has played from the start
    // keeps its picture.
    player.is_computer |= _is_handed_over && _is_stacked();
    _plate.set_tag(std::move(player));
    _ai_badge.set_visible(_is_handed_over && !_is_stacked());
}

void PlayerChip::set_score(int finished, int total)
{
    _score.set_text(filled("%d/%d", finished, total));
}

void PlayerChip::set_form(Form form)
{
    _form = form;
    const bool is_compact = form == Form::COMPACT;
    _plate.set_detail_level(form == Form::WIDE ? PlayerTagRenderer::MEDIUM : PlayerTagRenderer::MINIMAL);
    _plate.set_name_place(_is_stacked() ? &_column : nullptr);
    Label& name = _plate.name_label();
    name.set_text_align(_is_stacked() ? HorizontalAlign::CENTER : HorizontalAlign::LEFT);
    name.override_theme("text_size", form == Form::NARROW ? 12.f : _is_stacked() ? 13.f : 15.f);
    _row.set_gap(form == Form::NARROW ? 2 : 4);
    _score.set_variation(is_compact ? "Numeric" : "HudChipScore");
    _score.override_theme("text_size", form == Form::NARROW ? 15.f : 18.f);
    set_minimum_size({0, is_compact ? HEIGHT_COMPACT : HEIGHT_FULL});
    // Both calls read `_form`, so they must come after it is set.
    _dress();
    _place_hung();
    // Only a handed-over seat looks different from form to form, so other seats need no new tag.
    if (_is_handed_over)
        _show_player();
}

void PlayerChip::hang(std::unique_ptr<Control> control)
{
    // The pointer is taken before ownership moves to the plate as its parent.
    _hung = control.get();
    add_child(std::move(control));
    // Hiding the control gives the name its place back, and showing it takes that place again.
    _hung->shown_changed.connect(this, &PlayerChip::_place_hung);
    _place_hung();
}

static constexpr float HUNG_GAP = 4;

float PlayerChip::hanging_height() const
{
    // A visible control with a minimum height of 24 reaches 4 + 24 = 28 below the plate.
    return _hung && _hung->is_visible() && !_is_stacked() ? HUNG_GAP + _hung->minimum_size().y : 0;
}

void PlayerChip::_place_hung()
{
    const bool is_on_plate = _hung && _hung->is_visible() && _is_stacked();
    // Comes before the early return because the name's visibility depends on the form even if
    // nothing is hung.
    _plate.name_label().set_visible(_form != Form::COMPACT && !is_on_plate);
    if (!_hung)
        return;
    // In the column the control takes part in the layout like the name it replaces. Below the
    // plate it floats, so it doesn't make the plate larger.
    _hung->set_floating(!is_on_plate);
    if (Node& place = is_on_plate ? static_cast<Node&>(_column) : *this; _hung->parent() != &place)
        _hung->move_to(place);
    _hung->set_horizontal(Align::CENTER);
    // Keep the middle of a portrait screen free, where thrown dice lie.
    const bool is_left = !Responsive::is_landscape() && _player_id < BoardConfig::PLAYER_COUNT / 2;
    // Left-aligned controls are inset by 4 and grow to the right; the others are inset by -4 from
    // the right corner and grow to the left.
    const float side = is_left ? HUNG_GAP : -HUNG_GAP;
    _hung->set_grow(is_left ? Grow::END : Grow::START, Grow::END);
    _hung->place(is_left ? anchors::BOTTOM_LEFT : anchors::BOTTOM_RIGHT, {side, HUNG_GAP, side, HUNG_GAP});
}

void PlayerChip::set_active(bool active)
{
    constexpr float LIFT = -2;
    constexpr double LENGTH = 0.2;
    _is_active = active;
    // Needs the new `_is_active`, which selects the style.
    _dress();
    _lifting.kill();
    _lifting = tween(*this).offset_y(active ? LIFT : 0).over(Motion::dur(LENGTH)).curve(SINE_IN_OUT);
}

void PlayerChip::_dress()
{
    const float radius = 16;
    // The plate has a margin of its own, even if the name is below it.
    const float side = _form == Form::NARROW ? 4 : 6;
    const Sides margin = _is_stacked() ? Sides{side, 0, side, 4} : Sides{2, 0, _form == Form::WIDE ? 12.f : 6.f, 0};
    // The negative gap pulls the name up towards the avatar.
    _column.set_gap(_is_stacked() ? -4 : 0);
    // Works on a copy, so rounding and margins don't change the theme's own style.
    StyleBox box = *game_theme()->find<StyleBox>(_is_active ? "PlayerChipActive" : "Surface1", "panel");
    box.round(radius);
    box.margin = margin;
    // Copied after radius and margin are set, so hovering changes the colours but not the layout.
    StyleBox lit = box;
    lit.fill = box.fill.lightened(0.08f);
    lit.fill_below = box.fill_below.lightened(0.08f);
    override_theme("normal", box);
    // A disabled plate looks the same as a normal one.
    override_theme("disabled", box);
    override_theme("hover", lit);
    override_theme("pressed", lit);
}

void PlayerChip::hit()
{
    _hit_shake.play();
}

bool PlayerChip::is_away() const
{
    // The badge's visibility is the only record of this state, so hiding the badge in the handler
    // of `player_left` also ends it.
    return _away.is_visible();
}
