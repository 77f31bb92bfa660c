// UiRoomManager: the map of a run, one icon a room: its doors, what is special about it, where one has been and is. It
// grows no larger than its own rectangle.
#pragma once

#include "engine/widgets/image.h"
#include "engine/widgets/rect_transform.h"
#include "rules/kelmir/room.h"

class UiRoom final : public Component
{
public:
    static constexpr int DIST = 132; // from one room to the next

    static void Describe(TypeBuilder<UiRoom>& type);

    void SetData(const Room& room);
    void SetData(bool bClear, bool bHero, bool bExit);
    void SetCurse(bool bCurse);
    void SetHero(bool bHero);
    void SetMultiPlayer(bool bMultiPlayer);
    const Room& GetData() const { return data; }

private:
    Room data;
    std::vector<Ref<Object>> l_dirs; // marks of its doors, by Dir
    Ref<Object> oBoss, oRed, oExit, oHero, oMultiPlayer, oClear;
    Ref<Image> imgCurse, imgReward, imgMapBuff;
};

class UiRoomManager final : public Component
{
public:
    static void Describe(TypeBuilder<UiRoomManager>& type);

    void ShowRun(); // that of the running battle
    void ShowRoom(const std::vector<Room>& rooms);
    void UpdateUi();               // how far the run has come
    void SetPlayer(bool isMaster); // who begins where, before a match of two

private:
    void Fit(const std::vector<Room>& rooms);

    Ref<UiRoom> uiRoom; // the first icon, of which the others are copies
    Ref<Object> icons;
    std::vector<Ref<UiRoom>> listUis;
};
