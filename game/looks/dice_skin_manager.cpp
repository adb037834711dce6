/*
 * Holds the one skin id that the dice wear and keeps it in a small file between runs. equip() is
 * the way a choice changes after start: it checks ownership, writes the file and emits
 * equipped_changed, to which the dice of each prepared match listen. The economy's signal brings
 * the choice back under that check whenever the server's state is applied.
 */
#include "game/looks/dice_skin_manager.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/board/dice/board_dice_3d.h"
#include "game/board/match_opening.h"
#include "game/board/match_scene.h"
#include "game/economy/economy_manager.h"

static constexpr char SAVE_PATH[] = "dice_skins.json";

void DiceSkinManager::ready()
{
    join_group(CosmeticKeeper::GROUP);
    // The catalogue alone is asked here, not the economy; ownership is judged in
    // _keep_what_is_his, once a server state is applied. A file with an unknown id leaves the
    // default.
    if (const auto saved = user_folder().read_json(SAVE_PATH))
        if (const std::string id = text_in(*saved, "equipped"); can_equip(id))
            _equipped = id;
    service<EconomyManager>().server_state_applied.connect(this, &DiceSkinManager::_keep_what_is_his);
    service<MatchOpening>().prepared.connect(this, &DiceSkinManager::_dress);
}

bool DiceSkinManager::is_owned(const std::string& id) const
{
    return can_equip(id) && service<EconomyManager>().owns(id);
}

std::vector<const DiceSkinDefinition*> DiceSkinManager::get_owned() const
{
    std::vector<const DiceSkinDefinition*> owned;
    for (const DiceSkinDefinition& skin : DiceCatalog::shared().all())
        if (is_owned(skin.id))
            owned.push_back(&skin);
    return owned;
}

const DiceSkinDefinition* DiceSkinManager::get_equipped_definition() const
{
    return DiceCatalog::shared().find(_equipped);
}

bool DiceSkinManager::equip(const std::string& id)
{
    const std::string wanted(id.empty() ? DEFAULT_ID : id);
    if (!is_owned(wanted))
        return false;
    // std::exchange gives back the old id, so choosing the skin already worn succeeds without a
    // write or a signal.
    if (std::exchange(_equipped, wanted) == wanted)
        return true;
    user_folder().write_json(SAVE_PATH, {{"version", 1}, {"equipped", _equipped}});
    equipped_changed.emit(_equipped);
    return true;
}

/// He may have lost it, or be another one by now.
void DiceSkinManager::_keep_what_is_his(const Json& view)
{
    if (!is_owned(_equipped))
        equip("");
    // The file goes last, because equip() writes it anew when the skin changes.
    if (view.empty()) { // nobody is here any more
        equip("");
        user_folder().remove(SAVE_PATH);
    }
}

void DiceSkinManager::_dress(MatchScene& match)
{
    auto* dice = match.find<BoardDice3D>("BoardDice3D");
    const auto dress = [this, dice] {
        if (const DiceSkinDefinition* skin = get_equipped_definition(); skin && dice)
            dice->apply_skin(*skin);
    };
    // Once for the skin worn now, then again at each change while the match is on.
    dress();
    equipped_changed.connect(dice, dress);
}
