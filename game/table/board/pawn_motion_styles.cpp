/*
 * Chooses the motion style of a seat's pawns: the stored announcement for remote seats of an
 * online match, otherwise the local settings.
 */
#include "game/table/board/pawn_motion_styles.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_setup.h"

PawnMotionStyle PawnMotionStyles::for_seat(int seat) const
{
    const auto& setup = service<GameSetup>();
    // While spectating, even a seat that counts as local uses its announced style.
    if (setup.mode == GameSetup::ONLINE && (setup.spectating || !setup.is_local_seat(seat)))
        return get_remote(seat);
    const auto* settings = find_service<SettingsManager>();
    return settings ? settings->get_pawn_motion_style() : PawnMotionStyle();
}

void PawnMotionStyles::set_remote(int seat, const PawnMotionStyle& style)
{
    // A later announcement replaces the earlier one.
    if (seat >= 0)
        _remote[seat] = style;
}

PawnMotionStyle PawnMotionStyles::get_remote(int seat) const
{
    const auto found = _remote.find(seat);
    return found == _remote.end() ? PawnMotionStyle() : found->second;
}
