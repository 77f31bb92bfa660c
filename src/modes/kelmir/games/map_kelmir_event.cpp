/*
 * Leads one game from its explanation to its result and turns a loss into a lasting curse.
 * StartGame holds the waves and hands the game two callbacks; OnClick_Start, pressed by the player
 * or by StartByItself, sets it going. The game then reports back through onReady and onEnd, while
 * OnFrame may end it first when the time is up. Both ways lead to Finish, which lets the waves go
 * on.
 */
#include "modes/kelmir/games/map_kelmir_event.h"

#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/text/label.h"
#include "field/records/buff_icons.h"
#include "field/records/team.h"
#include "modes/kelmir/games/kelmir_event.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart mapKelmirEvent{[] { Types::Add<Map_Kelmir_Event>(); }};

namespace {

constexpr float kReading = 3; // seconds until automatic play presses the button

constexpr struct
{
    const char* start; // on the button
    float seconds;
    bool countsFromStart; // else from when the hero may choose
} kGames[] = {{"Str_Shuffle", 60, true}, {"Str_Flip", 90, false}, {"Str_Roll", 45, false}};

} // namespace

void Map_Kelmir_Event::Describe(TypeBuilder<Map_Kelmir_Event>& type)
{
    type.Base<Map_Kelmir>();
    FIELDS(type, l_event, oReady, oBtn, oIng, oTimer, tTitle, tInfo, tButton, tIng, tTimer);
    OPERATIONS(type, OnClick_Start);
}

void Map_Kelmir_Event::StartGame(int number)
{
    WaveManager::Hold();
    // Indexes l_event and kGames from 0, while the text keys below use the number from 1.
    game = number - 1;
    Kelmir_Event& event = *l_event[game];
    event.onReady = [this] { OnReady(); };
    event.onEnd = [this](bool won) { Finish(won); };
    EventManager::Listen(UEventType::PadEndDrag, &event, &Kelmir_Event::StayHere); // the player chooses
    event.Show();
    tButton->text = Lan::Get(kGames[game].start);
    tTitle->text = Lan::Get(Format("Event_{0}_Title", number));
    tInfo->text = Lan::Get(Format("Event_{0}_Explain", number));
    tIng->text = Lan::Get(Format("Event_{0}_Info", number));
    Run(StartByItself(), Alive);
}

Task<> Map_Kelmir_Event::StartByItself()
{
    const std::function<bool()> isAuto = &Kelmir_Event::IsAuto;
    do { // the player may switch it on or off while he reads
        co_await Until(isAuto);
        // If automatic play is off when the 3 seconds are over, the loop waits for it again and
        // then gives the full time anew.
        co_await Delay(kReading);
    } while (!isAuto());
    OnClick_Start();
}

std::optional<Vec2> Map_Kelmir_Event::GetErrand(Vec2, bool) const
{
    return l_event[game]->GetErrand();
}

void Map_Kelmir_Event::OnClick_Start()
{
    // The hidden button marks a started game, so a press by both the player and StartByItself
    // starts it once.
    if (!oBtn->ActiveSelf())
        return;
    oBtn->SetActive(false);
    // The shuffle itself counts here: 0.3 + 10 * 0.5 = 5.3 of the 60 seconds pass before the hero
    // may choose.
    if (kGames[game].countsFromStart)
        StartTimer();
    else
        oReady->SetActive(false);
    l_event[game]->NextChoice(); // whoever has only walked in hasn't chosen
    l_event[game]->Start();
}

void Map_Kelmir_Event::OnReady()
{
    if (!kGames[game].countsFromStart)
        StartTimer();
    oReady->SetActive(false);
    oIng->SetActive(true);
}

void Map_Kelmir_Event::StartTimer()
{
    timer = kGames[game].seconds;
    oTimer->SetActive(true);
}

void Map_Kelmir_Event::OnFrame()
{
    if (timer <= 0 || l_event[game]->IsJudging()) // a choice made in time still counts
        return;
    timer -= Time::Delta();
    const int seconds = Round(std::max(timer, 0.0f));
    tTimer->text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
    if (timer > 0)
        return;
    Toast("Str_TimerEnd");
    Finish(false);
}

void Map_Kelmir_Event::Finish(bool won)
{
    // Stops OnFrame, which would otherwise finish the game a second time.
    timer = 0;
    l_event[game]->Hide();
    oIng->SetActive(false);
    oTimer->SetActive(false);
    // The amount decides which message follows, since a game can weigh partial success.
    if (const float curse = l_event[game]->GetCurse(won); curse > 0)
        Curse(curse);
    else
        Toast("Event_1_Correct");
    WaveManager::Hold(false);
}

// Stays until the end of the run; a further one adds to it.
void Map_Kelmir_Event::Curse(float up)
{
    for (const StatType stat : {StatType::Curse_Mon_Atk_Up, StatType::Curse_Mon_Hp_Up})
        StatManager::AddStat(stat, kPlayer, Stat(stat, Kelmir_Complexity::EVENTROOM_CURSE, {up}));
    // Read after the addition, so the message and the icon show the stat's total, not only what
    // this game has added.
    const std::string times = Format("{0:F1}", StatManager::GetStatValue(StatType::Curse_Mon_Atk_Up, kPlayer));
    Toast("Str_Event_Curse", times);
    BuffIcons::AddBuff(BuffIconType::Curse_Mon_Atk_Hp_Up, times);
}
