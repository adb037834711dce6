#include "engine/platform/sdl_device.h"
#include "engine/base/log.h"
#include <csignal>

/// True if there is a screen. SDL falls back on drivers that show nothing, which don't count unless one was requested.
static bool _has_display()
{
    const std::string driver = SDL_GetCurrentVideoDriver();
    const bool shows_nothing = driver == "offscreen" || driver == "dummy" || driver == "evdev";
    return !shows_nothing || SDL_getenv("SDL_VIDEODRIVER");
}

/// Without a session there is no Wayland, and SDL's search for it would write to the terminal.
static void _choose_driver()
{
    const bool has_session = SDL_getenv("XDG_RUNTIME_DIR") || SDL_getenv("SDL_VIDEODRIVER");
    if (!has_session && SDL_GetPlatform() == std::string("Linux"))
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,KMSDRM");
}

/// The end of a session sends two signals at once. SDL handles only the first, SIGTERM; SIGHUP would kill the game
/// before it can save.
static void _listen_for_hang_up()
{
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) // started to outlive its session, as by nohup
        std::signal(SIGHUP, SIG_IGN);
}

static SdlDevice* _x11_device = nullptr;

/// Under X, no event reports that the system has taken the display away, as at the end of a session. The X library
/// notices it and ends the program, but calls this handler first.
static void _listen_for_lost_display(SdlDevice& device)
{
    using Listener = int (*)(void* display);
    using Listen = Listener (*)(Listener);
    const bool is_x = SDL_GetCurrentVideoDriver() == std::string_view("x11");
    void* library = is_x ? SDL_LoadObject("libX11.so.6") : nullptr;
    const auto listen = library ? Listen(SDL_LoadFunction(library, "XSetIOErrorHandler")) : nullptr;
    if (!listen)
        return;
    _x11_device = &device;
    listen([](void*) {
        if (SdlDevice* lost = std::exchange(_x11_device, nullptr))
            lost->paused.emit();
        return 0;
    });
}

std::unique_ptr<SdlDevice> SdlDevice::open(const std::string& title, Vec2 size, std::string& fault)
{
    // The game distinguishes fingers from the mouse itself, and has its own event for the phone's back button.
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    // A click that activates the window also counts as a click on what the player sees there.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    // Without a window system to wait for, SDL polls every millisecond. Each time it would add a sentinel event to the
    // queue, and every search goes through all of them.
    SDL_SetHint(SDL_HINT_POLL_SENTINEL, "0");
    _choose_driver();
    std::unique_ptr<SdlDevice> device(new SdlDevice);
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0 || !_has_display())
        fault = "no display is available.";
    else if (!device->_open_window(title, size))
        fault = fmt::format("the display supports neither OpenGL ES 3.0 nor OpenGL 3.3 ({}).", SDL_GetError());
    else {
        device->_read_facts();
        _listen_for_hang_up();
        _listen_for_lost_display(*device);
        return device;
    }
    return nullptr;
}

/// True if the window doesn't fit on the screen, so that its lower edge would be out of reach below the title bar. A
/// window in portrait format, like a phone, keeps its shape.
static bool _needs_whole_screen(Vec2 size)
{
    constexpr int TITLE = 40;
    SDL_Rect room{};
    return size.x > size.y && SDL_GetDisplayUsableBounds(0, &room) == 0
        && (int(size.x) > room.w || int(size.y) + TITLE > room.h);
}

/// Tries OpenGL first, which is better on desktops, then OpenGL ES, the only one on phones.
bool SdlDevice::_open_window(const std::string& title, Vec2 size)
{
    struct Version {
        int profile, major, minor;
    };
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI
        | (_needs_whole_screen(size) ? SDL_WINDOW_MAXIMIZED : 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    for (const Version& version :
        {Version{SDL_GL_CONTEXT_PROFILE_CORE, 3, 3}, Version{SDL_GL_CONTEXT_PROFILE_ES, 3, 0}}) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, version.profile);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, version.major);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, version.minor);
        _window = SDL_CreateWindow(
            title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.x), int(size.y), flags);
        _context = _window ? SDL_GL_CreateContext(_window) : nullptr;
        if (_context) {
            SDL_GL_SetSwapInterval(1);
            // A smaller window is only possible if `size` requests it, as it would be unreadable.
            SDL_SetWindowMinimumSize(_window, std::min(int(size.x), 800), std::min(int(size.y), 450));
            SDL_StopTextInput();
            return true;
        }
        if (_window)
            SDL_DestroyWindow(std::exchange(_window, nullptr));
    }
    return false;
}

