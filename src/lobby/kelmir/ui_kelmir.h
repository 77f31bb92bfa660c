// The faces of owned Kelmir parts: a cell of the collection, and the places of the preset.
#pragma once

#include "core/widgets/ui_parts.h"
#include "rules/save/kelmir_data.h"

// What cells and places both show of a part.
class UiKelmirFace : public Component
{
public:
    using Clicked = std::function<void(const KelmirData::Kelmir&)>;

    static void Describe(TypeBuilder<UiKelmirFace>& type);

    int64_t Id() const { return kelmir.id; } // of the part

    void OnClick_Element();

protected:
    void Show(const KelmirData::Kelmir& newPart, Clicked action);
    void Clear() { onClicked = {}; }

private:
    KelmirData::Kelmir kelmir;
    Clicked onClicked;
    Ref<Image> icon, grade;
    Ref<Object> oLv; // of the enhancement
    Ref<Label> tLv, tAccountLv;
};

class UiKelmirElement final : public UiKelmirFace
{
public:
    static void Describe(TypeBuilder<UiKelmirElement>& type);

    void SetUi(const KelmirData::Kelmir& part, Clicked action);
    bool IsTicker() const { return oNew->ActiveSelf(); }
    bool IsWorn() const { return oEquip->ActiveSelf(); }

private:
    Ref<Object> oEquip, oLock, oNew;
};

class UiKelmirEquippedElement final : public UiKelmirFace
{
public:
    static void Describe(TypeBuilder<UiKelmirEquippedElement>& type);

    void SetUi(const KelmirData::Kelmir* part, KelmirSort sort, size_t number, Clicked action); // null: it is free

private:
    Ref<Object> oItem, oLock;
    Ref<Label> tLock;
};

// All places of one sort in the current preset.
class UiSet_Kelmir final : public Component
{
public:
    static void Describe(TypeBuilder<UiSet_Kelmir>& type);

    KelmirSort Sort() const { return sort; }
    void UpdateUi(const UiKelmirFace::Clicked& action);

    void OnCreated() override { listElements = {uiKelmirEquippedElement}; }

private:
    KelmirSort sort{};
    Ref<UiKelmirEquippedElement> uiKelmirEquippedElement;
    std::vector<Ref<UiKelmirEquippedElement>> listElements;
};
