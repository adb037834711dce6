/*
 * Collects facts while a match runs, and turns them into the result page when it ends. The
 * progress stored at the start and the departures noted on the way are evaluated in
 * _on_game_over(), which resolves the result, fills the parts of the page from it and starts
 * _appear(). That coroutine waits until nothing covers the match, then shows the page with or
 * without animation. The buttons and the reward queries read _result, so it has to be set before
 * they are refreshed. Services fetched with find_service() are optional, and the page does without
 * them.
 */
#include "game/table/victory/victory_screen.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/interface/display/notices.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/save_manager.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/feedback/departure.h"
#include "game/table/hud/rail/match_chat.h"
#include "game/table/victory/match_progress.h"
#include "game/table/victory/match_rewards.h"

VictoryScreen::VictoryScreen()
{
    set_name("VictoryScreen");
    place(anchors::FULL);
    for (Control* layer : std::initializer_list<Control*>{&_fx_back, &_stage, &_fx_front})
        layer->place(anchors::FULL);
    _panel_column.set_packing(Align::CENTER);
    _panel.override_theme("panel", StyleBox()); // no background: the winner stands on the table
    _event_notice.set_wrap(true);
    _event_notice.set_text_align(HorizontalAlign::CENTER);
    _double_button.set_wrap(true);
    _double_button.override_theme("text_size", 15.f);
    _scroll.set_vertical(Align::FILL, 1);
    _actions.set_horizontal(Align::CENTER);
    _primary_cta.set_horizontal(Align::FILL, 1);
    _menu_button.set_tooltip("Menu");
    _chat_button.set_tooltip("Discussion");
    _cta_halo.max_pulses = 8;
    for (Control* quiet : std::initializer_list<Control*>{&_menu_button, &_chat_button})
        quiet->set_vertical(Align::CENTER);

    // None of these cascades starts by itself; they have to wait for their turn after the title
    // and the podium.
    for (ContainerCascade* cascade : {&_highlights_cascade, &_reward_cascade, &_tail_cascade}) {
        cascade->trigger = ContainerCascade::MANUAL;
        cascade->celebration = true;
        cascade->item_seconds = 0.3;
    }
    _highlights_cascade.effect = _highlights_cascade.finale_effect = MotionPresets::STAMP;
    _highlights_cascade.stagger = 0.2;
    _highlights_cascade.tilt_min_deg = 2;
    _highlights_cascade.tilt_max_deg = 5;
    _reward_cascade.items = {"RewardCard", "DoubleButton", "EventSkipNotice", "OpponentList"};
    _tail_cascade.items = {"Actions"};
    ButtonJuice::attach(*this);
    hide();
}

void VictoryScreen::ready()
{
    // For a player who came late or resumed a saved match, the time since entering would be
    // shorter than the match. It isn't noted then, and the header shows no duration.
    if (!service<GameSetup>().has_come_late && !service<SaveManager>().is_resumed())
        _scene_entered_at = tree().clock().unix_seconds();
    auto& events = service<GameEvents>();
    _highlights_counter.attach(events);
    events.match_context_started.connect(this, &VictoryScreen::_on_match_context_started);
    events.player_left.connect(this, &VictoryScreen::_note_departure);
    // Departures after the decision no longer count, as players who leave a finished match haven't
    // left the winner alone.
    events.net_game_over.connect(this, [this] { _is_decided = true; });
    events.game_over.connect(this, &VictoryScreen::_on_game_over);
    // The signal may come when the page is already filled, so the notice is worked out again from
    // scratch.
    if (auto* rewards = find_service<MatchRewards>())
        rewards->event_skip_known.connect(this, &VictoryScreen::_refresh_event_skip_notice);
    service<NavStack>().leave_victory_requested.connect(this, &VictoryScreen::_go_home);
    join_group(NavStack::VICTORY_GROUP);

    _primary_cta.pressed.connect(this, &VictoryScreen::_on_primary_pressed);
    _double_button.pressed.connect(this, &VictoryScreen::_on_double_pressed);
    _menu_button.pressed.connect(this, &VictoryScreen::_go_home);
    _chat_button.pressed.connect(this, [] {
        auto& chat = service<MatchChat>();
        chat.set_panel_open(!chat.is_panel_open());
    });
    _podium.cascade.item_landed.connect(this, &VictoryScreen::_on_podium_item_landed);
    _highlights_cascade.item_landed.connect(this, &VictoryScreen::_on_highlight_landed);
    _reward_card.stamps_cascade.item_landed.connect(this, &VictoryScreen::_on_stamp_landed);
    _scroll.range_changed.connect(this, &VictoryScreen::_fit_to_page);
    Responsive::bind(this, &VictoryScreen::_fit_to_screen);
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) { return _on_press(event); });
}

