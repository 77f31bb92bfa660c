// MapDropObj: a drop. It waits until the hero's pick-up circle touches it, flies to him and announces itself with
// EatMapObj; the handlers of that event grant what it holds. Drops of something random roll it when they are shown, so
// that the player sees what he will get.
#pragma once

#include "battle/objects/map_obj.h"
#include "engine/drawing/sprite.h"
#include "rules/items/item_types.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/units/unit_types.h"

class BattleEntity;
class Collider;

class MapDropObj : public MapObj
{
public:
    static void Describe(TypeBuilder<MapDropObj>& type);

    void Show(MapObjType type, const Appearance& appearance) override;
    void Hide() override;
    void Fly(BattleEntity& hero, bool realTime = false);
    void Arrive(); // ends its flight at once, if it flies
    virtual void BroadCast(BattleEntity* hero);

protected:
    Ref<Collider> circleCollider2D; // off while it appears or flies

private:
    Tween flight;
};

// Vanishes when its time is over.
class MapDropObj_Duration final : public MapDropObj
{
public:
    static void Describe(TypeBuilder<MapDropObj_Duration>& type);

    void SetDuration(float seconds) { left = seconds; }
    void Show(MapObjType type, const Appearance& appearance) override;
    void OnFrame() override;

private:
    float duration = 30; // unless whoever lays it says otherwise
    float left = 0;
};

class MapObj_RandUnit final : public MapDropObj
{
public:
    static void Describe(TypeBuilder<MapObj_RandUnit>& type);

    void Show(MapObjType type, const Appearance& appearance) override;
    void SetGrade(UnitGrade newGrade);

    UnitGrade grade{};

private:
    std::vector<Ref<Sprite>> spriteRenderers; // in the grade's colour
};

class MapObj_RandItem final : public MapDropObj
{
public:
    static void Describe(TypeBuilder<MapObj_RandItem>& type);

    void Show(MapObjType type, const Appearance& appearance) override;

    ItemType itemType{};
    ItemGrade itemGrade{};

private:
    Ref<Sprite> spr;
    std::vector<Ref<Sprite>> grades;
};

// A box. Its item is one grade better than those that lie open, but can't be seen before.
class Object_Box_Item final : public MapDropObj
{
public:
    static void Describe(TypeBuilder<Object_Box_Item>& type);

    void Show(MapObjType type, const Appearance& appearance) override;

    ItemType itemType{};
    ItemGrade itemGrade{};

private:
    std::vector<Ref<Sprite>> grades;
};

class MapObj_RandKelmir final : public MapDropObj
{
public:
    static void Describe(TypeBuilder<MapObj_RandKelmir>& type);

    void Show(MapObjType type, const Appearance& appearance) override;

    KelmirType kelmirType{};
    KelmirGrade kelmirGrade{};

private:
    Ref<Sprite> spr;
    std::vector<Ref<Sprite>> grades;
};
