/*
 * Lets the player start an online match: a quick one, one at a stakes table, a ranked one, or a
 * private room to create or join. Each way checks that the feature is enabled, begins a flow, goes
 * online through `_get_online`, asks the network for a match and hands over to `_enter_lobby`.
 * `_end_flow` makes waiting tasks outdated, so they must check `is_current` after each wait before
 * they touch the screen. `_set_busy` locks the controls meanwhile, and one shared progress column
 * shows the status and the cancel button.
 */
#include "game/home/menus/online/mode_select_online.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "game/belongings/economy/energy_chip.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/invitations/invite_link.h"
#include "game/connections/online/match_energy.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/remote_config.h"
#include "game/home/menus/online/player_account.h"
#include "game/home/menus/online/special_matches.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/rule_help_button.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/scenario_state.h"
#include "game/ludo/rules/as_json.h"
#include "game/table/sound/audio_manager.h"

// Requests that wait for the next `ready`. `_apply_pending` empties the last three as it reads
// them, but leaves the event id in place.
std::string ModeSelectOnline::pending_event_id;
int ModeSelectOnline::pending_auto_search_size = 0;
std::string ModeSelectOnline::pending_join_code;
bool ModeSelectOnline::pending_open_stakes = false;

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

ModeSelectOnline::ModeSelectOnline()
{
    place(anchors::FULL);
    _content.place(anchors::FULL);
    _scroll.set_bar(true, true);
    for (Column* column : {&_left, &_right})
        column->set_horizontal(Align::FILL, 1);

    auto& play = _play_card.add<Margin>(16.f).add<Column>(12);
    MatchSetupKit::add_caption(play, "PartySizeCaption", "NOMBRE DE JOUEURS");
    _sizes = &add_part<SegmentedTabs>(play, "PartySizeTabs", std::vector<std::string>{"2", "3", "4"});
    _sizes->set_fill(true);
    _quick = &_add_button(play, "QuickMatchButton", "Partie rapide", "energy", "CtaPrimary");
    _stakes = &_add_button(play, "StakeTablesButton", "Tables à mise", "coin", "CtaSecondary");
    _ranked_button = &_add_button(play, "RankedButton", "Partie classée", "trophy", "CtaSecondary");
    // Status and cancel button share a column, so that `_move_progress_below` can move them
    // together to the card in use.
    _progress = &play.add<Column>(12);
    _status = &add_part<Label>(*_progress, "StatusLabel", "", "BodyM");
    _status->set_wrap(true);
    _status->set_text_align(HorizontalAlign::CENTER);
    _cancel = &_add_button(*_progress, "CancelSearchButton", "Annuler", "cancel", "CtaSecondary");
    _buttons.pop_back(); // the only button that is shown while the others are disabled
    _left.add<OnlineRulesInfo>();

    auto& friends = _friends_card.add<Margin>(16.f).add<Column>(12);
    MatchSetupKit::add_caption(friends, "FriendsCaption", "ENTRE AMIS");
    _join = &_add_button(friends, "JoinButton", "Rejoindre avec un code", "send", "CtaSecondary");
    _code_row = &add_part<Row>(friends, "JoinCodeRow", 8.f);
    _code = &add_part<TextField>(*_code_row, "JoinCodeEdit", "Code du salon");
    _code->set_horizontal(Align::FILL, 1);
    auto& confirm = _add_button(*_code_row, "JoinConfirmButton", "Rejoindre", "", "CtaPrimary");
    _create = &_add_button(friends, "CreateRoomButton", "Créer un salon", "group", "CtaSecondary");
    _add_variants(friends);
    _invite = &_add_button(friends, "InviteFriendsButton", "Inviter des amis", "group", "CtaSecondary");
    _account = &_add_button(_right, "AccountButton", "", "", "FlatButton");

    _sizes->tab_selected.connect(
        this, [this](int index) { _party_size = PARTY_SIZES[std::size_t(std::clamp(index, 0, 2))]; });
    _quick->pressed.connect(this, [this] { _quick_match(); });
    _stakes->pressed.connect(this, [this] { _choose_table(); });
    _ranked_button->pressed.connect(this, [this] { _ranked(); });
    _cancel->pressed.connect(this, [this] { _stop(); });
    _create->pressed.connect(this, [this] { _create_room(); });
    _invite->pressed.connect(this, [this] {
        if (service<GameInvitationManager>().ask_again()) // shows the pending invitations, which the button counts
            return;
        // The door has to know the variant before its scene is opened.
        CreatePrivateGameDoor::variant = _variant;
        service<NavStack>().push(std::string(CreatePrivateGameDoor::SCENE));
    });
    _join->pressed.connect(this, [this] { _show_join_row(); });
    _account->pressed.connect(this, [this] { _sign_in_or_out(); });
    confirm.pressed.connect(this, [this] { _join_room(); });
    _code->submitted.connect(this, [this] { _join_room(); });
    _top_bar.add_action(std::make_unique<RuleHelpButton>());
    ButtonJuice::attach(*this);
}

