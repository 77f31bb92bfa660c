// Displays of the HUD: each shows one thing that it hears of on the event bus.
#pragma once

#include "engine/animation/animator.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"

#include <map>

struct Wave;
enum class UnitType : int32_t;

// The wave and the time that is left of it. Modes that count something else send their own texts.
class UiWave final : public Component
{
public:
    static void Describe(TypeBuilder<UiWave>& type);

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void ShowWave();
    void WaveChanged();
    void WaveText(const std::string& text) { tWave->text = text; }
    void InGameTimer(int seconds, const Wave* current);
    void InGameTimerText(const std::string& text) { tTimer->text = text; }

    int wave = 0;
    Ref<Label> tWave, tTimer;
    Ref<Animator> animator;
};

// A heart for each life.
class UiLife final : public Component
{
public:
    static void Describe(TypeBuilder<UiLife>& type);

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void LifeChanged() { UpdateUi(); }
    void UpdateUi();

    std::vector<Ref<Image>> l_life;
};

// How many enemies are on the field, and how many lose the battle.
class UiMonCount final : public Component
{
public:
    static void Describe(TypeBuilder<UiMonCount>& type);

    void OnCreated() override;

private:
    void UnitCountChanged();

    Color originColor;
    Ref<Label> tCount;
    bool hasWarned = false; // once a battle
};

// The button of the hero's active skill: its price in mana and how far it has cooled down.
class UiHeroSkill final : public Component
{
public:
    static void Describe(TypeBuilder<UiHeroSkill>& type);

    void OnClick_Skill();

    void OnCreated() override;

private:
    void ManaChanged(int mana);
    void HeroSkillTimer(float seconds, float coolTime);
    void HeroSkillSetting(UnitType, int mana);

    Color normal, unAvailable;
    Ref<Image> gauge;
    Ref<Label> tCost;
};

// Shows for a moment, over the tray, which unit a merge gave. It takes no presses and doesn't stop the battle.
class UiMerged final : public Component
{
public:
    static void Describe(TypeBuilder<UiMerged>& type);

    void OnCreated() override;

private:
    void UnitMerged(UnitType type);

    Ref<Object> oImage;
    Ref<Image> icon;
    Ref<Label> tName;
};

// How much of the current battle level is reached.
class UiInGameInfo final : public Component
{
public:
    static void Describe(TypeBuilder<UiInGameInfo>& type);

    void OnCreated() override;

private:
    void ExpChanged(int, float progress) { expGauge->amount = progress; }

    Ref<Image> expGauge;
};

class TextVersion final : public Component
{
public:
    static void Describe(TypeBuilder<TextVersion>& type);

    void OnCreated() override;

private:
    Ref<Label> text;
};

// An anchor that others find by its key.
class TrCustom final : public Component
{
public:
    static void Describe(TypeBuilder<TrCustom>& type);

    static Object* GetTr(const std::string& key); // null when there is none with this key

    void OnCreated() override { trs[custom] = object; }

private:
    static inline std::map<std::string, Ref<Object>> trs;

    std::string custom;
};
