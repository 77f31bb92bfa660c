// What makes heroes, units, equipment, Kelmir parts and abilities grow.
#pragma once

#include "rules/items/item_types.h"
#include "rules/save/item_data.h"
#include "rules/save/kelmir_data.h"
#include "rules/units/unit_types.h"
#include "session/api/api.h"

namespace API {

// ---- Heroes and units

inline Task<ApiCallBack> LvUpHero(UnitType t)
{
    return TryRunOrvaneGameAction("lvuphero", JsonObject{{"type", t}});
}
inline Task<ApiCallBack> LvUpUnit(UnitType t)
{
    return TryRunOrvaneGameAction("lvupunit", JsonObject{{"type", t}});
}
inline Task<ApiCallBack> ResetAllUnitLv()
{
    return TryRunOrvaneGameAction("resetallunitlv");
}

// ---- Abilities

Task<ApiCallBack> LearnAbility(std::vector<std::pair<int, int>> list); // (id, type)
inline Task<ApiCallBack> ResetAbility()
{
    return TryRunOrvaneGameAction("resetability");
}

// ---- Equipment. What is sold or merged goes out with the presets, which keep what they hold, and with the items that
// are locked on this device.

Task<ApiCallBack> SellItem(std::vector<int64_t> ids);
Task<ApiCallBack> MergeItem(std::vector<int64_t> ids);
Task<ApiCallBack> MergeAll(ItemGrade highest);
// Refused at once, without a name, when a material is locked or equipped.
Task<ApiCallBack> AwakenWeapon(int64_t targetId, int expectedLevel, std::vector<int64_t> materialIds);
inline Task<ApiCallBack> RerollItem(int64_t id)
{
    return TryRunOrvaneGameAction("rerollitem", JsonObject{{"id", id}});
}
// First what it would become, which then waits in the save, and, if he likes it, the change.
inline Task<ApiCallBack> IssueRerollItemAD(int64_t id)
{
    return TryRunOrvaneGameAction("issuererollitemad", JsonObject{{"id", id}});
}
inline Task<ApiCallBack> RerollItemAD(int64_t id)
{
    return TryRunOrvaneGameAction("applyrerollitemad", JsonObject{{"id", id}});
}
inline Task<ApiCallBack> LvUpSort(ItemSort sort, int cnt)
{
    return TryRunOrvaneGameAction("lvupsort", JsonObject{{"sort", sort}, {"cnt", cnt}});
}
inline Task<ApiCallBack> RollBackSort(ItemSort sort)
{
    return TryRunOrvaneGameAction("rollbacksort", JsonObject{{"sort", sort}});
}
inline Task<ApiCallBack> MigrateSortLv() // from levels of items to those of their slots
{
    return TryRunOrvaneGameAction("migratesortlv");
}

// ---- Kelmir parts

Task<ApiCallBack> SellKelmir(std::vector<int64_t> ids);
inline Task<ApiCallBack> DrawKelmir(int cnt, bool isAd)
{
    return TryRunOrvaneGameAction("drawkelmir", JsonObject{{"cnt", cnt}, {"isAd", isAd}});
}
inline Task<ApiCallBack> LvUpKelmir(int64_t id)
{
    return TryRunOrvaneGameAction("lvupkelmir", JsonObject{{"id", id}});
}
inline Task<ApiCallBack> LvAccountUpKelmir(int64_t id, int up)
{
    return TryRunOrvaneGameAction("lvaccountupkelmir", JsonObject{{"id", id}, {"up", up}});
}
inline Task<ApiCallBack> RerollKelmir(int64_t id)
{
    return TryRunOrvaneGameAction("rerollkelmir", JsonObject{{"id", id}});
}
inline Task<ApiCallBack> IssueRerollKelmirAD(int64_t id)
{
    return TryRunOrvaneGameAction("issuererollkelmirad", JsonObject{{"id", id}});
}
inline Task<ApiCallBack> RerollKelmirAD(int64_t id)
{
    return TryRunOrvaneGameAction("applyrerollkelmirad", JsonObject{{"id", id}});
}

} // namespace API
