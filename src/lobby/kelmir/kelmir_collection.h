// The player's Kelmir parts of one sort: those in the places of his preset, and below them all that he owns.
#pragma once

#include "core/widgets/long_grid.h"
#include "engine/time/task.h"
#include "lobby/kelmir/ui_kelmir.h"

class UiKelmirSub_Pipe final : public Component
{
public:
    static void Describe(TypeBuilder<UiKelmirSub_Pipe>& type);

    void Show(KelmirSort newSort);
    void Hide(); // what was shown is no longer new
    void UpdateUi();
    UiKelmirElement* FindTicker() const;   // the first new part in view, or null
    UiKelmirElement* FindInTheWay() const; // a part in use, if no place is free for another

    void OnClick_SellAll();
    void OnClick_FilterStat();

private:
    UiKelmirElement* Find(bool (UiKelmirElement::*is)() const) const;
    void Open(const KelmirData::Kelmir& part);
    bool IsListed(const KelmirData::Kelmir& part) const;
    Task<> SellAll(KelmirGrade highest);

    KelmirSort sort{};
    StatType filterStat{};                         // None lists all
    std::vector<const KelmirData::Kelmir*> listed; // into the current save
    Ref<LongGrid> items;
    std::vector<Ref<UiSet_Kelmir>> sets;
    Ref<Label> tFilter;
    Ref<Object> btnSellAll, btnFilterStat, oEmpty;
};
