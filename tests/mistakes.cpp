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
