/*
 * Escapes text for HTML and answers a page request with the first reply whose status isn't 404.
 */
#include "server/base/pages.h"
#include "engine/base/text.h"
#include "server/base/back_end.h"

std::string escaped(std::string text)
{
    // "&" must come first, or the "&lt;" made from "<" would become "&amp;lt;".
    constexpr std::pair<const char*, const char*> SIGNS[] = {
        {"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}};
    for (const auto& [sign, name] : SIGNS)
        text = replaced(text, sign, name);
    return text;
}

Page page_of(BackEnd& back_end, const PageRequest& request)
{
    for (Pages* pages : back_end.all<Pages>())
        if (Page page = pages->answer(request); page.status != 404)
            return page;
    return {404, R"({"message":"not_found"})", "application/json"};
}
