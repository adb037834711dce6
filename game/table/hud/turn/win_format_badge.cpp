/*
 * Names the win format in force, or the one that waits for the end of the turn. Rule changes, a
 * pending change, a new game and a new language all lead to refresh, which reads the current state
 * again.
 */
#include "game/table/hud/turn/win_format_badge.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"

WinFormatBadge::WinFormatBadge() : IconLabel("trophy", "", "HudTurnHelper")
{
    set_icon_side(14);
    label().override_theme("text_size", 14.f);
    label().override_theme("outline_size", 5.f);
    label().set_wrap(true); // for a change that waits, which is a longer text
}

void WinFormatBadge::ready()
{
    auto& events = service<GameEvents>();
    events.match_rules_changed.connect(this, &WinFormatBadge::refresh);
    events.win_format_change_pending.connect(this, &WinFormatBadge::refresh);
    events.game_started.connect(this, &WinFormatBadge::refresh);
    refresh();
}

std::string WinFormatBadge::badge_text(int format, int pending)
{
    static constexpr std::string_view NAMES[] = {"Premier arrivé", "Classement complet"};
    // Clamped, so that a format outside 0 to 1 can't index past the names.
    const auto name = [](int of) { return tr(NAMES[std::clamp(of, 0, 1)]); };
    // Before translation, (0, 1) gives "Classement complet en fin de tour" and (1, 1) just
    // "Classement complet".
    return pending >= 0 && pending != format ? tr("%s en fin de tour", name(pending)) : name(format);
}

void WinFormatBadge::refresh()
{
    const auto& turns = service<TurnManager>();
    const auto& setup = service<GameSetup>();
    set_visible(!turns.online && setup.mode != GameSetup::ONLINE && !setup.spectating);
    set_text(badge_text(int(turns.rules().win_format), turns.get_pending_win_format()));
}
