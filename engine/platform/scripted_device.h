#pragma once
#include "engine/platform/device.h"

/// A device for tests and tools. Its facts can be set, and it records what the game requests.
class ScriptedDevice : public Device {
public:
    /// The facts, for changing them. Call `announce` afterwards to notify the game.
    Facts& script() { return _facts; }
    void announce() { facts_changed.emit(); }
    void resize(Vec2 window)
    {
        _facts.window_size = _facts.screen_size = window;
        _facts.safe_area = {{0, 0}, window};
        announce();
    }
    void show_keyboard(float height)
    {
        _facts.keyboard_height = height;
        keyboard_changed.emit();
    }

    // Recorded requests
    std::vector<std::string> opened; ///< addresses
    std::vector<std::pair<int, double>> vibrations; ///< milliseconds and strength
    std::string clipboard_text;
    Vec3 pull{0}; ///< returned by `gravity`
    bool takes_text = false; ///< between `start_text_input` and `stop_text_input`
    KeyboardKind keyboard_kind = KeyboardKind::TEXT;
    PointerShape pointer_shape = PointerShape::ARROW;
    bool is_pointer_captured = false;
    int frames_shown = 0;

    Vec3 gravity() const override { return pull; }
    std::string clipboard() const override { return clipboard_text; }
    void set_clipboard(const std::string& text) override { clipboard_text = text; }
    void vibrate(int milliseconds, double strength) override { vibrations.emplace_back(milliseconds, strength); }
    void start_text_input(const Rect&, KeyboardKind kind) override
    {
        takes_text = true;
        keyboard_kind = kind;
    }
    void stop_text_input() override { takes_text = false; }
    void set_pointer_shape(PointerShape shape) override { pointer_shape = shape; }
    void capture_pointer(bool captured) override { is_pointer_captured = captured; }

    void collect_events(Input&) override { }
    void rest(double) override { }
    void wake() override { }
    void present() override { frames_shown++; }

protected:
    bool open_checked_address(const std::string& address) override
    {
        opened.push_back(address);
        return true;
    }
};
