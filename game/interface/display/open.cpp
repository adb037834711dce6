/*
 * Starts the services that measure the screen, keep text fields above the keyboard and animate
 * changes of scene.
 */
#include "game/interface/display/open.h"
#include "engine/scene/tree.h"
#include "game/interface/display/display_metrics.h"
#include "game/interface/display/keyboard_avoider.h"
#include "game/interface/display/transition_manager.h"

void open_display(Tree& tree)
{
    tree.start_service<DisplayMetrics>();
    tree.start_service<KeyboardAvoider>();
    tree.start_service<TransitionManager>();
}
