/*
 * Manages the OpenGL context and remembers in `_known` what has been bound and set, so that
 * repeated calls can be skipped. Starting or adopting a context resets that record and raises the
 * generation. `draw_to` chooses the target and forgets the draw state, so the next `apply` sets
 * everything again. `_is_on` belongs to one thread: elsewhere `apply`, `draw_to` and the clearing
 * functions do nothing, while `discard` queues objects that the next change of target deletes.
 */
#include "engine/gpu/device.h"
#include "engine/gpu/internal.h"
#include "engine/gpu/render_target.h"
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <malloc.h>
#include <mutex>

namespace {

/// The settings that the context is known to have, so that none is set twice.
struct Known {
    DrawState state;
    // While false, `state` says nothing about the context and `apply` compares nothing. A new
    // target or a clear makes it false.
    bool is_state_known = false;
    unsigned framebuffer = 0;
    Vec2 target_size{0};
    // It is -1 for a RenderTarget and 1 for the window. The scissor's position and the winding of
    // front faces depend on it.
    float y_sign = 1;
    unsigned program = 0;
    unsigned vertex_array = 0;
    // One name for each texture unit, so units must lie between 0 and 15.
    std::array<unsigned, 16> textures{};
};

/// An OpenGL object that is no longer needed.
struct Garbage {
    gpu::Kind kind;
    unsigned name;
    // A later context can give the same name to another object, so a name is only deleted in the
    // generation it came from.
    int generation;
};

}

static thread_local bool _is_on = false; // other threads have no context, and calls without one end the program
static std::atomic<bool> _is_closing = false;
static bool _is_desktop = false; // kept, as epoxy searches the disk for the library at each call
static int _generation = 0;
static Known _known;
static std::mutex _garbage_guard;
static std::vector<Garbage> _garbage;

/// Drivers unload themselves when the program exits; whatever is destroyed after that must not call them.
static void _close()
{
    _is_closing = true;
    _is_on = false;
}

/// Drivers that draw by software allocate much memory for each draw call and free it again. If it was returned to the
/// system every time, that would take as long as the drawing.
static void _keep_memory()
{
#ifdef M_TRIM_THRESHOLD
    constexpr int MOST = 64 * 1024 * 1024;
    // Up to 64 MiB of free memory stays at the top of the heap, and blocks below 32 MiB come from
    // the heap instead of a mapping of their own.
    mallopt(M_TRIM_THRESHOLD, MOST);
    mallopt(M_MMAP_THRESHOLD, MOST / 2); // the highest value allowed
#endif
}

/// If only OpenGL ES is in use, epoxy searches the whole disk for the desktop's OpenGL at the first call of each
/// function, unless that library is loaded.
static void _load_desktop_library()
{
    static const void* library = dlopen("libGL.so.1", RTLD_LAZY);
    (void)library;
}

static bool _begin()
{
    // Static, so that a second context doesn't register the function again.
    static const bool registered = std::atexit(_close) == 0;
    (void)registered;
    _load_desktop_library();
    // epoxy gives version 3.0 as 30.
    if (_is_closing || epoxy_gl_version() < 30)
        return false;
    _keep_memory();
    if (std::strstr(reinterpret_cast<const char*>(glGetString(GL_RENDERER)), "llvmpipe"))
        gpu::wait_for_locks();
    _is_on = true;
    _is_desktop = epoxy_is_desktop_gl();
    // The first context gets 1, which leaves 0 to mean that there is none.
    _generation++;
    _known = {};
    // Rows are packed without padding. With OpenGL's default of 4, a row of three RGB pixels would
    // be taken as 12 bytes instead of 9.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    return true;
}

bool gpu::start_off_screen()
{
    if (_is_on)
        return true;
    const EGLDisplay display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API))
        return false;
    constexpr EGLint VERSION[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
    const EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, VERSION);
    if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context))
        return false;
    return _begin();
}

bool gpu::adopt_current()
{
    return _begin();
}

void gpu::stop()
{
    // Objects discarded from now on are queued. If another context starts, their generation is out
    // of date and they are dropped without a call.
    _is_on = false;
}

bool gpu::is_on()
{
    return _is_on;
}

bool gpu::is_desktop()
{
    return _is_desktop;
}

void gpu::wait()
{
    if (_is_on)
        glFinish();
}

