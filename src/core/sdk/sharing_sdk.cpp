/*
 * Puts the text and the link on the clipboard, one under the other, a frame after the call; the
 * subject isn't used.
 */
#include "core/sdk/sharing_sdk.h"

#include "engine/device/clipboard.h"

std::unique_ptr<SharingSdk> Sdk::sharing = std::make_unique<LocalSharing>();

Task<ShareResult> LocalSharing::Share(std::string, std::string text, std::string link)
{
    co_await NextFrame();
    Clipboard::Set(text + "\n" + link);
    co_return ShareResult{.name = "Copied", .target = "clipboard"};
}
