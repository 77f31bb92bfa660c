/*
 * Gives developers a table of controls that change a running battle. A click arrives from
 * CheatPanel with the text of its field, either converted to a number or enumeration or passed on
 * as typed for the handler to read. The handler checks it, writes a "[Cheat]" line to the log and
 * calls the manager concerned. Handlers for one mode ask first whether that mode's object exists
 * and otherwise leave the battle as it is. Adding and clearing stats are methods of the popup, as
 * they read two input fields of its own.
 */
#include "hud/cheats/popup_cheat.h"

#include "battle/buffs/buff_manager.h"
#include "battle/fighters/battle_helper.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "battle/waves/wave_manager.h"
#include "characters/heroes/hero.h"
#include "core/assets/asset_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/random/random.h"
#include "engine/text/markup.h"
#include "field/camera/main_camera.h"
#include "field/effects/effect_manager.h"
#include "hud/cheats/enum_words.h"
#include "hud/popup_map.h"
#include "modes/defense.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/charts/chart_manager.h"
#include "rules/pick.h"
#include "rules/quests/acts.h"
#include "rules/save/quest_data.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/api/cheat_actions.h"

namespace {

constexpr int kCheatStat = Stat::STAT_GLOBAL; // for every fighter of the side

using StatWords = EnumWords<StatType, 0, 1, 2, 3, 41, 42, 43>;
using UnitWords = EnumWords<UnitType, 0, 1, 2, 3, 4>;
using BuffWords = EnumWords<BuffType, 0>;
using SynergyWords = EnumWords<SynergyType, 0>;

// Uses the map without asking for null. That holds because CheatPanel runs an action only after
// IsReady(), which here means that there is a map.
Vec2 AnyPlace()
{
    return MapManager::GetMap()->GetMapRandPositionWithOutNavObstacle();
}

// ---- The player's units

std::optional<UnitType> ReadUnit(const std::string& text)
{
    // Read() takes any number, even one that no unit has, so the chart decides in the end. Names
    // must match in case, unlike those of stats and synergies.
    const std::optional<UnitType> type = UnitWords::Read(text, true);
    return type && ChartManager::IsIDExist(Chart::Chart_Unit, static_cast<int>(*type)) ? type : std::nullopt;
}

// Adds a card, as opposed to OnClick_Summon_NormalUnit(), which creates the fighter itself. Text
// that names no unit is dropped without a message, here and in the other controls that use
// ReadUnit().
void OnClick_SummonAlly(const std::string& text)
{
    if (const auto type = ReadUnit(text)) {
        Log::Info("[Cheat] SummonAlly: {}", UnitWords::Name(*type));
        UnitManager::AddMyUnitCard(*type);
    }
}

void OnClick_SummonAllyx10(const std::string& text)
{
    if (const auto type = ReadUnit(text)) {
        Log::Info("[Cheat] SummonAlly x10: {}", UnitWords::Name(*type));
        for (int i = 0; i < 10; ++i)
            UnitManager::AddMyUnitCard(*type);
    }
}

void OnClick_Summon_NormalUnit()
{
    const std::vector<UnitRow>& rows = UnitHelper::GetData();
    // Draws from all rows of the unit data, so the ally can be of whatever kind they list.
    const UnitType type = PickOne(rows).t;
    Log::Info("[Cheat] Summon_NormalUnit: {} 랜덤 소환", UnitWords::Name(type));
    UnitManager::Create({.t = type, .m = kPlayer, .p = AnyPlace()}, {});
}

void OnClick_CheatRemoveAllMyUnitCard()
{
    // A copy, so that removing cards doesn't disturb the loop. It also keeps its size, which the
    // log reports at the end.
    const std::vector<UnitManager::Card> cards = UnitManager::GetMyCards();
    for (auto card = cards.rbegin(); card != cards.rend(); ++card)
        UnitManager::RemoveMyUnitCard(*card);
    Log::Info("[Cheat] RemoveAllMyUnitCard: 제거된 용병 카드 {}개", cards.size());
}

// Without a sort, kills all. Monsters still to come are spared: the boss whose death wins may be among them.
int KillAll(Team team, std::optional<UnitSort> sort, bool withEffect)
{
    int killed = 0;
    for (BattleEntity* fighter : UnitManager::GetUnits(team)) {
        // Fighters that are dead but still listed are left out, so the count that the callers log
        // is of those killed now.
        if (fighter->IsDead() || (sort && UnitHelper::GetUnitSort(fighter->unitType) != *sort))
            continue;
        // Taken before Dead(), so that the effect doesn't depend on what death does to the
        // fighter's position.
        const Vec2 position = fighter->GetPos();
        fighter->Dead();
        if (withEffect)
            EffectManager::CreateAt(Ef_Type::Ef_Death, position);
        ++killed;
    }
    return killed;
}

void OnClick_AllKill_Ally()
{
    // The killing happens while the argument of the log is worked out, so removing this line would
    // remove the action too. Fighters on the player's side of another sort than UnitSort::Unit
    // stay alive.
    Log::Info("[Cheat] AllKill_Ally: 아군 용병 {}마리 처치", KillAll(kPlayer, UnitSort::Unit, false));
}

// ---- Enemies

void OnClick_Summon(const std::string& text)
{
    const auto type = ReadUnit(text);
    if (!type)
        return;
    const UnitSort sort = UnitHelper::GetUnitSort(*type);
    Log::Info("[Cheat] Summon(Enemy): {} (sort={})", UnitWords::Name(*type), static_cast<int>(sort));
    // A boss gets 100 and 5 where all other sorts get 1 and 1.
    const ExtraData strength = sort == UnitSort::Boss ? UnitManager::GetExtraData(*type, 100, 5, false)
                                                      : UnitManager::GetExtraData(*type, 1, 1, false);
    UnitManager::SummonMonster(*type, BattleHelper::GetOtherTeam(kPlayer), AnyPlace(), strength,
                               [](BattleEntity& summoned) {
                                   // While a recording is made, the camera follows the newcomer.
                                   // This runs in the callback because the fighter is handed over
                                   // there and not returned.
                                   if (AssetManager::Get().recording)
                                       MainCamera::SetTarget(summoned.object);
                               });
}

void OnClick_AllKill()
{
    Log::Info("[Cheat] AllKill: 적 전체 제거");
    // The empty sort means all sorts, bosses included; OnClick_AllKill_Normal() below narrows it
    // to UnitSort::Monster.
    KillAll(BattleHelper::GetOtherTeam(kPlayer), {}, true);
}

void OnClick_AllKill_Normal()
{
    // As with the allies, the call inside the log does the killing.
    Log::Info("[Cheat] AllKill_Normal: 일반 몬스터 {}마리 처치",
              KillAll(BattleHelper::GetOtherTeam(kPlayer), UnitSort::Monster, true));
}

// ---- The map

void OnClick_DropItem(int count)
{
    constexpr float kRadius = 5;
    Log::Info("[Cheat] DropItem: RandItem {}개 드롭", count);
    // Scatters the items around the origin, each at a random place of its own, unlike the controls
    // that use AnyPlace(). A count of 0 or less drops nothing.
    for (int i = 0; i < count; ++i)
        MapObjManager::CreateMapObj(MapObjType::RandItem, Random::InDisc() * kRadius);
}

void OnClick_DropKelmir()
{
    Log::Info("[Cheat] DropKelmir: RandKelmir 드롭");
    MapObjManager::CreateMapObj(MapObjType::RandKelmir, {});
}

void OnClick_MapObj(MapObjType type)
{
    // A typed number may convert to a value that the enumeration doesn't name. Such values and
    // None end here, so CreateMapObj() gets named kinds.
    const std::string_view name = EnumName(type);
    if (name.empty() || type == MapObjType::None)
        return;
    Log::Info("[Cheat] MapObj: {} ({}) 생성", name, static_cast<int>(type));
    MapObjManager::CreateMapObj(type, AnyPlace());
}

void OnClick_CreateOakBarrel()
{
    Log::Info("[Cheat] CreateOakBarrel: 술통 1개 생성");
    MapObjManager::CreateMapObj(MapObjType::OakBarrel, AnyPlace());
}

void OnClick_Hero()
{
    // Without a hero on the field the click does nothing.
    if (Hero* hero = Hero::Get()) {
        Log::Info("[Cheat] Hero: {}", UnitWords::Name(hero->unitType));
        hero->Cheat();
    }
}

// ---- Runs through rooms

void OnClick_Curse(int curse)
{
    // Curses belong to runs through rooms. Without a Kelmir_Complexity the click does nothing, and
    // the same check opens the handlers for rewards, the end of curses, events and opening a room.
    if (!Kelmir_Complexity::instance)
        return;
    Log::Info("[Cheat] Curse: {}", curse);
    Kelmir_Complexity::instance->AddCurse(curse);
}

void OnClick_Reward(int number)
{
    if (!Kelmir_Complexity::instance)
        return;
    Log::Info("[Cheat] Reward: {}", number);
    Kelmir_Complexity::instance->Reward_RedRoom(number);
}

void OnClick_EndCurses()
{
    if (!Kelmir_Complexity::instance)
        return;
    Log::Info("[Cheat] EndCurses");
    Kelmir_Complexity::instance->Exit_RedRoom();
}

void OnClick_Event(int kind)
{
    if (!Kelmir_Complexity::instance)
        return;
    Log::Info("[Cheat] Event: {}", kind);
    Kelmir_Complexity::instance->Enter_EventRoom(kind);
}

void OnClick_RoomMap(const std::string& name)
{
    // Needs no run in progress: the layout comes from the chart that the text names, and the map
    // popup shows it. An unknown name opens nothing.
    if (const std::optional<Chart> layout = FindChart(name))
        PopUpManager::ShowPopUp<Popup_Map>()->Cheat(*layout);
}

void OnClick_Open()
{
    if (!Kelmir_Complexity::instance)
        return;
    Log::Info("[Cheat] Open: 다음 룸 열기");
    Kelmir_Complexity::instance->Open_Room();
}

// ---- Waves

bool IsWaveManager(std::string_view control, std::string_view what)
{
    // Tells why nothing happens, in the log and on the screen. `what` must come with its Korean
    // object particle, as in "타이머를", because the sentence goes straight on after it.
    if (WaveManager::instance)
        return true;
    Log::Warning("[Cheat] {}: WaveManager가 없어 {} 변경할 수 없습니다.", control, what);
    ToastManager::SetText("WaveManager가 없습니다.");
    return false;
}

void OnClick_NextWave(int seconds)
{
    // The cast gives null for other maps, and for those WaveManager's timer is moved instead. The
    // seconds are added to what the timer shows: 35 and a click on "Time +10 s" make 45.
    if (auto* defense = dynamic_cast<Map_Defense*>(MapManager::GetMap())) { // its time isn't WaveManager's
        Log::Info("[Cheat] NextWave(Defense): 타이머 +{} (현재 {})", seconds, defense->GetCheatTimer());
        defense->CheatAddTimer(seconds);
    } else if (IsWaveManager("NextWave", "타이머를")) {
        Log::Info("[Cheat] NextWave: 타이머 +{} (현재 {})", seconds, WaveManager::GetTimer());
        WaveManager::SetTimer(WaveManager::GetTimer() + seconds);
    }
}

void OnClick_ChangeWave(int wave)
{
    // Must come first, as `instance` is used below without another check.
    if (!IsWaveManager("ChangeWave", "웨이브를"))
        return;
    Log::Info("[Cheat] ChangeWave: wave={}로 이동", wave);
    WaveManager::instance->GoToWave(wave);
}

void OnClick_Clear()
{
    Log::Info("[Cheat] Clear: 게임 승리로 종료");
    // Ends the battle directly, without killing anybody, so it works whatever the mode needs for a
    // win.
    GameManager::GameEnd(EndResult::Win);
}

// ---- Offers and synergies

// Whom a buff is for: the hero, the unit that its row names, or one of those that the player has brought.
UnitType GetReceiver(const BuffManager::Data& buff)
{
    // A row with 100 gives the hero and one with 0 a random unit of those brought. With 0 and no
    // units the last line is reached and gives type 0, as it does for negative numbers; 7 simply
    // gives type 7.
    constexpr int kHero = 100, kAnyUnit = 0;
    const std::vector<UnitType>& units = UnitManager::e_units;
    if (buff.Unit == kHero)
        return UnitManager::e_hero;
    if (buff.Unit == kAnyUnit && !units.empty())
        return PickOne(units);
    return static_cast<UnitType>(std::max(buff.Unit, 0));
}

void OnClick_Buff(BuffType type)
{
    const std::vector<BuffManager::Data>& rows = BuffManager::GetAllData();
    // The row is needed to find the receiver, so a buff without one is ignored.
    const auto* row = FindEntry(rows, type, &BuffManager::Data::type);
    if (!row)
        return;
    const UnitType unit = GetReceiver(*row);
    Log::Info("[Cheat] Buff(Id): {} ({}), 대상 유닛 {}", BuffWords::Name(type), static_cast<int>(type),
              UnitWords::Name(unit));
    // Announces the buff by event instead of applying it here, so whoever listens for BuffAdded
    // handles it.
    EventManager::Invoke_Event(UEventType::BuffAdded, Buff_Select(type, unit));
}

std::string GetSynergyTypeList()
{
    std::string list;
    // Goes through the named values in the order of their numbers and gives "1:…, 2:…", with the
    // names from the chart in the player's language. Either the number or the enumeration's name
    // can be typed, not the translated one.
    for (const auto& [type, name] : SynergyWords::All()) {
        const int id = static_cast<int>(type);
        list += fmt::format("{}{}:{}", list.empty() ? "" : ", ", id,
                            Lan::Get(ChartManager::GetData(Chart::Chart_Synergy, id, "Name")));
    }
    return list;
}

void OnClick_Synergy(const std::string& text)
{
    // An empty field is a question for the list and not an error.
    if (text.empty()) {
        ToastManager::SetText("시너지를 입력하세요. 사용 가능: " + GetSynergyTypeList());
        return;
    }
    const auto type = SynergyWords::Read(text);
    // Read() accepts any number, so the second test is needed: "16" converts but has no name and
    // is refused, while "1" and "valor" both give Valor.
    if (!type || !SynergyWords::All().contains(*type)) {
        ToastManager::SetText("잘못된 시너지입니다. 사용 가능: " + GetSynergyTypeList());
        return;
    }
    Log::Info("[Cheat] Synergy: {} ({}) 획득", SynergyWords::Name(*type), static_cast<int>(*type));
    SynergyManager::AddSynergy(*type, 100);
}

// ---- Missions

Task<> CheatAchieveMission(MissionType type, int count, std::string label)
{
    // Refused before the service is asked. The label opens the message, so that one function
    // serves both kinds of kills.
    if (count < 1) {
        ToastManager::SetText(label + " 값 오류");
        co_return;
    }
    // Ask() shows the toast for either outcome; what follows only writes the log. `label` is a
    // parameter by value because it is used again after the wait.
    const ApiCallBack answer = co_await CheatPanel::Ask(API::Cheat_AchieveMission(type, count),
                                                        Format("{0} +{1}", label, count), label + " 실패");
    const std::string mission = Format("_{0}", static_cast<int>(type));
    if (answer.success)
        Log::Info("[Cheat] {}: +{} / mission={} / total={}", label, count, mission,
                  QuestData::info().GetMissionCount(type));
    else
        Log::Warning("[Cheat] {} failed: mission={}, count={}, error={}", label, mission, count, answer.errorName);
}

void OnClick_MonKillCountUp(int count)
{
    // The click doesn't wait for the task; its toasts tell the developer how it went.
    CheatAchieveMission(Act::KillMonster, count, "MonsterKill");
}

void OnClick_BossKillCountUp(int count)
{
    CheatAchieveMission(Act::KillBoss, count, "BossKill");
}

// ---- Stats

std::optional<StatType> ReadStat(const std::string& text)
{
    // Names match in any case, and numbers are taken even outside the blocks that StatWords looks
    // through.
    const std::optional<StatType> type = StatWords::Read(text);
    // The typed text is escaped so that the toast shows it literally instead of reading it as
    // markup.
    if (!type)
        ToastManager::SetText("StatType 파싱 실패: " + EscapeMarkup(text));
    return type;
}

} // namespace

