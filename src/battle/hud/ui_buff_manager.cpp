/*
 * Shows the running buffs as a row of icons, one for each type. Callers use the static methods of
 * the manager, which finds or makes an icon and fills it. From there each icon counts its own time
 * down, hides itself at the end and runs the action it was given. Hidden icons stay in the list
 * and are used again for other types. Pressing an icon goes back through the manager, which holds
 * the single explanation box they share.
 */
#include "battle/hud/ui_buff_manager.h"

#include "battle/maps/map_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/widgets/ui_button.h"
#include "engine/time/time.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>

const AtStart uiBuffManager{[] { Types::Add<UiBuffIconElement, UiBuffManager>(); }};

namespace {

// Types whose picture doesn't have their name.
struct Picture
{
    BuffIconType type;
    std::string_view sprite;
    AtlasType atlas = AtlasType::InGameUI;
};
// A type that is missing here is looked up in the `InGameUI` atlas under its enum name, so
// renaming such a type also changes which sprite is asked for.
constexpr Picture kPictures[] = {
    {BuffIconType::HeroEarthquake, "DebuffIcon_Earthquake"},
    {BuffIconType::HeroHealOtherUnit, "Icon_BuffImage_Unit1_2"},
    {BuffIconType::HeroBlackHole, "Icon_BuffImage_ExpPer"},
    {BuffIconType::AddUnit_WaveChanged_AtkBuff, "RedRoomDebuff_1_7"},
    {BuffIconType::Unit_Legend_Atk_Up_When_Merge, "RedRoomDebuff_1_8"},
    {BuffIconType::Hero_308_3_0, "RedRoomDebuff_1_Hero310_1"},
    {BuffIconType::Hero_308_3_1, "RedRoomDebuff_1_Hero310_2"},
    {BuffIconType::Curse_Mon_Atk_Hp_Up, "RedRoomDebuff_2_8"},
    {BuffIconType::MapBuff_1, "RedRoomDebuff_2_11"},
    {BuffIconType::MapBuff_2, "RedRoomDebuff_2_12"},
    {BuffIconType::Hero_Atk_Up_By_Sending, "RedRoomDebuff_MultiHeroUp1"},
    {BuffIconType::Hero_312_1, "RedRoomDebuff_MultiHeroUp1"},
    {BuffIconType::Hero_Hp_Up_By_Sending, "RedRoomDebuff_MultiHeroUp2"},
    {BuffIconType::Hero_311_1, "RedRoomDebuff_1_Hero311_1"},
    {BuffIconType::Hero_311_2, "RedRoomDebuff_1_Hero311_2"},
    {BuffIconType::Hero_311_3, "RedRoomDebuff_1_Hero311_3"},
    {BuffIconType::SoulHood_DeadUnitAtkUp, "Head_18", AtlasType::OutGameUI},
};

SpriteRef PictureOf(BuffIconType type)
{
    const auto* picture = std::ranges::find(kPictures, type, &Picture::type);
    return picture == std::end(kPictures) ? AtlasLoader::GetSprite(AtlasType::InGameUI, EnumName(type))
                                          : AtlasLoader::GetSprite(picture->atlas, picture->sprite);
}

bool HasExplain(BuffIconType type)
{
    // Only these two types have an explanation; for the others a press makes its sound and opens
    // nothing.
    return type == BuffIconType::Hero_Atk_Up_By_Sending || type == BuffIconType::Hero_Hp_Up_By_Sending;
}

} // namespace

// ---- UiBuffIconElement

void UiBuffIconElement::Describe(TypeBuilder<UiBuffIconElement>& type)
{
    FIELDS(type, icon, gauge, tTimer);
}

void UiBuffIconElement::SetUi(BuffIconType newType, float seconds, std::function<void()> newOnEnd)
{
    type = newType;
    // With 0 seconds the icon never counts and stays until it is removed or filled anew.
    duration = maxDuration = seconds;
    onEnd = std::move(newOnEnd);
    icon->sprite = PictureOf(type);
    gauge->amount = 0;
    tTimer->text = "";
    // A running countdown shows at least 1, so 0 makes the first counted frame write the text.
    _shownTimerVal = 0;
}

void UiBuffIconElement::SetUi(BuffIconType newType, std::string text)
{
    // Comes before the text, because it clears the label. The 0 seconds keep `OnFrame` from
    // writing over it.
    SetUi(newType, 0, {});
    tTimer->text = std::move(text);
}

