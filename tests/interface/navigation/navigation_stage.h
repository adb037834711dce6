/*
 * Extends the widget stage with a scene loader and a navigation stack, so that tests can change
 * screens and ask which is current.
 */
#pragma once
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/scene_loader.h"
#include "tests/interface/widgets/stage.h"

/// The interface with navigation between screens.
struct NavigationStage : Stage {
    NavigationStage()
    {
        tree.start_service<SceneLoader>();
        nav = &tree.start_service<NavStack>();
    }
    std::string screen() const { return nav->current_scene_path(); }

    NavStack* nav;
};
