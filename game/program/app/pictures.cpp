/*
 * Runs the game without a window and writes what it shows to image files. take_pictures starts the
 * graphics, builds a Studio and opens the scene; then it either waits for the scene to quit,
 * records a video or takes one picture. Time is a counter in Studio that moves only in run_until,
 * which feeds in the touches that are due and steps the tree.
 */
#include "game/program/app/pictures.h"
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/images/codec.h"
#include "engine/platform/scripted_device.h"
#include "game/program/app/options.h"
#include "game/program/app/program.h"

namespace {

/// Runs the game off-screen, simulates touches and takes pictures.
class Studio {
public:
    explicit Studio(const Options& options) : _program(_prepare(options), options), _target(glm::ivec2(options.size))
    {
        for (const Options::Tap& tap : options.taps) {
            constexpr double TOUCH = 0.08;
            // A tap at 1 second becomes a press at 1 and a release at 1.08.
            _touches.push_back({tap.at, _touch(InputEvent::Kind::PRESS, tap.place)});
            _touches.push_back({tap.at + TOUCH, _touch(InputEvent::Kind::RELEASE, tap.place)});
        }
        // Taps may be given in any order, but run_until looks only at the front of the list.
        std::ranges::sort(_touches, {}, &Touch::at);
    }

    Program& program() { return _program; }

    void run_until(double moment)
    {
        // The tolerance keeps a rounding error from adding one more, tiny step.
        while (_now < moment - 1e-9) {
            // The last step is cut to end on the moment: 0.02 seconds take one step of 1/60 and
            // one of about 0.0033.
            const double length = std::min(FRAME, moment - _now);
            _now += length;
            // Touches go in before the step that reaches their time, so that this step can handle
            // them.
            for (; !_touches.empty() && _touches.front().at <= _now; _touches.erase(_touches.begin()))
                _program.tree().input().push(_touches.front().event);
            _program.tree().step(length);
        }
    }

    /// Returns false if the scene doesn't quit.
    bool run_until_it_quits()
    {
        // In seconds of the virtual clock, so a scene that never quits still ends the loop.
        constexpr double LONGEST = 3600;
        while (!_device.wants_quit() && _now < LONGEST)
            run_until(_now + FRAME);
        return _device.wants_quit();
    }

    Image take()
    {
        _program.draw(&_target);
        return _target.read();
    }

private:
    static constexpr double FRAME = 1.0 / 60;

    struct Touch {
        double at;
        InputEvent event;
    };

    Device& _prepare(const Options& options)
    {
        auto& facts = _device.script();
        facts.has_display = false;
        constexpr float LOW = 500; // a phone in landscape
        // 720x1280 and 800x400 count as phones, 1280x720 only if a density is given.
        facts.is_phone = options.density > 0 || options.size.y > options.size.x || options.size.y < LOW;
        facts.dots_per_inch = float(options.density);
        _device.resize(options.size);
        return _device;
    }
    InputEvent _touch(InputEvent::Kind kind, Vec2 place) const
    {
        return {
            .kind = kind, .position = place / _device.pixels_per_unit(), .finger = 0, .button = PointerButton::LEFT};
    }

    // The order matters: _prepare sets up the device before the program is built on it, and the
    // device is destroyed after the program.
    ScriptedDevice _device;
    Program _program;
    RenderTarget _target;
    std::vector<Touch> _touches;
    double _now = 0;
};

}

static bool _is_black(const Image& image)
{
    // Four bytes per pixel; the fourth is ignored.
    for (std::size_t i = 0; i < image.pixels.size(); i += 4)
        if (image.pixels[i] > 0 || image.pixels[i + 1] > 0 || image.pixels[i + 2] > 0)
            return false;
    return true;
}

static std::string _record_video(Studio& studio, const Options& options)
{
    // 5 seconds at 30 per second make 150 pictures; a very short video still gets one.
    const int count = std::max(int(options.until * options.rate), 1);
    for (int i = 1; i <= count; i++) {
        // Computed from `i` instead of summed, so rounding errors don't pile up. The first picture
        // is taken at 1/rate, not at 0.
        studio.run_until(double(i) / options.rate);
        const auto file = options.video / fmt::format("{:05}.png", i);
        if (!save_image(studio.take(), file))
            return fmt::format("{} cannot be written.", file.string());
    }
    return "";
}

std::string take_pictures(const Options& options)
{
    if (!gpu::start_off_screen())
        return "nothing can be drawn here: OpenGL ES 3 is missing, even by software.";
    Studio studio(options);
    if (!studio.program().open(options.scene))
        return fmt::format("there is no scene {}; --help lists them.", options.scene);
    // Comes first, so with ends_itself neither a video nor a picture is written here.
    if (options.ends_itself)
        return studio.run_until_it_quits() ? "" : "the scene has no end.";
    if (!options.video.empty())
        return _record_video(studio, options);
    studio.run_until(options.at);
    const Image picture = studio.take();
    if (_is_black(picture)) // some scenes first go online, for example
        fmt::print(stderr, "ludo: the picture is black, as the scene shows nothing at that moment; try --at 5.\n");
    return save_image(picture, options.picture) ? "" : fmt::format("{} cannot be written.", options.picture.string());
}