void UiBuffIconElement::OnFrame()
{
    if (duration <= 0 || !MapManager::battle) // what it shows doesn't end while a fight is prepared
        return;
    duration -= Time::Delta();
    if (duration <= 0) {
        object->SetActive(false); // first: the action may show this type anew
        // The action is moved out before it is called, since it may fill this very icon with a new
        // buff and a new action. For the same reason nothing after it touches the members.
        if (const auto action = std::exchange(onEnd, {}))
            action();
        return;
    }
    // Rounded so that the last second reads 1: 2.4 left shows 3, and 0.3 shows 1. The label is
    // written only when the number changes.
    if (const int seconds = static_cast<int>(duration) + 1; seconds != _shownTimerVal) {
        _shownTimerVal = seconds;
        tTimer->text = Format("{0}", seconds);
    }
    // Sinks from 1 towards 0; a buff of 10 seconds with 2.5 left gives 0.25. The divisor can't be
    // 0 here, as only a positive duration gets this far.
    gauge->amount = duration / maxDuration;
}

void UiBuffIconElement::OnPointerDown(const PointerEvent&)
{
    UiButton::Play_Sound(Sound_UI::Click);
    ShowExplain(true);
}

void UiBuffIconElement::OnPointerUp(const PointerEvent&)
{
    UiButton::Play_Sound(Sound_UI::Close);
    ShowExplain(false);
}

void UiBuffIconElement::OnPointerExit(const PointerEvent&)
{
    // Sliding off the icon closes the explanation too, but without the sound.
    ShowExplain(false);
}

void UiBuffIconElement::ShowExplain(bool show) const
{
    if (UiBuffManager::instance)
        UiBuffManager::instance->ShowBuffExplain(type, show);
}

// ---- UiBuffManager

void UiBuffManager::Describe(TypeBuilder<UiBuffManager>& type)
{
    FIELDS(type, uiBuffIconElement, oBuffExplain);
}

void UiBuffManager::OnCreated()
{
    instance.Set(this);
    oBuffExplain->object->SetActive(false);
    uiBuffIconElement->object->SetActive(false);
    // The icon from the scene is both the model for copies and the first one to be handed out.
    listElements = {uiBuffIconElement};
}

void UiBuffManager::AddBuff(BuffIconType type, float duration, std::function<void()> onEnd)
{
    if (instance)
        instance->Provide(type).SetUi(type, duration, std::move(onEnd));
}

void UiBuffManager::AddBuff(BuffIconType type, const std::string& text)
{
    if (instance)
        instance->Provide(type).SetUi(type, text);
}

void UiBuffManager::RemoveBuff(BuffIconType type)
{
    // Taking a buff away early doesn't run its action.
    if (UiBuffIconElement* shown = instance ? instance->Find(type) : nullptr)
        shown->object->SetActive(false);
}

UiBuffIconElement* UiBuffManager::Find(BuffIconType type) const
{
    const auto shown = std::ranges::find_if(listElements, [type](const Ref<UiBuffIconElement>& element) {
        // A hidden icon keeps its last type, so the type alone wouldn't prove that the buff is
        // shown.
        return element->object->ActiveSelf() && element->GetType() == type;
    });
    return shown == listElements.end() ? nullptr : shown->Get();
}

UiBuffIconElement& UiBuffManager::Provide(BuffIconType type)
{
    // Looking for the same type first is what keeps a type from having two icons. The caller has
    // to fill the icon it gets, for a reused one still holds its former type and time.
    if (UiBuffIconElement* shown = Find(type))
        return *shown;
    auto free = std::ranges::find_if(listElements, [](const auto& element) { return !element->object->ActiveSelf(); });
    if (free == listElements.end()) {
        const Object& model = *uiBuffIconElement->object;
        // Copies are made only when every icon is in use. Inserting may invalidate `free`, so it
        // takes the position that `insert` returns.
        free = listElements.insert(free, Instantiate(model, model.Parent())->Get<UiBuffIconElement>());
    }
    (*free)->object->SetActive(true);
    return **free;
}

void UiBuffManager::ShowBuffExplain(BuffIconType type, bool show)
{
    if (!HasExplain(type))
        return;
    oBuffExplain->object->SetActive(show);
    // The key contains the number of the enum value, so a type numbered 7 would read
    // "BuffIconExplain_7". Renumbering the enum means renaming these texts.
    oBuffExplain->SetText(Lan::Get(Format("BuffIconExplain_{0}", static_cast<int>(type))));
}
