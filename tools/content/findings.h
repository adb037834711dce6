#pragma once
#include <fmt/format.h>
#include <string>
#include <vector>

/// What an author is told about the records, in sentences: faults must be mended, the rest may be meant.
class Findings {
public:
    template <class... Arguments> void fault(fmt::format_string<Arguments...> form, Arguments&&... arguments)
    {
        faults.push_back(fmt::format(form, std::forward<Arguments>(arguments)...));
    }
    template <class... Arguments> void doubt(fmt::format_string<Arguments...> form, Arguments&&... arguments)
    {
        doubts.push_back(fmt::format(form, std::forward<Arguments>(arguments)...));
    }

    std::vector<std::string> faults, doubts;
};

/// Something that is looked at, by whichever program holds its file: `static const ContentCheck CHECK(_check_skins);`
struct ContentCheck {
    explicit ContentCheck(void (*run)(Findings&));
};
