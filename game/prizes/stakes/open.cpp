/*
 * Provides the stake table service through a node that opens a modal on the current scene and
 * returns the task for its answer.
 */
#include "game/prizes/stakes/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/home/menus/online/special_matches.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/prizes/stakes/stake_tables_modal.h"

namespace {

class StakeTableChooser final : public Node, public StakeTables {
public:
    Task<std::string> choose_table(int party_size) override
    {
        // The reference is empty before the first call and after the old screen has gone;
        // otherwise the same modal opens again.
        if (!_modal)
            _modal = tree().current_scene()->add<Layer>(NavStack::LAYER).add<StakeTablesModal>();
        return _modal->choose(party_size);
    }

private:
    Weak<StakeTablesModal> _modal; ///< destroyed with the screen that it belongs to
};

}

void open_stakes(Tree& tree)
{
    tree.provide_service<StakeTables>(tree.start_service<StakeTableChooser>());
}
