#include "server/base/pages.h"
#include "server/base/back_end.h"

Page page_of(BackEnd& back_end, const PageRequest& request)
{
    Page page{404, R"({"message":"not_found"})", "application/json"};
    for (Pages* pages : back_end.all<Pages>())
        if (page = pages->answer(request); page.status != 404)
            break;
    return page;
}