/// Remembers the player's progress, so that only what this match adds is counted.
void VictoryScreen::_on_match_context_started()
{
    _departed.clear();
    _is_decided = false;
    if (const auto* progress = find_service<MatchProgress>())
        _progress_at_start = Progress{progress->claimable_mission_ids(), progress->current_pass_tier()};
}

void VictoryScreen::_note_departure(int seat, const std::string& reason)
{
    // A seat is counted once however often it is reported, because _on_game_over() compares the
    // number of departures with the number of players.
    if (_is_decided || _departed.contains(seat))
        return;
    _departed.add(seat);
    _last_departure = departure_text(seat, reason);
}

void VictoryScreen::_on_game_over(const Seats& ranking)
{
    _cancel_sequence();
    const Gain gain = _measure_progress_during_match();
    _result = VictoryResult::resolve(ranking, _highlights_counter, gain.missions_completed + gain.tiers_crossed > 0);
    // With four active players, three departures mean that one is left. This has to be settled
    // before the header and the podium are filled, as both read the level. The minimum turns a
    // grand victory into a plain one and leaves lower levels as they are.
    if (_departed.size() + 1 == service<GameSetup>().get_active_players().size()) {
        _result.departure = _last_departure;
        _result.level = std::min(_result.level, VictoryIntensity::VICTORY); // never grand if all opponents left
    }
    _header.fill(_result, _scene_entered_at > 0 ? int(tree().clock().unix_seconds() - _scene_entered_at) : 0);
    _podium.build(_result, pawn_controller.get());
    _build_highlights();
    _fill_reward_card(gain);
    const auto* company = _result.is_online ? find_service<MatchCompany>() : nullptr;
    _opponents.build(_result, company ? company->opponents() : std::vector<MatchOpponent>());
    _refresh_actions();
    // Comes after the filling, because it measures the title and needs to know whether the chat
    // button is visible.
    _fit_to_screen();

    if (auto* chat = find_service<MatchChat>())
        chat->set_panel_open(false); // so that the result is visible
    _appear();
}

VictoryScreen::Gain VictoryScreen::_measure_progress_during_match() const
{
    Gain gain;
    const auto* progress = find_service<MatchProgress>();
    if (!progress || !_progress_at_start)
        return gain;
    // Counts the missions that can be claimed now but couldn't be at the start: from {a} to {a, b,
    // c} gives 2. Going from tier 4 to tier 6 gives 2 as well, and a lower tier than before gives
    // 0.
    for (const std::string& mission : progress->claimable_mission_ids())
        gain.missions_completed += !_progress_at_start->missions.contains(mission);
    gain.tiers_crossed = std::max(progress->current_pass_tier() - _progress_at_start->tier, 0);
    return gain;
}

/// True if a dialog or a sheet covers the match. One that is already closing doesn't count.
static bool _is_match_covered()
{
    const auto& nav = service<NavStack>();
    const Control* sheet = nav.topmost_sheet();
    // A sheet that isn't Openable can't tell whether it is closing, so it counts as covering the
    // match.
    const auto* openable = dynamic_cast<const Openable*>(sheet);
    return nav.topmost_popup() || (sheet && (!openable || openable->is_open()));
}

