// Map: the root of a battle map's template: its ground, its corners, and the questions the battle asks of the mode.
// Each mode derives from it and overrides a few answers.
#pragma once

#include "core/platform/constant.h"
#include "engine/time/task.h"

class BattleEntity;
class NavSurface;
enum class EndResult : int32_t;
enum class PopUpState : int32_t;

class Map : public Component
{
public:
    static void Describe(TypeBuilder<Map>& type);

    virtual int64_t GetRecord(EndResult) { return 0; }
    virtual int GetEtc() { return 0; }
    virtual int GetRooms(bool clear) { return clear ? 1 : 0; } // cleared ones, for the result
    virtual bool IsUnitReviveUpdate() { return !_isOpen(); }
    virtual Task<> Bake();  // builds the ground anew, once physics knows the map as it is now
    virtual float GetHP();  // what enemies' hit points …
    virtual float GetATK(); // … and attack are multiplied by
    virtual void SetHPUp(float up) { hpUp = up; }
    virtual void SetATKUp(float up) { atkUp = up; }
    virtual Vec2 GetMapRandPositionInMap();
    virtual bool IsHeroFollowed() const { return false; }          // by the camera; else it shows the whole field
    virtual Vec2 GetSummonPosition() { return {}; }                // where monsters enter
    virtual std::optional<Vec2> GetNexusPos() const { return {}; } // where monsters go; none without a nexus
    virtual int GetActiveFurnaceCount() const { return 0; }        // furnaces that shield the ghost slime
    virtual bool TakesMoreBosses() const { return false; }         // whether offers may call more
    // Where the hero should go instead of fighting, while the player doesn't steer him. `isLedOnly`: the hero doesn't
    // fight by himself, as the player wants to lead him.
    virtual std::optional<Vec2> GetErrand(Vec2 /*from*/, bool /*isLedOnly*/) const { return {}; }

    void KeepStrength(const Map& of) // of enemies, when this map takes the other's place during a fight
    {
        hpUp = of.hpUp;
        atkUp = of.atkUp;
    }
    void ClearMap();         // won: the battle ends 1.5 s later
    bool IsDecided() const;  // nothing is left to happen but the end
    bool _isOpen() const;    // the room's doors are open
    bool _isGameEnd() const; // it has been cleared, or lost
    // Whether this is a boss that has to fall. Bosses of earlier waves don't count if the last wave has its own.
    virtual bool IsDecisive(const BattleEntity& enemy) const;
    virtual bool IsWonByFirstBoss() const { return true; } // else all have to fall
    Vec2 GetHeroPosition() const { return tr_hero->Position(); }
    bool IsInMap(Vec2 point) const; // edges included
    Vec2 NearestInMap(Vec2 point) const;
    Vec2 GetMapRandPositionWithOutNavObstacle();
    static Vec2 GetRandomPositionWithOutNavObstacle(Vec2 corner, Vec2 opposite);
    static int64_t GetStageRecord(); // stage, then wave, then the shorter time

    void OnCreated() override {}
    void OnFirstFrame() override;

protected:
    NavSurface& GetSurface() const { return *surface; }
    Vec2 RandomOnEdge(Dir side) const;
    Vec2 RandomOnEdge() const;                // of any side
    void LayWalls(const std::string& layout); // in place of those of the template; before the first frame

private:
    void OnFirstBuffClosed(PopUpState popup, bool shown);

    Ref<NavSurface> surface;
    Ref<Object> tr_LD, tr_LU, tr_RU, tr_RD, tr_hero;
    float hpUp = 1, atkUp = 1;
};
