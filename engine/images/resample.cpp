/*
 * Changes the size of pictures. `resized` lets `_taps` work out once per axis which old pixels
 * contribute to a new one and how much, then makes each new row in two steps: `_add_row` combines
 * the old rows into `sum`, and the columns of `sum` are combined into pixels. In between, colours
 * are multiplied by their opacity, which keeps transparent pixels from tinting their neighbours;
 * `_store` divides it out again. `halved` does without weights and calculates in integers.
 */
#include "engine/images/edit.h"
#include <numbers>

static float _sinc(float x)
{
    const float angle = x * std::numbers::pi_v<float>;
    return x == 0 ? 1 : std::sin(angle) / angle;
}

/// Returns the weight of a pixel at distance `x` from the sampled position.
static float _weight(Filter filter, float x)
{
    x = std::abs(x);
    switch (filter) {
    case Filter::BILINEAR:
        return std::max(1 - x, 0.f);
    case Filter::CUBIC:
        // Both polynomials reach 0 at distance 1, and the second one again at 2, so the curve has
        // no jumps. Between 1 and 2 it is negative (-0.0625 at 1.5), which sharpens edges but can
        // push sums out of range.
        return x < 1 ? (1.5f * x - 2.5f) * x * x + 1 : x < 2 ? ((-0.5f * x + 2.5f) * x - 4) * x + 2 : 0;
    case Filter::LANCZOS:
        return x < 3 ? _sinc(x) * _sinc(x / 3) : 0;
    }
    return 0;
}

namespace {

/// The pixels along one axis from which one new pixel is made.
struct Taps {
    int first = 0;
    std::vector<float> weights;
};

}

static std::vector<Taps> _taps(int from, int to, Filter filter)
{
    const float reach = filter == Filter::BILINEAR ? 1 : filter == Filter::CUBIC ? 2 : 3;
    const float scale = float(from) / float(to);
    // When shrinking, the filter is widened so that it covers all the old pixels that merge into a
    // new one. When enlarging, it keeps its normal width.
    const float stretch = std::max(scale, 1.f);
    std::vector<Taps> all;
    for (int i = 0; i < to; i++) {
        // Pixel centres lie at halves: from 4 pixels to 2, the first new one is centred at 0.5,
        // between the old pixels 0 and 1.
        const float center = (float(i) + 0.5f) * scale - 0.5f;
        Taps& taps = all.emplace_back();
        taps.first = std::max(int(std::ceil(center - reach * stretch)), 0);
        const int last = std::min(int(std::floor(center + reach * stretch)), from - 1);
        float sum = 0;
        for (int pixel = taps.first; pixel <= last; pixel++) {
            taps.weights.push_back(_weight(filter, (float(pixel) - center) / stretch));
            sum += taps.weights.back();
        }
        // Makes the weights add up to 1, also where the edge cuts some off. In the example above,
        // BILINEAR leaves 0.75, 0.75 and 0.25 for the pixels 0 to 2, which become 3/7, 3/7 and
        // 1/7. Otherwise the borders would get darker or more transparent.
        for (float& weight : taps.weights)
            weight /= sum;
    }
    return all;
}

/// Adds a row of pixels to `sum`, with colours multiplied by their opacity.
static void _add_row(std::vector<Vec4>& sum, const std::uint8_t* row, float weight)
{
    for (std::size_t x = 0; x < sum.size(); x++, row += 4) {
        const float opacity = row[3] * weight;
        const float share = opacity / 255;
        sum[x] += Vec4(row[0] * share, row[1] * share, row[2] * share, opacity);
    }
}

static void _store(std::uint8_t* pixel, const Vec4& color)
{
    const float opacity = std::clamp(color.w, 0.f, 255.f);
    // Divides by the unclamped opacity, because the colours carry the same overshoot. An opacity
    // of 0 or less gives black instead of a division by zero.
    const float scale = opacity > 0 ? 255 / color.w : 0;
    for (int c = 0; c < 3; c++)
        pixel[c] = std::uint8_t(std::clamp(color[c] * scale, 0.f, 255.f) + 0.5f);
    pixel[3] = std::uint8_t(opacity + 0.5f);
}

Image resized(const Image& image, int width, int height, Filter filter)
{
    if (image.is_empty() || width <= 0 || height <= 0)
        return {};
    if (width == image.width && height == image.height)
        return image;
    const auto across = _taps(image.width, width, filter);
    const auto down = _taps(image.height, height, filter);
    Image result(width, height);
    std::vector<Vec4> sum;
    for (int y = 0; y < height; y++) {
        const Taps& rows = down[std::size_t(y)];
        // One row as wide as the old picture, kept as floats: rounding or clamping only happens in
        // `_store`, after both steps.
        sum.assign(std::size_t(image.width), Vec4(0));
        for (std::size_t i = 0; i < rows.weights.size(); i++)
            _add_row(sum, image.at(0, rows.first + int(i)), rows.weights[i]);
        for (int x = 0; x < width; x++) {
            const Taps& pixels = across[std::size_t(x)];
            Vec4 color(0);
            for (std::size_t i = 0; i < pixels.weights.size(); i++)
                color += sum[std::size_t(pixels.first) + i] * pixels.weights[i];
            _store(result.at(x, y), color);
        }
    }
    return result;
}

Image halved(const Image& image)
{
    // With an odd size the last column or row is dropped: 5 becomes 2. A side of 1 gives an empty
    // picture.
    Image result(image.width / 2, image.height / 2);
    for (int y = 0; y < result.height; y++)
        for (int x = 0; x < result.width; x++) {
            const std::uint8_t* upper = image.at(2 * x, 2 * y);
            const std::uint8_t* lower = image.at(2 * x, 2 * y + 1);
            const int opacity = upper[3] + upper[7] + lower[3] + lower[7];
            std::uint8_t* pixel = result.at(x, y);
            // Weighted by opacity: one opaque pixel of level 255 among three transparent ones
            // gives 255 * 255 / 255 = 255, with an opacity of 64. If all four are transparent, the
            // colour stays 0 and nothing is divided.
            for (int c = 0; c < 3 && opacity; c++) {
                const int sum =
                    upper[c] * upper[3] + upper[c + 4] * upper[7] + lower[c] * lower[3] + lower[c + 4] * lower[7];
                pixel[c] = std::uint8_t((sum + opacity / 2) / opacity);
            }
            pixel[3] = std::uint8_t((opacity + 2) / 4);
        }
    return result;
}
