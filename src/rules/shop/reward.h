// One granted good or currency amount, as saves, server replies and charts carry it.
#pragma once

#include "engine/json/record.h"
#include "rules/shop/reward_type.h"
#include "rules/sprite_name.h"

#include <string>
#include <string_view>
#include <vector>

struct Reward
{
    RewardType t{};
    int id = 0; // what it is, by kind: item, unit, part or skin type, a grade, a slot
    int e = 0;  // by kind: item or part grade
    int e2 = 0; // parts: level - 1
    int e3 = 0; // parts: sub-stat roll
    int64_t c = 0;
    std::string data{}; // JSON of a whole item that the reward carries
    RECORD(t, id, e, e2, e3, c, data);

    bool operator==(const Reward&) const = default;

    static Reward GetReward(RewardType t, int64_t count, int id, int id2, int id3, int id4);
    // type/count/id/e/e2/e3: type and count are required, missing parts are -1. Throws on anything else.
    static Reward GetReward(std::string_view parser);

    // The same goods together, in the order in which they first come.
    static std::vector<Reward> Combine(const std::vector<Reward>& portions);

    bool IsGone() const; // no table has it: it comes from an older or newer version of them

    // What a player sees of it.
    SpriteName GetIcon() const;
    std::string GetName() const;
    std::string GetTag() const; // its category
    std::string GetExplain() const;
    std::string GetGetString() const; // where to get it; empty where nothing is to be said
};
