// What the player has built up outside battles, as the stats that a battle begins with.
#include "engine/device/log.h"
#include "engine/lists.h"
#include "rules/charts/chart_table.h"
#include "rules/guild/guild_rules.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/stats/loadout.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

class Calculation
{
public:
    explicit Calculation(const Loadout& newLoadout) : loadout(newLoadout) {}

    std::vector<Stat> Run()
    {
        AddHero();
        AddUnits();
        AddItems();
        ForEach(loadout.l_ab, [this](const HeroData::Ability& ability) {
            AddGlobal(ability.GetStatType(), {ability.GetValue()}, {ability.GetEtc()});
        });
        AddUnions();
        AddKelmir();
        AddGuild();
        return std::move(stats);
    }

private:
    // A save may name what a newer table no longer has. That costs its own bonus and none of the others.
    template <class Source, class Count>
    static void ForEach(const std::vector<Source>& sources, Count count)
    {
        for (const Source& source : sources)
            try {
                count(source);
            } catch (const ChartError& missing) {
                Log::Error("a bonus is lost: {}", missing.what());
            }
    }

    void Add(Stat stat)
    {
        if (stat.statType != StatType::None)
            stats.push_back(std::move(stat));
    }
    void Add(std::vector<Stat> more)
    {
        for (Stat& stat : more)
            Add(std::move(stat));
    }
    // An in-grade stat keeps the grade that it is for.
    void AddFor(int id, Stat stat)
    {
        if (!IsInGradeUnitStat(stat.statType))
            stat.id = id;
        Add(std::move(stat));
    }
    void AddGlobal(StatType type, std::vector<float> values, std::vector<int> etc = {})
    {
        Add(Stat(type, Stat::STAT_GLOBAL, std::move(values), std::move(etc)));
    }

    void AddHero()
    {
        constexpr auto kLevels = UnitHelper::GetExtraAbilityNeedLv_Hero();
        const std::vector<Stat>& abilities = UnitHelper::GetExtraAbility(loadout._hero.t);
        for (size_t i = 0; i < kLevels.size(); ++i)
            if (loadout._hero.l >= kLevels[i])
                Add(abilities[i]);
        ForEach(std::vector{loadout.skinID}, [this](int skin) { Add(HeroHelper::GetSkinEquippedStats(skin)); });
        ForEach(loadout.allSkins, [this](int skin) { Add(HeroHelper::GetSkinPossessStats(skin)); });
    }

    // The lines of those that the hero brings, beside his deck, merge like all others.
    std::vector<UnitData::Unit> Units() const
    {
        std::vector<UnitData::Unit> units = loadout.l_units;
        for (const Stat& stat : stats)
            if (stat.statType == StatType::Selectable_Unit_Without_Equip)
                for (const UnitType member :
                     UnitHelper::GetAllNormalMergeUnits(static_cast<UnitType>(static_cast<int>(stat.l_value.at(0)))))
                    if (!Contains(units, member, &UnitData::Unit::t))
                        units.push_back({member, loadout.GetUnitLv(member), 0});
        return units;
    }

    void AddUnits()
    {
        ForEach(Units(), [this](const UnitData::Unit& unit) {
            constexpr auto kLevels = UnitHelper::GetExtraAbilityNeedLv_Unit();
            const std::vector<Stat>& abilities = UnitHelper::GetExtraAbility(unit.t);
            for (size_t i = 0; i < kLevels.size(); ++i)
                if (unit.l >= kLevels[i])
                    AddFor(static_cast<int>(unit.t), abilities[i]);
        });
    }

