#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/home/menus/home/main_menu.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/table/board/stage/board_stage.h"

static constexpr float RAIL_CAPTION_PADDING = 12;
static constexpr float CARD_SIDE_PADDING_PORTRAIT = 20, CARD_SIDE_PADDING_LANDSCAPE = 16;
static constexpr float CARD_WIDTH_LANDSCAPE = 340, CARD_WIDTH_LANDSCAPE_PHONE = 300;
static constexpr float RAIL_TILE_MIN = 48, RAIL_TILE_MAX = 64;
static constexpr float RAIL_CONTENT_GAP = 8;

/// Returns the control's place on the screen, without animations.
static Rect _place_of(const Control& part)
{
    Rect place{{}, part.size()};
    for (const auto* control = &part; control; control = dynamic_cast<const Control*>(control->parent()))
        place.position += control->position();
    return place;
}

static bool _has_board()
{
    const auto* stage = find_service<BoardStage>();
    return stage && stage->is_expected();
}

static float _card_width()
{
    return Responsive::height_class() == DisplayMetrics::COMPACT ? CARD_WIDTH_LANDSCAPE_PHONE : CARD_WIDTH_LANDSCAPE;
}

/// On lower screens (phones in landscape and the smallest phones), the board needs the height more than the badge.
static constexpr float LEAST_HEIGHT = 700;

static Vec2 _badge_size(float screen_height)
{
    if (!_has_board())
        return Responsive::is_landscape() ? Vec2(140, 124) : Vec2(168, 148);
    return screen_height < LEAST_HEIGHT ? Vec2(112, 56) : Vec2(120, 106);
}

void MainMenu::_lay_out()
{
    if (!is_in_tree() || size().x <= 0)
        return;
    const bool is_wide = Responsive::is_landscape();
    _top_bar.set_show_audio(is_wide);
    _audio_rail.set_visible(!is_wide);
    _tutorial.set_visible(is_wide);
    _help.set_visible(!is_wide);
    ScreenFrame::apply(&_content, &_top_bar, ScreenFrame::NAV_CLEARANCE);
    _lay_out_rails(is_wide);

    _layout.set_direction(is_wide ? Box::ROW : Box::COLUMN);
    _layout.set_packing(is_wide && !_hero.is_visible() ? Align::END : Align::CENTER);
    _hero.set_horizontal(Align::FILL, is_wide ? 1.f : 0.f);
    _hero.set_vertical(Align::FILL, is_wide ? 0.f : 1.f);
    _title_lockup.set_direction(is_wide && _has_board() ? Box::ROW : Box::COLUMN);
    _hero.set_packing(_has_board() ? Align::START : Align::CENTER);
    _card.set_vertical(is_wide ? Align::CENTER : Align::FILL);
    _card.set_horizontal(is_wide ? Align::FILL : Align::CENTER);
    _card.set_minimum_size({std::min(size().x - 2 * ScreenFrame::SCREEN_MARGIN, is_wide ? _card_width() : 560.f), 0});
    Elevation::apply(_card, "Surface1", 2);
    const float side = is_wide ? CARD_SIDE_PADDING_LANDSCAPE : CARD_SIDE_PADDING_PORTRAIT;
    _card_margin.set_margins(Sides::both(side, 16));
    tree().defer_once(*this, "board", [this] { _frame_board(); });
}

static float _caption_need(const std::vector<RailTile*>& tiles)
{
    float widest = 0;
    for (const RailTile* tile : tiles)
        widest = std::max(widest, tile->caption_width());
    return std::ceil(widest) + RAIL_CAPTION_PADDING;
}

/// Returns the largest font size for the title. It is large on tablets and desktops. On phones in landscape, the board
/// needs the height more.
static float _largest_title(Vec2 screen)
{
    constexpr float LARGEST = 76, SHARE = 0.105f;
    if (screen.x > screen.y)
        return std::clamp(std::round(screen.y * SHARE), StreetTitle::MIN_FONT_SIZE, LARGEST);
    return screen.x > 700 ? LARGEST : StreetTitle::FONT_SIZE;
}

/// Returns where the upper bar ends, including what hangs below it.
float MainMenu::_header_end() const
{
    float end = _top_bar.height() + Responsive::safe_insets().top;
    for (const Control* part : {_account, Responsive::is_landscape() ? _event : nullptr})
        if (part && part->is_shown())
            end = std::max(end, _place_of(*part).end().y);
    return end;
}

