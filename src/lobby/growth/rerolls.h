// New extra abilities for a piece of equipment or a Kelmir part, for a cube each time.
//
//     PopUpManager::ShowPopUp<Popup_AbilitySelect>()->SetItem(id);
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "rules/save/item_data.h"
#include "rules/save/kelmir_data.h"
#include "rules/shop/reward_type.h"

// A list of abilities, with the free places.
class UiAddAbility final : public Component
{
public:
    static void Describe(TypeBuilder<UiAddAbility>& type);

    void SetUi(const ItemData::Item& item);
    void SetUi(const KelmirData::Kelmir& part);

private:
    void Show(const std::vector<std::string>& abilities, size_t places);

    std::vector<Ref<UiSimple>> rows;
};

// What both popups show: the thing, its abilities and the cubes that are left.
class RerollPopup : public UIPopUp
{
public:
    static void Describe(TypeBuilder<RerollPopup>& type);

    RerollPopup* SetItem(int64_t newId);
    RerollPopup* SetKelmir(int64_t newId);
    void OnCreated() override;
    void ShowExample() override;

protected:
    virtual void ShowOffer() {}
    virtual RewardType Cube() const = 0;
    bool HasCube() const; // says so when there is none
    void ShowAnew() { isItem ? SetItem(thing) : SetKelmir(thing); }

    bool isItem = true;
    int64_t thing = -1;
    Ref<UiAddAbility> prev;
    Ref<Image> icon, grade, imgCost;
    Ref<Label> tCount;

private:
    void ShowCubes();
};

// The new abilities replace the old ones at once.
class Popup_AbilityChange final : public RerollPopup
{
public:
    static void Describe(TypeBuilder<Popup_AbilityChange>& type);

    void OnClick_Draw();

private:
    RewardType Cube() const override { return isItem ? RewardType::ItemCubeRandom : RewardType::KelmirCubeRandom; }
    Task<> Draw();
};

// Shows the new abilities beside the old ones, and the player chooses. Until he takes the new ones they are offered
// whenever he comes back, unless another thing has got an offer since.
class Popup_AbilitySelect final : public RerollPopup
{
public:
    static void Describe(TypeBuilder<Popup_AbilitySelect>& type);

    static const ItemData::Item* FindItemOffer(int64_t id); // or none
    static const KelmirData::Kelmir* FindKelmirOffer(int64_t id);

    void OnClick_Draw();
    void OnClick_New() { Run(Apply(), Alive); }
    void OnClick_Previous() { Run(Decline(), Alive); }

private:
    void ShowOffer() override;
    RewardType Cube() const override { return isItem ? RewardType::ItemCubeSelect : RewardType::KelmirCubeSelect; }
    std::string FindOtherOffer() const; // the thing that would lose one by a draw, or ""
    Task<> Begin();
    Task<> Draw();
    Task<> Apply();
    Task<> Decline();

    Ref<UiAddAbility> next;
    Ref<Object> oPhase2, btDraw;
    std::pair<bool /*isItem*/, int64_t> declined{false, -1}; // whose last offer he has turned down
};
