/*
 * A small panel about watching, with two uses. For a player it shows how many spectators there
 * are, following MatchPeople; for a spectator, watch() names the match and offers a button to
 * stop. The button just emits quit_requested and leaves the rest to the listener.
 */
#include "game/hud/seats/spectator_info.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/hud/seats/match_people.h"
#include "game/match/game_setup.h"

SpectatorInfo::SpectatorInfo()
    : PanelBox("Surface2"),
      _row(add<Margin>(Sides::both(14, 4)).add<Row>(12)),
      _label(_row.add<Label>("", "Caption")),
      _quit(_row.add<Button>("Arrêter de regarder", "FlatButton"))
{
    set_pointer_mode(PointerMode::IGNORE);
    _label.set_vertical(Align::CENTER);
    _quit.set_focus_mode(FocusMode::NONE);
    _quit.pressed.connect(this, [this] { quit_requested.emit(); });
    _quit.hide();
    hide();
}

void SpectatorInfo::ready()
{
    // The provider is looked up once, here; without one no count arrives and the panel stays
    // hidden unless watch() is called.
    if (auto* people = find_service<MatchPeople>())
        people->spectator_count_changed.connect(this, &SpectatorInfo::_show_count);
}

void SpectatorInfo::stand_below(float top)
{
    // Top and bottom offsets are equal, so the panel starts without height and grows downwards to
    // fit its content.
    place(anchors::TOP, {0, top, 0, top});
    set_grow(Grow::BOTH, Grow::END);
}

void SpectatorInfo::watch()
{
    const std::string& friend_id = service<GameSetup>().spectate_target_user_id;
    const auto* people = find_service<MatchPeople>();
    // Without a friend's id, or anyone who knows names, the text stays general.
    _label.set_text(friend_id.empty() || !people ? "Tu regardes cette partie"
                                                 : tr("Tu regardes la partie de %s", people->name_of_user(friend_id)));
    _quit.show();
    show();
}

void SpectatorInfo::_show_count(int count)
{
    // For a spectator the count must not replace the text from watch(), nor hide the panel when it
    // is 0.
    if (service<GameSetup>().spectating)
        return;
    set_visible(count > 0);
    _label.set_text(tr(count == 1 ? "%d spectateur" : "%d spectateurs", count));
}
