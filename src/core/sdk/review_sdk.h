// The store's own question whether the player likes the game. The program chooses a service at its start; until it
// does, a local one stands in, which has no store to ask for.
#pragma once

#include "engine/time/task.h"

#include <memory>

class ReviewSdk
{
public:
    virtual ~ReviewSdk() = default;

    virtual Task<bool> Request() = 0; // false: the store doesn't want to ask now
    virtual Task<> Launch() = 0;      // what Request has prepared, until the player is done with it
};

class LocalReview : public ReviewSdk
{
public:
    // For tests.
    bool hasStore = false;
    int asked = 0;

    Task<bool> Request() override;
    Task<> Launch() override;
};

namespace Sdk {

extern std::unique_ptr<ReviewSdk> review;

} // namespace Sdk
