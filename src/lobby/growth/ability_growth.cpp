/*
 * Shows a grid of abilities that are learned for points and gold, spreading outward from a start
 * cell. A tap opens the popup for one ability or, in quick mode, adds the cell to a list learned
 * in one request; both ways end in Learn. What is learned comes from HeroData, while the quick
 * choice lives here until it is sent. UpdateUi redraws from both, and also runs whenever the
 * server data changes.
 */
#include "lobby/growth/ability_growth.h"

#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "engine/lists.h"
#include "engine/objects/world.h"
#include "engine/templates/type_builder.h"
#include "engine/time/tween.h"
#include "lobby/frame/ask.h"
#include "rules/abilities/ability_grid.h"
#include "rules/abilities/ability_helper.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "session/api/growth_actions.h"

#include <algorithm>

const AtStart abilityGrowth{[] { Types::Add<Ability_Growth, Popup_AbilityInfo, UiAbility>(); }};

namespace {

constexpr float kStep = 130; // between neighbours
// Indexed by the number of UiAbility::State, so the order here has to follow that enum, with a
// colour for each state.
constexpr Color kGrounds[] = {Color{0.29f, 0.24f, 0.42f, 1}, Color{0.48f, 0.44f, 0.69f, 1}, Color{0.35f, 0.8f, 0.3f, 1},
                              Color{1, 0.76f, 0.18f, 1}}; // by state

// The result of Find is dereferenced unchecked, so the kind must be in the chart.
const ChartRow& RowOf(int kind)
{
    return *ChartManager::GetChart(Chart::Chart_AbilityPage).Find(kind);
}

SpriteRef PictureOf(int kind)
{
    return AtlasLoader::GetSprite(AtlasType::InGameUI, RowOf(kind).Text("Image"));
}

bool IsRare(int kind)
{
    return RowOf(kind).Int("StatType") == static_cast<int>(StatType::All_Atk_Per_Up);
}

// Having exactly enough counts as enough: 5 of 5 stays white, 4 of 5 turns reddish.
void SetCost(Label& label, int64_t have, int64_t need)
{
    label.text = Format("{0:N0}", need);
    label.color = have < need ? Color{1, 0.42f, 0.42f, 1} : Color{1, 1, 1, 1};
}

// Judges the price of all the abilities together. Points come first, so a player short of both is
// told about the points.
bool CanPayAbilities(int count)
{
    if (HeroData::info().GetAbilityLeftCount() < AbilityHelper::GetPrice(count)) {
        Toast("Warning_NoPoint");
        return false;
    }
    return ShopHelper::CanPay(RewardType::Gold, AbilityHelper::GetNeedGold(count));
}

} // namespace

// ---- A cell

void UiAbility::Describe(TypeBuilder<UiAbility>& type)
{
    FIELDS(type, ground, icon, oRare, oSelect, oChosen);
    OPERATIONS(type, OnClick_Icon);
}

void UiAbility::SetUi(int newKind)
{
    kind = newKind;
    icon->sprite = PictureOf(kind);
    oRare->SetActive(IsRare(kind));
}

void UiAbility::SetState(State state)
{
    ground->color = kGrounds[static_cast<size_t>(state)];
    icon->color.a = state == State::Closed ? 0.35f : 1;
    oSelect->SetActive(state == State::Reachable);
    oChosen->SetActive(state == State::Chosen);
}

void UiAbility::ShowEf()
{
    Tween::PunchScale(object, {0.5f, 0.5f}, 0.6f, 4).RealTime();
}

// ---- The map

void Ability_Growth::Describe(TypeBuilder<Ability_Growth>& type)
{
    FIELDS(type, map, uiElement, tAbilityLeft, tResetGold, tQuickLearn_Gold, tQuickLearn_Point, oBtnReset, oQuickLearn,
           oCheck, oQuickLearnUI);
    OPERATIONS(type, OnClick_QuickLearn, OnClick_LearnAll, OnClick_Reset);
}

// This cell is the pattern that ResetUi copies, so it stays hidden itself.
void Ability_Growth::OnCreated()
{
    uiElement->object->SetActive(false);
}

void Ability_Growth::OnEnabled()
{
    EventManager::Listen(UEventType::ServerDataChanged, this, &Ability_Growth::UpdateUi);
}

