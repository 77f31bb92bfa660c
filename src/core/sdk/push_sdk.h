// Messages that reach the player while the game is closed: the device's permission to show them, and the service that
// sends them. The program chooses one at its start; until it does, a local one stands in, which allows everything and
// never sends.
#pragma once

#include "engine/time/task.h"

#include <memory>
#include <set>
#include <string>

// Tasks answer in a later frame and throw what went wrong.
class PushSdk
{
public:
    virtual ~PushSdk() = default;

    virtual bool IsAllowed() = 0;              // by the device, to show notifications
    virtual Task<bool> AskForPermission() = 0; // the player, where the device wants it; his answer
    virtual bool HasSettings() = 0;            // the device has a page for this game's notifications
    virtual void OpenSettings() = 0;

    virtual Task<std::string> Token() = 0; // the address of this device
    virtual Task<> Subscribe(std::string topic) = 0;
    virtual Task<> Unsubscribe(std::string topic) = 0;
};

class LocalPush : public PushSdk
{
public:
    // For tests.
    bool isAllowed = true;
    bool hasSettings = false;
    bool fails = false;
    std::set<std::string> topics;

    bool IsAllowed() override { return isAllowed; }
    Task<bool> AskForPermission() override;
    bool HasSettings() override { return hasSettings; }
    void OpenSettings() override;
    Task<std::string> Token() override;
    Task<> Subscribe(std::string topic) override;
    Task<> Unsubscribe(std::string topic) override;

private:
    Task<> Reach(); // the service, a frame later
};

namespace Sdk {

extern std::unique_ptr<PushSdk> push;

} // namespace Sdk
