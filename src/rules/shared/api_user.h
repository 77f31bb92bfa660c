// One user's data and the services around it, as shared rules see them. Whoever builds an ApiUser keeps the services.
#pragma once

#include "rules/shared/replies.h"

#include <functional>
#include <string>
#include <vector>

namespace Shared {

class IErrorService
{
public:
    virtual ~IErrorService() = default;
    virtual void SetError(const OVError& error) = 0;
};

class IGuildService
{
public:
    virtual ~IGuildService() = default;
    // The change comes as a function over GuildData, so the implementation decides whether and
    // when it runs. Callers must not count on its side effects.
    virtual void UpdateData(const std::function<void(GuildData&)>& action) = 0;
};

class ILeaderboardService
{
public:
    virtual ~ILeaderboardService() = default;
    virtual void UpdateScore(const std::string& leaderboardId, int64_t score, const std::string& extraData) = 0;
};

class IMailService
{
public:
    virtual ~IMailService() = default;
    virtual void Send(const std::string& userId, const std::string& title, const std::vector<Item>& items) = 0;
    virtual void SendToMe(const std::string& title, const std::vector<Item>& items) = 0;
};

// Drops the action without calling it, so whatever the action would have set, captured variables
// included, stays as it was.
class NullGuildService : public IGuildService
{
public:
    void UpdateData(const std::function<void(GuildData&)>&) override {}
};

// Accepts mails and drops them with their items; the caller gets no sign that nothing was sent.
class NullMailService : public IMailService
{
public:
    void Send(const std::string&, const std::string&, const std::vector<Item>&) override {}
    void SendToMe(const std::string&, const std::vector<Item>&) override {}
};

// Holds references only, so the UserData must outlive it just as the services must. A copy works
// on the same user, and one ApiUser cannot be assigned to another.
class ApiUser
{
public:
    UserData& User;
    ILeaderboardService& UserLeaderboard;
    ILeaderboardService& GuildLeaderboard;
    IGuildService& Guild;
    IMailService& Mail;
    IErrorService& Error;

    // Moments at which rules may act; none does yet.
    void OnCreateUser() {}
    void OnSignIn() {}
    void OnCreateGuild() {}
    void OnChangeNickname(const std::string&) {}
    void OnRefreshDay() {}

    bool CanCreateGuild() const { return true; }
    // None is success, so any nickname passes.
    OVError CanChangeNickname(const std::string&) const { return OVErrors::None; }
    // Only builds the list: id "a" with count 3 gives one Item, and User stays unchanged.
    std::vector<Item> AddItem(const std::string& id, int count) const { return {{id, count}}; }
};

struct ApiFactory
{
    static ApiUser CreateUser(UserData& data, ILeaderboardService& userLeaderboard,
                              ILeaderboardService& guildLeaderboard, IGuildService& guild, IMailService& mail,
                              IErrorService& error)
    {
        // Fills the members in the order of their declaration. The two leaderboards have the same
        // type, so the compiler would not notice if they changed places.
        return {data, userLeaderboard, guildLeaderboard, guild, mail, error};
    }
};

} // namespace Shared
