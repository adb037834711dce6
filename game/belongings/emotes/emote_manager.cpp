/*
 * Decides which emote a seat plays and stages the victory emotes, while captures are left to a
 * CaptureEmotes node added for each match that isn't a race. The player's own choices are stored
 * by PlayerCustomizationManager; remote seats are read from the data of the match start. A victory
 * on the board takes two events in order: player_finished_ranked marks the seat, and the next
 * pawn_finished of that seat starts the celebration.
 */
#include "game/belongings/emotes/emote_manager.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/emotes/capture_emotes.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/board/pawns/pawn_portrait.h"
#include <glm/gtc/matrix_transform.hpp>

// The slot name contains the number of the category, so reordering the enum would attach stored
// choices to other categories.
static std::string _place_of(EmoteDefinition::Category category)
{
    return fmt::format("emote_{}", int(category));
}

/// Returns the emote that everybody has from the start.
static std::string _default_of(EmoteDefinition::Category category)
{
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all())
        if (emote.category == category && emote.is_default_owned())
            return emote.id;
    return "";
}

void EmoteManager::ready()
{
    join_group(CosmeticKeeper::GROUP);
    service<MatchOpening>().prepared.connect(this, &EmoteManager::_setup);
    auto& events = service<GameEvents>();
    // The seat is known to have finished before its last pawn has arrived, so it is only marked
    // here. It is added once at most, so that one removal in `_celebrate` clears it.
    events.player_finished_ranked.connect(this, [this](int seat) {
        if (!_finishers.contains(seat))
            _finishers.add(seat);
    });
    events.pawn_finished.connect(this, &EmoteManager::_celebrate);
}

std::vector<const EmoteDefinition*> EmoteManager::get_owned_definitions() const
{
    std::vector<const EmoteDefinition*> owned;
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all())
        if (service<EconomyManager>().owns(emote.id))
            owned.push_back(&emote);
    return owned;
}

std::string EmoteManager::get_local_equipped_id(Category category) const
{
    const auto& customization = service<PlayerCustomizationManager>();
    const std::string place = _place_of(category);
    // An empty slot has two meanings: "" after a choice means no emote, while no choice at all
    // means the default.
    return customization.has_chosen(place) ? customization.get_equipped_id(place) : _default_of(category);
}

bool EmoteManager::equip_local(Category category, const std::string& id)
{
    return service<PlayerCustomizationManager>().equip(_place_of(category), id);
}

bool EmoteManager::is_equipped(const std::string& id) const
{
    const EmoteDefinition* emote = get_definition(id);
    return emote && get_local_equipped_id(emote->category) == id;
}

bool EmoteManager::equip(const std::string& id)
{
    const EmoteDefinition* emote = get_definition(id);
    return emote && equip_local(emote->category, id);
}

// ---------------------------------------------------------------------------------------------------------------------
// In a match

const EmoteDefinition* EmoteManager::get_equipped_definition_for_seat(Category category, int seat) const
{
    // A previewed emote takes precedence over every seat's choice, but only in its own category.
    if (const EmoteDefinition* tried = get_definition(_tried); tried && tried->category == category)
        return tried;
    // Seats that aren't remote, including computer players and others on this device, keep the
    // local player's choice.
    std::string id = get_local_equipped_id(category);
    if (service<GameSetup>().is_remote(seat)) {
        const auto* server = find_service<MatchServer>();
        const Json worn = server ? dictionary_in(server->last_match_start(), "equippedEmotes") : Json::object();
        const Json choices = dictionary_in(worn, std::to_string(seat));
        const std::string place = std::to_string(int(category));
        // Choices are nested by seat and category number, for example "2" and then "1". A missing
        // entry gives the default, while an entry of "" is kept and means that the seat plays
        // none.
        id = choices.contains(place) ? text_in(choices, place) : _default_of(category);
    }
    if (id.empty())
        return nullptr;
    const EmoteDefinition* emote = get_definition(id);
    // An id that is unknown here or belongs to the other category is replaced by the default, so
    // that the seat still plays something.
    return emote && emote->category == category ? emote : get_definition(_default_of(category));
}

