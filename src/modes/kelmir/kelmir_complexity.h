// Kelmir_Complexity: a run through rooms. It swaps the room's map at each door, starts the room's waves, opens the
// doors when the room is won, and brings curses, rewards and events.
//
// A room's life: ChangeRoom makes it current (StartWave, ChangeMap); the player fights; UnitReturned sees that it is
// won and calls Open_Room; the door that the hero walks into raises KelmirEnter, which leads to the next ChangeRoom.
//
// A variant derives from it and overrides the operations in which it differs, calling the base first where it adds
// something. kelmir_infinity.h is a small one. It needs:
//   - its name made known beside it (AtStart), and a template of the name that the map table has under Prefab, with the
//     class beside its wave manager (assets/templates/kelmir/Kelmir_Infinity.xml);
//   - a row in src/rules/kelmir/room_manager.cpp if its rooms are dealt out in a way of their own.
//
// An event is a row of the table in event_rooms.cpp. One that needs a map of its own, as the mini-games do, is a
// subclass of Map_Kelmir that overrides StartGame.
#pragma once

#include "engine/time/timer.h"
#include "rules/kelmir/room.h"
#include "rules/stats/stat.h"

class BattleEntity;
class Hero;
class Kelmir;
class Map_Kelmir;
enum class EndResult : int32_t;
enum class OptionType;
enum class PopUpState : int32_t;

class Kelmir_Complexity : public Component
{
public:
    // Ids of the stats that rooms put on the player's team.
    static constexpr int REDROOM_CURSE = Stat::CURSE, EVENTROOM_CURSE = 9998;

    static inline SceneInstance<Kelmir_Complexity> instance;
    static inline KelmirWorldData kelmir; // empty outside a run

    // ---- What variants override
    virtual int64_t GetMapRecord(EndResult result); // a stage's, unless the run counts something itself
    virtual std::vector<int> GetEvents() const;     // that may happen, by the table of event_rooms.cpp
    virtual void ChangeRoom(int roomID, bool alreadyClear);
    virtual void ChangeMap(bool alreadyClear);
    virtual void StartWave(bool alreadyClear, RoomType roomType);
    virtual void PlayBGM(RoomType roomType);
    virtual void Play_BGM();  // of ordinary rooms
    virtual void Open_Room(); // once a room: later calls do nothing
    virtual void UnitReturned(const BattleEntity* fallen);
    virtual void KelmirEnter(Dir door);
    virtual void WaveChanged() {}
    virtual void RoomOpened() {}
    virtual bool IsCursed(const Room& room) const; // if it is entered now

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnRemoved() override;

    std::vector<Kelmir*> GetKelmirOpens() const;
    // By their numbers in the tables of event_rooms.cpp and red_rooms.cpp.
    void Enter_EventRoom(int kind);
    void AddCurse(int number);
    void Reward_RedRoom(int number);
    void Exit_RedRoom(); // ends its curses

protected:
    bool wasCleared = false; // the room, when it was entered

    void BeginIn(RoomType start);
    void WalkToNextRoom() const; // in automatic play
    void OptionChanged(OptionType option);

    Map_Kelmir* GetMap() const { return map; } // of the current room
    const Room& GetRoom() const { return *kelmir.currentRoom(); }
    bool IsOfLastWave(const BattleEntity& fallen) const; // an enemy in the room's last wave, behind closed doors
    bool IsRoomBoss(const BattleEntity& fallen) const;   // and a boss

    // ---- Curses and burdens of rooms; red_rooms.cpp
    void Enter_RedRoom();
    void AddMapBuff(int mapBuff);
    void RemoveMapBuff(int mapBuff);

private:
    Map_Kelmir* LoadMap(const std::string& name); // in place of the current one
    void PlaceUnits(Vec2 around) const;
    void HeroRevived(Hero* hero);
    void ChaserFallen(const BattleEntity* fallen);
    void RollEvent();
    void BuffClosed(PopUpState popup, bool isShown);
    void EnterGame(int number);
    void EventWaveChanged();
    void Remove_EventRoom();

    Ref<Map_Kelmir> map;
    Timer _redRoom1Disposable;  // until the chaser of curse 0 comes again
    bool isEventRolled = false; // waits for the buff choice to close
    int runningEvent = 0;
};
