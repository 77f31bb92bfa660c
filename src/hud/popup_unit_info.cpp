/*
 * Fills the popup for a kind of unit from its table row and level, or for a fighter on the field
 * from its current values. Both ways go through SetBasicInfo, which also withdraws the offer to
 * eat a card; only SetUnit for a card renews it afterwards. For a live fighter the base values are
 * worked out first, then ShowFighter sets them against the current ones. At start a tap handler is
 * stored in showFighterInfo, through which other code opens the popup.
 */
#include "hud/popup_unit_info.h"

#include "battle/fighters/fighter_info.h"
#include "battle/fighters/unit.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero_313.h"
#include "characters/heroes/main_weapon.h"
#include "characters/monsters/monster.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/unit_data.h"
#include "rules/units/unit_helper.h"

#include <cmath>

namespace {

void ShowTapped(BattleEntity& fighter)
{
    auto* popup = PopUpManager::ShowPopUp<Popup_UnitInfo>();
    if (!popup)
        return;
    if (auto* hero = dynamic_cast<Hero*>(&fighter))
        popup->SetHero(*hero);
    else if (auto* unit = dynamic_cast<Unit*>(&fighter))
        popup->SetUnit(*unit);
    fighter.ShowRange(true);
    // Holds a Ref and tests it, because the fighter may be gone by the time this runs.
    popup->AddCallBack([shown = Ref<BattleEntity>(&fighter)] {
        if (shown)
            shown->ShowRange(false);
    });
}

const AtStart popupUnitInfo{[] {
    Types::Add<Popup_UnitInfo>();
    showFighterInfo = ShowTapped;
}};

std::string Number(float number, int digits)
{
    if (std::abs(number) >= 10'000)
        return MainUiHelper::FormatLargeNumber(number);
    // With one digit the limit is 0.05: 12.04 is shown as "12" and 12.06 as "12.1". With two
    // digits it is 0.005.
    const float shown = 0.5f * std::pow(10.0f, static_cast<float>(-digits)); // a smaller fraction would be shown as 0
    const bool isWhole = std::abs(std::nearbyint(number) - number) < shown;
    return Format("{0:F" + std::to_string(isWhole ? 0 : digits) + "}", number);
}

// The value now; if something was added to what the level gives, a second line shows both parts.
std::string Detail(float now, float base, int digits)
{
    constexpr float kSame = 0.005f;
    const std::string text = Number(now, digits);
    // Only a gain is split: 150 on a base of 120 gives "150" and below it "(120 + 30)". A value
    // equal to the base or below it stands alone, so no negative part appears. The small tolerance
    // absorbs rounding in the floats.
    if (now - base < kSame)
        return text;
    return text + "\n<size=70%>(" + Number(base, digits) + " + " + Number(now - base, digits) + ")</size>";
}

// The lobby asks the save: the loadout is that of the last battle, and levels may have changed since.
int LevelOf(UnitType type)
{
    if (SceneManager::Current() != eSceneType::Lobby) {
        const OutGameData& loadout = GameManager::outData();
        // The hero's level is kept apart from those of the units, so he is checked first.
        return type == loadout._hero.t ? loadout._hero.l : loadout.GetUnitLv(type);
    }
    const std::vector<UnitType>& line = UnitHelper::GetAllNormalMergeUnits(type);
    // The save is asked for the first unit of the merge line, whose level then holds for the whole
    // line. A type without a line is looked up itself, and one that isn't owned counts as level 1.
    const UnitData::Unit* owned = UnitData::info().GetUnit(line.empty() ? type : line.front());
    return owned ? owned->l : 1;
}

} // namespace

void Popup_UnitInfo::Describe(TypeBuilder<Popup_UnitInfo>& type)
{
    FIELDS(type, tName, tExplain, tGrade, tHp, tAtt, tAspd, tSpeed, tCri, tCriDmg, preview, relations, oConsumeBtn);
    OPERATIONS(type, OnClick_Consume);
}

void Popup_UnitInfo::SetBasicInfo(UnitType unitType)
{
    tName->text = UnitHelper::GetUnitName(unitType);
    tExplain->text = MainUiHelper::ConvertDigitToColor(UnitHelper::GetUnitExplain(unitType));
    tGrade->text = UnitHelper::GetData(unitType).Sort == UnitSort::Hero
                       ? HeroHelper::GetHeroGradeNameWithColor(HeroHelper::GetHeroGrade(unitType))
                       : UnitHelper::GetUnitGradeNameWithColor(UnitHelper::GetUnitGrade(unitType));
    preview->SetUnit(unitType);
    relations->Show(unitType);
    // Clears the offer left from the unit shown before. A caller that wants to offer a card must
    // do so after this method.
    OfferMeal(UnitType::None);
}

void Popup_UnitInfo::SetUnit(UnitType unitType, bool fromCard)
{
    SetBasicInfo(unitType);
    const UnitRow& row = UnitHelper::GetData(unitType);
    const int lv = LevelOf(unitType);
    tHp->text = Number(UnitHelper::GetUnitHp(unitType, lv), 1);
    tAtt->text = Number(UnitHelper::GetUnitAtk(unitType, lv), 1);
    tAspd->text = MainUiHelper::GetAspdString(row.AttackSpeed);
    tSpeed->text = Number(row.MoveSpeed, 1);
    tCri->text = Format("{0:F1}%", row.Cri);
    // A fixed text for a kind; ShowFighter asks the fighter for its own value.
    tCriDmg->text = "50%";
    if (fromCard && row.Sort == UnitSort::Unit)
        OfferMeal(unitType);
}

// Keeps the button and _consumeUnitType in step: the type is set exactly when the button is
// visible. It takes the right hero, a card that can be removed and a mode other than a duel.
void Popup_UnitInfo::OfferMeal(UnitType unitType)
{
    const bool isEaten = unitType != UnitType::None && dynamic_cast<Hero_313*>(UnitManager::GetHero()) &&
                         UnitManager::FindForRemoval(unitType) &&
                         !GameManager::mode().isDuel; // its cards cost nothing, so eating them would be free
    _consumeUnitType = isEaten ? unitType : UnitType::None;
    oConsumeBtn->SetActive(isEaten);
}

void Popup_UnitInfo::OnClick_Consume()
{
    const auto* eater = dynamic_cast<Hero_313*>(UnitManager::GetHero());
    // Checked before the card is touched, so a tap at the maximum costs nothing.
    if (eater && eater->IsConsumeMaxed()) {
        Toast("Str_ConsumeMax");
        return;
    }
    // The card is looked up again at the tap, as it may have been merged or removed while the
    // popup was open.
    if (const UnitManager::Card card = UnitManager::FindForRemoval(_consumeUnitType)) {
        // The event goes out before the removal, so its listeners run while the card is still the
        // player's.
        EventManager::Invoke_Event(UEventType::ConsumeUnit, _consumeUnitType, card);
        UnitManager::RemoveMyUnitCard(card);
    }
    // With the last card gone this hides the button and resets the type to None.
    OfferMeal(_consumeUnitType); // if there is another card of this unit
}

void Popup_UnitInfo::SetUnit(Unit& unit)
{
    const UnitType t = unit.unitType;
    const int lv = GameManager::outData().GetUnitLv(t);
    // Monsters take their base values from Monster, not from the player's level.
    const bool isMonster = UnitHelper::GetData(t).Sort == UnitSort::Monster;
    ShowFighter(unit, {isMonster ? Monster::GetBaseHp(t) : UnitHelper::GetUnitHp(t, lv),
                       isMonster ? Monster::GetBaseAtt(t) : UnitHelper::GetUnitAtk(t, lv),
                       UnitHelper::GetData(t).AttackSpeed});
}

void Popup_UnitInfo::SetHero(Hero& hero)
{
    const UnitType t = hero.unitType;
    const int lv = GameManager::outData()._hero.l;
    Base base{UnitHelper::GetUnitHp(t, lv), UnitHelper::GetUnitAtk(t, lv), UnitHelper::GetData(t).AttackSpeed};
    if (const auto* held = hero.object->GetBelow<MainWeapon>()) {
        const ItemHelper::Data& weapon = ItemHelper::GetData(held->weaponType);
        // The weapon's attack is a percentage: a hero with 200 and a weapon of 150 has a base of
        // 300. The weapon's attack time replaces his own. Without a weapon the values of his table
        // row stand.
        base.att *= static_cast<float>(weapon.Atk) * 0.01f;
        base.attackSeconds = weapon.AttackSpeed;
    }
    ShowFighter(hero, base);
}

void Popup_UnitInfo::ShowExample()
{
    // Needs at least one unit in the loadout.
    SetUnit(GameManager::outData().l_units.front().t, false);
}

void Popup_UnitInfo::ShowFighter(const BattleEntity& fighter, const Base& base)
{
    SetBasicInfo(fighter.unitType);
    // Health below zero is shown as 0.
    tHp->text = Number(std::max(fighter.GetHp(), 0.0f), 0) + " / " + Detail(fighter.GetFullHp(), base.hp, 0);
    tAtt->text = Detail(fighter.GetAtt(), base.att, 1);
    // Both times are turned into attacks per second, so that being faster counts as a gain. 0.5
    // seconds now against a base of 1 gives "2" with "(1 + 1)".
    tAspd->text = Detail(1 / fighter.GetAspd(), 1 / base.attackSeconds, 2);
    tSpeed->text = Detail(fighter.GetMoveSpeed(), UnitHelper::GetData(fighter.unitType).MoveSpeed, 1);
    tCri->text = Format("{0:F1}%", fighter.GetCri());
    tCriDmg->text = Format("{0:F1}%", fighter.GetCriDmg());
}
