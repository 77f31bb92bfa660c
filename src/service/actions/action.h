// Game actions: everything that a player does and that lasts. An action checks, charges, grants and counts on the
// player's save, or refuses, and then nothing has happened. It is one function in a file of its subject:
//
//     void LearnSkill(Player& player, int id)
//     {
//         player.Require(IsSkill(id));
//         player.Charge(RewardType::Gold, 100);
//         player.save.…
//     }
//     const Action learnSkill{"learnskill", &LearnSkill, "id"};
#pragma once

#include "rules/quests/acts.h"
#include "rules/save/server_data.h"
#include "service/service.h"

class Player
{
public:
    Player(Call& newCall, ServerData& newSave) : call(newCall), now(newCall.now), save(newSave) {}

    Call& call;
    const DateTime now;
    ServerData& save;

    void Require(bool isFulfilled, std::string detail = {}) const; // else the request is invalid
    bool MayFight(int mapId) const;             // there is such a map, and it is open to him; developers go anywhere
    void Charge(RewardType type, int64_t cost); // refuses when there is too little
    // Charge does it by itself. Refuses who was shown other prices, as those of older tables.
    void CheckPrices(bool areShown = true) const;
    void UseTimer(TimerType type, int most = 1); // refuses what was done as often as its period allows

    // Gives it, opening boxes, and notes what the player shall see. Counts and kinds are checked: nothing for others.
    void Grant(const Reward& reward);
    void Grant(const std::vector<Reward>& rewards);
    // Where a reward lets the player choose, he gets what he chose out of it. All else that he names is ignored.
    void GrantChosen(const std::vector<Reward>& rewards, std::vector<Reward> chosen);
    static bool CanGive(const Reward& reward); // to anybody: a box without a grade, say, holds nothing
    void GiveBackGold(int64_t count);          // which he had paid, and which counts once however often he pays it
    void Count(MissionType mission, int count = 1);

    // The newest presets that are known: what is worn in one of them is neither sold nor used up.
    const UserEquipped& Presets(const std::optional<UserEquipped>& sent) const;

    // ---- The answer
    std::vector<Reward> granted;
    void Show(const ItemData::Item& item); // as granted
    void Show(const Reward& reward);       // what can be counted: as one, whatever it came from
    std::string result;                    // JSON, in place of the granted rewards
    int etc = 0;
    bool hasRestByMail = false; // of diamonds beyond what he can hold
    // Whether his guild has got something: the game then asks it how it stands.
    bool hasContributed = false, hasCollected = false;

private:
    void Give(Reward reward);
    // Goods that come back by themselves: what has grown is held from now on, and the interval that runs goes on.
    int64_t StoreGrown(RewardType type);
};

class Action
{
public:
    using Handler = std::function<void(Player&)>;

    template <class Result, class... Parameters, class... Names>
    Action(std::string_view name, Result (*handle)(Player&, Parameters...), Names... names)
        : Action(name, [run = FromBody(handle, names...)](Player& player) { run(player, player.call.request.body); })
    {
    }
    Action(std::string_view name, Handler run);
};

// The same for OV, which keeps no save of its own: what a handler returns goes back with the goods that he has then.
class OVAction
{
public:
    template <class Result, class... Parameters, class... Names>
    OVAction(std::string_view path, Result (*handle)(Player&, Parameters...), Names... names)
    {
        Route(path, Route::Key, [run = FromBody(handle, names...)](Call& call) {
            Shared::RemoteResponse<Result> reply;
            reply.User = Change(call, [&](Player& player) {
                if constexpr (std::is_void_v<Result>)
                    run(player, call.request.body);
                else
                    reply.Result = run(player, call.request.body);
            });
            return Json::Write(reply);
        });
    }

private:
    static Shared::UserData Change(Call& call, const std::function<void(Player&)>& run);
};
