/*
 * Tests a pool that builds objects from templates, lends them out by enum value and takes them
 * back, and a singleton that creates its own object on demand. The fixture defines templates for
 * two of the three values, so that the third shows what a request without a template gives. The
 * engine's loop is reset after each test.
 */
#include "core/pool/pool_generic.h"
#include "core/pool/singleton_generate.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>

enum class Spark
{
    Red,
    Blue,
    Missing
};
template <>
inline constexpr auto kEnumNames<Spark> =
    EnumNames<Spark>({{"Spark_Red", Spark::Red}, {"Spark_Blue", Spark::Blue}, {"Spark_Missing", Spark::Missing}});

namespace {

class SparkEffect : public Component
{
};
class SparkPool : public PoolGeneric<SparkEffect, Spark>
{
};
class Service : public Singleton_Generate<Service>
{
};

class Pool : public testing::Test
{
protected:
    Pool() : pool(NewObject("pool").Add<SparkPool>())
    {
        // Both templates below contain a SparkEffect element, so the type is registered first.
        Types::Add<SparkEffect>();
        for (const std::string name : {"Spark_Red", "Spark_Blue"})
            Templates::Define(name, "<Object name='" + name + "'><SparkEffect/></Object>");
    }
    ~Pool() override { Loop::Reset(); }

    SparkPool& pool;
};

TEST_F(Pool, NewOnesWaitInactiveOutOfSight)
{
    const SparkEffect* spark = pool.Get(Spark::Blue);
    ASSERT_TRUE(spark);
    EXPECT_EQ(spark->object->name, "Spark_Blue");
    EXPECT_FALSE(spark->object->ActiveSelf());
    EXPECT_EQ(spark->object->Position(), (Vec2{1000, 0}));
    EXPECT_EQ(pool.Get(Spark::Missing), nullptr);
}

TEST_F(Pool, HandsOutTheOldestOnce)
{
    SparkEffect* a = pool.Get(Spark::Red);
    SparkEffect* b = pool.Get(Spark::Red);
    SparkEffect* gone = pool.Get(Spark::Red);
    // The same object comes back twice but waits once, and the one destroyed while it waits is
    // passed over. The later requests therefore give a, then b, then a new object.
    for (SparkEffect* returned : {gone, a, b, a})
        pool.Return(*returned, Spark::Red);
    Destroy(gone->object);
    // What was returned as Red is not lent out as Blue.
    EXPECT_NE(pool.Get(Spark::Blue), a);
    EXPECT_EQ(pool.Get(Spark::Red), a);
    EXPECT_EQ(pool.Get(Spark::Red), b);
    const SparkEffect* fourth = pool.Get(Spark::Red);
    EXPECT_TRUE(fourth && fourth != a && fourth != b);
}

TEST_F(Pool, CleanUpSparesWhatIsActive)
{
    // A Ref turns false once its object is destroyed, which makes the check after the clean-up
    // possible.
    const Ref<SparkEffect> hidden = pool.Get(Spark::Red);
    const Ref<SparkEffect> shown = pool.Get(Spark::Red);
    shown->object->SetActive(true);
    pool.Return(*hidden, Spark::Red);
    // Returned while still active, so the clean-up must leave it in the pool.
    pool.Return(*shown, Spark::Red);
    pool.RemoveInActive();
    EXPECT_FALSE(hidden);
    EXPECT_EQ(pool.Get(Spark::Red), shown);
}

TEST_F(Pool, SingletonLivesAcrossScenesAndComesBack)
{
    const Ref<Service> first = Service::instance();
    EXPECT_EQ(first->object->name, "Service");
    Templates::Define("Empty", "<Object/>");
    Scene::Load("Empty");
    Loop::Step();
    EXPECT_EQ(&Service::instance(), first);
    Destroy(first->object);
    // The ids are compared because the first object no longer exists.
    EXPECT_NE(Service::instance().Id(), first.Id());
}

} // namespace