Button& ModeSelectOnline::_add_button(
    Node& parent, const char* name, const char* text, const char* icon, const char* variation)
{
    auto& button = add_part<Button>(parent, name, text, variation);
    // Pass an empty string for no icon. A null pointer would be dereferenced here.
    if (*icon)
        IconCatalog::decorate_button(button, text, icon, 24);
    button.set_wrap(true);
    // `_set_busy` disables whatever is in this list, so a button that must work during a search
    // has to be taken out again.
    _buttons.push_back(&button);
    return button;
}

/// Adds a switch for each variant that a private room can have. Only one of them can be on.
void ModeSelectOnline::_add_variants(Node& parent)
{
    const auto& playable = service<GameSetup>().playable_variants;
    for (const auto& variant : FreestyleVariant::VARIANTS) {
        if (std::ranges::find(playable, variant.id) == playable.end())
            continue;
        auto& row = parent.add<Row>(12.f);
        auto& texts = row.add<Column>(2);
        texts.set_horizontal(Align::FILL, 1);
        texts.add<Label>(tr("Salon « %s »", tr(variant.name)), "BodyM").set_wrap(true);
        texts.add<Label>(std::string(variant.description), "Caption").set_wrap(true);
        auto& toggle = add_part<Switch>(row, fmt::format("{}RoomToggle", variant.short_name));
        toggle.set_vertical(Align::CENTER);
        toggle.toggled.connect(this, [this, id = variant.id](bool is_on) {
            _variant = is_on ? id : FreestyleVariant::NONE;
            // Sets all switches to match `_variant`: turning on a second variant turns off the
            // first, and turning off the current one leaves none chosen.
            for (const auto& [other, control] : _variants)
                control->set_on(other == _variant);
        });
        // The handler above reads this list only when a switch is toggled, so it also reaches the
        // variants that are added after its own.
        _variants.emplace_back(variant.id, &toggle);
    }
}

void ModeSelectOnline::ready()
{
    AudioManager::choose(AudioManager::CLASSEMENT);
    service<GameSetup>().mode = GameSetup::ONLINE;
    _code_row->hide();
    // Puts the screen into its idle state, with the cancel button and the progress column hidden.
    _end_flow("");
    // Must come before `_refresh_features`, which picks the feature of the quick match button by
    // the event id set here.
    _apply_pending();
    static constexpr char LOST[] = "Connexion perdue.";
    service<GameEvents>().net_connection_lost.connect(this, [this] { _end_flow(tr(LOST)); });
    _network().socket_connected.connect(this, [this] { // reconnected by itself when the player returned to the game
        // Clears only the message about the lost connection. Another status may have replaced it
        // since.
        if (_status->text() == tr(LOST))
            _show_status("");
    });
    _network().account_refreshed.connect(this, &ModeSelectOnline::_refresh_identity);
    _network().player_changed.connect(this, &ModeSelectOnline::_refresh_identity);
    service<RemoteConfig>().config_changed.connect(this, &ModeSelectOnline::_refresh_features);
    service<GameInvitationManager>().invitations_updated.connect(this, &ModeSelectOnline::_refresh_invitations);
    service<GameInvitationManager>().synchronize_async();
    // The signals report only later changes, so the present state is fetched once by hand.
    _refresh_invitations();
    _refresh_identity();
    _refresh_features();
    Responsive::bind(this, &ModeSelectOnline::_lay_out);
}

