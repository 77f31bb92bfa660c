// The ranked modes, a card each: the player's record, what it costs, and the rules. A card is one of the rows at the
// end of rank_cards.cpp.
#pragma once

#include "lobby/modes/battle_entry.h"
#include "lobby/modes/mode_panel.h"

class UiRankElement : public Component
{
public:
    struct Kind
    {
        RankType board;
        TutoType feature; // what has to be open
        ItemAcquisition items;
        bool (*isOn)() = nullptr;                        // none: always
        std::string (*toText)(int64_t record) = nullptr; // none: a number
        MapType tip{};                                   // has a page of pictures
        const char* title = nullptr;
        std::vector<const char*> rules{};
    };

    static void Describe(TypeBuilder<UiRankElement>& type);

    void Show();

    void OnClick_Start();
    void OnClick_AvailableItem();
    void OnClick_Rank();
    void OnClick_Info();

private:
    virtual const Kind& GetKind() const = 0;
    int mapId() const { return MapHelper::GetMapID(GetKind().board); }
    void ShowRules() const;

    Ref<Label> tName, tScore, tTicket, tLock;
    Ref<Object> oLock;
};

class UiDungeon_Rank final : public ModePanel
{
public:
    void Show() override; // with all cards of its template
};
