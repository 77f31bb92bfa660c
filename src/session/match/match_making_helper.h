// What the screens of matchmaking share: room codes, which players pass on to each other, and why a match failed.
#pragma once

#include "rules/match/match_records.h"

#include <functional>
#include <string>

class MatchMakingHelper
{
public:
    static std::string GetFailMessage(ShutdownReason reason);
    static void ShowPopup(const std::string& message, std::function<void()> onConfirm = {});
    static void ShowFailPopup(ShutdownReason reason, std::function<void()> onConfirm = {});
    static void ShowNoRoomPopup(std::function<void()> onConfirm = {});
    static void ShowNoRoomPopup_Guild(std::function<void()> onConfirm = {});

    // A room's code has four characters. Two digits before them name the region where it was opened; without these the
    // room is looked for in the player's own region.
    struct RoomCode
    {
        std::string region, codeBody;
    };
    static std::string BuildRoomCode(const std::string& region, const std::string& codeBody);
    static RoomCode ParseRoomCode(std::string_view input);

    static std::string GetSessionName(const std::string& roomType, const std::string& codeBody);
};
