/*
 * Shows the ranked modes as cards. UiRankElement has the whole behaviour and asks the virtual
 * GetKind for what differs: the board, from which the map id follows, the rules' texts, and
 * whether there are pictures or a switch. UiDungeon_Rank finds the cards below it in the template
 * and fills each one, so a new mode needs a struct with its GetKind and an entry in the list at
 * the end, but no change to the tab.
 */
#include "lobby/modes/rank_cards.h"

#include "core/config/remote_config.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/application.h"
#include "engine/templates/type_builder.h"
#include "lobby/boards/ui_ranking_element.h"
#include "modes/popup_dungeon_tip.h"
#include "rules/save/map_data.h"

void UiRankElement::Describe(TypeBuilder<UiRankElement>& type)
{
    FIELDS(type, tName, tScore, tTicket, tLock, oLock);
    OPERATIONS(type, OnClick_Start, OnClick_AvailableItem, OnClick_Rank, OnClick_Info);
}

void UiRankElement::Show()
{
    const MapHelper::Data* map = MapHelper::FindData(mapId());
    object->SetActive(map); // newer tables may have withdrawn the mode
    if (!map)
        return;
    // The player's best result is wrapped in a RankData, so that the ranking's own formatter can
    // write it on the card too.
    RankData record;
    record.t = map->Type;
    if (const MapData::Map* best = MapData::info().GetMap(map->id))
        record.r = static_cast<int64_t>(best->r);
    tName->text = MapHelper::GetName(map->id);
    tTicket->text = std::to_string(BattleEntry::GetTicket(map->id));
    // A result of 0 or less bypasses the formatter and reads as a plain 0.
    tScore->text = record.r > 0 ? UiRankingElement::GetRankRecord(record) : std::string(1, '0');
    BattleEntry::ShowLock(map->Type, *oLock, *tLock);
}

void UiRankElement::OnClick_Start()
{
    // The pointer is tested before the call, since four of the six cards leave it null. A mode
    // that is switched off gets a message; a locked one does nothing here, as the card already
    // shows the lock's text.
    if (GetKind().isOn && !GetKind().isOn())
        Toast("Warning_Fix");
    else if (!oLock->ActiveSelf())
        BattleEntry::Start(mapId(), 0);
}

void UiRankElement::OnClick_AvailableItem()
{
    BattleEntry::ShowItems(mapId());
}

void UiRankElement::OnClick_Rank()
{
    BattleEntry::ShowRank(GetKind().board);
}

void UiRankElement::OnClick_Info()
{
    if (!GetKind().hasPictures)
        return ShowRules();
    // The rules come second, in a callback that runs later and reads this card's members, which is
    // why IfAlive ties it to the card.
    PopUpManager::ShowPopUp<Popup_DungeonTip>()
        ->SetUi(MapHelper::GetData(mapId()).Type)
        ->AddCallBack(IfAlive(this, [this] {
            if (object->ActiveInHierarchy()) // not when a change of scenes closed the pictures
                ShowRules();
        }));
}

// ---- The tab

void UiDungeon_Rank::Show()
{
    // Filled before ModePanel::Show, so the tab appears with its texts already set.
    for (UiRankElement* card : object->AllBelow<UiRankElement>())
        card->Show();
    ModePanel::Show();
}

// ---- The cards

namespace {

using enum RankType;

struct UiRankElement_Infinity final : UiRankElement
{
    Kind GetKind() const override { return {.board = Rank_Infinity}; }
};

struct UiRankElement_JellyBoss final : UiRankElement
{
    Kind GetKind() const override
    {
        // `hasPictures` and `isOn` keep their defaults here: the info button goes straight to the
        // rules, and no switch is asked. Named initialisers must follow the order of the fields in
        // Kind.
        return {.board = Rank_BossDeal,
                .title = "Str_RankingDungeon2",
                .rules = {"Str_Explain_Rank_301", "Str_Explain_Rank_302", "Str_Explain_Rank_303"}};
    }
};

struct UiRankElement_Pigeon final : UiRankElement
{
    Kind GetKind() const override
    {
        return {.board = Rank_Pigeon,
                .title = "Str_RankingDungeon3",
                .rules = {"Str_Explain_Rank_401", "Str_Explain_Rank_402", "Str_Explain_Rank_403"}};
    }
};

struct UiRankElement_Crocodile final : UiRankElement
{
    Kind GetKind() const override
    {
        // `isOn` holds the function and not its result, so the config is read at each start.
        return {.board = Rank_Crocodile,
                .title = "Str_CrocodileDungeon",
                .rules = {"Str_Explain_Crocodile_1", "Str_Explain_Crocodile_2", "Str_Explain_Crocodile_3"},
                .hasPictures = true,
                .isOn = &RemoteConfig::MapCrocodile};
    }
};

struct UiRankElement_Ghost final : UiRankElement
{
    Kind GetKind() const override
    {
        // The lambda must capture nothing, or it wouldn't convert to the plain function pointer
        // `isOn`. In the editor the mode is on whatever the config says.
        return {.board = Rank_Ghost,
                .title = "Str_RankingDungeon_Ghost",
                .rules = {"Str_Explain_Rank_Ghost_1", "Str_Explain_Rank_Ghost_2", "Str_Explain_Rank_Ghost_3"},
                .hasPictures = true,
                .isOn = [] { return Application::isEditor || RemoteConfig::MapSoul(); }};
    }
};

struct UiRankElement_Defense final : UiRankElement
{
    Kind GetKind() const override
    {
        return {.board = Rank_Defense,
                .title = "Str_RankingDungeon_Defense",
                .rules = {"Str_Explain_Rank_Defense_1", "Str_Explain_Rank_Defense_2", "Str_Explain_Rank_Defense_3",
                          "Str_Explain_Rank_Defense_4"}};
    }
};

} // namespace

// The card structs are in the unnamed namespace above, so this list can't move to another file
// without them.
const AtStart rankCards{[] {
    Types::Add<UiDungeon_Rank, UiRankElement_Crocodile, UiRankElement_Defense, UiRankElement_Ghost,
               UiRankElement_Infinity, UiRankElement_JellyBoss, UiRankElement_Pigeon>();
}};
