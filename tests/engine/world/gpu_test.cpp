/*
 * Draws small pictures to off-screen targets and reads them back to check orientation, scissors,
 * shader errors, partial updates and the release of textures. All draws go the same way: choose a
 * target, apply the state, use a shader with its uniforms set, then draw the shared square.
 * Textures may be created and dropped on other threads, but the drawing stays on the thread that
 * started OpenGL. One test has nothing to draw and checks how a held lock is destroyed under the
 * software driver.
 */
#include "engine/base/log.h"
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/gpu/shader.h"
#include "engine/gpu/vertex_array.h"
#include <atomic>
#include <dlfcn.h>
#include <epoxy/gl.h>
#include <gtest/gtest.h>
#include <pthread.h>
#include <thread>

static constexpr const char* VERTEX = R"(
layout(location = 0) in vec2 place;
out vec2 uv;
void main() { uv = place; gl_Position = to_target(vec4(place.x * 2.0 - 1.0, 1.0 - place.y * 2.0, 0.0, 1.0)); }
)";
static constexpr const char* FRAGMENT = R"(
in vec2 uv;
out vec4 color;
uniform sampler2D picture;
uniform vec4 tint;
void main() { color = texture(picture, uv) * tint; }
)";

/// A square that covers the whole target, with x to the right and y down.
static VertexArray& _square()
{
    // It is created at the first call and then shared by all tests, so OpenGL must have been
    // started before.
    static VertexArray square({8, {{0, 2, NumberFormat::FLOAT, 0}}});
    constexpr Vec2 CORNERS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    // Both triangles run counter-clockwise on the screen, which OpenGL takes as the front by
    // default. In the other order, Cull::BACK would remove them.
    constexpr std::uint16_t INDICES[] = {0, 3, 2, 0, 2, 1};
    square.set_vertices<Vec2>(CORNERS);
    square.set_indices(std::span<const std::uint16_t>(INDICES));
    return square;
}

static Color _pixel(const Image& image, int x, int y)
{
    const auto* p = image.at(x, y);
    // Tests compare these values exactly, so expected ones must be written as the same division,
    // such as 128 / 255.f.
    return {p[0] / 255.f, p[1] / 255.f, p[2] / 255.f, p[3] / 255.f};
}

/// Returns four pixels: red and half-transparent green above, blue and white below.
static Image _four_colors()
{
    Image image(2, 2);
    image.pixels = {255, 0, 0, 255, 0, 255, 0, 128, 0, 0, 255, 255, 255, 255, 255, 255};
    return image;
}

namespace {

// The TEST_P tests run once without and once with multisampling. The TEST_F tests share the set-up
// but run once, and must not call GetParam().
class Gpu : public testing::TestWithParam<int> {
    void SetUp() override { ASSERT_TRUE(gpu::start_off_screen()); }
};

}

INSTANTIATE_TEST_SUITE_P(Samples, Gpu, testing::Values(1, 4));

TEST_P(Gpu, PicturesAreNotFlippedByUploadAndDownload)
{
    // Creates the texture on another thread, as for decoded photos.
    std::shared_ptr<Texture> picture;
    std::thread([&] {
        picture = std::make_shared<Texture>(_four_colors(), TextureOptions{.is_smooth = false});
    }).join();
    Shader shader("four", VERTEX, FRAGMENT);
    shader.set("picture", picture);
    shader.set("tint", Color());
    // Setting a uniform that the shader lacks must do no harm.
    shader.set("unknown", 3);
    RenderTarget target({40, 20}, {.samples = GetParam()});
    gpu::draw_to(&target);
    gpu::clear({0, 0, 0, 0});
    // The target is 40 × 20, so each of the four colours covers 20 × 10 pixels. The scissor ends
    // at y = 15, in the middle of the lower row: y = 12 is drawn and y = 17 keeps the cleared
    // colour.
    gpu::apply({.cull = Cull::BACK, .scissor = Rect{{0, 0}, {40, 15}}});
    shader.use();
    _square().draw(0, 6);
    const Image image = target.read();
    EXPECT_EQ(_pixel(image, 5, 5), (Color{1, 0, 0, 1}));
    EXPECT_EQ(_pixel(image, 35, 5), (Color{0, 1, 0, 128 / 255.f}));
    EXPECT_EQ(_pixel(image, 5, 12), (Color{0, 0, 1, 1}));
    EXPECT_EQ(_pixel(image, 5, 17), (Color{0, 0, 0, 0})) << "outside the scissor";

    // Draws the result once more. It keeps its orientation.
    RenderTarget second({40, 20});
    gpu::draw_to(&second);
    shader.set("picture", target.texture());
    shader.use();
    _square().draw(0, 6);
    EXPECT_EQ(_pixel(second.read(), 5, 5), (Color{1, 0, 0, 1}));

    const unsigned name = picture->handle();
    // The shader was given another picture above. With a reference to this one left there, the
    // texture would not be deleted below.
    std::thread([&] { picture.reset(); }).join();
    // The other thread has no OpenGL context, so the deletion has to wait until this thread next
    // calls draw_to().
    EXPECT_TRUE(glIsTexture(name));
    gpu::draw_to(&second);
    EXPECT_FALSE(glIsTexture(name)) << "it was released on another thread, and is deleted here";
}

