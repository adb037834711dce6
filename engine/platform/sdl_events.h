#pragma once
#include "engine/scene/input.h"
#include <SDL.h>
#include <array>
#include <optional>

/// Turns SDL's events into the game's. Whatever the player does comes once, with finger and mouse alike.
class SdlEvents {
public:
    /// How the window measures: in units of the interface, and how many of these are one of SDL's mouse steps.
    struct Scale {
        Vec2 window_units{1280, 720};
        float units_per_step = 1;
    };

    /// Nothing for what is no doing of the player.
    std::optional<InputEvent> translate(const SDL_Event& event, const Scale& scale);
    /// Ends all touches under way: the system has taken them.
    void cancel_touches(Input& input);

private:
    struct Touch {
        SDL_FingerID finger;
        Vec2 position;
        bool is_on = false;
    };

    std::optional<InputEvent> _touch(const SDL_TouchFingerEvent& event, const Scale& scale);
    int _index_of(SDL_FingerID finger, bool begins);
    bool _is_second_tap(Vec2 position, std::uint32_t time);

    std::array<Touch, 10> _touches{};
    Vec2 _last_tap{0};
    std::uint32_t _last_tap_time = 0;
};
