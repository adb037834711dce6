#include "engine/base/log.h"
#include <gtest/gtest.h>

namespace {

/// Makes a test fail if an error is logged, unless the test captures the log itself. Errors mean that an invariant is
/// broken, for example by an unknown item or icon, or an unreadable file of the game.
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

/// For the address sanitizer: the software driver sometimes doesn't free a shader at the end.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:_dri.so\nleak:libLLVM\n";
}
