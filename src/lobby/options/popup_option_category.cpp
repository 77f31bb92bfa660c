/*
 * Runs the lobby's menu. Each time it is shown, it first settles which entries are active and fits
 * the panel to the grid, then slides the entries in. That order counts, since the slide passes
 * over inactive places. The buttons lead to the ranking, to the community page or, after a
 * question, out of the game.
 */
#include "lobby/options/popup_option_category.h"

#include "core/platform/links.h"
#include "core/popups/popup_common.h"
#include "core/widgets/fit_panel.h"
#include "engine/time/loop.h"
#include "lobby/modes/battle_entry.h"
#include "rules/text/lan.h"

const AtStart popupOptionCategory{[] { Types::Add<Popup_OptionCategory>(); }};

void Popup_OptionCategory::Describe(TypeBuilder<Popup_OptionCategory>& type)
{
    FIELDS(type, trGrid, btDiscord, panel);
    OPERATIONS(type, OnClick_Rank, OnClick_Discord, OnClick_Quit);
}

void Popup_OptionCategory::OnShown()
{
    ShowEntries();
    AnimateGridChildren();
}

void Popup_OptionCategory::ShowEntries()
{
    btDiscord->SetActive(!Links::Get().communityPage.empty());
    FitPanel(*panel, *trGrid->Get<RectTransform>());
}

// The entries slide in from the right, one after the other. The grid holds their places.
void Popup_OptionCategory::AnimateGridChildren()
{
    constexpr float kDistance = 500, kSeconds = 0.3f, kStep = 0.02f;
    float delay = 0;
    for (const Object* place : trGrid->Children()) {
        if (!place->ActiveSelf())
            continue;
        Object* entry = place->Children().front();
        // A tween still running from an earlier opening would pull the entry against the new one.
        Tween::KillAll(entry);
        entry->SetLocalPosition({kDistance, entry->LocalPosition().y});
        Tween::MoveLocalX(entry, 0, kSeconds).Delay(delay).Ease(Ease::OutBack).RealTime();
        // Only active places add to the delay, so a hidden entry leaves no pause: the third
        // visible one starts after 0.04 seconds.
        delay += kStep;
    }
}

void Popup_OptionCategory::OnClick_Rank()
{
    BattleEntry::ShowRank(RankType::Stage_Normal_1);
}

void Popup_OptionCategory::OnClick_Discord()
{
    Links::Open(Links::Get().communityPage);
}

void Popup_OptionCategory::OnClick_Quit()
{
    Popup_Common::Ask(Lan::Get("Str_ExitConfirm"), Loop::Quit);
}
