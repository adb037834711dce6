/*
 * Lays out the season pass and keeps its labels, buttons and cells up to date. `ready` fills the
 * labels, then builds the track and centers the current tier; later changes of the balance or the
 * wishlist, and an hourly timer, go through `_refresh`. `_lay_out` moves the same controls between
 * the pane on the left and the scrolling column, and runs again whenever the size of the bar, the
 * deck or the column changes. The claims that the buttons and cells start share the `_is_...`
 * flags with the refresh methods, which use them to hold back or to disable buttons.
 */
#include "game/prizes/pass/battle_pass_screen.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_setup.h"
#include "game/prizes/pass/attention.h"
#include "game/prizes/pass/pass_texts.h"
#include "game/prizes/pass/reward_picture.h"
#include "game/prizes/season/season_manager.h"
#include "game/table/sound/audio_manager.h"

static constexpr float SIDE = ScreenFrame::SCREEN_MARGIN;

/// Draws the ground of the buttons. The content that scrolls under them fades out above.
static void _draw_deck(Canvas& canvas, const Rect& rect)
{
    const Color night = ink::SURFACES[0].darkened(0.3f);
    // The fade takes the upper `SIDE` pixels. It starts from the same color without opacity, so no
    // other tint shows in between.
    StyleBox dusk;
    dusk.has_gradient = true;
    dusk.fill = night.with_alpha(0);
    dusk.fill_below = night;
    canvas.box(dusk, {rect.position, {rect.size.x, SIDE}});
    canvas.rect({rect.position + Vec2(0, SIDE), rect.size - Vec2(0, SIDE)}, night);
}

BattlePassScreen::BattlePassScreen()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _feedback.place(anchors::FULL);
    _feedback.configure_burst(18, 90, 0.25);
    _art.set_floating(true);
    _about.set_packing(Align::CENTER);
    _days.override_theme("text", Font{.bold = true});
    _tagline.override_theme("text", Color::hex("#FFD795"));
    _xp.set_thick(true);
    // These texts are composed at run time and are already in the player's language, so the labels
    // mustn't translate them again.
    for (Label* text : {&_title, &_tagline, &_days, &_xp_caption, &_objective})
        text->set_translated(false);
    for (Label* text : {&_title, &_xp_caption, &_solo_hint, &_objective}) {
        text->set_text_align(HorizontalAlign::CENTER);
        text->set_wrap(true);
    }
    // The button covers the hero card, so that pressing the card opens the season's sheet.
    _season.set_floating(true);
    _season.place(anchors::FULL);
    _season.set_tooltip("Voir la saison");
    _pane.set_bar(false);
    _track.set_bar(false);
    for (Button* button : {&_all, &_premium})
        button->set_horizontal(Align::FILL, 1);
    IconCatalog::decorate_button(_all, "TOUT RÉCUPÉRER", "gift", 28);
    // Keeps presses between the buttons from reaching the content that scrolls under the deck.
    _deck.set_pointer_mode(PointerMode::STOP);
    for (Control* part : std::initializer_list<Control*>{&_scroll, &_deck})
        part->join_group(DisplayMetrics::IGNORE_GROUP); // their margins include the safe area's
    _sheet.set_title("La saison");
    _bar.set_show_wallet(true);

    // The margins depend on the height of the deck, which changes for example when the claim
    // button appears.
    for (Control* part : std::initializer_list<Control*>{&_deck, &_column})
        part->minimum_size_changed.connect(this, &BattlePassScreen::_lay_out);
    _bar.height_changed.connect(this, &BattlePassScreen::_lay_out);
    for (ScrollView* view : {&_pane, &_scroll})
        view->scrolled.connect(this, &BattlePassScreen::_update_bar);
    _season.pressed.connect(this, [this] {
        _season_preview.populate();
        _sheet.open();
    });
    _close_look.closed.connect(this, [this] { _hero.set_paused(false); });
    // Deferred, so that the modal isn't opened again from within its own `closed` signal.
    _spotlight.closed.connect(this, [this] { tree().defer(*this, [this] { _open_next_spotlight(); }); });
    _spotlight.equip_requested.connect(this, &BattlePassScreen::_equip);
    _all.pressed.connect(this, &BattlePassScreen::_claim_all);
    _premium.pressed.connect(this, &BattlePassScreen::_buy_premium);
    _prestige.claim_requested.connect(this, &BattlePassScreen::_claim_prestige);
    ButtonJuice::attach(*this);
}