void Popup_Cheat::Describe(TypeBuilder<Popup_Cheat>& type)
{
    type.Base<CheatPanel>();
    FIELDS(type, tmpInputField_cheatStatType, tmpInputField_cheatStatValue);
}

bool Popup_Cheat::IsReady() const
{
    // Asked at each click and not when the panel opens, so it follows the state of the battle.
    return MapManager::GetMap();
}

std::vector<CheatPanel::Control> Popup_Cheat::Controls()
{
    // Rows appear in this order. Entries with a hint get a field, and a handler that takes an int
    // or an enumeration isn't called when the text doesn't convert. Those that take a string read
    // it themselves, which lets OnClick_Synergy() answer bad input with a list. The stat controls
    // have no hint because they use the two fields of this popup.
    return {
        {"Add stat", [this] { OnClick_AddCheatStat(); }},
        {"Clear stat", [this] { OnClick_ClearCheatStat(); }},
        {"Summon ally", "UnitType", &OnClick_SummonAlly},
        {"Ally x10", "UnitType", &OnClick_SummonAllyx10},
        {"Summon enemy", "UnitType", &OnClick_Summon},
        {"Take buff", "BuffType", &OnClick_Buff},
        {"Synergy +100", "SynergyType", &OnClick_Synergy},
        {"Map object", "MapObjType", &OnClick_MapObj},
        {"Go to wave", "Wave", &OnClick_ChangeWave},
        {"Time +10 s", [] { OnClick_NextWave(10); }},
        {"Time +60 s", [] { OnClick_NextWave(60); }},
        {"Open room", &OnClick_Open},
        {"Room curse", "0 to 4", &OnClick_Curse},
        {"Room reward", "0 to 5", &OnClick_Reward},
        {"End curses", &OnClick_EndCurses},
        {"Room event", "1 to 9", &OnClick_Event},
        {"Room map", "Chart", &OnClick_RoomMap},
        {"Help the hero", &OnClick_Hero},
        {"Choose buff", [this] { ChooseBuff(false); }},
        {"Choose boss buff", [this] { ChooseBuff(true); }},
        {"100 cards of next unit", [this] { OnClick_Summon_Many(); }},
        {"Any fighter as ally", &OnClick_Summon_NormalUnit},
        {"Kill enemies", &OnClick_AllKill},
        {"Kill plain monsters", &OnClick_AllKill_Normal},
        {"Kill allies", &OnClick_AllKill_Ally},
        {"Remove all cards", &OnClick_CheatRemoveAllMyUnitCard},
        {"Drop 10 items", [] { OnClick_DropItem(10); }},
        {"Drop Kelmir part", &OnClick_DropKelmir},
        {"Oak barrel", &OnClick_CreateOakBarrel},
        {"Monster kills", "Count", &OnClick_MonKillCountUp},
        {"Boss kills", "Count", &OnClick_BossKillCountUp},
        {"Win", &OnClick_Clear},
    };
}

