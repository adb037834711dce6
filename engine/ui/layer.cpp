/*
 * Finds a node's layer by walking upwards; the node itself counts if it is a Layer.
 */
#include "engine/ui/layer.h"
#include "engine/scene/tree.h"

int Layer::of(const Node& node)
{
    for (const Node* above = &node; above; above = above->parent())
        if (const auto* layer = dynamic_cast<const Layer*>(above))
            return layer->_number;
    return 0;
}
