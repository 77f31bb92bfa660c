// API: everything that a player does and that lasts. Each operation asks the service for one game action, by its name;
// the service decides, changes the save and sends it back whole, and the client has it before the operation returns.
//
//     const ApiCallBack done = co_await API::LvUpHero(hero);
//     if (!API::TellFailure(done))
//         ShopHelper::ShowRewardPopup(done.listRewards);
//
// Operations stand in the file of their subject beside this one; most only say what the player chose, in one line:
//     inline constexpr Operation<ItemSort, int> LvUpSort{"lvupsort", "sort", "cnt"};
#pragma once

#include "engine/time/task.h"
#include "rules/shop/reward.h"

#include <array>
#include <string>
#include <vector>

struct ApiCallBack
{
    bool success = false;    // the service did it, and the new save is there
    bool isRefused = false;  // the service answered no: asked again at once, it would say the same
    std::string errorName{}; // why not; "BackndProofFailed" with a success: the guild gets its part later
    std::vector<Reward> listRewards{};
    int etc = 0;
    std::vector<int> list{}; // meaning depends on the action
    std::string result{};    // the action's own, as JSON, where it isn't a list of rewards
    std::string path{};      // the action's name
};

namespace API {

// Sends a game action; all of them go this way. The service takes prices and goods from its own tables, so the body
// only says what the player chose, by the names that the service gives it.
Task<ApiCallBack> TryRunOrvaneGameAction(std::string path, JsonValue body = JsonObject());

// The same for an action with a result of its own: none when it failed or brought none.
template <class T>
Task<std::optional<T>> RunFor(std::string path, JsonValue body = JsonObject());

template <class T>
JsonValue ToJson(const T& record); // for the body of a call

using Chosen = std::vector<Reward>; // rewards, with what the player has chosen out of them

template <class... Choices>
class Operation
{
public:
    template <class... Names>
    constexpr explicit Operation(const char* newPath, Names... newNames) : path(newPath), names{newNames...}
    {
        static_assert(sizeof...(Names) == sizeof...(Choices));
    }
    Task<ApiCallBack> operator()(Choices... choices) const;

private:
    const char* path;
    std::array<const char*, sizeof...(Choices)> names; // of the body's members
};

bool TellFailure(const ApiCallBack& done); // if it failed, tells the player why; true then

void ShowNewPrices(); // opens the lobby anew, with the tables that have changed

// An action was refused as the save here was older than the service's, as after a lost answer. The save has been
// fetched anew since, so the action may be tried again.
bool IsUpdateCountMismatch(std::string_view errorName);
Task<bool> RefreshOrvaneUserData();

} // namespace API

// ---------------------------------------------------------------------------------------------------------------------

#include "engine/json/json.h"

template <class T>
JsonValue API::ToJson(const T& record)
{
    return Json::Parse<JsonValue>(Json::Write(record)).value_or(JsonValue());
}

template <class... Choices>
Task<ApiCallBack> API::Operation<Choices...>::operator()(Choices... choices) const
{
    JsonObject body;
    [[maybe_unused]] auto name = names.begin(); // some choose nothing
    (body.push_back({*name++, ToJson(choices)}), ...);
    return TryRunOrvaneGameAction(path, std::move(body));
}

template <class T>
Task<std::optional<T>> API::RunFor(std::string path, JsonValue body)
{
    const ApiCallBack done = co_await TryRunOrvaneGameAction(std::move(path), std::move(body));
    co_return done.success ? Json::Parse<T>(done.result) : std::nullopt;
}