void Ability_Growth::Show()
{
    isQuick = false;
    chosen.clear();
    // Has to be read before UpdateUi, which creates the cells. The map is centred only at the
    // first showing, so later ones keep the place the player scrolled to.
    const bool isFirst = cells.empty();
    UpdateUi();
    if (isFirst)
        map->SetPosition({0.5f, 0.5f});
    if (!HeroData::info().v_p) // the abilities were learned by older rules, and have to be reset
        Popup_Common::Tell(Lan::Get("Str_Growth_Reset_New"))->MustAnswer()->SetCallBack_Common([] {
            Ask::ForRewards(API::ResetAbility());
        });
}

// Creates the cells once and gives them their kinds from the seed. With a new seed the loop finds
// them all there, so they keep their places and change only their kinds.
void Ability_Growth::ResetUi()
{
    seed = HeroData::info().seed;
    const AbilityGrid grid(seed);
    const Vec2 middle = map->content->Size() * 0.5f;
    for (int i = static_cast<int>(cells.size()); i < AbilityGrid::kCells; ++i) {
        UiAbility& cell =
            *Instantiate(*uiElement->object, uiElement->object->Parent(), {.active = true})->Get<UiAbility>();
        cell.cell = i;
        // Places are counted from the middle of the grid. If the side were 5, cell 7 would be in
        // column 2 of row 1, giving (0, 1), which is 130 from the middle; cell 12 would be the
        // middle itself.
        const int half = AbilityGrid::kSide / 2;
        const Vec2 place{static_cast<float>(i % AbilityGrid::kSide - half),
                         static_cast<float>(half - i / AbilityGrid::kSide)};
        cell.object->Get<RectTransform>()->SetAnchoredPosition(middle + place * kStep);
        cell.SetCallBack([this, i] { Tap(i); });
        // A cell's position in this list equals its number on the grid; Tap and Learn index by it.
        cells.push_back(&cell);
    }
    for (const Ref<UiAbility>& cell : cells)
        cell->SetUi(grid.KindOf(cell->cell));
}

void Ability_Growth::UpdateUi()
{
    const HeroData& heroes = HeroData::info();
    // The kinds depend on the seed, so another one in the server data means the pictures have to
    // be set anew before the states.
    if (cells.empty() || seed != heroes.seed)
        ResetUi();
    for (const Ref<UiAbility>& ability : cells) {
        const int cell = ability->cell;
        using enum UiAbility::State;
        const bool isOpen = cell == AbilityGrid::kStart || heroes.IsActive(cell);
        const bool isChosen = Contains(chosen, cell);
        // The order matters: a learned cell may also border on others, and a chosen one is still
        // reachable, so the stronger state is asked first.
        ability->SetState(isOpen ? Learned : isChosen ? Chosen : IsReachable(cell) ? Reachable : Closed);
    }
    const int64_t gold = CostData::info().GetReward(RewardType::Gold);
    tAbilityLeft->text = Format(Lan::Get("Str_LeftPoint"), heroes.GetAbilityLeftCount());
    SetCost(*tResetGold, gold, AbilityHelper::GetResetGold());
    // Hidden during a quick choice, and when there is nothing to reset.
    oBtnReset->SetActive(!heroes.l_ab2.empty() && !isQuick);
    oQuickLearn->SetActive(heroes.r_c > 0);
    oCheck->SetActive(isQuick);
    oQuickLearnUI->SetActive(isQuick);
    const int count = static_cast<int>(chosen.size());
    SetCost(*tQuickLearn_Gold, gold, AbilityHelper::GetNeedGold(count));
    SetCost(*tQuickLearn_Point, heroes.GetAbilityLeftCount(), AbilityHelper::GetPrice(count));
}

// A cell is reachable beside the start, a learned cell or a chosen one, so a quick choice can go
// on from its own last cell. It doesn't look at whether the cell itself is learned or chosen;
// callers check that.
bool Ability_Growth::IsReachable(int cell) const
{
    const auto isNear = [cell](int other) { return AbilityGrid::AreNeighbours(cell, other); };
    return isNear(AbilityGrid::kStart) || std::ranges::any_of(chosen, isNear) ||
           std::ranges::any_of(HeroData::info().l_ab2, isNear, &HeroData::Ability::id);
}

