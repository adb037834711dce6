#pragma once
#include "engine/platform/device.h"
#include "engine/platform/sdl_events.h"

/// The window on a real device, with an OpenGL context that is current on the thread which made it.
class SdlDevice : public Device {
public:
    /// Opens the window, `size` in pixels where there are windows. Without one, `fault` tells why in a sentence.
    static std::unique_ptr<SdlDevice> open(const std::string& title, Vec2 size, std::string& fault);
    ~SdlDevice() override;
    /// Where the player's files belong; empty: nowhere. Also before there is a device.
    static std::filesystem::path find_data_folder();
    /// The window is laid out as the screen of a phone with that density.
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
    void _learn_facts();
    void _find_balance();
    void _measure();
    void _measure_keyboard();
    void _handle(const SDL_Event& event, Input& input);
    void _handle_window(const SDL_WindowEvent& event, Input& input);
    /// The window can be seen again; nothing was drawn meanwhile.
    void _come_back();

    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    SDL_Haptic* _haptic = nullptr;
    SDL_Sensor* _balance = nullptr;
    std::array<SDL_Cursor*, 3> _cursors{};
    std::vector<SDL_GameController*> _pads;
    std::uint32_t _wake_event = 0;
    float _told_density = 0; ///< of the phone that the window imitates
    float _pixels_per_step = 1; ///< where a window's points are larger than its pixels
    SdlEvents _events;
};
