/*
 * Offers a pass for each legendary hero the player owns, with tabs to change between them. OnShown
 * lists the heroes afresh and hands one to SelectHero, which keeps it in selectedHero and has the
 * base make, refresh and scroll the rows. Kind and Score answer from that field, so it must be set
 * before the base is asked for anything. A purchase names the same hero.
 */
#include "lobby/passes/popup_hero_pass.h"

#include "core/assets/atlas_loader.h"
#include "core/badges/ui_ticker.h"
#include "core/popups/popup_common.h"
#include "core/widgets/show_rows.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart heroPass{[] { Types::Add<Popup_HeroPass>(); }};

namespace {

int Battles(UnitType type)
{
    const HeroData::Hero* hero = HeroData::info().GetHero(type);
    // A hero without a record counts as 0 points, so a pass can be shown for one who isn't owned,
    // as ShowExample may do.
    return hero ? hero->p : 0;
}

// Takes the hero as an argument rather than from selectedHero, so that OnShown can try each one
// before any is selected.
bool HasClaimable(UnitType hero)
{
    return QuestData::info().GetHeroPass(hero).IsPassRewardAble(QuestHelper::GetHeroPassKind(hero), Battles(hero));
}

std::vector<UnitType> OwnedLegends()
{
    std::vector<UnitType> heroes;
    // The tabs follow the order of the pass kinds. The sort is tested first, so the grade is asked
    // only of units that are heroes.
    for (const PassKind kind : QuestHelper::GetAllHeroPassKinds())
        if (const UnitType hero = QuestHelper::GetHeroTypeFromPassKind(kind);
            UnitHelper::GetUnitSort(hero) == UnitSort::Hero && // newer tables may lack only the hero
            HeroHelper::GetHeroGrade(hero) == HeroGrade::Legend && HeroData::info().IsHero(hero))
            heroes.push_back(hero);
    return heroes;
}

} // namespace

void Popup_HeroPass::Describe(TypeBuilder<Popup_HeroPass>& type)
{
    type.Base<PassPopup>();
    FIELDS(type, panel, heroes, tabs, imgHeroIcon, tHeroName);
    OPERATIONS(type, OnClick_BuyDark);
}

PassKind Popup_HeroPass::Kind() const
{
    return QuestHelper::GetHeroPassKind(selectedHero);
}

int Popup_HeroPass::Score() const
{
    return Battles(selectedHero);
}

int Popup_HeroPass::Grade(int place) const
{
    // Places 1, 5 and 10 give 2, places 4 and 9 give 1, and 2, 3 and 6 give 0.
    return place == 1 || place % 5 == 0 ? 2 : place % 5 == 4 ? 1 : 0;
}

void Popup_HeroPass::OnShown()
{
    const std::vector<UnitType> owned = OwnedLegends(); // there may be new ones since the popup was last open
    ShowChoice(owned.size() > 1);
    ShowRows(tabs, owned, [this](UiSimple& tab, UnitType hero) {
        // SelectHero finds the chosen tab by comparing this number with the hero's.
        tab.etc = static_cast<int64_t>(hero);
        tab.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(hero)));
        // The ticker is found by offset: a hero numbered 3 takes the third value after HeroPass_0.
        // The ticker types must therefore keep to the numbers of the unit types.
        tab.object->GetBelow<UiTicker>()->SetTickerByCode(
            static_cast<TickerType>(static_cast<int>(TickerType::HeroPass_0) + static_cast<int>(hero)));
        tab.AddCallBack([this, hero] { SelectHero(hero); });
    });
    if (owned.empty()) {
        Log::Warning("[HeroPass] the player owns no hero who has a pass");
        ShowRows(listElements, std::vector<int>(), [](UiPassElement&, int) {});
        return;
    }
    const auto* first = FindIf(owned, HasClaimable);
    // Without a claimable reward the first tab is taken; front() relies on the return above for an
    // empty list.
    SelectHero(first ? *first : owned.front());
}

// Without the choice of heroes the panel is lower by its height.
void Popup_HeroPass::ShowChoice(bool isShown)
{
    // The height changes by a difference, so the same state must not be applied twice: a panel of
    // 900 with a choice of 100 would go to 800 and then to 700.
    if (heroes->object->ActiveSelf() == isShown)
        return;
    heroes->object->SetActive(isShown);
    panel->SetHeight(panel->Size().y + (isShown ? heroes->Size().y : -heroes->Size().y));
}

void Popup_HeroPass::SelectHero(UnitType hero)
{
    selectedHero = hero;
    for (const Ref<UiSimple>& tab : tabs)
        tab->ShowEtc(tab->etc == static_cast<int64_t>(hero));
    imgHeroIcon->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroIcon(hero, 0));
    tHeroName->text = Format(Lan::Get("Str_HeroPass"), UnitHelper::GetUnitName(hero));
    MakeRows();
    // SetPass writes the score in the words of Str_Point; here the bare number replaces it, so
    // this has to follow MakeRows. Hidden rows are passed over, since their id needn't belong to
    // this pass.
    for (const Ref<UiPassElement>& row : listElements)
        if (row->object->ActiveSelf())
            row->SetScoreText(std::to_string(ChartManager::GetChart(Chart::Chart_Pass).Row(row->id).Int("Score")));
    UpdateUi();
    ShowClaimable();
}

void Popup_HeroPass::UpdateUi()
{
    if (selectedHero != UnitType::None)
        PassPopup::UpdateUi();
}

void Popup_HeroPass::ShowExample()
{
    // Takes the hero of the first pass kind, owned or not, and leaves a hero already selected
    // alone.
    if (selectedHero == UnitType::None)
        SelectHero(QuestHelper::GetHeroTypeFromPassKind(QuestHelper::GetAllHeroPassKinds().front()));
}

void Popup_HeroPass::OnClick_BuyDark()
{
    // All hero passes share one ShopID, so the hero's number goes along to tell which is bought.
    // The answer may come after the popup is gone, hence IfAlive.
    Popup_Common::Ask(Format(Lan::Get("Str_HeroPassBuy"), UnitHelper::GetUnitName(selectedHero)),
                      IfAlive(this, [this] { Run(Buy(ShopID::HeroPass, static_cast<int>(selectedHero)), Alive); }));
}
