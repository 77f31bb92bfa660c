// What makes heroes, units, equipment, Kelmir parts and abilities grow.
#pragma once

#include "rules/items/item_types.h"
#include "rules/save/item_data.h"
#include "rules/save/kelmir_data.h"
#include "rules/units/unit_types.h"
#include "session/api/api.h"

namespace API {

// ---- Heroes and units

inline constexpr Operation<UnitType> LvUpHero{"lvuphero", "type"};
inline constexpr Operation<UnitType> LvUpUnit{"lvupunit", "type"};
inline constexpr Operation<> ResetAllUnitLv{"resetallunitlv"};

// ---- Abilities

Task<ApiCallBack> LearnAbility(std::vector<std::pair<int, int>> list); // (id, type)
inline constexpr Operation<> ResetAbility{"resetability"};

// ---- Equipment. Selling and merging also send the presets, so that the service spares what they hold.

Task<ApiCallBack> SellItem(std::vector<int64_t> ids);
Task<ApiCallBack> MergeItem(std::vector<int64_t> ids);
Task<ApiCallBack> MergeAll(ItemGrade highest);
// Fails without being sent when a material is locked or equipped.
Task<ApiCallBack> AwakenWeapon(int64_t targetId, int expectedLevel, std::vector<int64_t> materialIds);
inline constexpr Operation<int64_t, bool> LockItem{"lockitem", "id", "isLocked"}; // neither sold nor used up then
inline constexpr Operation<int64_t> RerollItem{"rerollitem", "id"};
// First the item as it would become, which then waits in the save; then, if the player likes it, the change.
inline constexpr Operation<int64_t> IssueRerollItemAD{"issuererollitemad", "id"};
inline constexpr Operation<int64_t> RerollItemAD{"applyrerollitemad", "id"};
inline constexpr Operation<ItemSort, int> LvUpSort{"lvupsort", "sort", "cnt"};
inline constexpr Operation<ItemSort> RollBackSort{"rollbacksort", "sort"};
inline constexpr Operation<> MigrateSortLv{"migratesortlv"}; // from levels of items to those of their slots

// ---- Kelmir parts

Task<ApiCallBack> SellKelmir(std::vector<int64_t> ids);
inline constexpr Operation<int64_t, bool> LockKelmir{"lockkelmir", "id", "isLocked"};
inline constexpr Operation<int, bool> DrawKelmir{"drawkelmir", "cnt", "isAd"};
inline constexpr Operation<int64_t> LvUpKelmir{"lvupkelmir", "id"};
inline constexpr Operation<int64_t, int> LvAccountUpKelmir{"lvaccountupkelmir", "id", "up"};
inline constexpr Operation<int64_t> RerollKelmir{"rerollkelmir", "id"};
inline constexpr Operation<int64_t> IssueRerollKelmirAD{"issuererollkelmirad", "id"};
inline constexpr Operation<int64_t> RerollKelmirAD{"applyrerollkelmirad", "id"};

} // namespace API
