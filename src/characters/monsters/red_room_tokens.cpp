// Monsters that the curses of red rooms bring.
#include "battle/roster/unit_manager.h"
#include "characters/monsters/untouchable.h"
#include "characters/weapons/shots.h"
#include "engine/physics/collider.h"
#include "engine/random/random.h"

namespace {

class Token_RedRoom_1 final : public Chaser
{
public:
    Token_RedRoom_1() : Chaser(2) {}
};

// Bounces between the walls.
class Token_RedRoom_2 final : public Untouchable
{
public:
    void BeginLife() override
    {
        const float x = Random::Float(-1, 1);
        vDir = Vec2{x, Random::Float(-1, 1)}.Normalized();
    }

    void OnBumped(Collider&, Collider& other, const std::vector<BumpPoint>& points) override
    {
        if (other.object->tag != "Wall" && other.object->tag != "Obstacle")
            return;
        // In a corner it meets two walls at once: it leaves only those that it flies into.
        if (const Vec2 normal = points.empty() ? Vec2{} : points[0].normal; Dot(vDir, normal) < 0)
            vDir = (vDir - 2 * Dot(vDir, normal) * normal).Normalized();
    }

protected:
    Vec2 GetWay() const override { return vDir * 3; }

private:
    Vec2 vDir;
};

// Shoots at the hero; what hits him takes a share of his hit points.
class Token_RedRoom_4 final : public Monster
{
public:
    static void Describe(TypeBuilder<Token_RedRoom_4>& type)
    {
        type.Base<Monster>();
        FIELDS(type, trShoot);
    }

    void Animation_Attack() override
    {
        const BattleEntity* hero = UnitManager::GetHero();
        if (!hero)
            return;
        constexpr float kReach = 20, kSeconds = 5;
        Look(hero->GetPos() - GetTargetPos());
        const Vec2 from = trShoot->Position(), way = (hero->GetPos() - from).Normalized();
        Shots::Straight(
            *this, {ProjectTileType::Ef_Atk_Token_RedRoom_4, from, from + way * kReach, kSeconds, Shots::At::Passes},
            [](Unit& self, BattleEntity& enemy) {
                SetDamageInfo info = self.GetAttInfo(&enemy);
                if (enemy.GetSort() == UnitSort::Hero)
                    info.dmg = enemy.GetFullHp() * self.Value(1) / 100;
                self.Hit(enemy, info);
            });
        PlaySound_Attack();
    }

private:
    Ref<Object> trShoot;
};

} // namespace

const AtStart redRoomTokens{[] { Types::Add<Token_RedRoom_1, Token_RedRoom_2, Token_RedRoom_4>(); }};
