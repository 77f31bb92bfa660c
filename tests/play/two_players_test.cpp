// The runs for two, played alone: what is told of the partner stands for him.
#include "battle/objects/map_obj_manager.h"
#include "engine/text/label.h"
#include "play/runs.h"
#include "rules/text/lan.h"

namespace {

constexpr int kMulti = 301, kGuildDungeon = 302;

class TwoPlayers : public Runs
{
protected:
    static void WalkOn()
    {
        const int from = Progress().roomID;
        for (int i = 0; i < 60 && Progress().roomID == from; ++i)
            Run(0.5f);
        ASSERT_NE(Progress().roomID, from);
    }
    static int64_t GetRecord() { return MapManager::GetMapRecord(EndResult::DefeatByOther); }
};

TEST_F(TwoPlayers, EachClearedRoomMakesAllLaterOnesHarder)
{
    Play(kMulti);
    EXPECT_EQ(Progress().currentRoom()->roomType, RoomType::Start);
    const float expected[] = {1.2f, 1.2f * 1.3f, 1.2f * 1.3f * 1.4f};
    for (int cleared = 0; cleared < 3; ++cleared) {
        EXPECT_NEAR(GetStrength(), expected[cleared], 1e-3f);
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        EXPECT_EQ(GetRecord(), cleared + 1);
        ASSERT_NO_FATAL_FAILURE(WalkOn());
    }
}

} // namespace
