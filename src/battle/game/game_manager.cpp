#include "battle/game/game_manager.h"

#include "battle/buffs/buff_manager.h"
#include "battle/game/rank_upload.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "core/account/account.h"
#include "core/ads/app_lovin.h"
#include "core/analytics/analytics_manager.h"
#include "core/events/event_manager.h"
#include "core/local/global.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/device/device.h"
#include "engine/lists.h"
#include "engine/time/timer.h"
#include "field/records/unsent_results.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <cmath>

const AtStart gameManager{[] { Types::Add<GameManager>(); }};

namespace {

std::optional<OutGameData> loadout;
std::optional<InGameData> battle;
bool isForNextBattle = false; // a new loadout is set, but the last battle's scene still exists

// The names of a list's entries, as in "Axe,Bow".
template <class List, class Type>
std::string Names(const List& list, std::string (*name)(Type))
{
    std::string text;
    for (const auto& entry : list)
        text += (text.empty() ? "" : ",") + name(entry.t);
    return text;
}
std::string UnitName(UnitType type)
{
    return UnitHelper::GetData(type).Resource;
}

std::string StageEvent()
{
    const OutGameData& data = GameManager::outData();
    return Format("StageID_{0}:Stage_{1}:PlayCount_{2}:StagePlayCount_{3}", data.mapId, data.mapStage(), data._playCnt,
                  data._stagePlayCnt);
}

void ReportProgress(ProgressionStatus status, const char* step, int score)
{
    const OutGameData& data = GameManager::outData();
    AnalyticsManager::ProgressionEvent(status, Format("Map_{0}", data.mapId), Format("Stage_{0}", data.mapStage()),
                                       step, score);
}

void ReportStart()
{
    const OutGameData& data = GameManager::outData();
    AnalyticsManager::SendDesignEvent(StageEvent(), 0);
    ReportProgress(ProgressionStatus::Start, "PlayStart", 0);
    AnalyticsManager::SendAirbridgeEvent("PlayStart", {{"mapType", std::string(EnumName(data.mapType()))},
                                                       {"mapId", data.mapId},
                                                       {"stage", data.mapStage()},
                                                       {"hero", UnitName(data._hero.t)},
                                                       {"heroLv", data._hero.l},
                                                       {"accountLv", data._accountLv},
                                                       {"items", Names(data.l_items, &NameOrNumber<ItemType>)},
                                                       {"kelmir", Names(data.l_kelmir, &NameOrNumber<KelmirType>)},
                                                       {"units", Names(data.l_units, &UnitName)},
                                                       {"skinId", data.skinID}});
}

void ReportEnd(bool clear)
{
    const OutGameData& data = GameManager::outData();
    const double seconds = Time::RealNow() - data.startTime;
    const std::string result = clear ? "Win" : "Lose";
    ReportProgress(clear ? ProgressionStatus::Complete : ProgressionStatus::Fail, "PlayEnd",
                   static_cast<int>(seconds * 1000));
    AnalyticsManager::SendDesignEvent(StageEvent() + ":Result_" + result, static_cast<float>(seconds));
    AnalyticsManager::SendEvent("PlayEnd", {{"MapID", data.mapId},
                                            {"mapType", std::string(EnumName(data.mapType()))},
                                            {"Stage", data.mapStage()},
                                            {"Level", data.level},
                                            {"PlayCount", data._playCnt},
                                            {"StagePlayCount", data._stagePlayCnt},
                                            {"Result", result},
                                            {"playSeconds", static_cast<int>(std::nearbyint(seconds))}});
}

// Whether the battle is won already, as the final boss is falling or the map is cleared. Then nothing that happens to
// the player counts any more; only a rival may have been faster.
bool IsDecided(EndResult result)
{
    constexpr EndResult kVerdicts[] = {EndResult::Win, EndResult::Defeat, EndResult::DefeatByOther};
    const Map* map = MapManager::GetMap();
    return map && map->IsDecided() && !Contains(kVerdicts, result);
}

bool IsWon() // although the end hasn't come yet
{
    const Map* map = MapManager::GetMap();
    return map && map->IsDecided() && MapManager::GetPhase() != Phase::Lost;
}

// Drops that fly to the hero are his. If he has won, even if he fell, or the room is open, he gets the others, too.
void GatherLoot(bool isWon)
{
    const Map* map = MapManager::GetMap();
    if (BattleEntity* hero = UnitManager::GetHero(); hero && (isWon || (map && map->_isOpen())))
        MapObjManager::FlyAll(*hero);
    MapObjManager::EndFlights();
}

} // namespace

// ---- The two records

OutGameData& GameManager::outData()
{
    if (!loadout)
        loadout.emplace().Check();
    return *loadout;
}

InGameData& GameManager::Indata()
{
    if (!battle)
        battle.emplace().Init();
    return *battle;
}

void GameManager::SetOutData(OutGameData newLoadout)
{
    loadout = std::move(newLoadout);
    loadout->Check();
    battle.reset();
    isForNextBattle = true;
}

