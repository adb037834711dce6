#pragma once
#include "engine/ui/containers.h"

/// The table round which the players of a room sit.
class TableTop : public Margin {
public:
    TableTop() : Margin(8.f) { }

protected:
    void draw(Canvas& canvas) override;
};
