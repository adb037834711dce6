#pragma once
#include "engine/scene/tree.h"

/// Plays the short sounds of widgets, by the name of their slot: "sfx_ui_error_pool". Implemented by another module;
/// without it, the interface is silent.
class Sounds {
public:
    virtual void play_sfx(std::string_view slot, double pitch) = 0;

    static void play(std::string_view slot, double pitch = 1)
    {
        if (auto* sounds = slot.empty() ? nullptr : find_service<Sounds>())
            sounds->play_sfx(slot, pitch);
    }
    /// For something that is switched on or off.
    static void play_ui_toggle(bool is_on) { play(is_on ? "sfx_ui_toggle_on_pool" : "sfx_ui_toggle_off"); }

protected:
    ~Sounds() = default;
};
