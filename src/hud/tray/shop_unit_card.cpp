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

// Some of the fallen stay on the field until the hero helps them up.
bool IsAnyoneStanding(const ShopUnitCard::Cards& cards)
{
    return std::ranges::any_of(cards, [](const UnitManager::Card& card) {
        return !std::ranges::all_of(UnitManager::GetMembers(*card), [](const BattleEntity* member) {
            return member->GetState() == BattleEntity::State::Dead;
        });
    });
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

void ShopUnitCard::SetData(Cards newData, UnitType newUnitType, float alive, int count, int unitMax)
{
    listData = std::move(newData);
    unitType = newUnitType;
    icon->sprite = AtlasLoader::GetSprite(UnitHelper::GetIcon(unitType));
    grade->color = UnitHelper::GetInGradeColor(UnitHelper::GetUnitInGrade(unitType));

    const bool isWhole = std::abs(alive - std::nearbyint(alive)) < 1e-5f;
    const std::string alivePart = Format(isWhole ? "{0:0}" : "{0:0.0}", alive);
    tCount->text =
        Format(alive > 0 ? "{0}/{1}" : "<color=#FF6666>{0}</color>/{1}", alivePart, std::min(count, unitMax));

    oMerge->SetActive(!hideMergeBtn && UnitManager::CanMerge(unitType));
    const bool exceeds = count > unitMax;
    tExceedCount->text = Format("-{0}", count - unitMax);
    tExceedCount->object->SetActive(exceeds);
    // The animation of a new card goes on to the right state by itself.
    const std::string& now = animator->Current();
    if (exceeds ? now != "Excess" && now != "UpgradeExceed" : now != "Idle" && now != "Upgrade")
        animator->Play(exceeds ? "Excess" : "Idle");
}

void ShopUnitCard::OnFrame()
{
    float left = 1;
    for (const UnitManager::Card& card : listData)
        left = std::min(left, card->GetRatio());
    gauge->amount = left;
    gauge->color = IsAnyoneStanding(listData) ? kStanding : kFallen;

    auto* merge = oMerge->Get<Animator>();
    const char* look = UnitManager::CanPlace() ? "Call" : "Refused";
    if (oMerge->ActiveSelf() && merge->Current() != look)
        merge->Play(look);
}

void ShopUnitCard::Upgrade()
{
    animator->Play(tExceedCount->object->ActiveSelf() ? "UpgradeExceed" : "Upgrade");
}

bool ShopUnitCard::IsAvailableToMerge() const
{
    return object->ActiveSelf() && oMerge->ActiveSelf();
}

void ShopUnitCard::SetHideMergeBtn(bool hide)
{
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

void ShopUnitCard_Strategy::SetData(Cards newData, UnitType newUnitType, float alive, int count, int unitMax)
{
    ShopUnitCard::SetData(std::move(newData), newUnitType, alive, count, unitMax);
    const auto waiting = std::ranges::count_if(listData, [](const UnitManager::Card& card) { return !card->onStage; });
    const bool isCalling = IsPlacedAnytime() && waiting > 0;
    tCount->text = Format(isCalling ? "<color=#FFD94A><size=130%>{0}</size></color>/{1}" : "{0}/{1}",
                          static_cast<int>(waiting), static_cast<int>(listData.size()));
    oPoints->SetActive(GameManager::mode().isDuel);
    tPoints->text = std::to_string(UnitHelper::GetArenaPoints(unitType));
}

bool ShopUnitCard_Strategy::WantsDrag(Vec2 direction) const
{
    constexpr float kFlat = 0.5f; // flatter drags scroll the tray, if it has more cards than fit
    return !ShopAreaManager::IsScrollable() || std::abs(direction.y) > kFlat * std::abs(direction.x);
}

void ShopUnitCard_Strategy::BeginDrag(int finger)
{
    constexpr Vec2 kOutOfSight{3000, 0}; // until the members are at the finger
    const auto* card = FindIf(listData, [](const UnitManager::Card& one) {
        return !one->onStage && !UnitManager::IsAllDead(*one); // a card that waits for room has no members yet
    });
    if (!UnitManager::CanPlace() || !card || UnitDragger::IsAnyHeld())
        return;
    const std::vector<int>& ids = (*card)->l_id;
    const auto formation = Constant::summonPos(static_cast<int>(ids.size()));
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
