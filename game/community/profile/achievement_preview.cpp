/*
 * Builds a row of framed slots, one for each achievement, or a fixed number of dimmed locks with a
 * note if the list is empty. The constructor shows this empty state, and each call of setup()
 * replaces all the slots.
 */
#include "game/community/profile/achievement_preview.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"

AchievementPreview::AchievementPreview()
    : Column(8),
      _header(add_part<Label>(*this, "HeaderLabel", "Hauts faits", "HudTurnHelper")),
      _slots(add_part<Row>(*this, "SlotRow", 12.f)),
      _note(add_part<Label>(*this, "NoteLabel", "Les hauts faits arrivent bientôt.", "HistoryEntryDetail"))
{
    _header.set_cut(true);
    _note.set_wrap(true);
    setup({});
}

void AchievementPreview::setup(const std::vector<Achievement>& achievements)
{
    _slots.free_children();
    for (const Achievement& achievement : achievements)
        _add_slot(achievement);
    // Placeholders don't fill up a short list: one achievement gives one slot, not three.
    for (int i = 0; achievements.empty() && i < PLACEHOLDER_SLOTS; i++)
        _add_slot({});
    _note.set_visible(achievements.empty());
}

void AchievementPreview::_add_slot(const Achievement& achievement)
{
    auto& slot = _slots.add<PanelBox>("PlayerAvatar");
    slot.set_minimum_size(Vec2(56));
    slot.set_opacity(achievement.unlocked ? 1 : 0.45f);
    // A locked achievement shows the lock instead of its own icon.
    slot.add<Center>().add<GlyphBox>(achievement.unlocked ? achievement.icon : "lock", 32.f);
}
