/*
 * Lists all heroes with level, grade colour and marks for not owned, new and equipped, and opens a
 * hero's card on a tap. The card's callback compares the preset's hero with the one from before:
 * the list is either drawn again or closed.
 */
#include "lobby/heroes/popup_select_hero.h"

#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/heroes/popup_hero_info.h"
#include "lobby/units/growth.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/units/unit_helper.h"

const AtStart popupSelectHero{[] { Types::Add<Popup_SelectHero>(); }};

void Popup_SelectHero::Describe(TypeBuilder<Popup_SelectHero>& type)
{
    FIELDS(type, listHeroes);
}

void Popup_SelectHero::UpdateUi()
{
    ShowRows(listHeroes, HeroHelper::GetAllHeroesBySort(), [this](UiSimple& cell, UnitType hero) {
        const Growth growth = Growth::Of(HeroData::info().GetHero(hero));
        cell.etc = static_cast<int64_t>(hero);
        cell.SetText(MainUiHelper::GetLvString(growth.lv, 70));
        growth.Show(*cell.text2, *cell.image2);
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(hero)));
        cell.image3->color = HeroHelper::GetHeroGradeColor2(HeroHelper::GetHeroGrade(hero));
        // The three marks are independent of each other: not owned yet, new, and equipped.
        cell.ShowEtc(!growth.IsOwned());
        cell.ShowEtc2(LocalSaving::GetBrandNew().IsHeroNew(hero));
        cell.ShowEtc3(LocalSaving::GetEquipped().IsHeroEquipped(hero));
        cell.AddCallBack([this, hero] {
            auto* card = PopUpManager::ShowPopUp<Popup_HeroInfo>();
            card->SetUnit(hero, HeroData::info().GetHero(hero));
            // The preset's hero is noted while the card opens, so the callback can tell whether
            // another one was chosen meanwhile.
            card->AddCallBack(IfAlive(this, [this, before = LocalSaving::GetEquipped().GetPreset().heroType] {
                // A list that is no longer on the screen needs neither a redraw nor closing.
                if (!IsActive())
                    return;
                if (LocalSaving::GetEquipped().GetPreset().heroType == before)
                    UpdateUi(); // no other hero was chosen
                else
                    HideUI();
            }));
        });
    });
}
