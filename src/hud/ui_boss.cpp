/*
 * Shows the health of all present bosses as one sum, and loses the battle when their time runs
 * out. UnitCreated and UnitReturned keep the list of bosses and switch the panel, and OnFrame
 * works only while the panel is shown. The bosses share one clock.
 */
#include "hud/ui_boss.h"

#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>

const AtStart uiBoss{[] { Types::Add<UiBoss>(); }};

namespace {

constexpr float kHurry = 10; // seconds in which the time is red
constexpr Color kRed{1, 0, 0, 1};

// Bosses whose maps have displays of their own.
constexpr UnitType kWithoutPanel[] = {UnitType::Mon_R2_Boss, UnitType::Mon_R3_Boss, UnitType::Crocodile_Boss,
                                      UnitType::Mon_R6_Boss};

} // namespace

void UiBoss::Describe(TypeBuilder<UiBoss>& type)
{
    FIELDS(type, oImage, oTimer, tHp, tTimer, bar, bar_White);
}

void UiBoss::OnCreated()
{
    oImage->SetActive(false);
    timerColor = tTimer->color;
    EventManager::Add_Event(UEventType::UnitCreated, this, &UiBoss::UnitCreated);
    EventManager::Add_Event(UEventType::UnitReturned, this, &UiBoss::UnitReturned);
}

void UiBoss::UnitCreated(BattleEntity* boss)
{
    if (!boss || !UnitManager::GetData(boss->unitType).IsBoss || std::ranges::count(kWithoutPanel, boss->unitType))
        return;
    // Each further boss sets the shared clock back to the full time. A map with a BossTimer of 0
    // hides the timer, which also keeps OnFrame from counting down; otherwise the battle would be
    // lost at once.
    fullTime = static_cast<float>(MapHelper::GetData(GameManager::outData().mapId).BossTimer);
    oTimer->SetActive(fullTime > 0);
    tTimer->color = timerColor;
    // No real count of seconds is negative, so the next CountDown is sure to write the text.
    _shownTimerSec = -1;
    l_boss.push_back(boss);
    oImage->SetActive(true);
    loss.Kill();
    bar_White->amount = 0;
}

void UiBoss::UnitReturned(BattleEntity* fighter)
{
    // Other units erase nothing and change nothing. The panel stays until the last boss has been
    // returned.
    if (std::erase(l_boss, fighter) > 0 && l_boss.empty())
        oImage->SetActive(false);
}

void UiBoss::OnFrame()
{
    if (!oImage->ActiveSelf())
        return;
    ShowHp();
    const bool isAnyAlive = std::ranges::any_of(l_boss, [](const Ref<BattleEntity>& boss) { return !boss->IsDead(); });
    if (oTimer->ActiveSelf() && isAnyAlive) // a boss that has fallen was beaten in time
        CountDown();
}

void UiBoss::ShowHp()
{
    float hp = 0, full = 0;
    for (const Ref<BattleEntity>& boss : l_boss) {
        hp += std::max(0.0f, boss->GetHp()); // the last blow may take more than was left
        full += boss->GetFullHp();
    }
    if (hp == _shownHp && full == _shownFullHp)
        return;
    _shownHp = hp;
    _shownFullHp = full;
    tHp->text = MainUiHelper::FormatLargeNumber(hp) + "/" + MainUiHelper::FormatLargeNumber(full);

    const float ratio = full > 0 ? std::clamp(hp / full, 0.0f, 1.0f) : 0;
    // The white piece covers the gap between the old and the new ratio, so `bar` must keep its old
    // amount until the end. On a bar 200 long, a fall from 0.8 to 0.5 gives a width of 60, placed
    // at 0, the middle of the bar.
    if (std::abs(ratio - bar->amount) > 1e-6f) {
        const float length = LocalRect(*bar->object).Size().x;
        auto* white = bar_White->object->Get<RectTransform>();
        white->SetWidth(length * std::abs(ratio - bar->amount));
        white->object->SetLocalPosition({(std::min(ratio, bar->amount) - 0.5f) * length, 0});
        // A new blow ends the running animation, so that two don't drive the same amount.
        loss.Kill();
        bar_White->amount = 1;
        loss = Tween::Value(bar_White, &Image::amount, 0, 0.5f);
    }
    bar->amount = ratio;
}

void UiBoss::CountDown()
{
    fullTime = std::max(0.0f, fullTime - Time::Delta());
    // Fractions are cut off and the text is rebuilt only when the second changes: 75.4 shows as
    // "01:15".
    if (const int seconds = static_cast<int>(fullTime); seconds != _shownTimerSec) {
        _shownTimerSec = seconds;
        tTimer->text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
    }
    if (fullTime <= kHurry)
        tTimer->color = kRed;
    if (fullTime <= 0)
        GameManager::GameEnd(EndResult::DefeatByBossTimer);
}
