// Heroes and their skins, chosen with a finger against the real service.
#include "core/assets/atlas_loader.h"
#include "core/local/local_saving.h"
#include "core/readable.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_parts.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "lobby/growth/ability_union.h"
#include "lobby/heroes/popup_hero_info.h"
#include "lobby/heroes/popup_skins.h"
#include "lobby/lobby_player.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/loadout.h"
#include "rules/stats/stat_helper.h"

namespace {

using enum PopUpState;

constexpr int kOwnedSkin = 1011; // of Hero_101

class Heroes : public LobbyPlayer
{
protected:
    void Begin()
    {
        EnterLobby([](ServerData& save) {
            save.UnitData.v2 = true;
            // Hero_101 stands at level 2 with 3 copies, enough to rise once. Hero_102 is at the
            // top level, where his 99 copies must no longer matter. A hero who isn't listed, such
            // as Hero_103, is not owned.
            save.HeroData.l_h = {{UnitType::Hero_101, 2, 3, 0}, {UnitType::Hero_102, 20, 99, 0}};
            save.HeroData.l_s = {{kOwnedSkin}};
        });
    }
    // Each cell carries its hero's number in etc, which is how the right one is found. If no cell
    // matches, nothing is tapped, and the checks that follow in the test fail instead.
    static void Choose(UnitType hero)
    {
        for (UiSimple* cell : Open(Popup_SelectHero).AllBelow<UiSimple>())
            if (cell->etc == static_cast<int64_t>(hero)) {
                Tap(*cell->object);
                return;
            }
    }
    // A reference to the preset in use, so each call after a tap reads what the tap has changed.
    static UserEquipped::Preset& Preset() { return LocalSaving::GetEquipped().GetPreset(); }
};

TEST_F(Heroes, AHeroIsLevelledWithHisCopies)
{
    Begin();
    Tap(*World::SceneRoot().FindBelow("hero")); // the picture on the page of battles
    ASSERT_TRUE(IsOpen(Popup_HeroInfo));
    Tap(Popup_HeroInfo, "oLvUp");
    WaitFor([] { return HeroData::info().GetHero(UnitType::Hero_101)->l == 3; });
    WaitForAnswer();
    // The price is that of the level he had, 2, and not of the one he has reached; it is taken
    // from the 3 copies of the save.
    EXPECT_EQ(HeroData::info().GetHero(UnitType::Hero_101)->c, 3 - HeroHelper::GetNeedPiece(2));
    EXPECT_TRUE(IsShown(Popup_HeroInfo, "oLvUpEf"));

    // The next hero is Hero_102, who can't rise any further: the label says so and the button is
    // gone in spite of his copies.
    Tap(Popup_HeroInfo, "oBtnNext");
    EXPECT_EQ(In(Popup_HeroInfo, "tExp").Get<Label>()->text, Lan::Get("Str_Max"));
    EXPECT_FALSE(IsShown(Popup_HeroInfo, "oLvUp")); // at the highest level, whatever copies he has
}

TEST_F(Heroes, TheUnionTellsAllThatItBrings)
{
    Begin();
    // The word class is needed because using enum brings in an enumerator of the same name, which
    // would hide the popup's type. Further down, a leading :: serves the same end.
    Open(Popup_UnionHeroInfo).Get<class Popup_UnionHeroInfo>()->SetUi(UnitType::Hero_102); // at the highest grade
    const std::string& told = In(Popup_UnionHeroInfo, "tExplanation").Get<Label>()->text;
    Loadout loadout;
    loadout._hero = {.t = UnitType::Hero_101, .l = 1, .c = 0, .p = 0};
    loadout.l_union = {{UnitType::Hero_102, HeroHelper::UNION_MAX - 1}};
    const std::vector<Stat> brought = loadout.GetStats();
    // Both stats come from the union, as the hero taken along is a bare one of level 1. The count
    // also guards the loop: with an empty list it would check nothing and pass.
    EXPECT_EQ(brought.size(), 2u);
    for (const Stat& stat : brought)
        EXPECT_NE(told.find(MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(stat))), told.npos) << told;
}

