/*
 * Fills one card of the buff choice from a Buff_Select and hands its clicks to the bound handlers.
 * SetUi stores the offer first, because the steps after it read the stored copy, and starts the
 * opening animation last. ShowButtons is not part of SetUi but reads the stored offer too, so it
 * has to be called after it. Bind must have come before a click or the end of the animation, since
 * those calls need their handlers.
 */
#include "hud/ui_buff_element.h"

#include "battle/buffs/buff_helper.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/monsters/swamp_monsters.h"
#include "core/assets/atlas_loader.h"
#include "core/sound/sound_manager.h"
#include "engine/input/first_look.h"
#include "engine/text/legible.h"
#include "engine/widgets/parts.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart uiBuffElement{[] { Types::Add<UiBuffElement>(); }};

namespace {

constexpr std::string_view kSeveralColor = "#FF60D1"; // more than one card at once
constexpr Color kNoGrade{0.72f, 0.66f, 0.95f, 1};

// A Unit_Add with etc 3 gets its digits in kSeveralColor; with etc 1, or for another type, they
// keep the default colour of ConvertDigitToColor.
std::string Explain(const Buff_Select& buff)
{
    const std::string text = BuffHelper::GetBuffExplain(buff);
    return buff.buffType == BuffType::Unit_Add && buff.etc > 1 ? MainUiHelper::ConvertDigitToColor(text, kSeveralColor)
                                                               : MainUiHelper::ConvertDigitToColor(text);
}

// What the card completes: a strong unit that lacked only this one, or a pair of a kind that merges. Null for neither,
// and where a box or a rune comes in its place.
const char* GetRecommendation(const Buff_Select& buff)
{
    if (buff.buffType != BuffType::Unit_Add || buff.unitType == UnitType::None || buff.GetUnit() != buff.unitType)
        return nullptr;
    // The missing parts must be exactly this one unit. A strong unit that still lacks two parts,
    // even two of this same kind, does not count.
    const bool isLastPart = std::ranges::any_of(UnitManager::e_units, [&buff](UnitType strong) {
        return UnitHelper::GetUnitInGrade(strong) > UnitGrade::Unique &&
               UnitManager::GetNeedForMix(strong) == std::vector{buff.unitType};
    });
    // Exactly one such card must be held: with none the new one makes no pair, and with two or
    // more it is not recommended as a second.
    const bool isSecond =
        UnitHelper::GetUnitGrade(buff.unitType) <= UnitGrade::Rare &&
        std::ranges::count(UnitManager::GetMyCards(), buff.unitType, [](const auto& card) { return card->t; }) == 1;
    // If both hold, the strong unit wins over the pair.
    return isLastPart ? "Str_Merge" : isSecond ? "Str_MergeAlike" : nullptr;
}

} // namespace

void UiBuffElement::Describe(TypeBuilder<UiBuffElement>& type)
{
    FIELDS(type, animator, tExplain, tHint, tCount, tCurse, tSummonMon, tSendBuff, card, icon, iSummonMon, unitGrade,
           unitPreview, oCount, oNew, oReroll, oSend, oRecommend, tRecommend);
    OPERATIONS(type, OnClick_Element, OnClick_Send, OnClick_Reroll, AnimationEnd);
}

void UiBuffElement::SetUi(Buff_Select newBuff)
{
    FirstLook::Begin(*object, FirstLook::kToRead);
    buff = std::move(newBuff);
    const char* recommendation = GetRecommendation(buff);
    // Has to be set before ShowBadges, which reads it as the first of its marks.
    buff.recommend = recommendation;
    tRecommend->text = recommendation ? Lan::Get(recommendation) : "";
    const UnitType shown = buff.GetUnit();
    ShowPicture(shown);
    ShowGrade(shown);
    ShowCount();
    ShowBadges();
    ShowText();
    tSendBuff->text = Lan::Get("Str_Send") + ": " + // what the sender gains
                      StatHelper::GetStatExplain(buff.extraStatType, buff.extraValues, std::vector{0});
    animator->Play("Open");
}

// The offer itself, and a smaller line below it where there is more to say.
void UiBuffElement::ShowText()
{
    std::string text = Explain(buff), hint;
    // Only the first line stays in the large label: "A\nB\nC" becomes the text "A" and the hint
    // "B\nC". The hint is copied before resize cuts it off.
    if (const size_t end = text.find('\n'); end != std::string::npos) {
        hint = text.substr(end + 1);
        text.resize(end);
    } else if (buff.mystery || buff.rune || BuffManager::IsUnitAdd(buff.buffType))
        hint = BuffHelper::GetHint(buff.GetUnit());
    // Asked before the hint is moved into its label, as a moved-from string no longer tells
    // whether there was one.
    tHint->object->SetActive(!hint.empty());
    tExplain->text = std::move(text);
    tHint->text = std::move(hint);
}