/// Lets quick matches count for that event. They are ordinary ones without an event.
void ModeSelectOnline::_set_event(const std::string& event_id)
{
    _event_id = event_id;
    // The button shows only if the service exists, which is why `_choose_table` can use the
    // service without checking.
    _stakes->set_visible(_event_id.empty() && find_service<StakeTables>());
}

void ModeSelectOnline::_apply_pending()
{
    _set_event(pending_event_id);
    // Taking the request out of the static field keeps a later visit from starting the same search
    // again.
    const int size = std::exchange(pending_auto_search_size, 0);
    const std::string code = std::exchange(pending_join_code, "");
    const bool opens_stakes = std::exchange(pending_open_stakes, false);
    const bool searches = size >= 2 && size <= 4;
    if (searches)
        _party_size = size;
    // Turns a size into a tab index, such as 3 into 1. This works only while the sizes are
    // consecutive.
    _sizes->set_selected(_party_size - PARTY_SIZES[0]);
    // Runs later, so that `ready` can finish connecting and refreshing first. The values are
    // captured as copies because the static fields are already empty. A search comes before a
    // code, and a code before the stakes tables.
    tree().defer(*this, [this, searches, code, opens_stakes] {
        if (searches) {
            _quick_match();
        } else if (!code.empty()) {
            // This call toggles the row. It opens it here because `ready` has just hidden it.
            _show_join_row();
            _code->set_text(code);
            _join_room();
        } else if (opens_stakes && _stakes->is_visible())
            _choose_table();
    });
}

void ModeSelectOnline::_lay_out()
{
    ScreenFrame::apply(&_content, &_top_bar);
    // The two columns stand side by side only in landscape on a screen that isn't compact.
    _layout.set_direction(Responsive::is_landscape() && !Responsive::is_compact() ? Box::ROW : Box::COLUMN);
    Elevation::apply(_play_card, "Surface1", 2);
    Elevation::apply(_friends_card, "Surface1", 1);
}

// ---------------------------------------------------------------------------------------------------------------------
// Starting a match

/// Stops searching when the player leaves the screen. If they are already in a match, an invitation has led them there.
void ModeSelectOnline::leave()
{
    // `_enter_lobby` sets the flag while it changes the scene. Without it, moving on to the lobby
    // would give up the match just found.
    if (_is_leaving_for_match || !_network().match_id.empty())
        return;
    _network().cancel_ranked_queue_async();
    _network().leave_match_async();
}

bool ModeSelectOnline::_is_allowed(std::string_view feature)
{
    const auto& config = service<RemoteConfig>();
    // A refusal also shows its reason, so callers test `_is_searching` first. Otherwise a press
    // during a search could replace the status of that search.
    if (!config.is_enabled(feature))
        _show_status(config.disabled_message(feature));
    return config.is_enabled(feature);
}

/// Shows the energy chip, which offers ways to get more.
void ModeSelectOnline::_offer_energy()
{
    auto* energy = find_service<EnergyManager>();
    // The chip is created and connected only once, at the first refusal. Later calls just show it
    // again.
    if (energy && !_energy) {
        _energy = &add_part<EnergyChip>(*_progress, "EnergyChip");
        _energy->set_horizontal(Align::CENTER);
        energy->energy_changed.connect(this, [this] {
            // `_set_busy` hides the chip, so a change of energy during a search can't end that
            // search. Once there is enough energy, the refusal disappears along with the chip.
            if (_energy->is_visible() && MatchEnergy::refusal().empty())
                _end_flow("");
        });
    }
    if (_energy)
        _energy->show();
}

Task<bool> ModeSelectOnline::_get_online(Flow flow, std::string event_id)
{
    // First step of each way into a match. On false, the caller just returns: either the reason is
    // already on the screen or the flow is outdated.
    if (const std::string refusal = MatchEnergy::refusal(event_id); !refusal.empty()) {
        _end_flow(refusal);
        // Has to follow `_end_flow`, which hides the chip.
        _offer_energy();
        co_return false;
    }
    _set_busy(true);
    _show_status("Connexion…");
    const bool is_known = co_await _network().ensure_authenticated_async();
    // While this task waited, the player may have cancelled or the connection may have been lost.
    // An outdated flow must leave the screen alone, as a newer one may be using it.
    if (!flow.is_current())
        co_return false;
    if (!is_known) {
        _end_flow(tr("Connexion au serveur impossible."));
        co_return false;
    }
    // After a loss that nobody has noticed yet, the search would only end with "no match available".
    const bool is_connected = co_await _network().connect_socket_async() && co_await _network().confirm_line_async();
    if (flow.is_current() && !is_connected)
        _end_flow(tr("Connexion au socket impossible."));
    // A good connection still counts as false when the flow has ended, so a cancelled search
    // doesn't go on.
    co_return is_connected&& flow.is_current();
}

