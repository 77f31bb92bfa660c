// Kelmir_Arena: fights against line-ups that other players have left, with this game playing both sides.
//
// The battle's level says what the player came for: 0 to place the line-up that others will meet, 1 to attack. While he
// prepares, fighters stand still and can be dragged. A fight begins with the button and ends when a side has nobody
// left; then he prepares for the next one. Only leaving ends the battle.
#pragma once

#include "battle/maps/map.h"
#include "core/widgets/ui_parts.h"
#include "engine/math/rect.h"
#include "field/records/team.h"
#include "modes/arena_service.h"
#include "modes/placed_fights.h"

class BattleEntity;
class UiButton;

// The ground on which a side may place its units: every whole square of these rectangles is a tile.
class ArenaGround final : public Component
{
public:
    static void Describe(TypeBuilder<ArenaGround>& type) { FIELDS(type, areas); }

    std::vector<Vec2> GetTiles() const; // their middles

private:
    std::vector<Rect> areas;
};

class Kelmir_Arena final : public PlacedFights
{
public:
    static inline SceneInstance<Kelmir_Arena> instance;

    static void Describe(TypeBuilder<Kelmir_Arena>& type);

    int CalculatePoint() const;
    bool CheckIsScoreMax() const; // within the limit; tells the player when not
    bool IsPrepared() const;      // to fight: an opponent is there, and the button to begin

    void OnClick_Save();
    void OnClick_Battle();
    void OnClick_Next();
    void OnClick_Okay(); // has seen the result
    void OnClick_Leave();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

    Event<bool> Fought; // with whether the player has won
    std::unique_ptr<ArenaService> service = ArenaService::Make();

private:
    static ArenaType Side();
    Task<> Begin();
    void Create_Tiles();

    // ---- Preparing
    Task<> Ready();
    void ClearField();
    void Load_My_Units(size_t idx);
    void ShowButtons(bool show);
    void SetText();
    void ShowScore();
    Task<> Save();

    // ---- Opponents
    Task<> Load_Enemy_Units();
    Task<bool> PlaceFirst(); // of the list that can be placed; false when nobody is left
    Task<bool> SettingEnemy(std::string userId);
    void DismissRival();
    Task<> Next();

    // ---- The fight
    Task<> Battle();
    void Fight() override;
    void EndFight(bool isWon);
    bool HasGivenUp(Team team);
    void AwaitBlows();
    Task<> AfterFight(bool isWon);
    void ShowResult(bool isWon, const std::string& rival, int scoreBefore);

    void UnitReturned(const BattleEntity* fallen);
    void UnitDrag(bool begins);

    std::vector<std::string> _listUsers; // whom the player may meet, the next one first
    std::string _currentUserId;          // who stands on the field; empty for nobody
    std::array<float, 2> helpless{};     // for how long each side has had nobody who can be struck
    double fightBegan = 0;               // in seconds of the scene
    int secondsLeft = 0;                 // shown while nobody is hurt; 0 for none

    // Of the template
    Ref<Map> _map;
    Vec2 vHero_Atk, vHero_Def; // where the hero stands at first
    Ref<Object> oTrash, oSave, oBattle, oNext, oLeave;
    Ref<OnOff> gridTile_OnOff; // each side with its own ground
    Ref<Object> oHelp;         // what to do, with the points
    Ref<Label> tHelp, tPoint;
    Ref<Object> oResult; // of the last fight, above all else
    Ref<OnOff> winOrLose;
    Ref<Label> tRival, tScore;
};
