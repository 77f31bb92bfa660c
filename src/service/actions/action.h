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
#include "rules/save/counter_types.h"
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
    // Refuses a player who was shown other prices, such as those of older tables. Charge calls it by itself.
    void CheckPrices(bool areShown = true) const;
    void UseTimer(TimerType type, int most = 1); // refuses more uses than `most` in a period

    // Gives the reward, opens it if it is a box, and notes what the player is shown. Impossible rewards give nothing.
    void Grant(const Reward& reward);
    void Grant(const std::vector<Reward>& rewards);
    // Where a reward lets the player choose, he gets what he chose out of it. All else that he names is ignored.
    void GrantChosen(const std::vector<Reward>& rewards, std::vector<Reward> chosen);
    static bool CanGive(const Reward& reward); // false when nobody can get it, as a box without a grade
    void GiveBackGold(int64_t count);          // what he had spent; the ranking of spending won't count it again
    void Count(MissionType mission, int count = 1);

    // The newest presets that are known: what is worn in one of them is neither sold nor used up.
    const UserEquipped& Presets(const std::optional<UserEquipped>& sent) const;

    // ---- The answer
    std::vector<Reward> granted;
    void Show(const ItemData::Item& item); // among the granted ones
    void Show(const Reward& reward);       // the same goods are added up
    std::string result;                    // JSON, in place of the granted rewards
    int etc = 0;
    bool hasRestByMail = false; // diamonds beyond the most he can hold
    // Whether the player's guild has got something: his game then asks for the guild's new totals or collection.
    bool hasContributed = false, hasCollected = false;

private:
    void Give(Reward reward);
    // For goods that come back with time: stores what has come so far, and lets the running interval go on.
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

// The same for OV, which keeps no save of its own: beside the result it gets the goods that the player has then.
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
