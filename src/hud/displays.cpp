/*
 * Most displays here subscribe in OnCreated and from then on write only what an event brings.
 * UiWave and UiLife also read the battle itself on the first frame, so they don't stay blank until
 * the first event. UiHeroSkill works both ways: events set its price, colour and gauge, while a
 * press checks the battle's mana afresh and spends it. TextVersion and TrCustom hear no events;
 * the first writes its label once, the second serves lookups by key.
 */
#include "hud/displays.h"

#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "characters/heroes/hero.h"
#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/platform/constant.h"
#include "core/popups/toast_manager.h"
#include "engine/device/application.h"
#include "engine/lists.h"
#include "engine/time/timer.h"
#include "field/records/team.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

const AtStart displays{
    [] { Types::Add<TextVersion, TrCustom, UiHeroSkill, UiInGameInfo, UiLife, UiMerged, UiMonCount, UiWave>(); }};

// ---- UiWave

void UiWave::Describe(TypeBuilder<UiWave>& type)
{
    FIELDS(type, tWave, tTimer, animator);
}

void UiWave::OnCreated()
{
    // An empty text means that nothing has been shown yet; OnFirstFrame fills only what is still
    // empty and so keeps a text that a mode has sent before.
    tWave->text = tTimer->text = "";
    EventManager::Add_Event(UEventType::WaveChanged, this, &UiWave::WaveChanged);
    EventManager::Add_Event(UEventType::WaveText, this, &UiWave::WaveText);
    EventManager::Add_Event(UEventType::InGameTimer, this, &UiWave::InGameTimer);
    EventManager::Add_Event(UEventType::InGameTimerText, this, &UiWave::InGameTimerText);
}

// Shows the first wave and its time at once: the first choices stop the clock before it has sent anything.
void UiWave::OnFirstFrame()
{
    NextFrame(this, 1, [this] {
        if (tWave->text.empty())
            ShowWave();
        if (tTimer->text.empty() && WaveManager::instance && WaveManager::finalWave > 0)
            InGameTimer(0, WaveManager::instance->GetWaveByTime(0));
    });
}

void UiWave::ShowWave()
{
    // Without a final wave the label keeps what it has, so a text set through WaveText survives.
    if (WaveManager::finalWave > 0) // some modes have a single wave
        tWave->text = Format("{0}/{1}", WaveManager::wave, WaveManager::finalWave);
}

void UiWave::WaveChanged()
{
    ShowWave();
    // The number last seen is swapped for the new one, so a repeated event with the same wave
    // rewrites the text but doesn't play the animation again.
    if (const int last = std::exchange(wave, WaveManager::wave); last != wave)
        animator->Play("Next");
}

void UiWave::InGameTimer(int seconds, const Wave* current)
{
    if (!current)
        return;
    // Both seconds and the wave's time count from the same start. A wave with time 60 and duration
    // 30 has 15 seconds left at second 75; at second 95 the result would be -5 and is held at 0.
    const int left = std::max(current->time + current->duration - seconds, 0); // the last wave may run on
    tTimer->text = Format("{0:00}:{1:00}", left / 60 % 60, left % 60);
}

// ---- UiLife

void UiLife::Describe(TypeBuilder<UiLife>& type)
{
    FIELDS(type, l_life);
}

void UiLife::OnCreated()
{
    object->SetActive(GameManager::mode().hasLives);
    EventManager::Add_Event(UEventType::LifeChanged, this, &UiLife::LifeChanged);
}

void UiLife::OnFirstFrame()
{
    UpdateUi();
}

void UiLife::UpdateUi()
{
    const InGameData& battle = GameManager::Indata();
    for (int i = 0; const Ref<Image>& life : l_life) {
        // The loop runs over the images, not the lives. With life_full 4, life 2 and five images,
        // the first two are on, the next two off, and the fifth is hidden.
        life->object->SetActive(i < battle.life_full);
        life->sprite = AtlasLoader::GetSprite(AtlasType::InGameUI, i < battle.life ? "LifePoint_On" : "LifePoint_Off");
        ++i;
    }
}

// ---- UiMonCount

void UiMonCount::Describe(TypeBuilder<UiMonCount>& type)
{
    FIELDS(type, tCount);
}

void UiMonCount::OnCreated()
{
    object->SetActive(!GameManager::mode().isDuel);
    // Kept so that the label can go back to its own colour once the count falls below the danger
    // mark.
    originColor = tCount->color;
    EventManager::Add_Event(UEventType::UnitCountChanged, this, &UiMonCount::UnitCountChanged);
}