MapType GameManager::mapType()
{
    return outData().mapType();
}

const ModeRules& GameManager::mode()
{
    return outData().mode();
}

TutoType GameManager::tutoType()
{
    return outData().tutoType();
}

// ---- The scene

void GameManager::OnCreated()
{
    instance.Set(this);
    isForNextBattle = false;
    Global::Init();
    outData().startTime = Time::RealNow();
    EventManager::Add_Event(UEventType::EatMapObj, this, &GameManager::EatMapObj);
    EventManager::Add_Event(UEventType::UnitMerged, this, &GameManager::OnMerged);
    EventManager::Add_Event(UEventType::UnitCombined, this, &GameManager::OnMerged);
    EventManager::Add_Event(UEventType::WaveChanged, this, &GameManager::KeepResult);
    // Whoever has chosen has begun: else he could end the game and have the rooms and offers drawn anew, for nothing.
    EventManager::Add_Event(UEventType::BuffChanged, this, &GameManager::KeepResult);
    EventManager::Add_Event(UEventType::SceneChanged, this, &GameManager::BreakOff);
    constexpr float kBetweenWaves = 15; // seconds between stored results within a wave; some modes have only one
    constexpr float kLook = 0.25f;
    Every(this, kBetweenWaves, [this] { KeepResult(); });
    Every(this, {.period = kLook, .clock = Clock::Real}, [this] { KeepNews(); });
}

void GameManager::OnFirstFrame()
{
    ReportStart();
    LocalSaving::GetEtc().UseEntry(outData().mapId);
    if (mode().isForTwo) // the service has used up the entry, too: from now on the battle counts
        KeepResult();
}

void GameManager::OnPaused(bool paused)
{
    if (paused) // the device may end the game before it comes back
        BreakOff();
}

// The battle may end here, as when the player has signed in on another device: what he has done by now counts.
void GameManager::BreakOff()
{
    if (isForNextBattle || Indata().state == GameState::GameEnd || mode().isDuel) // a duel keeps no result
        return;
    UnitManager::EndFalls();
    GatherLoot(IsWon());
    KeepResult();
}

// A battle that is cut off, by the player or his device, counts as left, unless it was already won. The lobby sends its
// result next time.
void GameManager::KeepResult()
{
    const bool isWon = IsWon();
    const bool isFree = !isWon && (mode().isDuel || mode().isLesson); // leaving it has no result
    if (Indata().state == GameState::GameEnd || !Orvane::Account || isFree)
        return;
    GameResult result = GetResult(isWon ? EndResult::Win : EndResult::UserExit);
    if (!Indata().prizes.empty())
        result.found.push_back(Indata().prizes.front());
    UnsentResults::Keep(result);
    RankUpload::Keep(result);
}

// Stores a victory and finds at once, so that nobody loses them if his device goes off in the next seconds.
void GameManager::KeepNews()
{
    const Map* map = MapManager::GetMap();
    const News now{map && map->IsDecided(), Indata().listRewards.size(), Indata().prizes.size()};
    if (std::exchange(kept, now) != now)
        KeepResult();
}

void GameManager::OnRemoved()
{
    if (isForNextBattle)
        return;
    loadout.reset();
    battle.reset();
}

void GameManager::EscPopup()
{
    constexpr double kArrival = 0.5;                          // until the first offers have come
    const bool isOver = Indata().state == GameState::GameEnd; // the lobby is on its way
    if (isOver || Time::SceneTime() < kArrival)
        return;
    PopUpManager::ShowPopUp(PopUpState::Popup_InGameOption);
}

bool GameManager::IsPreparing()
{
    return mode().isDuel && MapManager::IsPlacing();
}

// Without an account nothing is kept, as in a recording.
bool GameManager::IsAtStake() const
{
    const Map* map = MapManager::GetMap();
    const bool isOver = Indata().state == GameState::GameEnd || (map && map->IsDecided());
    return Orvane::Account && !isOver && !IsPreparing();
}

std::string GameManager::LeaveQuestion() const
{
    const MapHelper::Data& map = MapHelper::GetData(outData().mapId);
    const bool isVisit = mode().isForGuild || map.Day > 0; // of a few a day
    const bool isUnpaid = mode().pay == ModeRules::Pay::TimeOver;
    const auto found = std::ranges::count(Indata().listRewards, RewardType::Item, &Reward::t);
    const std::string lost = (mode().isForTwo ? Lan::Get("Str_EndsForPartner") + "\n" : "") +
                             (isVisit ? Lan::Get("Str_LeaveVisit") + "\n" : "");
    if (mode().isGearLost && found > 0)
        return lost + Format(Lan::Get("Str_LeaveRunConfirm"), found);
    if (map.Ticket > 0 && !isUnpaid && !IsPreparing())
        return lost + Format(Lan::Get("Str_LeavePaidConfirm"), map.Ticket);
    return lost + Lan::Get(IsPreparing() ? "Str_ToLobbyConfirm"
                           : isUnpaid    ? "Str_LeaveUnpaidConfirm"
                                         : "Str_LeaveBattleConfirm");
}

