// What a change of the signed-in player's save causes on his device: marks of new goods, and equipment. The game
// sets one observer. Saves that are not the current one (another player's, those the service works on) tell nobody.
#pragma once

#include "rules/units/unit_types.h"

#include <cstdint>
#include <optional>
#include <vector>

struct ServerData;

class SaveObserver
{
public:
    static void Set(SaveObserver* observer);
    static SaveObserver& Of(const void* part); // one that does nothing when nobody is to hear of this part's changes

    virtual void ItemAdded(int64_t /*id*/) {}
    virtual void ItemsRemoved(const std::vector<int64_t>& /*ids*/) {}
    virtual void KelmirAdded(int64_t /*id*/) {}
    virtual void KelmirsRemoved(const std::vector<int64_t>& /*ids*/) {}
    virtual void UnitAdded(UnitType) {}
    virtual void HeroAdded(UnitType) {}

    // Goods that a check gave to a player without any: to be equipped and not to be marked as new.
    struct StarterGoods
    {
        std::optional<int64_t> weapon;
        std::optional<int64_t> kelmir;
    };
    // After a whole check, so that the save is complete when it is read: equip the starter goods, then drop marks
    // and equipment of what the player no longer owns.
    virtual void SaveChecked(const ServerData& /*save*/, const StarterGoods&) {}

protected:
    ~SaveObserver() = default;
};