void BattlePassScreen::ready()
{
    AudioManager::choose(AudioManager::PASS_DE_COMBAT);
    // Without a key art, `_picture` stays null and `_draw_art` draws nothing.
    if (const std::string picture = service<SeasonManager>().get_key_art(); !picture.empty())
        _picture = std::make_shared<Texture>(load_image(picture), TextureOptions{.has_mipmaps = true});
    Responsive::bind(this, &BattlePassScreen::_lay_out);
    // Runs before there are cells, so it notes the current tier without scrolling to it.
    // `_build_track` then centers that tier without animation.
    _refresh();
    _build_track();
    service<EconomyManager>().balance_changed.connect(this, &BattlePassScreen::_refresh);
    service<BattlePassManager>().wishlist_changed.connect(this, &BattlePassScreen::_refresh);
    // The days left change without any signal, so a screen that stays open has to look again by
    // itself.
    _hour.timeout.connect(this, &BattlePassScreen::_refresh);
    _hour.start(3600, true, Pace::REAL);
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

/// In portrait, the season's picture, the player's progress and the track are below each other. In landscape, the track
/// has the right side to itself.
void BattlePassScreen::_lay_out()
{
    constexpr float SHORT = 700;
    if (size().x <= 0)
        return;
    const bool is_wide = Responsive::is_landscape(), is_low = is_wide && size().y < 480;
    const Sides safe = Responsive::safe_insets();
    const float left = safe.left + SIDE, right = safe.right + SIDE;
    const float pane = is_wide ? left + HERO_PANE_LANDSCAPE_WIDTH + SIDE : 0;
    // The index matters when turning back to portrait: the head has to return above the track
    // instead of to the end of the column.
    if (is_wide)
        _head.move_to(_pane_frame);
    else
        _head.move_to(_column, 0);
    // The head is at 0 and the track at 1, so index 2 puts the hero card right below the track.
    if (!is_wide && size().y < SHORT)
        _hero.move_to(_column, 2); // show the track first
    else
        _hero.move_to(_head);
    _pane.set_visible(is_wide);
    _hero.set_large(is_wide && !is_low);
    _pane.place(anchors::LEFT_WIDE, {0, 0, pane, 0});
    _scroll.place(anchors::FULL, {pane, 0, 0, 0});
    _buttons.set_direction(is_wide ? Box::ROW : Box::COLUMN);
    constexpr float ONE_BUTTON = 246, TWO_BUTTONS = 474;
    // On small phones, the buttons need the whole width.
    const bool fits_beside = size().x - pane - SIDE - right >= (_all.is_visible() ? TWO_BUTTONS : ONE_BUTTON);
    // This is 0 if the deck spans the whole screen. In landscape it then also covers the foot of
    // the pane, whose lower margin below has to leave room for it.
    const float before_deck = fits_beside ? pane : 0;
    const Sides around{before_deck > 0 ? SIDE : left, is_low ? 8 : SIDE, right, safe.bottom + (is_low ? 8 : SIDE)};
    StyleBox ground;
    ground.paint = _draw_deck;
    _deck.override_theme("panel", padded(ground, around));
    // The deck is measured only now, because its minimum size includes the padding that was just
    // set.
    const float top = safe.top + _bar.height() + ScreenFrame::GAP_UNDER_BAR, deck = _deck.minimum_size().y;
    _deck.place(anchors::BOTTOM_WIDE, {before_deck, -deck, 0, 0});
    _pane_frame.set_margins({left, top, SIDE, before_deck < pane ? deck : safe.bottom + SIDE});
    _frame.set_margins({is_wide ? SIDE : left, top, right, deck});

    const float room = size().y - top - deck;
    // The text size follows the width of one button: 300 pixels give 18, and 200 would give 12 but
    // are raised to 15. In landscape the width is halved even if only one button is visible.
    const float buttons = size().x - before_deck - around.total().x;
    const float button = is_wide ? (buttons - _buttons.gap()) / 2 : buttons;
    for (Button* words : {&_all, &_premium})
        words->override_theme("text_size", std::clamp(std::floor(button / 16), 15.f, 22.f));
    // In landscape the track fills the height between bar and deck, within limits: a room of 450
    // gives 400.
    _track.set_minimum_size({0, is_wide ? std::clamp(room, 232.f, 400.f) : 300});
    // Needs the margins set above, since it places the picture relative to them.
    _place_art(is_wide ? pane : size().x, is_wide ? _pane_frame.margins() : _frame.margins());
    _update_bar();
}

/// Places the season's picture behind the bar and the upper edge of the title. Tablets in portrait show as much of it
/// as there is room for.
void BattlePassScreen::_place_art(float width, const Sides& margins)
{
    constexpr float RATIO = 9.f / 16, OVERLAP = 14;
    const float above = Responsive::safe_insets().top, whole = width * RATIO;
    // The picture gets its full 9:16 height or a share of the screen's, whichever is less. In
    // portrait at 390 x 844, that is 168.8 rather than 219.4, plus the safe area.
    float height = above + std::min(whole, size().y * (Responsive::is_landscape() ? 0.36f : 0.2f));
    // The empty control pushes the title down until it overlaps the lower edge of the picture by
    // 14 pixels. The top margin already accounts for part of that distance.
    const auto keep_room = [&] { _under_art.set_minimum_size({0, std::max(0.f, height - OVERLAP - margins.top)}); };
    keep_room();
    if (!Responsive::is_landscape() && !Responsive::is_compact()) {
        // `height_for` includes the empty control, which is why its room is set before measuring
        // and again afterwards. The picture then grows by the height that the content leaves free:
        // with 200 so far and 100 free, it becomes 300, if its full height allows. If the content
        // is too tall, it stays at 200.
        height = std::clamp(height + size().y - _frame.height_for(size().x), height, above + whole);
        keep_room();
    }
    // The offsets cancel the margins of the frame, so that the picture reaches the edges.
    _art.place(anchors::TOP_WIDE, {-margins.left, -margins.top, margins.right, height - margins.top});
}

/// Shows the season's name in the bar once the title has scrolled out of view.
void BattlePassScreen::_update_bar()
{
    // The title is in the pane in landscape and in the column in portrait, so only that view
    // decides.
    const ScrollView& view = Responsive::is_landscape() ? _pane : _scroll;
    const float title = _title.position().y + _titles.position().y + _bar.height();
    _bar.set_title(view.offset().y > title ? service<SeasonManager>().get_season_name() : "");
    // Either view can move content under the bar, so the one scrolled further counts. The bar
    // covers fully after `GAP_UNDER_BAR` pixels.
    const float under_bar = std::max(_pane.offset().y, _scroll.offset().y);
    _bar.cover_content(std::clamp(under_bar / ScreenFrame::GAP_UNDER_BAR, 0.f, 1.f));
}

/// Draws the season's picture at full width. It is cropped to the height of its area, and fades into the ground.
void BattlePassScreen::_draw_art(Canvas& canvas) const
{
    // Pairs of position and opacity: opaque up to 70 % of the way, then fading to nothing. Used
    // for both axes, they give a grid of 3 x 3 vertices.
    constexpr std::array<std::pair<float, float>, 3> FADE{{{0, 1}, {0.7f, 1}, {1, 0}}};
    if (!_picture)
        return;
    const Vec2 room = _art.size(), pixels = _picture->size();
    // `share` is the part of the picture's height that is visible, and 60 % of the rest is cut off
    // above. An area of 400 x 180 for a picture of 1600 x 900 gives 0.8 and 0.12, so it shows the
    // picture from 12 % to 92 % of its height.
    const float share = std::min(1.f, room.y / room.x * pixels.x / pixels.y), first = (1 - share) * 0.6f;
    const bool fades_sideways = Responsive::is_landscape();
    std::vector<CanvasVertex> vertices;
    std::vector<std::uint16_t> indices;
    for (const auto& [y, down] : FADE)
        for (const auto& [x, across] : FADE) {
            const auto next = std::uint16_t(vertices.size());
            vertices.push_back(
                {Vec2(x, y) * room, {x, first + y * share}, Color().with_alpha(down * (fades_sideways ? across : 1))});
            // Vertices are stored row by row, so +1 is the neighbor to the right and +3 the one
            // below. Those of the last column and row start no cell of their own.
            if (x < 1 && y < 1)
                for (const int corner : {0, 1, 3, 1, 4, 3})
                    indices.push_back(std::uint16_t(next + corner));
        }
    canvas.triangles(vertices, indices, _picture);
}

// ---------------------------------------------------------------------------------------------------------------------
// Labels and buttons

void BattlePassScreen::_refresh()
{
    // The balance can change during the claim and would refresh the screen halfway. `_claim_all`
    // refreshes it once at the end.
    if (_is_claiming_all)
        return;
    constexpr std::int64_t DAY = 24 * 3600;
    const auto& season = service<SeasonManager>();
    const auto& pass = service<BattlePassManager>();
    _title.set_text(season.get_season_name());
    _tagline.set_text(season.get_tagline());
    _tagline.set_visible(!_tagline.text().empty());
    const std::int64_t left = season.get_seconds_until_end();
    // Whole days are rounded down: 47 hours show as 1 day, and the last 23 as 0.
    _days.set_text(tr(left / DAY < 2 ? "%d J RESTANT" : "%d J RESTANTS", left / DAY));
    const int tier = pass.get_current_tier_index();
    const auto count = pass.get_tiers().size();
    const PassTierDefinition* next = pass.get_next_tier();
    _xp_caption.set_text(next ? tr("Palier %d sur %d · %d / %d XP", tier, count, amount_text(pass.get_current_xp()),
                                    amount_text(next->xp_required))
                              : tr("Palier %d sur %d · piste complète", tier, count));
    _xp.set_ratio(pass.get_current_tier_progress_ratio(), !_cells.empty());
    _xp.set_state(next ? ProgressTrack::RUNNING : ProgressTrack::COMPLETE);
    _solo_hint.set_text(left > 0 ? "Joue en ligne, fais tes missions : tu avances."
                                 : "La saison s'achève. Ce que tu as atteint reste à toi.");
    _solo_hint.set_visible(left == 0 || service<GameSetup>().mode != GameSetup::ONLINE);
    _refresh_objective();
    _refresh_buttons();
    _hero.refresh();
    // A refresh during a prestige claim must keep the panel in its waiting state.
    _prestige.refresh(_is_claiming_prestige);
    _value.refresh();
    for (PassTierCell* cell : _cells)
        cell->refresh();
    // Remembers the new tier in any case, but scrolls only when it has changed, so that other
    // refreshes don't take the track away from where the player has scrolled.
    if (std::exchange(_centered_tier, tier) != tier && !_cells.empty())
        _center_current_tier(true);
}

void BattlePassScreen::_refresh_objective()
{
    const auto target = service<BattlePassManager>().get_wishlist_target();
    _objective.set_visible(target.has_value());
    if (!target)
        return;
    _objective.set_text(objective_text(*target));
    _objective.override_theme("text", rarity_color(target->rarity));
}

/// Only one of the two buttons is gold: the one that claims rewards, or if there are none, the one that unlocks more.
void BattlePassScreen::_refresh_buttons()
{
    const auto& pass = service<BattlePassManager>();
    const int claimable = pass.get_claimable_count();
    _all.set_visible(claimable > 0);
    _all.set_disabled(_is_claiming_all);
    _count.set_count(claimable);
    // A fade that is killed midway would leave the button partly transparent, so its opacity is
    // restored. While a fade is running, refreshes don't restart it; once it has ended, the next
    // refresh starts another.
    if (claimable == 0 || !Motion::loops()) {
        _claim_all_pulse.kill();
        _all.set_opacity(1);
    } else if (!_claim_all_pulse.is_running())
        _claim_all_pulse = draw_attention(_all, 0.72f, 0.6);

    const bool is_open = pass.is_premium_unlocked();
    // Disabled during the purchase too, so that it can't be started twice.
    _premium.set_disabled(is_open || _is_buying);
    _premium.set_variation(claimable > 0 || is_open ? "CtaSecondary" : "CtaPrimary");
    IconCatalog::decorate_button(_premium,
        is_open ? tr("PASS PREMIUM DÉBLOQUÉ")
                : tr("%d · PASSER PREMIUM", service<SeasonManager>().season().premium_price_gems),
        is_open ? "" : "gem", 24);
}

// ---------------------------------------------------------------------------------------------------------------------
// The track

/// Fills the visible cells at once, and the others in the following frames, nearest first.
void BattlePassScreen::_build_track()
{
    const auto& pass = service<BattlePassManager>();
    for (const PassTierDefinition& tier : pass.get_tiers()) {
        auto& cell = _tiers.add<PassTierCell>(tier);
        cell.claim_pressed.connect(this, &BattlePassScreen::_claim);
        cell.preview_requested.connect(this, &BattlePassScreen::_preview);
        cell.wishlist_toggled.connect(this, &BattlePassScreen::_toggle_wish);
        _cells.push_back(&cell);
    }
    std::vector<PassTierCell*> nearest = _cells;
    // Sorts by distance from the current tier, and the lower tier first if equal: from tier 5, the
    // order is 5, 4, 6, 3, 7.
    std::ranges::sort(nearest, {}, [tier = pass.get_current_tier_index()](const PassTierCell* cell) {
        return std::pair(std::abs(cell->tier_index() - tier), cell->tier_index());
    });
    const float width = interface().size().x - (Responsive::is_landscape() ? HERO_PANE_LANDSCAPE_WIDTH : 0);
    // One more than fits, because a centered track can show parts of cells at both ends: a width
    // of 3.5 cells furnishes 5. A short track limits this to the cells there are.
    const auto in_sight = std::min(nearest.size(), std::size_t(std::ceil(width / PassTierCell::BASE_WIDTH)) + 1);
    for (std::size_t i = 0; i < in_sight; i++)
        nearest[i]->furnish();
    nearest.erase(nearest.begin(), nearest.begin() + std::ptrdiff_t(in_sight));
    _furnish_gradually(std::move(nearest));
    // Centering reads the positions and sizes of the new cells, which they only get from a layout.
    interface().lay_out();
    _center_current_tier(false);
}

// Takes the list by value, because the coroutine continues after the caller has returned.
Task<> BattlePassScreen::_furnish_gradually(std::vector<PassTierCell*> cells)
{
    for (PassTierCell* cell : cells) {
        co_await next_frame();
        cell->furnish();
    }
}

void BattlePassScreen::_center_current_tier(bool animate)
{
    const auto cell =
        std::ranges::find(_cells, service<BattlePassManager>().get_current_tier_index(), &PassTierCell::tier_index);
    if (cell == _cells.end())
        return;
    // Aligns the middle of the cell with that of the track: a cell of width 100 at 1000, in a
    // track 400 wide, gives 850. Near the ends, the clamp stops at the limit of the track.
    const float middle = (*cell)->position().x + (*cell)->size().x / 2 - _track.size().x / 2;
    const float target = std::floor(std::clamp(middle, 0.f, _track.largest_offset().x));
    // An earlier animation would otherwise keep moving the track away from the new target.
    _center_tween.kill();
    if (!animate)
        return _track.set_offset({target, 0});
    _center_tween = tween(this)
                        .value(_track.offset().x, target, [this](double x) { _track.set_offset({float(x), 0}); })
                        .over(Motion::dur(0.3))
                        .curve(CUBIC_OUT);
}

void BattlePassScreen::_preview(PassRewardPlace reward)
{
    auto look = close_look_at(definition_of(reward));
    if (!look)
        return;
    look->subtitle = tier_and_rarity(reward);
    look->detail = preview_detail(reward);
    // The `closed` signal of the modal resumes the hero card. Rewards without a close look return
    // before this, as nothing would resume it for them.
    _hero.set_paused(true);
    _close_look.open_item(*look);
}
