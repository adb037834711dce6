#pragma once
#include "engine/images/image.h"
#include "engine/platform/device.h"
#include "engine/platform/sdl_events.h"

/// A window on a real device. Its OpenGL context is current on the thread that created it.
class SdlDevice : public Device {
public:
    /// Opens the window. `size` is in the system's units, which can be larger than pixels, and ignored by systems
    /// without windows. Returns null on failure, with the reason as a sentence in `fault`.
    static std::unique_ptr<SdlDevice> open(const std::string& title, Vec2 size, std::string& fault);
    ~SdlDevice() override;
    /// Returns the folder for the player's files, or an empty path if there is none. Works before there is a device.
    static std::filesystem::path find_data_folder();
    /// Sets the picture that stands for the window, for example in the task bar.
    void set_icon(Image picture);
    /// Makes the game treat the window as the screen of a phone with that density.
    void imitate_phone(float dots_per_inch);

    std::string clipboard() const override;
    void set_clipboard(const std::string& text) override;
    Vec3 gravity() const override;
    void come_forward() override;
    void vibrate(int milliseconds, double strength) override;
    void start_text_input(const Rect& area, KeyboardKind kind) override;
    void stop_text_input() override;
    void set_pointer_shape(PointerShape shape) override;
    void capture_pointer(bool captured) override;
    void collect_events(Input& input) override;
    void rest(double seconds) override;
    void wake() override;
    void present() override;

protected:
    bool open_checked_address(const std::string& address) override;

private:
    SdlDevice() = default;
    bool _open_window(const std::string& title, Vec2 size);
    void _read_facts();
    void _find_accelerometer();
    void _measure();
    void _measure_keyboard();
    void _handle(const SDL_Event& event, Input& input);
    void _handle_window(const SDL_WindowEvent& event, Input& input);
    /// Called when the window can be seen again. Nothing was drawn meanwhile.
    void _come_back();

    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    SDL_Haptic* _haptic = nullptr;
    SDL_Sensor* _accelerometer = nullptr;
    std::array<SDL_Cursor*, 3> _cursors{};
    std::vector<SDL_GameController*> _pads;
    std::uint32_t _wake_event = 0;
    float _phone_density = 0; ///< of the phone that the window imitates, or 0
    float _pixels_per_point = 1; ///< SDL uses points for windows and mouse, which can be larger than pixels
    SdlEvents _events;
};
