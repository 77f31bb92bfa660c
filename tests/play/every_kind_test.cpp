// Every kind that the tables field fights for a minute among enemies that come and go, while the hero walks from corner
// to corner. Whoever stands there awake and hurts nobody for long, twice, has stopped acting: chance alone keeps one
// from his enemies now and then, but not in both fights. New kinds take part by themselves.
#include "battle/fighters/unit.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/assets/asset_manager.h"
#include "core/local/local_saving.h"
#include "field/records/statistics_manager.h"
#include "rules/units/unit_helper.h"

#include <fmt/format.h>

namespace {

constexpr float kMinute = 60;
constexpr float kPatience = 15, kLongestRevival = 30;
constexpr int kFrames = 60; // a second

// These hurt nobody themselves: they wait to be merged or struck, send others, or stroll until chance makes them mad.
constexpr UnitType kPassive[] = {UnitType::SUnit_Mystery, UnitType::SUnit_Rune, UnitType::Mon_Scarecrow,
                                 UnitType::ObjectMon_1, UnitType::Mon_R3_Boss};

std::vector<UnitType> KindsOf(UnitSort sort)
{
    std::vector<UnitType> kinds;
    for (const UnitRow& row : UnitHelper::GetData())
        if (row.Sort == sort && std::ranges::find(kPassive, row.t) == std::end(kPassive) &&
            Instantiate(row.Resource, nullptr, {.active = false}))
            kinds.push_back(row.t);
    Loop::Reset();
    return kinds;
}

void MakeLasting(BattleEntity& fighter)
{
    fighter.SetFullHp(1e9f);
    fighter.SetHp(1e9f);
}

// Some that last and some that fall at once, none for long: whoever has struck them all needs new ones.
class Crowd
{
public:
    Crowd(Team newTeam, size_t newSize) : team(newTeam), size(newSize) {}

    void Renew()
    {
        constexpr int kOld = 10; // seconds
        std::erase_if(members, [](Member& member) {
            if (member.fighter && ++member.age > kOld)
                member.fighter->Dead();
            return !member.fighter;
        });
        while (members.size() < size) {
            const auto type = static_cast<UnitType>(team == Team::A ? 201 : 1001);
            const bool isWeak = members.size() % 4 == 0;
            const Vec2 place = MapManager::GetMap()->GetMapRandPositionWithOutNavObstacle();
            BattleEntity* fighter =
                UnitManager::Create({.t = type, .m = team, .p = place}, {.hp = isWeak ? 20.0f : 1e6f, .att = 5});
            if (team == Team::A && !isWeak)
                MakeLasting(*fighter);
            members.push_back({fighter, static_cast<int>(members.size()) % kOld});
        }
    }

private:
    struct Member
    {
        FighterRef fighter;
        int age;
    };
    Team team;
    size_t size;
    std::vector<Member> members;
};

class EveryKind : public BattleScene
{
protected:
    EveryKind() { AssetManager::Get().noBuff = true; } // an offer would stop the battle
    ~EveryKind() override { AssetManager::Get().noBuff = false; }

    // Notes for how long each kind of a side has been awake without hurting anybody.
    class Watch
    {
    public:
        Watch(Team newTeam, const std::vector<UnitType>& kinds) : team(newTeam)
        {
            for (const UnitType kind : kinds)
                records[kind];
        }
        void Second()
        {
            for (auto& [kind, record] : records) {
                const float damage = StatisticsManager::GetStatistics(team, kind);
                auto fighters = UnitManager::GetUnits(team, kind);
                std::erase_if(fighters, &BattleEntity::IsDead);
                record.gone = fighters.empty() ? record.gone + 1 : 0;
                record.longestGone = std::max(record.longestGone, record.gone);
                if (fighters.empty() || damage > std::exchange(record.damage, damage))
                    record.idle = 0;
                else if (!std::ranges::all_of(fighters, &BattleEntity::IsLock))
                    record.longest = std::max(record.longest, ++record.idle);
            }
        }
        std::vector<UnitType> Idle() const
        {
            std::vector<UnitType> idle;
            for (const auto& [kind, record] : records)
                if (IsIdle(record))
                    idle.push_back(kind);
            return idle;
        }
        std::string Report() const
        {
            std::string idle;
            for (const auto& [kind, record] : records)
                if (IsIdle(record))
                    idle += fmt::format("{} ({}) hurt nobody for {} seconds, {} in all, was gone for {}\n",
                                        static_cast<int>(kind), UnitHelper::GetData(kind).Resource, record.longest,
                                        record.damage, record.longestGone);
            return idle;
        }

