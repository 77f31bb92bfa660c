// Map_Kelmir: the map of one room, with a door on each side. Doors open when the room is won; the hero who walks into
// an open one raises KelmirEnter. Red rooms make their enemies stronger, rush rooms send a crowd at some time.
#pragma once

#include "battle/maps/map.h"
#include "engine/time/timer.h"
#include "rules/kelmir/room.h"

class Animator;

template <>
inline constexpr auto kEnumNames<Dir> =
    EnumNames<Dir>({{"left", Dir::Left}, {"up", Dir::Up}, {"right", Dir::Right}, {"down", Dir::Down}});

// A door.
class Kelmir final : public Component
{
public:
    static void Describe(TypeBuilder<Kelmir>& type);

    void PlayAnim(const std::string& state);
    void PlayAnimPointer(const std::string& state);
    void Open(bool open);
    bool IsOpen() const { return isOpen; }
    Vec2 GetOpenEfPosition() const { return trOpenEf->Position(); } // where the hero has to walk

    void OnTriggerEnter(Collider& own, Collider& other) override;

    Dir dir{}; // the side on which it stands

private:
    Ref<Animator> animator, animator_pointer;
    Ref<Object> trOpenEf;
    bool isOpen = false;
    Timer moment; // after it has opened
};

class Map_Kelmir : public Map
{
public:
    static void Describe(TypeBuilder<Map_Kelmir>& type);

    void SetData(const Room& room); // right after it was made
    void Open_Room();
    void PointToRooms(); // marks each open door with what waits behind it
    std::vector<Kelmir*> GetKelmirOpens() const;
    virtual void DoorPointer(const Room& behind, Kelmir& door, bool isAlreadyOpen);
    virtual void StartGame(int /*number*/) {} // of an event's own map

    int64_t GetRecord(EndResult result) override;
    int GetRooms(bool clear) override;
    float GetHP() override;
    float GetATK() override;
    Vec2 GetSummonPosition() override;

private:
    void Rush();

    std::vector<Ref<Kelmir>> l_kelmir;
    RoomType roomType = RoomType::Normal;
};
