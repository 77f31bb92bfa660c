// ShopUnitCard: what the tray shows of one kind of unit: how many of its cards live, how far the next one is from
// coming back, and the button that merges them into the next kind.
#pragma once

#include "battle/roster/unit_manager.h"
#include "engine/input/pointer_events.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"

class Animator;

class ShopUnitCard : public Component
{
public:
    using Cards = std::vector<UnitManager::Card>;

    static void Describe(TypeBuilder<ShopUnitCard>& type);

    virtual void SetData(Cards newData, UnitType newUnitType, int newUnitMax); // more than `newUnitMax` fight in turns

    void Merge() { UnitManager::Merge(unitType); }
    void Upgrade(); // shows that a card has been added
    bool IsAvailableToMerge() const;
    void SetHideMergeBtn(bool hide);
    Object* GetMergeTr() const { return oMerge; }
    Image* GetGauge() const { return gauge; }

    void OnClick();
    void OnClick_Merge() { Merge(); }

    void OnFrame() override;

    UnitType unitType{};

protected:
    virtual void ShowCount();

    Cards listData;
    Ref<Label> tCount;

private:
    float CountStanding() const; // a card that has lost members counts in part

    int unitMax = 0;
    float standing = 0; // as shown
    bool hideMergeBtn = false;
    Ref<Animator> animator;
    Ref<Image> icon, grade, gauge;
    Ref<Object> oMerge;
    Ref<Label> tExceedCount;
};

// The card in modes with a grid: a drag that begins here takes the members of a waiting card onto the field. A swipe
// along the tray scrolls it.
class ShopUnitCard_Strategy final : public ShopUnitCard, public DragHandler
{
public:
    static void Describe(TypeBuilder<ShopUnitCard_Strategy>& type);

    void SetData(Cards newData, UnitType newUnitType, int newUnitMax) override;

    void BeginDrag(int finger);

    bool WantsDrag(Vec2 direction) const override;
    void OnBeginDrag(const PointerEvent& event) override { BeginDrag(event.finger); }
    void OnDrag(const PointerEvent&) override {} // the members follow by themselves

private:
    void ShowCount() override; // how many still wait for their place

    Ref<Object> oPoints; // how many points of the line-up a card costs
    Ref<Label> tPoints;
};
