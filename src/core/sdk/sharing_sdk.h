// How players tell others of the game: the device's window for sharing, and the store's for a review. The program
// chooses one at its start; until it does, a local one stands in: what is shared goes to the clipboard.
#pragma once

#include "engine/time/task.h"

#include <memory>
#include <string>

struct ShareResult
{
    std::string name;   // "Shared", "Copied" or what else happened
    std::string target; // the application that the player chose, where the device tells
};

class SharingSdk
{
public:
    virtual ~SharingSdk() = default;

    // Both answer once, in a later frame.
    virtual Task<ShareResult> Share(std::string subject, std::string text, std::string link) = 0;
    virtual Task<> AskForReview() = 0; // the store decides whether it shows its window, and doesn't tell
};

class LocalSharing : public SharingSdk
{
public:
    Task<ShareResult> Share(std::string subject, std::string text, std::string link) override;
    Task<> AskForReview() override;
};

namespace Sdk {

extern std::unique_ptr<SharingSdk> sharing;

} // namespace Sdk
