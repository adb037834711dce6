#pragma once
#include <fmt/format.h>
#include <string>
#include <vector>

/// Messages about the records for their authors, in whole sentences. Faults must be corrected; the rest may be
/// intended.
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

/// Registers a check, which runs in every program that contains its file: `static const ContentCheck
/// CHECK(_check_skins);`
struct ContentCheck {
    explicit ContentCheck(void (*run)(Findings&));
};