int gpu::generation()
{
    return _is_on ? _generation : 0;
}

gpu::Counters& gpu::counters()
{
    static Counters all;
    return all;
}

// ---------------------------------------------------------------------------------------------------------------------

static void _destroy(const Garbage& garbage)
{
    const unsigned name = garbage.name;
    if (garbage.generation != _generation)
        return; // it was lost with its context
    switch (garbage.kind) {
    case gpu::Kind::TEXTURE:
        // OpenGL may reuse the name for the next texture. If the record still held it,
        // `use_texture` would take the new one for bound and skip it.
        std::ranges::replace(_known.textures, name, 0u);
        return glDeleteTextures(1, &name);
    case gpu::Kind::BUFFER:
        return glDeleteBuffers(1, &name);
    case gpu::Kind::VERTEX_ARRAY:
        if (_known.vertex_array == name)
            _known.vertex_array = 0;
        return glDeleteVertexArrays(1, &name);
    case gpu::Kind::FRAMEBUFFER:
        return glDeleteFramebuffers(1, &name);
    case gpu::Kind::RENDERBUFFER:
        return glDeleteRenderbuffers(1, &name);
    case gpu::Kind::PROGRAM:
        if (_known.program == name)
            _known.program = 0;
        return glDeleteProgram(name);
    }
}

void gpu::discard(Kind kind, unsigned name, int generation)
{
    if (!name || _is_closing)
        return;
    if (_is_on)
        return _destroy({kind, name, generation});
    const std::lock_guard lock(_garbage_guard);
    _garbage.push_back({kind, name, generation});
}

static void _empty_garbage()
{
    const std::lock_guard lock(_garbage_guard);
    // The list is swapped for an empty one while the lock is held, so nothing is deleted twice.
    for (const Garbage& garbage : std::exchange(_garbage, {}))
        _destroy(garbage);
}

// ---------------------------------------------------------------------------------------------------------------------

void gpu::use_texture(int unit, unsigned target, unsigned name)
{
    unsigned& bound_name = _known.textures[std::size_t(unit)];
    // Name 0 is shared by all kinds of texture and the record doesn't keep the target, so 0 is
    // bound every time. An early return leaves the active unit as it was; callers can't count on
    // `unit` being active.
    if (bound_name == name && name)
        return;
    glActiveTexture(GL_TEXTURE0 + unsigned(unit));
    glBindTexture(target, name);
    bound_name = name;
}

bool gpu::use_program(unsigned name)
{
    if (_known.program == name)
        return false;
    glUseProgram(name);
    _known.program = name;
    return true;
}

void gpu::use_vertex_array(unsigned name)
{
    if (_known.vertex_array == name)
        return;
    glBindVertexArray(name);
    _known.vertex_array = name;
}

void gpu::refill(unsigned target, std::span<const std::byte> bytes, std::size_t& capacity)
{
    // The capacity only grows: with 1000 bytes of it, 400 new bytes still allocate 1000. Fresh
    // storage spares the driver from waiting for draw calls that read the old contents.
    capacity = std::max(capacity, bytes.size());
    glBufferData(target, std::ptrdiff_t(capacity), nullptr, GL_STREAM_DRAW);
    glBufferSubData(target, 0, std::ptrdiff_t(bytes.size()), bytes.data());
    counters().uploaded_bytes += bytes.size();
}

float gpu::y_sign()
{
    return _known.y_sign;
}

static void _toggle(unsigned feature, bool on)
{
    on ? glEnable(feature) : glDisable(feature);
}

