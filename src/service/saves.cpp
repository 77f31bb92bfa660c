#include "service/saves.h"

#include "engine/device/log.h"

using Shared::UserBlobResult;

namespace {

const Schema schema{R"(
    CREATE TABLE IF NOT EXISTS save (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        data TEXT NOT NULL
    ))"};

constexpr size_t kLargestSave = 4 << 20;

// ---- Calls

struct SignIn
{
    std::string userId, accessKey;
    RECORD_ANY_CASE(userId, accessKey);
};

// The key in the headers has told who signs in; what the body says must not differ.
Shared::BackndSignInResult SignInBacknd(Call& call, const SignIn& body)
{
    if (body.userId != call.userId)
        throw Unauthorised();
    return {};
}
const Route signIn{"/user/signinbacknd", &SignInBacknd};

UserBlobResult EnsureUserData(Call& call, const NoBody&)
{
    Saves::Open save(call);
    const bool isNew = !save;
    if (isNew)
        save.Create();
    std::string text = isNew ? save.Write() : Json::Write(*save);
    return {.UpdateCount = save->updateCount, .Data = std::move(text), .IsNewUser = isNew};
}
const Route ensure{"/user/ensureuserdata", &EnsureUserData};

UserBlobResult Load(Call& call, const NoBody&)
{
    const Saves::Open save(call);
    if (!save)
        return {.UpdateCount = 0, .Data = {}, .IsNewUser = true};
    return {.UpdateCount = save->updateCount, .Data = Json::Write(*save), .IsNewUser = false};
}
const Route load{"/user/load", &Load};

struct Device
{
    std::string DeviceName, DeviceModel, Language, Version, Platform;
    RECORD_ANY_CASE(DeviceName, DeviceModel, Language, Version, Platform);
};
void LogLogin(Call& call, const Device& device)
{
    Log::Info("{} signed in with version {}", call.userId, device.Version);
}
const Route logLogin{"/user/loglogin", &LogLogin};

void SyncProfile(Call&, const NoBody&) {} // the account knows the nickname already
const Route syncProfile{"/user/syncbackndprofile", &SyncProfile};

} // namespace

Saves::Open::Open(Call& newCall) : call(newCall)
{
    const auto row = call.database.First<std::string>("SELECT data FROM save WHERE user = ?", call.userId);
    if (!row)
        return;
    data = std::make_unique<ServerData>();
    std::string error;
    if (Json::Read(std::get<0>(*row), *data, &error) != JsonRead::Done)
        throw std::runtime_error("The save of " + call.userId + " cannot be read: " + error);
    ServerData::SetCurrent(data.get());
    data->Check(call.now);
    if (Quests::WeeklyRank& week = data->QuestData.weeklyRank; week.GetLeftTime(call.now).ticks < 0)
        week.ResetWeek(call.now);
}

Saves::Open::~Open()
{
    ServerData::SetCurrent(nullptr);
}

void Saves::Open::Create()
{
    data = std::make_unique<ServerData>();
    ServerData::SetCurrent(data.get());
    data->InitializeNewAccount(call.now, call.Header("Version"));
}

std::string Saves::Open::Write()
{
    ++data->updateCount;
    std::string text = Json::Write(*data);
    if (text.size() > kLargestSave)
        throw Refusal{Shared::OVErrors::UserDataTooLarge};
    call.database.Do("INSERT OR REPLACE INTO save (user, data) VALUES (?, ?)", call.userId, text);
    return text;
}
