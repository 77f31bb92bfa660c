/*
 * Turns what the matchmaking screens deal with into text: the reason of a failure into a message,
 * a region and a code into the code that players pass on, and a code into the name of a session.
 * BuildRoomCode and ParseRoomCode are counterparts that share one table of prefixes.
 * GetSessionName must give the same result in both games, as the name is what the room is asked
 * for by.
 */
#include "session/match/match_making_helper.h"

#include "core/popups/popup_common.h"
#include "engine/text/strings.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/guild/guild_cache.h"
#include "session/match/fusion_manager.h"

#include <array>

namespace {

constexpr size_t CODE_BODY_LENGTH = 4, kPrefixLength = 2;

// Each prefix has kPrefixLength digits, and the names are in lower case, as BuildRoomCode compares
// them that way. A region missing here gets codes without a prefix. Changing a prefix makes games
// with the old table read the code as another region or as none.
constexpr std::array<std::pair<std::string_view, std::string_view>, 17> REGION_PREFIX = {{{"11", "asia"},
                                                                                          {"12", "jp"},
                                                                                          {"13", "kr"},
                                                                                          {"14", "us"},
                                                                                          {"15", "usw"},
                                                                                          {"16", "eu"},
                                                                                          {"17", "sa"},
                                                                                          {"18", "in"},
                                                                                          {"19", "hk"},
                                                                                          {"21", "au"},
                                                                                          {"22", "cae"},
                                                                                          {"23", "tr"},
                                                                                          {"24", "uae"},
                                                                                          {"25", "za"},
                                                                                          {"26", "ru"},
                                                                                          {"27", "rue"},
                                                                                          {"28", "ussc"}}};

} // namespace

std::string MatchMakingHelper::GetFailMessage(ShutdownReason reason)
{
    switch (reason) {
    case ShutdownReason::IncompatibleConfiguration:
    case ShutdownReason::InvalidArguments:
        return Lan::Get("Str_MatchFail_Version");
    case ShutdownReason::GameClosed:
        return Lan::Get("Str_MatchFail_RoomClosed");
    case ShutdownReason::GameNotFound:
        return Lan::Get("Str_NoRoom_Detail");
    case ShutdownReason::MaxUsersReached:
        return Lan::Get("Str_MatchFail_Ccu");
    case ShutdownReason::InvalidRegion:
        return Lan::Get("Str_MatchFail_Region");
    case ShutdownReason::GameIsFull:
        return Lan::Get("Str_MatchFail_RoomFull");
    case ShutdownReason::InvalidAuthentication:
    case ShutdownReason::CustomAuthenticationFailed:
    case ShutdownReason::AuthenticationTicketExpired:
        return Lan::Get("Str_MatchFail_Auth");
    case ShutdownReason::ServiceTimeout:
    case ShutdownReason::ConnectionTimeout:
    case ShutdownReason::ConnectionRefused:
    case ShutdownReason::OperationTimeout:
        return Lan::Get("Str_MatchFail_Network");
    default:
        // Reasons without a text of their own are named in the message, so that a player can
        // report them.
        return Format(Lan::Get("Str_MatchFail_Unknown"), EnumName(reason));
    }
}

void MatchMakingHelper::ShowPopup(const std::string& message, std::function<void()> onConfirm)
{
    auto* dialog = Popup_Common::Tell(message);
    // Without a dialog `onConfirm` is dropped and not called.
    if (dialog && onConfirm)
        dialog->AddCallBack(std::move(onConfirm)); // the back key confirms, too
}

void MatchMakingHelper::ShowFailPopup(ShutdownReason reason, std::function<void()> onConfirm)
{
    ShowPopup(GetFailMessage(reason), std::move(onConfirm));
}

void MatchMakingHelper::ShowNoRoomPopup(std::function<void()> onConfirm)
{
    ShowPopup(Lan::Get("Str_NoRoom_Detail"), std::move(onConfirm));
}

void MatchMakingHelper::ShowNoRoomPopup_Guild(std::function<void()> onConfirm)
{
    ShowPopup(Lan::Get("Str_NoRoom_Guild"), std::move(onConfirm));
}

std::string MatchMakingHelper::BuildRoomCode(const std::string& region, const std::string& codeBody)
{
    // Whatever follows a slash is cut off; without a slash, find gives npos and substr keeps the
    // whole name. "EU/x" becomes "eu", and with the body "AB12" the code is "16AB12".
    const std::string name = ToLower(region.substr(0, region.find('/')));
    for (const auto& [prefix, known] : REGION_PREFIX)
        if (known == name)
            return std::string(prefix) + codeBody;
    // An unknown or empty region gives the bare body, which the other player's game looks for in
    // his own region.
    return codeBody;
}

MatchMakingHelper::RoomCode MatchMakingHelper::ParseRoomCode(std::string_view input)
{
    const std::string code(Trim(input));
    // The length decides first, so a bare body that happens to begin like a prefix, such as
    // "1612", is not split. "16AB12" gives "eu" and "AB12".
    if (code.size() == kPrefixLength + CODE_BODY_LENGTH)
        for (const auto& [prefix, region] : REGION_PREFIX)
            if (code.starts_with(prefix))
                return {std::string(region), code.substr(kPrefixLength)};
    // The region stays empty for a bare body. Six characters with an unknown prefix, such as
    // "99AB12", come back whole, and so does input of any other length.
    return {{}, code};
}

std::string MatchMakingHelper::GetSessionName(const std::string& roomType, const std::string& codeBody)
{
    // For the room type "a" and the body "AB12" the name is "qm_a_AB12". The room type keeps equal
    // codes of different types apart.
    if (roomType != FusionManager::kGuild)
        return "qm_" + roomType + "_" + codeBody;
    const GuildInfo* guild = GuildCache::Get();
    // The guild's id is part of the name, so the same code in two guilds leads to two rooms.
    // Without a known guild a fixed word takes its place.
    return "qm_" + roomType + "_" + (guild ? guild->inDate : "no_guild") + "_" + codeBody;
}
