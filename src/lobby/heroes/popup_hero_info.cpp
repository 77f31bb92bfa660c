/*
 * Shows one hero at a time, lets the player leaf through all of them, and levels up or equips the
 * one shown. SetUnit fills the popup in two steps: SetHero for what is fixed for the hero, then
 * UpdateUi for what depends on the player's progress. After a level-up only UpdateUi runs again,
 * so the preview and the place in the text stay as they are. Everything goes by unitType, while
 * the hero's entry is fetched from HeroData when needed, null meaning that he isn't owned.
 */
#include "lobby/heroes/popup_hero_info.h"

#include "core/analytics/analytics_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/units/growth.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/quest_data.h"
#include "rules/shop/reward.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/api/growth_actions.h"

#include <algorithm>

const AtStart popupHeroInfo{[] { Types::Add<Popup_HeroInfo>(); }};

namespace {

constexpr float kCriDmg = 50; // every hero's, in percent

} // namespace

void Popup_HeroInfo::Describe(TypeBuilder<Popup_HeroInfo>& type)
{
    FIELDS(type, tName, tExplain, tGrade, tHp, tAtt, tAspd, tSpeed, tCri, tCriDmg, tLevel, tExp, tGet, exp, imgExpFill,
           explainScroll, preview, oEquip, oEquipped, oLvUp, oLvUpEf, listAbilities, l_life);
    OPERATIONS(type, OnClick_Next, OnClick_Prev, OnClick_LvUp, OnClick_Equip);
}

void Popup_HeroInfo::SetUnit(UnitType newUnitType, const HeroData::Hero* hero)
{
    // First, because UpdateUi reads the unitType that this sets.
    SetHero(newUnitType);
    UpdateUi(hero);
}

void Popup_HeroInfo::ShowExample()
{
    // An owned hero, as null would hide his progress and show how to get him instead.
    static const HeroData::Hero example{.t = HeroHelper::NEW_HERO, .l = 6, .c = 9, .p = 0};
    SetUnit(example.t, &example);
}

void Popup_HeroInfo::SetHero(UnitType newUnitType)
{
    unitType = newUnitType;
    // Seeing the hero here is enough to take away his mark as new, also when the player only leafs
    // past him.
    LocalSaving::GetBrandNew().RemoveHero(unitType);
    // An effect still running for the hero shown before must not go on over this one.
    oLvUpEf->object->SetActive(false);
    const UnitRow& row = UnitHelper::GetData(unitType);
    tName->text = UnitHelper::GetUnitName(unitType);
    tExplain->text = MainUiHelper::ConvertDigitToColor(UnitHelper::GetUnitExplain(unitType));
    explainScroll->Stop();
    explainScroll->SetVertical(1);
    preview->SetUnit(unitType, LocalSaving::GetEquipped().GetPreset().GetSkinID(unitType));
    tGrade->text = HeroHelper::GetHeroGradeNameWithColor(HeroHelper::GetHeroGrade(unitType));
    tAspd->text = MainUiHelper::GetAspdString(row.AttackSpeed);
    tSpeed->text = Format("{0}", row.MoveSpeed);
    tCri->text = Format("{0:F1}%", row.Cri);
    tCriDmg->text = Format("{0:F1}%", kCriDmg);
}

