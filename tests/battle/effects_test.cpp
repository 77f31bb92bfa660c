/*
 * Plays effects without any battle around them: how they are shown, placed, ended and reused, and
 * how the numbers, signs and speech bubbles among them behave over time. Each test starts with an
 * effect manager, an object to hold effects of the world and a bare object that stands for a
 * fighter. Effects come either from an Ef, which keeps track of those of one fighter, or straight
 * from the EffectManager. Ended effects go back to a pool, so several tests compare addresses and
 * the life counter to tell a new use from an old one.
 */
#include "battle/projectiles/ef_chain_lightning.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/templates/template.h"
#include "engine/text/label.h"
#include "engine/time/loop.h"
#include "field/effects/ef.h"
#include "field/effects/ef_damaged.h"
#include "field/effects/ef_skill_bar.h"
#include "field/effects/ef_talk.h"
#include "field/effects/ef_tr.h"
#include "field/effects/effect_areas.h"
#include "field/effects/effect_manager.h"
#include "field/effects/signs.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

class EffectsTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        AtStart::RunAll();
        Templates::Define("World", "<Object> <EfTr efTrType=\"World\"/> </Object>");
    }
    void SetUp() override
    {
        NewObject("pool").Add<EffectManager>();
        world = Instantiate("World");
        fighter = &NewObject("fighter");
        fighter->SetPosition({3, 0});
    }
    void TearDown() override { Loop::Reset(); }

    // Steps of a sixtieth of a second, rounded to whole frames.
    static void Run(float seconds)
    {
        for (int frames = Round(seconds * 60); frames > 0; --frames)
            Loop::Step();
    }

    Ref<Object> world, fighter;
};

TEST_F(EffectsTest, AFighterKnowsItsLiveEffects)
{
    // A child named like the effect gives it its place: the fighter's (3, 0) plus (0, 2) makes (3,
    // 2).
    NewObject("Ef_Stun", fighter).SetLocalPosition({0, 2});
    Ef ef(*fighter);
    EXPECT_EQ(ef.ShowEf(Ef_Type::Ef_Stun)->GetPos(), Vec2(3, 2));
    EXPECT_EQ(ef.ShowEf(Ef_Type::Ef_Slow)->GetPos(), Vec2(3, 0)) << "without a place of its own, on the fighter";
    ef.ShowEf(Ef_Type::Ef_Stun);
    const int life = ef.GetEf(Ef_Type::Ef_Stun)->life;
    ef.HideEf(Ef_Type::Ef_Stun);
    EXPECT_FALSE(ef.IsEf(Ef_Type::Ef_Stun));
    EXPECT_TRUE(ef.IsEf(Ef_Type::Ef_Slow));
    // The life went up when the effect was hidden, so a stored life tells that an effect at the
    // same address is no longer the one it was.
    EXPECT_GT(ef.ShowEf(Ef_Type::Ef_Stun)->life, life);

    ef.ShowEf(Ef_Type::Ef_Heal);
    Run(2);
    EXPECT_FALSE(ef.IsEf(Ef_Type::Ef_Heal)) << "ended by itself";
    ef.HideAll();
    EXPECT_FALSE(ef.IsEf(Ef_Type::Ef_Stun) || ef.IsEf(Ef_Type::Ef_Slow));
}

TEST_F(EffectsTest, AnEffectEndsOnceAndIsUsedAgain)
{
    int ends = 0;
    EffectBase* effect = EffectManager::Create(Ef_Type::Ef_Stun, fighter);
    effect->MultiplyScale(2);
    effect->Look({0, 1});
    // The second callback hides the effect from within its own ending, which must neither recurse
    // nor count as another end.
    effect->AddCallBack([&] { ++ends; })->AddCallBack([&, effect] { effect->Hide(); });
    effect->Hide();
    effect->Hide();
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(effect->life, 1);
    // The pool gives back the same object, although the holder is another one. The doubled scale
    // and the rotation of its former use must be gone.
    EXPECT_EQ(EffectManager::Create(Ef_Type::Ef_Stun, world), effect);
    EXPECT_EQ(effect->object->LocalScale(), Vec2(1, 1));
    EXPECT_EQ(effect->object->LocalRotation(), 0);
    // Had one of the repeated Hide calls put it into the pool once more, this call would return an
    // effect that is in use.
    EXPECT_NE(EffectManager::Create(Ef_Type::Ef_Stun, world), effect) << "waited twice";

    effect->Hide();
    Destroy(world); // with all that was left below it
    // One destroyed effect was waiting and the other was in use. The pool must hand out neither of
    // them.
    EXPECT_TRUE(EffectManager::Create(Ef_Type::Ef_Stun, fighter));
}

