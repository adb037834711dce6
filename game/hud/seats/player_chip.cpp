/*
 * Shows one seat of a match: avatar, flag, name, score and a badge while the computer stands in
 * for a person. Seat events lead to _refresh() and _refresh_ai_badge(), which read the state anew
 * from GameSetup and, online, from MatchPeople. set_form() rearranges the same labels for the room
 * there is, and set_active() marks the seat. Both go through _dress(), which builds the frame from
 * the form and the active state.
 */
#include "game/hud/seats/player_chip.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "game/match/game_events.h"
#include "game/match/match_people.h"
#include "game/rules/player_palette.h"
#include "game/theme/game_theme.h"
#include "game/theme/tokens.h"
#include "game/widgets/kit/country_flag.h"
#include "game/widgets/kit/glyph_box.h"
#include "game/widgets/kit/part.h"
#include "game/widgets/motion/button_juice.h"
#include "game/widgets/motion/motion.h"
#include "game/widgets/motion/tween_once.h"

PlayerChip::PlayerChip(int player_id)
    : _player_id(player_id),
      _column(add<Column>(0)),
      _row(_column.add<Row>(6)),
      _avatar(add_part<Avatar>(_row, "Avatar", Avatar::S32)),
      _flag(add_part<CountryFlag>(_row, "Flag")),
      _name(add_part<Label>(_row, "NameLabel", "", "HudChipName")),
      _ai_badge(add_part<GlyphBox>(_row, "AiBadge", "bot", 18.f)),
      _score(add_part<Label>(_row, "ScoreLabel", "", "HudChipScore")),
      _hit_shake(add_part<TweenOnce>(*this, "HitShake", TweenOnce::SHAKE))
{
    set_name(fmt::format("PlayerChip{}", player_id));
    set_mark(ButtonJuice::META_NO_JUICE);
    _column.set_packing(Align::CENTER);
    _row.set_packing(Align::CENTER);
    _avatar.set_seat_id(player_id);
    _name.set_cut(true);
    _ai_badge.set_vertical(Align::CENTER);
    _ai_badge.hide();
    set_score(0, BoardConfig::PAWNS_PER_PLAYER);
    set_form(Form::WIDE);
}

void PlayerChip::ready()
{
    // The events are about any seat, so the handlers compare the number with their own first.
    auto& events = service<GameEvents>();
    events.seat_handed_to_ai.connect(this, &PlayerChip::_on_hand_off);
    events.seat_reclaimed_from_ai.connect(this, &PlayerChip::_on_hand_off);
    events.player_left.connect(this, [this](int seat) {
        if (seat == _player_id)
            _column.set_opacity(0.4f);
    });
    // The seat may have changed hands before the chip was ready, so the state is read once without
    // waiting for an event.
    _refresh();
    _refresh_ai_badge();
}

// Serves handing over and taking back alike, because the direction is read from GameSetup. That
// must hold the new state before the event is emitted.
void PlayerChip::_on_hand_off(int seat)
{
    if (seat != _player_id)
        return;
    _refresh();
    _refresh_ai_badge();
}

/// A seat that a person has left to the computer keeps its name.
void PlayerChip::_refresh()
{
    const auto& setup = service<GameSetup>();
    // Outside online matches, or while nobody provides MatchPeople, the user id stays empty, and
    // avatar and flag are given that empty id.
    const auto* people = setup.mode == GameSetup::ONLINE ? find_service<MatchPeople>() : nullptr;
    // A seat handed over counts as AI in GameSetup too; the second test keeps the person's avatar
    // from turning into the bot icon.
    const bool is_computer = setup.is_ai(_player_id) && !setup.is_seat_handed_to_ai(_player_id);
    const std::string user_id = people ? people->user_id(_player_id) : "";
    _avatar.set_identity(_pseudo);
    _avatar.set_user_id(user_id);
    _avatar.set_icon_name(is_computer ? "bot" : "");
    _flag.set_user_id(user_id);
    // A player's own name must not go through translation, whereas the fallback words should.
    _name.set_translated(_pseudo.empty());
    if (!_pseudo.empty())
        _name.set_text(_pseudo);
    else
        _name.set_text(is_computer ? "Ordinateur" : PlayerPalette::shared().player_names[std::size_t(_player_id)]);
}

