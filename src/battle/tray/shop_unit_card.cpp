/*
 * Shows the player's cards of one kind in the tray, and lets him merge them or drag them onto the
 * field. SetData brings in all that is shown and decides whether the merge button appears; later
 * calls such as Upgrade and IsAvailableToMerge read that state back from the objects. A merge
 * doesn't rely on it, but counts the cards again, removes them, adds random results and announces
 * each one. The strategy card changes the counter, allows merging only at certain times and hands
 * the members of a waiting card to their draggers.
 */
#include "battle/tray/shop_unit_card.h"

#include "battle/fighters/battle_helper.h"
#include "battle/fighters/unit.h"
#include "battle/hud/popup_unit_info.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_dragger.h"
#include "battle/session/game_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/tray/shop_area_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/platform/constant.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>

const AtStart shopUnitCard{[] { Types::Add<ShopUnitCard, ShopUnitCard_Strategy>(); }};

namespace {

constexpr Team kPlayer = BattleHelper::GetMyTeam();

// ---- Merging cards of one kind. Runes and mysteries become something random.

size_t NeededCards(UnitType type)
{
    // Runes take three cards, or two with the stat. Mysteries take three, and everything else
    // takes two.
    if (type == UnitType::SUnit_Rune)
        return StatManager::IsStat(StatType::SUnit_43_4, kPlayer) ? 2 : 3;
    return type == UnitType::SUnit_Mystery ? 3 : 2;
}

// What they may become; nothing at the end of a line.
std::vector<UnitType> GetResults(UnitType type)
{
    constexpr UnitGrade kMystic[] = {UnitGrade::Mystic}, kLegend[] = {UnitGrade::Legend};
    if (type == UnitType::SUnit_Rune)
        return UnitHelper::GetAllUnitsByGrade(kMystic);
    if (type == UnitType::SUnit_Mystery)
        return UnitHelper::GetAllUnitsByGrade(kLegend);

    const UnitGrade grade = UnitHelper::GetUnitInGrade(type);
    const UnitType next = UnitHelper::GetNextMergeUnit(type);
    // Relies on the grades being in ascending order. Above Rare nothing merges here, even if the
    // unit has a next one in its line.
    if (grade > UnitGrade::Rare)
        return {};
    if (StatManager::IsStat(StatType::Curse_RandUnit_When_Merge, kPlayer)) {
        std::vector<UnitType> better = UnitManager::GetAllEquippedNormalMergeUnits();
        // The curse replaces the next unit in the line by any equipped one exactly one grade
        // higher: from grade number 1, those with number 2. If none is equipped, the usual result
        // below holds.
        std::erase_if(better, [grade](UnitType other) {
            return static_cast<int>(UnitHelper::GetUnitInGrade(other)) != static_cast<int>(grade) + 1;
        });
        if (!better.empty())
            return better;
    }
    return next == UnitType::None ? std::vector<UnitType>() : std::vector{next};
}

int CountResults(UnitType type)
{
    const bool isRune = type == UnitType::SUnit_Rune;
    // Other kinds get a chance of 0 and so count on a single result; only a rune may give two.
    const float twice =
        isRune ? StatManager::GetStatValueWithID(StatType::SUnit_43_3, kPlayer, static_cast<int>(type)) : 0;
    return MainUiHelper::Is_Lotto(twice) ? 2 : 1;
}

bool IsPlacedAnytime()
{
    return GameManager::mapType() == MapType::Rank_Defense;
}

} // namespace

void ShopUnitCard::Describe(TypeBuilder<ShopUnitCard>& type)
{
    FIELDS(type, animator, icon, grade, gauge, tCount, oMerge);
    // This text may be missing from a card, so each use of tExceedCount checks it first.
    OPTIONAL_FIELDS(type, tExceedCount);
    OPERATIONS(type, OnClick, OnClick_Merge);
}

void ShopUnitCard::SetData(Cards newData, UnitType newUnitType, int alive, int count, int unitMax)
{
    listData = std::move(newData);
    unitType = newUnitType;
    icon->sprite = AtlasLoader::GetSprite(UnitHelper::GetIcon(unitType));
    grade->color = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(unitType));

    // Cards alive; a part of one that has lost some of its members.
    const float cards = static_cast<float>(alive) / static_cast<float>(UnitManager::GetUnitSummonCount(unitType));
    // Alive counts members, not cards. At two members to a card, 5 alive show as 2.5 and 4 as 2.
    // The tolerance absorbs the rounding of the division.
    const bool isWhole = std::abs(cards - std::nearbyint(cards)) < 1e-5f;
    const std::string alivePart = Format(isWhole ? "{0:0}" : "{0:0.0}", cards);
    // Turns red when nobody is alive. The second number stops at the maximum: seven cards with a
    // maximum of 5 show 5 here, and the other two appear as -2 in tExceedCount.
    tCount->text =
        Format(alive > 0 ? "{0}/{1}" : "<color=#FF6666>{0}</color>/{1}", alivePart, std::min(count, unitMax));

    // The button needs enough cards and something to become, so a unit at the end of its line
    // shows none however many are held.
    oMerge->SetActive(!hideMergeBtn && listData.size() >= NeededCards(unitType) && !GetResults(unitType).empty());
    const bool exceeds = tExceedCount && count > unitMax;
    if (tExceedCount) {
        tExceedCount->text = Format("-{0}", count - unitMax);
        tExceedCount->object->SetActive(exceeds);
    }
    // The bounce of a new card goes on to the right one by itself.
    const std::string& now = animator->Current();
    // Each case accepts two states, the resting one and its bounce. Playing the resting one
    // regardless would cut off a bounce that has just begun.
    if (exceeds ? now != "Excess" && now != "UpgradeExceed" : now != "Idle" && now != "Upgrade")
        animator->Play(exceeds ? "Excess" : "Idle");
}