/// Asks for a display name if the player has none. Returns false without a name, unless the game has no accounts.
Task<bool> ModeSelectOnline::_ensure_name(Flow flow)
{
    auto* account = find_service<PlayerAccount>();
    if (_network().has_confirmed_display_name() || !account)
        co_return true;
    const auto answer = account->ask_for_name();
    // A question that ends without a result is treated like an empty name.
    const std::string name = co_await ended(answer) ? answer.result() : "";
    if (!flow.is_current())
        co_return false;
    // Without a name the flow ends silently, as there is no error to report.
    if (name.empty()) {
        _end_flow("");
        co_return false;
    }
    _show_status("Enregistrement du pseudo…");
    const bool is_named = co_await _network().set_display_name_async(name);
    if (flow.is_current() && !is_named)
        _end_flow(tr("Impossible d'enregistrer le pseudo. Réessayez."));
    co_return is_named&& flow.is_current();
}

void ModeSelectOnline::_set_busy(bool is_busy)
{
    _is_searching = is_busy;
    for (Button* button : _buttons)
        button->set_disabled(is_busy);
    // The tabs and the code field aren't in `_buttons` and have to be locked separately.
    for (int i = 0; i < _sizes->tab_count(); i++)
        _sizes->set_tab_disabled(i, is_busy);
    _code->set_editable(!is_busy);
    _cancel->set_visible(is_busy);
    if (_energy)
        _energy->hide();
    // The column stays for a message even after the search, and for the cancel button even without
    // a message.
    _progress->set_visible(is_busy || _status->is_visible());
}

void ModeSelectOnline::_show_status(const std::string& text)
{
    set_optional_text(*_status, text);
    _progress->set_visible(!text.empty() || _is_searching);
    if (!text.empty())
        _scroll_to_progress();
}

Task<> ModeSelectOnline::_scroll_to_progress()
{
    // The column may have only just been shown or moved. Waiting a frame lets it get its place
    // before the view scrolls to it.
    co_await next_frame();
    _scroll.reveal(*_progress, 16);
}

void ModeSelectOnline::_move_progress_below(Control& part)
{
    // A running search keeps its status where it began. If the column is already in the right
    // card, it stays there too.
    if (!_is_searching && _progress->parent() != part.parent())
        _progress->move_to(*part.parent(), part.index() + 1);
}

void ModeSelectOnline::_end_flow(const std::string& message)
{
    // The order matters: tasks are made outdated first, then the controls are released.
    // `_show_status` comes last because it reads `_is_searching`, and an empty message hides the
    // column only when that is false.
    _flows.end_all();
    _set_busy(false);
    _show_status(message);
}

void ModeSelectOnline::_stop()
{
    _end_flow("");
    // Both kinds of search are called off, since nothing here records which one was running.
    _network().cancel_ranked_queue_async();
    _network().leave_match_async();
}

Task<> ModeSelectOnline::_enter_lobby()
{
    _is_leaving_for_match = true;
    // The match is already found, so cancelling is blocked while the scene changes.
    _cancel->set_disabled(true);
    EventDetailDoor::pending_event_id = _event_id; // to return to the page of the event
    MatchEntry::enter_lobby(_event_id.empty() ? SCENE : EventDetailDoor::SCENE);
    // Waits at least one frame before it asks, so that loading has a chance to begin.
    do
        co_await next_frame();
    while (service<NavStack>().is_loading());
    // The player is still here if the lobby didn't open.
    _is_leaving_for_match = false;
    _cancel->set_disabled(false);
    // Gives up the match that the player couldn't enter and unlocks the screen.
    _stop();
}

