/*
 * Holds which save is current, completes saves and lets the observer hear only of changes to the
 * current one. Check fills the account fields, has the parts check themselves and reports once at
 * the end. InitializeNewAccount sets the version, runs the same check and equips the goods it
 * finds. The current save is a bare pointer, so it must outlive its time as the current one.
 */
#include "rules/save/server_data.h"

#include "rules/main_ui_helper.h"
#include "rules/save/save_observer.h"
#include "rules/text/version_number.h"

#include <functional>
#include <stdexcept>
#include <unordered_set>

template void json_detail::DescribeRecord<ServerData>(void*, Members&);

namespace {

ServerData* current;
struct Nobody final : SaveObserver
{
} nobody;
SaveObserver* observer = &nobody;

} // namespace

void SaveObserver::Set(SaveObserver* newObserver)
{
    observer = newObserver ? newObserver : &nobody;
}

// Parts lie inside their save, so an address tells which save it is.
SaveObserver& SaveObserver::Of(const void* part)
{
    // std::less_equal orders even unrelated pointers, which the built-in operator does not
    // promise. The range is half open: current + 1 lies just past the save and is excluded.
    const std::less_equal<const void*> before;
    return current && before(current, part) && !before(current + 1, part) ? *observer : nobody;
}

void ServerData::SetCurrent(ServerData* save)
{
    current = save;
}

ServerData& ServerData::Current()
{
    // One shared object for the time without a current save. What is written to it stays there,
    // and the observer hears nothing of it.
    static ServerData none;
    return current ? *current : none;
}

bool ServerData::HasCurrent()
{
    return current != nullptr;
}

void ServerData::Check(DateTime now)
{
    // hasLan marks the player's own choice, so a language whose value is zero is not replaced once
    // chosen.
    if (lan == SystemLanguage{} && !hasLan)
        lan = deviceLanguage;
    if (join.empty())
        join = MainUiHelper::DateTimeToString(now);
    // Needed before QuestData.Check, which picks starting tiers by this version.
    if (Version_Join.empty())
        Version_Join = appVersion;

    SaveObserver::StarterGoods starterGoods;
    HeroData.Check();
    UnitData.Check();
    CostData.Check();
    starterGoods.weapon = ItemData.Check();
    QuestData.Check(now, *this);
    starterGoods.kelmir = KelmirData.Check();
    SaveObserver::Of(this).SaveChecked(*this, starterGoods);
}

void ServerData::InitializeNewAccount(DateTime now, std::string_view clientVersion)
{
    if (clientVersion.empty())
        throw std::invalid_argument("Client version is required. (clientVersion)");
    // Set before Check, which would otherwise fill an empty Version_Join with appVersion.
    Version_Join = Version = clientVersion;
    Check(now);
    ItemData.migrated_sortLv = true; // there are no old levels to move

    // The device equips starter goods only when its own check makes them.
    ::UserEquipped& equipped = UserEquipped.emplace();
    // front() needs a filled list, so this has to come after Check.
    equipped.EquipItem(ItemSort::MainWeapon, ItemData.l_items2.front().id);
    equipped.EquipKelmir(KelmirSort::Kelmir, KelmirData.l_h3.front().id);
}

void ServerData::SetLan(SystemLanguage language)
{
    lan = language;
    hasLan = true;
}

void ServerData::SetLocks(const std::vector<int64_t>& items, const std::vector<int64_t>& parts, bool areLocked)
{
    const auto set = [areLocked](std::vector<int64_t>& locks, const std::vector<int64_t>& ids, const auto& owned) {
        // The given ids are dropped first, then the owned ones return if locking, so no id is
        // doubled and unowned ones are not locked. With locks {1, 2}, ids {2, 3} and only 1 and 2
        // owned, locking gives {1, 2} and unlocking {1}.
        const std::unordered_set<int64_t> changed(ids.begin(), ids.end());
        std::erase_if(locks, [&](int64_t id) { return changed.contains(id); });
        for (const auto& one : owned)
            if (areLocked && changed.contains(one.id))
                locks.push_back(one.id);
    };
    set(ItemData.l_lock, items, ItemData.l_items2);
    set(KelmirData.l_lock, parts, KelmirData.l_h3);
}

bool ServerData::IsVersionEqualOrHigher(std::string_view version) const
{
    const auto joined = VersionNumber::Parse(Version_Join);
    const auto asked = VersionNumber::Parse(version);
    // False when either version cannot be parsed; such an account matches no starting tier and
    // begins at Challenger.
    return joined && asked && *joined >= *asked;
}
