/*
 * Builds the wheel's screen, lays it out for portrait or landscape, and keeps its texts and
 * buttons in step with `FortuneWheelManager`. The manager's signals and a short timer lead to the
 * refresh methods, which read the manager, the shown `_wheel` and `_state`. `_enter` is the way to
 * change `_state`, because it also updates the buttons and whether the player may leave. A wheel
 * from the back end passes through `_adopt_wheel`, which holds back changed slices while a spin is
 * under way. When a request, message or result is over, `_recover` looks for prizes that still
 * wait to be revealed.
 */
#include "game/prizes/wheel/fortune_wheel_screen.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/table/nameplate/rarity_frame.h"
#include "game/table/sound/audio_manager.h"

static FortuneWheelManager& _service()
{
    return service<FortuneWheelManager>();
}

FortuneWheelScreen::FortuneWheelScreen()
{
    constexpr Color GOLD{1, 0.76f, 0.18f};
    place(anchors::FULL);
    for (Control* layer : std::initializer_list<Control*>{&_ground, &_content, &_flash, &_fx_layer, &_banner_place})
        layer->place(anchors::FULL);
    // These lie over the content, so they must let touches through to the buttons below, even
    // while they are transparent.
    for (Control* layer : std::initializer_list<Control*>{&_flash, &_banner_place, &_banner})
        layer->set_pointer_mode(PointerMode::IGNORE);
    _flash.set_opacity(0);
    _banner.hide();
    _banner.override_theme("text_size", 44.f);
    _banner.override_theme("outline_size", 8.f);
    _banner.override_theme("outline", Color{0.06f, 0.06f, 0.16f});
    _lamp.set_draw_order(-1);
    _header.set_draw_order(1); // above the lamp's light
    // The anchors reach 0.3 past each edge, so the light covers 1.6 times the wheel view's width
    // and height.
    _lamp.place({-0.3f, -0.3f, 1.3f, 1.3f});
    _top_bar.set_background(TopBar::NONE);
    _odds_button.set_focus_mode(FocusMode::NONE);
    for (Button* small : {&_odds_button, &_ad_button})
        small->override_theme("text_size", 16.f);

    _wheel_view.set_vertical(Align::FILL, 1);
    // Keeps the wheel visible when the controls would otherwise take all the height in portrait.
    _wheel_view.set_minimum_size({0, 160});
    StyleBox chip = StyleBox::flat(GOLD.with_alpha(0.14f), 10);
    chip.border = Sides::all(1);
    chip.border_color = GOLD.with_alpha(0.7f);
    chip.margin = Sides::both(8, 2);
    _jackpot_chip.override_theme("panel", chip);
    _jackpot_chip.set_vertical(Align::CENTER);
    _jackpot_chip.set_horizontal(Align::START);
    _jackpot_label.override_theme("text", GOLD);
    _jackpot_label.override_theme("text", Font{.bold = true});
    _spin_counter_label.override_theme("text", Font{.bold = true});
    _spin_counter_label.override_theme("text_size", 19.f);
    _pity_track.set_thick(true);
    _pity_track.set_minimum_size({250, 0});
    _pity_track.set_horizontal(Align::CENTER);
    for (Label* text : {&_next_wheel_label, &_pity_label, &_spin_counter_label, &_info_label}) {
        text->set_text_align(HorizontalAlign::CENTER);
        text->set_wrap(true);
    }
    // These texts are put together from `tr` and numbers before they are set, so the label must
    // not look them up again.
    for (Label* text : {&_wheel_title, &_jackpot_label, &_next_wheel_label, &_pity_label, &_spin_counter_label,
             &_info_label, &_banner})
        text->set_translated(false);
    IconCatalog::decorate_button(_retry_button, "Réessayer", "refresh", 24);

    _spin_button.pressed.connect(this, &FortuneWheelScreen::_spin);
    _ad_button.pressed.connect(this, &FortuneWheelScreen::_watch_ad);
    _retry_button.pressed.connect(this, &FortuneWheelScreen::_get_online);
    // Reads `_wheel` when pressed, not now. The button is disabled as long as there is no wheel.
    _odds_button.pressed.connect(this, [this] { _odds_modal.show_for(_wheel); });
    _top_bar.height_changed.connect(this, &FortuneWheelScreen::_lay_out);
    _label_timer.timeout.connect(this, &FortuneWheelScreen::_refresh_labels);
    // `_result_closed` has to come first here and below: it returns to IDLE, and both `_recover`
    // and `_spin` do nothing in any other state.
    _result_modal.continue_pressed.connect(this, [this] {
        _result_closed();
        _recover();
    });
    _result_modal.spin_again_pressed.connect(this, [this] {
        _result_closed();
        _spin();
    });
    ButtonJuice::attach(*this);
}