void UiMonCount::UnitCountChanged()
{
    constexpr float kDanger = 0.8f;
    constexpr Color kRed{1, 0, 0, 1};
    const auto count = static_cast<int>(UnitManager::GetUnits(kEnemy).size());
    const int most = UnitManager::MAX_MON_COUNT();
    tCount->text = Format("{0} / {1}", count, most);
    // Both sides are cast because a division of integers would give 0 until the field is full.
    // With a limit of 100, 79 enemies keep the normal colour and 80 turn it red.
    const bool isDanger = static_cast<float>(count) / static_cast<float>(most) >= kDanger;
    tCount->color = isDanger ? kRed : originColor;
    // The flag is touched only in danger, and nothing here resets it: a count that falls and rises
    // again turns red without a second toast.
    if (isDanger && !std::exchange(hasWarned, true))
        Toast("Warning_MonCount", most);
}

// ---- UiHeroSkill

void UiHeroSkill::Describe(TypeBuilder<UiHeroSkill>& type)
{
    FIELDS(type, gauge, tCost, normal, unAvailable);
    OPERATIONS(type, OnClick_Skill);
}

void UiHeroSkill::OnCreated()
{
    EventManager::Add_Event(UEventType::ManaChanged, this, &UiHeroSkill::ManaChanged);
    EventManager::Add_Event(UEventType::HeroSkillTimer, this, &UiHeroSkill::HeroSkillTimer);
    EventManager::Add_Event(UEventType::HeroSkillSetting, this, &UiHeroSkill::HeroSkillSetting);
}

void UiHeroSkill::ManaChanged(int mana)
{
    if (const HeroSkill* skill = Hero::GetSkill())
        tCost->color = mana < skill->NeedMana() ? unAvailable : normal;
}

void UiHeroSkill::HeroSkillTimer(float seconds, float coolTime)
{
    // With seconds 3 and coolTime 12 the gauge is at 0.75, and at seconds 0 it is full. coolTime
    // must be above zero.
    gauge->amount = 1 - seconds / coolTime;
}

void UiHeroSkill::HeroSkillSetting(UnitType, int mana)
{
    tCost->text = Format("{0}", mana);
}

void UiHeroSkill::OnClick_Skill()
{
    HeroSkill* skill = Hero::GetSkill();
    InGameData& battle = GameManager::Indata();
    // The colour of the price only informs and doesn't block the button, so each press is checked
    // here; a press that fails does nothing.
    if (!skill || !skill->CanUse() || battle.mana < skill->NeedMana())
        return;
    // The price is read and paid before Use, so the amount taken is the one that was just compared
    // with the mana.
    battle.ChangeMana(-skill->NeedMana());
    skill->Use();
}

// ---- UiMerged

void UiMerged::Describe(TypeBuilder<UiMerged>& type)
{
    FIELDS(type, oImage, icon, tName);
}

void UiMerged::OnCreated()
{
    EventManager::Add_Event(UEventType::UnitMerged, this, &UiMerged::UnitMerged);
    // Merging and combining share one handler, so a newer result replaces the one on show.
    EventManager::Add_Event(UEventType::UnitCombined, this, &UiMerged::UnitMerged);
}

void UiMerged::UnitMerged(UnitType type)
{
    icon->sprite = AtlasLoader::GetSprite(UnitHelper::GetIcon(type));
    tName->text = UnitHelper::GetUnitName(type);
    oImage->SetActive(false); // so that the animation begins anew if it still runs
    oImage->SetActive(true);
}

// ---- UiInGameInfo

void UiInGameInfo::Describe(TypeBuilder<UiInGameInfo>& type)
{
    FIELDS(type, expGauge);
}

void UiInGameInfo::OnCreated()
{
    expGauge->amount = 0;
    EventManager::Add_Event(UEventType::ExpChanged, this, &UiInGameInfo::ExpChanged);
}

// ---- TextVersion

void TextVersion::Describe(TypeBuilder<TextVersion>& type)
{
    FIELDS(type, text);
}

void TextVersion::OnCreated()
{
    // On a platform that is neither of the two, the text starts with the bare "v".
    const std::string store = Constant::IsApple ? "Apple " : Constant::IsGoogle ? "Google " : "";
    text->text = store + "v" + Application::kVersion;
}

// ---- TrCustom

void TrCustom::Describe(TypeBuilder<TrCustom>& type)
{
    FIELDS(type, custom);
}

// Finds what OnCreated stored under the key. Two anchors with the same key don't coexist: the one
// created later replaces the earlier.
Object* TrCustom::GetTr(const std::string& key)
{
    const auto* found = FindValue(trs, key);
    return found ? found->Get() : nullptr;
}
