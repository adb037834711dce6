#pragma once
#include "engine/scene/input.h"
#include <SDL.h>
#include <array>
#include <optional>

/// Converts SDL's events into the game's. Each action of the player results in one event, with finger and mouse alike.
class SdlEvents {
public:
    /// The window's size in interface units, and the size of one of SDL's points.
    struct Scale {
        Vec2 window_units{1280, 720};
        float units_per_point = 1;
    };

    /// Returns nullopt if the event isn't an action of the player.
    std::optional<InputEvent> translate(const SDL_Event& event, const Scale& scale);
    /// Ends all current touches and mouse presses, because the system has cancelled them or another window may get
    /// their release.
    void cancel_presses(Input& input);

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
    std::vector<InputEvent> _mouse_presses; ///< one for each button that is held
    Vec2 _last_tap{0};
    std::uint32_t _last_tap_time = 0;
};
