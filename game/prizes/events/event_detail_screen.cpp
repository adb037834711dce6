/*
 * Runs the page of one event, from its banner and countdown to its rules, rewards, leaderboard and
 * main button. `ready` fixes the event's id, connects the signals and draws the first state. Later
 * changes lead back to `_refresh`, which looks the event up again by its id and fills the sections
 * from it. The leaderboard follows separately, because a coroutine fetches it and draws it on
 * arrival. For a tournament by a player, a community entry takes part too: it handles joining and
 * can give a reason why no match can be started.
 */
#include "game/prizes/events/event_detail_screen.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/display/notices.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/prizes/events/event_reward_row.h"
#include "game/prizes/events/remote_event_parser.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/table/sound/audio_manager.h"

static EventManager& _events()
{
    return service<EventManager>();
}

EventDetailScreen::EventDetailScreen()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _halves.place(anchors::FULL);
    _stage.set_horizontal(Align::FILL, 0.9f);
    _stage_column.set_packing(Align::CENTER);
    _page.set_horizontal(Align::FILL, 1);
    _scroll.set_vertical(Align::FILL, 1);
    for (Label* text : {&_name, &_description, &_sponsors, &_progress, &_reason}) {
        text->set_translated(false); // may contain texts by players
        text->set_wrap(true);
        text->set_text_align(HorizontalAlign::CENTER);
    }
    // The title is already translated or written by a player, so the label must not translate it
    // again.
    _bar.find<Label>("TitleLabel")->set_translated(false);
    _countdown.set_horizontal(Align::CENTER);
    _countdown.set_color(Color::hex("#FFD795"));
    _progress.override_theme("text", Font{.bold = true});
    _cta.set_minimum_size({0, 56});
    _cta.set_wrap(true);
    _cta.pressed.connect(this, &EventDetailScreen::_on_cta_pressed);
    ScreenFrame::apply(&_frame, &_bar);
    ButtonJuice::attach(*this);
}

void EventDetailScreen::ready()
{
    AudioManager::choose(AudioManager::RECOMPENSES);
    _event_id = pending_event_id;
    if (auto* sections = find_service<CommunitySections>(); sections && !_event_id.empty())
        if (auto section = sections->make_section(_event_id)) {
            // The pointer has to be taken before the move hands the section over to `_community`.
            // `_entry` only borrows it, and stays null if the section is of another type.
            _entry = dynamic_cast<CommunityEntry*>(section.get());
            _community.add_child(std::move(section));
        }
    if (_entry)
        _entry->changed.connect(this, &EventDetailScreen::_refresh);
    _events().events_updated.connect(this, &EventDetailScreen::_refresh);
    _events().event_reward_claimed.connect(this, &EventDetailScreen::_announce_reward);
    // The emitted signal reaches `_refresh`, which reads the new status: a countdown to the start
    // becomes one to the end, and a countdown to the end becomes a fixed text.
    _countdown.reached.connect(this, [] {
        _events().events_updated.emit(); // the event has begun or ended, even if there is no network
        _events().refresh_remote_async(); // the podium may be new
    });
    Responsive::bind(this, &EventDetailScreen::_lay_out);
    // Draws what is cached first, or a loading line if there is nothing, so that the section is
    // not empty while `_refresh` requests the current leaderboard.
    _render_leaderboard(_events().get_cached_leaderboard(_event_id));
    _refresh();
    // A tournament by a player may last longer than planned, or end sooner.
    const EventDefinition* event = _events().get_event(_event_id);
    // An event that is not known yet is asked for as well, since the refreshed list may contain
    // it.
    if (!event || event->is_community())
        _events().refresh_remote_async();
}

/// The banner reaches from edge to edge.
void EventDetailScreen::_lay_out()
{
    constexpr float MARGIN = ScreenFrame::SCREEN_MARGIN;
    const bool is_wide = Responsive::is_landscape();
    Node& home = is_wide ? _stage_column : _column;
    // The head is one node shared by both layouts. It moves only when the orientation calls for
    // the other parent, and index 0 keeps it above its siblings.
    if (_head.parent() != &home)
        _head.move_to(home, 0);
    _stage.set_visible(is_wide);
    _stage.set_margins({0, _bar.height(), 0, 0});
    const Vec2 screen = interface().size();
    if (constexpr float SMALL = 700; is_wide && screen.x < SMALL)
        _name.override_theme("text_size", 28.f);
    else
        _name.clear_override<float>("text_size");
    const float side = is_wide ? 0 : MARGIN, width = is_wide ? screen.x * 0.47f : screen.x;
    // The height follows the width but is capped at 42% of the screen's height. Upright at 400 x
    // 800, it is min(182, 336) = 182; on a wide screen of 1000 x 500, it is min(214, 210) = 210.
    _banner_place.set_minimum_size({0, std::round(std::min(width / 2.2f, 0.42f * screen.y))});
    // In the upright layout, the banner extends beyond its place by the screen margin on both
    // sides, while the place itself stays within the column.
    _banner.place(anchors::FULL, {-side, 0, side, 0});
}

