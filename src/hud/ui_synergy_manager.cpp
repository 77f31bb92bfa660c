/*
 * Shows a cell with count and colour for each synergy held, and a hint that they can be read
 * about. The cells are rebuilt on the SynergyChanged event, to which OnCreated subscribes, and not
 * in each frame. A tap on a cell opens the list at that synergy. The tap or the timer ends the
 * hint, and a stored preference keeps it from coming back.
 */
#include "hud/ui_synergy_manager.h"

#include "battle/game/game_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/lists.h"
#include "engine/storage/preferences.h"
#include "hud/move_pad.h"
#include "hud/popup_synergy.h"
#include "rules/text/format.h"

const AtStart uiSynergyManager{[] { Types::Add<UiSynergyManager>(); }};

namespace {

constexpr const char* kHasRead = "HasReadSynergies";
constexpr float kReadTime = 20; // seconds of battle in which the hint has been seen

std::string CountText(SynergyType type)
{
    constexpr std::string_view kColors[] = {"#817B76", "#FFFFFF", "#F4BC60"}; // by level
    const auto& bonus = SynergyManager::dictSynergyBonus();
    const auto& levels = SynergyManager::dictActiveSynergy();
    const auto* level = FindValue(levels, type);
    const auto* extra = FindValue(bonus, type);
    // A bonus above 0 outweighs the colour of the level. A type without an active level takes the
    // first colour, and the levels must stay within the three entries.
    const std::string_view color = extra && *extra > 0 ? "#FF60D1" : kColors[level ? static_cast<size_t>(*level) : 0];
    return Format("<color={0}>{1}</color>", color, SynergyManager::GetCount(type));
}

Color ColorOf(SynergyType type)
{
    const auto& levels = SynergyManager::dictActiveSynergy();
    const auto* level = FindValue(levels, type);
    return SynergyManager::GetColor(level ? *level : SynergyLevel::None);
}

} // namespace

void UiSynergyManager::Describe(TypeBuilder<UiSynergyManager>& type)
{
    FIELDS(type, leftMaxCount, oImage, uiElement, tRightContainer, readHint);
}

void UiSynergyManager::OnCreated()
{
    listUis = {uiElement};
    uiElement->object->SetActive(false);
    oImage->SetActive(!GameManager::mode().isDuel);
    tRightContainer->SetActive(false);
    readHint->SetActive(false);
    EventManager::Add_Event(UEventType::SynergyChanged, this, &UiSynergyManager::SynergyChanged);
}

void UiSynergyManager::SynergyChanged()
{
    std::vector<SynergyType> held = SynergyManager::GetAllSynergyTypes();
    std::erase_if(held, [](SynergyType type) { return SynergyManager::GetCount(type) < 1; });
    // The first column is known only as the parent of the first cell, so that cell must stay
    // there: leftMaxCount has to be at least 1.
    Object* const left = uiElement->object->Parent();
    int index = 0;
    ShowRows(listUis, held, [&](UiSimple& cell, SynergyType type) {
        // With leftMaxCount 8, the cells 0 to 7 stay on the left and cell 8 is the first on the
        // right.
        Object* const column = index++ >= leftMaxCount ? tRightContainer.Get() : left;
        if (cell.object->Parent() != column)
            cell.object->SetParent(column, Object::Keep::LocalPlace);
        cell.SetText(CountText(type));
        cell.SetSprite(AtlasLoader::GetSprite(SynergyManager::GetSprite(type)));
        cell.image->color = ColorOf(type);
        cell.AddCallBack([this, type] {
            EndHint();
            if (auto* list = PopUpManager::ShowPopUp<Popup_Synergy>())
                list->GoTo(type);
        });
    });
    const bool hasTwoRows = static_cast<int>(held.size()) > leftMaxCount;
    tRightContainer->SetActive(hasTwoRows);
    // The hint waits until moving has been learnt, and gives way once the second row is in use.
    const bool needsHint = !held.empty() && !hasTwoRows && !Preferences::Has(kHasRead) && !MovePad::IsToLearn();
    readHint->SetActive(needsHint);
    // Further changes don't start the time anew while it runs, or frequent ones would keep the
    // hint up for longer than kReadTime.
    if (needsHint && !hintTime.Running())
        hintTime = After(this, kReadTime, [this] { EndHint(); });
}

// Saved at the first tap or at the end of the time, whichever comes first; a later tap just stores
// the same value again.
void UiSynergyManager::EndHint()
{
    Preferences::Set(kHasRead, 1);
    Preferences::FlushSoon();
    readHint->SetActive(false);
}
