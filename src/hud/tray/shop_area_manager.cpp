/*
 * Keeps the tray of unit cards in line with the cards the player holds, one tray card per kind.
 * l_sequence holds the order of the kinds, newest first; UpdateCards lays it out so that the same
 * index in the sequence, the card list and the area list belongs together. Events either update at
 * once or leave a request for the next frame. OnFrame also merges automatically, if the pack and
 * the option are both on.
 */
#include "hud/tray/shop_area_manager.h"

#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "engine/time/time.h"
#include "engine/widgets/rect_transform.h"
#include "field/records/team.h"

#include <algorithm>

const AtStart shopAreaManager{[] { Types::Add<DisplayArea, ShopAreaManager>(); }};

void ShopAreaManager::Describe(TypeBuilder<ShopAreaManager>& type)
{
    FIELDS(type, cg, list, oSlider, oBefore, oAfter, oCancel);
}

void ShopAreaManager::OnCreated()
{
    instance.Set(this);
    for (DisplayArea* area : object->AllBelow<DisplayArea>())
        listDisplayAreas.emplace_back(area);
    // The areas found at creation stay visible even when empty; those added later are hidden when
    // not needed.
    fixedAreas = listDisplayAreas.size();
    oSlider->SetActive(false);
    oCancel->SetActive(false);
    cg->alpha = 0; // until the first unit arrives
    // Position 0 is the start of the list, so only the arrow forward is shown.
    ShowArrows({});
    FirstLook::LetTapOn(*object); // to merge one pair after another, as they come under the thumb
    list->Moved.Add(this, [this](Vec2 position) { ShowArrows(position); });
    EventManager::Add_Event(UEventType::UnitCountChanged, this, &ShopAreaManager::UnitCountChanged);
    EventManager::Add_Event(UEventType::MyUnitCardDataChanged, this, &ShopAreaManager::MyUnitCardDataChanged);
    EventManager::Add_Event(UEventType::UnitDrag, this, &ShopAreaManager::OnUnitDrag);
}

const char* ShopAreaManager::GetUi()
{
    return UnitManager::HasGrid() ? "ShopUnitCard_Strategy" : "ShopUnitCard";
}

void ShopAreaManager::OnFrame()
{
    constexpr float kPeriod = 1;
    second += Time::Delta();
    if (second >= kPeriod) {
        // Reset to 0 rather than reduced by the period, so a long frame leads to one merge and not
        // to several in a row.
        second = 0;
        if (GameManager::outData()._autoPack && LocalSaving::GetOption().autoMerge)
            MergeByItself();
    }
    // However many requests came in, one update follows. The flag is cleared before the call, so a
    // request raised during it is kept for the next frame.
    if (std::exchange(isRefreshQueued, false))
        UpdateCards();
}

void ShopAreaManager::MergeByItself()
{
    // Takes the first card that is ready, so at most one merge starts per period and the front of
    // the tray goes first.
    const auto* ready = FindIf(listShopUnitCards, [](const Ref<ShopUnitCard>& card) {
        return card->IsAvailableToMerge() && UnitManager::CanPlace();
    });
    if (ready)
        (*ready)->Merge();
}

void ShopAreaManager::UnitCountChanged(UnitType type, Team team, bool isNew)
{
    if (team != kPlayer)
        return;
    if (isNew) {
        // Erased before it is inserted, so that no kind stands twice: A, B, C with C new becomes
        // C, A, B.
        std::erase(l_sequence, type);
        l_sequence.insert(l_sequence.begin(), type);
    }
    UpdateCards();
    // The update may have dropped the type again if no card of it is held, so the front is checked
    // before its card is used.
    if (isNew && !l_sequence.empty() && l_sequence.front() == type)
        listShopUnitCards.front()->Upgrade();
    // Starts the fade once; further units arriving during it don't restart it.
    if (!listShopUnitCards.empty() && cg->alpha < 1 && !appearing.Running())
        appearing = Tween::Fade(cg, 1, 0.5f);
}