void Popup_Cheat::OnClick_AddCheatStat()
{
    const std::string typeText = Typed(*tmpInputField_cheatStatType);
    const std::string valueText = Typed(*tmpInputField_cheatStatValue);
    // Both fields are needed here, whereas clearing a stat reads just the type.
    if (typeText.empty() || valueText.empty()) {
        ToastManager::SetText("StatType 또는 값 입력 필요");
        return;
    }
    const auto type = ReadStat(typeText);
    if (!type)
        return;
    float value = 0;
    // Infinity and NaN are refused even if they can be read as a float, because a sum that takes
    // one in can't get back to a usable number.
    if (!ValueText<float>::Read(valueText, value) || !std::isfinite(value)) {
        ToastManager::SetText("float 파싱 실패: " + EscapeMarkup(valueText));
        return;
    }
    // Goes in under kCheatStat on the player's side, the same pair that clearing uses. The one
    // value has index 0.
    StatManager::AddStat(*type, kPlayer, Stat(*type, kCheatStat, {value}));
    Log::Info("[Cheat] AddStat: {} = {}", StatWords::Name(*type), value);
    ToastManager::SetText(Format("치트 스탯 적용: {0} = {1}", StatWords::Name(*type), value));
}

void Popup_Cheat::OnClick_ClearCheatStat()
{
    const std::string text = Typed(*tmpInputField_cheatStatType);
    if (text.empty())
        return;
    if (const auto type = ReadStat(text)) {
        StatManager::RemoveStat(*type, kPlayer, kCheatStat);
        ToastManager::SetText("치트 스탯 제거: " + StatWords::Name(*type));
    }
}