    private:
        struct Record
        {
            float damage = 0;
            float idle = 0, longest = 0; // seconds
            float gone = 0, longestGone = 0;
        };
        bool IsIdle(const Record& record) const
        {
            return record.longest > kPatience || (team == Team::A && record.longestGone > kLongestRevival);
        }
        Team team;
        std::map<UnitType, Record> records;
    };

    // He rests in each corner, long enough for the slowest to reach him, before he goes to the opposite one.
    static void Walk(int second)
    {
        constexpr int kRest = 20;
        const Vec2 corner = second / kRest % 2 ? Vec2{-4.5f, -5} : Vec2{4.5f, 5};
        const Vec2 way = corner - UnitManager::GetHeroPosition();
        if (way.Length() > 1.5f)
            EventManager::Invoke_Event(UEventType::PadDrag, way.Normalized());
        else
            EventManager::Invoke_Event(UEventType::PadEndDrag);
    }

    static void Fight(Crowd crowd, Watch& watch, bool isLed)
    {
        WaveManager::Hold(); // nobody else joins in
        for (int second = 0; second < static_cast<int>(kMinute); ++second) {
            crowd.Renew();
            if (isLed)
                Walk(second);
            for (int frame = 0; frame < kFrames; ++frame) {
                MakeLasting(*UnitManager::GetHero()); // some hits take a share of his life, however long it is
                Loop::Step();
            }
            watch.Second();
        }
    }

    template <class Place>
    static Watch FightTogether(const std::vector<UnitType>& kinds, Team side, Place place)
    {
        Loop::Reset();
        Begin();
        for (const UnitType kind : kinds)
            place(kind);
        Watch watch(side, kinds);
        Fight({side == Team::A ? Team::B : Team::A, 40}, watch, true);
        return watch;
    }

    template <class Place>
    static void FightInGroups(const std::vector<UnitType>& kinds, size_t size, Team side, Place place)
    {
        std::vector<UnitType> idle;
        for (size_t first = 0; first < kinds.size(); first += size) {
            const std::vector group(kinds.begin() + first, kinds.begin() + std::min(first + size, kinds.size()));
            std::ranges::copy(FightTogether(group, side, place).Idle(), std::back_inserter(idle));
        }
        if (!idle.empty()) {
            EXPECT_EQ(FightTogether(idle, side, place).Report(), "");
        }
    }
};

void PlaceEnemy(UnitType kind)
{
    UnitManager::Create({.t = kind, .m = Team::B, .p = MapManager::GetMap()->GetMapRandPositionWithOutNavObstacle()},
                        {.hp = 1e9f, .att = 5});
}

} // namespace

TEST_F(EveryKind, OfMercenaryFightsOn)
{
    FightInGroups(KindsOf(UnitSort::Unit), 30, Team::A, [](UnitType kind) { UnitManager::AddMyUnitCard(kind); });
}

TEST_F(EveryKind, OfMonsterFightsOn)
{
    FightInGroups(KindsOf(UnitSort::Monster), 30, Team::B, PlaceEnemy);
}

TEST_F(EveryKind, OfBossFightsOn)
{
    FightInGroups(KindsOf(UnitSort::Boss), 8, Team::B, PlaceEnemy);
}

TEST_F(EveryKind, OfHeroFightsOn)
{
    LocalSaving::GetOption().SetHeroSelf(false); // they lead themselves
    for (const UnitType kind : KindsOf(UnitSort::Hero)) {
        Loop::Reset();
        Begin([kind](OutGameData& loadout) { loadout._hero.t = kind; });
        Watch watch(Team::A, {kind});
        Fight({Team::B, 15}, watch, false);
        EXPECT_EQ(watch.Report(), "");
    }
}
