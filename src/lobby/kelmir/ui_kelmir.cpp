/*
 * Fills the faces of owned Kelmir parts. A cell of the collection and a taken place of the preset
 * both hand a part and a callback to Show of their common base, which keeps copies of them; a tap
 * later passes that copy to the callback. UiSet_Kelmir goes through the equipped ids of its sort
 * in the current preset and fills one place for each, free or taken.
 */
#include "lobby/kelmir/ui_kelmir.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/widgets/show_rows.h"
#include "engine/call.h"
#include "engine/templates/type_builder.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"

const AtStart uiKelmir{[] { Types::Add<UiKelmirElement, UiKelmirEquippedElement, UiSet_Kelmir>(); }};

namespace {

constexpr float kLvSize = 70; // of "Lv." beside its number, in percent

} // namespace

// ---- Both

void UiKelmirFace::Describe(TypeBuilder<UiKelmirFace>& type)
{
    FIELDS(type, icon, grade, oLv, tLv, tAccountLv);
    OPERATIONS(type, OnClick_Element);
}

void UiKelmirFace::Show(const KelmirData::Kelmir& newPart, Clicked action)
{
    kelmir = newPart;
    onClicked = std::move(action);
    const int level = KelmirHelper::GetCappedLevel(kelmir);
    icon->sprite = AtlasLoader::GetSprite(KelmirHelper::GetIcon(kelmir.t));
    grade->sprite = AtlasLoader::GetSprite(KelmirHelper::GetGradeIcon(kelmir.g));
    tLv->text = std::to_string(level);
    // Level 0 has no mark: the part isn't enhanced yet.
    oLv->SetActive(level > 0);
    tAccountLv->text = MainUiHelper::GetLvString(kelmir.a_l, kLvSize);
}

void UiKelmirFace::OnClick_Element()
{
    const Clicked action = onClicked; // copies, as the action may fill this face anew
    const KelmirData::Kelmir clicked = kelmir;
    Call(action, clicked);
}

// ---- A cell

void UiKelmirElement::Describe(TypeBuilder<UiKelmirElement>& type)
{
    type.Base<UiKelmirFace>();
    FIELDS(type, oEquip, oLock, oNew);
}

void UiKelmirElement::SetUi(const KelmirData::Kelmir& part, Clicked action)
{
    Show(part, std::move(action));
    oEquip->SetActive(LocalSaving::GetEquipped().IsKelmirEquipped(KelmirHelper::GetSort(part.t), part.id));
    oLock->SetActive(KelmirData::info().IsLocked(part.id));
    oNew->SetActive(LocalSaving::GetBrandNew().IsKelmirNew(part.id));
}

// ---- A place

void UiKelmirEquippedElement::Describe(TypeBuilder<UiKelmirEquippedElement>& type)
{
    type.Base<UiKelmirFace>();
    FIELDS(type, oItem, oLock, tLock);
}

void UiKelmirEquippedElement::SetUi(const KelmirData::Kelmir* part, KelmirSort sort, size_t number, Clicked action)
{
    // A free place has to lose its callback, or a tap on it would still report the part that stood
    // here before.
    oItem->SetActive(part);
    if (part)
        Show(*part, std::move(action));
    else
        Clear();
    const int level = KelmirHelper::dictKelmirUnLockLv(sort)[number];
    // The level itself already opens the place: with 20 needed, an account at 19 sees the lock and
    // one at 20 doesn't.
    oLock->SetActive(HeroData::info().GetAccountLv() < level);
    tLock->text = MainUiHelper::GetLvString(level, kLvSize);
}

// ---- All places

void UiSet_Kelmir::Describe(TypeBuilder<UiSet_Kelmir>& type)
{
    FIELDS(type, sort, uiKelmirEquippedElement);
}

void UiSet_Kelmir::UpdateUi(const UiKelmirFace::Clicked& action)
{
    size_t number = 0;
    // The position of an id in the preset is the number of its place, and so decides which unlock
    // level is shown there.
    ShowRows(listElements, *LocalSaving::GetEquipped().GetPreset().GetEquippedIds(sort),
             [&](UiKelmirEquippedElement& place, int64_t partId) {
                 place.SetUi(KelmirData::info().GetKelmir(partId), sort, number++, action);
             });
}