void GameManager::ToLobby()
{
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    if (instance)
        instance->standstill = Time::Stop(); // the lobby may keep the player waiting, or ask him something
}

void GameManager::GameEnd(EndResult endResult)
{
    if (instance && isForNextBattle) // the last battle's scene has one more frame
        return;
    UnitManager::EndFalls(); // which may win the battle, or end it
    if (Indata().state == GameState::GameEnd)
        return;
    if (IsDecided(endResult)) {
        PopUpManager::HidePopup(PopUpState::Popup_InGameOption); // while it is open, time stands still
        return;
    }
    Indata().state = GameState::GameEnd;
    Indata().end = endResult;
    GatherLoot(endResult == EndResult::Win);
    EventManager::Invoke_Event(UEventType::GameStateChanged, endResult);
    PopUpManager::HideAll(); // they would stand out from behind the result
    if (mode().isDuel) {
        ToLobby();
        return;
    }
    Sound_Manager::Stop_Sound(Sound_Type::Bgm); // victory and defeat have a tune of their own
    if (UIPopUp* result = PopUpManager::ShowPopUp(PopUpState::Popup_GameResult))
        result->AddCallBack(ToLobby);
    ReportEnd(endResult == EndResult::Win);
}

// ---- What happens in it

void GameManager::EatMapObj(const MapObj* eaten)
{
    if (!eaten)
        return;
    InGameData& data = Indata();
    const auto addItem = [&data](const auto* drop) {
        if (drop)
            data.AddReward(RewardType::Item, 1, static_cast<int>(drop->itemType), static_cast<int>(drop->itemGrade), 1);
    };
    switch (eaten->GetMapObjType()) {
    case MapObjType::Mana:
        data.ChangeMana(1);
        break;
    case MapObjType::Object_Box_Normal:
        BuffManager::AddBuff(1, Lan::Get("Buff_BossBox"), true);
        break;
    case MapObjType::RandItem:
        addItem(dynamic_cast<const MapObj_RandItem*>(eaten));
        break;
    case MapObjType::Object_Box_Item:
        addItem(dynamic_cast<const Object_Box_Item*>(eaten));
        break;
    case MapObjType::Gold:
        data.AddReward(RewardType::Gold, eaten->GetAmount());
        break;
    case MapObjType::Dia:
        data.AddReward(RewardType::Dia, eaten->GetAmount());
        break;
    case MapObjType::Object_HeartLife:
        AddLife(1);
        break;
    case MapObjType::RandSynergy:
        SynergyManager::AddSynergy(PickOne(SynergyManager::GetAllSynergyTypes()), 1);
        break;
    case MapObjType::RandKelmir:
        if (const auto* drop = dynamic_cast<const MapObj_RandKelmir*>(eaten))
            data.AddReward(RewardType::Kelmir, 1, static_cast<int>(drop->kelmirType),
                           static_cast<int>(drop->kelmirGrade), 1);
        break;
    default: // others act on units and the hero
        break;
    }
}

void GameManager::OnMerged(UnitType result)
{
    Indata().AddMerge(UnitHelper::GetUnitInGrade(result));
}

void GameManager::AddLife(int lives)
{
    Indata().life += lives;
    Indata().life_full += lives;
    EventManager::Invoke_Event(UEventType::LifeChanged);
}

int GameManager::CalculateLife(const std::vector<ItemType>& items, UnitType hero,
                               const std::vector<OutGameData::Union>& unions)
{
    int life = UnitHelper::GetData(hero).ExtraLife;
    for (const ItemType item : items) {
        life += ItemHelper::GetLife(item);
        for (const Stat& stat : ItemHelper::GetSubOptions(item, 0))
            if (stat.statType == StatType::ExtraLife && !stat.l_value.empty())
                life += static_cast<int>(stat.l_value[0]);
    }
    for (const OutGameData::Union& entry : unions)
        if (entry.grade == HeroHelper::UNION_MAX - 1 &&
            HeroHelper::GetUnionSSBonusStatType(entry.hero) == StatType::ExtraLife)
            life += static_cast<int>(HeroHelper::GetUnionSSBonusValue(entry.hero));
    return life;
}

Task<bool> GameManager::ShowRewardedAds(AdType purpose)
{
    AnalyticsManager::AdEvents(GetPlacement(purpose));
    if (outData()._noAds)
        co_return true;
    co_return co_await AppLovin::instance().ShowRewarded();
}

void GameManager::Play_BGM()
{
    Sound_Manager::Play_BGM(MapHelper::GetData(outData().mapId).BGM);
}

void GameManager::Vibrate()
{
    if (LocalSaving::GetOption().vibe)
        Device::Vibrate();
}
