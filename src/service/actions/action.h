// Game actions: everything that a player does and that lasts. An action checks, charges, grants and counts on the
// player's save, or refuses, and then nothing has happened. It is one function in a file of its subject:
//
//     struct Learn { int id = 0; RECORD(id); };
//     void LearnSkill(Player& player, const Learn& body)
//     {
//         player.Require(IsSkill(body.id));
//         player.Charge(RewardType::Gold, 100);
//         player.save.…
//     }
//     const Action learnSkill{"learnskill", &LearnSkill};
#pragma once

#include "rules/save/server_data.h"
#include "service/service.h"

class Player
{
public:
    Player(Call& newCall, ServerData& newSave) : call(newCall), now(newCall.now), save(newSave) {}

    Call& call;
    const DateTime now;
    ServerData& save;

    void Require(bool isFulfilled, std::string detail = {}); // else the request is invalid
    void Charge(RewardType type, int64_t cost);              // refuses when there is too little

    // Gives it, opening boxes, and notes what the player shall see. Counts and kinds are checked: nothing for others.
    void Grant(const Reward& reward);
    void Count(MissionType mission, int count = 1);

    // ---- The answer
    std::vector<Reward> granted;
    std::string result; // JSON, in place of the granted rewards
    int etc = 0;

private:
    void Give(Reward reward);
};

class Action
{
public:
    using Handler = std::function<void(Player&)>;

    template <class Body>
    Action(std::string_view name, void (*run)(Player&, const Body&))
        : Action(name, Handler([run](Player& player) { run(player, Route::ReadBody<Body>(player.call.request.body)); }))
    {
    }
    Action(std::string_view name, Handler run);
};