TEST_F(EffectsTest, EffectsMayOutliveTheirHolder)
{
    EffectBase* effect;
    {
        Ef ef(*fighter);
        // The Ef goes out of scope right after the Detach, and the pointer has to stay usable
        // without it.
        effect = ef.ShowEf(Ef_Type::Ef_Stun);
        effect->Detach();
    }
    fighter->SetPosition({9, 9});
    // It stays where it was at the moment of the Detach and no longer follows the fighter to (9,
    // 9).
    EXPECT_EQ(effect->GetPos(), Vec2(3, 0));
    effect->Hide();
    EXPECT_FALSE(effect->IsActive());
}

TEST_F(EffectsTest, NumbersOutlastTheirFighterAndThePause)
{
    Ef ef(*fighter);
    fighter->SetLocalScale({-3, 3});
    auto* number = ef.ShowEf<Ef_Damaged>(Ef_Type::Ef_Damaged);
    const Label& label = *number->object->GetBelow<Label>();
    number->SetText("1,234", false);
    number->SetCri(true);
    EXPECT_EQ(label.text, "1,234");
    EXPECT_TRUE(label.bold);
    // The mirrored and tripled scale of the fighter is cancelled out, so the text's axis has
    // length 1 and points to the right.
    EXPECT_EQ(number->object->World().x, Vec2(1, 0)) << "readable on a fighter that is large or looks the other way";
    ef.HideAll();
    Destroy(fighter);
    EXPECT_TRUE(number->IsActive());
    {
        // The pause lasts as long as this object lives, hence the scope around it. Three seconds
        // are twice what a number lasts in running time.
        const Time::Request pause = Time::Stop();
        Run(3);
        EXPECT_TRUE(number->IsActive());
    }
    Run(0.8f);
    EXPECT_LT(label.color.a, 0.9f);
    // A new text restarts the clock and the fading. The number has already had 0.8 seconds and
    // would otherwise be gone before another 1.4 are over; so it ends between 1.4 and 1.6 seconds
    // after this call.
    number->SetText("7", true); // from the start again
    EXPECT_EQ(label.color.a, 1);
    Run(1.4f);
    EXPECT_TRUE(number->IsActive());
    Run(0.2f);
    EXPECT_FALSE(number->IsActive());
}

TEST_F(EffectsTest, StrongNumbersDontRunIntoEachOther)
{
    std::vector<const Label*> numbers;
    for (int i = 0; i < 4; ++i) {
        auto* number = EffectManager::Create<Ef_Damaged>(Ef_Type::Ef_Damaged, fighter);
        number->SetText("120", false);
        number->SetCri(true);
        numbers.push_back(number->object->GetBelow<Label>());
    }
    constexpr float kLetters = 0.095f; // units of the world for one of the label's, without the gaps beside its text
    for (const Label* number : numbers)
        for (const Label* other : numbers) {
            const Vec2 apart = number->object->Position() - other->object->Position();
            const float scale = kLetters * number->object->World().x.Length();
            // Two texts of equal size are clear of each other when their middles are more than a
            // full width apart sideways, or more than a height apart upwards. One of the two is
            // enough. The width is that of the text as laid out, and three quarters of the font
            // size stand for the height.
            EXPECT_TRUE(number == other || std::abs(apart.x) > scale * number->PreferredSize().x ||
                        std::abs(apart.y) > scale * number->size * 0.75f);
        }
}

TEST_F(EffectsTest, NumbersOfOneMomentStandApart)
{
    const auto show = [this] {
        auto* number = EffectManager::Create<Ef_Damaged>(Ef_Type::Ef_Damaged, fighter);
        number->SetText("120", false);
        return number;
    };
    std::vector<Ef_Damaged*> numbers;
    for (int i = 0; i < 5; ++i)
        numbers.push_back(show());
    // Five still find room, so none of them may have been given up.
    EXPECT_TRUE(std::ranges::all_of(numbers, &Ef_Damaged::IsActive));
    for (int i = 0; i < 20; ++i) {
        // Compares the newest number with all earlier ones, without a step in between. A number
        // that was given up may be reused and then stand in the list twice, so the same address is
        // not compared with itself.
        for (Ef_Damaged* other : numbers)
            EXPECT_TRUE(!other->IsActive() || Distance(numbers.back()->GetPos(), other->GetPos()) > 0.35f ||
                        other == numbers.back());
        numbers.push_back(show()); // there is no room for all of them
    }
}