SdlDevice::~SdlDevice()
{
    _x11_device = nullptr;
    for (SDL_GameController* pad : _pads)
        SDL_GameControllerClose(pad);
    for (SDL_Cursor* cursor : _cursors)
        SDL_FreeCursor(cursor);
    if (_haptic)
        SDL_HapticClose(_haptic);
    if (_accelerometer)
        SDL_SensorClose(_accelerometer);
    if (_context)
        SDL_GL_DeleteContext(_context);
    if (_window)
        SDL_DestroyWindow(_window);
    // Audio ends by itself, or with the program if the system doesn't release a device.
    SDL_QuitSubSystem(SDL_INIT_EVERYTHING & ~SDL_INIT_AUDIO);
}

// Facts ---------------------------------------------------------------------------------------------------------------

static std::string _device_locale()
{
    std::string locale;
    if (SDL_Locale* all = SDL_GetPreferredLocales()) {
        if (all->language)
            locale = all->language + (all->country ? std::string("_") + all->country : "");
        SDL_free(all);
    }
    return locale;
}

std::filesystem::path SdlDevice::find_data_folder()
{
    char* name = SDL_GetPrefPath(nullptr, "ludo");
    const std::filesystem::path folder = name ? name : "";
    SDL_free(name);
    return folder;
}

void SdlDevice::_read_facts()
{
    using GetString = const unsigned char* (*)(unsigned);
    constexpr unsigned RENDERER = 0x1F01;
    if (const auto get_string = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString")))
        if (const unsigned char* name = get_string(RENDERER))
            _facts.adapter = reinterpret_cast<const char*>(name);
    _facts.system = SDL_GetPlatform();
    if (_facts.system == "Mac OS X")
        _facts.system = "macOS";
    _facts.is_phone = _facts.system == "Android" || _facts.system == "iOS";
    _facts.has_screen_keyboard = SDL_HasScreenKeyboardSupport();
    _facts.locale = _device_locale();
    _facts.processors = SDL_GetCPUCount();
    _facts.data_folder = find_data_folder();
    _wake_event = SDL_RegisterEvents(1);
    if (_facts.is_phone)
        _find_accelerometer();
    _measure();
}

/// Opens the acceleration sensor. It is read when needed, as its events would arrive all the time.
void SdlDevice::_find_accelerometer()
{
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0)
        return;
    SDL_EventState(SDL_SENSORUPDATE, SDL_IGNORE);
    for (int i = 0; i < SDL_NumSensors() && !_accelerometer; i++)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL)
            _accelerometer = SDL_SensorOpen(i);
}

Vec3 SdlDevice::gravity() const
{
    float pull[3]{};
    if (_accelerometer) {
        SDL_SensorUpdate();
        SDL_SensorGetData(_accelerometer, pull, 3);
    }
    return {pull[0], pull[1], pull[2]};
}

