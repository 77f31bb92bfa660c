/*
 * Shows one unit with its numbers, abilities, level and merge line, and lets the player level it
 * up or send it to the deck. SetUnit sets unitType, the unit that was opened, and now, the member
 * of its line on show. UpdateUi fills what depends on ownership and calls ShowGradeUnit for the
 * rest; Browse calls only ShowGradeUnit, so it changes now and leaves unitType alone. Levels are
 * read from the first unit of the line. A level-up asks the server, refreshes the popup, plays the
 * effect and then may bring an offer.
 */
#include "lobby/units/popup_unit_info_lobby.h"

#include "core/analytics/analytics_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/call.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/page_manager.h"
#include "lobby/units/growth.h"
#include "rules/main_ui_helper.h"
#include "rules/save/quest_data.h"
#include "rules/shop/reward.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/api/growth_actions.h"

#include <algorithm>

const AtStart popupUnitInfoLobby{[] { Types::Add<Popup_UnitInfoLobby>(); }};

namespace {

// Indexed by the number of the grade, so the order has to match UnitGrade.
constexpr std::array kGradeNames = {"Normal", "Rare", "Unique", "Legend", "Mystic"}; // for reports

bool IsInDeck(UnitType type)
{
    const std::vector<UnitType> deck = LocalSaving::GetEquipped().GetEquippedUnits(PageManager::heroType());
    return Contains(deck, type);
}

// The first unit of a merge line, whose level counts for all of the line.
UnitType LevelledOf(UnitType type)
{
    const std::vector<UnitType>& line = UnitHelper::GetAllNormalMergeUnits(type);
    // A type without a line has its own level. In a line of A, B and C, each of them yields A.
    return line.empty() ? type : line.front();
}

} // namespace

void Popup_UnitInfoLobby::Describe(TypeBuilder<Popup_UnitInfoLobby>& type)
{
    FIELDS(type, tName, tExplain, tGrade, tHp, tAtt, tAspd, tSpeed, tEquipped, tLevel, tExp, tGet, exp, imgExpFill,
           preview, relations, oBtnNext, oBtnPrev, oBtnEquip, oCanEquip, tMerged, oLvUp, oLvUpEf, listAbilities);
    OPERATIONS(type, OnClick_Next, OnClick_Prev, OnClick_Equip, OnClick_LvUp);
}

void Popup_UnitInfoLobby::SetUnit(UnitType newUnitType, const UnitData::Unit* unit)
{
    unitType = now = newUnitType;
    UpdateUi(unit);
}

void Popup_UnitInfoLobby::ShowExample()
{
    static const UnitData::Unit example{.t = UnitHelper::GetFirstGetUnits().front(), .l = 3, .c = 7};
    SetUnit(example.t, &example);
}

void Popup_UnitInfoLobby::UpdateUi(const UnitData::Unit* unit)
{
    const bool isNormal = UnitHelper::GetData(unitType).Normal;
    oBtnNext->SetActive(isNormal);
    oBtnPrev->SetActive(isNormal);
    oBtnEquip->SetActive(isNormal);
    tMerged->object->SetActive(!isNormal);
    tEquipped->text = Lan::Get(!unit ? "Str_NoPossess" : IsInDeck(unitType) ? "Str_Equipped" : "Str_Equip");
    constexpr Color kLive{0.28f, 0.65f, 0.97f}, kLabel{0.36f, 0.32f, 0.45f};
    const bool canEquip = unit && !IsInDeck(unitType);
    // The colour only hints: the button of a normal unit stays active, and OnClick_Equip tells why
    // the unit can't be equipped.
    oBtnEquip->Get<Image>()->color = canEquip ? kLive : kLabel;
    oCanEquip->SetActive(canEquip);
    relations->Show(unitType, [this](UnitType other) { SetUnit(other, UnitData::info().GetUnit(other)); });
    // Passing now keeps the browsed member on show when a level-up refreshes the popup.
    ShowGradeUnit(now);

    const UnitType levelled = LevelledOf(unitType);
    const bool isMerged = levelled != unitType;
    // For a merged unit the level comes from the first of its line, not from the record passed in.
    const UnitData::Unit* owned = isMerged ? UnitData::info().GetUnit(levelled) : unit;
    const Growth growth = Growth::Of(owned);
    tLevel->text = MainUiHelper::GetLvString(growth.lv, 70);
    growth.Show(*tExp, *imgExpFill);
    tMerged->text = Lan::Get(owned ? "Str_MergedInBattle" : "Str_MergedOnceOwned");
    exp->SetActive(owned && !isMerged);
    // Says how to get the unit, or whose level a merged one has, or nothing. OnClick_Equip repeats
    // this text in its toast for a unit that isn't owned.
    tGet->text = !owned     ? Reward{.t = RewardType::Unit, .id = static_cast<int>(levelled)}.GetGetString()
                 : isMerged ? Format(Lan::Get("Str_LevelOf"), UnitHelper::GetUnitName(levelled))
                            : "";
    oLvUp->SetActive(!isMerged && growth.CanLevelUp());
}