void Popup_Cheat::OnClick_Summon_Many()
{
    constexpr int kMany = 100;
    // Counts up from Unit_01: with `cnt` at 2, the type is two numbers after it. The numbers have
    // to follow each other without a gap, since the first one missing from the chart ends the
    // round.
    const auto type = static_cast<UnitType>(static_cast<int>(UnitType::Unit_01) + cnt);
    if (!ChartManager::IsIDExist(Chart::Chart_Unit, type)) {
        cnt = 0; // after the last unit, the first one again
        // Runs again from Unit_01, which must have a row in the chart, or the calls would not end.
        OnClick_Summon_Many();
        return;
    }
    Log::Info("[Cheat] Summon_Many: {} x{} (cnt={})", UnitWords::Name(type), kMany, cnt);
    for (int i = 0; i < kMany; ++i)
        UnitManager::AddMyUnitCard(type);
    // Moves on after the cards are given, so the next click brings the next unit.
    ++cnt;
}

void Popup_Cheat::ChooseBuff(bool isWave)
{
    Log::Info("[Cheat] {}", isWave ? "Buff_Boss: 보스 버프 표시" : "Buff: 일반 버프 선택 창 표시");
    // This panel is hidden before the choice is asked for, so that it doesn't stay open together
    // with it.
    HideUI();
    BuffManager::AddBuff(1, "Cheat", isWave);
}

const AtStart popupCheat{[] { Types::Add<Popup_Cheat>(); }};