/// Shows the result. If the player is just reading something, such as the rules, a notice announces the result, and the
/// screen waits until that is closed.
Task<> VictoryScreen::_appear()
{
    constexpr double BETWEEN_LOOKS = 0.2;
    static constexpr char IS_OVER[] = "La partie est terminée";
    // Marks this call as the latest one, which is checked again after the waiting.
    const auto appearance = _appearances.begin();
    hide();
    if (_is_match_covered())
        co_await next_frame(); // dialogs that no longer make sense close by themselves
    auto* notices = find_service<Notices>();
    if (notices && _is_match_covered())
        notices->notify_local(IS_OVER, "Le résultat t'attend.", "GAME");
    // Looks five times a second, as this can last as long as the player keeps reading.
    while (_is_match_covered())
        co_await seconds(BETWEEN_LOOKS);
    // Another result may have begun to appear in the meantime; this call must then neither
    // withdraw the notice nor show the page.
    if (!appearance.is_current())
        co_return;
    // The notice is withdrawn by its text, so this must be the same string as in the call above.
    if (notices)
        notices->withdraw(IS_OVER);
    show();
    if (Motion::reduced())
        _snap_to_result();
    else
        _sequence = _play_sequence();
}

void VictoryScreen::resize()
{
    _fit_to_screen();
    if (_is_board_at_rest)
        _rest_board(); // as the picture of the board needs the new size
}

void VictoryScreen::_fit_to_screen()
{
    constexpr float LOW_WIDE = 600, LOW_UPRIGHT = 780, THREE_CARDS = 310, MENU_WORD = 330, WITH_CHAT = 390;
    constexpr float LARGE_TABLET = 820, MOST = 1.3f; // from this size on, the result grows with the screen
    // Measured on the shorter side: 400 gives 1, 1025 gives 1.25, and from 1066 on it stays at
    // 1.3.
    const float scale = std::clamp(std::min(size().x, size().y) / LARGE_TABLET, 1.f, MOST);
    // The frame is made smaller by as much as the scale enlarges it. At 1.25, this is 0.1 on each
    // side, so the frame takes 0.8 of the screen, and 0.8 * 1.25 fills it again.
    const float beside = (1 - 1 / scale) / 2;
    _frame.place({beside, beside, 1 - beside, 1 - beside});
    _frame.set_scale(scale);
    const Sides safe = Responsive::safe_insets();
    // The content is laid out before scaling, so the screen's size is divided by the scale to get
    // the room in the same units.
    const Vec2 room = size() / scale - safe.total() - 2 * PANEL_GUTTER;
    // Being wider than high isn't enough: below 1.6 panel widths, two columns would be too narrow,
    // so a small landscape screen keeps the upright layout.
    const bool is_wide = room.x > room.y && room.x >= 1.6f * PANEL_WIDTH;
    const float width = std::min(room.x, is_wide ? 2 * PANEL_WIDTH : PANEL_WIDTH);
    // The page is as wide as the screen, so that nothing cuts the rays behind the title.
    const float side = PANEL_MARGIN + (room.x - width) / 2;
    _panel_margin.set_margins(Sides::both(side, PANEL_MARGIN));
    const Sides outside{
        safe.left + PANEL_GUTTER, safe.top + PANEL_GUTTER, safe.right + PANEL_GUTTER, safe.bottom + PANEL_GUTTER};
    _stage.set_margins(outside);
    _scroll.set_clip(true, {outside.left, 0, outside.right, 0});
    _actions.set_minimum_size({std::min(width, PANEL_WIDTH), 0});
    _layout.set_wide(is_wide);
    // Decided from the screen alone. This may raise the podium again, and _fit_to_page() lowers it
    // if the content turns out to be too long.
    _podium.set_low(room.y < (is_wide ? LOW_WIDE : LOW_UPRIGHT));
    const float column = _layout.column_width(width - 2 * PANEL_MARGIN);
    _header.fit(column);
    _podium.set_room(column);
    // The chat button takes room from the word beside the icon: "Menu" is written from a width of
    // 330 without it, and from 390 with it.
    const float room_for_word = _chat_button.is_visible() ? WITH_CHAT : MENU_WORD;
    IconCatalog::decorate_button(_menu_button, width < room_for_word ? "" : "Menu", "home");
    _highlights.set_direction(column < THREE_CARDS ? Box::COLUMN : Box::ROW);
}