void Ability_Growth::Tap(int cell)
{
    const bool isLearned = HeroData::info().IsActive(cell);
    if (cell == AbilityGrid::kStart)
        return;
    if (isQuick) {
        // Each cell is reachable when it is added, so the list stays in an order in which it can
        // be learned. A second tap doesn't take a cell out; switching quick mode clears the whole
        // choice.
        if (!isLearned && IsReachable(cell) && !Contains(chosen, cell))
            chosen.push_back(cell);
        UpdateUi();
    } else
        PopUpManager::ShowPopUp<Popup_AbilityInfo>()->SetUi(cells[static_cast<size_t>(cell)]->kind,
                                                            !isLearned && IsReachable(cell), isLearned,
                                                            IfAlive(this, [this, cell] { Run(Learn({cell}), Alive); }));
}

// Takes the list by value, as it is needed after the wait. The price is checked here for the
// single ability from the popup; OnClick_LearnAll has checked its own before. There is no redraw
// at the end, because UpdateUi listens for the changed server data.
Task<> Ability_Growth::Learn(std::vector<int> list)
{
    if (!CanPayAbilities(static_cast<int>(list.size())))
        co_return;
    std::vector<std::pair<int, int>> body;
    for (const int cell : list)
        body.emplace_back(cell, cells[static_cast<size_t>(cell)]->kind);
    const ApiCallBack learned = co_await Waiting(API::LearnAbility(std::move(body)));
    if (API::TellFailure(learned))
        co_return;
    Sound_Manager::Play_Sound("Ability_Learn");
    for (const int cell : list)
        cells[static_cast<size_t>(cell)]->ShowEf();
}

void Ability_Growth::OnClick_QuickLearn()
{
    isQuick = !isQuick;
    chosen.clear();
    UpdateUi();
}

void Ability_Growth::OnClick_LearnAll()
{
    if (chosen.empty() || !CanPayAbilities(static_cast<int>(chosen.size())))
        return; // the choice stays
    // The exchange hands the list over and leaves the choice empty, so the redraw below no longer
    // shows it. It comes after the payment check, which would otherwise lose the choice on
    // refusal.
    Run(Learn(std::exchange(chosen, {})), Alive);
    isQuick = false;
    UpdateUi();
}

// The gold is checked before the question, so the player isn't asked about a reset he can't pay
// for.
void Ability_Growth::OnClick_Reset()
{
    const int gold = AbilityHelper::GetResetGold();
    if (!ShopHelper::CanPay(RewardType::Gold, gold))
        return;
    Popup_Common::Ask(Format(Lan::Get("Warning_Ability_Reset"), Format("{0:N0}", gold),
                             Format("{0:N0}", AbilityHelper::GetTotalNeedGold())),
                      [] { Ask::ForRewards(API::ResetAbility()); });
}

// ---- One ability

void Popup_AbilityInfo::Describe(TypeBuilder<Popup_AbilityInfo>& type)
{
    FIELDS(type, icon, tExplain, tPoint, tGold, tState, oBtnLearn, oCost);
    OPERATIONS(type, OnClick_Learn);
}

// There are three cases: learnable shows the cost and the button, learned shows a caption without
// the cost, and too far away shows a caption with the cost but no button.
void Popup_AbilityInfo::SetUi(int kind, bool canLearn, bool isLearned, std::function<void()> learn)
{
    onClickLearn = std::move(learn);
    const ChartRow& row = RowOf(kind);
    const float value = row.Float("Value");
    const int etc = row.Int("Etc");
    icon->sprite = PictureOf(kind);
    tExplain->text = MainUiHelper::ConvertDigitToColor(
        StatHelper::GetStatExplain(static_cast<StatType>(row.Int("StatType")), {&value, 1}, {&etc, 1}));
    SetCost(*tPoint, HeroData::info().GetAbilityLeftCount(), AbilityHelper::GetPrice(1));
    SetCost(*tGold, CostData::info().GetReward(RewardType::Gold), AbilityHelper::GetNeedGold(1));
    oCost->SetActive(!isLearned);
    oBtnLearn->SetActive(canLearn);
    tState->text = canLearn ? "" : Lan::Get(isLearned ? "Str_Learned" : "Str_Ability_Far");
}

void Popup_AbilityInfo::OnClick_Learn()
{
    HideUI();
    // Moving the callback out first means a second press finds nothing to run, and the local copy
    // stays valid while it is called.
    if (const std::function<void()> learn = std::exchange(onClickLearn, {}))
        learn();
}
