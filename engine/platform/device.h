#pragma once
#include "engine/scene/input.h"
#include <filesystem>
#include <string>
#include <vector>

enum class PointerShape { ARROW, HAND, TEXT };
/// Which keys an on-screen keyboard offers.
enum class KeyboardKind { TEXT, NUMBER, PHONE, EMAIL };

/// The device that the game runs on and its window: what the game may know of it and ask of it.
///
/// A service: `service<Device>()`. A real one is a SdlDevice; tests and tools use a ScriptedDevice. Where there is
/// none, widgets go on without clipboard, keyboard and vibration.
class Device : public Object {
public:
    /// Sizes are in pixels.
    struct Facts {
        Vec2 window_size{1280, 720};
        Vec2 screen_size{1280, 720};
        Rect safe_area{{0, 0}, {1280, 720}}; ///< of the screen, clear of notches and rounded corners
        float dots_per_inch = 0; ///< 0: unknown
        float keyboard_height = 0; ///< what an on-screen keyboard covers at the window's bottom
        float refresh_rate = 60;
        bool has_display = true;
        bool is_hidden = false; ///< nobody sees the window: it is minimised, for one
        bool is_phone = false; ///< or a tablet
        bool has_touch = false;
        bool has_screen_keyboard = false;
        std::string system = "Linux"; ///< or "Android", "iOS", "Windows", "macOS"
        std::string locale = "fr_FR"; ///< language and country
        std::string adapter; ///< the graphics card, by name
        int processors = 1;
        std::filesystem::path data_folder; ///< where the player's files belong; empty: nowhere
    };
    const Facts& facts() const { return _facts; }
    /// The size of the window or the screen, the safe area or the density is another one.
    Signal<> facts_changed;
    Signal<> keyboard_changed;

    // What the system tells
    Signal<> back_requested; ///< the phone's own way back, not the Escape key
    Signal<> quit_requested; ///< the window is being closed; the game answers with `quit` or not
    Signal<> focus_gained, focus_lost;
    Signal<> paused, resumed; ///< the game is off the screen: nothing is drawn meanwhile
    Signal<> memory_low;
    Signal<> exposed; ///< the window has lost what it showed
    Signal<> card_renewed; ///< the graphics card has forgotten everything, as phones' do now and then

    // What the game asks for
    /// Ends the program after this frame.
    void quit() { _wants_quit = true; }
    /// Ends it, then starts it anew with these arguments. Phones only end it.
    void restart(std::vector<std::string> arguments);
    bool wants_quit() const { return _wants_quit; }
    const std::optional<std::vector<std::string>>& restart_arguments() const { return _restart_arguments; }

    /// Opens a page in the player's browser; false when that fails or it is no http or https address.
    bool open_address(const std::string& address);
    virtual std::string clipboard() const = 0;
    virtual void set_clipboard(const std::string& text) = 0;
    /// How it is held: the pull on each of the screen's axes (right, up, towards the player) in m/s²; 0 where nothing
    /// measures it.
    virtual Vec3 gravity() const { return Vec3(0); }
    /// Shows the window over all others, as far as the system lets it.
    virtual void come_forward() { }
    /// A short buzz, `strength` from 0 to 1; only phones do it.
    virtual void vibrate(int milliseconds, double strength = 1) = 0;

    /// Typed text arrives as events until `stop_text_input`; `area`, in interface units, is where it appears.
    virtual void start_text_input(const Rect& area, KeyboardKind kind = KeyboardKind::TEXT) = 0;
    virtual void stop_text_input() = 0;
    virtual void set_pointer_shape(PointerShape shape) = 0;
    /// The pointer is hidden and held in place; it only tells how far it is moved.
    virtual void capture_pointer(bool captured) = 0;

    /// How large an interface unit is. Events carry positions in units.
    void set_pixels_per_unit(float pixels) { _pixels_per_unit = std::max(pixels, 0.01f); }
    float pixels_per_unit() const { return _pixels_per_unit; }

    // For the main loop
    /// Hands on what has happened since the last call.
    virtual void collect_events(Input& input) = 0;
    /// Sleeps until something happens, `wake` is called or the time is over.
    virtual void rest(double seconds) = 0;
    /// Ends `rest`; from any thread.
    virtual void wake() = 0;
    /// Shows what has been drawn.
    virtual void present() = 0;

protected:
    virtual bool open_checked_address(const std::string& address) = 0;

    Facts _facts;

private:
    float _pixels_per_unit = 1;
    bool _wants_quit = false;
    std::optional<std::vector<std::string>> _restart_arguments;
};

/// Runs this program from its beginning with other arguments, in its own place. Returns only where that is impossible.
void start_program_anew(const std::vector<std::string>& arguments);