void SdlDevice::set_icon(Image picture)
{
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(
        picture.pixels.data(), picture.width, picture.height, 32, picture.width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(_window, surface);
    SDL_FreeSurface(surface);
}

void SdlDevice::imitate_phone(float dots_per_inch)
{
    _facts.is_phone = true;
    _phone_density = dots_per_inch;
    _measure();
}

void SdlDevice::_measure()
{
    const Facts before = _facts;
    int width = 0, height = 0, points = 0;
    SDL_GL_GetDrawableSize(_window, &width, &height);
    SDL_GetWindowSize(_window, &points, nullptr);
    _facts.window_size = {std::max(width, 1), std::max(height, 1)};
    _pixels_per_point = points > 0 ? _facts.window_size.x / float(points) : 1;

    const int display = std::max(SDL_GetWindowDisplayIndex(_window), 0);
    SDL_Rect all{}, usable{};
    if (SDL_GetDisplayBounds(display, &all) == 0) {
        _facts.screen_size = Vec2(all.w, all.h) * _pixels_per_point;
        _facts.safe_area = {{0, 0}, _facts.screen_size};
    }
    if (_facts.is_phone && SDL_GetDisplayUsableBounds(display, &usable) == 0)
        _facts.safe_area = {
            Vec2(usable.x - all.x, usable.y - all.y) * _pixels_per_point, Vec2(usable.w, usable.h) * _pixels_per_point};
    float density = 0;
    _facts.dots_per_inch = _phone_density > 0                         ? _phone_density
        : SDL_GetDisplayDPI(display, &density, nullptr, nullptr) == 0 ? density
                                                                      : 0;
    SDL_DisplayMode mode{};
    if (SDL_GetCurrentDisplayMode(display, &mode) == 0 && mode.refresh_rate > 0)
        _facts.refresh_rate = float(mode.refresh_rate);
    _facts.has_touch = SDL_GetNumTouchDevices() > 0;

    const auto sizes = [](const Facts& facts) {
        return std::tuple(facts.window_size, facts.screen_size, facts.safe_area, facts.dots_per_inch);
    };
    if (sizes(before) != sizes(_facts))
        facts_changed.emit();
}

/// SDL reports whether the keyboard is shown, but not its height, which is about half of the window's.
void SdlDevice::_measure_keyboard()
{
    if (!_facts.has_screen_keyboard)
        return;
    const Vec2 size = _facts.window_size;
    const float share = size.x > size.y ? 0.55f : 0.42f;
    const float height = SDL_IsScreenKeyboardShown(_window) ? size.y * share : 0;
    if (std::exchange(_facts.keyboard_height, height) != height)
        keyboard_changed.emit();
}

// Events --------------------------------------------------------------------------------------------------------------

void SdlDevice::collect_events(Input& input)
{
    SDL_Event event;
    while (SDL_PollEvent(&event))
        _handle(event, input);
    _measure_keyboard();
}

void SdlDevice::_handle(const SDL_Event& event, Input& input)
{
    switch (event.type) {
    case SDL_QUIT: // from the system; the game can't refuse
        paused.emit();
        return quit();
    case SDL_APP_LOWMEMORY:
        return memory_low.emit();
    case SDL_APP_WILLENTERBACKGROUND:
        _events.cancel_presses(input);
        return paused.emit();
    case SDL_APP_DIDENTERFOREGROUND:
        return resumed.emit();
    case SDL_RENDER_DEVICE_RESET:
        gpu_reset.emit();
        return exposed.emit();
    case SDL_DISPLAYEVENT:
        return _measure();
    case SDL_WINDOWEVENT:
        return _handle_window(event.window, input);
    case SDL_CONTROLLERDEVICEADDED:
        if (SDL_GameController* pad = SDL_GameControllerOpen(event.cdevice.which))
            _pads.push_back(pad);
        return;
    case SDL_CONTROLLERDEVICEREMOVED:
        std::erase_if(_pads, [&](SDL_GameController* pad) {
            const bool is_gone = pad == SDL_GameControllerFromInstanceID(event.cdevice.which);
            if (is_gone)
                SDL_GameControllerClose(pad);
            return is_gone;
        });
        return;
    case SDL_KEYDOWN:
        if (event.key.keysym.sym == SDLK_AC_BACK)
            return back_requested.emit();
        break;
    }
    const float units_per_pixel = 1 / pixels_per_unit();
    const SdlEvents::Scale scale{_facts.window_size * units_per_pixel, _pixels_per_point * units_per_pixel};
    if (auto action = _events.translate(event, scale))
        input.push(std::move(*action));
}

void SdlDevice::_handle_window(const SDL_WindowEvent& event, Input& input)
{
    switch (event.event) {
    case SDL_WINDOWEVENT_CLOSE:
        return quit_requested.emit();
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_DISPLAY_CHANGED:
        return _measure();
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        _come_back();
        return focus_gained.emit();
    case SDL_WINDOWEVENT_FOCUS_LOST:
        _events.cancel_presses(input);
        return focus_lost.emit();
    case SDL_WINDOWEVENT_LEAVE:
        return input.push({.kind = InputEvent::Kind::LEAVE});
    case SDL_WINDOWEVENT_HIDDEN:
    case SDL_WINDOWEVENT_MINIMIZED:
        if (!std::exchange(_facts.is_hidden, true))
            paused.emit();
        return;
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED:
        return _come_back();
    case SDL_WINDOWEVENT_EXPOSED:
        return exposed.emit();
    }
}

void SdlDevice::_come_back()
{
    if (!std::exchange(_facts.is_hidden, false))
        return;
    resumed.emit();
    exposed.emit();
}

void SdlDevice::rest(double seconds)
{
    constexpr double LONGEST = 3600;
    SDL_WaitEventTimeout(nullptr, int(std::min(seconds, LONGEST) * 1000));
}

void SdlDevice::wake()
{
    SDL_Event event{};
    event.type = _wake_event;
    SDL_PushEvent(&event);
}

void SdlDevice::present()
{
    SDL_GL_SwapWindow(_window);
}

// Requests of the game ------------------------------------------------------------------------------------------------

std::string SdlDevice::clipboard() const
{
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void SdlDevice::set_clipboard(const std::string& text)
{
    SDL_SetClipboardText(text.c_str());
}

void SdlDevice::come_forward()
{
    if (SDL_GetWindowFlags(_window) & SDL_WINDOW_MINIMIZED)
        SDL_RestoreWindow(_window);
    SDL_RaiseWindow(_window);
}

void SdlDevice::vibrate(int milliseconds, double strength)
{
    if (!_facts.is_phone)
        return;
    if (!_haptic && SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0) {
        _haptic = SDL_HapticOpen(0);
        SDL_HapticRumbleInit(_haptic);
    }
    if (_haptic)
        SDL_HapticRumblePlay(_haptic, float(std::clamp(strength, 0.0, 1.0)), std::uint32_t(std::max(milliseconds, 0)));
}

/// SDL 2 can't request a certain kind of keyboard, so phones show the one for text.
void SdlDevice::start_text_input(const Rect& area, KeyboardKind)
{
    const float points_per_unit = pixels_per_unit() / _pixels_per_point;
    const Rect place{area.position * points_per_unit, area.size * points_per_unit};
    const SDL_Rect rect{int(place.position.x), int(place.position.y), int(place.size.x), int(place.size.y)};
    SDL_SetTextInputRect(&rect);
    SDL_StartTextInput();
}

void SdlDevice::stop_text_input()
{
    SDL_StopTextInput();
}

void SdlDevice::set_pointer_shape(PointerShape shape)
{
    constexpr SDL_SystemCursor KINDS[] = {SDL_SYSTEM_CURSOR_ARROW, SDL_SYSTEM_CURSOR_HAND, SDL_SYSTEM_CURSOR_IBEAM};
    SDL_Cursor*& cursor = _cursors[std::size_t(shape)];
    if (!cursor)
        cursor = SDL_CreateSystemCursor(KINDS[std::size_t(shape)]);
    SDL_SetCursor(cursor);
}

void SdlDevice::capture_pointer(bool captured)
{
    SDL_SetRelativeMouseMode(captured ? SDL_TRUE : SDL_FALSE);
}

bool SdlDevice::open_checked_address(const std::string& address)
{
    if (SDL_OpenURL(address.c_str()) == 0)
        return true;
    log_warning("SdlDevice: « {} » ne s'ouvre pas : {}", address.substr(0, address.find('?')), SDL_GetError());
    return false;
}