/// If the page is longer than the screen, the podium is lower, so that it is visible at first.
void VictoryScreen::_fit_to_page()
{
    _layout.set_page(_scroll.page().y - _panel_margin.margins().total().y);
    // This only ever lowers the podium. If it also raised it whenever the page fits, the higher
    // podium could make the page too long again, and the two states would alternate.
    if (_scroll.largest_offset().y > 0)
        _podium.set_low(true);
}

// Highlights and rewards ----------------------------------------------------------------------------------------------

void VictoryScreen::_build_highlights()
{
    for (PanelBox* card : highlight_cards())
        card->queue_free();
    const auto moments = _highlights_counter.moments_for(_result.celebrated_seat, _result.is_win());
    for (const MatchHighlights::Card& moment : moments)
        _add_highlight_card(moment);
    _highlights.set_visible(!moments.empty());
    // The last card gets the finale effect just when it is a rare one. The test for an empty list
    // comes first, because back() needs an element.
    _highlights_cascade.use_finale_effect = !moments.empty() && moments.back().rare;
}

void VictoryScreen::_add_highlight_card(const MatchHighlights::Card& moment)
{
    auto& card = _highlights.add<PanelBox>("Surface2");
    if (moment.rare)
        card.override_theme("panel", theme_box("normal", "CardHighlight"));
    card.set_horizontal(Align::FILL, 1);
    auto& lines = card.add<Margin>(Sides::both(6, 10)).add<Column>(2.f);
    lines.set_packing(Align::CENTER);
    // Returns the label, so that the last line can be made paler than the others.
    const auto add_line = [&](const std::string& text, std::string look) -> Label& {
        auto& line = lines.add<Label>(text, std::move(look));
        line.set_wrap(true);
        line.set_text_align(HorizontalAlign::CENTER);
        return line;
    };
    add_line(moment.title, "Caption");
    add_line(moment.value, "TitleS");
    add_line(moment.caption, "Caption").set_opacity(0.75f);
}

void VictoryScreen::set_rewards(int coins, int gems, int tier, int xp_gained, int xp_into, int xp_span)
{
    _reward_card.fill({coins, gems, tier, xp_gained, xp_into, xp_span}, {});
}

void VictoryScreen::_fill_reward_card(const Gain& gain)
{
    const auto* progress = find_service<MatchProgress>();
    const int tier = progress ? progress->current_pass_tier() : 0;
    std::vector<std::string> stamps;
    // One mission and several need different sentences, not just another number.
    if (gain.missions_completed == 1)
        stamps.push_back(tr("MISSION ACCOMPLIE"));
    else if (gain.missions_completed > 1)
        stamps.push_back(tr("%d MISSIONS ACCOMPLIES", gain.missions_completed));
    // Names the tier reached, not the number crossed: going from 4 to 6 gives a single stamp with
    // 6.
    if (gain.tiers_crossed > 0)
        stamps.push_back(tr("PALIER %d DU PASS", tier));

    // Offline matches and spectators have no reward, so the optional stays empty and the card
    // shows 0 coins.
    auto* rewards = _result.is_online && !_result.is_spectating ? find_service<MatchRewards>() : nullptr;
    const auto reward = rewards ? rewards->get_pending_reward() : std::nullopt;
    if (reward) {
        // `reward` was read before this claim and is a value of its own, so the lines below can go
        // on using it.
        rewards->claim_base_reward();
        // Without a stake there is no stamp. A loss names the amount, a win just says that the pot
        // was won.
        if (reward->stake > 0)
            stamps.push_back(
                reward->has_won ? tr("POT REMPORTÉ") : tr("MISE PERDUE · %d PIÈCES", amount_text(reward->stake)));
        if (const int points = reward->event_points; points > 0)
            stamps.push_back(tr(points == 1 ? "+%d POINT D'ÉVÉNEMENT" : "+%d POINTS D'ÉVÉNEMENT", points));
    }
    _reward_card.fill({.coins = reward ? reward->base_coins : 0, .tier = tier}, stamps);
    if (_result.is_spectating)
        _reward_card.hide();
    _refresh_double_button();
    _refresh_event_skip_notice();
}

