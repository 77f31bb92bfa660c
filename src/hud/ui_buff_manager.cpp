/*
 * Draws the row of effect icons anew in each frame from the inherited list of icons, and explains
 * an icon while it is pressed. OnFrame hands the entries to the elements by their place in the
 * row, so an element may stand for another effect from one frame to the next. A press goes from
 * the element through the manager's instance to the one explanation box that all icons share.
 */
#include "hud/ui_buff_manager.h"

#include "battle/game/game_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/widgets/show_rows.h"
#include "core/widgets/ui_button.h"
#include "engine/lists.h"
#include "engine/widgets/rect_transform.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart uiBuffManager{[] { Types::Add<UiBuffIconElement, UiBuffManager>(); }};

namespace {

// Types whose picture doesn't have their name.
struct Picture
{
    BuffIconType type;
    std::string_view sprite;
    AtlasType atlas = AtlasType::InGameUI;
};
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

// A type without an entry in kPictures uses its enum name as the sprite's name, so renaming such a
// type also changes the picture that is looked up.
SpriteRef PictureOf(BuffIconType type)
{
    const auto* picture = FindEntry(kPictures, type, &Picture::type);
    return picture ? AtlasLoader::GetSprite(picture->atlas, picture->sprite)
                   : AtlasLoader::GetSprite(AtlasType::InGameUI, EnumName(type));
}

// A type added here also needs a text under the key that ShowBuffExplain builds.
bool HasExplain(BuffIconType type)
{
    return type == BuffIconType::Hero_Atk_Up_By_Sending || type == BuffIconType::Hero_Hp_Up_By_Sending;
}

} // namespace

// ---- UiBuffIconElement

void UiBuffIconElement::Describe(TypeBuilder<UiBuffIconElement>& type)
{
    FIELDS(type, icon, gauge, tTimer);
}

void UiBuffIconElement::SetUi(const BuffIcons::Icon& buff)
{
    const bool isTimed = buff.maxDuration > 0;
    // Must come before the new type is stored: ShowExplain passes on the current type, and the box
    // has to be closed for the old one.
    if (type != buff.type) // the icons have moved up, as one before has run out
        ShowExplain(false);
    type = buff.type;
    icon->sprite = PictureOf(type);
    // A duration of 2.5 out of 10 fills a quarter. Without a maximum there is nothing to divide
    // by, and the gauge stays empty.
    gauge->amount = isTimed ? buff.duration / buff.maxDuration : 0;
    // Counts the second that has begun: 2.4 left shows 3, and 0.4 shows 1, so a running effect
    // doesn't show 0.
    tTimer->text = isTimed ? Format("{0}", static_cast<int>(buff.duration) + 1) : buff.text;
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

// A finger may slide off the icon without being lifted on it. If the release still arrives
// afterwards, ShowExplain finds nothing left to change.
void UiBuffIconElement::OnPointerExit(const PointerEvent&)
{
    ShowExplain(false);
}

void UiBuffIconElement::ShowExplain(bool show)
{
    // Only a change is passed on. Otherwise an icon that is disabled without having been pressed
    // would close the box that another one holds open.
    if (std::exchange(isExplained, show) != show && UiBuffManager::instance)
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
    listElements = {uiBuffIconElement};
    constexpr Vec2 kHigher{12, -14};
    if (GameManager::mode().isDuel) // lives aren't shown there, and the usual place tells what to do
        object->Get<RectTransform>()->SetAnchoredPosition(kHigher);
}

void UiBuffManager::OnFrame()
{
    ShowRows(listElements, icons, [](UiBuffIconElement& element, const Icon& buff) { element.SetUi(buff); });
}

void UiBuffManager::ShowBuffExplain(BuffIconType type, bool show)
{
    if (!HasExplain(type))
        return;
    oBuffExplain->object->SetActive(show);
    // The key holds the number of the type, so these types must keep their enum values or the
    // texts have to move with them.
    oBuffExplain->SetText(Lan::Get(Format("BuffIconExplain_{0}", static_cast<int>(type))));
}