void ShopUnitCard::OnFrame()
{
    // The gauge shows the card that is worst off. Starting at 1 leaves it full when there are no
    // cards.
    float left = 1;
    for (const UnitManager::Card& card : listData)
        left = std::min(left, card->GetRatio());
    gauge->amount = left;
}

void ShopUnitCard::Upgrade()
{
    // Picks the bounce by what SetData last showed, so it should be called after SetData.
    animator->Play(tExceedCount && tExceedCount->object->ActiveSelf() ? "UpgradeExceed" : "Upgrade");
}

bool ShopUnitCard::IsAvailableToMerge() const
{
    // The button carries the conditions that SetData worked out, so a card whose button is hidden
    // counts as not mergeable.
    return object->ActiveSelf() && oMerge->ActiveSelf();
}

void ShopUnitCard::SetHideMergeBtn(bool hide)
{
    // Taking the hiding back doesn't show the button at once; the next SetData decides about it.
    hideMergeBtn = hide;
    if (hide)
        oMerge->SetActive(false);
}

void ShopUnitCard::OnClick()
{
    if (auto* popup = PopUpManager::ShowPopUp<Popup_UnitInfo>())
        popup->SetUnit(unitType, true);
}

void ShopUnitCard::Merge()
{
    const UnitType from = unitType; // the card may show another kind before this is over
    const std::vector<UnitType> results = GetResults(from);
    const size_t needed = NeededCards(from);
    // Counted in the player's cards and not in listData, which is only as fresh as the last
    // SetData. Too few cards end the merge before any is removed.
    const auto held = std::ranges::count(UnitManager::GetMyCards(), from, [](const auto& card) { return card->t; });
    if (results.empty() || static_cast<size_t>(held) < needed)
        return;
    for (size_t i = 0; i < needed; ++i)
        UnitManager::RemoveMyUnitCard(UnitManager::FindForRemoval(from));
    for (int left = CountResults(from); left > 0; --left) {
        // Each result is drawn from the full list, so a double one may give the same unit twice.
        // The event goes out once for each result, so whatever acts on a merge acts twice then.
        const UnitType result = results[MainUiHelper::GetRandom(0, static_cast<int>(results.size()))];
        UnitManager::AddMyUnitCard(result);
        Sound_Manager::Play_Sound(UnitManager::GetData(result).Sound_Put);
        EventManager::Invoke_Event(UEventType::UnitMerged, result);
    }
    Sound_Manager::Play_Sound("UnitUpgrade");
}

// ---- With a grid

void ShopUnitCard_Strategy::SetData(Cards newData, UnitType newUnitType, int alive, int count, int unitMax)
{
    // Comes first because it fills listData, which is counted next, and writes a counter text that
    // is replaced below.
    ShopUnitCard::SetData(std::move(newData), newUnitType, alive, count, unitMax);
    const auto waiting = std::ranges::count_if(listData, [](const UnitManager::Card& card) { return !card->onStage; });
    // Highlighted only where units may be placed at any time and a card is off the stage. With two
    // of five waiting, the text is 2/5.
    const bool isCalling = IsPlacedAnytime() && waiting > 0;
    tCount->text = Format(isCalling ? "<color=#FFD94A><size=130%>{0}</size></color>/{1}" : "{0}/{1}",
                          static_cast<int>(waiting), static_cast<int>(listData.size()));
}

bool ShopUnitCard_Strategy::IsMergeAllowed() const
{
    return MapManager::IsPlacing() || IsPlacedAnytime();
}

void ShopUnitCard_Strategy::Merge()
{
    if (IsMergeAllowed())
        ShopUnitCard::Merge();
    else
        ToastManager::SetText(Lan::Get("Warning_Merge"));
}

bool ShopUnitCard_Strategy::WantsDrag(Vec2 direction) const
{
    constexpr float kFlat = 0.5f; // flatter ones are for the tray, if it has more cards than fit
    // If the tray can't scroll, any direction drags. Otherwise a move of (10, 6) drags, since 6 is
    // more than 5, while (10, 4) is left to the tray.
    return !ShopAreaManager::IsScrollable() || std::abs(direction.y) > kFlat * std::abs(direction.x);
}

void ShopUnitCard_Strategy::BeginDrag(int finger)
{
    constexpr Vec2 kOutOfSight{3000, 0}; // until they are at the finger
    const auto card = std::ranges::find_if(listData, [](const UnitManager::Card& one) {
        return !one->onStage && !UnitManager::IsAllDead(*one); // some wait for room and have nobody yet
    });
    // Also refuses while anything else is being dragged.
    if (!IsMergeAllowed() || card == listData.end() || UnitDragger::IsAnyHeld())
        return;
    std::vector<Unit*> members;
    const std::vector<int>& ids = (*card)->l_id;
    // Laid out for all ids, dead members included, so that index i fits both lists and the living
    // keep their own places.
    const auto formation = Constant::summonPos(static_cast<int>(ids.size()));
    // Ids without a fighter, or with one that is no Unit, are passed over. With an empty formation
    // all members start at the same spot.
    for (size_t i = 0; i < ids.size(); ++i)
        if (auto* unit = dynamic_cast<Unit*>(UnitManager::GetUnit((*card)->m, ids[i]))) {
            unit->SetPos(kOutOfSight + (formation.empty() ? Vec2{} : formation[i]));
            unit->SetActivate(true);
            members.push_back(unit);
        }
    // A loop of its own, so that all members are placed and activated before the first drag
    // begins.
    for (Unit* unit : members)
        if (UnitDragger* dragger = unit->GetUnitDragger())
            dragger->BeginDrag(*unit, finger);
}
