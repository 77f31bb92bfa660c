/*
 * Builds the bodies for abilities, selling, merging and awakening where a plain Operation wouldn't
 * do. The item actions go through WithPresets, so the service gets the equipment presets as they
 * are on this device along with the ids or grade. Only AwakenWeapon can end without a call.
 */
#include "session/api/growth_actions.h"

#include "core/local/local_saving.h"
#include "rules/shared/weapon_awakening.h"

#include <algorithm>

namespace {

JsonList ToList(const std::vector<int64_t>& ids)
{
    return JsonList(ids.begin(), ids.end());
}

// Reads the presets when the action is called, so changes that no start has sent yet go along too.
JsonObject WithPresets(JsonObject body)
{
    body.push_back({"userEquipped", API::ToJson(LocalSaving::GetEquipped())});
    return body;
}

} // namespace

Task<ApiCallBack> API::LearnAbility(std::vector<std::pair<int, int>> list)
{
    JsonList cells;
    // A pair of 12 and 1 becomes {"id": 12, "type": 1}; the order of the list is kept.
    for (const auto& [id, type] : list)
        cells.push_back(JsonObject{{"id", id}, {"type", type}});
    return TryRunOrvaneGameAction("learnability", JsonObject{{"list", cells}});
}

Task<ApiCallBack> API::SellItem(std::vector<int64_t> ids)
{
    return TryRunOrvaneGameAction("sellitem", WithPresets({{"ids", ToList(ids)}}));
}

Task<ApiCallBack> API::MergeItem(std::vector<int64_t> ids)
{
    return TryRunOrvaneGameAction("mergeitem", WithPresets({{"ids", ToList(ids)}}));
}

Task<ApiCallBack> API::MergeAll(ItemGrade highest)
{
    return TryRunOrvaneGameAction("mergeallitem", WithPresets({{"grade", highest}}));
}

Task<ApiCallBack> API::SellKelmir(std::vector<int64_t> ids)
{
    return TryRunOrvaneGameAction("sellkelmir", WithPresets({{"ids", ToList(ids)}}));
}

Task<ApiCallBack> API::AwakenWeapon(int64_t targetId, int expectedLevel, std::vector<int64_t> materialIds)
{
    // One material that is locked, or equipped in any preset and not just the current one, stops
    // the whole awakening. The caller then gets a failure with an empty errorName.
    const bool isKept = std::ranges::any_of(materialIds, [](int64_t id) {
        return ItemData::info().IsLocked(id) || LocalSaving::GetEquipped().IsItemEquippedAnyPreset(id);
    });
    if (isKept)
        co_return ApiCallBack();
    // The cost is worked out from the same expectedLevel that is sent, so the two agree within one
    // request.
    const JsonObject body =
        WithPresets({{"targetId", targetId},
                     {"expectedLevel", expectedLevel},
                     {"materialIds", ToList(materialIds)},
                     {"expectedScrollCost", Shared::WeaponAwakeningRule::ScrollCost(expectedLevel)}});
    co_return co_await TryRunOrvaneGameAction("awakenweapon", body);
}