void PlayerChip::set_pseudo(std::string pseudo)
{
    _pseudo = std::move(pseudo);
    _refresh();
}

void PlayerChip::set_score(int finished, int total)
{
    _score.set_text(filled("%d/%d", finished, total));
}

void PlayerChip::set_form(Form form)
{
    _form = form;
    const bool is_compact = form == Form::COMPACT;
    // Stacked, the name leaves the row for the column. Otherwise it returns to index 2, after
    // avatar and flag and before the badge and the score.
    if (form == Form::STACKED)
        _name.move_to(_column);
    else
        _name.move_to(_row, 2);
    _name.set_text_align(form == Form::STACKED ? HorizontalAlign::CENTER : HorizontalAlign::LEFT);
    _name.set_visible(!is_compact);
    _name.override_theme("text_size", form == Form::STACKED ? 13.f : 15.f);
    _flag.set_enabled(form == Form::WIDE);
    _avatar.set_avatar_size(form == Form::WIDE ? Avatar::S32 : Avatar::S24);
    _score.set_variation(is_compact ? "Numeric" : "HudChipScore");
    // Set after the variation, so that the score has the same size in each form.
    _score.override_theme("text_size", 18.f);
    // The width is given up here; whoever lays out the chips sets it again after changing the
    // form.
    set_minimum_size({0, is_compact ? HEIGHT_COMPACT : HEIGHT_FULL});
    // The frame's margins depend on the form, so it is rebuilt.
    _dress();
}

void PlayerChip::set_active(bool active)
{
    constexpr float LIFT = -2;
    constexpr double LENGTH = 0.2;
    _is_active = active;
    _dress();
    // A lift still under way is stopped first, or two tweens would pull the same offset when the
    // turn passes quickly.
    _lifting.kill();
    _lifting = tween(*this).offset_y(active ? LIFT : 0).over(Motion::dur(LENGTH)).curve(SINE_IN_OUT);
}

void PlayerChip::_dress()
{
    const float radius = 16;
    const Sides margin = _form == Form::WIDE ? Sides{6, 4, 12, 4} : Sides{6, 4, 6, 4};
    // This is a copy, so rounding and margins do not reach the shared theme. The result of the
    // lookup is used unchecked: the theme must have a panel box for both names.
    StyleBox box = *game_theme()->find<StyleBox>(_is_active ? "PlayerChipActive" : "Surface1", "panel");
    box.round(radius);
    box.margin = margin;
    StyleBox lit = box;
    lit.fill = box.fill.lightened(0.08f);
    lit.fill_below = box.fill_below.lightened(0.08f);
    override_theme("normal", box);
    // A chip that cannot be pressed looks like a normal one, not greyed out.
    override_theme("disabled", box);
    override_theme("hover", lit);
    override_theme("pressed", lit);
}

void PlayerChip::hit()
{
    _hit_shake.play();
}

// ---------------------------------------------------------------------------------------------------------------------

bool PlayerChip::has_ai_badge() const
{
    return _ai_badge.is_visible();
}

void PlayerChip::_refresh_ai_badge()
{
    const auto& setup = service<GameSetup>();
    const bool is_handed = setup.is_seat_handed_to_ai(_player_id);
    const bool can_return = is_handed && setup.can_reclaim_handed_seats();
    _ai_badge.set_visible(is_handed);
    // Three cases: handed over and reclaimable invites a touch, handed over for good just says who
    // plays, and any other seat has no tooltip.
    set_tooltip(can_return ? "Joué par l'IA : touche pour reprendre la main" : is_handed ? "Joué par l'IA" : "");
}