void Popup_HeroInfo::UpdateUi(const HeroData::Hero* hero)
{
    const Growth growth = Growth::Of(hero);
    // Values and abilities are worked out for level 1 at least, while the label keeps the level as
    // it is.
    const int lv = std::max(growth.lv, 1);
    tLevel->text = MainUiHelper::GetLvString(growth.lv, 70);
    growth.Show(*tExp, *imgExpFill);
    exp->SetActive(hero);
    tGet->text = hero ? "" : Reward{.t = RewardType::Hero, .id = static_cast<int>(unitType)}.GetGetString();
    oLvUp->SetActive(growth.CanLevelUp());
    const bool isEquipped = LocalSaving::GetEquipped().IsHeroEquipped(unitType);
    // An owned hero shows exactly one of these two, a hero not owned neither.
    oEquip->SetActive(hero && !isEquipped);
    oEquipped->SetActive(hero && isEquipped);
    tHp->text = Format(Lan::Get("LobbyHero_Hp"), MainUiHelper::GetFighterNumber(UnitHelper::GetUnitHp(unitType, lv)));
    tAtt->text =
        Format(Lan::Get("LobbyHero_Atk"), MainUiHelper::GetFighterNumber(UnitHelper::GetUnitAtk(unitType, lv)));

    const std::vector<Stat>& abilities = UnitHelper::GetExtraAbility(unitType);
    // Counts the rows, since the function gets only the level needed: the first level belongs to
    // the first ability, and so on. There must be an ability for each level, or at() throws. At
    // level 6, ShowEtc gets true for an ability that needs 10 and false for one that needs 5.
    size_t place = 0;
    ShowRows(listAbilities, UnitHelper::GetExtraAbilityNeedLv_Hero(), [&](UiSimple& cell, int needed) {
        cell.SetText(MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(abilities.at(place++))));
        cell.SetText2(MainUiHelper::GetLvString(needed, 70));
        cell.ShowEtc(lv < needed);
    });
    // One picture more than the extra lives: ExtraLife 2 gives the range 0 to 2, so three. The
    // pictures are only counted, so there is nothing to fill in.
    ShowRows(l_life, std::views::iota(0, UnitHelper::GetData(unitType).ExtraLife + 1), [](Image&, int) {});
}

void Popup_HeroInfo::Browse(int step)
{
    const std::vector<UnitType> heroes = HeroHelper::GetAllHeroesBySort();
    const auto count = static_cast<int>(heroes.size());
    const auto found = std::ranges::find(heroes, unitType);
    // A hero missing from the list is placed so that the first step leads to an end of it: forward
    // from -1 to 0, back from 0 to the last.
    const int place = found != heroes.end() ? static_cast<int>(found - heroes.begin()) : step > 0 ? -1 : 0;
    // Adding count keeps the sum from going negative: among 5 heroes, back from 0 gives (0 - 1 +
    // 5) % 5 = 4, and forward from 4 gives 0. The list must not be empty.
    const UnitType next = heroes.at(static_cast<size_t>((place + step + count) % count));
    SetUnit(next, HeroData::info().GetHero(next));
}

void Popup_HeroInfo::OnClick_LvUp()
{
    oLvUp->SetActive(false); // one level at a time
    Run(LevelUp(), Alive);
}

Task<> Popup_HeroInfo::LevelUp()
{
    // Taken before the request, as the effect needs the old level and the answer may change the
    // entry.
    const Growth before = Growth::Of(HeroData::info().GetHero(unitType));
    const ApiCallBack answer = co_await Waiting(API::LvUpHero(unitType));
    const HeroData::Hero* hero = HeroData::info().GetHero(unitType);
    // Also after a refusal: it brings back the button that OnClick_LvUp has hidden, if another
    // level is possible.
    UpdateUi(hero);
    if (API::TellFailure(answer) || !hero)
        co_return;
    Sound_Manager::Play_Sound("UpgradeSuccess");
    AnalyticsManager::SendEvent(
        "HeroLevelUp",
        {{"heroType", UnitHelper::GetData(unitType).Resource}, {"level", hero->l}, {"accountLv", QuestData::info().p}});
    oLvUpEf->Show(unitType, before.lv, hero->l);
    co_await OfferLevelPack(ShopHelper::PackageType::HeroLv, hero->l, unitType, oLvUpEf->Over());
}

void Popup_HeroInfo::OnClick_Equip()
{
    // Leafing also leads to heroes the player doesn't own; those can't be equipped.
    if (!HeroData::info().IsHero(unitType))
        return;
    LocalSaving::GetEquipped().EquipHero(unitType);
    HideUI();
}
