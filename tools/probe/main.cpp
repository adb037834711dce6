#include "tools/probe/probe.h"
#include <iostream>

static std::map<std::string, Operation::Answer>& _operations()
{
    static std::map<std::string, Operation::Answer> all;
    return all;
}

Operation::Operation(const char* name, Answer answer)
{
    _operations()[name] = answer;
}

static Json _error(const std::string& why)
{
    return {{"error", why}};
}

static Json _answer(std::string_view line)
{
    const auto object = parse_json(line);
    if (!object || !object->is_object())
        return _error("a JSON object is expected");
    const auto operation = _operations().find(text_in(*object, "op"));
    if (operation == _operations().end())
        return _error("op: no such operation");
    Request request(*object);
    Json answer = operation->second(request);
    return request.refusal().empty() ? answer : _error(request.refusal());
}

// No valid request comes close to this length.
static constexpr std::size_t LONGEST_LINE = 1 << 16;

/// Returns false at the end of the input. Only the beginning of a line that is too long is kept.
static bool _read_line(std::string& line)
{
    line.clear();
    std::streambuf& input = *std::cin.rdbuf();
    for (int character; (character = input.sbumpc()) != EOF;) {
        if (character == '\n')
            return true;
        if (line.size() <= LONGEST_LINE)
            line += char(character);
    }
    return !line.empty();
}

/// Reads one JSON object per line, and answers each with another, calculated by the game's rules.
int main()
{
    std::ios::sync_with_stdio(false);
    for (std::string line; _read_line(line);) {
        const Json answer = line.size() > LONGEST_LINE ? _error("the line is too long") : _answer(line);
        std::cout << answer.dump() << std::endl;
    }
}