// Looks for a flat picture first: the resource of the buff type, then the item's icon, then the
// icon of a unit whose sort isn't Unit. Whatever finds none is shown as a living model.
void UiBuffElement::ShowPicture(UnitType shown)
{
    const std::string& resource = BuffManager::GetData(buff.buffType).Resource;
    // A mystery or a rune skips the flat pictures, even if its buff type has a resource, and so
    // ends at the model that GetUnit() names.
    const bool isSpecial = buff.mystery || buff.rune;
    SpriteName picture;
    if (!isSpecial && !resource.empty())
        picture = {AtlasType::InGameUI, resource};
    else if (!isSpecial && buff.buffType == BuffType::Get_Item)
        picture = ItemHelper::GetIcon(static_cast<ItemType>(buff.etc));
    else if (!isSpecial && UnitHelper::GetData(shown).Sort != UnitSort::Unit)
        picture = UnitHelper::GetIcon(shown);

    const bool isUnit = picture.name.empty();
    icon->SetEnabled(!isUnit);
    icon->sprite = AtlasLoader::GetSprite(picture);
    unitPreview->object->SetActive(isUnit);
    // SetUnit gives null when there is no model to show. The model stands without random moves
    // until PlayRandomAnimation is called.
    if (isUnit)
        if (Unit_On_Preview* model = unitPreview->SetUnit(shown))
            model->PlayRandomAnimation();
}

// etc and etc2 change their meaning with the type: for Get_Item etc2 is the item's grade, while
// for an offer without a unit etc is a unit grade, and 0 there leaves kNoGrade.
void UiBuffElement::ShowGrade(UnitType shown)
{
    Color grade = kNoGrade;
    if (buff.buffType == BuffType::Get_Item)
        grade = ItemHelper::GetGradeColor(static_cast<ItemGrade>(buff.etc2));
    else if (shown != UnitType::None)
        grade = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(shown));
    else if (buff.etc != 0)
        grade = UnitHelper::GetInGradeColor(static_cast<UnitGrade>(buff.etc));
    card->color = unitGrade->color = OnDark(grade);
}

void UiBuffElement::ShowCount()
{
    const int taken = BuffManager::GetBuffCnt(buff.buffType, buff.unitType);
    tCount->text = Format(Lan::Get("Str_BuffSelectCnt"), taken, BuffManager::GetData(buff.buffType).Count);
    // Units and items show no count, even after they have been taken.
    const bool isLimited = !BuffManager::IsUnitAdd(buff.buffType) && buff.buffType != BuffType::Get_Item;
    oCount->SetActive(taken > 0 && isLimited);
    const bool isInTeam =
        BuffManager::IsUnitAdd(buff.buffType) &&
        std::ranges::any_of(UnitManager::GetMyCards(), [this](const auto& held) { return held->t == buff.unitType; });
    // A unit is new only if it was neither taken as a buff nor is among the cards held, since it
    // can come into the team in other ways than this choice.
    oNew->SetActive(taken == 0 && !isInTeam);
}

void UiBuffElement::ShowBadges()
{
    // The order must match that of oRecommend, which is paired by index. The loop runs by the size
    // of oRecommend, so a new badge needs its mark here as well.
    const bool marks[] = {buff.recommend, buff.allAtkUp > 0, buff.skull,
                          buff.bomb,      buff.hero_311,     buff.summonMonID > 0};
    for (size_t i = 0; i < oRecommend.size(); ++i)
        oRecommend[i]->SetActive(marks[i]);
    tSummonMon->object->SetActive(buff.summonMonID > 0);
    // The id is also the row in the unit chart, so name and picture are looked up only when a
    // monster really comes along.
    if (buff.summonMonID > 0) {
        const auto brought = static_cast<UnitType>(buff.summonMonID);
        tSummonMon->text = Format(Lan::Get(IsSwampCurse(brought) ? "Str_BringsEnemy_Again" : "Str_BringsEnemy"),
                                  UnitHelper::GetUnitName(brought));
        iSummonMon->sprite = AtlasLoader::GetSprite(
            AtlasType::InGameUI, ChartManager::GetData(Chart::Chart_Unit, buff.summonMonID, "BuffImage"));
    }
    tCurse->object->SetActive(buff.curseValue > 0);
    tCurse->text = Format(Lan::Get("Curse_Atk_Minus"), buff.curseValue);
}

// With a partner an offer can be sent, without one it can be rerolled, never both. Items, and the
// battle of Tuto_1, have no reroll.
void UiBuffElement::ShowButtons()
{
    const bool hasPartner = GameManager::mode().isForTwo;
    oSend->SetActive(hasPartner);
    tSendBuff->object->SetActive(hasPartner);
    oReroll->SetActive(!hasPartner && buff.buffType != BuffType::Get_Item &&
                       GameManager::tutoType() != TutoType::Tuto_1);
}

void UiBuffElement::SetSelect(bool selected)
{
    animator->Play(selected ? "Select" : "NotSelected");
}

void UiBuffElement::OnClick_Reroll()
{
    Sound_Manager::Play_Sound("ReSet");
    // Hidden before the handler runs, so that a handler which calls ShowButtons has the last word
    // on whether the button returns.
    oReroll->SetActive(false);
    handlers.onReroll(*this);
}
