/*
 * Turns an HTTP request into a reply. Route and Schema objects enter themselves in two
 * process-wide maps as they are constructed. The Service constructor runs the schema steps that
 * its file still lacks, so a schema registered later has no effect on it, while routes are looked
 * up at each request. Answer takes a request through its checks, runs the handler inside a
 * transaction, commits, and then runs what the handler left for after the commit.
 */
#include "service/service.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/time/loop.h"
#include "service/account/accounts.h"
#include "service/friends/presence.h"
#include "service/settings.h"
#include "service/storage.h"

#include <map>

namespace {

constexpr ptrdiff_t kMostRecords = 10'000; // per request: an empty one takes a hundred times its text's size in memory

struct Target
{
    Route::Handler handler;
    Route::Need need;
};

// A static inside a function exists from the first call on, so Route objects of other files can
// register before this file's own globals are constructed.
std::map<std::string, Target, std::less<>>& Routes()
{
    static std::map<std::string, Target, std::less<>> routes;
    return routes;
}

std::map<std::string, std::vector<Schema::Step>>& Schemas()
{
    static std::map<std::string, std::vector<Schema::Step>> schemas;
    return schemas;
}

// Runs only the steps beyond the stored count: with 1 stored and 3 known, steps[1] and steps[2]
// run, and 3 is stored. One transaction spans all subjects, so a step that throws leaves no count
// ahead of its tables.
void MakeTables(Database& database)
{
    database.Execute("CREATE TABLE IF NOT EXISTS schema (subject TEXT PRIMARY KEY, steps INTEGER NOT NULL)");
    Database::Transaction transaction(database);
    for (const auto& [subject, steps] : Schemas()) {
        const size_t done = database.Get<size_t>("SELECT steps FROM schema WHERE subject = ?", subject).value_or(0);
        if (done > steps.size()) // it would drop what it doesn't know
            throw std::runtime_error(Shared::kNewerRecords);
        for (size_t i = done; i < steps.size(); ++i)
            steps[i].run(database);
        if (done < steps.size())
            database.Do("INSERT OR REPLACE INTO schema VALUES (?, ?)", subject, steps.size());
    }
    transaction.Commit();
}

} // namespace

Schema::Schema(const char* subject, std::vector<Step> steps)
{
    // Two schemas of one name would share one count, and steps of the second would be skipped as
    // done.
    if (!Schemas().emplace(subject, std::move(steps)).second)
        throw std::logic_error(std::string("two schemas are called ") + subject);
}

Route::Route(std::string_view path, Need need, Handler handler)
{
    Routes().emplace(path, Target{std::move(handler), need});
}

std::string Call::Header(std::string_view name) const
{
    const std::string* value = FindHeader(request.headers, name);
    return value ? *value : std::string();
}

// In Answer the changes are already stored by now: a callback that throws skips those after it and
// fails the reply, but undoes nothing.
void Call::Committed() const
{
    for (const std::function<void()>& then : onCommit)
        then();
}

DateTime ServerNow()
{
    return ServerZone::FromUtc(DateTime::UtcNow()).AddDays(Settings::Load().days);
}

Service::Service(const std::filesystem::path& file) : database(file)
{
    MakeTables(database);
}

HttpReply Service::Answer(const HttpRequest& request, DateTime now)
{
    // Counts the raw text before any parsing, so brackets inside strings count as well.
    if (std::ranges::count_if(request.body, [](char c) { return c == '{' || c == '['; }) > kMostRecords)
        return {.status = 413};
    Call call{.database = database, .request = request, .now = now};
    try {
        // These calls pass by the checks and the transaction below, but what they throw is still
        // caught here.
        if (request.path.starts_with(Accounts::kPath))
            return Accounts::Answer(call);
        const auto* route = FindValue(Routes(), request.path);
        if (!route)
            return {.status = 404};
        const auto& [handler, need] = *route;
        // A copy, because a later Load may overwrite the object that it returns by reference.
        const Settings settings = Settings::Load();
        if (need != Route::Always && settings.IsClosed())
            throw Refusal{Shared::OVErrors::ServerMaintenance};
        if (need != Route::Always && settings.IsTooOld(call.Header("Version")))
            throw Unauthorised{426};
        Database::Transaction transaction(database);
        // On other routes userId stays empty, and the body may have 16,384 bytes at most.
        if (need == Route::Key) {
            call.userId = Accounts::FindByKey(call);
            Presence::Note(call);
        } else if (request.body.size() > kMostOfStrangers)
            return {.status = 413};
        std::string reply = handler(call);
        transaction.Commit();
        call.Committed();
        return {.body = std::move(reply)};
    } catch (const Refusal& refusal) {
        Shared::RemoteResponse<> reply;
        reply.Code = refusal.code;
        if (!refusal.detail.empty())
            reply.Message = refusal.detail;
        return {.body = Json::Write(reply)};
    } catch (const Unauthorised& unauthorised) {
        return {.status = unauthorised.status};
    } catch (const DatabaseError& fault) {
        // The service is told to quit, yet this request still fails by the rethrow.
        if (fault.IsDamage())
            Storage::EndDamaged(fault.what());
        throw;
    }
}
