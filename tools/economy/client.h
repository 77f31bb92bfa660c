// A player of the service. It runs inside this program, so that his days pass as fast as they are computed.
#pragma once

#include "engine/json/json.h"
#include "rules/guild/guild_statue_data.h"
#include "rules/save/server_data.h"
#include "service/service.h"

class Client
{
public:
    explicit Client(const std::filesystem::path& folder);
    ~Client() { ServerData::SetCurrent(nullptr); }

    DateTime now;
    ServerData save;

    // False when the service refuses; then nothing has changed.
    bool Act(const std::string& action, const std::string& body = "{}");
    std::string result; // of the last one that was done, as JSON

    // Changes his save without an action.
    void Change(const std::function<void(ServerData&)>& edit);
    void FoundGuild(const GuildStatueData& collection);
    void MeetPartner(int mapId); // the match that he has entered begins

private:
    std::string Account(const std::string& call, const std::string& body = "{}");
    HttpReply Post(const std::string& path, const std::string& body);

    Service service;
    std::string token, key, id;
};
