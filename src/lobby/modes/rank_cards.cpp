#include "lobby/modes/rank_cards.h"

#include "core/config/remote_config.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/application.h"
#include "engine/templates/type_builder.h"
#include "modes/popup_dungeon_tip.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/rank_record.h"
#include "rules/save/map_data.h"
#include "rules/text/lan.h"

void UiRankElement::Describe(TypeBuilder<UiRankElement>& type)
{
    FIELDS(type, tName, tScore, tTicket, tLock, oLock);
    OPERATIONS(type, OnClick_Start, OnClick_AvailableItem, OnClick_Rank, OnClick_Info);
}

void UiRankElement::Show()
{
    const bool isOffered = MapHelper::FindData(mapId()); // newer tables may have withdrawn it
    object->SetActive(isOffered);
    if (!isOffered)
        return;
    const MapData::Map* best = MapData::info().GetMap(mapId());
    const int64_t record = best ? static_cast<int64_t>(best->r) : 0;
    tName->text = MapHelper::GetName(mapId());
    tTicket->text = std::to_string(BattleEntry::GetTicket(mapId()));
    tScore->text =
        GetKind().toText && record > 0 ? GetKind().toText(record) : MainUiHelper::FormatNumberWithCommas(record);
    BattleEntry::ShowLock(GetKind().feature, *oLock, *tLock);
}

void UiRankElement::OnClick_Start()
{
    if (GetKind().isOn && !GetKind().isOn())
        Toast("Warning_Fix");
    else if (!oLock->ActiveSelf())
        BattleEntry::Start(mapId(), 0);
}

void UiRankElement::OnClick_AvailableItem()
{
    BattleEntry::ShowItems(GetKind().items);
}

void UiRankElement::OnClick_Rank()
{
    BattleEntry::ShowRank(GetKind().board);
}

void UiRankElement::OnClick_Info()
{
    if (GetKind().tip == MapType::None)
        return ShowRules();
    PopUpManager::ShowPopUp<Popup_DungeonTip>()->SetUi(GetKind().tip)->AddCallBack(IfAlive(this, [this] {
        if (object->ActiveInHierarchy()) // not when the scene closes it
            ShowRules();
    }));
}

void UiRankElement::ShowRules() const
{
    Popup_Info::Explain(GetKind().title, GetKind().rules);
}

// ---- The tab

void UiDungeon_Rank::Show()
{
    for (UiRankElement* card : object->AllBelow<UiRankElement>())
        card->Show();
    ModePanel::Show();
}

// ---- The cards

namespace {

using enum RankType;

struct UiRankElement_Infinity final : UiRankElement
{
    const Kind& GetKind() const override
    {
        static const Kind kind{.board = Rank_Infinity,
                               .feature = TutoType::Dungeon_Rank_1,
                               .items = ItemAcquisition::Rank_Infinity,
                               .toText = [](int64_t record) {
                                   const auto [room, seconds] =
                                       RankRecord::Infinity_FromRecord(static_cast<int>(record));
                                   return Format(Lan::Get("Str_Rank_Infinity_Record"), room, seconds);
                               }};
        return kind;
    }
};

struct UiRankElement_JellyBoss final : UiRankElement
{
    const Kind& GetKind() const override
    {
        static const Kind kind{.board = Rank_BossDeal,
                               .feature = TutoType::Dungeon_Rank_JellyBoss,
                               .items = ItemAcquisition::Rank_BossDeal,
                               .title = "Str_RankingDungeon2",
                               .rules = {"Str_Explain_Rank_301", "Str_Explain_Rank_302", "Str_Explain_Rank_303"}};
        return kind;
    }
};

struct UiRankElement_Pigeon final : UiRankElement
{
    const Kind& GetKind() const override
    {
        static const Kind kind{.board = Rank_Pigeon,
                               .feature = TutoType::Dungeon_Rank_Pigeon,
                               .items = ItemAcquisition::Rank_Pigeon,
                               .title = "Str_RankingDungeon3",
                               .rules = {"Str_Explain_Rank_401", "Str_Explain_Rank_402", "Str_Explain_Rank_403"}};
        return kind;
    }
};

struct UiRankElement_Crocodile final : UiRankElement
{
    const Kind& GetKind() const override
    {
        static const Kind kind{
            .board = Rank_Crocodile,
            .feature = TutoType::Dungeon_Rank_Crocodile,
            .items = ItemAcquisition::Crocodile,
            .isOn = &RemoteConfig::MapCrocodile,
            .tip = MapType::Crocodile,
            .title = "Str_CrocodileDungeon",
            .rules = {"Str_Explain_Crocodile_1", "Str_Explain_Crocodile_2", "Str_Explain_Crocodile_3"}};
        return kind;
    }
};

struct UiRankElement_Ghost final : UiRankElement
{
    const Kind& GetKind() const override
    {
        static const Kind kind{
            .board = Rank_Ghost,
            .feature = TutoType::Dungeon_Rank_Ghost,
            .items = ItemAcquisition::Rank_Ghost,
            .isOn = [] { return Application::isEditor || RemoteConfig::MapSoul(); },
            .tip = MapType::Rank_Ghost,
            .title = "Str_RankingDungeon_Ghost",
            .rules = {"Str_Explain_Rank_Ghost_1", "Str_Explain_Rank_Ghost_2", "Str_Explain_Rank_Ghost_3"}};
        return kind;
    }
};

struct UiRankElement_Defense final : UiRankElement
{
    const Kind& GetKind() const override
    {
        static const Kind kind{.board = Rank_Defense,
                               .feature = TutoType::Dungeon_Rank_Defense,
                               .items = ItemAcquisition::Rank_Defense,
                               .title = "Str_RankingDungeon_Defense",
                               .rules = {"Str_Explain_Rank_Defense_1", "Str_Explain_Rank_Defense_2",
                                         "Str_Explain_Rank_Defense_3", "Str_Explain_Rank_Defense_4"}};
        return kind;
    }
};

} // namespace

const AtStart rankCards{[] {
    Types::Add<UiDungeon_Rank, UiRankElement_Crocodile, UiRankElement_Defense, UiRankElement_Ghost,
               UiRankElement_Infinity, UiRankElement_JellyBoss, UiRankElement_Pigeon>();
}};
