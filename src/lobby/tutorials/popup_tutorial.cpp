/*
 * Shows how far the player is in the tutorial maps each time the popup opens, and starts the next
 * map, either directly or by a tap on the row marked as next.
 */
#include "lobby/tutorials/popup_tutorial.h"

#include "battle/game/game_manager.h"
#include "engine/templates/type_builder.h"
#include "lobby/modes/battle_entry.h"
#include "rules/maps/map_helper.h"

const AtStart popupTutorial{[] { Types::Add<Popup_Tutorial>(); }};

void Popup_Tutorial::Describe(TypeBuilder<Popup_Tutorial>& type)
{
    FIELDS(type, l_checks, l_heres);
    OPERATIONS(type, OnClick_Idx, OnClick_Start);
}

void Popup_Tutorial::OnShown()
{
    const std::vector<int> maps = MapHelper::GetTutorialMapIds();
    const int next = BattleEntry::NextTutorialMap();
    // Mark i belongs to map i. The size test comes first, so marks beyond the last map are
    // switched off.
    for (size_t i = 0; i < l_checks.size(); ++i)
        l_checks[i]->SetActive(i < maps.size() && BattleEntry::IsWon(maps[i]));
    for (size_t i = 0; i < l_heres.size(); ++i)
        l_heres[i]->SetActive(i < maps.size() && maps[i] == next);
}

void Popup_Tutorial::OnClick_Idx(int i)
{
    if (l_heres.at(static_cast<size_t>(i))->ActiveSelf())
        OnClick_Start();
    else
        GameManager::Vibrate();
}

void Popup_Tutorial::OnClick_Start()
{
    // Zero stands for no next map, and then nothing starts.
    if (const int next = BattleEntry::NextTutorialMap())
        BattleEntry::Start(next, 0);
}