/// Sizes the tiles to the space that the rest of the screen leaves. Their captions are only shown if all of them fit.
void MainMenu::_lay_out_rails(bool is_wide)
{
    const Sides insets = Responsive::safe_insets();
    const std::vector<RailTile*> left{&_ranking, &_rewards, &_shop};
    std::vector<RailTile*> right{&_wheel, &_chest};
    if (is_wide)
        right.push_back(&_tutorial);

    _header = _header_end();
    const float top = _header + ScreenFrame::GAP_UNDER_BAR;
    float side = RAIL_TILE_MAX;
    if (is_wide) {
        const float room = size().y - insets.bottom - ScreenFrame::NAV_CLEARANCE - top;
        side = std::clamp(std::floor((room - 2 * _left_rail.gap()) / 3), RAIL_TILE_MIN, RAIL_TILE_MAX);
    }
    for (const auto& tiles : {left, right})
        for (RailTile* tile : tiles)
            tile->set_side(side);
    const float left_need = _caption_need(left), right_need = _caption_need(right);
    const bool has_captions = is_wide || std::max(left_need, right_need) <= side;
    const float left_width = is_wide ? std::max(side, left_need) : side;
    const float right_width = is_wide ? std::max(side, right_need) : side;
    for (const auto& [tiles, width] : {std::pair(left, left_width), {right, right_width}})
        for (RailTile* tile : tiles) {
            tile->set_caption_shown(has_captions);
            tile->set_minimum_size({width, side});
        }
    const float edge = ScreenFrame::SCREEN_MARGIN;
    const auto height_of = [&](const auto& tiles) {
        return float(tiles.size()) * (side + _left_rail.gap()) - _left_rail.gap();
    };
    _left_rail.place(
        anchors::TOP_LEFT, {edge + insets.left, top, edge + insets.left + left_width, top + height_of(left)});
    _right_rail.place(
        anchors::TOP_RIGHT, {-edge - insets.right - right_width, top, -edge - insets.right, top + height_of(right)});

    const bool has_badge = _tier_badge && _tier_badge->is_visible();
    const bool is_event_left = has_badge && size().y >= LEAST_HEIGHT; // a small badge leaves both sides free
    _place_event(is_wide, is_event_left, top + height_of(is_event_left ? left : right) + _left_rail.gap());
    const Sides occupied{
        edge + std::ceil(left_width) + RAIL_CONTENT_GAP, _header, edge + std::ceil(right_width) + RAIL_CONTENT_GAP, 0};
    _lay_out_hero(is_wide, occupied, std::max(height_of(left), height_of(right)));
}

/// Places the title and the badge in the space between the bar and the tiles. `occupied` is the space that these take
/// from each edge of the screen, without insets.
void MainMenu::_lay_out_hero(bool is_wide, const Sides& occupied, float rail_height)
{
    const Sides insets = Responsive::safe_insets();
    const float largest = _largest_title(size());
    const bool has_badge = _tier_badge && _tier_badge->is_visible();
    const Vec2 badge = _badge_size(size().y);
    const float between = size().x - insets.left - occupied.left - insets.right - occupied.right;
    Sides margins = _content.margins();
    if (is_wide) {
        margins.left = occupied.left;
        margins.right = occupied.right;
        // The smallest phones only have space for the play button, small ones for either the badge or the title.
        const float least_title = StreetTitle::line_width(StreetTitle::MIN_FONT_SIZE);
        float beside_card = between - _card_width() - _layout.gap();
        constexpr float LOWEST = 340; // otherwise board and card would be under the bar
        _hero.set_visible(beside_card >= least_title && size().y >= LOWEST);
        bool has_room = true;
        if (_has_board() && has_badge) {
            const float bar = Responsive::bar_margin() + _top_bar.lead().minimum_size().x;
            margins.left = std::max(occupied.left, bar + RAIL_CONTENT_GAP);
            beside_card -= margins.left - occupied.left + badge.x;
            has_room = beside_card >= 0;
            beside_card -= _title_lockup.gap();
        }
        _title_lockup.set_visible(has_room);
        _title.set_visible(!has_badge || beside_card >= least_title);
        _hero.set_minimum_size({0, 0});
        _title.fit(std::max(beside_card, 0.f), largest);
        // Beside name and energy, the bar is empty, unless the screen is so narrow that they reach the title. On phones
        // in landscape, the board needs the height more.
        const float word = _title.is_visible() ? StreetTitle::upper_width(_title.font_size()) : 0;
        const float start = margins.left + (beside_card - word) / 2;
        const bool is_free = start > Responsive::bar_margin() + _top_bar.lead().size().x
            || Responsive::height_class() == DisplayMetrics::COMPACT;
        margins.top = _hero.is_visible() && is_free ? RAIL_CONTENT_GAP : occupied.top;
    } else {
        margins.left = margins.right = ScreenFrame::SCREEN_MARGIN;
        for (Control* part : std::initializer_list<Control*>{&_hero, &_title_lockup, &_title})
            part->show();
        _hero.set_minimum_size({between, rail_height});
        _title.fit(std::max(between, 0.f), largest);
    }
    _content.set_margins(margins);
    if (_tier_badge) {
        _tier_badge->set_minimum_size(badge);
        _tier_badge->set_horizontal(size().y < LEAST_HEIGHT ? Align::CENTER : Align::FILL);
    }
}

