// The modes that are one map in many levels: the next level opens when the one before is won.
#pragma once

#include "engine/time/task.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/modes/mode_panel.h"
#include "rules/maps/mode_rules.h"

#include <optional>

class LevelPanel : public ModePanel
{
public:
    static void Describe(TypeBuilder<LevelPanel>& type);

    void Show() override;
    virtual void UpdateUi(int newLevel);

    void OnClick_Prev() { UpdateUi(level - 1); }
    void OnClick_Next() { UpdateUi(level + 1); }
    void OnClick_Start();
    void OnClick_AvailableItem() { BattleEntry::ShowItems(mapId()); }

protected:
    explicit LevelPanel(MapType newMode) : mapType(newMode), STAGE(ModeRules::Of(newMode).levels) {}

    int mapId() const { return MapHelper::GetMapID(mapType); }
    virtual bool CanStart() const = 0; // once the mode is open; tells the player why not
    virtual int LastLevel() const { return STAGE - 1; }

    const MapType mapType;
    const int STAGE;
    int level = 0;

private:
    int DefaultLevel() const;

    Ref<Label> tStage, tEnterCost, tLock;
    Ref<Object> oEnterBtn, oPrevBtn, oNextBtn, oLock;
};

class UiDungeon_Strategy final : public LevelPanel
{
public:
    UiDungeon_Strategy() : LevelPanel(MapType::Strategy) {}
    static void Describe(TypeBuilder<UiDungeon_Strategy>& type);

    static std::optional<int> WonAndUnpaid(); // a won level whose reward this tab still has to claim, if any

    void UpdateUi(int newLevel) override;

    void OnClick_Info();

private:
    bool CanStart() const override { return level < STAGE; }
    int LastLevel() const override { return STAGE; } // one more, which tells that new levels will come
    void CheckReward();
    Task<> Claim(int wonLevel);

    bool isClaiming = false;
    Ref<Label> tReward;
    Ref<Object> levels, oReadyLock; // `levels` is all of the tab but the arena
};

class UiDungeon_Special final : public LevelPanel
{
public:
    UiDungeon_Special() : LevelPanel(MapType::Tarkov) {}
    static void Describe(TypeBuilder<UiDungeon_Special>& type);

    bool IsOffered() const override { return MapHelper::FindData(mapId()); }
    void UpdateUi(int newLevel) override;
    void ShowLeftCount();

    void OnClick_Info();

private:
    bool CanStart() const override;
    int GetLeftCount() const; // entries today

    Ref<Label> tName, tLeftCount;
};
