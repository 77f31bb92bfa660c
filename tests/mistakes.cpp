// In every test program: what the game would only log as a mistake of its own code fails the test that caused it.
#include "engine/device/log.h"

#include <gtest/gtest.h>

namespace {

class Mistakes : public testing::Environment
{
public:
    void SetUp() override
    {
        Log::onMistake = [](const std::string& text) { ADD_FAILURE() << text; };
    }
};
const testing::Environment* const mistakes = testing::AddGlobalTestEnvironment(new Mistakes);

} // namespace

// Of the leak check at the program's end: it takes thread data of loaded libraries for its own record of them, and
// crashes. Nothing here needs that record.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0";
}

// SDL asks the desktop about itself, and the library that it asks with keeps a little for ever.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libdbus";
}
