// What products of the shop are called.
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/shop/shop_rules.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

namespace {

// Wraps the fighter's name in a colour tag for its grade. Heroes and units have separate grades,
// so the caller must say which of the two it is.
std::string Coloured(UnitType fighter, bool isHero)
{
    if (!ChartManager::IsIDExist(Chart::Chart_Unit, fighter))
        return {}; // an old mail may name a fighter that newer tables lack
    const std::string color = isHero ? HeroHelper::GetHeroGradeColorString(HeroHelper::GetHeroGrade(fighter))
                                     : UnitHelper::GetInGradeColorString(UnitHelper::GetUnitGrade(fighter));
    return "<color=" + color + ">" + UnitHelper::GetUnitName(fighter) + "</color>";
}

} // namespace

std::vector<ShopID> ShopRules::GetPackageTypes(PackageType packageType)
{
    std::vector<ShopID> products;
    // One good that is gone leaves the whole product out. The fighter that GetPackageRewards may
    // put in front is not checked here, since its id comes with the purchase and not from the row.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Shop))
        if (row.Int("Pack_Type") == static_cast<int>(packageType) &&
            std::ranges::none_of(GetRewards(Chart::Chart_Shop, row.id), &Reward::IsGone))
            products.push_back(static_cast<ShopID>(row.id));
    return products;
}

// For unit and hero packs etc is the fighter's id; the other kinds ignore it. The chart's name is
// a form for those and for map packs, otherwise the finished text.
std::string ShopRules::GetName(ShopID shopID, int etc)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Shop).Find(shopID);
    if (!row) // an old mail may bring a product that newer tables lack
        return Lan::Get("Reward_Name_InApp");
    const std::string name = Lan::Get(row->Text("Name"));
    const auto fighter = static_cast<UnitType>(etc);
    switch (GetPackageType(shopID)) {
    case PackageType::UnitL:
    case PackageType::UnitG:
    case PackageType::UnitLv:
        return Format(name, Coloured(fighter, false), row->Int("Etc2"));
    case PackageType::HeroL:
    case PackageType::HeroLv:
        return Format(name, Coloured(fighter, true), row->Int("Etc2"));
    // Etc holds the map mode and Etc2 the number that is written first. Normal stages take their
    // name from a text of their own instead of from MapHelper.
    case PackageType::MapPack: {
        const auto mode = static_cast<MapType>(row->Int("Etc"));
        return Format(name, Format("{0:N0}", row->Int("Etc2")),
                      mode == MapType::Normal ? Lan::Get("Str_NormalStage") : MapHelper::GetName(mode));
    }
    default:
        return name;
    }
}

// The second argument is not used: the explanation does not depend on which fighter the pack
// brings.
std::string ShopRules::GetExplain(ShopID shopID, int)
{
    return Lan::Get(ChartManager::GetData(Chart::Chart_Shop, shopID, "Explain"));
}
