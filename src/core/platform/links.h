// The makers' pages, from settings/Settings.json. What is empty isn't offered to players.
#pragma once

#include "engine/json/record.h"

#include <map>

struct Links
{
    std::string storePage, supportMail, communityPage, privacyPage, termsPage;
    std::string shareLink;                           // to the game, for those who are invited
    std::map<std::string, std::string> updateVideos; // by language code
    RECORD(storePage, supportMail, communityPage, privacyPage, termsPage, shareLink, updateVideos);

    static Links& Get();
    static void Open(const std::string& address); // where no browser opens, the player gets the address to paste
    // Opens the player's mail program with a letter to the support, or copies its address.
    static void WriteToSupport(const std::string& subject, const std::string& body);
};