// Connects to the manager before adopting its wheel, so that no change in between is missed. A
// wheel that the manager already has is shown at once, and `_get_online` then asks for a newer
// one.
void FortuneWheelScreen::ready()
{
    // The countdowns show whole seconds. At four refreshes per second, a change of digit is late
    // by a quarter of a second at most.
    constexpr double LABEL_REFRESH_SEC = 0.25;
    AudioManager::choose(AudioManager::RECOMPENSES);
    Responsive::bind(this, &FortuneWheelScreen::_lay_out);
    _service().state_changed.connect(this, &FortuneWheelScreen::_adopt_wheel);
    _service().unrevealed_changed.connect(this, [this] {
        // With a popup open, nothing is revealed now. If it is the result, its continue button
        // calls `_recover` anyway.
        if (!service<NavStack>().topmost_popup()) // the connection is back, and with it a prize whose reply got lost
            _recover();
    });
    _service().track("wheel_opened");
    _adopt_wheel();
    _label_timer.start(LABEL_REFRESH_SEC, true, Pace::REAL);
    _get_online();
}

void FortuneWheelScreen::leave()
{
    _service().track("wheel_closed");
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

static constexpr float LOWEST = 350; ///< the lowest height at which the controls fit beside the wheel

/// In portrait, the wheel takes the whole width, and the height that its controls leave. In landscape, they are beside
/// it.
void FortuneWheelScreen::_lay_out()
{
    // In landscape, the wheel and the deck share the width 54 to 46.
    constexpr float SIDE = ScreenFrame::SCREEN_MARGIN, WHEEL_SHARE = 0.54f;
    // Below these widths, there is no room for the bar's whole title, or for the jackpot chip beside the wheel's name.
    constexpr float NARROW = 380, NARROWEST = 350;
    const bool is_landscape = Responsive::is_landscape();
    _top_bar.set_title(size().x < NARROW ? "Roue" : "Roue de la fortune");
    const float under_bar = _top_bar.height() + (is_landscape ? SIDE / 2 : ScreenFrame::GAP_UNDER_BAR);
    const Sides beside = Sides::both(is_landscape ? 0 : SIDE, 0);
    _content.set_margins({is_landscape ? SIDE : 0, under_bar, is_landscape ? SIDE : 0, is_landscape ? SIDE / 2 : SIDE});
    _layout.set_direction(is_landscape ? Box::ROW : Box::COLUMN);
    _header.set_margins(is_landscape ? Sides{0, 0, 0, 6} : beside);
    _deck.set_margins(beside);
    // The header belongs above the wheel in portrait and above the controls in landscape. As this
    // runs on each resize, it is moved only if it isn't already the first child of the right
    // column.
    Column& header_column = is_landscape ? _controls_column : _wheel_column;
    if (_header.parent() != &header_column)
        _header.move_to(header_column, 0);
    else if (_header.index() != 0)
        header_column.move_child(_header, 0);
    _header_row.set_horizontal(is_landscape ? Align::CENTER : Align::START);
    // Compares the width left for the header, not the screen's. In landscape at 740, that is 740 ×
    // 0.46 = 340, which is crowded; in portrait, a width of 360 isn't.
    const bool is_crowded = size().x * (is_landscape ? 1 - WHEEL_SHARE : 1) < NARROWEST;
    _header_row.set_direction(is_crowded ? Box::COLUMN : Box::ROW);
    _wheel_title.set_visible(!is_crowded || !is_landscape); // the bar has a title, too

    _wheel_column.set_horizontal(Align::FILL, is_landscape ? WHEEL_SHARE : 0);
    _wheel_column.set_vertical(Align::FILL, is_landscape ? 0 : 1);
    _deck.set_horizontal(Align::FILL, is_landscape ? 1 - WHEEL_SHARE : 0);
    // About a third of the width, within limits: a width of 700 gives 238, raised to 260; 1000
    // gives 340; 1200 gives 408, cut to 380.
    _deck.set_minimum_size({is_landscape ? std::clamp(0.34f * size().x, 260.f, 380.f) : 0, 0});
    _controls_column.set_vertical(is_landscape ? Align::CENTER : Align::FILL);
    _controls_column.set_gap(size().y < LOWEST ? 2 : 6);
    _gap.set_minimum_size({0, Responsive::height_class() == DisplayMetrics::COMPACT ? 4.f : 16.f});
}

/// Shows the back end's current wheel. While the wheel turns, its slices stay as they are, and are updated afterwards.
void FortuneWheelScreen::_adopt_wheel()
{
    // Without a wheel from the manager, the last one stays. During a spin, a wheel with equal
    // slices is still adopted, so that its counters are current, but one with other slices is
    // ignored; `_result_closed` calls this again to fetch it.
    if (const WheelPtr current = _service().get_wheel()) {
        const bool is_same = _wheel && _wheel->segments == current->segments, is_still = _state == IDLE || _state == AD;
        // Equal slices need no new definition, so the view is left alone when only counters have
        // changed.
        if (is_still && !is_same)
            _wheel_view.set_definition(current);
        if (is_still || is_same)
            _wheel = current;
    }
    _refresh_labels();
    _refresh_controls();
}

// While the result is open, the screen is in `CONFIRM_GROUP`, and its empty `confirm_leave` keeps
// the player here. From REVEAL on, leaving is possible again.
void FortuneWheelScreen::_enter(State state)
{
    _state = state;
    if (state == REQUESTING || state == LANDING || state == SUSPENSE)
        join_group(NavStack::CONFIRM_GROUP);
    else
        leave_group(NavStack::CONFIRM_GROUP);
    _refresh_controls();
}

void FortuneWheelScreen::_refresh_controls()
{
    auto& wheel = _service();
    // AD doesn't count as turning, so the spin button keeps its usual text then, but it is
    // disabled because only IDLE is ready.
    const bool is_turning = _state != IDLE && _state != AD, is_ready = _state == IDLE && _wheel && wheel.is_online();
    const bool has_spin = wheel.has_spin_available();
    _spin_button.set_disabled(!is_ready || !has_spin);
    // The order matters: a running spin hides the loss of the connection, and being offline hides
    // the number of spins.
    _spin_button.set_text(is_turning ? "BONNE CHANCE !"
            : !wheel.is_online()     ? "HORS LIGNE"
            : has_spin               ? "TOURNER"
                                     : "REVIENS PLUS TARD");
    _ad_button.set_visible(_wheel && _wheel->ad_enabled() && find_service<RewardedAds>() && wheel.is_online());
    // `is_ready` implies that there is a wheel, so `_wheel` is read only when it isn't null.
    _ad_button.set_disabled(!is_ready || !_wheel->can_watch_ad());
    // Hidden while a refresh is running, so that the player can't ask for a second one.
    _retry_button.set_visible(!wheel.is_online() && _state == IDLE && !wheel.is_refreshing());
    _odds_button.set_disabled(!_wheel);
}

// ---------------------------------------------------------------------------------------------------------------------
// Labels

static std::string _clock_text(int seconds)
{
    // The hours aren't wrapped into days: 3725 seconds give 01:02:05, and 90000 give 25:00:00.
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

// Adds up the chances of all jackpot slices, as there may be several. Decimals that are only zeros
// are dropped for either decimal sign, so "2,00 %" becomes "2 %".
static std::string _jackpot_text(const FortuneWheelDefinition& wheel)
{
    double probability = 0;
    for (const auto& segment : wheel.segments)
        probability += segment.jackpot ? segment.probability : 0;
    std::string text = fmt::format("{} {}", tr(wheel.jackpot_label), percent_text(probability));
    for (const std::string_view zeros : {",00", ".00"})
        if (const auto at = text.find(zeros); at != text.npos)
            text.erase(at, zeros.size());
    return text;
}

// Runs on each tick of the timer as well as after changes, so it has to be cheap and must work
// without a wheel and in any state.
void FortuneWheelScreen::_refresh_labels()
{
    auto& service = _service();
    _jackpot_chip.set_visible(_wheel && _wheel->has_jackpot);
    // Offline, the retry button needs room too, so a low screen gives up the guarantee.
    _pity_box.set_visible(_wheel && _wheel->pity_enabled && (service.is_online() || size().y >= LOWEST));
    if (!_wheel) {
        const bool is_asking = service.is_refreshing();
        _wheel_title.set_text(tr("Roue de la fortune"));
        _next_wheel_label.hide();
        _spin_counter_label.set_text(tr(is_asking ? "Connexion à la roue…" : "Roue indisponible"));
        set_optional_text(_info_label, is_asking ? "" : tr("Connecte-toi pour découvrir la roue du jour."));
        return;
    }
    _wheel_title.set_text(tr(_wheel->display_name));
    _jackpot_label.set_text(_jackpot_text(*_wheel));
    // Offline, zero makes the countdown to the next wheel disappear.
    const int until_next = service.is_online() ? service.seconds_until(_wheel->next_reset_ms) : 0;
    set_optional_text(_next_wheel_label,
        _wheel->rotation_length > 1 && until_next > 0 ? tr("Nouvelle roue dans %s", _clock_text(until_next)) : "");
    _refresh_spins(*_wheel);
    if (_state == IDLE || _state == AD || _state == REVEAL) // while the wheel turns, this would give away the result
        _refresh_guarantee(*_wheel);

    // An exhausted daily limit comes before the cooldown, because waiting wouldn't help then.
    // Otherwise, two videos left of five read "(2/5)".
    const int ads_left = _wheel->ad_remaining_today();
    const std::string video = ads_left <= 0 ? tr("Vidéos du jour épuisées")
        : int_in(_wheel->ad, "cooldownRemainingMs") > 0
        ? tr("Vidéo disponible bientôt")
        : tr("Vidéo : +1 tour (%d/%d)", ads_left, int32_in(_wheel->ad, "dailyLimit"));
    // Decorating sets up the icon again, so it is done only when the text differs and not on each
    // tick of the timer.
    if (_ad_button.text() != video)
        IconCatalog::decorate_button(_ad_button, video, "ad", 20);
}

// Names where the available spins come from, skipping sources without any. One free spin, two from
// the pass and one from a video give "Gratuit · bonus Pass ×2 · vidéo ×1".
static std::string _sources_text(const FortuneWheelDefinition& wheel)
{
    std::vector<std::string> parts;
    if (wheel.spins_of("free") > 0)
        parts.push_back(tr("gratuit"));
    if (const int count = wheel.spins_of("pass"); count > 0)
        parts.push_back(count > 1 ? tr("bonus Pass ×%d", count) : tr("bonus Pass"));
    for (const auto& [source, text] :
        {std::pair("event", "événement ×%d"), {"ad", "vidéo ×%d"}, {"premium", "premium ×%d"}})
        if (const int count = wheel.spins_of(source); count > 0)
            parts.push_back(tr(text, count));
    return capitalized(fmt::format("{}", fmt::join(parts, " · ")));
}

void FortuneWheelScreen::_refresh_spins(const FortuneWheelDefinition& wheel)
{
    auto& service = _service();
    const int spins = wheel.total_spins(), until_free = service.seconds_until(wheel.next_free_at_ms());
    // A time of 0 means that no free spin is announced. Otherwise, zero seconds left means that
    // its time has come.
    const bool is_new_day = wheel.next_free_at_ms() > 0 && until_free == 0;
    // The timer brings the screen here repeatedly, so `is_refreshing` is needed to keep one
    // request from becoming many. Outside IDLE, the refresh waits until the spin or the video is
    // over.
    if (is_new_day && service.is_online() && _state == IDLE && !service.is_refreshing())
        service.refresh_async();
    std::string counter, info;
    if (!service.is_online()) {
        counter = tr(service.is_refreshing() ? "Connexion à la roue…" : "Hors ligne");
        info = tr("Connecte-toi pour tourner la roue. Tes gains en attente te seront remis.");
    } else if (spins > 0) {
        counter = tr(spins == 1 ? "%d tour disponible" : "%d tours disponibles", spins);
        info = _sources_text(wheel);
    } else {
        counter = tr("Aucun tour disponible");
        info = wheel.next_free_at_ms() > 0 ? tr("Prochain tour gratuit dans %s", _clock_text(until_free))
                                           : tr("Reviens plus tard !");
    }
    // Added to whichever text was chosen above, as prizes can be held back both online and
    // offline.
    if (const int blocked = service.blocked_count(); blocked > 0)
        info += "\n"
            + tr(blocked == 1 ? "%d récompense attend une mise à jour du jeu."
                              : "%d récompenses attendent une mise à jour du jeu.",
                blocked);
    _spin_counter_label.set_text(counter);
    set_optional_text(_info_label, info);
}

void FortuneWheelScreen::_refresh_guarantee(const FortuneWheelDefinition& wheel)
{
    const std::string rarity = Rarity::display_name(wheel.pity_target);
    _pity_label.set_text(wheel.pity_remaining > 1
            ? tr("%s ou mieux garanti dans %d tours maximum", rarity, wheel.pity_remaining)
            : tr("%s ou mieux garanti au prochain tour", rarity));
    _pity_label.override_theme("text", rarity_color(wheel.pity_target));
    // Full when the next spin is the guaranteed one: with a threshold of 10, a counter of 3 gives
    // 3/9, and 9 gives 1. The lower limit of 1 avoids dividing by zero at a threshold of 1.
    _pity_track.set_ratio(double(wheel.pity_counter) / std::max(1, wheel.pity_threshold - 1), false);
}

/// The first line of the message becomes the title.
Task<> FortuneWheelScreen::_show_error(std::string error)
{
    const std::string text = FortuneWheelManager::error_message(error);
    // Without a line break, `find` returns `npos`, which `min` turns into the text's length. The
    // whole text is then the title, and the second `substr` starts at the end and is empty instead
    // of throwing. "A\nBC" gives "A" and "BC".
    const std::size_t end = std::min(text.find('\n'), text.size());
    co_await _message_modal.ask(text.substr(0, end), text.substr(std::min(end + 1, text.size())), "OK", "");
    // Runs only after the message was closed, so a waiting prize doesn't appear behind it.
    _recover();
}

Task<> FortuneWheelScreen::_get_online()
{
    // Awaited only after the labels and buttons were redrawn, so that they can show that the
    // connection is being made. The second redraw shows how it ended.
    const Task<bool> refreshed = _service().refresh_async();
    _refresh_labels();
    _refresh_controls();
    co_await refreshed;
    _refresh_labels();
    _refresh_controls();
    _recover();
}
