/*
 * Shows the pass as a card: tier, bar, caption and, when rewards wait, a cue with halo and badge.
 * `ready()` loads the season's picture and connects the signals that call `_refresh()`, which
 * reads the values anew from the `BattlePassManager`. `resize()` splits the width between texts
 * and picture, and `_draw_art()` paints the picture into its share. Pressing the card opens the
 * screen of the pass if its door is open.
 */
#include "game/prizes/missions/pass_card.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/season/season_manager.h"
#include <numbers>

static const Color GROUND = Color::hex("#1B2769");
static constexpr float EDGE = 2.5f, ROUNDING = 20;

// `_title` creates the column that `_bar`, `_caption` and `_cue` reach by its parent, so it has to
// stay declared before them.
PassCard::PassCard()
    : Button("", "CardButton"),
      _art(add<Drawn>([this](Canvas& canvas) { _draw_art(canvas); })),
      _frame(add<Margin>()),
      _title(_frame.add<Column>(4).add<Label>("", "BodyM")),
      _bar(_title.parent()->add<ProgressTrack>()),
      _caption(_title.parent()->add<Label>("", "Caption")),
      _cue(_title.parent()->add<IconLabel>("gift", "", "Caption")),
      _halo(add<ClaimHalo>()),
      _badge(add<NotificationBadge>())
{
    StyleBox ground = bordered(GROUND, ink::DARK, ROUNDING, EDGE);
    for (const char* box : {"normal", "hover", "pressed", "disabled"})
        override_theme(box, ground);
    _art.set_floating(true);
    _title.set_wrap(true);
    _caption.set_wrap(true);
    _bar.set_thick(true);
    _cue.set_color(Tokens::color("accent_primary"));
    _cue.label().override_theme("text", Font{.bold = true});
    _cue.set_icon_side(18);
    _halo.max_pulses = 8;
}

void PassCard::ready()
{
    // Without a picture, `_picture` stays null and `_draw_art()` leaves the ground bare.
    if (const std::string picture = service<SeasonManager>().get_key_art(); !picture.empty())
        _picture = std::make_shared<Texture>(load_image(picture), TextureOptions{.has_mipmaps = true});
    service<EconomyManager>().balance_changed.connect(this, &PassCard::_refresh);
    service<BattlePassManager>().wishlist_changed.connect(this, &PassCard::_refresh);
    pressed.connect(this, [] {
        if (is_open<BattlePassDoor>())
            service<NavStack>().push(std::string(BattlePassDoor::SCENE));
    });
    _refresh();
}

void PassCard::_refresh()
{
    const auto& pass = service<BattlePassManager>();
    _title.set_text(tr("Pass de Combat · palier %d", pass.get_current_tier_index()));
    const PassTierDefinition* next = pass.get_next_tier();
    std::string caption = next ? tr("%d / %d XP", amount_text(pass.get_current_xp()), amount_text(next->xp_required))
                               : tr("Piste complète — %d XP", amount_text(pass.get_current_xp()));
    // A target that can't be claimed although no XP is lacking is taken to need the Premium pass.
    if (const auto target = pass.get_wishlist_target())
        caption += " · " + tr("Objectif suivi : ")
            + (target->claimable               ? tr("à récupérer !")
                    : target->xp_remaining > 0 ? tr("encore %d XP", amount_text(target->xp_remaining))
                                               : tr("Pass Premium requis"));
    _caption.set_text(caption);
    // False at the first call and true afterwards, so the bar starts at its value and moves to
    // later ones.
    _bar.set_ratio(pass.get_current_tier_progress_ratio(), std::exchange(_is_shown, true));
    const int count = pass.get_claimable_count();
    _badge.set_count(count);
    _cue.set_text(claim_cue_text(count));
    _cue.set_visible(count > 0);
    _halo.set_active(count > 0);
    _bar.set_state(count > 0 ? ProgressTrack::CLAIMABLE : ProgressTrack::RUNNING);
}

/// The texts are beside the picture, which fades out under them.
void PassCard::resize()
{
    const float art = std::min((Responsive::is_narrow() ? 0.3f : 0.4f) * size().x, 300.f);
    _art.place(anchors::RIGHT_WIDE, {-art, EDGE, -EDGE, -EDGE});
    // The texts reach a fifth of the width into the picture, where it has at most about half its
    // opacity.
    _frame.set_margins({16, 14, 0.8f * art, 14});
}

void PassCard::_draw_art(Canvas& canvas) const
{
    if (!_picture)
        return;
    // The part with owl and hare, lantern and pawns, as high as the card.
    constexpr Vec2 MIDDLE{0.6f, 0.54f};
    constexpr float HEIGHT = 0.8f, FADE = 0.4f, RADIUS = ROUNDING - EDGE;
    constexpr int CORNER = 8;
    const Vec2 room = _art.size();
    // The width in texture coordinates that keeps the picture undistorted: a room of 200 × 100 and
    // a picture of 1000 × 500 give 0.8 * 2 * 0.5 = 0.8.
    const float width = HEIGHT * room.x / room.y * float(_picture->height()) / float(_picture->width());
    std::vector<CanvasVertex> vertices;
    std::vector<std::uint16_t> indices;
    // Adds a vertical edge as two vertices, `cut` away from top and bottom, and joins it to the
    // previous edge with two triangles. With `next` at 2 these are 0, 1, 2 and 1, 3, 2.
    const auto add_edge = [&](float x, float cut) {
        const auto next = std::uint16_t(vertices.size());
        for (const float y : {cut, room.y - cut})
            vertices.push_back({{x, y}, MIDDLE + Vec2((x / room.x - 0.5f) * width, (y / room.y - 0.5f) * HEIGHT),
                Color(1, 1, 1, std::min(x / room.x / FADE, 1.f))});
        if (next > 0)
            for (const int corner : {-2, -1, 0, -1, 1, 0})
                indices.push_back(std::uint16_t(next + corner));
    };
    add_edge(0, 0);
    // The opacity is interpolated between edges, so one has to lie where it reaches 1.
    add_edge(FADE * room.x, 0);
    // Rounds the two right corners: the first step is 17.5 from the right edge with no cut, the
    // last is at the edge with a cut of 17.5.
    for (int i = 0; i <= CORNER; i++) {
        const float angle = float(i) / CORNER * std::numbers::pi_v<float> / 2;
        add_edge(room.x - RADIUS * (1 - std::sin(angle)), RADIUS * (1 - std::cos(angle)));
    }
    canvas.triangles(vertices, indices, _picture);
}

std::string PassCard::claim_cue_text(int count)
{
    return count == 1 ? tr("1 récompense à récupérer") : tr("%d récompenses à récupérer", count);
}