/// Places the event's badge. In portrait, the bar has no space for it, so it is below the tiles, on the side that the
/// tier's badge leaves free.
void MainMenu::_place_event(bool is_wide, bool is_left, float below_tiles)
{
    if (!_event)
        return;
    Node& home = is_wide ? static_cast<Node&>(_top_bar.audio_controls()) : *this;
    if (_event->parent() != &home)
        _event->move_to(home, is_wide ? 0 : _right_rail.index() + 1); // below dialogs and messages
    const Sides safe = Responsive::safe_insets();
    const float x = is_left ? ScreenFrame::SCREEN_MARGIN + safe.left : -ScreenFrame::SCREEN_MARGIN - safe.right;
    // On small phones, a larger badge would cover pawns or the season's tier.
    _event->set_variation(is_wide || size().y >= LEAST_HEIGHT ? "CounterPill" : "CounterPillSmall");
    _event->set_grow(is_left ? Grow::END : Grow::START, Grow::END);
    _event->place(is_left ? anchors::TOP_LEFT : anchors::TOP_RIGHT, {x, below_tiles, x, below_tiles});
}

static constexpr float GAP = 8; ///< around the card and the board

/// Lays out what depends on the places of the other controls: the text size of the play button, the sound buttons above
/// the card, and the part of the screen that is free for the board.
void MainMenu::_frame_board()
{
    if (!is_in_tree())
        return;
    interface().lay_out();
    if (_header_end() != _header)
        return _lay_out(); // the bar's content has its place only now
    const bool is_wide = Responsive::is_landscape();
    const Rect card = _place_of(_card);
    const float above_card = card.position.y - GAP;
    const float right = -ScreenFrame::SCREEN_MARGIN - Responsive::safe_insets().right;
    const float room = above_card - _place_of(_right_rail).end().y - GAP;
    _audio_rail.set_direction(room < 2 * IconButton::TOUCH + _audio_rail.gap() ? Box::ROW : Box::COLUMN);
    for (float text = 25; text > 15; text -= 2) {
        _play_button.override_theme("text_size", text);
        if (_play_button.natural_width() <= _play_button.size().x)
            break;
    }
    const Vec2 audio = _audio_rail.minimum_size();
    _audio_rail.place(anchors::TOP_RIGHT, {right - audio.x, above_card - audio.y, right, above_card});
    constexpr float LINE = 20;
    const bool has_room_above = above_card - LINE >= _place_of(_top_bar).end().y; // not on phones in landscape
    const float line = has_room_above ? above_card - LINE : card.end().y + GAP;
    _live.place(
        anchors::TOP_LEFT, {card.position.x + GAP, line, card.end().x - (is_wide ? 0 : audio.x) - GAP, line + LINE});
    if (!_has_board())
        return;
    if (const Rect free = _free_for_board(); !free.is_empty())
        service<BoardStage>().set_focus_rect(free);
}

/// Returns the area below the title that no other control needs.
Rect MainMenu::_free_for_board() const
{
    const Rect card = _place_of(_card), tiles = _place_of(_left_rail);
    float top = GAP + (_title_lockup.is_shown() ? _place_of(_title_lockup).end().y : _place_of(_hero).position.y);
    if (!Responsive::is_landscape()) {
        if (size().y < LEAST_HEIGHT) // otherwise the board's corners would be under the tiles
            top = std::max(top, GAP + _place_of(_right_rail).end().y);
        return {{0, top}, {size().x, card.position.y - GAP - top}};
    }
    // On tablets of 4:3, the board is larger below the tiles than beside them.
    constexpr float FLATNESS = 0.75f; // height of the board divided by its width
    const Vec2 end(card.position.x - GAP, size().y - Responsive::safe_insets().bottom - ScreenFrame::NAV_CLEARANCE);
    const Vec2 beside(tiles.end().x + GAP, top), below(tiles.position.x, std::max(top, tiles.end().y + GAP));
    const bool is_below = std::min(end.x - below.x, (end.y - below.y) / FLATNESS) > end.x - beside.x;
    const Vec2 start = is_below ? below : beside;
    return {start, end - start};
}