Task<> ModeSelectOnline::_quick_match(std::string table)
{
    _move_progress_below(*_ranked_button);
    // With an event set, the switch for events decides instead of the one for quick matches.
    if (_is_searching || !_is_allowed(_event_id.empty() ? "quick_match" : "events"))
        co_return;
    if (!table.empty() && !_is_allowed("stakes"))
        co_return;
    const Flow flow = _flows.begin();
    if (!co_await _get_online(flow, _event_id))
        co_return;
    _show_status(!table.empty() ? "Connecté — recherche d'une table à mise…"
            : _event_id.empty() ? "Connecté — recherche d'une partie…"
                                : "Connecté — recherche d'une partie pour l'événement…");
    const auto* events = _event_id.empty() ? nullptr : find_service<MatchEvents>();
    const int event_size = events ? events->match_party_size(_event_id) : 0;
    // An event with a size of its own overrides the tabs: if it asks for 4, a choice of 2 is
    // ignored. A size of 0 leaves the player's choice.
    const bool is_in =
        co_await _network().find_quick_match_async(event_size > 0 ? event_size : _party_size, _event_id, table);
    if (!flow.is_current())
        co_return;
    if (is_in) {
        // Not awaited. The flow stays current and the screen busy until `_enter_lobby` ends.
        _enter_lobby();
        co_return;
    }
    const std::string no_match = tr("Aucune partie disponible pour le moment.");
    // The general message serves as the fallback, so a different text in return means that a
    // specific reason was given.
    const std::string reason = _network().take_join_error_message(no_match);
    _end_flow(reason);
    if (reason != no_match)
        _set_event(""); // the event refuses the player, who may want an ordinary match instead
}

Task<> ModeSelectOnline::_choose_table()
{
    _move_progress_below(*_ranked_button);
    // A stakes table is found through a quick match, so both features must be enabled.
    if (_is_searching || !_is_allowed("stakes") || !_is_allowed("quick_match"))
        co_return;
    const auto choice = service<StakeTables>().choose_table(_party_size);
    // No flow has begun while the player chooses, so closing the choice needs no cleaning up.
    // `_quick_match` repeats the checks, as the state may have changed by then.
    if (co_await ended(choice) && !choice.result().empty())
        _quick_match(choice.result());
}

Task<> ModeSelectOnline::_ranked()
{
    _move_progress_below(*_ranked_button);
    const char* const needs_account = "Un compte est requis pour le mode Classé — connectez-vous d'abord.";
    if (_is_searching || !_is_allowed("ranked"))
        co_return;
    if (!_network().has_account()) {
        // No flow has begun yet, so the message is enough. After `_get_online`, the same refusal
        // has to go through `_end_flow` to unlock the controls.
        _show_status(needs_account);
        co_return;
    }
    const Flow flow = _flows.begin();
    if (!co_await _get_online(flow))
        co_return;
    // Checked again because going online may have signed the player in as a guest.
    if (_network().is_guest()) {
        _end_flow(tr(needs_account));
        co_return;
    }
    if (!co_await _ensure_name(flow))
        co_return;
    _show_status("Connecté — recherche d'un adversaire de niveau similaire…");
    const bool is_searching = co_await _network().find_ranked_match_async(_party_size);
    if (!flow.is_current())
        co_return;
    if (is_searching)
        _enter_lobby();
    else
        _end_flow(_network().take_join_error_message(tr("Recherche Classée indisponible pour le moment.")));
}

Task<> ModeSelectOnline::_create_room()
{
    _move_progress_below(*_code_row);
    if (_is_searching || !_is_allowed("private_match"))
        co_return;
    const Flow flow = _flows.begin();
    if (!co_await _get_online(flow))
        co_return;
    Json scenario = Json::object();
    // The prepared position is consumed only once the player is online, so a failed connection
    // doesn't lose it. Without one, the object stays empty and the room is an ordinary one.
    if (auto& scenarios = service<ScenarioState>(); scenarios.has_pending()) {
        const Scenario position = scenarios.consume();
        scenario = {{"pawns", Json::array()}, {"activePlayer", position.active_player}};
        for (const Pawn& pawn : position.pawn_entries)
            scenario["pawns"].push_back(as_json(pawn));
    }
    _show_status(scenario.empty() ? "Création de la salle…" : "Création de la salle (scénario de test)…");
    const std::string code =
        co_await _network().create_private_match_async(_party_size, scenario, std::string(_variant));
    if (!flow.is_current())
        co_return;
    // An empty code means that no room was created.
    if (code.empty())
        _end_flow(_network().take_join_error_message(tr("Impossible de créer la salle.")));
    else
        _enter_lobby();
}

