// The ranked modes, a card each: the player's record, what it costs, and the rules. Each is a class at the end
// of rank_cards.cpp.
#pragma once

#include "core/popups/popup_common.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/modes/mode_panel.h"

class UiRankElement : public Component
{
public:
    struct Kind
    {
        RankType board;
        const char* title = nullptr;
        std::vector<const char*> rules{};
        bool hasPictures = false; // Popup_DungeonTip has a page about its rules
        bool (*isOn)() = nullptr; // null: always
    };

    static void Describe(TypeBuilder<UiRankElement>& type);

    void Show();

    void OnClick_Start();
    void OnClick_AvailableItem();
    void OnClick_Rank();
    void OnClick_Info();

private:
    virtual Kind GetKind() const = 0;
    int mapId() const { return MapHelper::GetMapID(GetKind().board); }
    void ShowRules() const { Popup_Info::Explain(GetKind().title, GetKind().rules); }

    Ref<Label> tName, tScore, tTicket, tLock;
    Ref<Object> oLock;
};

class UiDungeon_Rank final : public ModePanel
{
public:
    void Show() override; // with all cards of its template
};
