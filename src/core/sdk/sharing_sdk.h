// How players tell others of the game: the device's window for sharing. The program chooses one at its start;
// until it does, a local one stands in: what is shared goes to the clipboard.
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

    // Answers once, in a later frame.
    virtual Task<ShareResult> Share(std::string subject, std::string text, std::string link) = 0;
};

class LocalSharing : public SharingSdk
{
public:
    Task<ShareResult> Share(std::string subject, std::string text, std::string link) override;
};

namespace Sdk {

extern std::unique_ptr<SharingSdk> sharing;

} // namespace Sdk
