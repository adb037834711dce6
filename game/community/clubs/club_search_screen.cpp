/*
 * Searches clubs by text and shows the outcome in a results area where a loading sign, an
 * explanation and the list take turns. Typing only starts a timer; its end, a submitted query, the
 * check box and a new socket connection lead to _search, which awaits the manager and then fills
 * _found or explains why there is no list. The list builds its rows from _found by index. A
 * pressed row and an accepted code both leave their club in the pending fields of ClubDoor before
 * they push its scene, since the scene is opened by name alone.
 */
#include "game/community/clubs/club_search_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_row.h"
#include "game/connections/online/account_demand.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/notices.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/button_juice.h"

static ClubManager& _clubs()
{
    return service<ClubManager>();
}

ClubSearchScreen::ClubSearchScreen()
    : _list(_scroll.add<Tray>().add<LongList>([this](int index) { return _make_row(index); }, 0.f))
{
    constexpr float TOUCH = 48;
    place(anchors::FULL);
    auto& ground = add<Panel>("Surface0");
    ground.place(anchors::FULL);
    // The parts declared as members are already children by now, so the ground is moved from the
    // last place to the first, behind them.
    move_child(ground, 0);
    _content.place(anchors::FULL);
    _results.set_horizontal(Align::FILL, 1);
    _results.set_vertical(Align::FILL, 1);
    for (Control* part : std::initializer_list<Control*>{&_loading, &_empty, &_scroll})
        part->set_vertical(Align::FILL, 1);

    _query.set_most_characters(ClubRules::LONGEST_NAME);
    _query.set_clear_button(true);
    // The text changes with each letter, so a search waits here for DEBOUNCE_SEC instead of
    // sending a request for each one.
    _query.changed.connect(this, [this] { _quiet.start(DEBOUNCE_SEC, false, Pace::REAL); });
    _query.submitted.connect(this, &ClubSearchScreen::_search);
    _quiet.timeout.connect(this, &ClubSearchScreen::_search);
    _only_joinable.set_wrap(true);
    _only_joinable.toggled.connect(this, &ClubSearchScreen::_search);
    _code.set_horizontal(Align::FILL, 1);
    _code.submitted.connect(this, &ClubSearchScreen::submit_code);
    _submit.set_minimum_size({110, TOUCH});
    _submit.pressed.connect(this, &ClubSearchScreen::submit_code);
    _empty.action_pressed.connect(this, [this] { AccountDemand::try_again(_empty); });
    for (Control* part : std::initializer_list<Control*>{&_query, &_only_joinable, &_code})
        part->set_minimum_size({0, TOUCH});
    ScreenFrame::apply(&_content, &_bar);
    ButtonJuice::attach(*this);
}

void ClubSearchScreen::ready()
{
    Responsive::bind(this, &ClubSearchScreen::_lay_out);
    service<BackendTransport>().socket_connected.connect(this, [this] {
        // A visible explanation may be about the missing network, so it is worth another try. A
        // list that is already shown stays as it is.
        if (_empty.is_visible())
            _search();
    });
    _search();
}

/// On a phone in landscape, the form is beside the results.
void ClubSearchScreen::_lay_out()
{
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    _halves.set_direction(is_low ? Box::ROW : Box::COLUMN);
    // Side by side, the form has a weight of 0.8 against 1 for the results. Stacked, it has none,
    // which leaves the spare room to the results.
    _form.set_horizontal(Align::FILL, is_low ? 0.8f : 0);
}

Task<> ClubSearchScreen::_search()
{
    // Enter or the check box can start a search while the delay still runs; without this, the
    // timer would then repeat it.
    _quiet.stop();
    if (!_clubs().is_available())
        co_return _explain(AccountDemand::no_network());
    // Marks this search as the latest. If the answer for "ab" arrives after a search for "abc" has
    // begun, the check below the await drops it, so that it can't replace the newer results.
    const auto search = _searches.begin();
    _show(_loading);
    FoundClubs found = co_await _clubs().search_async(_query.text(), _only_joinable.is_on());
    if (!search.is_current())
        co_return;
    if (!found.ok)
        co_return _explain({"alert", "Recherche impossible", _clubs().map_error(found.error)});
    if (found.clubs.empty())
        co_return _explain({"search", "Aucun club",
            "Aucun club ne correspond. Essaie un autre nom, ou décoche « seulement ceux où je peux entrer »."});
    // Must come before the reset, as _make_row reads _found for each index below the new size.
    _found = std::move(found.clubs);
    _list.reset(int(_found.size()));
    _show(_scroll);
}

void ClubSearchScreen::_show(const Control& part)
{
    for (Control* one : std::initializer_list<Control*>{&_loading, &_empty, &_scroll})
        one->set_visible(one == &part);
}

void ClubSearchScreen::_explain(EmptyWords words)
{
    _empty.say(std::move(words));
    _show(_empty);
}

std::unique_ptr<Control> ClubSearchScreen::_make_row(int index)
{
    const ClubCard& club = _found[std::size_t(index)];
    auto row = std::make_unique<ClubRow>(club.name,
        tr("Niv. %d  ·  %s", club.level, club.motto.empty() ? ClubManager::mode_label(club.mode) : club.motto),
        club.emblem, fmt::format("{}/{}", club.member_count, club.max_members));
    row->set_tag(fmt::format("[{}]", club.tag));
    // Copies the id, because the next search replaces _found and would leave a reference to the
    // card dangling.
    row->pressed.connect(this, [id = club.group_id] {
        ClubDoor::pending_group_id = id;
        service<NavStack>().push(std::string(ClubDoor::SCENE));
    });
    return row;
}

Task<> ClubSearchScreen::submit_code()
{
    // Both the text field and the button lead here, so a second call is ignored while the first
    // still awaits its answer.
    if (_is_resolving)
        co_return;
    Raised resolving(_is_resolving);
    _submit.set_disabled(true);
    const ResolvedClubCode found = co_await _clubs().resolve_code_async(_code.text());
    _submit.set_disabled(false);
    if (!found.ok) {
        service<Notices>().notify_local("Code refusé", _clubs().map_error(found.error), Notices::ERROR);
        co_return;
    }
    ClubDoor::pending_group_id = found.group_id;
    // The code goes along with the club, so that the club's screen knows which player sent the
    // invitation.
    ClubDoor::pending_ref = found.code;
    service<NavStack>().push(std::string(ClubDoor::SCENE));
}
