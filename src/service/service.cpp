#include "service/service.h"

#include "engine/device/log.h"
#include "service/account/accounts.h"
#include "service/settings.h"

#include <map>

namespace {

std::map<std::string, Route::Handler, std::less<>>& Routes()
{
    static std::map<std::string, Route::Handler, std::less<>> routes;
    return routes;
}

std::vector<const char*>& Schemas()
{
    static std::vector<const char*> schemas;
    return schemas;
}

} // namespace

Schema::Schema(const char* statements)
{
    Schemas().push_back(statements);
}

Route::Route(std::string_view path, Handler handler)
{
    Routes().emplace(path, std::move(handler));
}

std::string Call::Header(std::string_view name) const
{
    const std::string* value = FindHeader(request.headers, name);
    return value ? *value : std::string();
}

DateTime ServerNow()
{
    return DateTime(DateTime::UtcNow().AddHours(9).Ticks());
}

Service::Service(const std::filesystem::path& file) : database(file)
{
    for (const char* statements : Schemas())
        database.Execute(statements);
}

HttpReply Service::Answer(const HttpRequest& request, DateTime now)
{
    Call call{.database = database, .request = request, .now = now};
    try {
        if (request.path.starts_with(Accounts::kPath))
            return Accounts::Answer(call);
        const auto route = Routes().find(request.path);
        if (route == Routes().end())
            return {.status = 404};
        const Settings settings = Settings::Load();
        if (settings.IsClosed())
            throw Refusal{Shared::OVErrors::ServerMaintenance};
        if (settings.IsTooOld(call.Header("Version")))
            throw Unauthorised{426};
        Database::Transaction transaction(database);
        call.userId = Accounts::FindByKey(call);
        std::string reply = route->second(call);
        transaction.Commit();
        if (call.onCommit)
            call.onCommit();
        return {.body = std::move(reply)};
    } catch (const Refusal& refusal) {
        Shared::RemoteResponse<> reply;
        reply.Code = refusal.code;
        if (!refusal.detail.empty())
            reply.Message = refusal.detail;
        return {.body = Json::Write(reply)};
    } catch (const Unauthorised& unauthorised) {
        return {.status = unauthorised.status};
    }
}
