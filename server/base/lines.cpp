/*
 * Keeps the open lines, by address in `_all` and by player in `_of_player`, and sends events to
 * them. Between `_hold` and the outermost `_release`, texts and the signals about closed lines
 * wait in `_held` and `_closed`. The lines themselves are opened and closed at once, so lookups
 * are up to date even during a call.
 */
#include "server/base/lines.h"
#include "server/base/back_end.h"

const std::vector<Line*>& Lines::of(const std::string& user_id) const
{
    static const std::vector<Line*> NONE;
    const auto found = _of_player.find(user_id);
    return found == _of_player.end() ? NONE : found->second;
}

SharedText Lines::event(std::string_view name, const Json& body)
{
    // The name is inserted without escaping, so it must not contain quotes or backslashes.
    return std::make_shared<const std::string>(fmt::format(R"({{"event":"{}","body":{}}})", name, to_text(body)));
}

void Lines::tell(Line& line, SharedText text)
{
    if (_holds > 0)
        _held.emplace_back(line, std::move(text));
    else
        line._wire->send(std::move(text));
}

void Lines::tell(const std::string& user_id, std::string_view name, const Json& body, std::string_view but_session)
{
    const auto& lines = of(user_id);
    if (lines.empty())
        return;
    const SharedText text = event(name, body);
    for (Line* line : lines)
        if (but_session.empty() || line->asker.session != but_session)
            tell(*line, text);
}

Line& Lines::open(Asker asker, std::shared_ptr<Wire> wire, std::string address)
{
    auto instance = std::make_unique<Line>(std::move(asker), std::move(wire), std::move(address));
    Line& line = *instance;
    _all.emplace(&line, std::move(instance));
    auto& lines = _of_player[line.asker.user_id];
    lines.push_back(&line);
    line.set_patience();
    // The line is registered by now, so listeners to `came` already find the player online.
    if (lines.size() == 1)
        came.emit(line.asker.user_id);
    else if (lines.size() > MOST_OF_PLAYER)
        close(*lines.front(), "too many sockets");
    return line;
}

void Lines::close(Line& line, std::string reason)
{
    const auto found = _all.find(&line);
    // A line that is already closed is ignored, even if closing its wire leads back here.
    if (found == _all.end())
        return;
    // `closed` keeps the line alive, as `line` is still used below and by the listeners.
    Closed closed{std::move(found->second)};
    _all.erase(found);
    line._wire->close(std::move(reason));
    auto& lines = _of_player[line.asker.user_id];
    std::erase(lines, &line);
    closed.was_last = lines.empty();
    if (closed.was_last)
        _of_player.erase(line.asker.user_id);
    if (_holds > 0)
        _closed.push_back(std::move(closed));
    else
        _note_closed(closed);
}

void Lines::_note_closed(const Closed& closed)
{
    closed.line->closed.emit();
    if (closed.was_last)
        went.emit(closed.line->asker.user_id);
}

void Lines::close_all(const std::function<bool(const Line&)>& applies, const std::string& reason)
{
    // Closing a line changes `_all` and may make listeners close others, so the lines are
    // collected first.
    std::vector<Weak<Line>> affected;
    for (const auto& [key, line] : _all)
        if (applies(*line))
            affected.emplace_back(*line);
    for (const Weak<Line>& line : affected)
        if (line)
            close(*line, reason);
}

std::size_t Lines::_hold()
{
    _holds++;
    return _held.size();
}

void Lines::_release(std::size_t held_before, bool has_succeeded)
{
    // If a call began with 2 texts held back and added a third, its failure drops only the third.
    if (!has_succeeded)
        _held.erase(_held.begin() + std::ptrdiff_t(held_before), _held.end());
    if (--_holds > 0)
        return;
    // The lists are emptied first, as sending and listeners may lead to new entries. Lines closed
    // in the meantime get no text.
    for (auto& [line, text] : std::exchange(_held, {}))
        if (_all.contains(line.get()))
            line->_wire->send(std::move(text));
    for (const Closed& closed : std::exchange(_closed, {}))
        _note_closed(closed);
}