TEST_F(Heroes, OnlyOwnedHeroesAreTakenAlong)
{
    Begin();
    // A hero who isn't owned can still be looked at, but there is no button to take him along.
    Choose(UnitType::Hero_103);
    EXPECT_FALSE(IsShown(Popup_HeroInfo, "oEquip"));
    PopUpManager::HidePopup(Popup_HeroInfo);
    EXPECT_TRUE(IsOpen(Popup_SelectHero)) << "he looks on";
    PopUpManager::HideAll();
    // Marked as new by hand; opening him from the list is what takes the mark away.
    LocalSaving::GetBrandNew().AddHero(UnitType::Hero_102);
    Choose(UnitType::Hero_102);
    EXPECT_FALSE(LocalSaving::GetBrandNew().IsHeroNew());
    Tap(Popup_HeroInfo, "oEquip");
    EXPECT_FALSE(IsOpen(Popup_HeroInfo) || IsOpen(Popup_SelectHero));
    EXPECT_EQ(Preset().heroType, UnitType::Hero_102);
}

TEST_F(Heroes, OwnedSkinsArePutOnAndTakenOff)
{
    Begin();
    // The same taps are made twice: the first round puts the skin on, the second finds it worn and
    // takes it off, which leaves 0, no skin.
    for (const int worn : {kOwnedSkin, 0}) {
        Tap(*Open(Popup_SkinList).FindBelow("oSelected")->FindBelow("skin"));
        ASSERT_TRUE(IsOpen(Popup_SkinInfo));
        Tap(Popup_SkinInfo, "oBtnEquip");
        EXPECT_FALSE(IsOpen(Popup_SkinInfo));
        EXPECT_EQ(Preset().GetSkinID(UnitType::Hero_101), worn);
    }
    Tap(*Open(Popup_SkinList).FindBelow("oOthers")->FindBelow("skins")->Child(0));
    Tap(Popup_SkinInfo, "oBtnEquip");
    // Only the start is compared, as the toast may go on after the warning. The refusal leaves the
    // popup open and the preset of Hero_102 without a skin.
    EXPECT_TRUE(Toast().starts_with(Lan::Get("Warning_NoPossess_Skin")));
    EXPECT_TRUE(IsOpen(Popup_SkinInfo));
    EXPECT_EQ(Preset().GetSkinID(UnitType::Hero_102), 0);
}

TEST_F(Heroes, ASkinAmongRewardsIsOnlyLookedAt)
{
    constexpr int kOther = 3032;
    Begin();
    auto& cell = *Instantiate("RewardCell", Open(Popup_SkinList).Parent())->Get<UiRewardElement>();
    Tap(*In(Popup_SkinList, "oSelected").FindBelow("skin")); // the popup showed another skin before
    cell.SetReward({.t = RewardType::Skin, .id = kOther, .c = 1});
    cell.OnClick_Element();
    // The popup has to show the skin of the cell and not the one it was opened with before. It
    // offers no button to wear it, since this is only a look at a reward.
    EXPECT_EQ(In(Popup_SkinInfo, "skinImage").Get<Image>()->sprite,
              AtlasLoader::GetSprite(HeroHelper::GetSkinIcon(kOther)));
    EXPECT_FALSE(IsShown(Popup_SkinInfo, "oBtnEquip"));
    EXPECT_NE(cell.object->GetBelow<Label>()->text, Lan::Get("Str_Possess"));
    // The same cell is filled again, so its label has to follow the skin: it says "owned" for
    // kOwnedSkin and didn't for the other.
    cell.SetReward({.t = RewardType::Skin, .id = kOwnedSkin, .c = 1});
    EXPECT_EQ(cell.object->GetBelow<Label>()->text, Lan::Get("Str_Possess"));
}