static void _apply_blend(Blend blend)
{
    _toggle(GL_BLEND, blend != Blend::NONE);
    if (blend == Blend::OVER)
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

static void _apply_scissor(const std::optional<Rect>& scissor)
{
    _toggle(GL_SCISSOR_TEST, scissor.has_value());
    if (!scissor)
        return;
    // Both edges are rounded, not the size, so that neighbouring parts meet without a gap: from
    // 10.4 with a width of 5.2 gives 10 to 16. A negative size would be an OpenGL error, hence the
    // limit at 0.
    const Vec2 from = glm::round(scissor->position);
    const Vec2 size = glm::max(glm::round(scissor->end()) - from, Vec2(0));
    // OpenGL counts from the bottom of the window: in a height of 600, a part at 100 that is 50
    // high starts at 450. Render targets take the position as it is.
    const float y = _known.y_sign < 0 ? from.y : _known.target_size.y - from.y - size.y;
    glScissor(int(from.x), int(y), int(size.x), int(size.y));
}

void gpu::apply(const DrawState& state)
{
    if (!_is_on || (_known.is_state_known && state == _known.state))
        return;
    const DrawState& old = _known.state;
    const bool all = !_known.is_state_known;
    if (all || state.blend != old.blend)
        _apply_blend(state.blend);
    if (all || state.cull != old.cull) {
        _toggle(GL_CULL_FACE, state.cull != Cull::NONE);
        glCullFace(state.cull == Cull::FRONT ? GL_FRONT : GL_BACK);
        // Flipping the picture reverses the winding of its triangles. This needs no comparison of
        // its own, since a change of `y_sign` also makes the state unknown.
        glFrontFace(_known.y_sign < 0 ? GL_CW : GL_CCW);
    }
    if (all || state.tests_depth != old.tests_depth || state.writes_depth != old.writes_depth) {
        // OpenGL writes no depth while the test is disabled. To write without testing, it is
        // enabled with a comparison that passes everything.
        _toggle(GL_DEPTH_TEST, state.tests_depth || state.writes_depth);
        glDepthFunc(state.tests_depth ? GL_LEQUAL : GL_ALWAYS);
        glDepthMask(state.writes_depth);
    }
    if (all || state.writes_color != old.writes_color)
        glColorMask(state.writes_color, state.writes_color, state.writes_color, state.writes_color);
    if (all || state.depth_slope != old.depth_slope || state.depth_offset != old.depth_offset) {
        _toggle(GL_POLYGON_OFFSET_FILL, state.depth_slope != 0 || state.depth_offset != 0);
        glPolygonOffset(state.depth_slope, state.depth_offset);
    }
    if (all || state.scissor != old.scissor)
        _apply_scissor(state.scissor);
    _known.state = state;
    _known.is_state_known = true;
}

static void _draw_to(unsigned framebuffer, Vec2 size, float y_sign)
{
    // Done before the target is bound, as deleting a bound framebuffer makes OpenGL fall back to
    // framebuffer 0.
    _empty_garbage();
    _known.framebuffer = framebuffer;
    _known.target_size = size;
    _known.y_sign = y_sign;
    _known.is_state_known = false;
    gpu::return_to_target();
    glViewport(0, 0, int(size.x), int(size.y));
}

void gpu::draw_to(RenderTarget* target, Vec2 window_size)
{
    if (!_is_on)
        return;
    if (target)
        _draw_to(target->framebuffer(), target->size(), -1);
    else
        _draw_to(0, window_size, 1);
}

gpu::Detour::Detour() : _framebuffer(_known.framebuffer), _size(_known.target_size), _y_sign(_known.y_sign) { }

gpu::Detour::~Detour()
{
    // This also sets the viewport to the whole target again, even if `clear_depth` had narrowed it
    // before the detour.
    if (_is_on)
        _draw_to(_framebuffer, _size, _y_sign);
}

void gpu::return_to_target()
{
    glBindFramebuffer(GL_FRAMEBUFFER, _known.framebuffer);
}

Vec2 gpu::target_size()
{
    return _known.target_size;
}

/// glClear obeys masks and the scissor, so those set for drawing are replaced first.
static void _clear(unsigned buffers, const std::optional<Rect>& part)
{
    _apply_scissor(part);
    glColorMask(true, true, true, true);
    glDepthMask(true);
    glClear(buffers);
    // The masks and scissor no longer match the record, so the next `apply` must set them all.
    _known.is_state_known = false;
}

void gpu::clear(Color color, const std::optional<Rect>& part)
{
    if (!_is_on)
        return;
    // Premultiplied like the drawn colours: red with an opacity of 0.5 is stored as 0.5, 0, 0,
    // 0.5.
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    _clear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT, part);
}

void gpu::clear_depth(std::optional<Rect> part)
{
    if (!_is_on)
        return;
    if (part)
        glViewport(int(part->position.x), int(part->position.y), int(part->size.x), int(part->size.y));
    _clear(GL_DEPTH_BUFFER_BIT, part);
}