void Popup_UnitInfoLobby::ShowGradeUnit(UnitType shown)
{
    now = shown;
    // A running effect belongs to what was shown before. Hiding it also ends a wait on its Over,
    // so browsing during the effect cuts the celebration short.
    oLvUpEf->object->SetActive(false);
    const UnitRow& row = UnitHelper::GetData(now);
    const UnitData::Unit* owned = UnitData::info().GetUnit(LevelledOf(unitType));
    // The whole line shares one level. A unit that isn't owned is shown with its numbers at level
    // 1.
    const int lv = owned ? owned->l : 1;
    tName->text = UnitHelper::GetUnitName(now);
    tExplain->text = MainUiHelper::ConvertDigitToColor(UnitHelper::GetUnitExplain(now));
    tGrade->text = UnitHelper::GetUnitGradeNameWithColor(UnitHelper::GetUnitGrade(now));
    preview->SetUnit(now);
    tHp->text = MainUiHelper::GetFighterNumber(UnitHelper::GetUnitHp(now, lv));
    tAtt->text = MainUiHelper::GetFighterNumber(UnitHelper::GetUnitAtk(now, lv));
    tAspd->text = MainUiHelper::GetAspdString(row.AttackSpeed);
    tSpeed->text = Format("{0:0.#}", row.MoveSpeed);

    size_t place = 0;
    ShowRows(listAbilities, UnitHelper::GetExtraAbility(now), [&](UiSimple& cell, const Stat& ability) {
        // The needed levels run parallel to the abilities. The count goes on for hidden None
        // entries too, or the later abilities would get the wrong level.
        const int needed = UnitHelper::GetExtraAbilityNeedLv_Unit().at(place++);
        cell.object->SetActive(ability.statType != StatType::None);
        cell.SetText(MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(ability)));
        cell.SetText2(MainUiHelper::GetLvString(needed, 70));
        // With a needed level of 5, the mark shows at level 4 and is gone at 5.
        cell.ShowEtc(lv < needed);
    });
    relations->ShowSynergies(now);
}

void Popup_UnitInfoLobby::Browse(int step)
{
    const std::vector<UnitType>& line = UnitHelper::GetAllNormalMergeUnits(unitType);
    const auto count = static_cast<int>(line.size());
    const auto place = static_cast<int>(std::ranges::find(line, now) - line.begin());
    // Adding count keeps the sum from going negative, so both ends wrap around: in a line of 3, a
    // step of -1 from place 0 gives (0 - 1 + 3) % 3 = 2, and a step of 1 from place 2 gives 0. An
    // empty line is skipped, as the remainder by 0 is undefined.
    if (count > 0)
        ShowGradeUnit(line.at(static_cast<size_t>((place + step + count) % count)));
}

void Popup_UnitInfoLobby::OnClick_Equip()
{
    if (!UnitData::info().IsUnit(unitType))
        ToastManager::SetText(Lan::Get("Warning_NoPossess") + "\n" + tGet->text);
    else if (IsInDeck(unitType))
        Toast("Warning_Equip");
    else {
        // Closes first, because the callback opens the prompt for the place over the deck's page.
        HideUI();
        Call(onClickEquip, unitType);
    }
}

void Popup_UnitInfoLobby::OnClick_LvUp()
{
    oLvUp->SetActive(false); // one level at a time
    Run(LevelUp(), Alive);
}

Task<> Popup_UnitInfoLobby::LevelUp()
{
    // A copy of the numbers, since the record may change during the wait; the effect needs the old
    // level.
    const Growth before = Growth::Of(UnitData::info().GetUnit(unitType));
    const ApiCallBack answer = co_await Waiting(API::LvUpUnit(unitType));
    const UnitData::Unit* unit = UnitData::info().GetUnit(unitType);
    // Comes before the test for failure, so that the level button, hidden by the click, returns in
    // either case if there are enough copies.
    UpdateUi(unit);
    if (API::TellFailure(answer) || !unit)
        co_return;
    AnalyticsManager::SendEvent("UnitLevelUp",
                                {{"unitType", UnitHelper::GetData(unitType).Resource},
                                 {"grade", kGradeNames.at(static_cast<size_t>(UnitHelper::GetUnitInGrade(unitType)))},
                                 {"level", unit->l},
                                 {"accountLv", QuestData::info().p}});
    Sound_Manager::Play_Sound("UpgradeSuccess");
    // Has to follow UpdateUi, which hides the effect through ShowGradeUnit. It shows the numbers
    // of the member on show, while the level is that of unitType.
    oLvUpEf->Show(now, before.lv, unit->l);
    // The offer goes by the new level and waits for the effect to end.
    co_await OfferLevelPack(ShopHelper::PackageType::UnitLv, unit->l, unitType, oLvUpEf->Over());
}