TEST_F(Heroes, TheNewestHerosMissionsAreRewarded)
{
    constexpr auto kFirst = static_cast<QuestType>(401), kLast = static_cast<QuestType>(411);
    EnterLobby([](ServerData& save) {
        save.UnitData.v2 = true;
        // Each of the eleven missions from 401 to 411 gets a count high enough to be done, so all
        // that is left is to collect. The score is still 0 below, because it grows with the
        // rewards taken and not with the counts.
        for (auto type = kFirst; type <= kLast; type = static_cast<QuestType>(static_cast<int>(type) + 1))
            save.QuestData.n_h_26_10.GetElement(type).c = 100000;
    });
    const auto missions = []() -> Quests::Quest& { return QuestData::info().n_h_26_10; }; // another one in each answer
    Tap(*Open(Popup_NewHero).FindBelow("btMissions"));
    ASSERT_TRUE(IsOpen(Popup_NewHeroGrowth));
    EXPECT_EQ(missions().GetScore(), 0);
    const Object& rows = *In(Popup_NewHeroGrowth, "list").Find("content");
    Tap(*rows.Child(0)->Find("oBtnGet"));
    WaitForAnswer();
    EXPECT_TRUE(missions().IsComplete(kFirst));
    EXPECT_TRUE(IsOpen(Popup_AcquiredItem));
    PopUpManager::HidePopup(Popup_AcquiredItem);
    PopUpManager::HidePopup(Popup_NewPackage); // an offer has come meanwhile
    EXPECT_GT(missions().GetScore(), 0);
    EXPECT_TRUE(rows.Child(0)->Find("oBtnGet")->ActiveSelf()); // the next mission moved up
    Tap(Popup_NewHeroGrowth, "oBtnGetAll");
    WaitForAnswer();
    EXPECT_TRUE(missions().IsComplete(kLast));
    EXPECT_TRUE(IsOpen(Popup_AcquiredItem));
    EXPECT_FALSE(IsShown(Popup_NewHeroGrowth, "oBtnGetAll"));
    // The score itself runs past its maximum when all is collected; only the label stops at
    // 100/100.
    EXPECT_GT(missions().GetScore(), missions().GetMaxScore());
    EXPECT_EQ(In(Popup_NewHeroGrowth, "score").FindBelow("value")->Get<Label>()->text, "100/100");
}

class HeroesIn : public Heroes, public testing::WithParamInterface<SystemLanguage>
{
};

TEST_P(HeroesIn, TextsHaveRoom)
{
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // Set before the lobby is entered, so that its texts are made in this language from the start.
    LocalSaving::GetOption().lan = GetParam();
    Begin();
    // The steps let a popup settle before its texts are measured. The name with the number tells
    // which hero or skin a failure belongs to.
    const auto check = [](const std::string& name, int id) {
        for (int i = 0; i < 15; ++i)
            Loop::Step();
        ExpectReadable(name + std::to_string(id), GetParam());
    };
    for (const UnitType hero : HeroHelper::GetAllHeroes()) {
        PopUpManager::ShowPopUp<::Popup_HeroInfo>()->SetUnit(hero, HeroData::info().GetHero(hero));
        check("Hero_", static_cast<int>(hero));
    }
    PopUpManager::HideAll();
    for (const int skin : HeroHelper::GetAllSkins()) {
        PopUpManager::ShowPopUp<::Popup_SkinInfo>()->SetUi(skin);
        check("Skin_", skin);
    }
    PopUpManager::HideAll();
    Open(Popup_SelectHero);
    check("Popup_SelectHero", 0);
    Screen::Close();
}

// The name of the language becomes the end of each test's name, so one language can be run alone.
// googletest wants these names to be unique and without spaces.
INSTANTIATE_TEST_SUITE_P(Languages, HeroesIn,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
