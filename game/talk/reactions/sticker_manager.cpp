/*
 * Keeps the player's choice of sticker per category and shows stickers over the yards during a
 * match. The choice is loaded from a file in ready(), written back by equip(), and checked against
 * ownership whenever it is read. Sending takes one of two paths: online, the id goes to the
 * network and comes back through _handle_sticker(); otherwise _show() is called directly. Both end
 * in _show(), which keeps one running effect per seat in _shown.
 */
#include "game/talk/reactions/sticker_manager.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/talk/reactions/reaction_stage.h"
#include <glm/geometric.hpp>

static constexpr char SAVE_PATH[] = "stickers.json";

void StickerManager::ready()
{
    // An entry is skipped unless its id is a known sticker and its key is the number of that
    // sticker's category. Ownership isn't checked here, but in get_equipped_id().
    if (const auto saved = user_folder().read_json(SAVE_PATH))
        for (const auto& [category, id] : dictionary_in(*saved, "equipped").items())
            if (const auto* sticker = id.is_string() ? get_definition(id.get<std::string>()) : nullptr;
                sticker && category == std::to_string(int(sticker->category)))
                _equipped[sticker->category] = sticker->id;
    service<EconomyManager>().server_state_applied.connect(this, &StickerManager::_keep_own_stickers);
    auto& events = service<GameEvents>();
    events.net_provocation_played.connect(this, &StickerManager::_handle_sticker);
    events.player_left.connect(this, &StickerManager::clear_seat);
}

// ---------------------------------------------------------------------------------------------------------------------
// Owned stickers

bool StickerManager::is_owned(std::string_view id) const
{
    return get_definition(id) && service<EconomyManager>().owns(std::string(id));
}

std::string StickerManager::get_equipped_id(Category category) const
{
    // A chosen sticker that isn't owned is passed over but stays in _equipped, so it counts again
    // once it is owned.
    const auto chosen = _equipped.find(category);
    if (chosen != _equipped.end() && is_owned(chosen->second))
        return chosen->second;
    for (const auto* sticker : StickerCatalog::shared().by_category(category))
        if (is_owned(sticker->id))
            return sticker->id;
    return "";
}

bool StickerManager::equip(Category category, const std::string& id)
{
    const StickerDefinition* sticker = get_definition(id);
    if (!sticker || sticker->category != category || !is_owned(id))
        return false;
    // This also holds for a sticker that is only the fallback; then nothing is stored or emitted.
    if (get_equipped_id(category) == id)
        return true;
    _equipped[category] = id;
    _save();
    equipped_changed.emit();
    return true;
}

std::vector<const StickerDefinition*> StickerManager::get_tray_entries(Category category) const
{
    const std::string equipped = get_equipped_id(category);
    const auto rank_of = [&](const StickerDefinition& sticker) {
        return sticker.id == equipped ? 0 : is_owned(sticker.id) ? 1 : 2;
    };
    std::vector<const StickerDefinition*> entries;
    // One pass per rank keeps the catalogue's order within a rank. With A locked, B owned and C
    // equipped, the result is C, B, A.
    for (const int rank : {0, 1, 2})
        for (const auto* sticker : StickerCatalog::shared().by_category(category))
            if (rank_of(*sticker) == rank)
                entries.push_back(sticker);
    return entries;
}

void StickerManager::_save() const
{
    // JSON keys are strings, so the category is stored as its number in text form, which ready()
    // compares when loading.
    Json equipped = Json::object();
    for (const auto& [category, id] : _equipped)
        equipped[std::to_string(int(category))] = id;
    user_folder().write_json(SAVE_PATH, {{"version", 1}, {"equipped", equipped}});
}

void StickerManager::_keep_own_stickers(const Json& view)
{
    if (view.empty()) { // the player has signed out
        _equipped.clear();
        user_folder().remove(SAVE_PATH);
    }
    // Emitted after any new server state, since a change in ownership can change what
    // get_equipped_id() returns.
    equipped_changed.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// In a match

bool StickerManager::can_trigger_provocation() const
{
    return double(tree().clock().milliseconds() - _sent_at_ms) >= 1000 * PROVOCATION_COOLDOWN_SEC;
}

bool StickerManager::try_send(const std::string& id)
{
    auto& stage = service<ReactionStage>();
    const StickerDefinition* sticker = get_definition(id);
    if (!sticker || !is_owned(id) || !stage.is_available() || !can_trigger_provocation())
        return false;
    // The cooldown starts when the sticker is sent, not when it appears. A refused attempt returns
    // earlier and doesn't extend it.
    _sent_at_ms = tree().clock().milliseconds();
    // Sending a sticker also equips it, so it comes first in the tray next time.
    equip(sticker->category, id);
    if (service<GameSetup>().mode == GameSetup::ONLINE)
        service<NetworkManager>().send_provocation(id);
    else
        _show(stage.get_acting_seat(), *sticker);
    return true;
}

void StickerManager::_handle_sticker(int seat, const std::string& id)
{
    const StickerDefinition* sticker = get_definition(id);
    if (!sticker)
        return log_warning("StickerManager: sticker inconnu '{}' (siège {}), ignoré.", id, seat);
    // Muted and blocked seats are filtered here, so their stickers never reach the board.
    if (service<ReactionStage>().is_heard(seat))
        _show(seat, *sticker);
}

/// Returns how far a sticker moves from its yard towards the middle of the board.
static Vec3 _drift(const BoardManager& board, const Node3D& yard)
{
    constexpr float DRIFT_DISTANCE = 0.45f; // at most
    // The height is dropped, so the sticker drifts level with the board.
    const Vec3 to_middle = (board.board().arena_anchor.global_position() - yard.global_position()) * Vec3(1, 0, 1);
    const float length = glm::length(to_middle);
    // Goes at most half of the way: a length of 2 gives 0.45, and 0.6 gives 0.3. A yard
    // practically at the middle gets no drift, which avoids a division by zero.
    return length < 0.001f ? Vec3(0) : to_middle / length * std::min(DRIFT_DISTANCE, length / 2);
}

void StickerManager::_show(int seat, const StickerDefinition& sticker)
{
    const BoardManager* board = service<ReactionStage>().get_board();
    Node3D* yard = board ? board->get_sticker_spawn_point(seat) : nullptr;
    if (!yard)
        return;
    // A new sticker replaces the one still shown at the seat.
    clear_seat(seat);
    auto& effect = yard->add<StickerEffect>(IconCatalog::get_icon(sticker.id).texture);
    _shown[std::size_t(seat)] = effect;
    // The drift is in world axes but the effect is a child of the yard, so the yard's rotation is
    // undone first.
    effect.play(glm::inverse(yard->orientation()) * _drift(*board, *yard));
    Sounds::play(sticker.sfx);
}

void StickerManager::clear_seat(int seat)
{
    // The seat may come straight from an event, so its range is checked before it is used as an
    // index. The weak reference is null once the effect is gone.
    if (BoardConfig::is_seat(seat) && _shown[std::size_t(seat)])
        _shown[std::size_t(seat)]->dismiss();
}
