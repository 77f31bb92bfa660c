/*
 * Checks the figure that a UnitPreview shows: one at a time, no fighter, holding what it is given
 * and fitting its frame. The fixture builds a small panel from template text, and the tests call
 * SetUnit or EquipItem and then look at what hangs below "tr".
 */
#include "battle/battlefield.h"
#include "core/scenes/scene_manager.h"
#include "engine/drawing/sprite.h"
#include "engine/templates/template.h"
#include "hud/unit_preview.h"

namespace {

class Previews : public Battlefield
{
protected:
    Previews()
    {
        SceneManager::PrepareExternalSceneTransition(eSceneType::Title); // others have left battles behind
        Templates::Define("Panel", R"(<Object> <UnitPreview/> <Object name="tr"> <FigureView/> </Object> </Object>)");
        preview = Instantiate("Panel")->Get<UnitPreview>();
    }
    size_t Models() const { return preview->object->Find("tr")->Children().size(); }

    Ref<UnitPreview> preview;
};

} // namespace

TEST_F(Previews, ShowOneModelThatFightsNobody)
{
    ASSERT_NE(preview->SetUnit(static_cast<UnitType>(201)), nullptr);
    const Unit_On_Preview* shown = preview->SetUnit(static_cast<UnitType>(203));
    // The models are counted after a frame, by which the one of 201 has to be gone.
    Loop::Step();
    EXPECT_EQ(Models(), 1u);
    EXPECT_EQ(shown->object->Get<BattleEntity>(), nullptr);
    EXPECT_TRUE(UnitManager::GetUnits(A).empty());
}

TEST_F(Previews, HeroesHoldWhatTheyAreGiven)
{
    const auto held = [](const Unit_On_Preview* shown) {
        return shown->object->FindBelow("trWeapon")->Children().size();
    };
    EXPECT_EQ(held(preview->SetUnit(UnitType::Hero_101)), 0u) << "neither in the lobby nor in a battle";
    ItemData::Item sword;
    sword.t = static_cast<ItemType>(111);
    EXPECT_EQ(held(preview->EquipItem({sword})), 1u);
    Loop::Step();
    EXPECT_EQ(Models(), 1u);
}

TEST_F(Previews, KeepWithinTheirFrame)
{
    // At a scale of 100, a room of 180 by 150 is 1.8 wide and 1.5 high in the figure's own units.
    // So it may reach 0.9 to each side and 1.5 up, and the limits below add 0.01 for rounding.
    Templates::Define(
        "Frame",
        R"(<Object> <UnitPreview room="180,150"/> <Object name="tr"> <FigureView scale="100"/> </Object> </Object>)");
    preview = Instantiate("Frame")->Get<UnitPreview>();
    for (const int type : {201, 208, 605, 628, 632}) { // long weapons and large figures among them
        const Unit_On_Preview* shown = preview->SetUnit(static_cast<UnitType>(type));
        const Rect bounds = BoundsOf(ShownSprites(*shown->object->Find("spr")));
        EXPECT_GT(bounds.min.x, -0.91f) << type;
        EXPECT_LT(bounds.max.x, 0.91f) << type;
        EXPECT_LT(bounds.max.y, 1.51f) << type;
        // Without a least height, a figure that is missing or shrunk to nothing would pass.
        EXPECT_GT(bounds.Size().y, 0.5f) << type;
    }
}
