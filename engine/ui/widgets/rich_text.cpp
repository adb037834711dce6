#include "engine/ui/widgets/rich_text.h"
#include "engine/base/text.h"
#include "engine/ui/draw/canvas.h"

/// A stretch of one run on one line.
struct RichText::Piece {
    std::string text;
    const TextRun* run;
    float x = 0;
    int line = 0;
};

RichText::RichText(std::string variation)
{
    set_variation(std::move(variation));
}

void RichText::append(TextRun run)
{
    _runs.push_back(std::move(run));
    content_changed();
    queue_redraw();
}

void RichText::clear()
{
    _runs.clear();
    content_changed();
    queue_redraw();
}

std::string RichText::plain_text() const
{
    std::string text;
    for (const TextRun& run : _runs)
        text += run.text;
    return text;
}

bool RichText::has_visible_text() const
{
    return !trimmed(plain_text()).empty();
}

void RichText::set_text_align(HorizontalAlign align)
{
    _align = align;
    queue_redraw();
}

Font RichText::_font(const TextRun& run) const
{
    Font font = theme_font("text");
    font.bold |= run.is_bold;
    return font;
}

/// How many bytes at the start of `text` belong to the word before it: a blank, or a mark before which French sets one
/// and which yet begins no line.
static std::size_t _clinging(std::string_view text)
{
    constexpr std::string_view CLINGING[] = {" ", ":", ";", "!", "?", "»"};
    const auto* mark = std::ranges::find_if(CLINGING, [&](std::string_view one) { return text.starts_with(one); });
    return mark == std::end(CLINGING) ? 0 : mark->size();
}

/// Breaks the runs into pieces that fit, word by word; gives the number of lines.
int RichText::_set(float width, std::vector<Piece>& pieces) const
{
    const float text_size = theme_number("text_size");
    float x = 0;
    int line = 0;
    for (const TextRun& run : _runs) {
        const std::string text = shown(run.text);
        const Font font = _font(run);
        for (std::size_t at = 0; at < text.size();) {
            if (text[at] == '\n') {
                x = 0;
                line++;
                at++;
                continue;
            }
            std::size_t end = std::min(text.find_first_of(" \n", at), text.size());
            while (const std::size_t more = _clinging(std::string_view(text).substr(end)))
                end += more;
            const std::string word = text.substr(at, end - at);
            const float seen = ::text_size(trimmed(word), font, text_size).x;
            if (x > 0 && x + seen > width) {
                x = 0;
                line++;
            }
            const bool goes_on = !pieces.empty() && pieces.back().run == &run && pieces.back().line == line && x > 0;
            if (goes_on)
                pieces.back().text += word;
            else
                pieces.push_back({word, &run, x, line});
            x = pieces.back().x + ::text_size(pieces.back().text, font, text_size).x;
            at = end;
        }
    }
    return _runs.empty() ? 0 : line + 1;
}

float RichText::content_natural_width() const
{
    std::vector<Piece> pieces;
    _set(1e6f, pieces);
    float widest = 0;
    for (const Piece& piece : pieces)
        widest = std::max(widest, piece.x + text_size(piece.text, _font(*piece.run), theme_number("text_size")).x);
    return std::ceil(widest);
}

float RichText::content_height(float width) const
{
    std::vector<Piece> pieces;
    return std::ceil(float(_set(width, pieces)) * _line_height());
}

float RichText::_line_height() const
{
    return text_line_height(theme_font("text"), theme_number("text_size")) + theme_number("line_spacing");
}

void RichText::draw(Canvas& canvas)
{
    std::vector<Piece> pieces;
    _set(size().x, pieces);
    const float text_size = theme_number("text_size");
    const float ascent = text_ascent(theme_font("text"), text_size);
    for (std::size_t i = 0; i < pieces.size(); i++) {
        const Piece& piece = pieces[i];
        // The last piece of the line tells how much room is left there.
        std::size_t last = i;
        while (last + 1 < pieces.size() && pieces[last + 1].line == piece.line)
            last++;
        const float end = pieces[last].x + ::text_size(pieces[last].text, _font(*pieces[last].run), text_size).x;
        const float free = std::max(0.0f, size().x - end);
        const float indent = _align == HorizontalAlign::LEFT ? 0 : _align == HorizontalAlign::CENTER ? free / 2 : free;
        canvas.text(piece.text, {piece.x + indent, float(piece.line) * _line_height() + ascent}, _font(*piece.run),
            text_size, piece.run->color.value_or(theme_color("text")));
    }
}
