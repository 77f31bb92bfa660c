/*
 * Runs the clock of a timed battle and leaves the content to the derived field. The first frame
 * lays random walls and, one frame later, calls Open and shows the rules; after that OnFrame
 * counts down, calls SecondPassed, and clears the map at zero.
 */
#include "modes/timed_field.h"

#include "battle/buffs/buff_manager.h"
#include "battle/game/game_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "engine/random/random.h"
#include "engine/storage/preferences.h"
#include "engine/time/timer.h"
#include "modes/popup_dungeon_tip.h"
#include "rules/text/format.h"

void TimedField::OnFirstFrame()
{
    constexpr int kLayouts = 9;
    Map::OnFirstFrame();
    LayWalls(Format("MapData_Stage_Normal_{0}.txt", Random::Int(1, kLayouts + 1)));
    GameManager::Play_BGM();
    ShowTime();
    NextFrame(this, 1, [this] {
        Open();
        ShowRules();
    });
    // The only wave begins when the hero is there: it brings the first barrel, and what his abilities give him for it.
    NextFrame(this, 2, [] {
        if (WaveManager::instance)
            WaveManager::instance->GoToWave(1);
    });
}

void TimedField::ShowRules()
{
    auto* rules = Preferences::Has(seenKey) ? nullptr : PopUpManager::ShowPopUp<Popup_DungeonTip>();
    // Without a popup the starting buffs come at once; otherwise they wait until its callback.
    if (!rules) {
        BuffManager::AddStartBuffs();
        return;
    }
    Preferences::Set(seenKey, 1);
    Preferences::FlushSoon();
    rules->SetUi(GameManager::mapType())->AddCallBack(IfAlive(this, [this] {
        if (object->ActiveInHierarchy()) // not if the scene is closing
            BuffManager::AddStartBuffs();
    }));
}

void TimedField::OnFrame()
{
    if (!IsRunning())
        return;
    // Stops at zero, so the clock can't show a negative time.
    duration = std::max(duration - Time::Delta(), 0.0f);
    ShowTime();
    if (duration <= 0)
        ClearMap();
    else if (second.Flow(1))
        SecondPassed();
}

void TimedField::ShowTime()
{
    const int left = static_cast<int>(duration);
    // Sends the text only when the whole second changes; the initial -1 lets the first call
    // through. 125.7 seconds become 125 and are shown as 02:05.
    if (std::exchange(shownSeconds, left) != left)
        EventManager::Invoke_Event(UEventType::InGameTimerText, Format("{0:00}:{1:00}", left / 60, left % 60));
}
