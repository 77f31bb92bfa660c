// What red rooms lay on the player and give him, and the weaker burdens of rooms in runs for two.
#include "battle/fighters/battle_entity.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/log.h"
#include "engine/random/random.h"
#include "field/records/buff_icons.h"
#include "field/records/team.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <fmt/format.h>

namespace {

constexpr float kToRead = 0.6f; // speed of the toasts that explain

// These bring monsters; the others are stats.
constexpr int kChaserCurse = 0;  // an undying chaser
constexpr int kBouncerCurse = 1; // three bouncers; no room has it

// A curse that works through a stat alone. The number is what rooms hold in their curse field;
// values and etc are handed to the Stat as they are.
struct Curse
{
    int number;
    StatType stat;
    std::vector<float> values;
    std::vector<int> etc{};
};
// A new stat added here also has to go into the list in Exit_RedRoom, or it would outlast the
// room.
const Curse kCurses[] = {
    {2, StatType::Curse_Add_Atk_Minus_At_Buff, {3}}, // percent that the marked offer takes
    {3, StatType::Curse_SummonToken_When_Merge, {}, {static_cast<int>(UnitType::Token_RedRoom_4)}},
    {4, StatType::Curse_Shoot_Hero_Every_2_Second, {2, 33}},
};

// The room's number chooses one.
constexpr struct
{
    // The position in the table is the number that Reward_RedRoom takes, so entries must not be
    // reordered. A radius of 0 lays the object at the map's own position.
    MapObjType type;
    int count;
    float radius;
} kRewards[] = {{MapObjType::OakBarrel, 6, 5},         {MapObjType::Object_Box_Item, 1, 0},
                {MapObjType::Object_Box_Normal, 3, 4}, {MapObjType::RandUnit, 1, 0},
                {MapObjType::Object_HeartLife, 1, 0},  {MapObjType::RandSynergy, 2, 3}};

constexpr struct
{
    int mapBuff;
    StatType stat;
    BuffIconType icon;
} kMapBuffs[] = {{1, StatType::Curse_Hero_Atk_To_Monster_Down, BuffIconType::MapBuff_1},
                 {2, StatType::Curse_Unit_Atk_To_Monster_Down, BuffIconType::MapBuff_2}};

std::string ExplainCurse(const Room& room)
{
    // The text is looked up by the curse's number, so curse 3 reads Str_Curse_3. Each number that
    // a room can have needs such an entry.
    return Lan::Get(fmt::format("Str_Curse_{}", room.curse));
}

} // namespace

// ---- Curses

void Kelmir_Complexity::Enter_RedRoom()
{
    Log::Info("랜덤한 저주 발동! : {}", GetRoom().curse);
    ToastManager::SetText(Format(Lan::Get("Str_Room_Debuff_Explain"), ExplainCurse(GetRoom())), kToRead);
    AddCurse(GetRoom().curse);
}

void Kelmir_Complexity::AddCurse(int number)
{
    // The stat needs no map, so it is given before the test below. A number that is neither in the
    // table nor one of the two constants changes nothing.
    for (const Curse& curse : kCurses)
        if (curse.number == number)
            StatManager::AddStat(curse.stat, kPlayer, Stat(curse.stat, REDROOM_CURSE, curse.values, curse.etc));
    if (!map)
        return;
    if (number == kBouncerCurse)
        for (int left = 3; left > 0; --left)
            UnitManager::SummonMonster(UnitType::Token_RedRoom_2, kEnemy, map->GetMapRandPositionWithOutNavObstacle());
    // Open doors end the chase: when the timer in ChaserFallen calls this again after the room is
    // won, no new chaser comes and no listener is added.
    if (number != kChaserCurse || map->_isOpen())
        return;
    UnitManager::SummonMonster(UnitType::Token_RedRoom_1, kEnemy, map->GetSummonPosition());
    // Added with each chaser and taken off at its death, so that the handlers do not pile up as it
    // returns.
    EventManager::Listen(UEventType::UnitReturned, this, &Kelmir_Complexity::ChaserFallen);
}