Task<> ModeSelectOnline::_show_join_row()
{
    if (_is_searching)
        co_return;
    // A second press on the button hides the row again.
    _code_row->set_visible(!_code_row->is_visible());
    if (!_code_row->is_visible())
        co_return;
    _code->grab_focus();
    co_await next_frame();
    _scroll.reveal(*_code_row, 16);
}

static std::string _join_failure(const std::string& error)
{
    if (error == "invalid_code")
        return tr("Code invalide.");
    if (error == "match_not_found")
        return tr("Ce salon n'existe plus.");
    if (error == "match_started")
        return tr("La partie a déjà commencé.");
    // Other errors take the message that the network has stored, or this general one if there is
    // none.
    return _network().take_join_error_message(tr("Impossible de rejoindre cette salle."));
}

Task<> ModeSelectOnline::_join_room()
{
    _move_progress_below(*_code_row);
    const std::string pasted = InviteLink::extract_code(_code->text());
    // A code found in a pasted invitation is used as it is. Otherwise the typed text counts, so "
    // ab12 " becomes "AB12".
    const std::string code = pasted.empty() ? upper(trimmed(_code->text())) : pasted;
    if (_is_searching)
        co_return;
    if (code.empty()) {
        _show_status("Entrez un code de salon.");
        co_return;
    }
    if (!_is_allowed("private_match"))
        co_return;
    const Flow flow = _flows.begin();
    if (!co_await _get_online(flow))
        co_return;
    _show_status("Recherche de la salle…");
    const auto joined = co_await _network().join_match_by_code_async(code);
    if (!flow.is_current())
        co_return;
    if (joined.ok)
        _enter_lobby();
    else
        _end_flow(_join_failure(joined.error));
}

// ---------------------------------------------------------------------------------------------------------------------

/// Greys out features that the server has disabled. Their buttons can still be pressed, and then say why.
void ModeSelectOnline::_refresh_features()
{
    const auto& config = service<RemoteConfig>();
    const auto show = [&](Button* button, std::string_view feature) {
        button->set_opacity(config.is_enabled(feature) ? 1.f : 0.45f);
    };
    show(_quick, _event_id.empty() ? "quick_match" : "events");
    // Follows the two checks in `_choose_table`: the button is bright only if both stakes and
    // quick matches are enabled.
    show(_stakes, config.is_enabled("stakes") ? "quick_match" : "stakes");
    show(_ranked_button, "ranked");
    show(_create, "private_match");
    show(_join, "private_match");
}

void ModeSelectOnline::_refresh_invitations()
{
    const int count = service<GameInvitationManager>().get_pending_count();
    _invite->set_text(count > 0 ? tr("Inviter des amis (%d)", count) : "Inviter des amis");
}

void ModeSelectOnline::_refresh_identity()
{
    const std::string& name = _network().get_display_name();
    _identity.set_translated(!_network().has_account() || name.empty());
    _identity.set_text(!_network().has_account() ? "Invité" : name.empty() ? "Connecté" : name);
    _account->set_text(_network().has_account() ? "Se déconnecter" : "Se connecter");
    // Signing out needs the account service, and signing in needs an open account page. The button
    // is hidden if the one it needs is missing, so `_sign_in_or_out` doesn't check.
    _account->set_visible(_network().has_account() ? find_service<PlayerAccount>() != nullptr : is_open<AccountDoor>());
}

Task<> ModeSelectOnline::_sign_in_or_out()
{
    if (!_network().has_account())
        co_return service<NavStack>().push(std::string(AccountDoor::SCENE));
    // Prevents a second press while signing out.
    _account->set_disabled(true);
    co_await ended(service<PlayerAccount>().sign_out());
    // A search may have begun during the wait, and then the button has to stay disabled.
    _account->set_disabled(_is_searching);
    _refresh_identity();
}
