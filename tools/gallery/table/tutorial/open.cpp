/*
 * Registers one scene per tip. Each scene is a match that, once its game starts, resets the
 * tutorial and opens that tip.
 */
#include "tools/gallery/table/tutorial/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/table/board/match_scene.h"
#include "game/table/tutorial/tutorial_manager.h"
#include "game/table/tutorial/tutorial_popup.h"

static std::unique_ptr<Node> _build(const Concept& tip)
{
    auto match = std::make_unique<MatchScene>();
    // The popup is expanded as soon as show_concept returns, so that call must already have
    // created it.
    service<GameEvents>().game_started.connect_once(match.get(), [&tip] {
        auto& tips = service<TutorialManager>();
        tips.reset_for_tests();
        tips.show_concept(tip.id);
        tips.all<TutorialPopup>()[0]->expand();
    });
    return match;
}

void open_gallery_tutorial(Tree&)
{
    for (const Concept& tip : Concept::all())
        scenes::add("scenes/test/tip_" + std::string(tip.id), [&tip] { return _build(tip); });
}
