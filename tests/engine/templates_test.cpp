#include "engine/objects/world.h"
#include "engine/templates/actions.h"
#include "engine/templates/template.h"

#include <gtest/gtest.h>

namespace {

class Caption : public Component
{
public:
    std::string text = "none";
    int size = 20;

    static void Describe(TypeBuilder<Caption>& type) { FIELDS(type, text, size); }
};

class Clicker : public Component
{
public:
    Actions onClick;

    static void Describe(TypeBuilder<Clicker>& type) { FIELDS(type, onClick); }
};

struct Row
{
    int price = 0;
    Ref<Caption> caption;

    static void Describe(TypeBuilder<Row>& type) { FIELDS(type, price, caption); }
};

class Window : public Component
{
public:
    Ref<Caption> title;
    Ref<Object> badge;
    std::vector<Ref<Caption>> tabs;
    std::vector<Row> rows;
    std::vector<std::string> calls;

    static void Describe(TypeBuilder<Window>& type)
    {
        type.Field("row", &Window::rows);
        FIELDS(type, title, tabs);
        OPTIONAL_FIELDS(type, badge);
        OPERATIONS(type, OnClick_Tab, OnClick_Edit);
    }
    virtual void OnClick_Tab(int tab) { calls.push_back("tab " + std::to_string(tab)); }
    void OnClick_Edit(Caption* caption) { calls.push_back("edit " + caption->text); }
};

// Adds nothing for data, so it describes nothing.
class SpecialWindow : public Window
{
public:
    void OnClick_Tab(int) override { calls.push_back("special"); }
};

class TemplatesTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        Types::Add<Caption, Clicker, Window, SpecialWindow>();
        Templates::Define("Face", R"xml(<Object>
              <Param name="caption" value="Ok"/>
              <Clicker onClick="OnClick_Tab(1)"/>
              <Object name="label"><Caption text="$caption" size="30"/></Object>
            </Object>)xml");
        Templates::Define("Shop", R"xml(<Object>
              <Window><row price="5" caption="tabs/second"/></Window>
              <Object name="title"><Caption text="Shop"/></Object>
              <Object name="tabs">
                <Object name="first"><Caption text="A"/></Object>
                <Object name="second"><Caption text="B"/></Object>
              </Object>
              <Use template="Face" name="buy" caption="Buy">
                <Clicker onClick="OnClick_Tab(2); OnClick_Edit(@second)"/>
                <Object name="label"><Caption size="44"/></Object>
              </Use>
            </Object>)xml");
    }
    void TearDown() override { World::Clear(); }
};

TEST_F(TemplatesTest, CopiesAreWiredToThemselves)
{
    const Ref<Object> first = Instantiate("Shop"), second = Instantiate("Shop");
    Window& window = *second->Get<Window>();
    EXPECT_EQ(window.title->object->Parent(), second.Get());
    ASSERT_EQ(window.tabs.size(), 2u);
    EXPECT_EQ(window.tabs[1]->text, "B");
    EXPECT_EQ(window.rows.at(0).caption, window.tabs[1]);
    EXPECT_FALSE(window.badge);

    Object& button = *second->Find("buy");
    button.Get<Clicker>()->onClick.Run(button);
    EXPECT_EQ(window.calls, (std::vector<std::string>{"tab 2", "edit B"}));
    EXPECT_TRUE(first->Get<Window>()->calls.empty());

    const Ref<Object> third = Instantiate(*second); // a living one, with the values it has now
    EXPECT_EQ(third->Get<Window>()->tabs[1]->object->Parent()->Parent(), third.Get());
}

TEST_F(TemplatesTest, TheOuterTemplateHasTheLastWord)
{
    const Caption& label = *Instantiate("Shop")->Find("buy/label")->Get<Caption>();
    EXPECT_EQ(label.text, "Buy");
    EXPECT_EQ(label.size, 44);
    EXPECT_EQ(Instantiate("Face")->Find("label")->Get<Caption>()->text, "Ok");
}

TEST_F(TemplatesTest, AParameterMayBeCalledLikeAnAttribute)
{
    Templates::Define("Figure",
                      R"xml(<Object> <Param name="scale"/> <Object name="head" scale="$scale"/> </Object>)xml");
    Templates::Define("Giant", R"xml(<Use template="Figure" scale="2" rotation="90"/>)xml");
    const Ref<Object> giant = Instantiate("Giant");
    EXPECT_EQ(giant->LocalScale(), Vec2(1, 1));
    EXPECT_EQ(giant->Find("head")->LocalScale(), Vec2(2, 2));
    EXPECT_EQ(giant->LocalRotation(), 90);
}

TEST_F(TemplatesTest, CallsReachTheOverridingClass)
{
    Templates::Define("Special", R"xml(<Object><SpecialWindow title="."/><Caption/><Object name="tabs"/>
                                    <Use template="Face" name="face"/></Object>)xml");
    const Ref<Object> object = Instantiate("Special");
    Object& button = *object->Find("face");
    button.Get<Clicker>()->onClick.Run(button);
    EXPECT_EQ(object->Get<Window>()->calls, std::vector<std::string>{"special"});
}

TEST_F(TemplatesTest, FaultsAreNamedWithTheirLineAndTheRestLoads)
{
    Templates::Define("Press", R"xml(<Object> <Param name="onClick"/> <Clicker onClick="$onClick"/> </Object>)xml");
    Templates::Define("Broken", R"xml(<Object>
      <Missing/>
      <Caption text="here" colour="red"/>
      <Clicker onClick="Nowhere"/>
      <Window/>
      <Caption text="twice"/>
      <Use template="Press" name="press" onClick="Never"/>
    </Object>)xml");
    std::vector<std::string> found;
    for (const Problem& problem : Templates::Check("Broken"))
        found.push_back(std::to_string(problem.line) + " " + problem.text);
    EXPECT_EQ(found, (std::vector<std::string>{"2 unknown class Missing", "6 a second Caption: an object has only one",
                                               "3 Caption.colour: no such field",
                                               "5 Broken: Window.title: nothing of that name below",
                                               "5 Broken: Window.tabs: nothing of that name below",
                                               "4 Broken: Clicker.onClick: nobody here has the operation Nowhere",
                                               "7 press: Clicker.onClick: nobody here has the operation Never"}));
    EXPECT_EQ(Instantiate("Broken")->Get<Caption>()->text, "here");
    EXPECT_FALSE(Instantiate("Absent"));
}

} // namespace