    void AddItems()
    {
        ForEach(loadout.l_items, [this](const ItemData::Item& item) {
            const ItemSort sort = ItemHelper::GetItemSort(item.t);
            if (sort != ItemSort::MainWeapon) {
                const int lv = std::min(loadout.GetSortLv(sort), ItemHelper::GetMaxLv(item.g));
                const auto [type, value] = ItemHelper::GetMainOption(item.t, item.g, lv);
                AddGlobal(type, {value});
            }
            for (Stat& stat : ItemHelper::GetSubOptions(item)) {
                if (stat.statType == StatType::Hero_Earthquake) // a synergy may bring one with an interval of its own
                    stat.id = static_cast<int>(item.t);
                Add(std::move(stat));
            }
            constexpr int kFirst = 1'000'000; // a fighter or rule of the same number would replace its abilities
            for (Stat& stat : item.GetExtraAbilities())
                AddFor(kFirst + static_cast<int>(item.t), std::move(stat));
        });
    }

    void AddUnions()
    {
        // The bonus to one kind of unit is the hero's own, all others are everybody's.
        const auto add = [this](StatType type, UnitType hero, std::vector<float> values) {
            const int id = type == StatType::Start_Unit_Bonus ? static_cast<int>(hero) : Stat::STAT_GLOBAL;
            Add(Stat(type, id, std::move(values)));
        };
        ForEach(loadout.l_union, [add](const Loadout::Union& entry) {
            add(HeroHelper::GetUnionStatType(entry.hero), entry.hero,
                HeroHelper::GetUnionValueList(entry.hero, entry.grade));
            if (entry.grade + 1 == HeroHelper::UNION_MAX)
                add(HeroHelper::GetUnionSSBonusStatType(entry.hero), entry.hero,
                    {HeroHelper::GetUnionSSBonusValue(entry.hero)});
        });
        // Owned heroes strengthen everybody in every battle, also where none of them is brought.
        if (const int percent = HeroData::info().GetUnionGlobalDmgPer(); percent > 0)
            AddGlobal(StatType::All_Atk_Per_Up, {static_cast<float>(percent)});
    }

    void AddKelmir()
    {
        struct Best
        {
            KelmirType part;
            StatText stat;
        };
        std::vector<Best> onlyOnce; // by the order in which their parts came

        ForEach(loadout.l_kelmir, [this, &onlyOnce](const KelmirData::Kelmir& part) {
            StatText stat = KelmirHelper::GetSubStat(part.t, part.r);
            auto* known = FindEntry(onlyOnce, part.t, &Best::part);
            if (!KelmirHelper::IsNotDuplicate(part.t))
                AddGlobal(stat.statType, std::move(stat.values), std::move(stat.etc));
            else if (!known)
                onlyOnce.push_back({part.t, std::move(stat)});
            else if (stat.values.at(0) > known->stat.values.at(0))
                known->stat = std::move(stat);

            for (const KelmirData::Kelmir::ExtraAbility& ability : KelmirHelper::GetCappedExtraAbilities(part))
                AddGlobal(ability.m, {ability.GetValue()});
            AddGlobal(part.m, {part.GetMainStatValue()});
        });
        for (Best& best : onlyOnce)
            AddGlobal(best.stat.statType, std::move(best.stat.values), std::move(best.stat.etc));
    }

    void AddGuild()
    {
        if (loadout.guildLevel > 0)
            AddGlobal(StatType::All_Atk_Per_Up,
                      {static_cast<float>(loadout.guildLevel) * GuildRules::GUILD_DAILYBUFF_ATK_VALUE});
        if (loadout.guildDailyChecked)
            AddGlobal(StatType::Unit_ReviveTime_Reduced_When_Hero_Dead,
                      {GuildRules::GUILD_BUFF_REVIVE_VALUE, GuildRules::GUILD_BUFF_REVIVE_MAX});
        for (const Loadout::Buff& buff : loadout.guildStatueBuffs)
            AddGlobal(buff.type, {buff.value});
    }

    const Loadout& loadout;
    std::vector<Stat> stats;
};

} // namespace

std::vector<Stat> Loadout::GetStats() const
{
    return Calculation(*this).Run();
}

float Loadout::GetMoreGold() const
{
    float sum = 0;
    for (const Stat& stat : GetStats())
        if (stat.statType == StatType::OutGame_Gold_Up)
            sum += stat.l_value.at(0);
    return sum;
}