void VictoryScreen::_refresh_event_skip_notice()
{
    const auto* rewards = _result.is_online && !_result.is_spectating ? find_service<MatchRewards>() : nullptr;
    const std::string reason = rewards ? rewards->event_skip_reason_text() : "";
    // The reason is translated by itself and then put into the translated sentence. An empty
    // reason clears the notice of an earlier result.
    set_optional_text(_event_notice, reason.empty() ? "" : tr("Partie non comptée pour l'événement.\n%s", tr(reason)));
}

void VictoryScreen::_refresh_double_button()
{
    const auto* rewards = _result.is_online && !_result.is_spectating ? find_service<MatchRewards>() : nullptr;
    // A bonus of 0 covers an offline match, a spectator, a missing service and nothing left to
    // double; the button is hidden in each case.
    const int bonus = rewards ? rewards->get_double_bonus_coins() : 0;
    _double_button.set_visible(bonus > 0);
    // Undoes the lock that _on_double_pressed() sets for the time of the claim.
    _double_button.set_disabled(false);
    IconCatalog::decorate_button(_double_button, tr("Doubler avec une pub  (+%d pièces)", amount_text(bonus)), "play");
}

Task<> VictoryScreen::_on_double_pressed()
{
    auto& rewards = service<MatchRewards>();
    // Read before the claim, as the amount on offer may be a different one afterwards, and it is
    // needed for the new total.
    const int bonus = rewards.get_double_bonus_coins();
    // A second press while the claim is running would start another one.
    _double_button.set_disabled(true);
    const auto claim = rewards.claim_doubled_reward_async();
    // The result is read only if the claim has really ended; otherwise this counts as not doubled.
    const bool is_doubled = co_await ended(claim) && claim.result();
    // After a failure, the button can be pressed again as long as a bonus is on offer. After a
    // success, it is hidden below in any case.
    _refresh_double_button();
    if (!is_doubled)
        co_return;
    _double_button.hide();
    // Takes the new total, not the increase: 50 coins and a bonus of 50 count up to 100.
    _reward_card.count_coins(_reward_card.rewards().coins + bonus);
    _celebrate_reward();
}

// Buttons -------------------------------------------------------------------------------------------------------------

VictoryScreen::Next VictoryScreen::_next() const
{
    if (!_result.is_online)
        return Next::SAME_MATCH;
    // REMATCH and SEARCH are returned only past this test, so _on_primary_pressed() can rely on
    // MatchCompany for both.
    if (_result.is_spectating || !find_service<MatchCompany>())
        return Next::HOME;
    return service<MatchCompany>().rematch_candidates().empty() ? Next::SEARCH : Next::REMATCH;
}

void VictoryScreen::_refresh_actions()
{
    const Next next = _next();
    if (next == Next::HOME)
        IconCatalog::decorate_button(_primary_cta, "FERMER", "close", 24);
    else
        IconCatalog::decorate_button(_primary_cta, next == Next::REMATCH ? "REVANCHE" : "REJOUER", "replay", 24);
    // The chat can be opened from here only after an online match in which something was written.
    const auto* chat = _result.is_online ? find_service<MatchChat>() : nullptr;
    _chat_button.set_visible(chat && chat->has_messages());
    _cta_halo.set_active(false);
}

void VictoryScreen::_on_primary_pressed()
{
    // Asks again instead of remembering what the label was made from: if the last candidate for a
    // rematch has left since then, the press searches for new players.
    switch (_next()) {
    case Next::HOME:
        return _go_home();
    case Next::REMATCH:
        return service<MatchCompany>().offer_rematch();
    case Next::SEARCH:
        return service<MatchCompany>().play_again();
    case Next::SAME_MATCH:
        return service<NavStack>().replace(std::string(NavStack::MATCH_SCENE));
    }
}

void VictoryScreen::_go_home()
{
    service<GameSetup>().end_spectating();
    // The company is told before the reset below, which replaces the match with the main menu.
    // Offline there is nobody to leave.
    if (auto* company = _result.is_online ? find_service<MatchCompany>() : nullptr)
        company->leave_match();
    service<NavStack>().reset(std::string(NavStack::MAIN_MENU_SCENE));
}
