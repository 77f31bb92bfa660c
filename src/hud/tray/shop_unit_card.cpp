/*
 * Fills one tray card from the roster and keeps it current, and lets a drag on it bring waiting
 * members onto the field. SetData takes a new list and redraws what depends on it. Between such
 * calls OnFrame follows the revive timers and the members' states by itself. Both reach the text
 * through the virtual ShowCount, so the card with a grid can show another count while the base
 * still records `standing`.
 */
#include "hud/tray/shop_unit_card.h"

#include "battle/fighters/unit.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/game/game_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/platform/constant.h"
#include "core/popups/popup_manager.h"
#include "engine/animation/animator.h"
#include "engine/lists.h"
#include "hud/popup_unit_info.h"
#include "hud/tray/shop_area_manager.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>

const AtStart shopUnitCard{[] { Types::Add<ShopUnitCard, ShopUnitCard_Strategy>(); }};

namespace {

constexpr Color kStanding{0.42f, 0.83f, 0.36f, 1}, kFallen{1, 0.55f, 0.16f, 1};

// The part of a card's members that stand. Some of the fallen stay on the field until the hero helps them up.
float GetStanding(const FieldUnitData& card)
{
    // The divisor is the number of ids, not of members found: a card with four ids and two members
    // that are not Dead gives 0.5.
    const auto standing = std::ranges::count_if(UnitManager::GetMembers(card), [](const BattleEntity* member) {
        return member->GetState() != BattleEntity::State::Dead;
    });
    return static_cast<float>(standing) / static_cast<float>(card.l_id.size());
}

bool IsPlacedAnytime()
{
    return GameManager::mode().placing == ModeRules::Placing::Anytime;
}

} // namespace

void ShopUnitCard::Describe(TypeBuilder<ShopUnitCard>& type)
{
    FIELDS(type, animator, icon, grade, gauge, tCount, oMerge, tExceedCount);
    OPERATIONS(type, OnClick, OnClick_Merge);
}

void ShopUnitCard::SetData(Cards newData, UnitType newUnitType, int newUnitMax)
{
    listData = std::move(newData);
    unitType = newUnitType;
    unitMax = newUnitMax;
    icon->sprite = AtlasLoader::GetSprite(UnitHelper::GetIcon(unitType));
    grade->color = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(unitType));
    // Needs the list and the limit stored above, and runs the override of the derived card if
    // there is one.
    ShowCount();

    oMerge->SetActive(!hideMergeBtn && UnitManager::CanMerge(unitType));
    const int count = static_cast<int>(listData.size());
    const bool exceeds = count > unitMax;
    // Five cards with a limit of three read "-2". Without an excess the label is hidden, so its
    // text doesn't matter then.
    tExceedCount->text = Format("-{0}", count - unitMax);
    tExceedCount->object->SetActive(exceeds);
    // The animation of a new card goes on to the right state by itself.
    const std::string& now = animator->Current();
    // Plays only if the current animation belongs to the other state, so a refresh neither
    // restarts a loop nor cuts short a fitting "Upgrade". If the fourth card arrives at a limit of
    // three while "Upgrade" runs, "Excess" replaces it.
    if (exceeds ? now != "Excess" && now != "UpgradeExceed" : now != "Idle" && now != "Upgrade")
        animator->Play(exceeds ? "Excess" : "Idle");
}

void ShopUnitCard::ShowCount()
{
    standing = CountStanding();
    // Sums of fractions such as thirds can miss a whole number by a rounding error. The tolerance
    // shows those as "2" and not "2.0", while 1.5 keeps its decimal.
    const bool isWhole = std::abs(standing - std::nearbyint(standing)) < 1e-5f;
    const std::string part = Format(isWhole ? "{0:0}" : "{0:0.0}", standing);
    const int count = std::min(static_cast<int>(listData.size()), unitMax);
    tCount->text = Format(standing > 0 ? "{0}/{1}" : "<color=#FF6666>{0}</color>/{1}", part, count);
}

float ShopUnitCard::CountStanding() const
{
    float cards = 0;
    for (const UnitManager::Card& card : listData) // which may differ in size: an offer enlarges new ones
        cards += GetStanding(*card);
    return cards;
}

