/*
 * Answers Request from hasStore and counts the launches, each a frame later.
 */
#include "core/sdk/review_sdk.h"

std::unique_ptr<ReviewSdk> Sdk::review = std::make_unique<LocalReview>();

Task<bool> LocalReview::Request()
{
    co_await NextFrame();
    co_return hasStore;
}

Task<> LocalReview::Launch()
{
    co_await NextFrame();
    ++asked;
}
