/*
 * Makes, upgrades and removes parts, rolling their stats from the chart. AddKelmir sets type and
 * grade, lets the part's own Check roll whatever is unset, and puts it at the front of the list.
 * CheckExtraAbility is the shared last step of making, enhancing and rerolling: it tops the
 * abilities up to the points that the part may have.
 */
#include "rules/save/kelmir_data.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/save/save_observer.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_type.h"

#include <numeric>
#include <unordered_set>

namespace {

// One of the stats that '/' separates in a cell of the part's row.
StatType RandomStat(KelmirType t, std::string_view column)
{
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_Kelmir).Row(static_cast<int>(t));
    return static_cast<StatType>(row.Int(column, MainUiHelper::GetRandom(0, row.PartCount(column))));
}

} // namespace

float KelmirData::Kelmir::ExtraAbility::GetValue() const
{
    // Levels start at 0, so l + 1 is the multiplier: level 2 gives three times the base value.
    return KelmirHelper::GetExtraAbilityValue(m) * static_cast<float>(l + 1);
}

void KelmirData::Kelmir::Check(int accountLv)
{
    if (m == StatType::None)
        m = RandomStat(t, "MainStat");
    if (a_l == 0)
        a_l = accountLv;
    // The pick counts from 0; adding 1 keeps 0 free to mean not rolled yet.
    if (r == 0)
        r = MainUiHelper::Pick_Among_Possibility(KelmirHelper::GetSubStatRandValue()) + 1;
    CheckExtraAbility();
}

void KelmirData::Kelmir::CheckExtraAbility()
{
    // An ability is worth its level plus one, so levels 0 and 2 make 4 points. With 5 points to
    // give, an empty list gets three abilities at level 0, then two random level-ups.
    int points = std::accumulate(l_e.begin(), l_e.end(), 0, [](int sum, const auto& e) { return sum + e.l + 1; });
    for (const int total = KelmirHelper::GetCappedTotalAbilityCount(*this); points < total; ++points) {
        if (l_e.size() < kMostAbilities)
            l_e.push_back({RandomStat(t, "ExtraAbility"), 0});
        else
            ++PickOne(l_e).l;
    }
}

void KelmirData::Kelmir::LvUp()
{
    // The level rises first, since the points allowed are worked out from the part as it stands.
    ++l;
    CheckExtraAbility();
}

void KelmirData::Kelmir::Reroll()
{
    l_e.clear();
    CheckExtraAbility();
}

float KelmirData::Kelmir::GetMainStatValue() const
{
    return KelmirHelper::GetMainStatValue(*this);
}

KelmirData& KelmirData::info()
{
    return ServerData::Current().KelmirData;
}

std::optional<int64_t> KelmirData::Check()
{
    // Parts without a type go first, so a list of nothing else counts as empty and gets a starter.
    // Unlike the items' check, this looks at the list and not at seq.
    std::erase_if(l_h3, [](const Kelmir& part) { return part.t == KelmirType::None; });
    if (!l_h3.empty())
        return std::nullopt;
    return AddKelmir(KelmirType::Kelmir_1, KelmirGrade::Normal, 1).id;
}

KelmirData::Kelmir& KelmirData::AddKelmir(KelmirType t, KelmirGrade g, int accountLv)
{
    Kelmir part;
    part.id = seq++;
    part.t = t;
    part.g = g;
    part.Check(accountLv);
    // A part that goes into an empty list is not announced. For others the observer is called
    // before the insertion, when GetKelmir cannot find the id yet.
    if (!l_h3.empty())
        SaveObserver::Of(this).KelmirAdded(part.id);
    return *l_h3.insert(l_h3.begin(), std::move(part));
}

void KelmirData::RemoveKelmir(const std::vector<int64_t>& ids)
{
    const std::unordered_set<int64_t> removed(ids.begin(), ids.end()); // there may be tens of thousands
    std::erase_if(l_h3, [&](const Kelmir& part) { return removed.contains(part.id); });
    SaveObserver::Of(this).KelmirsRemoved(ids);
}
