#include "engine/base/log.h"
#include <gtest/gtest.h>

namespace {

/// Errors in the log tell of broken invariants: a look or an icon that nobody knows, a file of the game's own that
/// cannot be read. A test in which there is one fails, unless it captures the log itself.
class ErrorsFail : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override
    {
        _capture = std::make_unique<LogCapture>([](LogLevel level, const std::string& line) {
            if (level == LogLevel::ERROR)
                ADD_FAILURE() << line;
            else
                fmt::print(stderr, "{}\n", line);
        });
    }
    void OnTestEnd(const testing::TestInfo&) override { _capture.reset(); }

    std::unique_ptr<LogCapture> _capture;
};

}

[[maybe_unused]] static const bool IS_WATCHING =
    (testing::UnitTest::GetInstance()->listeners().Append(new ErrorsFail), true);

/// For the address sanitizer: the software driver now and then keeps a shader to itself when a program ends.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:_dri.so\nleak:libLLVM\n";
}