void Kelmir_Complexity::ChaserFallen(const BattleEntity* fallen)
{
    // The event is raised for other units too; only the chaser's own death counts.
    if (!fallen || fallen->unitType != UnitType::Token_RedRoom_1)
        return;
    EventManager::Remove_Event(UEventType::UnitReturned, this, &Kelmir_Complexity::ChaserFallen);
    // How long the chaser stays away is the second value in its unit data. Then AddCurse summons
    // it and listens again, which closes the circle.
    const float pause = UnitManager::GetData(UnitType::Token_RedRoom_1).GetValue(1);
    _redRoom1Disposable.Stop();
    _redRoom1Disposable = After(this, pause, [this] { AddCurse(kChaserCurse); });
}

void Kelmir_Complexity::Exit_RedRoom()
{
    // Removes by stat and source without asking which curse the room had. One of the four,
    // InGame_All_Unit_Atk_Minus, is not in kCurses.
    for (const StatType stat : {StatType::Curse_Add_Atk_Minus_At_Buff, StatType::Curse_Shoot_Hero_Every_2_Second,
                                StatType::Curse_SummonToken_When_Merge, StatType::InGame_All_Unit_Atk_Minus})
        StatManager::RemoveStat(stat, kPlayer, REDROOM_CURSE);
    ProjectTileManager::HideAll(ProjectTileType::Ef_Atk_Token_RedRoom_5);
    for (const UnitType token : {UnitType::Token_RedRoom_1, UnitType::Token_RedRoom_2, UnitType::Token_RedRoom_4})
        for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy, token))
            if (!enemy->IsDead())
                enemy->Dead();
    _redRoom1Disposable.Stop(); // the chaser's death, just now, has started this timer
}

// ---- Rewards

void Kelmir_Complexity::Reward_RedRoom(int number)
{
    // Numbers outside the table give nothing; the valid ones are 0 to 5.
    if (!map || number < 0 || number >= static_cast<int>(std::size(kRewards)))
        return;
    const auto& reward = kRewards[number];
    for (int i = 0; i < reward.count; ++i) {
        // Each object gets a place of its own. Number 0 scatters six barrels with a radius of 5
        // around the map's position.
        const Vec2 place = map->object->Position() + Random::InDisc() * reward.radius;
        MapObj* laid = MapObjManager::CreateMapObj(reward.type, place);
        // Only rewards of this class have a grade to set; for the others the cast gives null.
        if (auto* unit = dynamic_cast<MapObj_RandUnit*>(laid))
            unit->SetGrade(UnitGrade::Legend);
    }
}

// ---- Burdens

void Kelmir_Complexity::AddMapBuff(int mapBuff)
{
    constexpr float kPercent = 90;
    for (const auto& buff : kMapBuffs)
        if (buff.mapBuff == mapBuff) {
            // The source differs from that of the curses, so a burden and a curse can be removed
            // apart from each other. The same 90 goes into the stat and onto the icon.
            const Stat stat(buff.stat, EVENTROOM_CURSE, {kPercent});
            StatManager::AddStat(buff.stat, kPlayer, stat);
            BuffIcons::AddBuff(buff.icon, Format("{0}%", kPercent));
            const bool isCursed = IsCursed(GetRoom()); // it has just told of its curse, which this replaces
            const std::string curse = isCursed ? "\n" + ExplainCurse(GetRoom()) : "";
            ToastManager::SetText(Format(Lan::Get("Str_Room_Debuff_Explain"), StatHelper::GetStatExplain(stat) + curse),
                                  isCursed ? kToRead : 1);
        }
}

void Kelmir_Complexity::RemoveMapBuff(int mapBuff)
{
    for (const auto& buff : kMapBuffs)
        if (buff.mapBuff == mapBuff) {
            // Takes off the stat and the icon that AddMapBuff set for the same number; both
            // functions use one table, which keeps the pairs matched.
            StatManager::RemoveStat(buff.stat, kPlayer, EVENTROOM_CURSE);
            BuffIcons::RemoveBuff(buff.icon);
        }
}