// ---------------------------------------------------------------------------------------------------------------------
// Content

void EventDetailScreen::_refresh()
{
    const EventDefinition* event = _events().get_event(_event_id);
    if (!event) {
        _bar.set_title(tr("Événement introuvable"));
        IconCatalog::decorate_button(_cta, "Indisponible", "");
        _cta.set_disabled(true);
        // The name is filled in only after an event has been found, so an empty one means that
        // these parts have nothing to show yet.
        for (Control* part : std::initializer_list<Control*>{&_head, &_column})
            part->set_visible(!_name.text().empty()); // keep showing what is known of the event
        return;
    }
    // Undoes the hiding above once the event becomes known.
    _head.show();
    _column.show();
    _bar.set_title(event->shown_name());
    _name.set_text(event->shown_name());
    set_optional_text(_description, event->shown_description());
    _banner.show_event(*event, _events().banner_of(*event));
    _community.set_visible(event->is_community());
    _refresh_status(*event);
    _refresh_sponsors(*event);
    const auto [score, played, wins, claimed] = _events().get_participation(_event_id);
    _progress.set_text(tr("Votre score : %d pts · %d partie(s) comptée(s) · %d victoire(s)", score, played, wins));
    _refresh_rewards(*event);
    _refresh_rules(*event);
    _refresh_cta(*event);
    // Called on every refresh, which is affordable because overlapping calls are merged there.
    _load_leaderboard();
}

void EventDetailScreen::_refresh_status(const EventDefinition& event)
{
    const auto status = _events().get_status(event.id);
    if (status == EventDefinition::UPCOMING)
        _countdown.set_target(event.starts_at, "Commence dans ");
    else if (status == EventDefinition::ACTIVE)
        _countdown.set_target(event.ends_at, "Se termine dans ");
    else
        _countdown.stop("Terminé");
}

void EventDetailScreen::_refresh_sponsors(const EventDefinition& event)
{
    std::vector<const EventSponsorDefinition*> sponsors;
    for (const EventSponsorDefinition& sponsor : event.sponsors)
        sponsors.push_back(&sponsor);
    // Sorts pointers, so the event's own list keeps its order. The tier counts before the display
    // order: an official sponsor with order 5 still precedes a partner with order 0.
    std::ranges::sort(sponsors, {}, [](const EventSponsorDefinition* sponsor) {
        return std::tuple(sponsor->tier, sponsor->display_order, std::string_view(sponsor->sponsor_name));
    });
    std::vector<std::string> names;
    for (const EventSponsorDefinition* sponsor : sponsors)
        names.push_back(sponsor->sponsor_name);
    set_optional_text(_sponsors, fmt::format("{}", fmt::join(names, " · ")));
}

static void _add_line(Column& lines, const std::string& text, const char* variation, bool is_own = false)
{
    auto& line = lines.add<Label>(text, variation);
    // The callers pass finished texts, some with names of players in them, so the label must not
    // translate them.
    line.set_translated(false);
    line.set_wrap(true);
    if (is_own)
        line.override_theme("text", Tokens::color("accent_primary"));
}

void EventDetailScreen::_refresh_rules(const EventDefinition& event)
{
    _rules.free_children();
    const auto add = [this](const std::string& rule) { _add_line(_rules, "• " + rule, "BodyS"); };
    add(tr("Taille de partie : %d joueurs", event.match_party_size));
    // The player alone already meets a minimum of 1, so it is not worth a line.
    if (event.people > 1)
        add(tr("Au moins %d joueurs humains à la table", event.people));
    add(tr("Victoire : %d pts · Participation : %d pts", event.points_per_win, event.points_per_participation));
    if (event.max_counted_matches_per_day > 0)
        add(tr("Au plus %d parties comptées par jour (de 00:00 à 23:59 GMT)", event.max_counted_matches_per_day));
    for (const EventAccessRule& rule : event.access_rules)
        if (rule.rule_type != "NONE")
            add(rule.resolved_label());
}

