/*
 * Starts DisplayMetrics, KeyboardAvoider and TransitionManager as services of the tree, in this
 * order.
 */
#include "game/display/open.h"
#include "engine/scene/tree.h"
#include "game/display/display_metrics.h"
#include "game/display/keyboard_avoider.h"
#include "game/display/transition_manager.h"

void open_display(Tree& tree)
{
    tree.start_service<DisplayMetrics>();
    tree.start_service<KeyboardAvoider>();
    tree.start_service<TransitionManager>();
}