void ShopUnitCard::OnFrame()
{
    // The smallest ratio wins: with cards at 0.75 and 0.25 the gauge stands at 0.75, for the
    // second one. With nobody on the way back it is full.
    float left = 1; // to whom comes back next
    bool isReturning = false;
    for (const UnitManager::Card& card : listData) {
        left = std::min(left, card->GetRatio());
        isReturning |= card->reviveTimer > 0;
    }
    gauge->amount = isReturning ? 1 - left : 1;
    // An exact comparison is enough, as unchanged members give the same sum again. ShowCount
    // stores the new value, so the text is rebuilt only after a change.
    if (CountStanding() != standing) // no event tells that somebody lies down, or gets up again
        ShowCount();
    gauge->color = isReturning || standing == 0 ? kFallen : kStanding;

    auto* merge = oMerge->Get<Animator>();
    const char* look = UnitManager::CanPlace() ? "Call" : "Refused";
    // Played on a change only, or the animation would start over in each frame.
    if (oMerge->ActiveSelf() && merge->Current() != look)
        merge->Play(look);
}

void ShopUnitCard::Upgrade()
{
    // Reads the label that SetData switches, so the new data has to be set first.
    animator->Play(tExceedCount->object->ActiveSelf() ? "UpgradeExceed" : "Upgrade");
}

bool ShopUnitCard::IsAvailableToMerge() const
{
    return object->ActiveSelf() && oMerge->ActiveSelf();
}

void ShopUnitCard::SetHideMergeBtn(bool hide)
{
    // Hiding works at once, but showing waits for the next SetData, which also asks whether a
    // merge is possible.
    hideMergeBtn = hide;
    if (hide)
        oMerge->SetActive(false);
}

void ShopUnitCard::OnClick()
{
    if (auto* popup = PopUpManager::ShowPopUp<Popup_UnitInfo>())
        popup->SetUnit(unitType, true);
}

// ---- With a grid

void ShopUnitCard_Strategy::Describe(TypeBuilder<ShopUnitCard_Strategy>& type)
{
    type.Base<ShopUnitCard>();
    FIELDS(type, oPoints, tPoints);
}

void ShopUnitCard_Strategy::SetData(Cards newData, UnitType newUnitType, int newUnitMax)
{
    // The base stores `unitType`, by which the points below are looked up.
    ShopUnitCard::SetData(std::move(newData), newUnitType, newUnitMax);
    oPoints->SetActive(GameManager::mode().isDuel);
    tPoints->text = std::to_string(UnitHelper::GetArenaPoints(unitType));
}

void ShopUnitCard_Strategy::ShowCount()
{
    // Its text is replaced below, but the call must stay: it updates `standing`, without which
    // OnFrame would see a change again and again.
    ShopUnitCard::ShowCount();
    const auto waiting = std::ranges::count_if(listData, [](const UnitManager::Card& card) { return !card->onStage; });
    const bool isCalling = IsPlacedAnytime() && waiting > 0;
    tCount->text = Format(isCalling ? "<color=#FFD94A><size=130%>{0}</size></color>/{1}" : "{0}/{1}",
                          static_cast<int>(waiting), static_cast<int>(listData.size()));
}

bool ShopUnitCard_Strategy::WantsDrag(Vec2 direction) const
{
    constexpr float kFlat = 0.5f; // flatter drags scroll the tray, if it has more cards than fit
    // With a scrollable tray, a drag of (10, 4) scrolls, as 4 is not above 5, while (10, 6) takes
    // the unit. Otherwise any direction takes it.
    return !ShopAreaManager::IsScrollable() || std::abs(direction.y) > kFlat * std::abs(direction.x);
}

void ShopUnitCard_Strategy::BeginDrag(int finger)
{
    constexpr Vec2 kOutOfSight{3000, 0}; // until the members are at the finger
    const auto* card = FindIf(listData, [](const UnitManager::Card& one) {
        return !one->onStage && !UnitManager::IsAllDead(*one); // a card that waits for room has no members yet
    });
    // Checked before any member is moved or activated, so a refused drag leaves the card as it
    // was.
    if (!UnitManager::CanPlace() || !card || UnitDragger::IsAnyHeld())
        return;
    const std::vector<int>& ids = (*card)->l_id;
    const auto formation = Constant::summonPos(static_cast<int>(ids.size()));
    // Ids that yield no Unit are skipped. The dragger is given a single member, the last one
    // found, and without one no drag begins.
    Unit* taken = nullptr;
    for (size_t i = 0; i < ids.size(); ++i)
        if (auto* unit = dynamic_cast<Unit*>(UnitManager::GetUnit((*card)->m, ids[i]))) {
            unit->SetPos(kOutOfSight + (formation.empty() ? Vec2{} : formation[i]));
            unit->SetActivate(true);
            taken = unit;
        }
    if (taken)
        UnitDragger::BeginDrag(*taken, finger);
}