void EventDetailScreen::_refresh_rewards(const EventDefinition& event)
{
    const auto own = _events().get_participation(event.id);
    // Rows are kept across refreshes by their tier id. The old map is set aside, rows still needed
    // are moved back from it, and those left over at the end are freed.
    std::map<std::string, EventRewardRow*> former = std::exchange(_rewards, {});
    for (const EventRewardDefinition& reward : event.rewards) {
        if (_rewards.contains(reward.tier_id))
            continue; // only the first reward with that id can be claimed
        // `former` yields null for an id that it does not have, which marks a new reward. `row`
        // refers to the entry in `_rewards`, so the row created below is stored there directly.
        EventRewardRow*& row = _rewards[reward.tier_id] = former[reward.tier_id];
        if (!row) {
            row = &_reward_rows.add<EventRewardRow>();
            row->claim_pressed.connect(this, &EventDetailScreen::_claim);
        }
        // Takes the reused row off the list of rows to be freed.
        former.erase(reward.tier_id);
        row->setup(reward, own.score, own.has_claimed(reward.tier_id));
    }
    for (const auto& [tier_id, row] : former)
        if (row)
            row->queue_free();
    _rewards_section.set_visible(!event.rewards.empty());
}

void EventDetailScreen::_refresh_cta(const EventDefinition& event)
{
    const auto status = _events().get_status(event.id);
    const bool is_active = status == EventDefinition::ACTIVE, is_ended = status == EventDefinition::ENDED;
    // Joining is possible before the start and during the event, but not after its end. An
    // organizer counts as a member and is not asked to join.
    const bool can_join = event.is_community() && !event.is_community_member() && !is_ended;
    std::string reason;
    if (can_join) {
        const Json& stake = dictionary_in(event.community, "stake");
        // The fee is mentioned only while it is still due: a fee of 50 that has been paid gives
        // the plain invitation.
        const bool costs = int_in(stake, "entry_fee") > 0 && !bool_in(stake, "has_paid");
        reason = tr(costs ? "Le droit d'entrée est retiré de tes pièces à l'inscription."
                          : "Inscris-toi pour jouer les parties du tournoi.");
    } else if (is_active) {
        const auto reasons = _events().get_ineligibility_reasons(event.id);
        // Only one reason is shown. Those of the event manager go first, and the community entry
        // is asked only if there are none.
        reason = !reasons.empty() ? reasons[0] : _entry ? _entry->why_no_match() : "";
    }
    set_optional_text(_reason, reason);
    // Joining needs an entry that is not busy, because without one a press would do nothing.
    // Playing needs an active event and no reason against it, so a greyed button of an active
    // event comes with its explanation.
    _cta.set_disabled(can_join ? !_entry || _entry->is_busy() : !is_active || !reason.empty());
    IconCatalog::decorate_button(_cta,
        can_join        ? upper(_entry ? _entry->join_button_text() : tr("M'inscrire"))
            : is_active ? "JOUER"
            : is_ended  ? "Terminé"
                        : "Bientôt disponible",
        !can_join && is_active ? "play" : "", 24);
}

// ---------------------------------------------------------------------------------------------------------------------
// Leaderboard

/// All calls made while a request is running cause only one more request.
Task<> EventDetailScreen::_load_leaderboard()
{
    constexpr int LEADERBOARD_SIZE = 10;
    // Must be set before the check below, so that a request already running learns of this call.
    _wants_leaderboard = true;
    if (_is_loading)
        co_return;
    const Raised loading(_is_loading);
    // The wish is cleared before the request starts, so a call that arrives during the wait sets
    // it again and causes another round. Three such calls still cause one.
    while (std::exchange(_wants_leaderboard, false)) {
        const EventLeaderboard leaderboard = co_await _events().fetch_leaderboard_async(_event_id, LEADERBOARD_SIZE);
        // The leaderboard is turned into labels at once and the pointer is not kept, so a local
        // variable is enough.
        _render_leaderboard(&leaderboard);
    }
}