void ShopAreaManager::UpdateCards()
{
    std::erase_if(l_sequence, [](UnitType type) { return !UnitManager::IsMyCard(type); });
    // Runs over the longer of the two lists: with 2 kinds and 4 tray cards, places 0 and 1 are
    // filled and 2 and 3 hidden. The size is read anew each round, as PutCard may add a card.
    for (size_t place = 0; place < std::max(l_sequence.size(), listShopUnitCards.size()); ++place) {
        if (place >= l_sequence.size()) {
            listShopUnitCards[place]->object->SetActive(false);
            continue;
        }
        const UnitType type = l_sequence[place];
        ShopUnitCard::Cards cards;
        std::ranges::copy_if(UnitManager::GetMyCards(), std::back_inserter(cards),
                             [type](const UnitManager::Card& card) { return card->t == type; });
        PutCard(type, place).SetData(std::move(cards), type, UnitManager::UNIT_MAX());
    }
    for (size_t place = fixedAreas; place < listDisplayAreas.size(); ++place)
        listDisplayAreas[place]->object->SetActive(place < l_sequence.size());
    oSlider->SetActive(l_sequence.size() > fixedAreas);
}

// The card that shows the kind already, else one that is free or new.
ShopUnitCard& ShopAreaManager::PutCard(UnitType type, size_t place)
{
    // Places are filled in rising order, so at most one area is missing here.
    if (place == listDisplayAreas.size())
        listDisplayAreas.emplace_back(
            Instantiate("DisplayArea", listDisplayAreas.at(0)->object->Parent())->Get<DisplayArea>());
    Object* area = listDisplayAreas[place]->object;

    // Cards before this place are already settled and must not be taken again.
    const auto from = listShopUnitCards.begin() + static_cast<std::ptrdiff_t>(place);
    auto card = std::find_if(from, listShopUnitCards.end(), [type](const auto& one) { return one->unitType == type; });
    // Only a card whose kind has left the sequence is reused; one that is still needed further on
    // is left for its own place.
    if (card == listShopUnitCards.end())
        card = std::find_if(from, listShopUnitCards.end(),
                            [this](const auto& one) { return !Contains(l_sequence, one->unitType); });
    if (card == listShopUnitCards.end()) {
        // Inserting may move the list's storage, so the iterator is replaced by the returned one
        // and the rotation below calls begin() afresh.
        card = listShopUnitCards.insert(card, Instantiate(GetUi(), area)->Get<ShopUnitCard>());
        (*card)->SetHideMergeBtn(GameManager::mode().isDuel);
    }
    // Brings the card to its place and shifts those between by one, keeping their order: A, B, C,
    // D with C wanted at 0 becomes C, A, B, D. The shifted cards get their new areas when their
    // places come up.
    std::rotate(listShopUnitCards.begin() + static_cast<std::ptrdiff_t>(place), card, card + 1);

    ShopUnitCard& shown = *listShopUnitCards[place];
    // A card already in the right area is left alone, so an update without changes moves nothing.
    if (shown.object->Parent() != area) {
        shown.object->SetParent(area, Object::Keep::LocalPlace);
        shown.object->Get<RectTransform>()->SetAnchoredPosition({});
        FirstLook::Begin(*shown.object, FirstLook::kToRead);
    }
    shown.object->SetActive(true);
    return shown;
}

void ShopAreaManager::ShowArrows(Vec2 position)
{
    // Tolerance at both ends, so that a position of 0.995 counts as the end and hides the arrow
    // forward.
    constexpr float kEnd = 0.01f;
    oBefore->SetActive(position.x > kEnd);
    oAfter->SetActive(position.x < 1 - kEnd);
}

void ShopAreaManager::OnUnitDrag(bool begins)
{
    oCancel->SetActive(begins);
}