TEST_F(Gpu, ABrokenShaderIsLoggedAndDrawsMagenta)
{
    std::string heard;
    // The capture has to exist before the shader is built and used, or the error would be logged
    // unheard.
    const LogCapture capture([&](LogLevel, const std::string& line) { heard += line; });
    RenderTarget target({8, 8});
    gpu::draw_to(&target);
    gpu::apply({});
    Shader shader("glow_ring", VERTEX, "out vec4 color; void main() { color = shine; }");
    shader.use();
    _square().draw(0, 6);
    EXPECT_NE(heard.find("glow_ring"), std::string::npos);
    EXPECT_EQ(_pixel(target.read(), 4, 4), (Color{1, 0, 1, 1}));
}

TEST_F(Gpu, TheSoftwareDriverDestroysNoLockThatIsStillHeld)
{
    // Other drivers are skipped, as only this one concerns the test.
    if (std::string_view(reinterpret_cast<const char*>(glGetString(GL_RENDERER))).find("llvmpipe") == std::string::npos)
        GTEST_SKIP();
    const auto destroy = // as libraries find it
        reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_DEFAULT, "pthread_mutex_destroy"));
    pthread_mutex_t lock = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<bool> is_held = false, is_left = false;
    std::thread leaving([&] {
        pthread_mutex_lock(&lock);
        is_held = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        // This is set just before the unlock. If destroy() returns 0 and the flag is set, it has
        // waited for the lock instead of failing or destroying it early.
        is_left = true;
        pthread_mutex_unlock(&lock);
    });
    // Without this wait, destroy() could run before the thread has taken the lock, and nothing
    // would be tested.
    while (!is_held)
        std::this_thread::yield();
    EXPECT_EQ(destroy(&lock), 0);
    EXPECT_TRUE(is_left);
    leaving.join();
}

TEST_F(Gpu, AnUpdateBeyondTheEdgeIsClipped)
{
    Texture atlas(4, 4, {.format = PixelFormat::R8});
    const std::vector<std::uint8_t> glyph(9, 255);
    // The 3 × 3 block covers columns -1 to 1 and rows 2 to 4. Columns 0 and 1 of rows 2 and 3 lie
    // inside, which gives "##.." twice at the end of the expected text.
    atlas.update(glyph.data(), -1, 2, 3, 3);
    // This one lies wholly outside and must change nothing.
    atlas.update(glyph.data(), 9, 9, 3, 3);
    RenderTarget target({4, 4});
    gpu::draw_to(&target);
    gpu::apply({.blend = Blend::NONE});
    Shader shader("atlas", VERTEX,
        "in vec2 uv; out vec4 color; uniform sampler2D picture;"
        "void main() { color = vec4(texture(picture, uv).r, 0.0, 0.0, 1.0); }");
    // The pointer shares ownership with an empty one, so it deletes nothing. The atlas lives on
    // the stack and must outlast the shader, which its earlier declaration ensures.
    shader.set("picture", std::shared_ptr<Texture>(std::shared_ptr<Texture>(), &atlas));
    shader.use();
    _square().draw(0, 6);
    const Image image = target.read();
    std::string rows;
    for (int y = 0; y < 4; y++)
        for (int x = 0; x < 4; x++)
            rows += image.at(x, y)[0] ? '#' : '.';
    EXPECT_EQ(rows, "........##..##..");
}
