#pragma once
#include "engine/scene/node.h"

/// Opens every screen in another language, and lists texts that still look French.
class I18nSweep : public Node {
public:
    static std::vector<std::string> screens();
    /// Returns the suspicious texts of a screen. Hidden ones are marked: "(caché) Retour".
    static std::vector<std::string> hits_in(const Node& screen);

private:
    void ready() override { _sweep(); }
    Task<> _sweep();
};