void EventDetailScreen::_render_leaderboard(const EventLeaderboard* leaderboard)
{
    const EventDefinition* event = _events().get_event(_event_id);
    _leaderboard_section.set_visible(event);
    _leaderboard.free_children();
    if (!event)
        return;
    const auto add = [this](const std::string& text, bool is_own = false) {
        _add_line(_leaderboard, text, "Caption", is_own);
    };
    const auto add_row = [this](const EventLeaderboard::Row& row, bool is_own) {
        const std::string name =
            row.display_name.empty() ? tr(PlayerIdentity::UNKNOWN_NAME) : PlayerIdentity::translated(row.display_name);
        _add_line(
            _leaderboard, tr("%d. %s — %d pts · %d victoire(s)", row.rank, name, row.score, row.wins), "BodyS", is_own);
    };
    // The rewards for ranks come from the definition, so they are listed even while the
    // leaderboard is loading or unavailable.
    for (const EventRankReward& reward : event->rank_rewards)
        add("• " + RemoteEventParser::describe_rank_reward(reward));
    // Null means that nothing has been received yet, as opposed to a failed request, which has
    // `ok` unset and an error.
    if (!leaderboard)
        return add(tr("Chargement du classement…"));
    if (!leaderboard->ok)
        return add(tr(leaderboard->error == EconomyManager::ERROR_OFFLINE ? "Classement indisponible hors ligne."
                                                                          : "Classement indisponible pour le moment."));
    if (leaderboard->entries.empty())
        return add(tr("Personne n'a encore marqué de points. Sois le premier !"));
    // Remembers whether the player's own row is among the entries, so that it is not shown twice.
    bool is_among = false;
    for (const EventLeaderboard::Row& row : leaderboard->entries) {
        const bool is_own = leaderboard->me && leaderboard->me->user_id == row.user_id;
        is_among |= is_own;
        add_row(row, is_own);
    }
    // A player outside the listed places is added below a gap: with ten rows listed, someone at
    // rank 57 appears after the dots with that rank.
    if (leaderboard->me && !is_among) {
        add("…");
        add_row(*leaderboard->me, true);
    }
    if (leaderboard->stale)
        add(tr("Dernier classement connu (hors ligne)."));
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions

void EventDetailScreen::_on_cta_pressed()
{
    const EventDefinition* event = _events().get_event(_event_id);
    // Looks at the membership as it is now, not as it was when the button was drawn. The return
    // below applies with or without an entry, so someone who has not joined never gets as far as
    // starting a match.
    if (event && event->is_community() && !event->is_community_member()) {
        if (_entry)
            _entry->join_async();
        return;
    }
    _events().start_event_match(_event_id);
}

// `tier_id` is taken by value because the coroutine still needs it after the wait, when the
// caller's string may be gone.
Task<> EventDetailScreen::_claim(std::string tier_id)
{
    // Needs a row for that id, since the lookup would otherwise yield null. The rows themselves
    // send this request.
    _rewards[tier_id]->set_claim_in_progress();
    const auto& pass = service<BattlePassManager>();
    // Read before the wait, because the claim may bring experience that raises the tier; the two
    // values are compared afterwards.
    const int tier = pass.get_current_tier_index();
    const auto claim = co_await _events().claim_event_reward_async(_event_id, tier_id);
    if (claim.ok && pass.get_current_tier_index() > tier)
        Sounds::play("sfx_tier_up");
    if (claim.error == EconomyManager::ERROR_OFFLINE)
        service<Notices>().notify_local(
            "Connexion requise", "Reconnecte-toi pour réclamer tes récompenses.", Notices::ERROR);
    // Also needed after a failure: it sets the row up again from the actual participation, which
    // replaces the state of a claim in progress.
    _refresh();
}

void EventDetailScreen::_announce_reward(const std::string& event_id, const std::string& tier_id, int coins, int xp)
{
    // The signal is sent for claims of other events too.
    if (event_id != _event_id)
        return;
    std::vector<std::string> parts;
    if (coins > 0)
        parts.push_back(tr("+%d pièces", coins));
    if (xp > 0)
        parts.push_back(tr("+%d XP", xp));
    // A reward without coins or experience, such as an item alone, would leave the notice empty,
    // so its tier id stands in. Otherwise 50 coins and 20 XP are joined into one line.
    if (parts.empty())
        parts.push_back(tr(tier_id));
    Sounds::play("sfx_reward_claim");
    service<Notices>().notify_local("Récompense réclamée", fmt::format("{}", fmt::join(parts, " · ")), "REWARD");
}
