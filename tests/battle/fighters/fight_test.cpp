// Whole fights: they come to an end, and to the same one for the same seed.
#include "battle/battlefield.h"

#include <fmt/format.h>

#include <cstdio>
#include <filesystem>

namespace {

class Fight : public Battlefield
{
protected:
    // Two lines of plain units of all kinds fight; returns who is left, where and with how many hit points.
    static std::string FightOut(uint32_t seed)
    {
        End();
        Begin(seed);
        constexpr int kKinds = 7, kEach = 14;
        for (int i = 0; i < kEach; ++i)
            for (const Team team : {A, B})
                Place(201 + i % kKinds, team,
                      {team == A ? -4.0f - static_cast<float>(i / kKinds) : 4.0f + static_cast<float>(i / kKinds),
                       static_cast<float>(i % kKinds - 3)},
                      {.id = i + 1});
        int frames = 0;
        while (!UnitManager::GetUnits(A).empty() && !UnitManager::GetUnits(B).empty() && frames < 60 * 120) {
            Loop::Step();
            ++frames;
        }
        std::string end = std::to_string(frames);
        for (const Team team : {A, B})
            for (const BattleEntity* left : UnitManager::GetUnits(team))
                end += fmt::format(" {}:{} {:a} {:a},{:a}", static_cast<int>(team), left->GetId(), left->GetHp(),
                                   left->GetPos().x, left->GetPos().y);
        return end;
    }
};

} // namespace

TEST_F(Fight, EndsAlikeForTheSameSeed)
{
    const std::string first = FightOut(5);
    EXPECT_NE(UnitManager::GetUnits(A).empty(), UnitManager::GetUnits(B).empty()) << first;
    EXPECT_EQ(FightOut(5), first);
    EXPECT_NE(FightOut(6), first);

    // In another process memory lies elsewhere, which must not matter either.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    const std::string command = "env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX " + program +
                                " --gtest_also_run_disabled_tests --gtest_filter=Fight.DISABLED_TellsItsEnd";
    const std::unique_ptr<FILE, int (*)(FILE*)> other(popen(command.c_str(), "r"), pclose);
    std::string told;
    for (char part[4096]; std::fgets(part, sizeof part, other.get());)
        told += part;
    EXPECT_NE(told.find("The end: " + first + "\n"), std::string::npos) << first << "\n" << told;
}

TEST_F(Fight, DISABLED_TellsItsEnd)
{
    std::printf("\nThe end: %s\n", FightOut(5).c_str());
}
