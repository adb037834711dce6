#pragma once
#include "engine/scene/node.h"

/// Opens every screen in another language and tells what on it still looks French.
class I18nSweep : public Node {
public:
    static std::vector<std::string> screens();
    /// What stands on it now: "(caché) Retour" for a text that is hidden.
    static std::vector<std::string> hits_in(const Node& screen);

private:
    void ready() override { _sweep(); }
    Task<> _sweep();
};
