#pragma once
#include "engine/scene/input.h"
#include <filesystem>
#include <string>
#include <vector>

enum class PointerShape { ARROW, HAND, TEXT };
/// Which keys an on-screen keyboard offers.
enum class KeyboardKind { TEXT, NUMBER, PHONE, EMAIL };

/// The device that the game runs on, and its window.
///
/// A service: `service<Device>()`. On a real device it is an SdlDevice; tests and tools use a ScriptedDevice. Without
/// this service, widgets work without clipboard, keyboard and vibration.
class Device : public Object {
public:
    /// Sizes are in pixels.
    struct Facts {
        Vec2 window_size{1280, 720};
        Vec2 screen_size{1280, 720};
        Rect safe_area{{0, 0}, {1280, 720}}; ///< the part of the screen without notches and rounded corners
        float dots_per_inch = 0; ///< 0: unknown
        float keyboard_height = 0; ///< covered by an on-screen keyboard at the bottom of the window
        float refresh_rate = 60;
        bool has_display = true;
        bool is_hidden = false; ///< the window can't be seen, for example because it is minimised
        bool is_phone = false; ///< or a tablet
        bool has_touch = false;
        bool has_screen_keyboard = false;
        std::string system = "Linux"; ///< or "Android", "iOS", "Windows", "macOS"
        std::string locale = "fr_FR"; ///< language and country
        std::string adapter; ///< name of the GPU
        int processors = 1;
        std::filesystem::path data_folder; ///< where to keep the player's files; empty if there is no such place
    };
    const Facts& facts() const { return _facts; }
    /// The size of the window or the screen, the safe area or the density has changed.
    Signal<> facts_changed;
    Signal<> keyboard_changed;

    // Events of the system
    Signal<> back_requested; ///< the phone's back button or gesture, not the Escape key
    Signal<> quit_requested; ///< the player closes the window; the game may call `quit`
    Signal<> focus_gained, focus_lost;
    Signal<> paused, resumed; ///< nothing is drawn in between, as the game isn't on the screen
    Signal<> memory_low;
    Signal<> exposed; ///< the window's content was lost and must be drawn again
    Signal<> gpu_reset; ///< the GPU has lost all of its data, as happens on phones now and then

    // Requests of the game
    /// Ends the program after this frame.
    void quit() { _wants_quit = true; }
    /// Ends the program, then starts it again with these arguments. Phones only end it.
    void restart(std::vector<std::string> arguments);
    bool wants_quit() const { return _wants_quit; }
    const std::optional<std::vector<std::string>>& restart_arguments() const { return _restart_arguments; }

    /// Opens a page in the player's browser. Returns false if that fails or if the address isn't http or https.
    bool open_address(const std::string& address);
    virtual std::string clipboard() const = 0;
    virtual void set_clipboard(const std::string& text) = 0;
    /// Returns the gravity along each of the screen's axes (right, up, towards the player) in m/s², which tells how the
    /// device is held. Returns 0 if there is no sensor.
    virtual Vec3 gravity() const { return Vec3(0); }
    /// Shows the window in front of all others, as far as the system allows it.
    virtual void come_forward() { }
    /// Vibrates with a `strength` from 0 to 1. Only phones do.
    virtual void vibrate(int milliseconds, double strength = 1) = 0;

    /// From now on, typed text arrives as events, until `stop_text_input`. `area` is where the text appears, in
    /// interface units.
    virtual void start_text_input(const Rect& area, KeyboardKind kind = KeyboardKind::TEXT) = 0;
    virtual void stop_text_input() = 0;
    virtual void set_pointer_shape(PointerShape shape) = 0;
    /// Hides the pointer and holds it in place. Events then only report its movement.
    virtual void capture_pointer(bool captured) = 0;

    /// The size of an interface unit. Events have their positions in these units.
    void set_pixels_per_unit(float pixels) { _pixels_per_unit = std::max(pixels, 0.01f); }
    float pixels_per_unit() const { return _pixels_per_unit; }

    // Used by the main loop
    /// Passes on all events since the last call.
    virtual void collect_events(Input& input) = 0;
    /// Sleeps until there is an event, `wake` is called or the time is over.
    virtual void rest(double seconds) = 0;
    /// Ends `rest`. Can be called from any thread.
    virtual void wake() = 0;
    /// Shows the frame that has been drawn.
    virtual void present() = 0;

protected:
    virtual bool open_checked_address(const std::string& address) = 0;

    Facts _facts;

private:
    float _pixels_per_unit = 1;
    bool _wants_quit = false;
    std::optional<std::vector<std::string>> _restart_arguments;
};

/// Replaces this process by the same program, started with other arguments. Only returns if that fails.
void start_program_anew(const std::vector<std::string>& arguments);