TEST_F(EffectsTest, LaterNumbersStandAboveUntilTheOrderWraps)
{
    auto* number = EffectManager::Create<Ef_Damaged>(Ef_Type::Ef_Damaged, world);
    const Label& label = *number->object->GetBelow<Label>();
    number->SetText("1", false);
    const int first = label.order;
    number->SetText("2", false);
    EXPECT_EQ(label.order, (first + 1) % 32768);
    // These 32766 calls bring the order to 32767 above the first one. The call after them is
    // number 32768 and wraps to where it began.
    for (int i = 2; i < 32768; ++i)
        number->SetText("3", false);
    number->SetText("4", false);
    EXPECT_EQ(label.order, first);
}

TEST_F(EffectsTest, SignsCallWhenTheirTimeHasCome)
{
    std::vector<std::string> said;
    // The word is captured by value, because the callbacks run long after this call has returned;
    // the list is shared by reference.
    const auto say = [&](std::string word) { return [&said, word] { said.push_back(word); }; };
    auto* landing = EffectManager::Create<Ef_Boss_01_Landing>(Ef_Type::Ef_Boss_Landing, world);
    landing->SetTimer(2.5f, say("landed"));
    EffectManager::Create<Ef_MonPosition>(Ef_Type::Ef_MonPosition, world)->SetCallBack(say("spawned"));
    EffectManager::Create<EffectSpecialCallBack>(Ef_Type::Ef_Atk_SUnit_29_2, world)->SetSpecialCallBack(say("struck"));
    const auto warning = {Ef_Type::EfSkill_Boss_A_3_Sign, Ef_Type::EfSkill_Boss_A_4_Sign,
                          Ef_Type::EfSkill_Boss_A_8_Sign};
    for (const Ef_Type type : warning)
        EffectManager::Create(type, world)->AddCallBack(say("warned"));
    Run(2.4f);
    // The list also fixes the order in which the times run out, all of them before the 2.4 seconds
    // are over. The landing has 2.5 and must not have called yet.
    EXPECT_EQ(said, (std::vector<std::string>{"struck", "spawned", "warned", "warned", "warned"}));
    Run(0.2f);
    EXPECT_EQ(said.back(), "landed");
    EXPECT_FALSE(landing->IsActive());
}

TEST_F(EffectsTest, BubblesCutLongTextsAndIgnoreThePause)
{
    const Ref<Object> bubble = Instantiate("Ef_Talk");
    auto& talk = *bubble->Get<Ef_Talk>();
    const std::string thirty(30, 'x');
    const Label& label = *bubble->GetBelow<Label>();
    talk.SetText(thirty);
    EXPECT_EQ(label.text, thirty);
    // Thirty letters are the most that is shown whole. The thirty-first is replaced, along with
    // anything after it, by three dots.
    talk.SetText(thirty + "y");
    EXPECT_EQ(label.text, thirty + "...");
    const Time::Request pause = Time::Stop();
    // The bubble closes between 2.9 and 3.1 seconds, although the time of the game stands still
    // throughout.
    Run(2.9f);
    EXPECT_TRUE(bubble->ActiveSelf());
    Run(0.2f);
    EXPECT_FALSE(bubble->ActiveSelf());
}

TEST_F(EffectsTest, EveryKindHasItsTemplate)
{
    for (const auto& [name, type] : kEnumNames<Ef_Type>) {
        EffectBase* effect = EffectManager::Create(type, world);
        // Stops at the first kind that cannot be created, as the pointer is used below. Problems
        // inside a template are merely added up, so one run lists them all.
        ASSERT_TRUE(effect) << name;
        for (const Problem& problem : Templates::Check(name))
            ADD_FAILURE() << problem.file << ":" << problem.line << ": " << problem.text;
        effect->Hide();
        EXPECT_FALSE(effect->IsActive()) << name;
    }
}

} // namespace
