// Marks new goods, and keeps marks and equipment of this device in step with the signed-in player's save.
#pragma once

#include "rules/save/save_observer.h"

class SaveMarks final : public SaveObserver
{
public:
    void ItemAdded(int64_t id) override;
    void ItemsRemoved(const std::vector<int64_t>& ids) override;
    void KelmirAdded(int64_t id) override;
    void KelmirsRemoved(const std::vector<int64_t>& ids) override;
    void UnitAdded(UnitType t) override;
    void HeroAdded(UnitType t) override;
    void SaveChecked(const ServerData& save, const StarterGoods& starterGoods) override;
};