void EmoteManager::_setup(MatchScene& match)
{
    _pawns = match.pawns();
    // Marks left over from an earlier match would make the wrong pawn celebrate.
    _finishers = {};
    if (!service<TurnManager>().runner_active) // a race doesn't wait for animations
        match.game_root().add<CaptureEmotes>(match.pawns(), *this);
}

/// Turns the node to the viewer. Nodes look along −z.
static void _look_at_viewer(Node3D& node)
{
    if (const Camera* eye = WorldView::camera_on(node)) {
        const Vec3 place = eye->global_position();
        // The target is at the node's own height, so the node turns only around the vertical axis
        // and stays upright even if the camera looks down steeply.
        node.look_at({place.x, node.global_position().y, place.z});
    }
}

static EmoteEffect* _play(
    const EmoteDefinition* emote, Node& place, const EmoteEffect::Context& context, const Mat4& at)
{
    // Without an emote or a scene for it, nothing is added and the result is null, which callers
    // have to check.
    auto scene = emote ? scenes::build(std::string(EmoteEffect::SCENES) + emote->id) : nullptr;
    if (!scene)
        return nullptr;
    auto& effect = static_cast<EmoteEffect&>(place.add_child(std::move(scene)));
    effect.set_global_transform(at);
    effect.join_group(SeatGestures::EMOTE_EFFECTS);
    _look_at_viewer(effect);
    effect.play(context);
    return &effect;
}

/// Plays the victory emote on the board when the seat's last pawn has arrived. It surrounds all four pawns, and is
/// short because it hides the cells behind.
void EmoteManager::_celebrate(const ShownPawn& pawn)
{
    constexpr float SIZE = 1.6f;
    constexpr double LONGEST = 2.2;
    PawnFigure* figure = _pawns ? _pawns->get_pawn_body(pawn.id) : nullptr;
    // The removal comes first in the condition, so the mark is used up even if the pawn has no
    // figure. Pawns of seats that haven't finished end here.
    if (!_finishers.remove(pawn.player) || !figure)
        return;
    const auto all = _pawns->get_pawn_bodies_for_seat(pawn.player);
    const auto* emote = get_equipped_definition_for_seat(Category::VICTORY, pawn.player);
    // The sound belongs to the emote and is played even if its scene can't be built.
    if (emote)
        Sounds::play(emote->id);
    Vec3 middle(0);
    // Each position is divided by the number of pawns, so the sum is their average. With four
    // pawns, each contributes a quarter.
    for (const PawnFigure* other : all)
        middle += other->position() / float(all.size());
    // Only long animations are sped up: 3.3 seconds give 3.3 / 2.2 = 1.5, while anything up to 2.2
    // seconds stays at normal speed.
    if (EmoteEffect* effect =
            _play(emote, figure->socket, {.player_id = pawn.player, .pawn = &figure->mesh_root, .board = _pawns.get()},
                glm::scale(glm::translate(Mat4(1), middle), Vec3(SIZE))))
        effect->set_speed_boost(std::max(1.0, effect->get_animation_length() / LONGEST));
}

/// The emote is placed next to the pawn, not inside it, because the pawn turns around in the meantime.
void EmoteManager::play_victory_emote(int seat, Node3D& pawn)
{
    WorldView* world = WorldView::around(pawn);
    const auto parts = pawn.all<Node3D>();
    if (!world || parts.empty())
        return;
    // The effect is added to the world, with the pawn's transform only as its starting point, so
    // later turns of the pawn don't carry it along.
    if (EmoteEffect* effect = _play(get_equipped_definition_for_seat(Category::VICTORY, seat), *world,
            {.player_id = seat, .pawn = parts.front()}, pawn.global_transform()))
        draw_finely(*effect);
}
